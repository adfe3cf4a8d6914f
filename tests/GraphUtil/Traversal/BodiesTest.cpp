/*
 * Draws a box and a column through the example's view traversal and compares the log of render
 * nodes. A body comes as a BRep bracket with its face groups first and its edges after them.
 * Display style, graphics API, pass, visibility flags, silhouette style and retouch table decide
 * which of these are sent and how often. Most expectations are therefore counts, starting from the
 * 6 faces and 12 edges of the box.
 */
#include "examples/house/views/ViewTraversal.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/Count.h"

namespace {

class BodyTraversalTest : public TraversalTest {
protected:
  BodyTraversalTest() {
    drawer.setTraversal(new ViewTraversal);
    drawer.setDisplayStyle(DisplayStyle::HLR);
    drawer.setDrawFarEdgesOnFaceParallelToViewDir(true);
    // Faces and edges share one running number per body, so for the box the tags run from 0 to 17.
    // An edge is reached from both of its faces, and the test for a negative tag keeps the number
    // from the first visit. Picks find an edge by this tag, so it must be unique within the body.
    for (Body* const body : {box.get(), column.get()}) {
      int tag = 0;
      for (GFaceIter it(body, false, false); !it.isDone(); it.increment()) {
        it.data()->setTag(tag++);
        for (GEdgeIter edges(it.data()); !edges.isDone(); edges.increment())
          if (edges.data()->getTag() < 0) edges.data()->setTag(tag++);
      }
    }
  }
  static std::string repeat(int times, std::string const& text) {
    std::string result;
    while (times-- > 0) result += text;
    return result;
  }
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1), column = cylinder(Trf(), 2, 10);
  std::string const plane = "FaceGroup{ Face } ";
};

}

TEST_F(BodyTraversalTest, SendsAllFacesThenEachEdgeOnce) {
  // Going face by face would meet 24 edges, as each of the 12 belongs to two faces. The log has to
  // hold each just once.
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(6, plane) + repeat(12, "FaceEdge ") + "} ");
  // The two curved halves of the side bring silhouettes and the two flat ends don't. Four half
  // circles and two seams make the six edges.
  EXPECT_EQ(draw(*column), "BRep{ " + repeat(2, "FaceGroup{ Face FaceSilhouettes } ") + repeat(2, plane) +
                               repeat(6, "FaceEdge ") + "} ");
  drawer.setDisplayStyle(DisplayStyle::Wireframe);
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(12, "FaceEdge ") + "} ");
  context.api = API_Vhlr;
  drawer.setDisplayStyle(DisplayStyle::HLR);
  EXPECT_EQ(draw(*column), "BRep{ " + repeat(4, plane) + "} ");
  // For this API the style alone gives faces without lines. The separate switch brings back both
  // edges and silhouettes, and further down it does so for shading too.
  drawer.setHlr(true);
  EXPECT_EQ(draw(*column), "BRep{ " + repeat(2, "FaceGroup{ Face FaceSilhouettes } ") + repeat(2, plane) +
                               repeat(6, "FaceEdge ") + "} ");
  drawer.setHlr(false);
  context.api = API_ZBuffer;
  drawer.setDisplayStyle(DisplayStyle::Shading);
  EXPECT_EQ(draw(*column), "BRep{ " + repeat(4, plane) + "} ");
  drawer.setHlr(true);
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(6, plane) + repeat(12, "FaceEdge ") + "} ");
  // In a pass for lights alone even the BRep brackets are missing.
  drawer.setSiftLayer(SL_Lights);
  EXPECT_EQ(draw(*box), "");
}

TEST_F(BodyTraversalTest, LeavesOutFacesAndEdgesThatAreNotToBeSeen) {
  // The flags work separately: two faces drop out of 6 and two edges out of 12. The other edges of
  // the left-out faces are still drawn.
  face(*box, 0).setNoGraphics(true);
  face(*box, 1).setInactive(true);
  const_cast<GEdge&>(edge(face(*box, 0), 0)).setVisibleType(VisType_Never);
  const_cast<GEdge&>(edge(face(*box, 0), 1)).setVisibleType(VisType_PickedOrRetouched);
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(4, plane) + repeat(10, "FaceEdge ") + "} ");
}

// In the view from above the upright edges are dots, and the lower ones lie under the upper ones.
TEST_F(BodyTraversalTest, HidesEdgesBehindFacesSeenFromTheSide) {
  // Of the 12 edges, 4 are dots and 4 lie under others, which leaves 4.
  drawer.setDrawFarEdgesOnFaceParallelToViewDir(false);
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(6, plane) + repeat(4, "FaceEdge ") + "} ");
  drawer.setExtTransp(0.5f);
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(6, plane) + repeat(12, "FaceEdge ") + "} ") << "faces hide nothing";
  // Set back first, so that the last result depends on the style alone. In wireframe the lower
  // edges return and just the 4 dots are missing.
  drawer.setExtTransp(0);
  drawer.setDisplayStyle(DisplayStyle::Wireframe);
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(8, "FaceEdge ") + "} ") << "all but the dots";
}

TEST_F(BodyTraversalTest, SendsEdgesTwiceWhileSilhouettesHaveAStyle) {
  // With a silhouette style each edge is sent once for each of its two faces, 24 times in all.
  // Once face 0 has two-sided graphics only, its 4 edges lose one sending each, which gives 20.
  drawer.getLocalSilhouetteMgr().setSilhouetteGStyleId(ElementId(70));
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(6, plane) + repeat(24, "FaceEdge ") + "} ");
  face(*box, 0).setTwoSidedGraphicsOnly(true);
  EXPECT_EQ(draw(*box), "BRep{ " + repeat(6, plane) + repeat(20, "FaceEdge ") + "} ");
}

// Here an edge where the box is cut, while silhouettes have a style: it is sent for both
TEST_F(BodyTraversalTest, DrawsEdgesAsTheUserHasRetouchedThem) {
  face(*box, 0).setCutType(GFace::CutType(2));
  GEdge& edge = const_cast<GEdge&>(::edge(face(*box, 0), 0));
  Pick pick(ElementId(7));
  // The pick is the element's id followed by the edge's tag. It matches because the element below
  // gets tag 7.
  pick.pushTag(edge.getTag());
  ElementId const invisible(100), notSilhouette(101), other(102);
  // The first two styles have a special meaning because the table is told of them here. The third
  // is an ordinary style.
  RetouchTable table(invisible, notSilhouette);
  drawer.setRetouchTable(&table);
  drawer.setKeepPicksInfo(true);
  drawer.setCurrentGRepIsRetouched(true);
  drawer.getLocalSilhouetteMgr().setSilhouetteGStyleId(ElementId(70));
  // Starting from 24, notSilhouette takes away one of the edge's two sendings and invisible takes
  // both. An ordinary style also takes both from the regular pass, but sends the edge once in the
  // retouch pass. That holds even for a type that hides the edge while it isn't retouched.
  struct {
    ElementId style;
    VisibleType type;
    int regular, retouched;  // how many edges each pass sends
  } const cases[] = {{ElementId(), VisType_Ordinary, 24, 0},
                     {notSilhouette, VisType_Ordinary, 23, 0},
                     {invisible, VisType_Ordinary, 22, 0},
                     {other, VisType_Ordinary, 22, 1},
                     {other, VisType_PickedOrRetouched, 22, 1}};
  for (auto const& [style, type, regular, retouched] : cases) {
    // Cut type 2 of the face goes with FirstCutType + 1, as the cut types count from 1.
    table.setGStyleId({pick, RetouchTableKey::PickPart(RetouchTableKey::FirstCutType + 1)}, style);
    edge.setVisibleType(type);
    GElement element;
    element.setTag(7);
    // The copy is made after the edge has got its visible type, so that each case draws the
    // current state.
    fill(&element, {box->copyBRep().release()});
    for (bool const isRetouchPass : {false, true}) {
      drawer.setDrawRetouched(isRetouchPass);
      drawer.setSiftLayer((isRetouchPass ? SL_Retouched : SL_None) | SL_ModelDefault | SL_AllKinds);
      EXPECT_EQ(count(draw(element), "FaceEdge"), isRetouchPass ? retouched : regular)
          << style.asInteger() << " " << type;
    }
  }
}

TEST_F(BodyTraversalTest, DrawsRegionsInsteadOfTheirFace) {
  face(*box, 0).acquireOneFaceRegion(new PlaneFace);
  face(*box, 0).acquireOneFaceRegion(new PlaneFace);
  // Two regions take the place of one face, so 5 + 2 = 7 groups come. The 6 is the length of
  // "BRep{ ", and the edges after the faces are not compared.
  EXPECT_EQ(draw(*box).substr(0, 6 + 7 * plane.size()), "BRep{ " + repeat(7, plane));
}
