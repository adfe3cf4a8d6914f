/*
 * Runs GTraversalRender over small models and checks what reaches a renderer: faces and meshes
 * with their material, lights, imposters and decals. The fixture fills one element through add()
 * and addBox(), draw() traverses it, and RendererLog puts the material id in front of the geometry
 * that the base log writes. The expected strings are put together from plane, the text for one
 * face of the box, and repeat().
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GImposter.h"
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Materials/AssetPool.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Traversal/GTraversalRender.h"
#include "platform/services/RenderingAsset.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestMaterials.h"

namespace {

// What a renderer gets: surfaces with material, and transforms around them
class RendererLog : public CommandLog {
public:
  using CommandLog::CommandLog;
  // Answer to the question whether faces marked as having no polygons for photos should come all
  // the same.
  bool wantsAll = false;
  Arr<XYZ> lights;
  RendererLog(GView* view) : CommandLog(view) { api = API_Render; }
  bool ignoreNoPolygonsInPhotoRenderer() const override { return wantsAll; }
  GRenderResults drawRenderNode(GRenderNode const& node) override {
    if (node.getType() == RNT_Material) {
      auto const& material = static_cast<GMaterialRenderNode const&>(node);
      // The id is written before the base class sees the node, so it stands in front of the
      // surface it belongs to.
      log.write("%d%s ", material.getMaterialId().asInteger(), material.getAsset() ? " with decal" : "");
    } else if (node.getType() == RNT_Imposter) {
      auto const& imposter = static_cast<GImposterRenderNode const&>(node);
      // An imposter without an asset still appears in the text but leaves no position here.
      if (imposter.getAsset()) lights.append(imposter.getTrf().getTranslation());
    }
    return CommandLog::drawRenderNode(node);
  }
};

class RenderTest : public HostTest {
protected:
  RenderTest() {
    materials->add(1, "Plaster", 0x90C0F0);
    materials->add(2, "Soil", 0x204060);
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    drawer.setTraversal(new GTraversalRender);
    // The decal test finds its faces by this tag together with the face's own.
    element.setTag(5);
  }
  std::string draw(GNode const& node) {
    drawer.getTraversal()->directTraverse(node);
    return context.log.take();
  }
  template<class Node> Node* add(Node* node) { return element.attachSubNode(node, -1), node; }
  // Gives the six faces the tags 20 to 25 in the iterator's order, and material 1 to each.
  Body* addBox() {
    Body* const box = add(extrude({unitSquare}, Trf(), 1).release());
    int tag = 20;
    for (GFaceIter it(box, false, false); !it.isDone(); it.increment()) {
      it.data()->setRenderStyleId(ElementId(1));
      it.data()->setTag(tag++);
    }
    return box;
  }
  static GLine* line(double x) {
    double const ends[2][3] = {{x, 0, 0}, {x + 1, 0, 0}};
    return new GLine(ends, -1);
  }
  static std::string repeat(int times, std::string const& text) {
    std::string result;
    while (times-- > 0) result += text;
    return result;
  }
  // Has to be declared before settings, which is built from it. The drawer comes after the view,
  // context and settings whose addresses it gets.
  TestMaterials* const materials = new TestMaterials;
  StyleSettings settings{new CategoryTable, materials, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr};
  TestView view;
  RendererLog context{&view};
  TestDrawer drawer{&view, &context, &settings};
  GElement element;
  std::string const plane = "1 FaceGroup{ Face } ";
};

}

TEST_F(RenderTest, SurfacesComeOnceWithMaterialAndPlace) {
  addBox();
  GPolyMesh* const mesh = add(new GPolyMesh);
  mesh->setMaterialID(ElementId(2));
  add(line(0));
  add(new GScreenPlacer);
  GElement host;
  TestInstInfo const info(&element, Trf(XYZ(10, 0, 0)));
  host.attachSubNode(new GInstance(&info), -1);
  // The mesh was attached after the box but comes first, as -1 puts a node in front. The line and
  // the empty placer leave nothing.
  EXPECT_EQ(draw(host), "MatrixGroup{ Instance{ 2 RawTopol BRep{ " + repeat(6, plane) + "} } } ");
}

TEST_F(RenderTest, LeavesOutWhatIsNotForPhotos) {
  // Three of the six faces are marked, each for another reason, so three remain. wantsAll brings
  // back only the third one, which makes four.
  Body* const box = addBox();
  face(*box, 0).setDatumSurface(true);
  face(*box, 1).setNoGraphics(true);
  face(*box, 2).setNoPolygonsInPhotoRenderer(true);
  EXPECT_EQ(draw(element), "BRep{ " + repeat(3, plane) + "} ");
  context.wantsAll = true;
  EXPECT_EQ(draw(element), "BRep{ " + repeat(4, plane) + "} ");
  context.wantsAll = false;
  GElement around;
  around.setNoPolygonsInPhotoRenderer(true);
  TestInstInfo const info(&element);
  around.attachSubNode(new GInstance(&info), -1);
  // The mark on the outer element reaches through the instance to the faces inside, but the
  // brackets are still sent.
  EXPECT_EQ(draw(around), "MatrixGroup{ Instance{ BRep{ } } } ");
  EXPECT_EQ(draw(element), "BRep{ " + repeat(3, plane) + "} ") << "only while that element is drawn";
}

TEST_F(RenderTest, FirstLineOfAnElementIsItsLight) {
  for (double const x : {3, 7}) add(line(x));  // the last one stands first
  EXPECT_EQ(draw(element), "");
  drawer.setDrawLightSource(true);
  EXPECT_EQ(draw(element) + draw(element), "Imposter Imposter ");
  // The light sits at the start of the line that stands first, x = 7. Each draw sends it again, so
  // nothing is remembered between draws.
  EXPECT_EQ(context.lights, (Arr<XYZ>{{7, 0, 0}, {7, 0, 0}}));
  GImposter* const tree = add(new GImposter);
  // Without an asset there is nothing to show. With one the imposter is drawn, even when its
  // visible type is Never.
  EXPECT_EQ(draw(*tree), "");
  RenderingAsset const asset("Tree", RenderingAssetType::Appearance);
  tree->setAsset(&asset);
  tree->setVisibleType(VisType_Never);
  EXPECT_EQ(draw(*tree), "Imposter ");
}

TEST_F(RenderTest, FacesCarryTheirDecals) {
  addBox();
  AssetPool pool;
  // The path is the element's tag 5 followed by face tag 21, which is the second face. So one
  // plain face comes first, then the decorated one, then four plain ones.
  Pick pick(ElementId(5));
  pick.pushTag(21);
  pool[drawer.getADocument()][pick] =
      new RenderingAssetHolder(Owner<RenderingAsset>(new RenderingAsset("Poster", RenderingAssetType::Appearance)));
  drawer.setAssetPool(&pool);
  // Decals are filed under picks, so the drawer has to keep track of the pick while it walks.
  drawer.setKeepPicksInfo(true);
  std::string const decorated = "1 with decal FaceGroup{ Face } ";
  EXPECT_EQ(draw(element), "BRep{ " + plane + decorated + repeat(4, plane) + "} ");
}
