/*
 * Tests how the edges of a mesh are sorted into boundary, silhouettes and edges inside for a
 * viewer. A calculator gets the topology, the projection and a direction or an eye position;
 * iterators walk its edges, which the tests turn into text or compare with a plain calculation of
 * their own. The last test turns to the other calculator, for smooth meshes, whose silhouettes
 * cross the facets instead of following edges.
 */
#include "GNodes/Meshes/FacetedTopolSilhouettesCalculatorNB.h"
#include "platform/geometry/Vec.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include "tests/support/TestMeshes.h"
#include <map>

// Edges as text. "0-1": boundary, "0=1": a silhouette or an edge inside, in brackets when it is invisible. Those inside
// stand behind the bar.

namespace {

using Calculator = FacetedTopolSilhouettesCalculator;
using SilhouettesTest = HostTest;

// The edges come in ascending order of their lower and then their higher point, which the expected
// texts rely on.
template<class Iterator> std::string list(Iterator it) {
  std::string text;
  for (; !it.isDone(); it.increment()) {
    int low, high;
    bool const isVisible = it.getData(&low, &high, nullptr);
    std::string const edge = std::to_string(low) + (it.isPair() ? "=" : "-") + std::to_string(high);
    text += isVisible ? edge + " " : "(" + edge + ") ";
  }
  return text;
}
std::string edges(Calculator const& calculator) {
  return list(FacetedTopolBoundaryOrSilhouetteEdgeIterator(&calculator, false)) + "| " +
         list(FacetedTopolBoundaryOrSilhouetteEdgeIterator(&calculator, true));
}

XYZ const up(0, 0, 1);

}

TEST_F(SilhouettesTest, LieBetweenFacetsThatFaceTheViewerAndOthers) {
  // The first facet lies level and faces upwards. The second one shares the edge from 0 to 1.
  XYZ const level(1, -1, 0), underneath(0, 1, -1), upright(0, 0, -1);
  struct {
    char const* name;
    XYZ point;
    // Facets that share an edge normally run through it in opposite directions, 0 to 1 and 1 to 0.
    // With {0, 1, 3} both run the same way, which reverses the normal of the second, but the
    // results stay the same: the fold decides, not the order of corners.
    std::array<int, 3> second;
    // A facet seen edge-on doesn't count as facing the viewer, so beside one that does it makes a
    // silhouette.
    char const* expected;
  } const cases[] = {
      {"beside it", level, {1, 0, 3}, "0-2 0-3 1-2 1-3 | 0=1 "},
      {"folded under it", underneath, {1, 0, 3}, "0=1 0-2 0-3 1-2 1-3 | "},
      {"seen edge-on", upright, {1, 0, 3}, "0=1 0-2 0-3 1-2 1-3 | "},
      {"beside it, the wrong way round", level, {0, 1, 3}, "0-2 0-3 1-2 1-3 | 0=1 "},
      {"under it, the wrong way round", underneath, {0, 1, 3}, "0=1 0-2 0-3 1-2 1-3 | "},
  };
  for (auto const& test : cases) {
    GPolyMesh mesh;
    addTo(mesh, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, test.point}, {{0, 1, 2}, test.second});
    Calculator const calculator(&mesh.getFacetedTopology(), Projection_Parallel, up.data(), 3e-5);
    EXPECT_EQ(edges(calculator), test.expected) << test.name;
  }
}

TEST_F(SilhouettesTest, OfOddMeshes) {
  struct {
    char const* name;
    std::vector<XYZ> points;
    Facets facets;
    // One number a facet, with a bit for each of its edges: 5 shows the first and the third, 0-1
    // and 2-0, and hides 1-2. An edge shared by two facets is visible when one of them shows it.
    std::vector<char> visFlags;
    char const* expected;
  } const cases[] = {
      {"nothing", {}, {}, {}, "| "},
      {"only points", {{0, 0, 0}, {1, 0, 0}}, {}, {}, "| "},
      {"a facet", {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}}, {}, "0-1 0-2 1-2 | "},
      {"hidden edges", {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}}, {5}, "0-1 0-2 (1-2) | "},
      {"seen by one facet",
       {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, -1, 0}},
       {{0, 1, 2}, {1, 0, 3}},
       {0, 1},
       "(0-2) (0-3) (1-2) (1-3) | 0=1 "},
      // the two that face upwards make a pair, the third one is alone
      {"three facets at an edge",
       {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 1, -1}, {1, -1, 0}},
       {{1, 0, 3}, {0, 1, 2}, {1, 0, 4}},
       {},
       "0-1 0-2 0-3 0-4 1-2 1-3 1-4 | 0=1 "},
      {"both edge-on",
       {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, -1}},
       {{0, 1, 2}, {1, 0, 3}},
       {},
       "0-2 0-3 1-2 1-3 | 0=1 "},
      {"a fold as small as those of fine scans",
       {{0, 0, 0}, {1e-5, 0, 0}, {0, 1e-5, 0}, {0, 1e-5, -1e-5}},
       {{0, 1, 2}, {1, 0, 3}},
       {},
       "0=1 0-2 0-3 1-2 1-3 | "},
      {"too thin to have a normal",
       {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 1e-10, 0}},
       {{0, 1, 2}, {1, 0, 3}},
       {},
       "0=1 0-2 0-3 1-2 1-3 | "},
  };
  for (auto const& test : cases) {
    GPolyMesh mesh;
    addTo(mesh, test.points, test.facets, test.visFlags);
    Calculator const calculator(&mesh.getFacetedTopology(), Projection_Parallel, up.data(), 3e-5);
    EXPECT_EQ(edges(calculator), test.expected) << test.name;
  }

  GPolyMesh hidden;
  addTo(hidden, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 1, -1}}, {{0, 1, 2}, {1, 0, 3}}, {0, 0});
  Calculator const calculator(&hidden.getFacetedTopology(), Projection_Parallel, up.data(), 3e-5);
  // The edge is hidden in both facets and is found all the same. Here the result of getData tells
  // whether there is an edge: it turns false behind the last one.
  FacetedTopolSilhouetteEdgeIterator silhouette(&calculator);
  XYZ end;
  EXPECT_TRUE(silhouette.getData(nullptr, end.data(), nullptr));
  EXPECT_TRUE(isNear(end, {1, 0, 0}));
  silhouette.increment();
  EXPECT_FALSE(silhouette.getData(nullptr, end.data(), nullptr));

  GPolyMesh damaged;
  // Only the middle facet is valid. The others contribute nothing, not even the edges between
  // their valid corners.
  addTo(damaged, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 7}, {0, 1, 2}, {-1, 1, 2}});
  EXPECT_EQ(edges(Calculator(&damaged.getFacetedTopology(), Projection_Parallel, up.data(), 3e-5)), "0-1 0-2 1-2 | ");
  EXPECT_EQ(edges(Calculator(nullptr, Projection_Parallel, up.data(), 3e-5)), "| ");
  std::string const reports = host.takeReports();
  EXPECT_EQ(reports.find("8 GNodes/FacetedTopolSilhouettes: Invalid facets have no edges.\nAssertion failed"), 0u)
      << reports;
}

TEST_F(SilhouettesTest, OfATorusFromManySides) {
  GPolyMesh mesh;
  addTorus(mesh, 10, 30, 12);
  FacetedTopology const& topology = mesh.getFacetedTopology();
  std::map<std::pair<int, int>, std::vector<int>> facetsOf;
  std::vector<XYZ> normals, corners;
  for (int i = 0; i < topology.numFacets(); ++i) {
    int facet[3];
    XYZ points[3];
    topology.getFacetData(i, facet, gfx::toArrays(points), nullptr, nullptr, nullptr);
    // An edge is filed under its lower point first, whichever way a facet runs through it, so that
    // its two facets meet in one entry and the map has the order of the iterator.
    for (int k = 0; k < 3; ++k) facetsOf[std::minmax(facet[k], facet[(k + 1) % 3])].push_back(i);
    // One corner is enough to tell from which side an eye sees the facet, as the sign is the same
    // for all points of its plane.
    corners.push_back(points[0]);
    (points[1] - points[0]).cross(points[2] - points[0]).unit(&normals.emplace_back());
  }

  // This one goes from view to view, between both projections, and has to give the same as one
  // made for the view.
  Calculator moved(&topology, Projection_Parallel, up.data(), 3e-5);
  for (int i = 0; i < 20; ++i) {
    bool const isPerspective = i % 2;
    // The angles i and i * i give a vector of length 1 that jumps about the sphere. It is the
    // direction to the viewer in parallel views and, 30 times as long, the eye in perspective.
    XYZ const from =
        (isPerspective ? 30 : 1) * XYZ(std::cos(i) * std::sin(i * i), std::sin(i) * std::sin(i * i), std::cos(i * i));
    ProjectionMethodType const projection = isPerspective ? Projection_Perspective : Projection_Parallel;
    std::string expected;
    for (auto const& [edge, facets] : facetsOf) {
      ASSERT_EQ(facets.size(), 2u);
      auto const isSeen = [&](int facet) {
        XYZ const toViewer = isPerspective ? from - corners[std::size_t(facet)] : from;
        return toViewer.dot(normals[std::size_t(facet)]) > 0;
      };
      if (isSeen(facets[0]) != isSeen(facets[1]))
        expected += std::to_string(edge.first) + "=" + std::to_string(edge.second) + " ";
    }
    moved.setView(projection, from.data());
    EXPECT_EQ(list(FacetedTopolSilhouetteEdgeIterator(&moved)), expected) << i;
    Calculator const fresh(&topology, projection, from.data(), 3e-5);
    EXPECT_EQ(list(FacetedTopolSilhouetteEdgeIterator(&fresh)), expected) << i;
  }
}

TEST_F(SilhouettesTest, EdgesCanBeAskedOneByOne) {
  GPolyMesh mesh;
  addTo(mesh, {{0, 0, 0}, {2, 0, 0}, {0, 1, 0}, {0, 1, -1}}, {{1, 0, 3}, {0, 1, 2}});
  Calculator const calculator(&mesh.getFacetedTopology(), Projection_Parallel, up.data(), 3e-5);
  EXPECT_EQ(calculator.getNumPoints(), 4);
  // Edges are kept with their lower point, once a facet: point 0 has the one to 1 twice, and those
  // to 2 and 3. Point 3 is never the lower one.
  EXPECT_EQ(calculator.getNumRefPoints(0), 4);
  EXPECT_EQ(calculator.getNumRefPoints(3), 0);
  EXPECT_EQ(calculator.getEdgeMaxVertex(0, 0) + calculator.getEdgeMaxVertex(0, 1), 2);
  bool isPair = false, isVisible = false;
  EXPECT_TRUE(calculator.isEdgeSilhouette(0, 0, &isPair) && isPair);
  // isPair is still true from the call before, so it has to be written even when the answer is no.
  EXPECT_FALSE(calculator.isEdgeSilhouette(0, 2, &isPair) || isPair);
  EXPECT_TRUE(calculator.isEdgeBoundaryOrSilhouette(0, 2, &isPair, &isVisible) && isVisible);
  XYZ p0, p1, front, back;
  calculator.getEdge(0, 0, p0.data(), p1.data(), front.data());
  calculator.getEdge(0, 1, nullptr, nullptr, back.data());
  EXPECT_TRUE(isNear(p0, {0, 0, 0}) && isNear(p1, {2, 0, 0}));
  EXPECT_TRUE(isNear(front, up) && isNear(back, {0, -std::sqrt(0.5), -std::sqrt(0.5)}));  // who faces the viewer first
}

TEST_F(SilhouettesTest, OfSmoothMeshesRunThroughTheFacets) {
  // The normals of the three corners, and where the silhouette enters and leaves. The viewer is above
  XYZ const level(1, 0, 0), down(0, 0, -1);
  struct {
    XYZ normals[3];
    // Normals are interpolated along the edges, with their lengths. From up to 3 * down, z goes
    // from 1 to -3 and is zero after a quarter of the edge, at 2 / 4 = 0.5. From up to down it is
    // zero halfway, at 1.
    std::vector<XYZ> expected;
  } const cases[] = {
      {{up, up, up}, {}},
      {{up, down, up}, {{1, 0, 0}, {1, 1, 0}}},
      {{up, 3 * down, up}, {{0.5, 0, 0}, {0.5, 1.5, 0}}},
      {{up, level, down}, {}},  // through a corner: another facet has it, too
      {{level, level, up}, {{2, 0, 0}, {0, 0, 0}}},
  };
  for (auto const& test : cases) {
    Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(0));
    double const points[3][3] = {{0, 0, 0}, {2, 0, 0}, {0, 2, 0}};
    for (int i = 0; i < 3; ++i) mesh->addPoint(points[i], test.normals[i].data(), false, nullptr, 2);
    int const facet[3] = {0, 1, 2};
    mesh->addFacet(facet, nullptr, nullptr);
    FacetedTopolSilhouettesCalculatorNB const calculator(mesh.get());
    std::vector<XYZ> found;
    for (FacetedTopolSilhouetteEdgeIteratorNB it(&calculator, Projection_Parallel, up.data()); !it.isDone();
         it.increment()) {
      found.resize(found.size() + 2);
      it.getData(found[found.size() - 2].data(), found.back().data());
    }
    ASSERT_EQ(found.size(), test.expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) EXPECT_TRUE(isNear(found[i], test.expected[i], 1e-6));
  }

  // With one normal for all there is nothing to interpolate: the iterator is done at once, and a
  // failed assertion is reported.
  Owner<FacetedTopology> const withOneNormal(FacetedTopology::createFacetedTopology(0));
  withOneNormal->setNormalsFlag(NF_OneForAll, up.data(), false);
  FacetedTopolSilhouettesCalculatorNB const calculator(withOneNormal.get());
  EXPECT_TRUE(FacetedTopolSilhouetteEdgeIteratorNB(&calculator, Projection_Parallel, up.data()).isDone());
  EXPECT_EQ(host.takeReports().find("Assertion failed"), 0u);
}
