/*
 * Replays face, edge, silhouette and filling group commands on a wall and a column and checks
 * which primitives arrive at the logging context. The drawing mode sits in the geometry context
 * and its lod, which the fixture shares among the steps of a test, so a step that changes a flag
 * has to put it back before the next one relies on it. Problems are read from the host, as reports
 * or journal entries, and silhouettes are followed from immediate drawing to postponed drawing and
 * to the division of edges.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/Contexts/ForwardingContext.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"
#include "tests/support/Allocations.h"
#include "tests/support/Count.h"

namespace {

// A wall with a window and a column, seen from above unless a test looks from elsewhere
class FacePrimitives : public ReplayTest {
protected:
  // Without this the log would hold the commands alone and not the lines, regions and meshes they
  // produce.
  FacePrimitives() { context.getsPrimitives = true; }
  Owner<Body> const wall = extrude({rectangle(0, 0, 10, 8), hole(4, 3, 6, 6)}, Trf(), 1);
  Owner<Body> const column = cylinder(Trf(), 2, 10);
  GFace const &plane = face(*wall, 0), &round = face(*column, 0);
  GLod& lod = geomContext.getLod();
};

}

TEST_F(FacePrimitives, FacesArePolygonsOrTriangles) {
  lod.setDrawType(LodDraw_Region);
  std::string const region = draw(GFaceRenderNode(&plane));
  // Two loops arrive, the outline and the window, with four edges each and two points per edge: 8
  // and 8.
  EXPECT_EQ(region.find("region 8 8: "), 0u) << region;  // each corner ends one edge and begins the next
  lod.setDrawType(LodDraw_Mesh);
  EXPECT_EQ(draw(GFaceRenderNode(&plane)), "polymesh\n");
  geomContext.setDoNotDrawFaceInterior(true);
  EXPECT_EQ(draw(GFaceRenderNode(&plane)), "");
  // Transparent drawing overrules the flag that leaves out the interior, so the mesh is back
  // although that flag is still set.
  geomContext.setDrawTransparent(true);
  EXPECT_EQ(draw(GFaceRenderNode(&plane)), "polymesh\n");
  geomContext.setDrawTransparent(false);
  geomContext.setDoNotDrawFaceInterior(false);

  // An unknown wrapper type is reported but doesn't stop the face. Line output is different: it is
  // reported and yields nothing, for whole and trimmed faces alike.
  lod.setTextureWrapperType(GTextureWrappingType(7));
  EXPECT_EQ(draw(GFaceRenderNode(&plane)), "polymesh\n");
  lod.setDrawType(LodDraw_Lines);
  EXPECT_EQ(draw(GFaceRenderNode(&plane), GTrimmedFaceRenderNode(&plane, {}, {}, {})), "");
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GRenderNode: Invalid texture wrapper type\n"
            "8 GraphUtil/GRenderNode: Line output for faces is not supported.\n"
            "8 GraphUtil/GRenderNode: Just region type of output is implemented.\n");
}

TEST_F(FacePrimitives, DamagedFacesEndWhereTheirRingIsBroken) {
  Owner<Body> const damaged = extrude({rectangle(3, 3, 4, 4)}, Trf(), 1);
  GFace& top = face(*damaged, 0);
  // The third edge no longer knows the face it belongs to, so the walk round the loop ends there.
  // The two edges before it give 2 x 2 = 4 points.
  const_cast<GEdge&>(edge(top, 2)).setFace(0, nullptr);
  lod.setDrawType(LodDraw_Region);
  std::string const region = draw(GFaceRenderNode(&top));
  EXPECT_EQ(region.find("region 4: "), 0u) << region;  // nothing at the origin
}

TEST_F(FacePrimitives, AFaceThatCannotBeFacetedIsReportedOnceAndTheOthersAreDrawn) {
  lod.setDrawType(LodDraw_Mesh).setUseLod(true).setLod(5);
  // Without the envelope of its outer loop this face can't be faceted. The wall has 10 faces: two
  // large ones, four outer sides and four sides of the window, so 9 remain. The second round has
  // to give the same number without a second journal entry.
  face(*wall, 0).getFirstLoop()->unsetEnvelope();
  for (int time = 0; time < 2; ++time) {
    int numDrawn = 0;
    for (ConstGFaceIter it(wall.get(), false, false); !it.isDone(); it.increment())
      numDrawn += draw(GFaceRenderNode(it.data())) == "polymesh\n";
    EXPECT_EQ(numDrawn, 9);
  }
  EXPECT_EQ(count(host.takeLog(gfx::LogEntry::Journal), "Problems during faceting"), 1);
}

TEST_F(FacePrimitives, DenseFillingsBecomeTheColorOfTheFace) {
  FillPattern const pattern("lines", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0, 0.01);
  GFilling dense(&plane);
  dense.initFaceHatching({}, &pattern, ElementId(7), 0);
  RefPtr<GFillingHolder> const holder(new GFillingHolderConst(&dense));
  GFillingGroupRenderNode const group(&plane, holder.get(), nullptr, 0x0000FF, 0, 0xFFFFFF, false, false);
  for (auto const& [drawType, surface] : {std::pair(LodDraw_Mesh, "polymesh"), std::pair(LodDraw_Region, "region")}) {
    lod.setDrawType(drawType);
    std::string const log =
        draw(GColorRenderNode(0x00FF00, 96), group, GFaceRenderNode(&plane), GFillingGroupEndRenderNode());
    COLORREF const color = dense.getSolidFaceColor(&view, geomContext.getRealPageLineWidth(), 0x0000FF, 0xFFFFFF);
    std::size_t const place = log.find(surface);
    std::string const own = AString::format("drawColorNode %06X, transparency 96\n", color).toUtf8();
    ASSERT_NE(place, std::string::npos) << log;
    // The order matters: the mixed colour has to come before the surface, and the element's own
    // colour and a material after it, so that the next command finds the state it had before the
    // group.
    EXPECT_LT(log.find(own), place) << log;
    EXPECT_GT(log.rfind("drawColorNode 00FF00, transparency 96\n"), place);
    EXPECT_GT(log.rfind("drawMaterialNode"), place);
    EXPECT_EQ(context.getColorNode().getColor(), 0x00FF00u);
  }

  // Stands in front of the logging context and replaces each colour by a fixed one. It shows that
  // the group sends its colour through the top context, where an outer context can still change
  // it, and not straight to the context that draws.
  struct Overrider : gfx::ForwardingContext {
    using ForwardingContext::ForwardingContext;
    CDC* getDC() override { return nullptr; }
    GRenderResults drawColorNode(GColorRenderNode const&) override {
      return getOwnerContext()->drawColorNode(GColorRenderNode(0x123456));
    }
  } overrider(&context);
  context.setTopContext(&overrider);
  std::string const log = draw(group, GFaceRenderNode(&plane), GFillingGroupEndRenderNode());
  // The overrider ends with this test, while the context belongs to the fixture and lives longer,
  // so it must not stay on top.
  context.setTopContext(&context);
  EXPECT_LT(log.find("drawColorNode 123456"), log.find("region")) << log << "faded elements have faded fillings";
}

// Each of the wall's edges is one for just one of the two kinds of commands.
TEST_F(FacePrimitives, EdgesKnowWhetherTheyAreSilhouettes) {
  for (double const eyeDistance : {0.0, 200.0}) {
    TestView const slanted(12, {1, 2, 3}, {0, 0, 1}, eyeDistance);
    LoggedContext own{const_cast<TestView*>(&slanted)};
    own.getsPrimitives = true;
    int numSilhouettes = 0, numOthers = 0;
    Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
    // Each of the 12 edges of the box is met once from either face, 24 visits in all. The view
    // runs along none of the axes, so six edges form the outline and six don't. Each visit draws
    // the edge once as a silhouette part and once as the other part, and the two counts share the
    // 24 between them.
    for (ConstGFaceIter it(box.get(), false, false); !it.isDone(); it.increment())
      for (ConstGEdgeIter edges(it.data()); !edges.isDone(); edges.increment()) {
        own.drawRenderNode(GFaceEdgeRenderNode(edges.data(), true, true, false));
        numSilhouettes += count(own.log.take(), "line");
        own.drawRenderNode(GFaceEdgeRenderNode(edges.data(), true, false, true));
        numOthers += count(own.log.take(), "line");
      }
    EXPECT_EQ(numSilhouettes, 12);  // six edges, met from two sides
    EXPECT_EQ(numOthers, 12);
  }
}

TEST_F(FacePrimitives, SilhouettesAreDrawnAtOnceOrLeftForLater) {
  TestView slanted(12, {1, -1, 0}, {0, 0, 1});
  context.setViewportInfo(GContextViewportInfo(nullptr, CRect(), &slanted));
  GFaceSilhouettesRenderNode const command(&round, true);
  std::string const drawn = draw(command);
  EXPECT_EQ(count(drawn, "polyline"), 1);
  EXPECT_EQ(count(drawn, "at 0 1 range 0 1"), 1);

  // With a list pushed and parallel calculation on, the command draws nothing and leaves an entry
  // in the list. The entry carries the setting for locally hidden parts that was made on the
  // context.
  OwnerArr<GSilhouettesDrawInfo> later;
  geomContext.pushSilhouettesDrawInfo(&later);
  geomContext.setUseParallelCalculationForSilhouetts(true);
  geomContext.setDontSkipLocallyHidden(true);
  EXPECT_EQ(draw(command), "");
  ASSERT_EQ(later.size(), 1);
  EXPECT_FALSE(later[0]->node.getSkipLocallyHidden());
  EXPECT_EQ(later[0]->instanceNumber, -1);

  geomContext.setForwEdgeDivision(true);  // edges have to know now
  EXPECT_EQ(draw(command), drawn);
  // The silhouette that was just drawn cuts the circular edge, which therefore arrives as two
  // polylines. This works only after the silhouettes have been handled.
  std::string const divided = draw(GFaceEdgeRenderNode(&edge(round, 0), false));
  EXPECT_EQ(count(divided, "polyline"), 2);
  geomContext.setForwEdgeDivision(false);
  geomContext.clearMap();
  // The context was given the address of a local list, so it is popped before the list goes out of
  // scope.
  geomContext.popSilhouettesDrawInfo();
}

TEST_F(FacePrimitives, SilhouettesThatDivideEdgesAreComputedOnce) {
  TestView perspective(12, {1, -1, 0}, {0, 0, 1}, 50);  // keeps none for the next picture
  context.setViewportInfo(GContextViewportInfo(nullptr, CRect(), &perspective));
  geomContext.setForwEdgeDivision(true);
  for (bool const dividesBackward : {false, true}) {
    geomContext.setBackEdgeDivision(dividesBackward);
    // The counter is shared by all views, so the difference is what counts. Division in both
    // directions takes a calculation more, yet one polyline is drawn either way.
    int const before = GNodeViewSpecificDataManager::getNumSilhouetteCalculations();
    EXPECT_EQ(count(draw(GFaceSilhouettesRenderNode(&round, true)), "polyline"), 1);
    EXPECT_EQ(GNodeViewSpecificDataManager::getNumSilhouetteCalculations() - before, dividesBackward ? 2 : 1);
  }
  geomContext.setForwEdgeDivision(false);
  geomContext.setBackEdgeDivision(false);
  geomContext.clearMap();
}

TEST_F(FacePrimitives, DrawingAgainAllocatesNothing) {
  SilentContext silent(&view);
  silent.getGeomContext()->setLod(GLod(lod).setUseLod(true).setLod(12));
  auto const drawAll = [&] {
    for (ConstGEdgeIter it(&round); !it.isDone(); it.increment())
      silent.drawRenderNode(GFaceEdgeRenderNode(it.data(), false));
    silent.drawRenderNode(GFaceSilhouettesRenderNode(&round, true));
  };
  // The first round may allocate what is kept for later pictures; just the second one is measured.
  drawAll();
  EXPECT_EQ(gfx::countAllocations(drawAll), 0u);
}
