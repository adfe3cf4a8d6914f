/*
 * Tests how many points an edge is given at a level of detail, where they lie, and how refined
 * points are kept and shared. GEdgeViewSpecificData splits each segment into m parts, asks the
 * edge to move the new points onto both faces, and remembers them in a store common to all edges.
 * SlantedEdge counts those requests, so the tests can tell computed points from remembered ones.
 * The store outlives a single test and is therefore cleared after each.
 */
#include "GNodes/Faces/GEdgeViewSpecificData.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/Views/LODManager.h"
#include "platform/threads/Threads.h"
#include "tests/GNodes/Faces/Bodies.h"
#include <future>
#include <thread>

namespace {

using Data = GEdgeViewSpecificData;
using Points = Arr<double[3]>;

class EdgePoints : public HostTest {
protected:
  void TearDown() override {
    // Clearing must bring the memory count back to exactly 0, or some entry was added and removed
    // with different sizes.
    GNodeViewSpecificDataManager::clear();
    EXPECT_EQ(GNodeViewSpecificDataManager::s_totalMemorySize, 0);
    HostTest::TearDown();
  }
};

// The edge where a plane cuts a half cylinder of radius 2 at a slant. It counts how often it is asked to move a point.
class SlantedEdge : public BodyEdge {
public:
  static constexpr int numSegments = 12;
  SlantedEdge() : BodyEdge(numSegments + 1) {
    std::vector<XYZ> points;
    for (int i = 0; i <= numSegments; ++i) {
      // Points lie 15 degrees apart. The height 5 + 0.75 * y is that of the plane below, whose
      // second axis rises 0.6 for each 0.8 in y.
      double const u = pi * i / numSegments, y = 2 * std::sin(u);
      points.push_back({2 * std::cos(u), y, 5 + 0.75 * y});
    }
    join(0, cylinder, nullptr, points);
    join(1, plane, nullptr, points);
  }
  Err evalRefinedEdgePointForGraphics(double uv0[2], double uv1[2], double const* duv0,
                                      double const* duv1) const override {
    EXPECT_TRUE(duv0 && !duv1);
    ++numCalls;
    return fails ? ErrFailed : BodyEdge::evalRefinedEdgePointForGraphics(uv0, uv1, duv0, duv1);
  }
  // Returns only the requests made by this call, so 0 means that the points were remembered or
  // that the edge wasn't asked. Splitting 12 segments into m parts gives 12 * m + 1 points.
  int countCalls(int m) const {
    numCalls = 0;
    Points points;
    Data::getTessellationPointsXYZ(*this, m, points);
    EXPECT_EQ(points.size(), numSegments * m + 1);
    return numCalls;
  }
  // how far the points are from both surfaces, at most
  double distance(Points const& points) const {
    double result = 0;
    for (double const* p : points)
      result = std::max({result, std::abs(std::hypot(p[0], p[1]) - 2), std::abs(p[2] - 5 - 0.75 * p[1])});
    return result;
  }
  CylinderFace cylinder{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 2, 0};
  PlaneFace plane{{0, 0, 5}, {1, 0, 0}, {0, 0.8, 0.6}};
  // Changed in const methods and from several threads at once, hence mutable and atomic.
  mutable std::atomic<int> numCalls = 0;
  bool fails = false;
};

// Independent of the radius. Suits arcs that run from the x axis through half a turn, where
// segment 0 starts at 0 and segment 11 ends at 12.
std::vector<double> angles(Points const& points) {  // in segments
  std::vector<double> result;
  for (double const* p : points) result.push_back(std::round(std::atan2(p[1], p[0]) / pi * 12 * 1e6) / 1e6);
  return result;
}

}

TEST_F(EdgePoints, AreAsManyAsTheLevelNeeds) {
  Owner<Body> const body = cylinder(Trf(), 0.5, 5);
  GEdge const &arc = edge(face(*body, 0), 0), &line = edge(face(*body, 0), 1);
  struct {
    // The arc has 13 stored points. Coarse levels skip some: 5 points are every third. Level 15
    // adds two to each of the 12 segments, which makes 37.
    int lod, count;
  } const cases[] = {{0, 3}, {4, 4}, {5, 5}, {8, 13}, {9, 13}, {15, 37}};
  for (auto const& c : cases) {
    Points points;
    arc.evaluatePnts2(&points, c.lod);
    EXPECT_EQ(points.size(), c.count) << c.lod;
    EXPECT_TRUE(isNear(XYZ(points[0]), {0.5, 0, 0}) && isNear(XYZ(points.back()), {-0.5, 0, 0}, 1e-9));
    line.evaluatePnts2(&points, c.lod);
    EXPECT_EQ(points.size(), 2);

    Arr<double[2]> uvs, reversed;
    // The entry already there must stay, so the reversed points fill places 1 to n, and uvs[i] is
    // found at n - i.
    reversed.resize(1);
    arc.appendPnts2(&uvs, false, c.lod, 0, false);
    arc.appendPnts2(&reversed, true, c.lod, 0, false);
    ASSERT_EQ(reversed.size(), uvs.size() + 1);
    for (int i = 0; i < uvs.size(); ++i) EXPECT_EQ(uvs[i][0], reversed[uvs.size() - i][0]);
  }
  Owner<Body> const tiny = cylinder(Trf(), 1e-3, 1);
  Arr<double[2]> uvs;
  // Level 8 gives 13 points on the arc of radius 0.5, but 3 are enough for one this small.
  edge(face(*tiny, 0), 0).appendPnts2(&uvs, false, 8, 0, true);
  EXPECT_EQ(uvs.size(), 3);
}

TEST_F(EdgePoints, OfAStretchTellWhichSegmentsItCuts) {
  Owner<Body> const body = cylinder(Trf(), 0.5, 5);
  GEdge const& arc = edge(face(*body, 0), 0);
  struct {
    int lod;  // -1: all edge points
    double t0, t1;
    std::vector<double> angles;
    // outer holds the points used that enclose the stretch, and frac says how far into its first
    // and last segment it starts and ends. From 1.5 to 3.25 these are 1 and 4, 0.5 and 0.25. If
    // both ends lie in one segment, the stretch itself is the segment, with 0 and 1. An end within
    // 1e-10 of a point counts as that point. In the last row the fractions are of four segments:
    // 1.5 / 4 and (8.5 - 6) / 4.
    double outer[2], frac[2];  // in segments
  } const cases[] = {
      {-1, 0, 12, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}, {0, 12}, {0, 1}},
      {-1, 1.5, 3.25, {1.5, 2, 3, 3.25}, {1, 4}, {0.5, 0.25}},
      {-1, 1.5, 1.75, {1.5, 1.75}, {1.5, 1.75}, {0, 1}},
      {8, 1.5, 3.25, {1.5, 2, 3, 3.25}, {1, 4}, {0.5, 0.25}},
      {8, 0, 12 - 1e-10, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}, {0, 12}, {0, 1}},
      {5, 1.5, 8.5, {1.5, 3, 6, 8.5}, {0, 9}, {0.375, 0.625}},  // every fourth point is wanted: 0 3 6 9 12
  };
  for (auto const& c : cases) {
    Points points;
    double outer[2], frac[2];
    if (c.lod < 0) arc.evaluatePnts(&points, c.t0 / 12, c.t1 / 12, outer, frac);
    else arc.evaluatePnts2(&points, c.t0 / 12, c.t1 / 12, c.lod, outer, frac);
    EXPECT_EQ(angles(points), c.angles);
    for (int i : {0, 1}) {
      EXPECT_NEAR(outer[i] * 12, c.outer[i], 1e-8);
      EXPECT_NEAR(frac[i], c.frac[i], 1e-8);
    }
  }
  // with two points more in each segment
  Points points;
  double outer[2], frac[2];
  arc.evaluatePnts2(&points, 1.1 / 12, 1.6 / 12, 15, outer, frac);
  EXPECT_EQ(angles(points), (std::vector<double>{1.1, 1.333333, 1.6}));
  // The thirds lie at 1, 4/3 and 5/3, so 1.6 is (1.6 - 4/3) / (1/3) = 0.8 of the way through the
  // last one.
  EXPECT_NEAR(outer[1] * 12, 5.0 / 3, 1e-9);
  EXPECT_NEAR(frac[1], 0.8, 1e-9);
}

TEST_F(EdgePoints, LieOnBothFacesAndAreComputedOnce) {
  SlantedEdge const edge;
  EXPECT_EQ(edge.countCalls(2), 12);
  EXPECT_EQ(edge.countCalls(3), 24);  // the thirds
  EXPECT_EQ(edge.countCalls(2), 0);
  // Of the 11 inner twelfths the half and the two thirds are known already, which leaves 8 for
  // each segment.
  EXPECT_EQ(edge.countCalls(12), 12 * 8);
  // The quarters and the half are among the twelfths, so only the four odd eighths are new.
  EXPECT_EQ(edge.countCalls(8), 12 * 4);
  EXPECT_EQ(edge.countCalls(6), 0);

  Points points;
  Data::getTessellationPointsXYZ(edge, 8, points);
  EXPECT_LT(edge.distance(points), 1e-12);
  Arr<double[2]> onCylinder, onPlane;
  Data::getTessellationPointsUV(edge, 0, 8, onCylinder, false);
  Data::getTessellationPointsUV(edge, 1, 8, onPlane, true);
  for (int i = 0; i < points.size(); ++i) {
    XYZ a, b;
    edge.cylinder.evaluate(onCylinder[i], a.data(), nullptr, nullptr);
    // Side 1 was fetched in reverse, so its points are read from the end.
    edge.plane.evaluate(onPlane[points.size() - 1 - i], b.data(), nullptr, nullptr);
    EXPECT_TRUE(isNear(a, XYZ(points[i])) && isNear(b, XYZ(points[i])));
  }
}

TEST_F(EdgePoints, AreInterpolatedWhereTheApplicationCannotMoveThem) {
  SlantedEdge edge;
  edge.fails = true;
  // The first failure ends the attempt for the whole edge, and this is remembered until the store
  // is cleared.
  EXPECT_EQ(edge.countCalls(4), 1);
  EXPECT_EQ(edge.countCalls(4), 0);  // never again
  Points points;
  Data::getTessellationPointsXYZ(edge, 4, points);
  // Off the surfaces, yet closer than straight chords would be: over 15 degrees at radius 2 these
  // miss the cylinder by 2 * (1 - cos 7.5°), about 0.017.
  EXPECT_TRUE(edge.distance(points) > 1e-9 && edge.distance(points) < 0.01);
  GNodeViewSpecificDataManager::clear();
  EXPECT_EQ(edge.countCalls(4), 1);
  GNodeViewSpecificDataManager::clear();
  edge.fails = false;
  EXPECT_EQ(edge.countCalls(5), 0);  // only counts that divide 24 are kept
}

TEST_F(EdgePoints, FollowChangesOfTheEdge) {
  SlantedEdge edge;
  Points before, after;
  Data::getTessellationPointsXYZ(edge, 4, before);
  // Points remembered from before would now run the wrong way, so they must not be handed out
  // again.
  edge.reverseParametrization();
  Data::getTessellationPointsXYZ(edge, 4, after);
  ASSERT_EQ(after.size(), before.size());
  for (int i = 0; i < after.size(); ++i) EXPECT_TRUE(isNear(XYZ(after[i]), XYZ(before[before.size() - 1 - i]))) << i;
}

// The application may lock its model while it evaluates a face, and whoever has that lock may ask for other edges.
TEST_F(EdgePoints, DontKeepOtherEdgesWaiting) {
  struct Face : CylinderFace {
    using CylinderFace::CylinderFace;
    Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const override {
      // Only the first evaluation starts the other thread. It refines a different edge while this
      // one is still being computed, and would run into the timeout if a common lock were held
      // during the evaluation.
      if (!std::exchange(wasAsked, true)) {
        auto const other = std::async(std::launch::async, [] { return SlantedEdge().countCalls(2); });
        EXPECT_EQ(other.wait_for(std::chrono::seconds(10)), std::future_status::ready);
      }
      return CylinderFace::evaluate(uv, point, d1, normal);
    }
    mutable bool wasAsked = false;
  } face({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 1, 0);
  BodyEdge edge(3);
  edge.join(0, face, nullptr, {{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}});
  Data::calcEdgeTessIncr(edge, LODManager::getMaxLod(), false);
  // Without this the test would pass even if the face had not been evaluated at all.
  EXPECT_TRUE(face.wasAsked);
}

TEST_F(EdgePoints, OfStraightEdgesAreNeverRefined) {
  PlaneFace plane;
  BodyEdge edge(5);
  edge.join(0, plane, nullptr, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}});
  EXPECT_EQ(Data::calcEdgeTessIncr(edge, LODManager::getMaxLod(), true), -1);
  EXPECT_EQ(Data::calcEdgeTessIncr(edge, 0, true), 22);
  // no face is finer than its edges
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1), round = cylinder(Trf(), 2, 5);
  EXPECT_EQ(Data::calcFaceLod(face(*box, 0), 15), LODManager::getDefaultFaceLod());
  EXPECT_GT(Data::calcFaceLod(face(*round, 0), 15), LODManager::getDefaultFaceLod());
}

TEST_F(EdgePoints, AreSharedByThreads) {
  SlantedEdge const edge;
  {
    MultiThreadedScope scope;
    // Declared after scope, so the threads are joined before it ends, and the count below is read
    // when all of them are done.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i)
      threads.emplace_back([&edge, i] {
        for (int m : {2, 3, 4, 6, 8, 12}) {
          Points points;
          // Odd threads go from coarse to fine and even ones from fine to coarse, so they meet at
          // different splits of the same segments.
          Data::getTessellationPointsXYZ(edge, i % 2 ? m : 24 / m, points);
          EXPECT_LT(edge.distance(points), 1e-12);
        }
      });
  }
  // Eleven inner twelfths and four odd eighths make 15 places in each of the 12 segments.
  EXPECT_EQ(edge.numCalls, 12 * 15);  // each place once: the twelfths and the eighths
}
