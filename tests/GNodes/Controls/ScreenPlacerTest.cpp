/*
 * Drives a placer node through its position, orientation and scale controls and compares the
 * transform it computes with values worked out by hand. The placing test carries the images of the
 * origin and of a unit step along y through the view's own page mapping, so that expected values
 * are page coordinates. The remaining tests feed control values outside the known ones, expecting
 * reports in the host fixture, and follow the held node through replacing, copying and storing.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Tree/GElement.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"

namespace {

class ScreenPlacer : public HostTest {
protected:
  static void expectNear(XYZ const& a, XYZ const& b, int which) {
    EXPECT_TRUE((a - b).length() < 1e-6) << which << ": " << a.x << ' ' << a.y << ' ' << a.z;
  }
};

}

TEST_F(ScreenPlacer, PlacesItsNode) {
  // Page units: the second case sits 0.1 foot, 115.2 units, in from the right edge at 800, because
  // its x is negative.
  double const inch = 96, foot = 12 * inch;
  XYZ const model(3, 0, 4);  // 30 pixels to the right and 40 up
  struct {
    int position, orientation, scale;
    XYZ at, originOnPage, upOnPage;
  } const cases[] = {
      {0, 0, 0, {0, 0, 0}, {0, 0, 0}, {0, foot, 0}},
      {0, 0, 0, {-0.1, 0.1, 0}, {800 - 0.1 * foot, 0.1 * foot, 0}, {0, foot, 0}},
      {1, 0, 0, model, {430, 340, 0}, {0, foot, 0}},
      {1, 0, 1, model, {430, 340, 0}, {0, 10, 0}},   // a foot of the model has 10 pixels
      {1, 1, 1, model, {430, 340, 0}, {0, 0, -10}},  // y points away from the viewer
      {1, 0, 2, model, {430, 340, 0}, {0, std::log(1.1) * 10 * foot, 0}},
  };
  TestView view(10, {0, -1, 0}, {0, 0, 1});
  view.setModelSizeForAdaptiveScaling(100);
  for (auto const& test : cases) {
    // The distance from the array's start gives the index; this needs test to be a reference, as a
    // copy would have another address.
    int const which = int(&test - cases);
    GScreenPlacer placer;
    placer.setPositionControl(PositionControl(test.position));
    placer.setOrientationControl(OrientationControl(test.orientation));
    placer.setScaleControl(ScaleControl(test.scale));
    for (int i = 0; i < 3; ++i) placer.getPositionForWrite()[i] = test.at[i];
    Trf trf;
    ASSERT_TRUE(placer.computeTrf(view, trf)) << which;
    XYZ origin = trf.transformPoint({0, 0, 0}), up = trf.transformPoint({0, 1, 0});
    view.localToPage(origin.data(), origin.data());
    view.localToPage(up.data(), up.data());
    // Depth is left open by passing the computed z as the expected one.
    expectNear(origin, {test.originOnPage.x, test.originOnPage.y, origin.z}, which);
    // A difference of two page points drops the position and shows the scale by its length, the
    // orientation by its direction.
    expectNear(up - origin, test.upOnPage, which);
  }
}

TEST_F(ScreenPlacer, ScalesAboutAPoint) {
  GScreenPlacer placer;
  placer.setPositionControl(Position_Center);
  for (int i = 0; i < 3; ++i) placer.getPositionForWrite()[i] = i + 1;
  for (OrientationControl const orientation : {Orientation_Model, Orientation_Screen}) {
    placer.setOrientationControl(orientation);
    Trf trf;
    ASSERT_TRUE(placer.computeTrf(TestView(10, {0, -1, 0}, {0, 0, 1}), trf));
    expectNear(trf.transformPoint({1, 2, 3}), {1, 2, 3}, orientation);
    // A foot of the page has 1152 pixels and a unit of the model 10, so 1 becomes 115.2.
    expectNear(trf.transformVector({1, 0, 0}), {115.2, 0, 0}, orientation);
  }
}

TEST_F(ScreenPlacer, ReportsWhatItDoesntKnow) {
  TestView const view;
  GScreenPlacer placer;
  Trf trf;
  placer.setPositionControl(PositionControl(-1));
  EXPECT_FALSE(placer.computeTrf(view, trf));
  placer.setOrientationControl(OrientationControl(2));
  EXPECT_FALSE(placer.computeTrf(view, trf));
  EXPECT_TRUE(trf.isIdentity());
  // Two failed calls leave two reports: with both controls invalid, the second call names just the
  // orientation.
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GScreenPlacer: Invalid PositionControl!\n8 GNodes/GScreenPlacer: Invalid OrientationControl!\n");
  placer.setOrientationControl(Orientation_Screen);
  placer.setScaleControl(ScaleControl(3));
  EXPECT_FALSE(placer.computeTrf(view, trf));
}

TEST_F(ScreenPlacer, OwnsItsNode) {
  GScreenPlacer placer;
  GGroup* const node = new GGroup;
  placer.acquireGNode(new GGroup);
  placer.acquireGNode(node);
  EXPECT_THROW(placer.acquireGNode(node), DualOwnership);
  EXPECT_EQ(placer.getGNode(), node);
  EXPECT_EQ(placer.numSubNodes(), 0);
  placer.setScaleControl(ScaleControl_Adaptive);
  // The copy takes the controls but leaves the node, which can have one owner.
  Owner<GScreenPlacer> const copy = placer.copy();
  EXPECT_EQ(copy->getGNode(), nullptr);
  EXPECT_EQ(copy->getScaleControl(), ScaleControl_Adaptive);

  gfx::StoredData const data = gfx::storeObject(placer);
  Owner<GNode> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(gfx::storeObject(*read), data);

  // The summary of an element counts it.
  GElement element;
  element.attachSubNode(read.release(), -1);
  EXPECT_EQ(element.nodeCount(), 3);
}
