/*
 * Checks which edges, or which stretches of them, a LocalSilhouetteManager takes for silhouettes:
 * those between a face turned to the viewer and one turned away. A fast manager is first given
 * edges and parameters through its output arrays and then processes them, while a slow one works
 * out the same when asked about an edge. The answer is a status and, where only part of an edge is
 * a silhouette, a table of styles along it.
 */
#include "GNodes/Faces/LocalSilhouetteManager.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "tests/GNodes/Faces/Bodies.h"

namespace {

using LocalSilhouettes = HostTest;
using Manager = LocalSilhouetteManager;

ElementId const silhouette(70), invisible(71), notSilhouette(72);

SilhouetteViewInfo from(XYZ const& toViewer) {
  return SilhouetteViewInfo(toViewer.data(), Projection_Parallel, false, false, false, 2);
}

// "-1 0.4 70": style -1 from the start, 70 from 0.4 on
std::string styles(RetouchTableRec const* rec) {
  std::string text;
  // Segment -1 is the stretch before the first break, so it has no start to print. A null table
  // gives an empty text.
  for (int i = -1; rec && i < rec->numBreaks(); ++i) {
    ElementId style;
    double start;
    rec->getSegment(i, &style, &start, nullptr);
    text += (i < 0 ? "" : " " + std::to_string(start).substr(0, 4) + " ") + std::to_string(style.asInteger());
  }
  return text;
}

}

TEST_F(LocalSilhouettes, LieBetweenAFrontAndABack) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  GFace const& top = face(*box, 0);
  SilhouetteViewInfo const view = from({0.3, -0.5, 0.8});  // the front and the right side are seen, too
  Manager manager;
  // Until a silhouette style is set the manager finds nothing and offers no array to fill.
  EXPECT_TRUE(manager.isLocalSilhouetteEdge(edge(top, 2), view, nullptr, nullptr, nullptr) == Manager::NotSilhouette &&
              !manager.getEdgesOutputArray());
  manager.setSilhouetteGStyleId(silhouette);
  // The top is seen. Edges 0 and 1 join it to the front and the right side, seen as well; 2 and 3
  // join it to sides turned away. A whole silhouette needs no table, so rec stays null.
  Manager::Status const expected[] = {Manager::NotSilhouette, Manager::NotSilhouette, Manager::WholeSilhouette,
                                      Manager::WholeSilhouette};
  for (int i = 0; i < 4; ++i) {
    RetouchTableRec const* rec;
    EXPECT_EQ(manager.isLocalSilhouetteEdge(edge(top, i), view, &rec, nullptr, nullptr), expected[i]) << i;
    EXPECT_EQ(rec, nullptr);
  }
  face(*box, 0).setTwoSidedGraphicsOnly(true);
  // A face drawn from both sides has no back, so the same edge is no silhouette any more.
  EXPECT_EQ(manager.isLocalSilhouetteEdge(edge(top, 2), view, nullptr, nullptr, nullptr), Manager::NotSilhouette);
}

TEST_F(LocalSilhouettes, BeginWhereACurvedFaceTurnsAway) {
  Owner<Body> const body = cylinder(Trf(), 2, 5);
  GEdge const& rim = edge(face(*body, 2), 0);  // of the top, from 0 to 180 degrees
  SilhouetteViewInfo const view = from({1, 0, 0.5});
  for (bool slow : {false, true}) {
    Manager manager(slow);
    manager.setSilhouetteGStyleId(silhouette);
    manager.clearEdges();
    if (!slow) {
      // The round side, not the top, tells where it turns away. The arrays exist only because the
      // style was set before, and they have to be processed before an edge is asked about.
      face(*body, 0).computeSilhouettes(view, nullptr, manager.getEdgesOutputArray(), manager.getParamsOutputArray(),
                                        nullptr, nullptr);
      manager.processOutputArrays();
    }
    RetouchTableRec const* rec;
    EXPECT_EQ(manager.isLocalSilhouetteEdge(rim, view, &rec, nullptr, nullptr), Manager::PartlySilhouette);
    // Seen along x the side turns away at 90 degrees, half of the rim's 180. Up to 0.5 both faces
    // are seen, from there on only the top.
    EXPECT_EQ(styles(rec), "-1 0.50 70");
  }
  Manager slow(true);
  slow.setSilhouetteGStyleId(silhouette);
  slow.processOutputArrays();
  EXPECT_EQ(host.takeReports(),
            "10 GraphUtil/GEdgeUtil: Attempt to use silhouette interface on a slow LocalSilhouetteManager.\n");
}

TEST_F(LocalSilhouettes, AreNotGuessedOnDamagedEdges) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  auto& damaged = const_cast<GEdge&>(edge(face(*box, 0), 2));
  Manager manager;
  manager.setSilhouetteGStyleId(silhouette);
  manager.getEdgesOutputArray()->append(&damaged);
  manager.getParamsOutputArray()->append(0.5);
  manager.processOutputArrays();
  // The split at 0.5 is known by now, but without its points the edge cannot be evaluated on
  // either side of it. The answer is then no silhouette, although this edge was a whole one in the
  // box above.
  damaged.clearEdgePnts();
  RetouchTableRec const* rec;
  EXPECT_EQ(manager.isLocalSilhouetteEdge(damaged, from({0.3, -0.5, 0.8}), &rec, nullptr, nullptr),
            Manager::NotSilhouette);
  EXPECT_EQ(rec, nullptr);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GEdge: Corrupt geometry in GEdge::evalUV.\n"
            "8 GraphUtil/GEdgeUtil: Failed to evaluate edge\n");
}

TEST_F(LocalSilhouettes, GiveWayToWhatTheUserDrewOver) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  RetouchTable const table(invisible, notSilhouette);
  Manager manager;
  manager.setSilhouetteGStyleId(silhouette);
  struct {
    // The user's stretch is 0.2 to 0.6 of an edge that is a silhouette throughout. Drawn with the
    // notSilhouette style it gets -1 there; with another style, such as 5, it gets the invisible
    // one, 71. Outside of it 70 stays.
    ElementId style;
    char const* styles;
  } const cases[] = {{notSilhouette, "70 0.20 -1 0.60 70"}, {ElementId(5), "70 0.20 71 0.60 70"}};
  for (auto const& c : cases) {
    RetouchTableRec retouched;
    double const ends[2] = {0.2, 0.6};
    retouched.newSegment(c.style, ends, nullptr, nullptr);
    RetouchTableRec const* rec;
    EXPECT_EQ(manager.isLocalSilhouetteEdge(edge(face(*box, 0), 2), from({0.3, -0.5, 0.8}), &rec, &table, &retouched),
              Manager::PartlySilhouette);
    EXPECT_EQ(styles(rec), c.styles);
    manager.clearEdges();
  }
}

TEST_F(LocalSilhouettes, BelongToSomeCategories) {
  EXPECT_TRUE(!Manager::noLocalSilhouettesOnCategory(OST_Walls) && Manager::noLocalSilhouettesOnCategory(OST_Lines));
  // Without a GRep there are no local silhouettes.
  EXPECT_TRUE(Manager::noLocalSilhouettesOnGRep(nullptr, nullptr));
}
