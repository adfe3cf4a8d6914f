#include "GNodes/Text/GSystem.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/Traversal/NodeSearch.h"
#include "gensrc/DebugModes.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/Allocations.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HostTest.h"
#include "tests/trials/RandomDraw.h"
#include "tests/trials/Trials.h"
#include <climits>
#include <optional>
#include <set>
#include <sstream>

// Random models go the whole way that those of an application go.

namespace {

constexpr int margin = 25;  // pens, points and controls are drawn as far outside of their geometry

// The box of the pixels in an area that have the property; empty when there are none. Rows count from the top.
template<class Has> CRect findPixels(CRect const& area, Has const& has) {
  CRect box(800, 600, 0, 0);
  for (int y = std::max<int>(area.top, 0); y < std::min<int>(area.bottom, 600); ++y)
    for (int x = std::max<int>(area.left, 0); x < std::min<int>(area.right, 800); ++x) {
      if (!has(((599 - y) * 800 + x) * 4)) continue;
      box = CRect(std::min<int>(box.left, x), std::min<int>(box.top, y), std::max<int>(box.right, x + 1),
                  std::max<int>(box.bottom, y + 1));
    }
  return box;
}
CRect findInk(Pixels const& pixels) {
  return findPixels({0, 0, 800, 600},
                    [&](int place) { return (pixels[place] & pixels[place + 1] & pixels[place + 2]) != 0xFF; });
}
CRect findDifference(CRect const& area, Pixels const& a, Pixels const& b) {
  return findPixels(area, [&](int place) { return !std::equal(&a[place], &a[place] + 4, &b[place]); });
}

bool isEmpty(CRect const& rect) { return rect.left >= rect.right; }
bool contains(CRect const& outer, CRect const& inner) {
  return isEmpty(inner) || (outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right &&
                            outer.bottom >= inner.bottom);
}

// Where a view shows the box of an element
CRect findPlace(GView const& view, GElement const& element) {
  double box[2][3];
  Outline page;
  if (element.getBBox(box)) view.localToPage(Outline(XYZ(box[0]), XYZ(box[1])), &page);
  if (!page.isNonEmpty()) return CRect(0, 0, 0, 0);
  auto const toPixel = [](double page) { return int(std::clamp(page, -1e6, 1e6)); };
  return CRect(toPixel(page[0].x) - margin, toPixel(-page[1].y) - margin, toPixel(page[1].x) + margin,
               toPixel(-page[0].y) + margin);
}

Owner<GElement> storeAndRead(GElement const& element) {
  gfx::StoredData data;
  Owner<GElement> read;
  EXPECT_EQ(gfx::fromBytes(gfx::toBytes(gfx::storeObject(element)), &data), ErrNone);
  EXPECT_EQ(gfx::readObject(data, &read), ErrNone);
  return read;
}

// What odd models are reported for. Anything else fails the test.
constexpr char const* expectedReports[] = {
    "Unbound unexpected",
    "unbounded line",
    "unbounded curves",
    "GNodes/GEllipse: Invalid",
    "very suspcious curve",
    "Suspiciously large number",
    "getSecondDerivBoundForCurve",
    "Singular point in interior of curve",
    "Speed is zero",
    "Too many segments in dashed lines",
    "Invalid curve or face",
    "getInstanceInfo returned null",
    "kvo-link",
    "of GraphUtil/GContextUtil",
    "Lost information for raster image",
    "does not have valid outline",
    "GRichText: bad vector",  // seen from the side
    "perspective transform of vector",
    "ends nowhere",
    "is nowhere",
    "are nowhere",
    "leads nowhere",
    "nested too deeply",
    "repeat more than can be drawn",
    "Pattern is too dense",
};

class Trials : public HostTest {
protected:
  Trials() {
    DebugModes::UseParallelTraverseForAnySize.set(true);
    g_dbgUseConstantDateTimeStamp = true;
  }

  template<class Try> void forEachModel(Try const& tryModel) {
    forEachTrial([&](unsigned trial) {
      RandomModel const model{trial};
      RandomDraw draw(trial, model);
      tryModel(model, draw);
      std::istringstream reports(host.takeReports());
      for (std::string report; std::getline(reports, report);) {
        EXPECT_TRUE(std::ranges::any_of(expectedReports, [&](char const* expected) {
          return report.find(expected) != std::string::npos;
        })) << report;
      }
    });
  }
  // also in depth
  template<class Try> void forEachDraw(Try const& tryDraw) {
    forEachModel([&](RandomModel const& model, RandomDraw& draw) {
      for (bool const isInDepth : {false, true}) {
        SCOPED_TRACE(isInDepth ? "in depth" : "flat");
        draw.isInDepth = isInDepth;
        draw.setModel(model.elements);
        tryDraw(model, draw);
      }
    });
  }
};

}

TEST_F(Trials, EveryWayOfDrawingGivesTheSamePicture) {
  forEachDraw([](RandomModel const& model, RandomDraw& draw) {
    // Images aren't cut at the model's clip box, but replays leave out instances that lie wholly outside of it.
    DebugModes::GfxDisableBBoxRejection.set(draw.isClipped);
    Pixels const direct = draw.takePixels(RandomDraw::Directly), replayed = draw.takePixels(RandomDraw::Recorded);
    DebugModes::GfxDisableBBoxRejection.set(false);
    EXPECT_TRUE(contains(draw.clipRect, findInk(direct)));
    // replays leave out instances that reach into it with nothing but their pens
    auto const [left, top, right, bottom] = draw.clipRect;
    CRect const inside(left + margin, top + margin, right - margin, bottom - margin);
    // in depth, it is the context that highlights recordings, and always as a whole
    bool const isComparable = !draw.hasPicks || !(draw.isInDepth || draw.hasPasses);
    EXPECT_TRUE(!isComparable || isEmpty(findDifference(inside, direct, replayed)));

    draw.picture.layer.forget();
    Pixels const recorded = draw.takePixels(RandomDraw::Recorded);
    EXPECT_TRUE(draw.takePixels(RandomDraw::Recorded) == recorded) << "replayed";
    draw.picture.layer.forget();
    EXPECT_TRUE(draw.takePixels(RandomDraw::InParallel) == recorded) << "in parallel";

    OwnerArr<GElement> copies, read;
    for (Owner<GElement> const& element : model.elements) {
      copies.append(copyObject(element.get()));
      read.append(storeAndRead(*element));
    }
    draw.setModel(copies);
    EXPECT_TRUE(draw.takePixels(RandomDraw::Recorded) == recorded) << "copied";
    draw.setModel(read);
    EXPECT_TRUE(draw.takePixels(RandomDraw::Recorded) == recorded) << "stored and read";
  });
}

// Where only a part of a window is drawn anew, nobody sees its borders.
TEST_F(Trials, PartsShowWhatTheWholeShowsThere) {
  DebugModes::GfxDisableBBoxRejection.set(true);  // a few odd nodes reach out of their boxes
  forEachDraw([](RandomModel const&, RandomDraw& draw) {
    draw.clipRect = {0, 0, 800, 600};
    Pixels const whole = draw.takePixels(RandomDraw::Recorded);
    draw.clipRect = {101, 80, 437, 411};
    Pixels const part = draw.takePixels(RandomDraw::Recorded);
    // The outlines of large letters are rounded to 64ths of a pixel, counted from where they are cut.
    auto const isNear = [](int a, int b) { return std::abs(a - b) <= 4; };
    auto const isOther = [&](int place) { return !std::equal(&whole[place], &whole[place] + 4, &part[place], isNear); };
    EXPECT_TRUE(isEmpty(findPixels(draw.clipRect, isOther)));
  });
}

// An allocation fails somewhere in a picture, or all from there on, and the next picture of the same view is right. The
// first ones are those that begin to draw.
TEST_F(Trials, PicturesAreRightAgainAfterAFailedAllocation) {
  forEachDraw([&](RandomModel const&, RandomDraw& draw) {
    Pixels const direct = draw.takePixels(RandomDraw::Directly);
    for (auto const way : {RandomDraw::Directly, RandomDraw::Recorded, RandomDraw::InParallel}) {
      draw.picture.layer.forget();
      std::optional<gfx::FailingAllocation> failing(INT_MAX);  // none
      Pixels const expected = draw.takePixels(way);
      int const numAllocations = INT_MAX - failing->numLeft();
      int const anyOne = 1 + Random(unsigned(numAllocations)).below(numAllocations);
      for (auto [number, isForGood] : {std::pair(1, false), {anyOne, false}, {anyOne, true}}) {
        draw.picture.layer.forget();
        failing.emplace(number, isForGood);
        try {
          draw.takePixels(way);
        } catch (std::bad_alloc const&) {}
        failing.reset();
        host.takeReports();
        EXPECT_TRUE(draw.takePixels(way) == expected) << "way " << way << ", allocation " << number;
        EXPECT_TRUE(draw.takePixels(RandomDraw::Directly) == direct) << "way " << way << ", allocation " << number;
      }
    }
  });
}

TEST_F(Trials, ElementsStayInTheirBoxes) {
  forEachModel([](RandomModel const& model, RandomDraw& draw) {
    GElement const& element = *model.elements[0];
    GView const& view = *draw.picture.view;
    // broken views move arcs as a whole, boxes corner by corner
    if (draw.isPerspective || view.isViewBroken() || element.ignoreBBoxBecauseOfScreenGraphics()) return;
    draw.hasStandIns = true;
    draw.picture.records.resize(1);
    EXPECT_TRUE(contains(findPlace(view, element), findInk(draw.takePixels(RandomDraw::Directly))));
  });
}

// The sanitizers watch.
TEST_F(Trials, DamagedElementsCanBeDrawn) {
  forEachDraw([](RandomModel const& model, RandomDraw& draw) {
    useDamaged(
        *model.elements[0],
        [&](GElement& element) {
          element.setTag(1);
          Outline box;
          GOutliner::computeOutline(&element, nullptr, &box);
          draw.picture.records = {GRepHolder(&element, SL_ModelDefault | SL_AllKinds)};
          draw.picture.layer.forget();
          draw.takePixels(RandomDraw::Directly);
          draw.takePixels(RandomDraw::Recorded);
        },
        5);
  });
}

// A new kind of node needs a place in the random models.
TEST_F(Trials, HoldEveryKindOfNode) {
  std::set<GNodeType> missing;
  for (int type = 0; type < gfx::numGNodeTypes; ++type) missing.insert(GNodeType(type));
  auto const find = [&](GNode const* node) {
    missing.erase(node->getGNodeType());
    return Parse_Descend;
  };
  for (unsigned trial = 1; trial <= 25; ++trial)  // always so many: a few models lack some kinds
    for (Owner<GElement> const& element : RandomModel(trial).elements)
      parseForGNodes(static_cast<GNode const*>(element.get()), nullptr, find);
  host.takeReports();
  using enum GNodeType;
  EXPECT_EQ(missing, (std::set{GControl, GCurve, GEdgeBase, GNode, GRep,  // bases of others
                               GEdge, GEdgeLoop, GFilling, GFakeBRep}));  // of bodies, but no sub-nodes
}
