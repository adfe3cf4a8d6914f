/*
 * Checks the silhouette lines of a cylinder's curved face: when a view gets back lines already
 * computed, how far they are moved towards the viewer, and how one curve is split into ranges. The
 * fixture builds a column of radius 2 and height 10 and asks its first face for silhouettes, so
 * that tests can compare the returned pointers to tell reuse from a new calculation.
 */
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GFaceSilhouetteInfo.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/support/TestView.h"

namespace {

class Silhouettes : public HostTest {
protected:
  Owner<Body> const column = cylinder(Trf(), 2, 10);
  GFace const& round = face(*column, 0);  // seen from -y
  GLod const lod;

  GFaceSilhouetteInfo const* get(TestView const& view, GLod const& request, bool skipHidden = false) {
    // Holding each result keeps its address from being given to a later one, so equal pointers do
    // mean the same object.
    m_held.append(round.getSilhouetteEdges(view, request, skipHidden));
    return m_held.back().get();
  }
private:
  Arr<RefPtr<GFaceSilhouetteInfo const>> m_held;
};

}

TEST_F(Silhouettes, AreKeptForParallelViewsThatAreNearlyTheSame) {
  // Measured against scale 3: 2.1 and 3.9 still share its lines, 4.1 doesn't. A direction may
  // differ by 1e-6, but not by 0.1.
  struct {
    double scale;
    XYZ toViewer;
    bool isSame;
  } const cases[] = {{2.1, {1, -1, 0.5}, true},
                     {3.9, {1, -1, 0.5}, true},
                     {4.1, {1, -1, 0.5}, false},
                     {2.1, {1, -1, 0.500001}, true},
                     {2.1, {1, -1, 0.6}, false}};
  GFaceSilhouetteInfo const* const first = get(TestView(3, {1, -1, 0.5}), lod);
  for (auto const& c : cases) EXPECT_EQ(get(TestView(c.scale, c.toViewer), lod) == first, c.isSame) << c.scale;
  TestView const view(3, {1, -1, 0.5});
  EXPECT_NE(get(view, lod, true), first);
  EXPECT_NE(get(view, GLod(lod).setExport(true)), first);
  EXPECT_NE(get(view, GLod(lod).setUseLod(true)), first);
  EXPECT_EQ(get(view, lod), first);

  // The parallel view is found again and adds nothing. The perspective one is calculated both
  // times, which makes 2.
  int const before = GNodeViewSpecificDataManager::getNumSilhouetteCalculations();
  get(view, lod);
  TestView const perspective(3, {1, -1, 0.5}, {0, 0, 1}, 50);
  for (int i = 0; i < 2; ++i) get(perspective, lod);
  EXPECT_EQ(GNodeViewSpecificDataManager::getNumSilhouetteCalculations(), before + 2);

  // The directions differ by 0.1 in z, enough for each to need lines of its own.
  for (int i = 0; i < 16; ++i) get(TestView(3, {1, -1, i * 0.1 + 1}), lod);
  GFaceSilhouetteInfo const* const again = get(view, lod);
  EXPECT_NE(again, first) << "16 others came after it";
  EXPECT_EQ(first->curves.size(), again->curves.size());  // and still it is there for who holds it
}

// In front of the facets: as far as these may reach
TEST_F(Silhouettes, AreMovedTowardsTheViewer) {
  XYZ toViewer(1, -1, 0);
  toViewer.unit(&toViewer);
  for (auto const& [eyeDistance, isReflected] : {std::pair(0.0, false), {0.0, true}, {100.0, false}}) {
    TestView view(12, toViewer, {0, 0, 1}, eyeDistance);
    view.setReflected(isReflected);  // seen from the other side
    for (int half : {0, 1}) {
      GFaceSilhouetteLines const lines(face(*column, half), view, lod, false);
      ASSERT_EQ(lines.size(), 1);
      Arr<double[3]> room;
      XYZ const point(lines.getLine(0, room)[0]);
      // A chord that strays eps from a circle of radius r is about 2 * sqrt(2 * r * eps) long;
      // half of that is the push.
      double const push = std::sqrt(2 * 2 * FacetCntrl::standardChordalEps);  // the surface bends with radius 2
      // Tangents from a distance d touch the circle r * r / d before its axis, here 4 / 100 =
      // 0.04.
      double const touched = eyeDistance == 0 ? 0 : 4 / eyeDistance;          // how far before the axis rays touch it
      EXPECT_NEAR(point.dot(toViewer), isReflected ? -push : touched + push, 2e-2);
    }
  }
  // A flat face can't hide its own outline, so the point stays.
  GFace const& plane = face(*column, 2);
  double const point[3] = {1, 0, 10}, uv[2] = {1, 0};
  XYZ pushed;
  plane.pushPointTowardViewSrc(XYZ(0, 0, 1).data(), 0.1, 5, point, uv, pushed.data());
  EXPECT_EQ(pushed, XYZ(point));
}

TEST_F(Silhouettes, OfReflectedViewsAreTheirOwn) {
  TestView view(3, {1, -1, 0.5}), perspective(12, {1, -1, 0.5}, {0, 0, 1}, 50);
  GFaceSilhouetteInfo const* const straight = get(view, lod);
  view.setReflected(true);
  EXPECT_NE(get(view, lod), straight);
  // An eye stays where it is: points move towards it either way.
  double const point[3] = {0, -2, 5}, uv[2] = {1.5 * pi, 5};
  XYZ moved, movedInReflected;
  round.pushPointTowardViewSrc(perspective, 0.1, 5, point, uv, moved.data());
  perspective.setReflected(true);
  round.pushPointTowardViewSrc(perspective, 0.1, 5, point, uv, movedInReflected.data());
  EXPECT_EQ(moved, movedInReflected);
  EXPECT_NE(moved, XYZ(point));
}

TEST_F(Silhouettes, AreMovedNoFartherThanTheFaceIsDeep) {
  // Along the axis the round face is 10 deep. The flat top has no depth along its normal, but its
  // full diameter of 4 across.
  EXPECT_NEAR(round.calculateMaxPushDist(XYZ(0, 0, 1).data()), 10, 1e-9);
  GFace const& top = face(*column, 2);
  EXPECT_NEAR(top.calculateMaxPushDist(XYZ(0, 0, 1).data()), 0, 1e-9);
  EXPECT_NEAR(top.calculateMaxPushDist(XYZ(1, 0, 0).data()), 4, 1e-2);
  EXPECT_EQ(round.calculatePushPointEps(lod), FacetCntrl::standardChordalEps);
  GLod fine = lod;
  fine.setUseLod(true).setLod(14);
  EXPECT_EQ(round.calculatePushPointEps(fine), LODManager::findSilhEdgeTessEps(fine));
}

TEST_F(Silhouettes, MakeUpOneCurveWithGaps) {
  using Range = std::array<double, 2>;
  EXPECT_EQ(GFaceSilhouetteLines::findRange(0, 1), (Range{0, 1}));
  // Two curves leave the middle third as the gap between them.
  EXPECT_EQ(GFaceSilhouetteLines::findRange(0, 2), (Range{0, 1.0 / 3}));
  EXPECT_EQ(GFaceSilhouetteLines::findRange(1, 2), (Range{2.0 / 3, 1}));
}
