/*
 * Tests the box and the label that stand for a viewport on a sheet, and the counter that hands out
 * tags. Both nodes are built from a SheetViewport and an offset, judged by their outline or
 * transform, then stored and read back. Stored data is also altered, by giving the info an unknown
 * class or removing the label's pointer to it, to see what a node still answers when it has lost
 * its info.
 */
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/TagGenerator.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"

namespace {

class SheetNodes : public HostTest {
protected:
  static void expectNear(XYZ const& a, XYZ const& b) {
    EXPECT_TRUE((a - b).length() < 1e-9) << a.x << ' ' << a.y << ' ' << a.z;
  }
};

double const offset[3] = {1, 1, 0};

// Only classes made of it can copy it.
struct LabelCopy : GViewportLabel {
  explicit LabelCopy(GViewportLabel const& other) : GViewportLabel(other) {}
};

}

// The outline is the viewport's box, (1, 1) to (5, 3), widened by 0.01 on all sides. An extra box
// from (0, 0) to (2, 2) is united with it, which moves just the low corner, to -0.01.
TEST_F(SheetNodes, BoxHasAHandleAtEachCorner) {
  Outline const extra({0, 0, 0}, {2, 2, 0});
  struct {
    Outline extra;
    XYZ low, high;
  } const cases[] = {{Outline(), {0.99, 0.99, -0.01}, {5.01, 3.01, 0.01}},
                     {extra, {-0.01, -0.01, -0.01}, {5.01, 3.01, 0.01}}};
  for (auto const& test : cases) {
    GViewportBox const box(SheetViewport(), offset, true, 1, test.extra);
    Outline outline;
    box.computeOutline(&outline);
    expectNear(outline[0], test.low);
    expectNear(outline[1], test.high);
    ASSERT_EQ(box.numSubNodes(), 4);
    for (int i = 0; i < 4; ++i) {
      GNode const* handle = box.getSubNode(i);
      double at[3];
      static_cast<GBitmap const*>(handle)->getCoord(at);
      // The tag encodes the corner: its low bit picks x and its half picks y, so tag 1 is high in
      // x and low in y, tag 2 the reverse.
      expectNear(XYZ(at), {handle->getTag() % 2 ? test.high.x : test.low.x,
                           handle->getTag() / 2 ? test.high.y : test.low.y, -0.01});
    }
  }
  EXPECT_EQ(GViewportBox(SheetViewport(), offset, false, 1, extra).numSubNodes(), 0);
}

TEST_F(SheetNodes, BoxIsStoredWithItsInfo) {
  GViewportBox const box(SheetViewport(), offset, true, 1, Outline({0, 0, 0}, {2, 2, 0}));
  gfx::StoredData data = gfx::storeObject(box);
  Owner<GViewportBox> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(gfx::storeObject(*read), data);
  EXPECT_TRUE(read->showOutline());

  data.part("SheetViewport").className = "SheetViewportOfTomorrow";
  // An unknown class isn't an error for the whole read: the box arrives with a report and a null
  // info.
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_NE(host.takeReports(), "");
  EXPECT_FALSE(read->getViewportInfo() || read->showOutline());
  Outline outline;
  read->computeOutline(&outline);  // the extra box is left
  expectNear(outline[1], {2.01, 2.01, 0.01});

  int const numRead = useDamaged(box, [](GViewportBox& damaged) {
    Outline ignored;
    damaged.computeOutline(&ignored);
  });
  EXPECT_GT(numRead, 100);
}

TEST_F(SheetNodes, LabelTurnsAboutTheViewport) {
  double const labelOrigin[3] = {2, 0, 0};
  struct {
    int rotation;
    XYZ expected;
  } const cases[] = {{0, {3, 0, 0}}, {1, {0, -1, 0}}, {2, {2, 3, 0}}, {3, {0, -1, 0}}};
  for (auto const& test : cases) {
    SheetViewport info;
    info.m_rotation = test.rotation;
    // The label copied from is destroyed at the end of this statement, so the checks below rely on
    // what the copy itself holds.
    LabelCopy const label(GViewportLabel(info, offset, 1, labelOrigin, 5));
    Trf trf;
    label.computeTrf(&trf);
    expectNear(trf.transformPoint({1, 0, 0}), test.expected);
    EXPECT_EQ(label.showExtensionLine(), test.rotation == 0);
    EXPECT_TRUE(label.showLabel());
    EXPECT_EQ(label.getExtensionLineGStyleId(), ElementId(9));
  }
  GViewportLabel const label(SheetViewport(), offset, 1, labelOrigin, 5);
  GLine line;
  label.getExtensionLine(&line);
  expectNear(line.getEndXYZ(1), {5, 0, 0});
  EXPECT_EQ(line.getGStyleId(), ElementId(9));

  Owner<GViewportLabel> read;
  gfx::StoredData data = gfx::storeObject(label);
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(gfx::storeObject(*read), data);
  data.part("GViewportLabel").remove("m_pViewPortInfo");
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  Trf trf;
  read->computeTrf(&trf);
  EXPECT_TRUE(trf.isIdentity());
  EXPECT_FALSE(read->showLabel() || read->showExtensionLine());

  SheetViewport refusing;
  refusing.m_rotation = -1;
  GViewportLabel(refusing, offset, 1, labelOrigin, 5);
  // The text names the place of the assertion, so moving that assertion in its source changes what
  // is expected here.
  EXPECT_EQ(host.takeReports(), "Assertion failed: line 156 of GNodes/GViewport\n");
}

TEST_F(SheetNodes, TagsAreCounted) {
  // The counter outlives a single test, so it is reset first; otherwise tags drawn earlier would
  // shift the numbers.
  TagGenerator::initializeTagId();
  EXPECT_EQ(TagGenerator::genNextTagId(), 1);
  EXPECT_EQ(TagGenerator::genNextTagId(), 2);
}
