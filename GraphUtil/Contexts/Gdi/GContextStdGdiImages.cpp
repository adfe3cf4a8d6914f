/*
 * Puts raster content into the device context. Bitmaps and images are both placed as a box in page
 * units and dropped early if that box misses the view's rectangle. A bitmap is then blitted twice
 * with raster operations, while an image node is wrapped in a draw info and goes through
 * drawImage(), which scales it with the view and draws it under a temporary world transform.
 * Backgrounds skip all this and use the rectangles they are given.
 */
#include "GNodes/Placement/GImage.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextImageDrawInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline2d.h"
#include "platform/numerics/Numbers.h"
#include <cmath>
#include <optional>
#include <utility>

// Built-in bitmaps, which keep their size in pixels, images, which lie in the model, and whole pictures

// Painted in two steps: the first clears the pixels of the figure, the second puts in their colours. What is around it
// stays.
void GContextStdGdi::drawBitmap(GContextBitmapDrawInfo const& info) {
  if (!info.getImage() || !selectPen()) return;
  std::optional<ARasterImage> turned;
  int width = gfx::roundToInt(info.getSize().u), height = gfx::roundToInt(info.getSize().v);
  UV offset = info.getOffset();
  if (info.getRotation() != ViewportRotation::None) {
    // A copy is turned, so the image the info points to stays as it is. Width and height change
    // places only if rotate90() returns true: 32 by 16 becomes 16 by 32.
    turned = *info.getImage();
    if (turned->rotate90(info.getRotation() == ViewportRotation::Clockwise)) std::swap(width, height);
    std::swap(offset.u, offset.v);
  }
  ARasterImage const& image = turned ? *turned : *info.getImage();
  double page[3];
  getGView()->localToPage(info.getPosition().data(), page);
  // The offset counts from the left and bottom edges. A position of (100, 50) with size 16 by 10
  // and offset (4, 3) gives left 96 and top 57, so the box spans 96 to 112 and 47 to 57.
  double const left = page[0] - offset.u, top = page[1] + height - offset.v;
  Outline2d clipBox, visible;
  getViewportInfo().getPageViewRect(&clipBox);
  // Only a test, made before the two temporary images are created: the blits below still get the
  // whole bitmap.
  if (!visible.setToIntersection({left, top - height, left + width, top}, clipBox, 0)) return;

  Owner<ARasterImage> cleared, colored;
  if (image.getTransparent()) {
    GContextCanvasInfo const* const canvas = getViewportInfo().getCanvasInfo();
    // A missing canvas counts as not prehilited, so it doesn't prevent fading.
    bool const isFaded =
        info.isSpecialType() && getCanvasAlgoType() == CanvasAlgo_Screen && !(canvas && canvas->getPrehilited());
    cleared = image.createMaskImage();
    colored = image.createTransparentImage2(isFaded ? 96 : 0);
  } else {
    cleared = image.createTransparentImage(0xFFFFFFFF, 0);
    colored = image.createTransparentImage(0, getColorNode().getColor());
  }
  // If either is missing, neither is blitted: the first alone would leave a hole.
  if (!cleared || !colored) return dbgWarn(8, "GraphUtil/GContextStdGdi", "Invalid transparent bitmaps.");
  CPoint const corner = gfx::findPixel(left + 0.5, top - 0.5);  // the nearest one
  // The order matters. Under a figure pixel of 0x0000FF, a background of 0x808080 is first ANDed
  // to 0, then ORed to 0x0000FF. Without the AND it would end as 0x8080FF; with the AND last, the
  // colour would be wiped out again.
  cleared->bitBlit(m_dc, corner.x, -corner.y, width, -height, SRCAND);
  colored->bitBlit(m_dc, corner.x, -corner.y, width, -height, SRCPAINT);
}

GRenderResults GContextStdGdi::drawImageNode(GImageRenderNode const& node) {
  if (!selectPen()) return GRR_GoOn;
  GContextViewportInfo const& viewport = getViewportInfo();
  MFCView* const window = viewport.getCanvasInfo() ? viewport.getCanvasInfo()->getMFCView() : nullptr;
  // The object type chosen here decides in drawImage() whether the scale is divided by
  // globalToProjScale().
  GContextImageDrawInfo const info(node.getImage(), window,
                                   viewport.getAnnotationLayer() ? ObjType_Drafting : ObjType_Model,
                                   getGView()->getViewportOrientation());
  if (info.getImage()) drawImage(info);
  return GRR_GoOn;
}

void GContextStdGdi::drawImage(GContextImageDrawInfo const& info) {
  GView const& view = *getGView();
  double scale = view.localToPageScaleAt(info.getTrf()->getTranslation());
  if (info.getObjectType() != ObjType_Model) scale /= view.globalToProjScale();
  double size[2] = {scale * info.getWidth(), scale * info.getHeight()};
  // Written as a negation so that NaN sizes return here too. An image of 200 by 0.4 is also
  // dropped, as both sides need at least one unit.
  if (!(std::abs(size[0]) >= 1 && std::abs(size[1]) >= 1)) return;
  ARasterImage& image = *info.getImage();
  double origin[3] = {};
  view.localToPage(origin, origin);
  double const corner[2] = {origin[0] - size[0] / 2, origin[1] + size[1] / 2};
  double x, y, width, height;
  CRect pixels;
  GContextUtil::calculateRectanglesDouble(size, corner, image.getWidth(), image.getHeight(), x, y, width, height,
                                          pixels.left, pixels.bottom, pixels.right, pixels.top);
  --pixels.right;
  --pixels.top;

  XFORM toPage, toDevice;
  GContextUtil::calculateXFormForImage(&view, info, m_dc, size, x, y, toPage, toDevice);
  GContextUtil::calculateRectanglePointsDouble(toDevice, size, width, height, m_pagePoints);
  Outline2d box, clipBox, visible;
  // The box has upright sides, so for a turned image it is larger than the image itself and the
  // test below is a rough one.
  for (double const(&point)[3] : m_pagePoints) box.addPoint(point);
  getViewportInfo().getPageViewRect(&clipBox);
  if (!visible.setToIntersection(box, clipBox)) return;

  CRect place;
  GContextUtil::clipSrcAndDstGDI(toDevice,
                                 {gfx::roundToInt(visible.xMin), gfx::roundToInt(visible.yMin),
                                  gfx::roundToInt(visible.xMax), gfx::roundToInt(visible.yMax)},
                                 size, place, pixels);
  if (place.Width() == 0 || place.Height() == 0) return;
  // The world transform stays in the device context until it is replaced. Without putting the old
  // one back, whatever is drawn next would be moved and scaled like this image.
  XFORM const before = m_dc->GetWorldTransform();
  m_dc->SetWorldTransform(toDevice);
  image.initLODLoader(getViewportInfo().getCanvasInfo() ? getViewportInfo().getCanvasInfo()->getMFCView() : nullptr,
                      getCanvasAlgoType() == CanvasAlgo_Screen);
  image.draw(m_dc, place, pixels);
  m_dc->SetWorldTransform(before);
}

void GContextStdGdi::drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                                    VectorizationType type) {
  // No pen is selected on this path, so the device context is checked here.
  if (image && m_dc) DisplayUtil::vectorizeTransparentBitmap(m_dc, image->getBitmap(), source, destination, type);
}
