/*
 * Draws small meshes through their boundary, silhouette, inner edge and trimmed nodes, and
 * compares the resulting primitives as text. The fixture makes the logging context pass geometry
 * on to its base class, so that lines appear instead of node names. Most meshes are built from
 * eaves, whose shared edge has one facet turned to the viewer and one turned away, which makes it
 * a silhouette. As these lines come last in a boundary drawing, several tests look only at the end
 * of the text.
 */
#include "GraphUtil/RenderNodes/GInstanceTrfBuffer.h"
#include "GraphUtil/RenderNodes/GInstanceTrfData.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"
#include "tests/support/TestMeshes.h"

// What mesh nodes hand to the output. They are seen from above.
class MeshPrimitivesTest : public ReplayTest {
protected:
  void SetUp() override { context.getsPrimitives = true; }

  // A chain of eaves along the x axis. The roof above each of them is turned towards the viewer by that cosine, and a
  // wall goes down behind it
  static void addEaves(GPolyMesh& mesh, std::vector<double> const& cosines) {
    // The first count + 1 points form the chain; each eave then adds one point for its roof and
    // one for its wall. A single cosine gives points 0 and 1 for the edge, 2 for the roof and 3
    // for the wall.
    std::vector<XYZ> points;
    Facets facets;
    int const count = int(cosines.size());
    for (int i = 0; i <= count; ++i) points.emplace_back(i, 0, 0);
    for (int i = 0; i < count; ++i) {
      double const cosine = cosines[std::size_t(i)];
      // The index is read before the point is added, so it names the point that the next line
      // appends.
      facets.push_back({i, i + 1, int(points.size())});
      // With the edge along x this gives the normal (0, sqrt(1 - c * c), c), whose z is the cosine
      // towards a viewer above. For 0.6 the point is (i, 0.6, -0.8).
      points.emplace_back(i, cosine, -std::sqrt(1 - cosine * cosine));
      // Runs along the edge the other way round, as neighbouring facets must, and its normal
      // points slightly down, away from the viewer.
      facets.push_back({i + 1, i, int(points.size())});
      points.emplace_back(i, 1, -10);
    }
    addTo(mesh, points, facets);
  }
  static std::string lastLines(std::string const& text, int number) {
    std::size_t start = text.size();
    // Starting at start - 2 steps over the newline that ends the current line. If none comes
    // before it, npos + 1 wraps to 0 and the whole text is returned. For "a\nb\n" and one line,
    // start goes from 4 to 2.
    for (; number > 0 && start > 0; --number) start = text.rfind('\n', start - 2) + 1;
    return text.substr(start);
  }
};

TEST_F(MeshPrimitivesTest, SilhouettesStandInFrontOfTheMesh) {
  geomContext.getLod().setLod(15);
  double const tolerance = LODManager::findSilhEdgeTessEps(geomContext.getLod());
  // Keeps 8 * tolerance below 0.08, a valid cosine that is far flatter than the 0.6 of the first
  // eave.
  ASSERT_LT(tolerance, 0.01);
  for (bool const isConnected : {false, true}) {
    GPolyMesh mesh;
    // The flatter a roof is seen, the farther its line moves: by 0, 0.125 and 0.25. Separate lines
    // keep their own move, while connected ones share points, so point 1 takes 0.125 over 0 and
    // point 2 takes 0.25 over 0.125.
    addEaves(mesh, {0.6, 8 * tolerance, 2 * tolerance});
    mesh.setUseConnectedBoundaries(isConnected);
    std::string const drawn = draw(GPolymeshBoundaryRenderNode(&mesh));
    if (isConnected)  // at each point the farther of two moves
      EXPECT_EQ(lastLines(drawn, 1), "polyline (0, 0, 0) (1, 0, 0.125) (2, 0, 0.25) (3, 0, 0.25) at 0 1 range 0 1\n");
    else
      EXPECT_EQ(lastLines(drawn, 3),
                "line (0, 0, 0) (1, 0, 0) at 0 1\nline (1, 0, 0.125) (2, 0, 0.125) at 0 1\n"
                "line (2, 0, 0.25) (3, 0, 0.25) at 0 1\n");
    std::string const again = draw(GPolymeshBoundaryRenderNode(&mesh));
    EXPECT_EQ(drawn, again);  // the mesh's own lines have stayed
  }
}

TEST_F(MeshPrimitivesTest, SilhouettesMoveTowardsEachViewer) {
  GPolyMesh mesh;
  addEaves(mesh, {1e-4});  // seen almost from the side: they move by 0.25
  // With an eye at (0, 0, 0.75) the end (1, 0, 0) moves along (-1, 0, 0.75), which is 1.25 long. A
  // step of 0.25 is a fifth of that, hence (0.8, 0, 0.15). Reflection turns the direction round
  // only where there is no eye distance.
  struct {
    double eyeDistance;
    bool isReflected;
    char const* expected;
  } const cases[] = {{0, false, "line (0, 0, 0.25) (1, 0, 0.25) at 0 1\n"},
                     {0, true, "line (0, 0, -0.25) (1, 0, -0.25) at 0 1\n"},
                     {0.75, false, "line (0, 0, 0.25) (0.8, 0, 0.15) at 0 1\n"},  // to the eye, from each end
                     {0.75, true, "line (0, 0, 0.25) (0.8, 0, 0.15) at 0 1\n"}};
  for (auto const& test : cases) {
    TestView own(12, {0, 0, 1}, {0, 1, 0}, test.eyeDistance);
    own.setReflected(test.isReflected);
    LoggedContext ownContext(&own);
    ownContext.getsPrimitives = true;
    ownContext.drawRenderNode(GPolymeshBoundaryRenderNode(&mesh));
    EXPECT_EQ(lastLines(ownContext.log.take(), 1), test.expected) << test.eyeDistance << test.isReflected;
  }
}

TEST_F(MeshPrimitivesTest, MeshesSayWhichLinesTheyHave) {
  GPolyMesh mesh;
  // Each facet's number has one bit per edge, the lowest for the first. 7 shows all three edges; 5
  // leaves out the second, from (1, 1, 0) to (0, 1, 0).
  addTo(mesh, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {{0, 1, 2}, {0, 2, 3}}, {7, 5});
  std::string const boundary =
                        "line (0, 0, 0) (1, 0, 0) at 0 1\nline (0, 0, 0) (0, 1, 0) at 0 1\n"
                        "line (1, 0, 0) (1, 1, 0) at 0 1\n",  // no facet shows the fourth edge
      inside = "line (0, 0, 0) (1, 1, 0) at 0 1\n",
                    shown =
                        "line (0, 0, 0) (1, 1, 0) at 0 1\nline (0, 1, 0) (0, 0, 0) at 0 1\n"
                        "line (0, 0, 0) (1, 0, 0) at 0 1\nline (1, 0, 0) (1, 1, 0) at 0 1\n"
                        "line (1, 1, 0) (0, 0, 0) at 0 1\n";
  for (bool const hasOutline : {true, false})
    for (bool const usesFlags : {true, false}) {
      mesh.setDoNotDisplayBoundaryAndSilhouets(!hasOutline);
      mesh.setDoUseEdgeVisibilityData(usesFlags);
      EXPECT_EQ(draw(GPolymeshBoundaryRenderNode(&mesh)), hasOutline ? boundary : "");
      EXPECT_EQ(draw(GPolymeshSilhouettesRenderNode(&mesh)), "");
      // The flagged edges follow the inner ones and come facet by facet from the last to the
      // first, so the diagonal appears once for each facet.
      EXPECT_EQ(draw(GPolymeshInternalEdgesRenderNode(&mesh)), (hasOutline ? inside : "") + (usesFlags ? shown : ""));
    }
  EXPECT_EQ(draw(GPolymeshRenderNode(&mesh)), "polymesh\n");

  // The flags ask for all three edges, but only the one between corners 0 and 1 has both its ends.
  GPolyMesh damaged;  // its third corner doesn't exist
  addTo(damaged, {{1, 0, 0}, {2, 0, 0}}, {{0, 1, 7}}, {7});
  damaged.setDoUseEdgeVisibilityData(true);
  damaged.setDoNotDisplayBoundaryAndSilhouets(true);
  EXPECT_EQ(draw(GPolymeshInternalEdgesRenderNode(&damaged)), "line (1, 0, 0) (2, 0, 0) at 0 1\n");
}

TEST_F(MeshPrimitivesTest, TrimmedMeshes) {
  GPolyMesh mesh;
  Arr<double[3]> points;
  for (double const x : {0, 1, 2}) points.append({x, x * x, 0});
  // One polygon of three points. The mesh is empty, so what is drawn can come only from the points
  // given to the node.
  GTrimmedPolymeshRenderNode const polygons(&mesh, {3}, points);
  EXPECT_EQ(draw(polygons), "");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GRenderNode: Just region type of output is implemented.\n");
  geomContext.getLod().setDrawType(LodDraw_Region);
  EXPECT_EQ(draw(polygons), "region 3: (0, 0, 0) (1, 1, 0) (2, 4, 0)\n");
  std::string const line = "line (0, 0, 0) (1, 1, 0) at 0 1\n";
  EXPECT_EQ(draw(GTrimmedPolymeshSilhouettesRenderNode(&mesh, points[0], points[1])), line);
  EXPECT_EQ(draw(GTrimmedPolymeshBoundaryRenderNode(&mesh, points[0], points[1])), line);
  EXPECT_EQ(draw(GTrimmedPolymeshInternalEdgesRenderNode(&mesh, points[0], points[1])), line);
}

TEST_F(MeshPrimitivesTest, EmulatedInstancesMoveTheLines) {
  struct Buffer : GInstanceTrfBuffer {
    bool isDrawn(bool) const override { return false; }
    void setDrawn(bool, bool) override {}
    double const* getInstanceTrf() const override {
      // The first nine numbers are the rows of a quarter turn about z, the last three a move by 10
      // along x. So (1, 0, 0) becomes (0, 1, 0) and then (10, 1, 0).
      static constexpr double trf[12] = {0, -1, 0, 1, 0, 0, 0, 0, 1, 10, 0, 0};
      return trf;
    }
  } buffer;
  struct Data : GInstanceTrfData {
    explicit Data(Buffer* trfBuffer) : trfBuffer(trfBuffer) {}
    bool getDrawInstancedGeometry() const override { return true; }
    bool getEmulateInstancedGeometry() const override { return true; }
    GInstanceTrfBuffer* getCurrentTrfBuffer() const override { return trfBuffer; }
    Buffer* trfBuffer;
  };
  GPolyMesh mesh;
  addEaves(mesh, {1});
  geomContext.pushInstanceTrfData(new Data(&buffer));
  std::string const whole = draw(GPolymeshBoundaryRenderNode(&mesh)),
                    silhouettes = draw(GPolymeshSilhouettesRenderNode(&mesh));
  // Without the debug mode the boundary node leaves its silhouette in place, while the silhouette
  // node moves the same line.
  EXPECT_EQ(lastLines(whole, 1), "line (0, 0, 0) (1, 0, 0) at 0 1\n");
  EXPECT_EQ(silhouettes, "line (10, 0, 0) (10, 1, 0) at 0 1\n");
  DebugModes::EmulatePolymeshSilhouettesInstancing.set(true);
  std::string const boundary = draw(GPolymeshBoundaryRenderNode(&mesh));
  // With the mode on, the boundary node draws one line fewer, and its first line already starts at
  // the instance's place.
  EXPECT_EQ(std::count(boundary.begin(), boundary.end(), '\n') + 1, std::count(whole.begin(), whole.end(), '\n'));
  EXPECT_EQ(boundary.find("line (10, 0, 0)"), 0u) << boundary;
  geomContext.popInstanceTrfData();
}
