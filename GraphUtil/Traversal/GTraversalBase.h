#pragma once
#include "GraphUtil/Traversal/GTraversal.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"

// Draws an element: chooses pens, opens and closes groups, follows transforms, and sends curves and points to the
// drawer's context. How faces and fillings are drawn depends on the context, so traversals derive from it.
//
// Each operation counts its node, asks whether the present layers show it, and draws with a drawer of its own. What it
// changes there ends with the node.
class GTraversalBase : public GTraversal {
public:
  // Groups (GTraversalBase.cpp)
  void drawGGroup(GGroup const& group) override;
  void drawGLink(GLink const& link) override;
  void drawGLinkFilter(GLinkFilter const& filter) override;
  void drawGFilter(GFilter const& filter) override;
  void drawGRep(GRep const& rep) override;
  void drawGElement(GElement const& element) override;
  void drawGComponentRef(GComponentRef const& component) override;
  void drawGGTag(GGTag const& tag) override;

  // What stands under a transform (GTraversalBaseTransformed.cpp)
  void drawGInstance(GInstance const& instance) override;
  void drawGArray(GArray const& array) override;
  void drawGKvoLink(GKvoLink const& link) override;
  void drawGScreenPlacer(GScreenPlacer const& placer) override;
  void drawGViewportLabel(GViewportLabel const& label) override;
  void drawGViewportBox(GViewportBox const& box) override;
  void drawGCurveDisplayOffset(GCurveDisplayOffset const& node) override;

  // Curves and points (GTraversalBaseCurve.cpp)
  void drawGCurve(GCurve const& curve) override;  // also for the kinds of curves that have no operation here
  void drawGEllipse(GEllipse const& ellipse) override;
  void drawGHermiteSpline(GHermiteSpline const& spline) override;
  void drawGNurbSpline(GNurbSpline const& spline) override;
  void drawGArc(GArc const& arc) override;
  void drawGLine(GLine const& line) override;
  void drawGPoint(GPoint const& point) override;
  void drawGPolyCurve(GPolyCurve const& polycurve) override;
  void drawGPolyLine(GPolyLine const& polyline) override;
  void drawGPointCloud(GPointCloud const& cloud) override;

  // Texts (GTraversalBaseText.cpp)
  void drawGText(GText const& text) override;
  void drawGSystem(GSystem const& system) override;
  void drawGRichText(GRichText const& text) override;

  // Images, stand-ins and controls (GTraversalBaseControls.cpp)
  void drawGImage(GImage const& image) override;
  void drawGImposter(GImposter const& imposter) override;  // in the pass for lights
  // Only counts it: whoever draws there does so later, by Drawer::drawDirectContext3D. That sends the element's colour
  // first, without which it can't be picked by its pixels.
  void drawGDirectContext3D(GDirectContext3D const& node) override;
  void drawGBitmap(GBitmap const& bitmap) override;
  void drawGFlipControl(GFlipControl const& control) override;
  void drawGBiFlipControl(GBiFlipControl const& control) override;

  // Meshes (GTraversalBaseMeshes.cpp)
  void drawGPolyMesh(GPolyMesh const& mesh) override;  // with one of the operations below

  // Bodies (GTraversalBaseFaces.cpp)
  void drawGBRep(GBRep const& brep) override;
  void drawGEdge(GEdge const& edge) override;
  void drawGFace(GFace const& face) override = 0;  // with one of the next three, or nothing
  void drawGFilling(GFilling const& filling) override = 0;

  // Sends the node through the drawer's line-drawing algorithm, or the regular one
  void drawLines(GGeomRenderNode const& node) override;
  void drawFillingLines(GGeomRenderNode const& node) override;
  void drawMeshes(GGeomRenderNode const& node) override;

protected:
  GTraversalBase() = default;
  GTraversalBase(GTraversalBase const& parent, GNode const& node) : GTraversal(parent, node) {}
  bool isExcluded(GNode const& node) const override { return skipGNode(node); }
  bool skipSubNode(GNode const& node) const override;
  bool skipGNode(GNode const& node) const override;

  // A mesh in the way that suits the kind of context
  void drawGPolyMeshGdi(GPolyMesh const& mesh);
  void drawGPolyMeshVhlr(GPolyMesh const& mesh);
  void drawGPolyMeshZBuffer(GPolyMesh const& mesh);
  // A face in the way that suits the kind of context
  void drawGFaceGdi(GFace const& face);
  void drawGFaceVhlr(GFace const& face);
  void drawGFaceZBuffer(GFace const& face);
  // An edge in that style, or the part of it between two parameters
  void drawGEdgeImpl(GEdge const& edge, ElementId gStyle, double const* range);

  static constexpr COLORREF prehiliteColor = 0x853276;  // of what has no pen

  bool enter(GNodeType type) const;  // counts a node of that class. False: the present layers don't show it
  void drawSubnodes(GNode const& node);
  void drawSubnodesImpl(GNode const& node);  // without keeping the categories of the parents
  void adjustGStyle(ElementId gStyle);       // a pen for lines that were retouched

  // Marks of what picks name inside a node. Their tags are those that the pick continues with.
  void drawEndPoint(double const* point, int tag);
  void drawEndPoints(GCurve const& curve);
  void drawEndPoints(GEdge const& edge);
  void drawRawLine(double const (*ends)[3], int tag);

private:
  // Draws the node with a drawer and a pen of its own, unless picks leave it out
  void drawLineNode(GNode const& node, GGeomRenderNode const& command);
  bool hasMarks(GNode const& node) const;  // picks may name parts of it
  void drawGFaceInterior(GFace const& face);
  void drawGFaceEdges(GFace const& face);
  void drawGFaceImpl(GFace const& face, bool askProvider, bool withLines, bool styleNodes);
  bool isEdgeHidden(GEdge const& edge);
  void drawTagBody(GGTag const& tag);
  void drawGGTagImpl(GGTag const& tag);
  bool isPickedDot(GLine const& line) const;
  void drawMarks(GPolyLine const& polyline);
  void drawOutline(GPointCloud const& cloud);
  void drawGTextImpl(GText const& text);
  COLORREF findTextColor() const;  // that of the pen, but never the background's
};
