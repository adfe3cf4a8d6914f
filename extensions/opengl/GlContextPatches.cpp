#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GText.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Views/GView.h"
#include "extensions/opengl/GlContext.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

// What has no triangles: texts and images

GRenderResults GlContext::drawTextNode(GTextRenderNode const& node) {
  XYZ base, up;
  node.getText().getOrient(base.data(), up.data());
  drawPatch(*node.getGNode(), base.cross(up), [&](GContextStdGdi& gdi) { gdi.drawTextNode(node); });
  return GRR_GoOn;
}
GRenderResults GlContext::drawRichTextNode(GRichTextRenderNode const& node) {
  GRichText const& text = node.getRichText();
  drawPatch(text, text.getXUnitVec().cross(text.getYUnitVec()),
            [&](GContextStdGdi& gdi) { gdi.drawRichTextNode(node); });
  return GRR_GoOn;
}
GRenderResults GlContext::drawImageNode(GImageRenderNode const& node) {
  XYZ corners[4];
  if (node.getImage().hasImageInfo()) node.getImage().getImageInfo().getCorners(corners);
  drawPatch(*node.getGNode(), (corners[1] - corners[0]).cross(corners[2] - corners[1]),
            [&](GContextStdGdi& gdi) { gdi.drawImageNode(node); });
  return GRR_GoOn;
}
void GlContext::drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                               VectorizationType type) {
  if (!m_frame) return;
  CRect const rect = getDrawnRect();
  auto const draw = [&](GContextStdGdi& gdi) { gdi.drawBackground(image, source, destination, type); };
  // All of it is opaque, and it can't be drawn again: that uses the image up.
  m_frame->add(makeStateForClearing({}), drawOnPaper(ClearWhite, rect, draw), rect, {});
}

// Far beyond any picture they are all the same.
static int toPixel(double page) { return gfx::truncToInt(std::clamp(page, -1e6, 1e6)); }

// The pixels that a text or an image in this box may touch. Texts are drawn upright, however they lie. So there is room
// on all sides for their height, too: they are longer than high, and flat.
static CRect findPixels(GView const& view, Outline box) {
  XYZ size = box[1] - box[0];
  std::sort(size.data(), size.data() + 3);
  box.addMargin(size.y + gfx::findReachOfTexts(view, box));
  // Only what lies before the eye has a place on the page: the edges of the box end there.
  Outline page;
  Trf4 const toPage = view.getLocalToPageTrf();
  auto const findDistance = [&](XYZ const& p) { return XYZ(toPage.m[3]).dot(p) + toPage.m[3][3]; };
  for (int i = 0; i < 8; ++i) {
    XYZ const corner = box.getCorner(i);
    double const distance = findDistance(corner);
    if (distance <= 0) continue;
    page.addPoint(toPage.transformPoint(corner).data());
    for (int const axis : {1, 2, 4}) {
      XYZ const neighbour = box.getCorner(i ^ axis);
      double const behind = findDistance(neighbour);
      if (behind > 0) continue;
      constexpr double nearlyAll = 1 - 1e-6;
      double const part = nearlyAll * distance / (distance - behind);
      page.addPoint(toPage.transformPoint(corner + part * (neighbour - corner)).data());
    }
  }
  if (!page.isNonEmpty()) return {};
  constexpr double margin = 4;
  return {toPixel(page[0].x - margin), toPixel(-page[1].y - margin), toPixel(page[1].x + margin) + 1,
          toPixel(-page[0].y + margin) + 1};
}

// Texts and images stand upright in the middle of their box. Where the floor or the wall that carries them is nearer,
// it would hide them: there they lie on it.
GlFrame::PixelDepth GlContext::findDepth(Outline const& box, XYZ const& normal) const {
  GView const& view = *getGView();
  auto const findDepthAt = [&](XYZ const& point) { return (m_localToClip.transformPoint(point).z + 1) / 2; };
  XYZ const middle = 0.5 * (box[0] + box[1]);
  GlFrame::PixelDepth depth{findDepthAt(middle)};

  // Two directions on the surface, as they are seen
  XYZ const along = getOrientedOrthoVecFrom(normal), across = normal.cross(along);
  XYZ toEye, onPage, inClip, alongInClip, acrossInClip;
  if (m_localToClip.transformPointAndAttachedVector(middle.data(), along.data(), inClip.data(), alongInClip.data()) ||
      m_localToClip.transformPointAndAttachedVector(middle.data(), across.data(), inClip.data(), acrossInClip.data()))
    return depth;
  XYZ const normalInClip = alongInClip.cross(acrossInClip);
  if (normalInClip.z == 0) return depth;  // seen from the edge, or nobody knows the surface
  depth.slope = {-normalInClip.x / normalInClip.z / m_frame->getWidth(),
                 normalInClip.y / normalInClip.z / m_frame->getHeight()};
  view.localToPage(middle.data(), onPage.data());
  depth.center = {onPage.x, -onPage.y};

  // A surface seen nearly from the edge is soon anywhere, but they are only so long.
  view.getViewDirThruPointInLocalCoords(middle.data(), toEye.data());
  double const nearest = findDepthAt(middle + (box[1] - box[0]).length() * toEye);
  depth.nearest = nearest < depth.farthest ? std::max(nearest, 0.0) : 0;  // else that is behind the eye
  return depth;
}

void GlContext::drawPatch(GNode const& node, XYZ const& normal, DrawPatch const& draw) {
  GView const* const view = getGView();
  if (!view || !m_frame) return;
  CRect rect = getTestedRect();
  GlFrame::PixelDepth depth;
  Outline box;
  bool hasPlaceOnScreen = false;
  if (GOutliner::computeOutline(&node, getViewportInfo().getDBView(), &box, nullptr, &hasPlaceOnScreen)) {
    if (!hasPlaceOnScreen && !rect.IntersectRect(rect, findPixels(*view, box))) return;
    depth = findDepth(box, normal);
  }
  if (depth.farthest >= 0 && depth.farthest <= 1) drawPatch(rect, depth, draw);
}

void GlContext::drawBitmap(GContextBitmapDrawInfo const& info) {
  if (!getGView() || !m_frame) return;
  double position[3];
  getGView()->localToPage(info.getPosition().data(), position);
  double const reach =
      std::hypot(info.getSize().u, info.getSize().v) + std::hypot(info.getOffset().u, info.getOffset().v);
  CRect const touched{toPixel(position[0] - reach), toPixel(-position[1] - reach), toPixel(position[0] + reach) + 1,
                      toPixel(-position[1] + reach) + 1};
  CRect rect;
  double const depth = (m_localToClip.transformPoint(info.getPosition()).z + 1) / 2;
  if (depth >= 0 && depth <= 1 && rect.IntersectRect(touched, getTestedRect()))
    drawPatch(rect, {depth}, [&](GContextStdGdi& gdi) { gdi.output()->drawBitmap(info); });
}

// Soft edges of letters and glassy images let something through: as much as the paper shows in them.
void GlContext::drawPatch(CRect const& rect, GlFrame::PixelDepth const& depth, DrawPatch const& draw) {
  CBitmap patch = drawOnPaper(Black, rect, draw);
  CBitmap const onWhite = drawOnPaper(ClearWhite, rect, draw);
  if (onWhite.width == 0) return;  // memory is short
  auto const* white = reinterpret_cast<std::uint32_t const*>(onWhite.bits.data());
  patch.forEachPixel({0, 0, patch.width, patch.height},
                     [&](std::uint32_t& pixel) { pixel |= (*white++ - pixel) << 24; });
  if (drawsNumbers()) {  // they don't mix with others
    std::uint32_t const number = gfx::swapRedAndBlue(getColorNode().getColor());
    patch.forEachPixel({0, 0, patch.width, patch.height},
                       [&](std::uint32_t& pixel) { pixel = pixel >> 24 < 0x80 ? number : 0xFF000000; });
  }
  m_frame->add(makeState(false, true), std::move(patch), rect, depth);
}

CBitmap GlContext::drawOnPaper(Paper paper, CRect const& rect, DrawPatch const& draw) {
  ARasterImage image(rect.Width(), rect.Height());
  std::fill(image.getBitmap()->bits.begin(), image.getBitmap()->bits.end(), paper);
  GContextStdGdi gdi(&image);
  gdi.getDC()->SetViewportOrg({-rect.left, -rect.top});
  gdi.setViewRect(m_frame->getWidth(), m_frame->getHeight());
  gdi.setDpi(getDpi());
  gdi.drawBegin();
  RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(getViewportInfo()));
  viewport->setViewClipRect(rect);
  gdi.drawRenderNode(GViewportRenderNode(viewport.get()));
  crInfo()->forEach([&](auto const& attribute) { gdi.drawRenderNode(attribute); });
  if (getHilited() || getPrehilited()) {
    COLORREF const color = getLineColor() & 0xFFFFFF;
    gdi.drawRenderNode(GColorRenderNode(color));
    gdi.drawRenderNode(GCommAttrRenderNode(getCommAttrNode(), color));
  }
  draw(gdi);
  gdi.drawRenderNode(GViewportEndRenderNode());
  gdi.drawEnd();
  return std::move(*image.getBitmap());
}
