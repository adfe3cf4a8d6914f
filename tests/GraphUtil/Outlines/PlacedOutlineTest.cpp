/*
 * Measures nodes that place, repeat or scale other content, and ones whose extent comes from data
 * given to them, against boxes worked out by hand. The fixture's symbol is a line from the origin
 * to (1, 2, 3) with its box stored, and instances, arrays and links refer to it through an info
 * with a transform. Two ways lead to a box: measure() can use the one stored in the symbol, while
 * measureAll() passes an exclusion manager and so makes the outliner walk through the symbol.
 * Hence a symbol needs setBBox() after it is filled.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "platform/objects/MemberList.h"
#include "tests/GraphUtil/Outlines/Outlines.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestTexts.h"
#include <cmath>

namespace {

// Typed, because setBBox() also takes a plain array and a bare nullptr would fit both.
DBView const* const noView = nullptr;
double const quarter = std::acos(0);

// Turns about z first and then moves: a quarter takes (x, y) to (-y, x), and the translation is
// added to that.
Trf turned(double angle, XYZ const& to = {}) {
  Trf trf;
  trf.setToRotation({0, 0, 1}, angle);
  trf.setTranslation(to);
  return trf;
}

// Takes everything, but walks through symbols instead of using their boxes
class Anything : public GOutlinerExclusionMgr {
  bool acceptsNode(GNode const&) const override { return true; }
};

// Answers with a box in the link's own frame, but just for the one object type and sort it
// expects. Any other question, or hasBox = false, counts as having no box.
class LinkInfo : public TestInstInfo {
public:
  using TestInstInfo::TestInstInfo;
  // Copies as the derived class, so that a copy keeps the override below and the current hasBox.
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new LinkInfo(*this)); }
  bool computeSourceBBox(Outline* box, ObjectType type, ViewModelSortType sort) const override {
    *box = Outline({0, 0, 0}, {1, 2, 3});
    return type == ObjType_Any && sort == ViewModelSortType(0) && hasBox;
  }
  bool hasBox = true;
};

// An instance with something beside its symbol
class FurnishedInfo : public TestInstInfo {
public:
  using TestInstInfo::TestInstInfo;
  Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new FurnishedInfo(*this)); }
  void traverseSubnodes(GVisitor const& visitor, bool useVisitorView) const override {
    TestInstInfo::traverseSubnodes(visitor, useVisitorView);
    // Goes to the same visitor and so lies in the instance's frame: with the instance at x = 10
    // the point lands at x = 15.
    visitor.traverse(GPoint(XYZ(5, 0, 0).data()));
  }
};

class PlacedOutlines : public HostTest {
protected:
  PlacedOutlines() {
    fill(&symbol, {lineFromTo({0, 0, 0}, {1, 2, 3})});
    symbol.setBBox(noView);
  }
  template<class Node> Owner<Node> place(Trf const& trf) {
    // Ends with this function while the node lives on, so the node must not hold on to this
    // pointer. The symbol, in contrast, has to outlive the node.
    TestInstInfo const info(&symbol, trf);
    return Owner<Node>(new Node(&info));
  }
  Outline measureAll(GNode const& node) {
    Outline box;
    GOutliner::computeOutline(&node, nullptr, &box, &anything);
    return box;
  }
  GRep symbol;  // 1 x 2 x 3 feet from the origin
  Anything const anything;
};

}

TEST_F(PlacedOutlines, OfInstancesStandWhereTheirSymbolsDo) {
  Trf mirrored, doubled;
  mirrored.m[0][0] = -1;
  doubled.scaleLeft(2);
  struct {
    Trf trf;
    XYZ low, high;
  } const cases[] = {{Trf(XYZ(10, 0, 0)), {10, 0, 0}, {11, 2, 3}},
                     {turned(quarter), {-2, 0, 0}, {0, 1, 3}},
                     {mirrored, {-1, 0, 0}, {0, 2, 3}},
                     {doubled, {0, 0, 0}, {2, 4, 6}}};
  for (auto const& inner : cases) {
    GRep middle;
    fill(&middle, {place<GInstance>(inner.trf).release()});
    // Has to follow the fill, as the instances of middle below are measured by this stored box.
    middle.setBBox(noView);
    EXPECT_TRUE(isBox(measure(middle), inner.low, inner.high));
    for (auto const& outer : cases) {
      TestInstInfo const info(&middle, outer.trf);
      Outline expected(inner.low, inner.high);
      // Turning a box is exact here because the cases only shift, mirror, scale or turn by a right
      // angle; after an oblique turn the box of a box would be larger than that of the contents.
      expected.transform(outer.trf);
      EXPECT_TRUE(isBox(measure(GInstance(&info)), expected[0], expected[1]));
      EXPECT_TRUE(isBox(measureAll(GInstance(&info)), expected[0], expected[1]));
    }
  }
}

TEST_F(PlacedOutlines, UseTheSymbolsBoxUnlessTheyMustLookInside) {
  // Far larger than the contents, so the result tells which way was taken: 100 means the stored
  // box, (1, 2, 3) a walk through the symbol.
  double const tooLarge[2][3] = {{0, 0, 0}, {100, 100, 100}};
  symbol.setBBox(tooLarge);
  Owner<GInstance> const instance = place<GInstance>(Trf());
  // lies in the frame of the element around it
  Owner<GComponentRef> const component = place<GComponentRef>(Trf(XYZ(7, 7, 7)));
  for (GNode const* node : {static_cast<GNode const*>(instance.get()), static_cast<GNode const*>(component.get())}) {
    GOutliner outliner;  // the first uses the box, the second walks, the third leaves the node out
    for (int i : {1, 2}) {
      outliner.addAccumulator(new GOutlinerAccumulator);
      // Mask 1 still takes the ordinary nodes but rules out the stored box; mask 2 doesn't take
      // them at all.
      outliner.setTraverseVisTypes(i == 1 ? 1 : 2, i);
    }
    outliner.traverse(*node);
    EXPECT_TRUE(isBox(outliner.getOutline(0), {0, 0, 0}, {100, 100, 100}));
    EXPECT_TRUE(isBox(outliner.getOutline(1), {0, 0, 0}, {1, 2, 3}));
    EXPECT_TRUE(isEmpty(outliner.getOutline(2)));
  }
  // An empty stored box wins over the line that is still in the symbol.
  symbol.setBBox(gfx::toArrays(&Outline()[0]));
  EXPECT_TRUE(isEmpty(measure(*instance)));
  EXPECT_TRUE(isEmpty(measure(GInstance(nullptr))));
  FurnishedInfo const furnished(&symbol, Trf(XYZ(10, 0, 0)));
  EXPECT_TRUE(isBox(measureAll(GInstance(&furnished)), {10, 0, 0}, {15, 2, 3}));
  EXPECT_TRUE(isEmpty(measure(GComponentRef(nullptr))));
  symbol.setBBox(tooLarge);
  // The visibility of the symbol itself counts too, in spite of its large box.
  symbol.setVisibleType(VisType_Never);
  EXPECT_TRUE(isEmpty(measure(*component)));

  GOutliner outliner;
  // An address other than null makes a second view. The stored box of a symbol can't serve both,
  // which the outliner reports.
  outliner.addAccumulator(new GOutlinerAccumulator(reinterpret_cast<DBView const*>(this)));
  outliner.traverse(*instance);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: GOutliner cant process different views\n");
}

TEST_F(PlacedOutlines, TestFiltersInTheSymbolsFrame) {
  double const direction[3] = {1, 0, 0}, origin[3] = {0, 0, 5};
  GFilter* const seenAlongX = fill(new GFilter, {lineFromTo({0, 0, 0}, {9, 9, 9})});
  // Shows the line to (9, 9, 9) only if the view runs along the symbol's own x, in either
  // direction. A high z of 9 instead of 3 therefore tells that the filter let it through.
  seenAlongX->addDirCondition(GCT_Direction, GC_ParOrAnti, direction, false);
  fill(&symbol, {seenAlongX});
  Owner<GArray> const array = place<GArray>(turned(quarter));
  array->setNumInstances(1);
  Owner<GInstance> const instance = place<GInstance>(turned(quarter));
  for (GNode const* node : {static_cast<GNode const*>(instance.get()), static_cast<GNode const*>(array.get())})
    for (bool alongX : {false, true}) {
      double const viewDir[3] = {double(alongX), double(!alongX), 0};
      GFilterTestData data(VT_Elevation, viewDir, origin, false, ViewDetailLevel::Fine, nullptr, nullptr);
      GOutliner outliner;
      outliner.addAccumulator(new GOutlinerAccumulator);
      for (int i : {0, 1}) outliner.setGFilterTestData(&data, i);  // moved once for both
      outliner.traverse(*node);
      for (int i : {0, 1}) EXPECT_EQ(outliner.getOutline(i)[1].z, alongX ? 3 : 9);  // the symbol's x is the model's y
      // The walk has to put the direction and origin back after testing in the symbol's frame,
      // since the data belongs to the caller and both accumulators share it.
      EXPECT_TRUE(std::equal(viewDir, viewDir + 3, data.getViewDir()) &&
                  std::equal(origin, origin + 3, data.getCutPlaneOrigin()));
    }
}

TEST_F(PlacedOutlines, OfArraysHoldEveryCopy) {
  Owner<GArray> const array = place<GArray>(Trf(XYZ(0, 0, 10)));
  auto const row = [&](int count, Trf const& step) {
    array->setNumInstances(count);
    *array->getStepTrfForWrite() = step;
    return measure(*array);
  };
  // The copies stand at x = 0, 1, 2 and 3, so the last one ends at 4. z starts at 10 because of
  // the array's own transform, which applies to all copies.
  EXPECT_TRUE(isBox(row(4, Trf(XYZ(1, 0, 0))), {0, 0, 10}, {4, 2, 13}));
  EXPECT_TRUE(isBox(row(1, Trf(XYZ(1, 0, 0))), {0, 0, 10}, {1, 2, 13}));
  // The first copy covers x from 0 to 1 and y from 0 to 2, the turned one x from -2 to 0 and y
  // from 0 to 1.
  EXPECT_TRUE(isBox(row(2, turned(quarter)), {-2, 0, 10}, {1, 2, 13}));
  EXPECT_TRUE(isEmpty(row(0, Trf())));
  // A negative count means no copies, just like zero.
  EXPECT_TRUE(isEmpty(row(-5, Trf())));
  // The corner (1, 2) lies sqrt(5) from the axis, about 2.24, and keeps that distance in all 100
  // copies. Turning the box of one copy to get that of the next would grow it step by step and
  // break this limit.
  double const reach = std::sqrt(5.0) + 1e-9;  // a full circle of copies doesn't leave the circle
  EXPECT_TRUE(
      Outline({-reach, -reach, 10}, {reach, reach, 13}).containsOtherOutline(row(100, turned(quarter / 25)), 0));
}

TEST_F(PlacedOutlines, OfLinkedModelsComeFromTheApplication) {
  LinkInfo info(&symbol, turned(quarter));
  EXPECT_TRUE(isBox(measure(GKvoLink(&info)), {-2, 0, 0}, {0, 1, 3}));
  // The symbol still has its stored box, so an empty result shows that the link doesn't fall back
  // on it.
  info.hasBox = false;
  EXPECT_TRUE(isEmpty(measure(GKvoLink(&info))));
  EXPECT_TRUE(isEmpty(measure(GKvoLink(nullptr))));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: GKvoLink::getInstanceInfo returned null pointer.\n");
}

TEST_F(PlacedOutlines, OfScreenGraphicsHoldThemInAnyView) {
  // The placer stands at x = -1 and holds a flat line to (3, 4). With Orientation_Screen it may
  // face any way, so the box encloses a sphere: radius 5 about x = -1 gives -6 to 4. Adaptive
  // scaling multiplies by three times modelSize, so 1 turns the radius into 15.
  struct {
    PositionControl position;
    OrientationControl orientation;
    ScaleControl scale;
    double modelSize;
    // For Position_Center the radius runs from the position (-1, 0) to the far corner (3, 4),
    // which is sqrt(16 + 16) = sqrt(32). When nothing turns, scaling by 3 about that position
    // takes x = 0 to -1 + 3 * 1 = 2 and x = 3 to -1 + 3 * 4 = 11.
    XYZ low, high;
    char const* report = "";
  } const cases[] = {
      // 3 x 4 feet: 5 feet from the origin at most, 2 * sqrt(5) from the position (-1, 0)
      {Position_Model, Orientation_Screen, ScaleControl_Model, 1000, {-6, -5, -5}, {4, 5, 5}},
      {Position_Center,
       Orientation_Screen,
       ScaleControl_Model,
       1000,
       {-1 - std::sqrt(32.0), -std::sqrt(32.0), -std::sqrt(32.0)},
       {-1 + std::sqrt(32.0), std::sqrt(32.0), std::sqrt(32.0)}},
      {Position_Model, Orientation_Screen, ScaleControl_Adaptive, 1, {-16, -15, -15}, {14, 15, 15}},  // scaled by 3
      {Position_Model, Orientation_Model, ScaleControl_Model, 1000, {-1, 0, 0}, {2, 4, 0}},
      {Position_Model, Orientation_Model, ScaleControl_Adaptive, 1000, {-1, 0, 0}, {8999, 12000, 0}},  // by 3000
      // the position stays where it is
      {Position_Center, Orientation_Model, ScaleControl_Adaptive, 1, {2, 0, 0}, {11, 12, 0}},
      {PositionControl(7),
       Orientation_Screen,
       ScaleControl_Model,
       1000,
       {-6, -5, -5},
       {4, 5, 5},
       "8 GraphUtil/GOutliner: GOutliner::addGScreenPlacer broken.\n"},
      {Position_Model,
       OrientationControl(7),
       ScaleControl_Model,
       1000,
       {0, 0, 0},
       {3, 4, 0},
       "8 GraphUtil/GOutliner: Unsupported placer orientation control.\n"},
  };
  for (auto const& test : cases) {
    GRep element;
    GScreenPlacer* const placer = new GScreenPlacer;
    fill(&element, {placer});
    placer->acquireGNode(onlyIn(VT_Plan, {lineFromTo({0, 0, 0}, {3, 4, 8})}));  // flat, but not without height
    placer->getPositionForWrite()[0] = -1;
    placer->setPositionControl(test.position);
    placer->setOrientationControl(test.orientation);
    placer->setScaleControl(test.scale);
    placer->setModelSizeForAdaptiveScaling(test.modelSize);
    EXPECT_TRUE(isBox(measure(element), test.low, test.high)) << &test - cases;
    EXPECT_EQ(host.takeReports(), test.report);
    // Raised beforehand, so that the check below shows setBBox() clearing it.
    element.setIgnoreBBoxBecauseOfScreenGraphics(true);
    element.setBBox(noView);
    EXPECT_FALSE(element.ignoreBBoxBecauseOfScreenGraphics());
    // setBBox() has measured the placer once more, and cases with an unknown control report again.
    // Left in host, that would spoil the comparison in the next case.
    host.takeReports();

    // Three reasons for having no box in the model: a position on the sheet, a scale of the sheet
    // or nothing to place. The last has to come last, as it takes away the node that the other two
    // need.
    for (int kind = 0; kind < 3; ++kind) {
      placer->setPositionControl(kind == 0 ? Position_Sheet : Position_Model);
      placer->setScaleControl(kind == 1 ? ScaleControl_Sheet : ScaleControl_Model);
      if (kind == 2) placer->acquireGNode(nullptr);
      double box[2][3];
      element.setBBox(noView);
      EXPECT_TRUE(!element.getBBox(box) && element.ignoreBBoxBecauseOfScreenGraphics());
      TestInstInfo const info(&element);
      GRep owner;
      // The symbol has no box to offer, just its raised flag, which must carry over to the element
      // that holds the instance.
      fill(&owner, {new GInstance(&info)});
      owner.setBBox(noView);
      EXPECT_TRUE(owner.ignoreBBoxBecauseOfScreenGraphics()) << "nor does the box of a symbol count";
    }
  }
  for (TextFixedScreenSize const size : {TextSize_Model, TextSize_Screen, TextSize_ScreenWhenControl}) {
    GRep note;
    GText* const text = makeText("Hall").release();
    text->setTextFixedScreenSize(size);
    fill(&note, {text});
    note.setBBox(noView);
    EXPECT_EQ(note.ignoreBBoxBecauseOfScreenGraphics(), size == TextSize_Screen);
  }
}

TEST_F(PlacedOutlines, OfViewportsLieOnTheSheet) {
  double const offset[3] = {1, 0, 0}, labelOrigin[3] = {0, 5, 0};
  SheetViewport info;
  // The area runs from the offset at x = 1 to 5 and from y = 0 to 2, and the box is 0.01 wider on
  // every side, in z too.
  EXPECT_TRUE(isBox(measure(GViewportBox(info, offset, true, 1, Outline())), {0.99, -0.01, -0.01}, {5.01, 2.01, 0.01}));
  GViewportLabel label(info, offset, 1, labelOrigin, 3);
  EXPECT_TRUE(isEmpty(measure(label)));
  fill(&label, {lineFromTo({0, 0, 0}, {3, 1, 0})});
  // Without a rotation just the label's origin moves the line, by 5 in y; the offset doesn't
  // enter.
  EXPECT_TRUE(isBox(measure(label), {0, 5, 0}, {3, 6, 0}));

  info.m_rotation = 2;  // a quarter turn about the offset
  GViewportLabel turnedLabel(info, offset, 1, labelOrigin, 3);
  fill(&turnedLabel, {lineFromTo({0, 0, 0}, {3, 1, 0})});
  // Seen from the offset (1, 0), the label covers x from -1 to 2 and y from 5 to 6. The quarter
  // turn makes that x from -6 to -5 and y from -1 to 2, and adding the offset back gives -5 to -4.
  EXPECT_TRUE(isBox(measure(turnedLabel), {-5, -1, 0}, {-4, 2, 0}));

  info.exists = false;
  GViewportLabel hidden(info, offset, 1, labelOrigin, 3);
  fill(&hidden, {lineFromTo({0, 0, 0}, {3, 1, 0})});
  EXPECT_TRUE(isEmpty(measure(hidden)));
  // Unlike the label, this node has a box even without a viewport. Both measurements together
  // leave a single report.
  EXPECT_TRUE(measure(GViewportBox(info, offset, false, 1, Outline())).isNonEmpty());
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: ViewportBox has no Viewport\n");
}

TEST_F(PlacedOutlines, OfSingleThings) {
  XYZ const at(1, 2, 3), along(1, 0, 0);
  GBitmap bitmap(BitmapType::Bitmap_Graphics_2D, 0);
  bitmap.setCoord(at.data());
  // Bitmaps and flip controls count with their position alone, so both corners are the same point.
  EXPECT_TRUE(isBox(measure(bitmap), at, at));
  EXPECT_TRUE(isBox(measure(GFlipControl(at.data(), along.data(), ElementId(), 5, 20, false, false)), at, at));
  EXPECT_TRUE(isBox(measure(GBiFlipControl(at.data(), along.data(), ElementId(), 5, 20, false)), at, at));

  TestImageInfo image;
  image.setWidth(4);
  image.setHeight(2);
  *image.getTrfForWrite() = turned(quarter, {10, 0, 0});
  // The image is centred on its transform: 4 x 2 turned by a quarter covers 1 to either side of x
  // = 10 and 2 to either side of y = 0.
  EXPECT_TRUE(isBox(measure(GImage(&image)), {9, -2, 0}, {11, 2, 0}));
  EXPECT_TRUE(isEmpty(measure(GImage(nullptr))));

  Outline const box({0, 0, 0}, {1, 2, 3});
  TestPointCloudInfo const cloud;
  EXPECT_TRUE(isBox(measure(GPointCloud(&cloud, box)), {0, 0, 0}, {1, 2, 3}));
  EXPECT_TRUE(isEmpty(measure(GPointCloud(&cloud, Outline()))));
  Trf const trf(XYZ(5, 0, 0));
  // The given box is in the node's own frame, and the transform moves it by 5 in x.
  EXPECT_TRUE(isBox(measure(GDirectContext3D(AString(), AString(), box, &trf)), {5, 0, 0}, {6, 2, 3}));
  EXPECT_TRUE(isEmpty(measure(GDirectContext3D())));
}
