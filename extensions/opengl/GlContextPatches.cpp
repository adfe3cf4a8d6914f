#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Views/GView.h"
#include "extensions/opengl/GlContext.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Outline.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

// What has no triangles: texts and images

GRenderResults GlContext::drawTextNode(GTextRenderNode const& node) {
  drawPatch(*node.getGNode(), [&](GContextStdGdi& gdi) { gdi.drawTextNode(node); });
  return GRR_GoOn;
}
GRenderResults GlContext::drawRichTextNode(GRichTextRenderNode const& node) {
  drawPatch(*node.getGNode(), [&](GContextStdGdi& gdi) { gdi.drawRichTextNode(node); });
  return GRR_GoOn;
}

static bool isSeeThrough(GImage const& image, GContextCanvasInfo const* canvas) {
  if (!image.hasImageInfo()) return false;
  image.getImageInfo().prepareImage(canvas ? canvas->getMFCView() : nullptr);
  ARasterImage const* const pixels = image.getImageInfo().getRasterImage();
  return pixels && pixels->getTransparent();
}
GRenderResults GlContext::drawImageNode(GImageRenderNode const& node) {
  // Lines that wait for later surfaces would be missing behind it.
  if (m_frame && isSeeThrough(node.getImage(), getViewportInfo().getCanvasInfo())) m_frame->draw();
  drawPatch(*node.getGNode(), [&](GContextStdGdi& gdi) { gdi.drawImageNode(node); });
  return GRR_GoOn;
}
void GlContext::drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                               VectorizationType type) {
  if (!m_frame) return;
  drawPatch(makeStateForClearing({}), getDrawnRect(), 0,
            [&](GContextStdGdi& gdi) { gdi.drawBackground(image, source, destination, type); });
}

// Far beyond any picture they are all the same.
static int toPixel(double page) { return gfx::truncToInt(std::clamp(page, -1e6, 1e6)); }

// The pixels that a text or an image in this box may touch. Texts are drawn upright, also where they lie on their back:
// so there is room for their height on all sides. They are longer than high, and flat.
static CRect findPixels(GView const& view, Outline box) {
  XYZ size = box[1] - box[0];
  std::sort(size.data(), size.data() + 3);
  box.addMargin(size.y);
  Outline page;
  view.localToPage(box, &page);
  constexpr double margin = 4;
  if (!page.isNonEmpty()) return {};  // behind the eye
  return {toPixel(page[0].x - margin), toPixel(-page[1].y - margin), toPixel(page[1].x + margin) + 1,
          toPixel(-page[0].y + margin) + 1};
}

void GlContext::drawPatch(GNode const& node, DrawPatch const& draw) {
  GView const* const view = getGView();
  if (!view || !m_frame) return;
  CRect rect = getDrawnRect();
  double depth = 0;
  Outline box;
  bool hasPlaceOnScreen = false;
  if (GOutliner::computeOutline(&node, getViewportInfo().getDBView(), &box, nullptr, &hasPlaceOnScreen)) {
    if (!hasPlaceOnScreen && !rect.IntersectRect(rect, findPixels(*view, box))) return;
    depth = (m_localToClip.transformPoint(0.5 * (box[0] + box[1])).z + 1) / 2;
  }
  if (depth >= 0 && depth <= 1) drawPatch(makeState(false, false), rect, depth, draw);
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
  if (depth >= 0 && depth <= 1 && rect.IntersectRect(touched, getDrawnRect()))
    drawPatch(makeState(false, false), rect, depth, [&](GContextStdGdi& gdi) { gdi.output()->drawBitmap(info); });
}

void GlContext::drawPatch(GlState const& state, CRect const& rect, double depth, DrawPatch const& draw) {
  if (rect.IsRectEmpty()) return;
  m_frame->storeFor(state, rect);
  CBitmap& picture = *getImage()->getBitmap();
  constexpr std::uint32_t clear = 0xFF000000;
  std::vector<std::uint32_t> before;
  before.reserve(std::size_t(rect.Width()) * rect.Height());
  picture.forEachPixel(rect, [&](std::uint32_t& pixel) {
    before.push_back(pixel);
    pixel |= clear;  // what is drawn on becomes opaque, also where its color stays the same
  });

  GContextStdGdi gdi(getImage());
  gdi.setViewRect(m_frame->getWidth(), m_frame->getHeight());
  gdi.setDpi(getDpi());
  gdi.drawBegin();
  RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(getViewportInfo()));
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

  // Only this part is kept: for texts on the screen the rectangle is the whole picture.
  CRect changed{rect.right, rect.bottom, rect.left, rect.top};
  auto was = before.begin();
  picture.forEachPixel(rect, [&](std::uint32_t& pixel) {
    int const i = int(was - before.begin());
    if (pixel == (*was++ | clear)) return;
    pixel &= ~clear;
    int const x = rect.left + i % rect.Width(), y = rect.bottom - 1 - i / rect.Width();
    changed = {std::min(changed.left, x), std::min(changed.top, y), std::max(changed.right, x + 1),
               std::max(changed.bottom, y + 1)};
  });
  if (!changed.IsRectEmpty()) m_frame->load(state, changed, depth);
  was = before.begin();
  picture.forEachPixel(rect, [&](std::uint32_t& pixel) { pixel = *was++; });  // where it is cropped it stays so
}
