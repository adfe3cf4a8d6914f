/*
 * Builds one sample of each drawing command and passes them one after the other to a visitor. The
 * commands refer to the members of AllRenderNodes, so this object has to outlive every command or
 * copy that still points to them. Members held by RefPtr are the ones whose holders numReferences
 * adds up; calling it before and after some work shows whether references were kept.
 */
#pragma once
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Text/GSystem.h"
#include "GNodes/Tree/GGroup.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextViewportPassInfo.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/diagnostics/DumpContext.h"
#include "tests/support/TestTexts.h"

// One drawing command of every kind. Their graphic nodes are plain groups, and empty polylines and meshes: good for
// everything but drawing. What they share can be counted.
class AllRenderNodes {
public:
  // visit(command), in the order of the kinds
  template<class Visit> void forEach(Visit const& visit);

  // How many holders the shared objects have, all together
  int numReferences() const {
    // Adds the counts of the twelve RefPtr members. A reference taken between two calls and not
    // given back makes the second sum larger. A new RefPtr member has to be added here by hand, or
    // its references go unnoticed.
    return text->getRefCt().get() + system->getRefCt().get() + filling->getRefCt().get() + element->getRefCt().get() +
           viewport->getRefCt().get() + pass->getRefCt().get() + canvas->getRefCt().get() + asset->getRefCt().get() +
           category->getRefCt().get() + attribute->getRefCt().get() + geometry->getRefCt().get() +
           symbol->getRefCt().get();
  }

  struct Text : GTextHolder {
    // Owned by the holder, so the pointer from getText is good only as long as the holder lives.
    Owner<GText> node = makeText("Hall");
    GText const* getText() const override { return node.get(); }
  };
  struct Filling : GFillingHolder {
    GFilling node;
    GFilling const* getFilling() const override { return &node; }
  };
  // A plain group that can name a symbol id; GInstanceRenderNode is built from its address in
  // forEach.
  struct Instance : GGroup {
    ElementId getSymbolId() const { return ElementId(1234); }
  };
  struct Attribute : GCustomAttr {
    // Equal only to itself: two commands with different Attribute objects differ, even though
    // these have no content to tell them apart.
    bool compare(GCustomAttr const& other) const override { return &other == this; }
    void dump(ADumpContext& out) const override { out.printf(" custom\n"); }
  };
  struct Geometry : GCustomGeom {
    bool compare(GCustomGeom const& other) const override { return &other == this; }
  };

  RefPtr<GTextHolder> text = new Text;
  RefPtr<GTextHolder> system = new GTextHolderOwner(static_cast<GSystem*>(GSystem::createObject()));
  // Keeps the derived type, unlike text and system, because forEach needs the node inside as well
  // as the holder.
  RefPtr<Filling> filling = new Filling;
  RefPtr<GContextElementInfo> element = new GContextElementInfo(nullptr, nullptr);
  RefPtr<GContextViewportInfo> viewport = new GContextViewportInfo;
  RefPtr<GContextViewportPassInfo> pass = new GContextViewportPassInfo;
  RefPtr<GContextCanvasInfo> canvas = new GContextCanvasInfo;
  RefPtr<RenderingAssetHolder> asset =
      new RenderingAssetHolder(Owner<RenderingAsset>(new RenderingAsset("Brick", RenderingAssetType::Appearance)));
  RefPtr<GContextCategoryInfo> category = new GContextCategoryInfo(ElementId(1), ElementId(2), "Walls", "Outer");
  RefPtr<Attribute> attribute = new Attribute;
  RefPtr<Geometry> geometry = new Geometry;
  RefPtr<GRenderNodeStorageSymbol> symbol = new GRenderNodeStorageSymbol;
  // Stays empty here; the instance command gets its address along with the symbol storage.
  GRenderNodeStorageSymbolMap symbols;
  GGroup node;
  GPolyLine polyline;
  GPolyMesh polymesh;
  Owner<GRichText> richText = makeRichText("Hall");
  Instance instance;
  Trf trf;
};

// The commands are temporaries or locals that end with forEach at the latest, so a visitor that
// needs one later has to copy it. Some need several steps to be complete and are visited only
// after the last of them.
template<class Visit> void AllRenderNodes::forEach(Visit const& visit) {
  // Passes the one GGroup off as a node of any type. The null pointer from ABOUT is never
  // followed; it only lets the lambda deduce Node. Since the object really is a GGroup, a visitor
  // must not use it as the type that the command names.
  auto const about = [&]<class Node>(Node*) { return gfx::NodePtr<Node>(static_cast<GNode const*>(&node)); };
#define ABOUT(Node) about(static_cast<Node*>(nullptr))
  double const p[3] = {1, 2, 3}, q[3] = {4, 5, 6}, params[2] = {0.25, 0.75};
  // One count of 2, which matches the two points and the two uvs appended below. These arrays go
  // together into the trimmed commands and have to agree.
  Arr<int> const numPoints = {2};
  Arr<double[3]> points;
  points.append(p);
  points.append(q);
  Arr<double[2]> uvs;
  // The same pair twice, so both points have the uv (0.25, 0.75). The trimmed curve and edge
  // commands take these numbers as their params.
  uvs.append(params);
  uvs.append(params);
  GPointCloudRenderNode::Styles styles;
  styles["Scan 1"] = {GPointCloudDisplayType(3), 0xFF, 0xFF00};
  GStyleInfo const style(ElementId(7), nullptr, ElementId(8), GStyleType_Cut);
  // Freed when forEach returns, and so is out of reach for anything that keeps a reference to it.
  Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(0));

  visit(GCurveRenderNode(ABOUT(GCurve)));
  visit(GTrimmedCurveRenderNode(ABOUT(GCurve), params));
  visit(GPolylineRenderNode(&polyline));
  visit(GTrimmedPolylineRenderNode(&polyline, points));
  visit(GBitmapRenderNode(ABOUT(GBitmap)));
  visit(GImageRenderNode(ABOUT(GImage)));
  visit(GTextRenderNode(text.get(), nullptr));
  visit(GPolymeshRenderNode(&polymesh));
  visit(GTrimmedPolymeshRenderNode(&polymesh, numPoints, points));
  visit(GPolymeshSilhouettesRenderNode(&polymesh));
  visit(GPolymeshBoundaryRenderNode(&polymesh));
  visit(GPolymeshInternalEdgesRenderNode(&polymesh));
  visit(GTrimmedPolymeshSilhouettesRenderNode(&polymesh, p, q));
  visit(GTrimmedPolymeshBoundaryRenderNode(&polymesh, p, q));
  visit(GTrimmedPolymeshInternalEdgesRenderNode(&polymesh, p, q));
  visit(GFaceRenderNode(ABOUT(GFace)));
  visit(GTrimmedFaceRenderNode(ABOUT(GFace), numPoints, points, uvs));
  visit(GFaceSilhouettesRenderNode(ABOUT(GFace), true));
  visit(GFaceEdgeRenderNode(ABOUT(GEdge), true));
  visit(GTrimmedFaceEdgeRenderNode(ABOUT(GEdge), params, true));
  // The filling commands differ in what they take: this one and its trimmed form get the bare
  // GFilling, the line command after them gets the counted holder.
  visit(GFaceFillingRenderNode(&filling->node, true, true));
  visit(GTrimmedFaceFillingRenderNode(&filling->node, true, numPoints, points, uvs, true));
  visit(GFaceFillingLineRenderNode(filling.get(), 5));
  visit(GPointRenderNode(ABOUT(GPoint)));
  visit(GArcRenderNode(ABOUT(GArc)));
  visit(GLineRenderNode(ABOUT(GLine)));
  // Has a name because its data is set after construction, and the visitor has to see it complete.
  GImposterRenderNode const imposter(ABOUT(GImposter), new RenderingAsset("Tree", RenderingAssetType::Appearance),
                                     new Trf, ElementId(11));
  imposter.setImposterData(new GImposterData);
  visit(imposter);
  visit(GGroupRenderNode(&node));
  visit(GTagRenderNode(ABOUT(GGTag), SL_Detail));
  GInstanceRenderNode instanceNode(&instance, nullptr, true);
  // The constructor doesn't take the storage, so it is set before the visit; otherwise the symbol
  // would be missing from this command.
  instanceNode.setSymbolStorage(symbol.get(), SL_Detail, DA_Default, API_Gdi, LayerAlgo_Ordinary, &symbols);
  visit(instanceNode);
  visit(GElementRenderNode(element.get()));
  visit(GKvoLinkRenderNode(ABOUT(GKvoLink)));
  visit(GColorRenderNode(0x0080FF, 0.5f));
  visit(GLineWidthRenderNode(2.5f));
  visit(GLinePatternRenderNode(ElementId(9), {0.1, 0.2}, 0xF0F0));
  visit(GCommAttrRenderNode());
  visit(GZBufferAttrRenderNode());
  visit(GMaterialRenderNode(nullptr, ElementId(10), 0xFF, asset.get()));
  visit(GMatrixRenderNode());
  visit(GClippingRenderNode());
  GStyleRenderNode styleNode(&style);
  // One info serves as the style's own and as its parent's, so both refer to the same object.
  styleNode.setDrawInfo(category.get());
  styleNode.setParentDrawInfo(category.get());
  visit(styleNode);
  visit(GViewportRenderNode(viewport.get()));
  visit(GViewportPassRenderNode(pass.get()));
  visit(GCanvasRenderNode(canvas.get()));
  visit(GVisiRenderNode(&node, p, SL_Detail));
  visit(GBRepRenderNode(ABOUT(GBRep), true, false));
  visit(GPolyCurveRenderNode(ABOUT(GPolyCurve)));
  visit(GArrayRenderNode(ABOUT(GArray)));
  visit(GScreenPlacerRenderNode(ABOUT(GScreenPlacer)));
  visit(GViewportLabelRenderNode(ABOUT(GViewportLabel)));
  visit(GTextVisiRenderNode(text->getText(), p, SL_Detail));
  visit(GLinkRenderNode(ABOUT(GLink)));
  visit(GViewportBoxRenderNode(ABOUT(GViewportBox)));
  visit(GFlipControlRenderNode(ABOUT(GFlipControl)));
  visit(GBiFlipControlRenderNode(ABOUT(GBiFlipControl)));
  visit(GEndPointRenderNode(p));
  visit(GRawLineRenderNode(p, q));
  // Each coordinate of p is below that of q, 1 to 4, 2 to 5 and 3 to 6, so the box isn't turned
  // inside out.
  visit(GRawOutlineRenderNode(Outline(XYZ(p), XYZ(q))));
  visit(GSystemRenderNode(system.get(), nullptr));
  visit(GRawTopolRenderNode(*mesh, true));
  visit(GFaceGroupRenderNode(ABOUT(GFace), true));
  visit(GFillingGroupRenderNode(ABOUT(GFace), filling.get(), filling.get(), 1, 2, 3, true, false));
  // The order is that of the kinds and not of a real drawing: the face group opens before the
  // filling group and also ends before it. A visitor can't rely on proper nesting.
  visit(GFaceGroupEndRenderNode());
  visit(GFillingGroupEndRenderNode());
  visit(GInstanceEndRenderNode());
  visit(GLinkEndRenderNode());
  visit(GArrayEndRenderNode());
  visit(GScreenPlacerEndRenderNode());
  visit(GViewportLabelEndRenderNode());
  visit(GViewportBoxEndRenderNode());
  visit(GBRepEndRenderNode());
  visit(GKvoLinkEndRenderNode());
  visit(GTagEndRenderNode());
  visit(GVisiEndRenderNode());
  visit(GTextVisiEndRenderNode());
  visit(GElementEndRenderNode());
  visit(GViewportEndRenderNode());
  visit(GViewportPassEndRenderNode());
  visit(GCanvasEndRenderNode());
  visit(GGroupEndRenderNode());
  visit(GMatrixGroupRenderNode(&trf, 2, true));
  visit(GMatrixGroupEndRenderNode(true));
  visit(GCustomGeomRenderNode(geometry.get(), true, false, false));
  visit(GCustomAttrRenderNode(attribute.get()));
  visit(GCurveDisplayOffsetRenderNode(ABOUT(GCurveDisplayOffset)));
  visit(GCurveDisplayOffsetEndRenderNode());
  visit(GPointCloudRenderNode(ABOUT(GPointCloud), true, true, styles, styles, false));
  // The text has an Owner instead of a RefPtr, so numReferences doesn't cover it.
  visit(GRichTextRenderNode(richText.get(), HiliteCode_Hilite));
  visit(GDirectContext3DRenderNode(ABOUT(GDirectContext3D)));
#undef ABOUT
}
