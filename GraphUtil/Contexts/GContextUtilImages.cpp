/*
 * Computes where an image lies on the page and in device pixels, which of its pixels need drawing,
 * and which coloured quads paint the sky and ground behind a view. For an image, placeImage rounds
 * its box, builds the transform out of the image's frame and takes the bounds of the four corners.
 * createImageToDraw moves that transform to a new bitmap, lets clip cut away what lies far
 * outside, and draws the rest. For a background, findHorizon finds where sky and ground meet, and
 * calcQuadCoordinates turns that into points and colours of one tile. Nothing is kept between
 * calls.
 */
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextImageDrawInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Outline2d.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

// Images lie about the origin of their own frame, a pixel of the page a unit, y upwards. A transform takes them from
// there to the page, and the device's on to the pixels.

// From the image to the page

static void getWholeImage(int imageW, int imageH, int& srcX, int& srcY, int& srcW, int& srcH) {
  // An image without width or height counts as one pixel, so that its source rectangle is not
  // empty.
  srcX = srcY = 0;
  srcW = imageW == 0 ? 1 : imageW;
  srcH = imageH == 0 ? 1 : imageH;
}
// pos is the upper left corner. As y goes up on the page, the box extends downwards from there and
// h comes out negative: a height of 20.4 gives h = -20.
void GContextUtil::calculateRectangles(double const* size, double const* pos, int imageW, int imageH, int& x, int& y,
                                       int& w, int& h, int& srcX, int& srcY, int& srcW, int& srcH) {
  x = gfx::truncToInt(pos[0] + 0.5);
  y = gfx::truncToInt(pos[1] + 0.5);
  w = gfx::truncToInt(size[0] + 0.5);
  h = -gfx::truncToInt(size[1] + 0.5);
  getWholeImage(imageW, imageH, srcX, srcY, srcW, srcH);
}
// The same box as in calculateRectangles, but in doubles, so that large coordinates need not fit
// into an int. Halves go up in x and down in y: 2.5 becomes 3 as x, but 2 as y.
void GContextUtil::calculateRectanglesDouble(double const* size, double const* pos, int imageW, int imageH, double& x,
                                             double& y, double& w, double& h, int& srcX, int& srcY, int& srcW,
                                             int& srcH) {
  x = gfx::roundDown(pos[0] + 0.5);
  y = -gfx::roundDown(0.5 - pos[1]);
  w = std::round(size[0]);
  h = std::round(-size[1]);
  getWholeImage(imageW, imageH, srcX, srcY, srcW, srcH);
}

// x0 and y0 are the upper left corner of the box before the image's own transform moves it. The
// centre of that box, plus the way on the page from the local origin to the origin of the image's
// transform, is the translation.
void GContextUtil::calculateXFormForImage(GView const* view, GContextImageDrawInfo const& info, CDC* dc,
                                          double const (&size)[2], double x0, double y0, XFORM& xform,
                                          XFORM& combined) {
  Trf const& trf = *info.getTrf();
  XYZ const x = trf.transformVector(info.getBaseVector()), y = trf.transformVector(info.getUpVector());
  XYZ right, up, origin, center;
  view->getViewVectors(right.data(), up.data(), nullptr);
  view->localToPage(origin.data(), origin.data());
  view->localToPage(trf.t, center.data());
  center = center - origin + XYZ(x0 + size[0] / 2, y0 - size[1] / 2, 0);
  // The first pair tells where a unit along the image's x goes, the second where one along y goes.
  // Only the parts along the view's right and up count, so an image seen aslant gets shorter or
  // leans.
  xform = {float(x.dot(right)), float(x.dot(up)), float(y.dot(right)),
           float(y.dot(up)),    float(center.x),  float(center.y)};
  // The image's transform acts first, then the one the device has now. So the device must be set
  // up before this is called.
  combined = xform * dc->GetWorldTransform();
}

// Expects a negative h, as calculateRectangles gives it: top + h is then the lower edge. The
// corners go round from the upper left one. With a size of 101 by 50, w = 101 and h = -50, x runs
// from -50 to 51 and y from 25 to -25. The y that come out are negated.
void GContextUtil::calculateRectanglePointsDouble(XFORM const& xform, double const (&size)[2], double w, double h,
                                                  Arr<double[3]>& out) {
  double const left = std::trunc(-size[0] / 2), top = std::trunc(size[1] / 2);
  double const corners[4][2] = {{left, top}, {left + w, top}, {left + w, top + h}, {left, top + h}};
  out.resize(4);
  for (int i = 0; i < 4; ++i) {
    auto const [x, y] = corners[i];
    out[i][0] = x * xform.eM11 + y * xform.eM21 + xform.eDx;
    out[i][1] = -(x * xform.eM12 + y * xform.eM22 + xform.eDy);
    out[i][2] = 0;
  }
}
void GContextUtil::calculateRectanglePoints(XFORM const& xform, double const (&size)[2], int w, int h,
                                            Arr<CPoint>& out) {
  Arr<double[3]> points;
  calculateRectanglePointsDouble(xform, size, w, h, points);
  out.clear();
  for (double const(&p)[3] : points) out.append({gfx::truncToInt(p[0]), gfx::truncToInt(p[1])});
}

namespace {

// The transform of an image into a picture whose origin lies at that of the page
XFORM placeImage(GView const* view, GContextImageDrawInfo const& info, double const (&size)[2], CRect* dst) {
  XYZ origin;
  view->localToPage(origin.data(), origin.data());
  // The box is centred on the page's origin. calculateXFormForImage subtracts that origin again,
  // so what remains is the place of the image itself, give or take the rounding of x and y.
  double const corner[2] = {origin.x - size[0] / 2, origin.y + size[1] / 2};
  int x, y, w, h, unused[4];
  GContextUtil::calculateRectangles(size, corner, info.getImage()->getWidth(), info.getImage()->getHeight(), x, y, w, h,
                                    unused[0], unused[1], unused[2], unused[3]);
  // A device context of its own, with just the vertical flip, keeps the result independent of the
  // transform of the device that is drawn to later.
  CDC dc;
  DisplayUtil::setVertFlipWorldTransform(&dc, true);
  XFORM toPage, toPixels;
  GContextUtil::calculateXFormForImage(view, info, &dc, size, x, y, toPage, toPixels);
  Arr<CPoint> corners;
  // A side that was rounded to 0 becomes 1 here, or a thin image would have no extent at all.
  GContextUtil::calculateRectanglePoints(toPixels, size, w == 0 ? 1 : w, h == 0 ? 1 : h, corners);
  // Once the image is turned, any corner may be the outermost one, so the bounds are taken over
  // all four.
  auto const [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
  auto const [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
  *dst = {left, low, right, high};
  return toPixels;
}

}

// Gives the rectangle that createImageToDraw reports for the same arguments, without drawing.
void GContextUtil::calculateDstRect(GView const* view, GContextImageDrawInfo const& info, double (&size)[2],
                                    CRect& dst) {
  placeImage(view, info, size, &dst);
}

// What is seen of an image

namespace {

// A range of whole pixels of the image, and where it lies in the image's frame, cut to what is visible there
struct Range {
  int first, last;  // both belong to it
  double from, to;
};
// Gives false if nothing is visible or the range has no extent, and leaves the range as it was.
// The comparisons are negated so that a NaN ends here, too.
bool cutToVisible(double lo, double hi, double visibleLo, double visibleHi, Range* range) {
  int const count = range->last - range->first + 1;
  if (!(visibleLo <= hi && visibleHi >= lo) || count < 1 || !(hi > lo)) return false;
  // The cuts come to lie on whole pixels of the page, too, and shift the rest by a part of one. So only what reaches
  // out of the view very far is cut.
  constexpr double reach = 1e6;
  double const pixel = (hi - lo) / count;
  // 1000 pixels from -5e6 to 5e6 are 1e4 wide each. If 0 to 1000 is visible, (0 - 1e6 + 5e6) / 1e4
  // = 400 pixels are dropped in front and 399 behind, which leaves 400 to 600. The limits of both
  // counts keep at least one pixel.
  int const before = std::clamp(gfx::truncToInt((visibleLo - reach - lo) / pixel), 0, count - 1);
  int const after = std::clamp(gfx::truncToInt((hi - visibleHi - reach) / pixel), 0, count - 1 - before);
  *range = {range->first + before, range->last - after, lo + before * pixel, hi - after * pixel};
  return true;
}

// Corners of a rectangle, in the pixels that the transform leads to
void clip(XFORM const& xform, double const (&corners)[4][2], double const* size, CRect& src, CRect& dst) {
  constexpr double margin = 5;
  Trf const toPixels({xform.eM11, xform.eM12, 0}, {xform.eM21, xform.eM22, 0}, {0, 0, 1}, {xform.eDx, xform.eDy, 0});
  Trf toImage;
  Outline2d visible;
  // Seen from the side, the image is squashed to a line and the matrix has no inverse. What is
  // then gathered in visible is not used.
  bool const isSeen = toPixels.invert(&toImage) == ErrNone;  // not from the side
  for (auto const& [x, y] : corners) visible.addPoint(toImage.transformPoint(XYZ(x, y, 0)).data());
  visible.addMargin(margin);

  double const right = std::round(size[0] / 2), top = std::round(size[1] / 2);
  // Rows are counted downwards while y goes up. They are therefore cut along -y, where the top
  // edge comes first, and -yMax and -yMin bound what is visible.
  Range columns{dst.left, dst.right, 0, 0}, rows{dst.bottom, dst.top, 0, 0};  // rows from the top
  if (!isSeen || !cutToVisible(-right, right, visible.xMin, visible.xMax, &columns) ||
      !cutToVisible(-top, top, -visible.yMax, -visible.yMin, &rows)) {
    // Two empty rectangles mean that there is nothing to draw. createImageToDraw looks for this
    // before it touches a device.
    src = dst = CRect();
    return;
  }
  // In the same form as on entry: bottom is the first row and top the last, and the right column
  // and last row still belong to the range.
  dst = {columns.first, rows.last, columns.last, rows.first};
  // A single pixel may cover billions on the page; widths are to stay numbers.
  auto const toPlace = [](double x) { return gfx::roundToInt(std::clamp(x, -1e9, 1e9)); };
  // Back to y upwards, so the height is negative. Within 1e9 on either side, a width is at most
  // 2e9, which a 32-bit int still holds.
  src = {toPlace(columns.from), toPlace(-rows.from), toPlace(columns.to), toPlace(-rows.to)};
}

}

// src only receives where the visible part lies in the image's frame; dst must hold the range of
// image pixels on entry and is narrowed. Just the width and height of clipRect count, so the
// transform has to lead to pixels that start at its corner.
void GContextUtil::clipSrcAndDst(XFORM const& xform, CRect const& clipRect, double* size, CRect& src, CRect& dst) {
  double const w = clipRect.Width(), h = clipRect.Height();
  clip(xform, {{0, 0}, {w, 0}, {0, h}, {w, h}}, size, src, dst);
}
// Here the position of clipRect counts as well. Its y are negated because this transform leads to
// coordinates with y upwards.
void GContextUtil::clipSrcAndDstGDI(XFORM const& xform, CRect const& clipRect, double* size, CRect& src, CRect& dst) {
  double const left = clipRect.left, right = clipRect.right, low = -clipRect.top, high = -clipRect.bottom;
  clip(xform, {{left, high}, {right, high}, {left, low}, {right, low}}, size, src, dst);
}

// The caller owns the picture, and dst tells where it belongs. If the bitmap could not be made, it
// comes back unpainted, so getValid has to be asked.
Owner<ARasterImage> GContextUtil::createImageToDraw(GView const* view, GContextImageDrawInfo const& info,
                                                    double (&size)[2], COLORREF background, CRect& dst) {
  XFORM toPixels = placeImage(view, info, size, &dst);
  // The corners in dst have the negated y of the transform. If dst reaches from 10 to 60, the
  // transform leads to -60 to -10, and adding the bottom, 60, makes that 0 to 50 within the
  // picture.
  toPixels.eDx -= float(dst.left);
  toPixels.eDy += float(dst.bottom);
  Owner<ARasterImage> picture(new ARasterImage(dst.Width(), dst.Height()));
  if (!picture->getValid()) return picture;
  CRect const area{0, 0, dst.Width(), dst.Height()};
  picture->clean(area, true, background);

  ARasterImage const& image = *info.getImage();
  CRect place, pixels{0, image.getHeight() - 1, image.getWidth() - 1, 0};
  clipSrcAndDst(toPixels, area, size, place, pixels);
  if (place.Width() == 0 || place.Height() == 0) return picture;
  CDC dc;
  Owner<ARasterImage> const selected = picture->selectToDC(&dc);
  dc.SetWorldTransform(toPixels);
  image.draw(&dc, place, pixels);
  // The earlier bitmap goes back into the device context before picture is handed over, so that it
  // is no longer selected there.
  selected->restoreBitmapInDC(&dc);
  return picture;
}

// Backgrounds

void GContextUtil::calcUpdateRectAndBackgroundRect(GContextViewportInfo const& viewport, CRect& out) {
  // Without background clipping and without a canvas the result is empty. The order matters: the
  // cut with the map is made in the view's coordinates, the one with the tile's clip rectangle
  // only after the shift to the tile.
  CRect const &map = viewport.getViewMapRect(), &tile = viewport.getTileMapRect();
  GContextCanvasInfo const* const canvas = viewport.getCanvasInfo();
  CRect shown;
  shown.IntersectRect(viewport.getClipBackground() ? viewport.getViewBackgroundRect()
                      : canvas                     ? canvas->getViewClipRect()
                                                   : CRect(),
                      map);
  shown.OffsetRect(tile.left - map.left, tile.top - map.top);
  if (viewport.getClipBackground()) shown.IntersectRect(shown, viewport.getTileClipRect());
  int const height = viewport.getTileRect().Height();
  // y is now counted from the tile's lower edge: in a tile 256 high, 10 to 50 from the top becomes
  // 206 to 246.
  out = {shown.left, height - shown.bottom, shown.right, height - shown.top};
}

namespace {

// For OnlySky and OnlyGround, place and the directions stay zero and must not be used.
struct Horizon {
  enum { OnlySky, SkyToHorizon, Both, HorizonToGround, OnlyGround } shows;
  UV place, right, up;  // in pixels, y downwards; the last two of length 1
};

// A vector at a point, as the page shows it, y downwards
UV findDirection(GView const& view, XYZ const& point, XYZ const& vector) {
  XYZ onPage, direction;
  view.localToPagePointAndAttatchedVector(point.data(), vector.data(), onPage.data(), direction.data());
  // A vector that points straight at the viewer has no direction on the page and gives zero.
  double const length = std::hypot(direction.x, direction.y);
  return length > 0 ? UV(direction.x / length, -direction.y / length) : UV();
}

// into: where the view looks
Horizon findHorizon(GView const& view, XYZ const& into, double groundHeight) {
  XYZ const vertical(0, 0, 1), ground(0, 0, groundHeight);
  // up is the part of the vertical that is left across the line of sight. Looking straight up or
  // down, right is zero and there is no horizon to lay axes along.
  XYZ right = into.cross(vertical), up = vertical - into.z * into, place = ground;
  Horizon horizon{};
  if (right.isZero()) {
    horizon.shows = into.z > 0 ? Horizon::OnlySky : Horizon::OnlyGround;
    return horizon;
  }
  right.unit(&right);
  up.unit(&up);
  horizon.right = findDirection(view, ground, right);
  horizon.up = findDirection(view, ground, up);

  bool const isPerspective = view.isPerspective();
  XYZ towards = into;
  if (isPerspective) {
    view.getViewDirThruPointInLocalCoords(ground.data(), towards.data());
    towards = -towards;
    if (towards.dot(into) < -1e-9) {  // the point lies behind the eye, and is seen upside down
      horizon.right = -1 * horizon.right;
      horizon.up = -1 * horizon.up;
    }
  }
  horizon.shows = Horizon::Both;
  // If the line of sight through the ground point is level, the ground plane is seen edge on and
  // that point itself lies on the horizon.
  if (std::abs(towards.z) >= 1e-9) {
    if (isPerspective) {
      XYZ level, eye;
      vertical.cross(right).unit(&level);
      view.getLocalEyePos(eye.data());
      // Horizontal lines of sight meet the horizon, so a point level with the eye, ahead of it,
      // lies there. The sign turns level forwards if it points behind the viewer.
      place = eye + (level.dot(into) < 0 ? -1 : 1) * view.getProjDist() * level;
    } else {
      // Parallel lines of sight that are tilted all meet the sky or all meet the ground, so one of
      // them fills the view.
      horizon.shows = towards.z > 0 ? Horizon::SkyToHorizon : Horizon::HorizonToGround;
      place = XYZ();
    }
  }
  view.localToPage(place.data(), place.data());
  horizon.place = UV(place.x, -place.y);
  return horizon;
}

}

// Each four points form a quad, in the range -1 to 1 across the tile with y upwards, and colors
// has one entry a point. Without a view or a viewing direction, both arrays stay as they were.
void GContextUtil::calcQuadCoordinates(GContextViewportInfo const& viewport, GView const* view, Arr<double[2]>& coords,
                                       Arr<COLORREF>& colors) {
  if (!view) return dbgWarn(8, "GraphUtil/GContextUtil", "Inalid Input: pGView is NULL");
  XYZ towardsViewer;
  view->getViewVectors(nullptr, nullptr, towardsViewer.data());
  if (towardsViewer.isZero()) return dbgWarn(8, "GraphUtil/GContextUtil", "It is an invalid viewer");
  Horizon horizon = findHorizon(*view, -towardsViewer, viewport.getGroundHeight());

  ViewDisplayMgr const* const display = viewport.getViewDisplayMgr();
  COLORREF const sky = display ? display->getSkyColor() : 0, ground = display ? display->getGroundColor() : 0,
                 background = display ? display->getBackgroundColor() : 0;
  CRect const& area = viewport.getClipBackground() ? viewport.getViewBackgroundRect() : viewport.getViewRect();
  CRect const &map = viewport.getViewMapRect(), &tileMap = viewport.getTileMapRect(), &tile = viewport.getTileRect();
  coords.clear();
  colors.clear();
  auto const add = [&](UV const& point, COLORREF color) {
    double(&place)[2] = *coords.extend();
    // In a tile 200 wide, with both maps starting at 0, u = 50 gives 2 * 50 / 200 - 1 = -0.5.
    place[0] = 2 * (point.u - map.left + tileMap.left) / tile.Width() - 1;
    place[1] = 1 - 2 * (point.v - map.top + tileMap.top) / tile.Height();
    colors.append(color);
  };
  UV const corners[] = {UV(area.left, area.bottom), UV(area.right, area.bottom), UV(area.right, area.top),
                        UV(area.left, area.top)};
  if (horizon.shows == Horizon::OnlySky || horizon.shows == Horizon::OnlyGround) {
    for (UV const& corner : corners) add(corner, horizon.shows == Horizon::OnlySky ? sky : ground);
    return;
  }

  // The rectangle along the horizon that covers the area
  Outline2d cover;
  // The corners are measured along and across the horizon, from a point on it. Height 0 is then
  // the horizon, even where it runs aslant through the area.
  for (UV const& corner : corners) {
    UV const p = corner - horizon.place;
    double const place[2] = {p.u * horizon.right.u + p.v * horizon.right.v, p.u * horizon.up.u + p.v * horizon.up.v};
    cover.addPoint(place);
  }
  // The second edge of a quad is added in the opposite direction, so that the four points go round
  // instead of crossing.
  auto const addEdge = [&](bool fromLeft, double height, COLORREF color) {
    for (bool const isLeft : {fromLeft, !fromLeft})
      add(horizon.place + (isLeft ? cover.xMin : cover.xMax) * horizon.right + height * horizon.up, color);
  };
  // If the horizon misses the area, one quad with a full gradient covers it.
  if (horizon.shows == Horizon::Both && cover.yMin >= -1e-9) horizon.shows = Horizon::SkyToHorizon;
  if (horizon.shows == Horizon::Both && cover.yMax < 1e-9) horizon.shows = Horizon::HorizonToGround;
  bool const hasGround = horizon.shows != Horizon::SkyToHorizon, hasSky = horizon.shows != Horizon::HorizonToGround;
  if (hasGround) {
    addEdge(true, cover.yMin, ground);
    // Below a visible horizon the ground has one flat colour. Only if it fills the area does it
    // fade into the background colour.
    addEdge(false, hasSky ? 0 : cover.yMax, hasSky ? ground : background);
  }
  if (hasSky) {
    addEdge(true, hasGround ? 0 : cover.yMin, background);
    addEdge(false, cover.yMax, sky);
  }
}
