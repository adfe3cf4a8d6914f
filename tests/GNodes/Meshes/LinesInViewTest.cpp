/*
 * Checks which lines a mesh yields for a view: its boundary, its silhouettes and the edges inside.
 * The tests build small meshes, ask them for a view and compare the points as text. Some count the
 * calculations, a number that the meshes share, to tell kept results from new ones. The
 * arrangement for line patterns is also tested by itself, on polylines given by hand.
 */
#include "GNodes/Meshes/BoundaryLines.h"
#include "GNodes/Meshes/GPolyMeshViewSpecificData.h"
#include "gensrc/DebugModes.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include "tests/support/TestMeshes.h"
#include "tests/support/TestView.h"
#include <random>

// The lines that a mesh finds for a view, as text: "(0 0)(1 0) (1 0)(1 1)", without z where it is 0

namespace {

using Lines = Arr<Arr<double[3]>>;

// Adding 0.0 turns a negative zero into a plain one, so that no "-0" gets into the text.
std::string text(Arr<double[3]> const& line) {
  std::string result;
  for (auto const& p : line) {
    char point[100];
    std::snprintf(point, sizeof(point), p[2] == 0 ? "(%g %g)" : "(%g %g %g)", p[0] + 0.0, p[1] + 0.0, p[2]);
    result += point;
  }
  return result;
}
std::string text(Lines const& lines) {
  std::string result;
  for (auto const& line : lines) result += (result.empty() ? "" : " ") + text(line);
  return result;
}

class LinesInViewTest : public HostTest {
protected:
  // The count is shared, so what earlier tests left in it has to go.
  LinesInViewTest() { GNodeViewSpecificDataManager::clearNumPolymeshSilhouetteCalculations(); }
  int numCalculations() { return GNodeViewSpecificDataManager::getNumPolymeshSilhouetteCalculations(); }
  TestView const fromAbove;
  TestView const perspective{12, {0, 0, 1}, {0, 1, 0}, 10};
};

}

TEST_F(LinesInViewTest, AreSegmentsOrJoined) {
  GPolyMesh square, roof;
  addTo(square, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {{0, 1, 2}, {0, 2, 3}});
  // seen from above, one side of it is underneath; its ridge has two segments
  addTo(roof, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {1, 1, 0}, {1, 1, -1}}, {{0, 1, 3}, {1, 2, 3}, {1, 0, 4}, {2, 1, 4}});
  struct {
    GPolyMesh& mesh;
    bool isConnected;
    GView const& view;
    // Loose segments are pairs of points in one list; joined lines are separated by blanks. The
    // joined square stays one closed line of five points in perspective, but falls apart at its
    // corners when seen by fromAbove.
    char const *boundary, *silhouettes, *internalEdges;
  } const cases[] = {
      {square, false, fromAbove, "(0 0)(1 0)(0 0)(0 1)(1 0)(1 1)(1 1)(0 1)", "", "(0 0)(1 1)"},
      {square, true, perspective, "(0 0)(1 0)(1 1)(0 1)(0 0)", "", "(0 0)(1 1)"},
      {square, true, fromAbove, "(0 0)(1 0) (1 0)(1 1) (1 1)(0 1) (0 1)(0 0)", "", "(0 0)(1 1)"},
      {roof, false, perspective, "(0 0)(1 1)(0 0)(1 1 -1)(2 0)(1 1)(2 0)(1 1 -1)", "(0 0)(1 0)(1 0)(2 0)",
       "(1 0)(1 1)(1 0)(1 1 -1)"},
      {roof, true, perspective, "(0 0)(1 1)(2 0)(1 1 -1)(0 0)", "(0 0)(1 0)(2 0)", "(1 0)(1 1)(1 0)(1 1 -1)"},
  };
  for (auto const& test : cases) {
    test.mesh.setUseConnectedBoundaries(test.isConnected);
    Lines boundary, silhouettes, normals;
    Arr<double[3]> internalEdges;
    test.mesh.getSilhouettes(&test.view, &silhouettes, &normals);
    test.mesh.getBoundary(&test.view, &boundary);
    test.mesh.getInternalEdges(&test.view, &internalEdges);
    EXPECT_EQ(text(boundary), test.boundary);
    EXPECT_EQ(text(silhouettes), test.silhouettes);
    EXPECT_EQ(text(internalEdges), test.internalEdges);
    ASSERT_EQ(normals.size(), silhouettes.size());
    // One normal a segment: the joined ridge has three points and two normals, the loose one four
    // points and two normals.
    for (int i = 0; i < normals.size(); ++i)
      EXPECT_EQ(normals[i].size(), test.isConnected ? silhouettes[i].size() - 1 : silhouettes[i].size() / 2);
  }

  // The square was last set to joined lines, so only the debug mode can explain loose ones.
  DebugModes::DontConnectPolymeshBoundariesAndSilhouettes.set(true);
  EXPECT_FALSE(square.copy()->getSilhouetteInfo(fromAbove)->isConnected);
}

TEST_F(LinesInViewTest, AreKeptForTheViewsDrawnLast) {
  GPolyMesh mesh;
  addTorus(mesh, 1, 8, 8);
  auto const look = [&](double slant) { return mesh.getSilhouetteInfo(TestView(12, {slant, 0, 1})); };
  look(0.00002);
  look(0.00007);  // within the same step
  EXPECT_EQ(numCalculations(), 1);
  // Just below zero is another step, though hardly farther from the first slant than 0.00007 is.
  look(-0.00005);
  EXPECT_EQ(numCalculations(), 2);
  // With these, 2 + 14 = 16 views are kept at a time.
  for (int i = 1; i < 15; ++i) look(i / 10.0);
  EXPECT_EQ(numCalculations(), 16);
  auto const first = look(0.00002);  // is used again; -0.00005 is the oldest now
  EXPECT_EQ(numCalculations(), 16);
  // The seventeenth view pushes out the one used least recently, which is -0.00005. So 0.00002 is
  // still there, and -0.00005 has to be calculated again.
  look(3);
  look(0.00002);
  EXPECT_EQ(numCalculations(), 17);
  look(-0.00005);
  EXPECT_EQ(numCalculations(), 18);

  // One perspective view, as long as the eye stays
  for (double const distance : {10, 10, 11, 11, 10})
    mesh.getSilhouetteInfo(TestView(12, {1, 1, 1}, {0, 0, 1}, distance));
  // Three of the five are calculated, 10, 11 and 10 again, as the eye at 11 has replaced the
  // first: 18 + 3 = 21.
  EXPECT_EQ(numCalculations(), 21);

  // Edges inside are found later, but from the same side
  auto const numEdges = [&](double slant) {
    TestView const view(12, {slant, 0, 1});
    auto const info = mesh.getSilhouetteInfo(view, nullptr, true);
    return (info->silhouettes[0].size() + info->internalEdges.size()) / 2;
  };
  // 8 * 8 quads make 128 triangles and 128 * 3 / 2 = 192 edges. A torus has no boundary, so an
  // edge is either a silhouette or inside; lists from two different directions could miss one or
  // have it twice.
  EXPECT_EQ(numEdges(0.00002), 3 * 64);
  EXPECT_EQ(numEdges(1), 3 * 64);
  EXPECT_EQ(numCalculations(), 21);
  EXPECT_GT(mesh.getViewSpecificData()->getMemorySize(), 10000);
  EXPECT_GT(first->silhouettes[0].size(), 0);  // whoever draws it has it, even if the mesh doesn't
}

TEST_F(LinesInViewTest, AreKeptForTheirDashes) {
  GPolyMesh mesh;  // its boundary bends a little at each point
  std::vector<XYZ> points = {{3, 0, 0}};
  Facets facets;
  for (int i = 0; i < 9; ++i) points.emplace_back(i, 0.1 * i * i, 0);
  for (int i = 1; i < 9; ++i) facets.push_back({0, i, i + 1});
  addTo(mesh, points, facets);
  mesh.setUseConnectedBoundaries(true);
  Arr<double> const shortDashes = {0.5, 0.25}, longDashes = {4, 4};
  TestView turned;
  // Half a turn about z: seen from the same side, but with the ends of a line exchanged.
  turned.pushLocalTrf(Trf({-1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {}), 1, false, ScaleControl_Model);
  for (int time = 0; time < 2; ++time)
    for (TestView const* view : {&fromAbove, static_cast<TestView const*>(&turned)}) {
      mesh.getSilhouetteInfo(*view);  // solid
      for (Arr<double> const* pattern : {&shortDashes, &longDashes})
        EXPECT_EQ(text(mesh.getSilhouetteInfo(*view, pattern)->boundary),
                  text(mesh.copy()->getSilhouetteInfo(*view, pattern)->boundary));
    }
  // One for the solid lines, which both views share, four for two views with two patterns, and
  // eight for the copies, which start with nothing kept. The second round adds only its copies.
  EXPECT_EQ(numCalculations(), 1 + 4 + 8);
}

TEST_F(LinesInViewTest, FollowTheMesh) {
  GPolyMesh mesh, other;
  addTo(mesh, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}});
  addTo(other, {{0, 0, 0}, {9, 0, 0}, {0, 1, 0}}, {{0, 1, 2}});
  // This reference outlives the queries below. Clearing through it must be noticed, although
  // nobody asks for write access again.
  FacetedTopology& held = mesh.getFacetedTopologyForWrite(0);
  auto const boundary = [&] { return text(mesh.getSilhouetteInfo(fromAbove)->boundary); };
  EXPECT_EQ(boundary(), "(0 0)(1 0)(0 0)(0 1)(1 0)(0 1)");
  mesh.transform(Trf(XYZ(1, 0, 0)));
  EXPECT_EQ(boundary(), "(1 0)(2 0)(1 0)(1 1)(2 0)(1 1)");
  held.clear();
  EXPECT_EQ(boundary(), "");
  mesh.assign(other);
  EXPECT_EQ(boundary(), "(0 0)(9 0)(0 0)(0 1)(9 0)(0 1)");
}

TEST_F(LinesInViewTest, AreArrangedForLinePatterns) {
  using Polyline = std::vector<XYZ>;
  // The patterns are 0.75 and 8 long. A segment of 0.5 breaks a line without pattern but not one
  // with short dashes, and 5 doesn't break one with long dashes: what counts as long grows with
  // the pattern.
  Arr<double> const shortDashes = {0.5, 0.25}, longDashes = {4, 4};
  // A line begins at its end with the smaller x, or the greater z where the ends coincide from
  // above. A right angle splits it, a bend of about 6 degrees doesn't.
  struct {
    char const* name;
    std::vector<Polyline> lines;
    // Of two lines, one vanishes when the other covers it from end to end, seen from above, and
    // nowhere runs below it. The one at y = 1 stays beside one at y = 0, and the one from z = 0 to
    // 2 stays because it rises through z = 1.
    char const* expected;
    Arr<double> const* pattern = nullptr;
  } const cases[] = {
      {"from its first end", {{{1, 0, 0}, {0, 5, 0}}}, "(0 5)(1 0)"},
      {"from the upper of two ends", {{{1, 0, 0}, {1, 0, 5}}}, "(1 0 5)(1 0)"},
      {"there and back", {{{0, 0, 0}, {3, 0, 0}, {0, 0, 0}}}, "(0 0)(3 0) (3 0)(0 0)"},
      {"the same twice", {{{0, 0, 0}, {3, 0, 0}}, {{3, 0, 0}, {0, 0, 0}}}, "(0 0)(3 0)"},
      {"a corner", {{{0, 0, 0}, {0.1, 0, 0}, {0.1, 0.1, 0}}}, "(0 0)(0.1 0) (0.1 0)(0.1 0.1)"},
      {"a bend", {{{0, 0, 0}, {0.1, 0, 0}, {0.2, 0.01, 0}}}, "(0 0)(0.1 0)(0.2 0.01)"},
      {"a long segment", {{{0, 0, 0}, {0.5, 0, 0}, {0.6, 0, 0}}}, "(0 0)(0.5 0) (0.5 0)(0.6 0)"},
      {"not so long", {{{0, 0, 0}, {0.5, 0, 0}, {0.6, 0, 0}}}, "(0 0)(0.5 0)(0.6 0)", &shortDashes},
      {"short for its dashes", {{{0, 0, 0}, {5, 0, 0}, {6, 0, 0}}}, "(0 0)(5 0)(6 0)", &longDashes},
      {"under a longer one", {{{1, 0, 0}, {2, 0, 0}}, {{0, 0, 1}, {3, 0, 1}}}, "(0 0 1)(3 0 1)"},
      {"above a longer one", {{{1, 0, 2}, {2, 0, 2}}, {{0, 0, 1}, {3, 0, 1}}}, "(1 0 2)(2 0 2) (0 0 1)(3 0 1)"},
      {"rising through a longer one", {{{1, 0, 0}, {2, 0, 2}}, {{0, 0, 1}, {3, 0, 1}}}, "(1 0)(2 0 2) (0 0 1)(3 0 1)"},
      {"under a longer one that bends down",
       {{{1, 0, 0}, {2, 0, 0}}, {{0, 0, 0}, {1.5, 0, 1}, {3, 0, 0}}},
       "(0 0)(1.5 0 1) (1.5 0 1)(3 0)"},
      {"bent, under a longer one", {{{1, 0, 0}, {1.5, 0, 1}, {2, 0, 0}}, {{0, 0, 1}, {3, 0, 1}}}, "(0 0 1)(3 0 1)"},
      {"between the ends of a longer one that dips below it",
       {{{1, 0, 0}, {2, 0, 0}}, {{0, 0, 1}, {1.5, 0, -1}, {3, 0, 1}}},
       "(1 0)(2 0) (0 0 1)(1.5 0 -1) (1.5 0 -1)(3 0 1)"},
      {"down a step, under a longer one",
       {{{1, 0, 1}, {1.5, 0, 1}, {1.5, 0, 0}, {2, 0, 0}}, {{0, 0, 1}, {3, 0, 1}}},
       "(0 0 1)(3 0 1)"},
      {"above a longer one that steps down just there",
       {{{1, 0, 0.5}, {2, 0, 0.5}}, {{0, 0, 1}, {1, 0, 1}, {1, 0, 0}, {2, 0, 0}, {2, 0, 1}, {3, 0, 1}}},
       "(1 0 0.5)(2 0 0.5) (0 0 1)(1 0 1) (1 0 1)(1 0) (1 0)(2 0) (2 0)(2 0 1) (2 0 1)(3 0 1)"},
      {"folded, and longer than its ends say",
       {{{1, 0, 0}, {5, 0, 0}, {2, 0, 0}}, {{0, 0, 1}, {3, 0, 1}}},
       "(1 0)(5 0) (5 0)(2 0) (0 0 1)(3 0 1)"},
      {"nowhere", {{{0, 0, 0}, {NAN, 0, 0}}, {{0, 0, 0}, {3, 0, 0}}}, "(0 0)(3 0)"},
      {"beside a longer one", {{{1, 1, 0}, {2, 1, 0}}, {{0, 0, 1}, {3, 0, 1}}}, "(1 1)(2 1) (0 0 1)(3 0 1)"},
  };
  for (auto const& test : cases) {
    Lines lines;
    for (Polyline const& line : test.lines)
      for (auto& points = *lines.extend(); XYZ const& p : line) std::copy_n(p.data(), 3, *points.extend());
    gfx::arrangeForLinePattern(fromAbove, test.pattern, lines);
    EXPECT_EQ(text(lines), test.expected) << test.name;
  }
}

TEST_F(LinesInViewTest, AreFoundInProportionToTheMesh) {
  // the boundary of a terrain, and of many loose triangles: comparing each line with all others would take minutes
  GPolyMesh terrain;
  std::vector<XYZ> points;
  Facets facets;
  int const n = 200;
  for (int i = 0; i <= n; ++i)
    for (int k = 0; k <= n; ++k) points.emplace_back(i, k, 0);
  // One triangle a cell leaves neighbours touching only at corners, so all 3 * 200 * 200 = 120000
  // edges are boundary.
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < n; ++k) facets.push_back({i * (n + 1) + k, (i + 1) * (n + 1) + k, i * (n + 1) + k + 1});
  addTo(terrain, points, facets);
  terrain.setUseConnectedBoundaries(true);
  EXPECT_EQ(terrain.getSilhouetteInfo(fromAbove)->boundary.size(), 3 * n * n);
  EXPECT_GT(terrain.getSilhouetteInfo(TestView(12, {1, 0, 0}, {0, 0, 1}))->boundary.size(), 0);

  Lines lines;  // a ridge that goes up and down, and a shorter line below it
  int const numPoints = 50'000;
  // The second line is a point shorter at either end and 2 lower: z from -2 to -1, under a ridge
  // from 0 to 1.
  for (int isBelow : {0, 1}) {
    auto& points = *lines.extend();
    for (int i = isBelow; i < numPoints - isBelow; ++i)
      std::copy_n(XYZ(0.1 * i, 0, i % 2 - 2 * isBelow).data(), 3, *points.extend());
  }
  gfx::arrangeForLinePattern(fromAbove, nullptr, lines);
  // Only the ridge is left, in one piece: from above it is straight, however steeply z goes up and
  // down.
  EXPECT_EQ(lines.size(), 1);
}

TEST_F(LinesInViewTest, CanBeFoundInDamagedMeshes) {
  std::minstd_rand random;
  auto const anyOf = [&](std::vector<double> const& values) { return values[random() % values.size()]; };
  for (int i = 0; i < 1000; ++i) {
    std::vector<XYZ> points;
    Facets facets;
    std::vector<double> const coordinates = {0, 0, 1, 2, 1e-12, 1e30, NAN, -INFINITY};
    // Odd rounds draw from the first four coordinates, even ones also from the tiny, huge and
    // undefined. Zero is listed twice, so that points coincide more often.
    int const numPoints = int(random() % 12), numUsual = i % 2 ? 4 : 8;
    auto const coordinate = [&] { return anyOf({coordinates.begin(), coordinates.begin() + numUsual}); };
    for (int k = 0; k < numPoints; ++k) points.emplace_back(coordinate(), coordinate(), coordinate());
    // There are at most 11 points, but corners go up to 12, or from -1 to 11 in every fifth round.
    auto const corner = [&] { return int(random() % 13) - (i % 5 == 0); };
    for (int k = int(random() % 20); k > 0; --k) facets.push_back({corner(), corner(), corner()});
    GPolyMesh mesh;
    addTo(mesh, points, facets);
    mesh.setUseConnectedBoundaries(i % 3);
    for (GView const* view : {static_cast<GView const*>(&fromAbove), static_cast<GView const*>(&perspective)}) {
      auto const info = mesh.getSilhouetteInfo(*view, nullptr, true);
      for (auto const& line : info->boundary) EXPECT_TRUE(line.size() > 1 || !info->isConnected);
    }
  }
  host.takeReports();
}
