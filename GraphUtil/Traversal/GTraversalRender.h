#pragma once
#include "GraphUtil/Traversal/GTraversalBase.h"

// Draws for photo renderers: surfaces with their materials and decals, imposters, and where the lights are. The first
// line of an element marks its light. Everything else is left out, and so are elements that say that they have nothing
// for a photo, unless the context wants them all the same. Faces turned away from the view come only when the drawer's
// CullBackFaces is off.
class GTraversalRender : public GVisitorOf<GTraversalRender, GTraversalBase> {
public:
  GTraversalRender() = default;
  void drawGElement(GElement const& element) override;
  void drawGFace(GFace const& face) override;
  void drawGPolyMesh(GPolyMesh const& mesh) override;
  void drawGLine(GLine const& line) override;
  void drawGImposter(GImposter const& imposter) override;  // in every pass

#define NOT_RENDERED(Class) \
  void draw##Class(Class const& node) override {}
  NOT_RENDERED(GArc)
  NOT_RENDERED(GBiFlipControl)
  NOT_RENDERED(GBitmap)
  NOT_RENDERED(GControl)
  NOT_RENDERED(GCurve)
  NOT_RENDERED(GEdge)
  NOT_RENDERED(GEdgeBase)
  NOT_RENDERED(GEdgeLoop)
  NOT_RENDERED(GEllipse)
  NOT_RENDERED(GFilling)
  NOT_RENDERED(GFlipControl)
  NOT_RENDERED(GHermiteSpline)
  NOT_RENDERED(GImage)
  NOT_RENDERED(GNode)
  NOT_RENDERED(GNurbSpline)
  NOT_RENDERED(GPoint)
  NOT_RENDERED(GPointCloud)
  NOT_RENDERED(GPolyCurve)
  NOT_RENDERED(GPolyLine)
  NOT_RENDERED(GRichText)
  NOT_RENDERED(GScreenPlacer)
  NOT_RENDERED(GSystem)
  NOT_RENDERED(GText)
  NOT_RENDERED(GViewportBox)
  NOT_RENDERED(GViewportLabel)
#undef NOT_RENDERED

protected:
  GTraversalRender(GTraversalBase const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  bool skipSubNode(GNode const& node) const override { return !isImposter(node) && GTraversalBase::skipSubNode(node); }
  bool skipGNode(GNode const& node) const override { return !isImposter(node) && GTraversalBase::skipGNode(node); }

private:
  friend class GVisitorOf<GTraversalRender, GTraversalBase>;
  static bool isImposter(GNode const& node) { return node.getGNodeType() == GNodeType::GImposter; }
  bool isLeftOut(GNode const& node) const;
  bool m_noPolygonsInPhotoRenderer = false;  // says an element around
  bool m_lightSourceDrawn = false;           // of the present element
};
