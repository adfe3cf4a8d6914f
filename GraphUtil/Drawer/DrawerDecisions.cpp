// Whether something is drawn in the present layer of the present draw.
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Drawer/DrawFilter.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/StyleTables/CategoryIds.h"

// Answers the yes-or-no questions asked before a node, edge or element is drawn, from the drawer's
// state: filters, display style, API, algorithm and highlighting. The tests for nodes and edges
// build on one another: both rely on the filters, and nodes are also tested for visibility and
// cleaning. Nothing here changes that state, so an answer holds only until the state does change.
SiftLayer Drawer::getModelSiftLayersToDraw(ModelObjectType type) {
  if (type == 0) return SL_None;
  return (type & ModelObject_Own ? SL_DrawnModel : SL_AllKinds) |
         (type & ModelObject_Other ? SL_OtherElements : SL_None);
}

// An unset filter refuses nothing, and a single refusal is enough.
bool Drawer::isExcluded(GNode const& node) const {
  auto const refuses = [&](Owner<DrawFilter> const& filter) {
    return filter && !filter->allowGNode(&node, getDBView());
  };
  return refuses(m_state->exclusionMgr) ||
         std::any_of(m_state->drawFilters.begin(), m_state->drawFilters.end(), refuses);
}
bool Drawer::isGStyleExcluded(ElementId gStyle) const {
  return m_state->viewsExclusionMgr && m_state->viewsExclusionMgr->isGStyleExcluded(gStyle);
}

bool Drawer::skipGNode(GNode const& node) const {
  return node.getVisibleType() == VisType_Never || isGNodeCleaned(node) || isExcluded(node);
}
bool Drawer::useFlatColors() const {
  // In HLR highlighting alone decides; detail and overlay aren't looked at.
  if (getDisplayStyle() == DisplayStyle::HLR) return getHiliteCode() == HiliteCode_Hilite;
  bool const isInOverlay = (getSiftLayer() & SL_Overlay) != SL_None;
  return getDisplayStyle() == DisplayStyle::FlatColors && !getIsInDetailGRep() && !isInOverlay;
}

// With all edges drawn, only the filters can drop an edge; the node's visible type and cleaning no
// longer count.
bool Drawer::skipGEdge(GNode const& node) const { return getDrawAllEdges() ? isExcluded(node) : skipGNode(node); }

bool Drawer::shouldDrawElement(GRep const* rep) const {
  if (m_node.subTagCount >= 0) return true;
  if (rep && skipSubNode(*rep)) return false;
  if (!getDrawJustPicks()) return true;
  // When just picks are drawn, a DA_DepthOnly pass also needs getExtTransp() to be 0.
  return getDrawPicks() && (getDrawingAlgorithm() != DA_DepthOnly || getExtTransp() == 0);
}

bool Drawer::shouldCheckVisibility() const {
  GraphicsAPIType const api = getAPIType();
  if (api != API_ZBuffer && api != API_Vhlr) return false;
  if (getRbDraw() || getDisplayStyle() == DisplayStyle::Wireframe || getOcclusionCullingMode()) return false;
  // API_Vhlr is settled by now; API_ZBuffer must also have no draw order in use and no VHLR.
  return api == API_Vhlr || (!getUseDrawOrder() && !getIsVHLR());
}

bool Drawer::needClipByModelClipper() const {
  return (getAPIType() == API_Gdi || getAPIType() == API_Vhlr) && !getIsInDetailGRep() && isAny(SL_ModelClipped);
}

bool Drawer::needTransparentHiliting(bool isTransparentAnyway) const {
  if (!getSemiTransparent() || getHiliteCode() != HiliteCode_Hilite || isTransparentAnyway) return false;
  switch (getDrawingAlgorithm()) {
  case DA_Default:
  case DA_TransparentHilite3:
  case DA_GroundAndSun:
  case DA_DepthOnly: return true;
  case DA_Coordination6:
  case DA_Coordination10:
  // In these algorithms only nodes whose native style belongs to the coordination model's category
  // qualify.
  case DA_Coordination26: return getCategoryIdFromGStyleId(getDefaultNativeGStyleId()) == OST_Coordination_Model;
  default: return false;
  }
}

bool Drawer::useGStyleOverrider() const {
  // A whole override style shuts the overrider out. A linework style does so too, unless
  // draw_Retouched() holds.
  return !getOverrideGStyle() && (!getLineworkGStyleIdOverride().isValid() || draw_Retouched());
}
