/*
 * Draws flip controls by turning pixel sizes into model lengths and sending lines and filled
 * polygons to the output. drawSegs applies the display scaling, then picks a routine by style.
 * Solid arrows, shafts, corners and discs find their pixel size through computeScreenScale; the
 * other styles go through computeModelParam. Both ways rely on SeenDirection to project a
 * direction onto the screen, apart from discs, which have no direction.
 */
#include "GNodes/Controls/GFlipControl.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <cmath>
#include <initializer_list>

// The symbols of flip controls. Each is drawn in a plane, its corners given along and across the direction of the
// control.

namespace {

constexpr int discCorners = 20;
constexpr double discStep = gfx::fullTurn / discCorners;

// The two axes carry the size of the symbol and need be neither of length 1 nor perpendicular.
// With an axis as long as the arrow, a coordinate of 0.5 means half the arrow; with an axis of one
// pixel, it means half a pixel.
struct Plane {
  XYZ origin, along, across;
  XYZ at(UV const& p) const { return origin + p.u * along + p.v * across; }
};

// Gathers corners until fill sends them off as one polygon. Lines go out at once and leave the
// gathered corners alone.
class Pen {
public:
  explicit Pen(GOutput& out) : m_out(out) {}
  void line(XYZ const& from, XYZ const& to) { m_out.drawLine(from.data(), to.data(), GOutput::getDefParams()); }
  void addCorner(XYZ const& corner) { std::copy_n(corner.data(), 3, *m_corners.extend()); }
  // Needs at least one corner, because the first is repeated to close the polygon. Clearing the
  // array afterwards lets the same pen start the next polygon.
  void fill() {  // the polygon of these corners
    m_corners.append(m_corners[0]);
    m_out.drawPolyline(m_corners, GOutput::getDefParams(), GOutput::getDefParams(), true);
    m_corners.clear();
  }
  void fill(Plane const& plane, std::initializer_list<UV> corners) {
    for (UV const& corner : corners) addCorner(plane.at(corner));
    fill();
  }
  void outline(Plane const& plane, std::initializer_list<UV> corners) {
    // Starting from the last corner makes the first line the closing side, so the list must not be
    // empty.
    UV const* from = corners.end() - 1;
    for (UV const& corner : corners) {
      line(plane.at(*from), plane.at(corner));
      from = &corner;
    }
  }
private:
  GOutput& m_out;
  // Room for the 20 corners of a disc and the repeated first one.
  gfx::InlineArr<double[3], discCorners + 1> m_corners;
};

// A direction in the model as the view shows it.
struct SeenDirection {
  XYZ onScreen, side;     // of length 1, in the plane of the screen
  double shortening = 0;  // sine of its angle to the line of sight: 1 when it lies in that plane
  double depth = 0;       // cosine

  // Projects dir onto the plane across the line of sight at the origin. At 30 degrees to that line
  // the depth is 0.866 and the shortening 0.5. Below 0.03, under about 2 degrees, the direction
  // counts as pointing at the viewer and the result is false; the two vectors may then be unset.
  bool find(GView const& view, double const* origin, double const* dir) {
    XYZ toViewer;
    view.getViewDirThruPointInLocalCoords(origin, toViewer.data());
    // A zero direction would divide by zero here. It gets cosine 0 instead, and the cross product
    // below has to reject it.
    double const length = vecLength(dir), cosine = length == 0 ? 0 : toViewer.dot(XYZ(dir)) / length;
    depth = std::abs(cosine);
    shortening = gfx::guardedSqrt(1 - cosine * cosine);
    return shortening >= 0.03 && vecCrossUnit(dir, toViewer.data(), side.data()) == ErrNone &&
           vecCrossUnit(toViewer.data(), side.data(), onScreen.data()) == ErrNone;
  }
};

// What a pixel of the symbol takes up in the model. False: the symbol would become too large there.
bool findPixelSize(GView const& view, double const* origin, double* size) {
  // Playing a journal with the older symbol size switches from the adaptive scale to that of the
  // sheet.
  return view.computeScreenScale(useOldScalingOfControls() ? ScaleControl_Sheet : ScaleControl_Adaptive, XYZ(origin),
                                 size);
}

void drawLineArrow(Pen& pen, Plane const& symbol) {
  // The shaft runs from -0.5 to 0.5, so the arrow is centred on the plane's origin, and the barbs
  // reach back a quarter of its length.
  XYZ const tip = symbol.at({0.5, 0});
  for (UV const& end : {UV(-0.5, 0), UV(0.25, 0.2), UV(0.25, -0.2)}) pen.line(symbol.at(end), tip);
}

// A grip is a square, with arrows from it and to it.
void drawGripSquares(Pen& pen, Plane const& screen) {
  // The outline and the two middle lines form four cells; the filled square over them has half the
  // side length.
  pen.outline(screen, {{0.5, 0.5}, {0, 0.5}, {-0.5, 0.5}, {-0.5, 0}, {-0.5, -0.5}, {0, -0.5}, {0.5, -0.5}, {0.5, 0}});
  pen.line(screen.at({0.5, 0}), screen.at({-0.5, 0}));
  pen.line(screen.at({0, 0.5}), screen.at({0, -0.5}));
  pen.fill(screen,
           {{0.25, 0}, {0.25, 0.25}, {0, 0.25}, {-0.25, 0.25}, {-0.25, 0}, {-0.25, -0.25}, {0, -0.25}, {0.25, -0.25}});
}

// barb: its part along the arrow, as it points
void drawGripArrow(Pen& pen, Plane const& screen, double from, double to, double barb) {
  // The sign of barb has to lead from the tip back towards the start: negative when to exceeds
  // from, positive otherwise. The width uses its absolute value, so both cases look alike.
  XYZ const tip = screen.at({to, 0});
  double const width = 0.65 * std::abs(barb);
  pen.line(screen.at({from, 0}), tip);
  pen.line(screen.at({to + barb, width}), tip);
  pen.line(screen.at({to + barb, -width}), tip);
}

bool drawSolidArrow(Pen& pen, GView const& view, double const* origin, double const* dir, double length, double offset,
                    bool hasHead) {
  SeenDirection seen;
  double pixel;
  if (!seen.find(view, origin, dir) || !findPixelSize(view, origin, &pixel)) return false;
  // Shortening acts along the arrow but not across it: at 30 degrees to the line of sight a length
  // of 40 pixels shows as 20, while the shaft keeps its width.
  XYZ const along = pixel * seen.shortening * seen.onScreen;
  Plane const arrow{XYZ(origin) + offset * along, length * along, length * pixel * seen.side};
  pen.fill(arrow, {{-0.5, 0.01}, {0.1, 0.01}, {0.1, -0.01}, {-0.5, -0.01}});
  if (!hasHead) return true;
  pen.fill(arrow, {{0.1, 0.08}, {0.1, -0.08}, {0.5, 0}});
  // a disc, seen aslant
  Plane const base{arrow.at({0.1, 0}), 0.08 * length * pixel * seen.depth * seen.onScreen, 0.08 * arrow.across};
  // This is the round base of the head. Its extent along the arrow grows with depth: a mere line
  // when the arrow lies in the screen plane, nearly a full circle when it points almost at the
  // viewer.
  for (int i = 0; i < discCorners; ++i) pen.addCorner(base.at({std::sin(i * discStep), std::cos(i * discStep)}));
  pen.fill();
  return true;
}

// An L with its outer corner where both arms reach their length
bool drawCorner(Pen& pen, GView const& view, double const* origin, double const* dir1, double const* dir2,
                double length, double offset) {
  SeenDirection arm1, arm2;
  double pixel;
  if (!arm1.find(view, origin, dir1) || !arm2.find(view, origin, dir2) || !findPixelSize(view, origin, &pixel))
    return false;
  // The axes follow the two arms as seen, so the L is skewed with the view. If either arm points
  // at the viewer, nothing is drawn.
  Plane const corner{XYZ(origin), pixel * arm1.shortening * arm1.onScreen, pixel * arm2.shortening * arm2.onScreen};
  double const inner = 0.9 * length;
  // Length 20 and offset 5 give arms 2 pixels thick that run from 5 to 20, as inner is 18.
  pen.fill(corner,
           {{length, length}, {length, offset}, {inner, offset}, {inner, inner}, {offset, inner}, {offset, length}});
  return true;
}

// Faces the viewer. With an inner radius it is a ring.
bool drawDisc(Pen& pen, GView const& view, double const* origin, double outer, double const* inner) {
  // A ring must be at least one pixel wide: outer 10 allows an inner radius up to 9. The negated
  // comparisons also turn away NaN.
  if (!(outer >= 0) || (inner && !(*inner >= 0 && *inner <= outer - 1))) return false;
  XYZ toViewer, across;
  double pixel;
  view.getViewDirThruPointInLocalCoords(origin, toViewer.data());
  if (!findPixelSize(view, origin, &pixel)) return false;
  XYZ const along = getOrientedOrthoVecFrom(toViewer);
  vecCrossUnit(toViewer.data(), along.data(), across.data());
  Plane const screen{XYZ(origin), pixel * along, pixel * across};
  auto point = [&screen](double radius, int i) {
    return screen.at({radius * std::cos(i * discStep), radius * std::sin(i * discStep)});
  };
  for (int i = 0; i < discCorners; ++i) {
    if (!inner) {
      pen.addCorner(point(outer, i));
      continue;
    }
    // Segment i spans the points i and i + 1 but starts at the even one, so segments 1 and 2 both
    // begin at point 2. The last one uses point 20, which coincides with point 0 and closes the
    // ring.
    int const even = i + i % 2, odd = i + 1 - i % 2;  // neighbours begin with the side that they share
    pen.addCorner(point(outer, even));
    pen.addCorner(point(*inner, even));
    pen.addCorner(point(*inner, odd));
    pen.addCorner(point(outer, odd));
    pen.fill();
  }
  // A circle is one polygon, filled after the loop has gathered its corners, whereas a ring is
  // filled segment by segment.
  if (!inner) pen.fill();
  return true;
}

}

bool GFlipControl::computeModelParam(GView const& view, double const* origin, double const* dir, double pixelLength,
                                     double pixelOffset, double* side, double* screenDir, double* modelLength,
                                     double* modelOffset) {
  // Zeroed before the first exit, since drawSegs may read the length even after a false result.
  if (modelLength) *modelLength = 0;
  if (modelOffset) *modelOffset = 0;
  SeenDirection seen;
  if (!seen.find(view, origin, dir)) return false;
  std::copy_n(seen.side.data(), 3, side);
  std::copy_n(seen.onScreen.data(), 3, screenDir);

  double pixelsPerFoot = view.localToPageScale();
  // In a parallel view one scale holds everywhere. Otherwise it depends on the place, so a unit
  // step from the origin along the screen direction is projected and measured. At 96 pixels for
  // that step, 24 pixels become 0.25.
  if (view.getProjectionMethodType() != Projection_Parallel) {
    XYZ from(origin), to = from + seen.onScreen;
    view.localToPage(from.data(), from.data());
    view.localToPage(to.data(), to.data());
    pixelsPerFoot = (to - from).length();
  }
  if (!(pixelsPerFoot > gfx::zeroTol)) return false;
  if (modelLength) *modelLength = pixelLength / pixelsPerFoot;
  if (modelOffset) *modelOffset = pixelOffset / pixelsPerFoot;
  return true;
}

bool GFlipControl::drawSegs(GOutput& out, GView const& view) const {
  double const displayScale = getOptions().displayScalePercent / 100.0;
  double const pixelLength = displayScale * m_length, pixelOffset = displayScale * m_offsetFromOrigin;
  Pen pen(out);
  switch (m_arrowStyle) {
  case Arrow_Solid:
  case Arrow_Shaft:
    return drawSolidArrow(pen, view, m_origin, m_base, pixelLength, pixelOffset, m_arrowStyle == Arrow_Solid);
  case Arrow_Corner: return drawCorner(pen, view, m_origin, m_base, m_otherBase, pixelLength, pixelOffset);
  case Arrow_Ring: return drawDisc(pen, view, m_origin, pixelLength, &pixelOffset);
  case Arrow_Circle: return drawDisc(pen, view, m_origin, pixelLength, nullptr);
  default: break;
  }

  XYZ side, dir;
  double length, offset;
  // The result isn't acted on yet, because a grip shows its square even when its arrow points at
  // the viewer.
  bool const isSeen =
      computeModelParam(view, m_origin, m_base, pixelLength, pixelOffset, side.data(), dir.data(), &length, &offset);
  if (m_arrowStyle >= Arrow_GripOut && m_arrowStyle <= Arrow_GripBoth) {
    XYZ right, up, toViewer, across;
    view.getViewVectors(right.data(), up.data(), toViewer.data());
    // The square is 12.5 pixels wide whatever the control's length and display scaling. A quarter
    // of the length replaces that when the view has no usable scale.
    double const pixelsPerFoot = view.localToPageScale(),
                 size = pixelsPerFoot > gfx::zeroTol ? 12.5 / pixelsPerFoot : 0.25 * length;
    drawGripSquares(pen, {XYZ(m_origin), size * up, size * right});
    if (!isSeen) return true;
    // A nonzero result means that the cross product failed, and the side vector takes its place.
    if (vecCrossUnit(toViewer.data(), dir.data(), across.data())) across = side;
    Plane const screen{XYZ(m_origin), dir, across};
    double const gap = 0.707 * size;  // half the diagonal: arrows of any direction stay clear of the square
    // The outward arrow starts at the gap and the inward one ends there, so Arrow_GripBoth draws
    // both over nearly the same stretch.
    if (m_arrowStyle != Arrow_GripIn) drawGripArrow(pen, screen, gap, gap + length, -gap);
    if (m_arrowStyle != Arrow_GripOut) drawGripArrow(pen, screen, 0.5 * size + length, gap, gap);
    return true;
  }
  if (!isSeen) return false;

  // The double triangles use atOrigin and ignore the offset, which keeps them symmetrical about
  // the origin. At length 16 the near ones span 2 to 10 pixels on either side, the far ones 12 to
  // 20.
  Plane const symbol{XYZ(m_origin) + offset * dir, length * dir, length * side},
      atOrigin{XYZ(m_origin), symbol.along, symbol.across};
  switch (m_arrowStyle) {
  case Arrow_Triangle: pen.fill(symbol, {{0, 0.25}, {0, -0.25}, {0.75, 0}}); break;
  case Arrow_TrianglesNear:
    pen.fill(atOrigin, {{0.125, 0.25}, {0.125, -0.25}, {0.625, 0}});
    pen.fill(atOrigin, {{-0.125, -0.25}, {-0.125, 0.25}, {-0.625, 0}});
    break;
  case Arrow_TrianglesFar:
    pen.fill(atOrigin, {{0.75, 0.25}, {0.75, -0.25}, {1.25, 0}});
    pen.fill(atOrigin, {{-0.75, -0.25}, {-0.75, 0.25}, {-1.25, 0}});
    break;
  case Arrow_Block:
    pen.outline(symbol, {{0, -0.25}, {0.67, -0.25}, {0.67, -0.5}, {1, 0}, {0.67, 0.5}, {0.67, 0.25}, {0, 0.25}});
    break;
  default: drawLineArrow(pen, symbol);
  }
  return true;
}
