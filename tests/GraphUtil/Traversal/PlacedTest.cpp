/*
 * Draws nodes that carry a transform or place other geometry, and checks both the bracket
 * structure and where in the model the lines end up. place() wraps the fixture's symbol in a node
 * with the given transform, draw() sends it through the traversal, and PlaceTraversal writes the
 * global x of a line's origin into the same CommandLog that writes the brackets. A string such as
 * "Instance{ 4 }" therefore shows grouping and position together. Reports are taken from the host
 * after the draws that should complain.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Tree/GFilter.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/NodeInfos.h"

namespace {

// A line starting at x = 1 lands at scale * 1 + x, which gives 4 for moved(3) and 5 for moved(3,
// 2).
Trf moved(double x, double scale = 1) { return Trf({scale, 0, 0}, {0, scale, 0}, {0, 0, scale}, {x, 0, 0}); }
Trf mirrored() { return Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}); }
// The second axis leans towards x, so the axes are no longer perpendicular. A line origin on the x
// axis stays where it is.
Trf skewed() { return Trf({1, 0, 0}, {1, 1, 0}, {0, 0, 1}, {}); }

class PlacedTest : public TraversalTest {
protected:
  PlacedTest() {
    // Writes down where in the model each line begins
    struct PlaceTraversal : LineTraversal {
      // The transform is asked for at the moment the line is drawn, so it holds whatever the
      // traversal has put on the view by then. Nothing is passed on to the context, hence no "Line
      // " in the text.
      void drawGLine(GLine const& line) override {
        XYZ const p = getGView()->getLocalToGlobalTrf().transformPoint(XYZ(line.getOrigin()));
        // The cast holds because the base fixture builds its drawer with a CommandLog.
        static_cast<CommandLog*>(getDrawer().getContext())->log.write("%g ", p[0]);
      }
    };
    drawer.setTraversal(new PlaceTraversal);
    fill(&symbol, {line(1)});
  }
  // The info ends with this call while the returned node lives on, so the helper depends on the
  // node not holding on to this pointer.
  template<class Node = GInstance, class Info = TestInstInfo> Node at(Trf const& trf) {
    Info const info(&symbol, trf, 5);
    return Node(&info);
  }
  template<class Node = GInstance> std::string place(Trf const& trf) { return draw(at<Node>(trf)); }
  GRep symbol;
};

}

TEST_F(PlacedTest, InstancesAndArrays) {
  EXPECT_EQ(place(moved(3)), "MatrixGroup{ Instance{ 4 } } ");
  EXPECT_EQ(place<GArray>(moved(3)), "MatrixGroup{ Array{ 4 } } ");
  EXPECT_EQ(place(moved(3, 2)), "MatrixGroup{ Instance{ 5 } } ");
  drawer.setDirectTraverse(true);  // then the commands move the view
  // The log writes the matrix command down without moving the view, so the line is found at its
  // own x of 1.
  EXPECT_EQ(place(moved(3)), "MatrixGroup{ Instance{ 1 } } ");
  drawer.setDirectTraverse(false);
  // The traversal has to take back each transform it put on the view.
  EXPECT_EQ(XYZ(view.getLocalToGlobalTrf().getTranslation()), XYZ());

  GInstance const unreadable{nullptr};
  EXPECT_EQ(draw(unreadable), "");
  EXPECT_NE(host.takeReports(), "");  // of the missing information
}

TEST_F(PlacedTest, OddTransformsAreReportedAndDrawn) {
  symbol.setObjectType(ObjType_Model);
  drawer.setObjectType(ObjType_Any);
  // The draw is silent while the instance is marked as scaling. Once the mark is cleared, the same
  // transform is reported, yet the symbol is still drawn at 2 * 1 + 3 = 5.
  GInstance instance = at(moved(3, 2));
  EXPECT_EQ(draw(instance), "MatrixGroup{ Instance{ 5 } } ");
  EXPECT_EQ(host.takeReports(), "") << "it is known to scale";
  instance.setHasScale(false);
  EXPECT_EQ(draw(instance), "MatrixGroup{ Instance{ 5 } } ");
  EXPECT_EQ(
      host.takeReports(),
      "8 GraphUtil/GTraversalBase: Transformation of instance (Symbol ElemId : 5) is incorect. Symbol name is Symbol. "
      "Please reassign to the symbol owner\n");
  EXPECT_EQ(place<GArray>(skewed()), "MatrixGroup{ Array{ 1 } } ");
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GTraversalBase: Array Transformation is incorect. Please reassign to the owner of array "
            "functionality\n");
}

TEST_F(PlacedTest, SwitchesForInstances) {
  drawer.setSkipInstances(true);
  // Not even the brackets are left, while arrays are not covered by this switch.
  EXPECT_EQ(place(moved(3)), "");
  EXPECT_EQ(place<GArray>(moved(3)), "MatrixGroup{ Array{ 4 } } ");
  drawer.setSkipInstances(false);

  drawer.setSkipSymbolicInstances(true);
  EXPECT_EQ(place(moved(3)), "MatrixGroup{ Instance{ 4 } } ");
  // A symbol whose only content hangs on a condition about the view type counts as symbolic,
  // whereas the plain line above does not.
  GFilter* const onlyPlans = fill(new GFilter, {line()});
  onlyPlans->addCondition(GCT_ViewType, GC_Equal, VT_Plan);
  GElement symbolic;
  fill(&symbolic, {onlyPlans});
  TestInstInfo const info(&symbolic);
  EXPECT_EQ(draw(GInstance(&info)), "");

  GLine* const control = line();
  control->setControlCommand(7, false);
  // The symbol keeps its first line, so two numbers come: 1 + 3 = 4 and, for the control at x = 0,
  // 3. Forbidding the target drops just the control.
  fill(&symbol, {control});
  GInstance instance = at(moved(3));
  EXPECT_EQ(draw(instance), "MatrixGroup{ Instance{ 4 3 } } ");
  instance.setForbiddenTarget(GTargetType::CONTROL);
  EXPECT_EQ(draw(instance), "MatrixGroup{ Instance{ 4 } } ");
}

TEST_F(PlacedTest, MirrorsTurnFrontFacesAround) {
  // Notes the orientation in force while a line is drawn; -1 would mean that no line came.
  struct FaceSide : LineTraversal {
    void drawGLine(GLine const&) override { side = int(getDrawer().zBufferAttrNode()->getFrontFaceOrientation()); }
    int side = -1;
  };
  RefPtr<FaceSide> const traversal(new FaceSide);
  drawer.setTraversal(traversal.get());
  context.api = API_ZBuffer;
  int const before = int(drawer.zBufferAttrNode()->getFrontFaceOrientation());
  place(mirrored());
  // The orientations are 0 and 1, so 1 - before is the other one. It must be back after the draw,
  // or later nodes would be turned around as well.
  EXPECT_EQ(traversal->side, 1 - before);
  EXPECT_EQ(int(drawer.zBufferAttrNode()->getFrontFaceOrientation()), before);
  EXPECT_FALSE(view.getMirror());
  drawer.setTraversal(nullptr);
}

TEST_F(PlacedTest, LinkedModelsDrawThemselves) {
  struct Model : TestInstInfo {
    using TestInstInfo::TestInstInfo;
    // A copy has to stay a Model, otherwise it would lose this drawSource().
    Owner<InstInfoBase> clone() const override { return Owner<InstInfoBase>(new Model(*this)); }
    void drawSource(Drawer& drawer) const override { drawer.getTraversal()->directTraverse(*getSymbolGRep(nullptr)); }
  };
  // The number stays 1 in spite of the move by 3, because the link leaves the view's transform
  // alone here.
  EXPECT_EQ(draw(at<GKvoLink, Model>(moved(3))), "MatrixGroup{ KvoLink{ 1 } } ");
  EXPECT_EQ(draw(at<GKvoLink, Model>(skewed())), "MatrixGroup{ KvoLink{ 1 } } ");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GTraversalBase:  kvo-link's local transformation is not correct!\n");
  EXPECT_EQ(draw(GKvoLink(nullptr)), "");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GTraversalBase: Invalid instance info for kvo-link.\n");
}

TEST_F(PlacedTest, ScreenPlacers) {
  GScreenPlacer placer;
  EXPECT_EQ(draw(placer), "");
  placer.acquireGNode(line(1));
  placer.setPositionControl(Position_Model);
  placer.setScaleControl(ScaleControl_Model);
  // The position adds 3 to the line's x of 1. In direct mode the view is not moved, so 1 comes
  // out.
  placer.getPositionForWrite()[0] = 3;
  EXPECT_EQ(draw(placer), "ScreenPlacer{ 4 } ");
  drawer.setDirectTraverse(true);
  EXPECT_EQ(draw(placer), "ScreenPlacer{ 1 } ");
}

TEST_F(PlacedTest, ViewportsOnSheets) {
  double const offset[3] = {3, 0, 0};
  GViewportLabel label(SheetViewport(), offset, 1, offset, 2);
  fill(&label, {line(1)});
  // The line from fill() shows up as a plain number, while the raw lines are the label's own. Only
  // the frame and the presence of such a line are checked, not their coordinates.
  std::string const drawn = draw(label);
  EXPECT_TRUE(drawn.starts_with("ViewportLabel{ ") && drawn.find(" RawLine(") != std::string::npos &&
              drawn.ends_with(" } "))
      << drawn;
  GViewportBox box(SheetViewport(), offset, true, 1, Outline());
  EXPECT_EQ(draw(box), "ViewportBox{ Bitmap Bitmap Bitmap Bitmap } ");
  drawer.setSiftLayer(SL_ModelDefault | SL_Meshes);
  EXPECT_EQ(draw(label) + draw(box), "");
}

// Runs on the base fixture, so lines are logged as "Line " and not as a position.
TEST_F(TraversalTest, CurvesOffTheirFaces) {
  GCurveDisplayOffset node;
  EXPECT_EQ(draw(node), "");
  node.acquireGCurve(line());
  EXPECT_EQ(draw(node), "CurveOffset{ Line } ");
}
