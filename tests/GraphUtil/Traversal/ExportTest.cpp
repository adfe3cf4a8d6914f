/*
 * Checks what an exporter is given compared with a view. The export traversal leaves out screen
 * graphics and edges, and made with true it gives more: the content of screen placers and each
 * edge once. Further tests cut a retouched edge into pieces and sort meshes into passes by the
 * transparency of their material. All of them read the log of the shared context.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestMaterials.h"

TEST_F(TraversalTest, ExportersGetNoScreenGraphics) {
  GElement element;
  GScreenPlacer* const placer = new GScreenPlacer;
  placer->acquireGNode(line());
  double const offset[3] = {};
  // One child of each sort: plain graphics, graphics placed on the screen, and a viewport box. A
  // view shows all three, the plain export only the first, and the full export the first two.
  fill(&element, {fill(new GGroup, {line()}), placer, new GViewportBox(SheetViewport(), offset, false, 1, Outline())});
  EXPECT_EQ(draw(element), "Group{ Line } ScreenPlacer{ Line } ViewportBox{ } ");
  drawer.setTraversal(new GTraversalExport);
  EXPECT_EQ(draw(element), "Group{ Line } ");
  drawer.setTraversal(new GTraversalExport(true));
  EXPECT_EQ(draw(element), "Group{ Line } ScreenPlacer{ Line } ");
  drawer.getTraversal()->traverse(element);  // by another traversal, which isn't in full
  EXPECT_EQ(context.take(), "Group{ Line } ");
}

namespace {

class ExportTest : public TraversalTest {
protected:
  ExportTest() {
    drawer.setTraversal(new GTraversalExport(true));
    context.api = API_Export;
  }
  static std::string repeat(int times, std::string const& text) {
    std::string result;
    while (times-- > 0) result += text;
    return result;
  }
};

}

TEST_F(ExportTest, FacesEdgesAndMeshesComeOnce) {
  GElement symbol, element;
  fill(&symbol, {extrude({unitSquare}, Trf(), 1).release(), new GPolyMesh});
  // The body and the mesh belong to another element, which is reached through a moved instance.
  // The log shows the move as a MatrixGroup around it.
  TestInstInfo const info(&symbol, Trf(XYZ(10, 0, 0)));
  fill(&element, {new GInstance(&info)});
  std::string const faces = repeat(6, "FaceGroup{ Face } "), edges = repeat(12, "FaceEdge ");
  EXPECT_EQ(draw(element), "MatrixGroup{ Instance{ BRep{ " + faces + edges + "} Polymesh } } ");
  // Without true the 12 edges are missing, while faces and mesh stay the same.
  drawer.setTraversal(new GTraversalExport);
  EXPECT_EQ(draw(element), "MatrixGroup{ Instance{ BRep{ " + faces + "} Polymesh } } ");
}

TEST_F(ExportTest, RetouchedEdgesComeInPieces) {
  GElement element;
  element.setTag(7);
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  GEdge& edge = const_cast<GEdge&>(::edge(face(*box, 0), 0));
  edge.setTag(300);
  face(*box, 0).setCutType(GFace::CutType(1));
  Pick pick(ElementId(7));
  // Leads to the edge by the element's id 7 and the edge's tag 300. Both numbers have to agree
  // with those set above, or the table has no entry for the edge.
  pick.pushTag(300);
  RetouchTable table(ElementId(100), ElementId(101));
  // The segment takes up the edge from 0.25 to 0.5. What lies before and after it makes two more
  // pieces, hence three trimmed edges in a row.
  double const part[2] = {0.25, 0.5};
  table.getOrCreateRec({pick, RetouchTableKey::FirstCutType}).newSegment(ElementId(200), part, nullptr, nullptr);
  fill(&element, {box->copyBRep().release()});
  drawer.setKeepPicksInfo(true);
  drawer.setRetouchTable(&table);
  drawer.setCurrentElementId(ElementId(7));
  drawer.setCurrentGRepIsRetouched(true);
  std::string const pieces = "TrimmedFaceEdge TrimmedFaceEdge TrimmedFaceEdge ";
  EXPECT_NE(draw(element).find(pieces), std::string::npos);
  drawer.setIsVHLR(true);
  std::string const log = draw(element);
  // Finding the same place from the front and from the back means that there is exactly one piece,
  // the one with a style.
  std::size_t const piece = log.find("TrimmedFaceEdge ");
  EXPECT_NE(piece, std::string::npos);
  EXPECT_EQ(piece, log.rfind("TrimmedFaceEdge ")) << "pieces without a style are left out";
}

TEST_F(ExportTest, TransparentMeshesWaitForTheirPass) {
  TestMaterials* const materials = new TestMaterials;
  materials->add(1, "Soil");
  materials->add(2, "Water")->setTransparency(0.5f);
  StyleSettings const settings(new CategoryTable, materials, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                               nullptr);
  drawer.setStyleSettings(&settings);
  // The log then holds attributes besides the mesh, so isDrawn searches it instead of comparing
  // the whole text.
  context.listsAttributes = true;
  GPolyMesh mesh;
  auto const isDrawn = [&](int material, SiftLayer pass) {
    mesh.setMaterialID(ElementId(material));
    drawer.setSiftLayer(pass | SL_Meshes);
    return draw(mesh).find("Polymesh") != std::string::npos;
  };
  EXPECT_TRUE(isDrawn(1, SL_ModelDefault) && isDrawn(2, SL_ModelTransparent));
  // The flag tells that something was put off, not that something transparent was drawn. It's
  // false after the water came in its own pass, and true below after the water was refused in the
  // default pass. The order of the calls within each check therefore matters.
  EXPECT_FALSE(drawer.getTransparent());
  EXPECT_TRUE(!isDrawn(1, SL_ModelTransparent) && !isDrawn(2, SL_ModelDefault));
  EXPECT_TRUE(drawer.getTransparent());
  drawer.setSiftLayer(SL_ModelDefault | SL_AllLines);
  EXPECT_EQ(draw(mesh).find("Polymesh"), std::string::npos);
}
