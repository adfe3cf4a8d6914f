/*
 * Draws what consists of pixels: texts, bitmaps, images and the background. Texts and bitmaps are
 * drawn flat by a GContextStdGdi into a small bitmap, which goes to m_frame with its place in the
 * picture and its depth. Images go to the device as textures instead, found again by their
 * content, and are laid on their area in space. The node methods first ask for a view and for
 * isDrawing(), since the helpers further down use the view and m_frame without asking. Each small
 * bitmap comes from drawOnPaper, and drawOnPapers calls it twice to learn what lets something
 * through.
 */
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GText.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextImageDrawInfo.h"
#include "GraphUtil/Contexts/GContextTextDrawInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Views/GView.h"
#include "extensions/opengl/GlContext.h"
#include "extensions/opengl/GlOutput.h"
#include "platform/gdi/RasterImage.h"
#include "platform/gdi/Region.h"
#include "platform/geometry/Outline2d.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <string_view>

// What is drawn by its pixels: texts and images

// Far beyond any picture they are all the same.
static int toPixel(double page) { return gfx::truncToInt(std::clamp(page, -1e6, 1e6)); }

// Page coordinates grow upwards and rows downwards, so yMax gives the top. The + 1 takes in the
// pixel that the far edge lies in, as right and bottom are exclusive: x from 2.3 to 5.7 and y from
// -9.5 to -4.2 become left 2, top 4, right 6, bottom 10. Even a single point gets a box of one
// pixel.
static CRect toPixels(Outline2d const& page) {
  return {toPixel(page.xMin), toPixel(-page.yMax), toPixel(page.xMax) + 1, toPixel(-page.yMin) + 1};
}

// Key under which the device's images are found again: it depends on the pixels alone, so equal
// parts of different images share a texture. The width goes in first, and the factor 31 makes the
// order of the rows count.
static std::size_t findContent(CBitmap const& image, CRect const& part) {
  std::size_t const pixelSize = image.bitsPerPixel / 8;
  std::size_t content = part.Width();
  for (int y = part.top; y < part.bottom; ++y) {
    auto const* const pixels = reinterpret_cast<char const*>(image.row(y)) + pixelSize * part.left;
    content = 31 * content + std::hash<std::string_view>()({pixels, pixelSize * part.Width()});
  }
  return content;
}

// The text info exists only inside the inner block, so whatever depends on the drawn size, the
// corners and the page box, is taken there and used afterwards.
GRenderResults GlContext::drawTextNode(GTextRenderNode const& node) {
  GView const* const view = getGView();
  if (!view || !isDrawing()) return GRR_GoOn;
  GText const& text = node.getText();
  XYZ corners[4];
  Outline2d pageBox;
  {  // while the text has the size that it is drawn in
    AString fontName;
    GContextTextDrawInfo const info(text, &node.getFontName(&fontName), view);
    if (!info.fragments) return GRR_GoOn;
    getTextBoundingPoints(text, gfx::toArrays(corners));
    pageBox = info.pageBox;
  }
  if (isCutAway(corners)) return GRR_GoOn;
  GlFrame::PixelDepth depth = findDepth(corners);
  // With farthest equal to middle, the range that the depth may take ends at the text's own
  // middle, where findDepth would allow everything up to 1.
  depth.farthest = depth.middle;  // they stand upright there
  drawPatch(pageBox, depth, [&](GContextStdGdi& gdi) { gdi.drawTextNode(node); });
  return GRR_GoOn;
}
GRenderResults GlContext::drawRichTextNode(GRichTextRenderNode const& node) {
  GView const* const view = getGView();
  if (!view || !isDrawing()) return GRR_GoOn;
  FixedArr<XYZ, 4> corners;
  node.getRichText().getBBoxVertices(&corners);
  if (isCutAway(corners)) return GRR_GoOn;
  drawPatch(gfx::findPageBox(*view, node.getRichText()), findDepth(corners),
            [&](GContextStdGdi& gdi) { gdi.drawRichTextNode(node); });
  return GRR_GoOn;
}
// Flat contexts draw images without perspective. Here they are areas, and the device puts their pixels onto them.
GRenderResults GlContext::drawImageNode(GImageRenderNode const& node) {
  GView const* const view = getGView();
  if (!view || !isDrawing() || !node.getImage().hasImageInfo()) return GRR_GoOn;
  XYZ corners[4];
  // Only corners 0, 1 and 3 are used below: 0 to 1 runs along the columns, 0 to 3 along the rows.
  node.getImage().getImageInfo().getCorners(corners);
  GContextCanvasInfo const* const canvas = getViewportInfo().getCanvasInfo();
  MFCView* const window = canvas ? canvas->getMFCView() : nullptr;
  GContextImageDrawInfo const info(node.getImage(), window, ObjType_Model, view->getViewportOrientation());
  ARasterImage* const image = info.getImage();
  if (!image) return GRR_GoOn;
  image->initLODLoader(window, getCanvasAlgoType() == CanvasAlgo_Screen);

  // In parts: devices have no room for any number of pixels, and of a large image few may be seen.
  constexpr int most = 2048;
  int const width = image->getWidth(), height = image->getHeight();
  // Place of a pixel's corner in space. Neighbouring parts compute their common edge from the same
  // column or row, so no gap opens between them.
  auto const find = [&](int column, int row) {
    return corners[0] + double(column) / width * (corners[1] - corners[0]) +
           double(row) / height * (corners[3] - corners[0]);
  };
  // 5000 columns make parts from 0 to 2048, 2048 to 4096 and 4096 to 5000.
  for (int top = 0; top < height; top += most)
    for (int left = 0; left < width; left += most) {
      int const right = std::min(left + most, width), bottom = std::min(top + most, height);
      drawImage(*image, {left, top, right, bottom},
                {find(left, top), find(right, top), find(right, bottom), find(left, bottom)});
    }
  return GRR_GoOn;
}
// Puts one part of an image onto its area. The corners go around it, in the order that
// drawImageNode lists them.
void GlContext::drawImage(ARasterImage& image, CRect const& part, XYZ const (&corners)[4]) {
  CRect const box = toPixels(gfx::findPageBox(*getGView(), corners));  // twice as large
  if (!CRect().IntersectRect(box, getTestedRect())) return;
  // For a part of 2048 x 1024 pixels and a box of 200 x 100, 200, 400 and 800 are at most 1024 and
  // 1600 is not, so the reduction is 8 and 256 x 128 pixels are made. The loop ends because the
  // test above has let no empty box through: 0 would stay 0 however often it doubles.
  int reduction = 1;  // to as many pixels as may be seen
  while (reduction * std::max(box.Width(), box.Height()) <= std::min(part.Width(), part.Height())) reduction *= 2;
  std::size_t const content = findContent(*image.getBitmap(), part);
  // This may also find a finer version than asked for, but not a coarser one, so coming closer to
  // an image makes a new texture and moving away doesn't.
  GlFrame::Image onDevice = GlFrame::findImage(content, reduction);
  if (!onDevice.texture) {
    // Rounded up, so that a narrow part keeps at least one pixel: 1001 columns reduced by 8 give
    // 126.
    CRect const pixels(0, 0, (part.Width() + reduction - 1) / reduction, (part.Height() + reduction - 1) / reduction);
    auto const draw = [&](GContextStdGdi& gdi) {
      gdi.getDC()->SelectClipRgn({});  // the view's
      image.draw(gdi.getDC(), {0, 0, pixels.right, -pixels.bottom},
                 {part.left, part.bottom - 1, part.right - 1, part.top});
    };
    onDevice = GlFrame::addImage(content, reduction, drawOnPapers(pixels, draw));
  }
  if (!onDevice.texture) return;

  // Corners halfway to the middle make up for the doubled box, so this place fits the image
  // itself.
  XYZ const middle = 0.5 * (corners[0] + corners[2]);
  XYZ halfAsLarge[4];
  std::ranges::transform(corners, halfAsLarge, [&](XYZ const& corner) { return 0.5 * (middle + corner); });
  CRect const place = toPixels(gfx::findPageBox(*getGView(), halfAsLarge));  // texts in it may be behind the image
  GlOutput output(this, false);
  GlOutput::Corner area[4];
  for (int i = 0; i < 4; ++i) {
    // A triangle strip needs the corners in the order 0, 1, 3, 2. Here moved is the place in the
    // texture: 0 or 1 across, and 1 at corners 0 and 1 but 0 at corners 3 and 2.
    area[i] = output.toClip(corners[i < 2 ? i : 5 - i].data());
    area[i].moved[0] = i % 2;
    area[i].moved[1] = i < 2;
  }
  auto const add = [&](GlState const& state, std::uint32_t color) {
    GlFrame::ImageCorners vertices;
    std::ranges::transform(area, vertices.begin(),
                           [&](GlOutput::Corner const& corner) { return GlOutput::makeVertex(corner, color); });
    m_frame->add(state, onDevice, place, findDepth(corners), vertices);
  };
  // The highest byte tells how much a colour lets through: 0 is opaque, 0xFF is clear.
  constexpr std::uint32_t black = 0, clear = 0xFF000000;
  std::uint32_t const seen = drawsNumbers() ? gfx::swapRedAndBlue(getColorNode().getColor()) : clear;
  GlState state = makeState(GlState::Area, !onDevice.isOpaque), hiding = state;
  if (onDevice.isOpaque) {
    output.drawRectangle(makeHidingState(), area);
    return add(state, seen);
  }
  // It hides glass and shade, which come later, where it is more than half opaque: trees have soft edges.
  state.attributes.setEnableDepthMask(false);
  // Colour first and without depth, so that the nearly clear pixels don't hide what is drawn after
  // them. The second time only depth is written.
  add(state, seen);
  hiding.attributes.setEnableColorAndAlphaMask(false);
  add(hiding, black);
}
void GlContext::drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                               VectorizationType type) {
  if (!m_frame) return;
  CRect const rect = getDrawnRect();
  auto const draw = [&](GContextStdGdi& gdi) { gdi.drawBackground(image, source, destination, type); };
  // All of it is opaque, and it can't be drawn again: that uses the image up.
  m_frame->add(makeStateForClearing({}), drawOnPaper(ClearWhite, rect, draw), rect, {});
}

// Depths run from 0 at the front to 1 at the back. The corners go around a parallelogram, so the
// middle of the diagonal from 0 to 2 is its centre.
GlFrame::PixelDepth GlContext::findDepth(std::span<XYZ const, 4> corners) const {
  auto const findDepthAt = [&](XYZ const& point) { return (m_localToClip.transformPoint(point).z + 1) / 2; };
  XYZ const middle = 0.5 * (corners[0] + corners[2]);
  XYZ toEye;
  getGView()->getViewDirThruPointInLocalCoords(middle.data(), toEye.data());
  GlFrame::PixelDepth depth{findDepthAt(middle)};
  // As near as the middle gets when it moves towards the eye by the length of the diagonal.
  depth.nearest = findDepthAt(middle + (corners[2] - corners[0]).length() * toEye);
  if (depth.nearest > depth.middle) depth.nearest = 0;  // that is behind the eye
  depth.farthest = 1;

  XYZ onScreen[3];   // x, y and w in clip coordinates
  double depths[3];  // times w
  for (int i = 0; i < 3; ++i) {
    auto const find = [&](double const* row) { return XYZ(row).dot(corners[i]) + row[3]; };
    auto const& [x, y, z, w] = m_localToClip.m;
    onScreen[i] = {find(x), find(y), find(w)};
    // Left undivided by w, so that corners beside or behind the eye cause no division by zero.
    // With z = 1 and w = 2 the depth is 0.75, and 1.5 is stored.
    depths[i] = (find(z) + find(w)) / 2;
  }
  // The ends of the diagonal, corners 0 and 2, each as x, y, depth times w, and w.
  for (int const i : {0, 2}) depth.ends[i / 2] = {onScreen[i].x, onScreen[i].y, depths[i], onScreen[i].z};
  // In a plane they follow from the place on the screen: depths[i] = plane . onScreen[i]
  XYZ const sides[3] = {onScreen[1].cross(onScreen[2]), onScreen[2].cross(onScreen[0]), onScreen[0].cross(onScreen[1])};
  double const volume = onScreen[0].dot(sides[0]);
  constexpr double noise = 1e-9;
  bool const isSeenFromEdge =
      std::abs(volume) <= noise * onScreen[0].length() * onScreen[1].length() * onScreen[2].length();
  // Cramer's rule: each cross product is perpendicular to the two other corners, so its term
  // counts at its own corner only and gives depths[i] there. Seen from the edge, the three lie in
  // one plane with the eye, volume is about 0 and the division would give nonsense, so plane stays
  // as it was initialised.
  if (!isSeenFromEdge)
    depth.plane = (1 / volume) * (depths[0] * sides[0] + depths[1] * sides[1] + depths[2] * sides[2]);
  return depth;
}

// Letters are read as a whole: planes cut a text as they would its diagonal, and if anything is left, all of it is.
bool GlContext::isCutAway(std::span<XYZ const, 4> corners) {
  constexpr double anywhere = 1e9;  // beside the picture, too: upright letters may reach in
  GlOutput const output(this, false);
  GlOutput::Corner ends[] = {output.toClip(corners[0].data()), output.toClip(corners[2].data())};
  return !output.cut(ends, makeState(GlState::Line, true).clipPlanes, anywhere);
}

void GlContext::drawBitmap(GContextBitmapDrawInfo const& info) {
  if (!getGView() || !isDrawing()) return;
  double position[3];
  getGView()->localToPage(info.getPosition().data(), position);
  // A radius that holds the bitmap however it is turned around its position: size 30 x 40 and
  // offset 6 x 8 give 50 + 10 = 60.
  double const reach =
      std::hypot(info.getSize().u, info.getSize().v) + std::hypot(info.getOffset().u, info.getOffset().v);
  drawPatch({position[0] - reach, position[1] - reach, position[0] + reach, position[1] + reach},
            {(m_localToClip.transformPoint(info.getPosition()).z + 1) / 2},
            [&](GContextStdGdi& gdi) { gdi.output()->drawBitmap(info); });
}

void GlContext::drawPatch(Outline2d const& pageBox, GlFrame::PixelDepth const& depth, DrawPatch const& draw) {
  CRect rect;
  bool const isInView = depth.middle >= 0 && depth.middle <= 1;
  // Asked before anything is drawn, as each patch costs two drawings. Only the part within the
  // tested rectangle is made.
  if (!isInView || !rect.IntersectRect(toPixels(pageBox), getTestedRect())) return;
  CBitmap patch = drawOnPapers(rect, draw);
  if (drawsNumbers()) {  // they don't mix with others
    // Each pixel becomes the whole number or nothing, since a mixed colour would be another
    // number. A highest byte of 0x7F still counts as the text, 0x80 no longer.
    std::uint32_t const number = gfx::swapRedAndBlue(getColorNode().getColor());
    patch.forEachPixel({0, 0, patch.width, patch.height},
                       [&](std::uint32_t& pixel) { pixel = pixel >> 24 < 0x80 ? number : 0xFF000000; });
  }
  m_frame->add(makeState(GlState::Line, true), std::move(patch), rect, depth);
}

// Soft edges of letters and glassy images let something through: as much as the paper shows in them.
CBitmap GlContext::drawOnPapers(CRect const& rect, DrawPatch const& draw) {
  // What is opaque looks the same on both papers, and what is clear differs by 0xFF. The shift by
  // 24 keeps only the lowest byte of the difference, so blue decides: 0x80 on black and 0xFF on
  // white give 0x7F. The colour stays as it is on black, already reduced to its share. The walk
  // has to follow the order of bits, as white moves on by one for each pixel.
  CBitmap patch = drawOnPaper(Black, rect, draw);
  CBitmap const onWhite = drawOnPaper(ClearWhite, rect, draw);
  if (onWhite.width == 0) return {};  // memory is short
  auto const* white = reinterpret_cast<std::uint32_t const*>(onWhite.bits.data());
  patch.forEachPixel({0, 0, patch.width, patch.height},
                     [&](std::uint32_t& pixel) { pixel |= (*white++ - pixel) << 24; });
  return patch;
}

// Draws the rectangle of the picture into a bitmap of just that size. The result has width 0 if
// there is no memory for it.
CBitmap GlContext::drawOnPaper(Paper paper, CRect const& rect, DrawPatch const& draw) {
  ARasterImage image(rect.Width(), rect.Height());
  std::fill(image.getBitmap()->bits.begin(), image.getBitmap()->bits.end(), paper);
  GContextStdGdi gdi(&image);
  // Moves the rectangle's corner to pixel 0, 0, while the view keeps the size of the whole frame:
  // so a part comes out just as it would in the full picture.
  gdi.getDC()->SetViewportOrg({-rect.left, -rect.top});
  gdi.setViewRect(m_frame->getWidth(), m_frame->getHeight());
  gdi.setDpi(getDpi());
  gdi.drawBegin();
  // A copy, because the clip rectangle set on it holds for this patch only.
  RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(getViewportInfo()));
  viewport->setViewClipRect(rect);
  gdi.drawRenderNode(GViewportRenderNode(viewport.get()));
  crInfo()->forEach([&](auto const& attribute) { gdi.drawRenderNode(attribute); });
  // After the attributes, or their own colour would replace that of the highlight.
  if (getHilited() || getPrehilited()) {
    COLORREF const color = getLineColor() & 0xFFFFFF;
    gdi.drawRenderNode(GColorRenderNode(color));
    gdi.drawRenderNode(GCommAttrRenderNode(getCommAttrNode(), color));
  }
  draw(gdi);
  gdi.drawRenderNode(GViewportEndRenderNode());
  gdi.drawEnd();
  // The image ends here, so its pixels are moved out instead of copied. This has to come after
  // drawEnd().
  return std::move(*image.getBitmap());
}
