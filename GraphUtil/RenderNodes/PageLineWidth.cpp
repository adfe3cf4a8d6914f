/*
 * Computes a line's width on the page from its command, the view's scale and, in one overload, the
 * viewport's minimum.
 */
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/Views/GView.h"

static float widthOnPage(GLineWidthRenderNode const& node, GView const& view) {
  return node.getScreenSized() ? node.getLineWidth() : float(node.getLineWidth() * view.projToPageScale());
}
static bool isThinned(GLineWidthRenderNode const& node, bool useGlobalThin) {
  return node.getThin() || (useGlobalThin && node.getGlobalThin());
}

float GLineWidthRenderNode::findPageLineWidth(GView const& view, GContextViewportInfo const& viewport,
                                              bool useGlobalThin) const {
  float width = widthOnPage(*this, view);
  bool const thinned = isThinned(*this, useGlobalThin);
  // Thick lines come out at least 3 wide: 0.5 gives 3, and 2 gives 4. Thinning brings them to 3,
  // not to 1.
  if (getThick()) return thinned ? 3 : std::max(3.0f, width + 2);
  // The minimum comes before thinning, so a thinned line stays at 1 or less even if the minimum is
  // 2.
  if (!getScreenSized() && viewport.getMinLineWidth() > width) width = float(viewport.getMinLineWidth());
  return thinned ? std::min(width, 1.0f) : width;
}
float GLineWidthRenderNode::findPageLineWidth(GView const& view, bool useGlobalThin) const {
  float const width = widthOnPage(*this, view);
  return isThinned(*this, useGlobalThin) ? std::min(width, 1.0f) : width;
}
