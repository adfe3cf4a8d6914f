/*
 * Turns texts so that they can be read in a view, lays out their boxes and carries these to the
 * page. ViewVectors holds the axes of the screen and TextVectors those of the text;
 * computeNormVecs makes the second from the first, in 3D views by a way of its own if that is
 * asked for and possible. computeLayout builds a box on the result. The page functions take such a
 * box as a corner and two vectors. Journals of older versions are played with their former rules,
 * so the version checks decide which way a text turns.
 */
#include "GraphUtil/Text/TextPlacement.h"
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GText.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"

// --- Directions

namespace {

struct ViewVectors {
  XYZ right, up, dir;  // dir: towards the viewer
  XYZ toEye = dir;     // from the text. In perspective views that depends on its place
  // In an ordinary view right x up points to the viewer, as dir does. Where it points the other
  // way, the picture is a mirror image.
  bool areMirrored() const { return vecsAreParallel(dir.data(), right.cross(up).data()) == -1; }
};

struct TextVectors {
  XYZ x, y;
  // Which of the given directions were turned round. computeLayout needs it for the offsets of
  // align.
  GTextInvertFlags inverted = TextInvert_None;
};

void reverse(XYZ& v) { v = -v; }
bool areOrthogonal(XYZ const& a, XYZ const& b) { return vecsAreOrthogonal(a.data(), b.data()); }
int areParallel(XYZ const& a, XYZ const& b) { return vecsAreParallel(a.data(), b.data()); }
// What is left of v without its part along dir; zero if v runs along dir.
XYZ acrossTo(XYZ const& v, XYZ const& dir) {
  XYZ across;
  vecDecompose(v.data(), dir.data(), nullptr, across.data());
  return across;
}

// Keeps the text in its plane, and turns it round when it would be seen from behind or stand on its head. False: not
// possible.
bool computeNormVecsIn3DView(ViewVectors const& view, XYZ const& base, XYZ const& up, bool billboard,
                             TextVectors* out) {
  // On false nothing has been written to out, and computeNormVecs goes on with the flat way.
  if (base.isZero() || up.isZero() || JournalData::filePlayingIsOlderThan("1.641")) return false;
  *out = TextVectors();
  base.unit(&out->x);
  up.unit(&out->y);
  // Slides x along the line of sight into the plane of the screen, so that no part along dir is
  // left. With dir and toEye both (0, 0, 1), x = (0.6, 0, 0.8) is seen as (0.6, 0, 0).
  XYZ seen = out->x - out->x.dot(view.dir) / view.toEye.dot(view.dir) * view.toEye;  // as it runs on the screen
  // The text runs straight at the eye and has no left or right end there, so it keeps its
  // directions.
  if (seen.isZero()) return true;
  // Above 0 when the front of the text is seen. A text seen edge-on has 0 and counts as seen from
  // behind.
  double const facing = out->x.cross(out->y).dot(view.toEye);
  bool reverseBase = facing <= 0, reverseUp = false;
  // A reversed base and a mirrored view cancel each other, so seen changes only if one of them is
  // there without the other.
  if (reverseBase != view.areMirrored()) reverse(seen);  // mirrored texts are read from their other end
  if (billboard) {
    bool const isUpright = areOrthogonal(seen, view.right);
    reverseUp = isUpright ? areParallel(seen, view.up) == -1 : seen.dot(view.right) <= 0;
    // Reversing up also turns the text over, so the choice for the base has to flip with it. From
    // the front both are reversed, which is a half turn; from behind up alone is enough. With
    // right (1, 0, 0), up (0, 1, 0) and the eye at +z, x = (-1, 0, 0) and y = (0, -1, 0) give
    // facing 1, and both turn.
    if (reverseUp) reverseBase = facing > 0;
  }
  if (reverseBase) reverse(out->x);
  if (reverseUp) reverse(out->y);
  out->inverted = GTextInvertFlags(reverseBase * TextInvert_Base | reverseUp * TextInvert_Up);
  return true;
}

// Turns the reading direction until it runs to the right on the screen, or upwards.
void makeReadable(ViewVectors const& view, TextVectors* text) {
  XYZ& x = text->x;
  x = acrossTo(x, view.dir);
  // A text along the line of sight has no direction on the screen, so it gets one.
  if (x.isZero()) x = view.right;
  x.unit(&x);
  // A half turn reverses base and up, hence both bits. If the base was reversed before, this
  // undoes it, and only up remains turned.
  auto const invert = [&] {
    text->inverted =
        GTextInvertFlags(text->inverted == TextInvert_Base ? TextInvert_Up : TextInvert_Base | TextInvert_Up);
  };
  // The older rule takes no account of mirroring, and sets a text that is nearly vertical to
  // exactly up.
  if (JournalData::filePlayingIsOlderThan("1.538")) {
    double const toRight = x.dot(view.right);
    if (toRight < -gfx::zeroTol) {
      reverse(x);
      invert();
    } else if (toRight < gfx::zeroTol) {
      if (x.dot(view.up) < -gfx::zeroTol) invert();
      x = view.up;
    }
  } else {
    // Mirrored texts are read from their other end.
    double const forward = x.dot(areOrthogonal(x, view.right) ? view.up : view.right);
    if (view.areMirrored() ? forward > 0 : forward < 0) {
      reverse(x);
      invert();
    }
  }
  // Needs the final x, as y is derived from it. In an ordinary view x = right gives y = up, and x
  // = up gives a text whose top is on the left.
  text->y = view.dir.cross(x);
  // Matters in mirrored views under the older rule: there dir x x points down for a text that runs
  // to the right.
  if (text->y.dot(view.up) < -gfx::zeroTol) reverse(text->y);
}

TextVectors computeNormVecs(ViewVectors const& view, XYZ const& base, double const* up, bool billboard) {
  TextVectors text;
  if (base.unit(&text.x) != ErrNone) text.x = view.right;
  if (up) {
    // Without a usable up the given base is dropped too, so that the two directions stay square to
    // each other.
    if (vecUnit(up, text.y.data()) != ErrNone) {
      text.x = view.right;
      text.y = view.up;
    }
    bool const isFromBehind = text.x.cross(text.y).dot(view.toEye) < -gfx::zeroTol;
    // Billboards in older journals skip this step, and makeReadable alone turns them.
    if (isFromBehind && !(billboard && JournalData::filePlayingIsOlderThan("1.641"))) {
      reverse(text.x);
      text.inverted = TextInvert_Base;
    }
    if (!billboard) return text;
  } else {
    text.y = view.dir.cross(text.x);
    if (!billboard) {
      dbgWarn(8, "GraphUtil/TextPlacement", "upVec must be provided for non-billboard text");
      return text;
    }
  }
  makeReadable(view, &text);
  return text;
}

// point: where the text is. Null: somewhere in the middle of the view
TextVectors computeNormVecs(GView const* view, double const* point, XYZ const& base, double const* up, bool billboard,
                            bool use3D) {
  if (!view) {
    dbgCrash("GraphUtil/TextPlacement");
    return {XYZ(vecGetBasis(0)), XYZ(vecGetBasis(1))};
  }
  ViewVectors vectors;
  view->getViewVectors(vectors.right.data(), vectors.up.data(), vectors.dir.data());
  if (point) view->getViewDirThruPointInLocalCoords(point, vectors.toEye.data());
  else vectors.toEye = vectors.dir;
  // The viewport stands turned on the sheet, so right and up turn about dir with it: a text has to
  // be readable there. dir and toEye stay as they are.
  if (view->getViewportOrientation() != ViewportRotation::None) {
    constexpr double quarterTurn = 1.570796326794895;
    Trf turn;
    turn.setToRotation(
        vectors.dir, view->getViewportOrientation() == ViewportRotation::Counterclockwise ? quarterTurn : -quarterTurn);
    vectors.right = turn.transformVector(vectors.right);
    vectors.up = turn.transformVector(vectors.up);
  }
  TextVectors text;
  // up is tested before it is read. When the 3D way declines, text is ignored and the flat way
  // decides.
  bool const isIn3D =
      use3D && view->getViewType() == VT_3d && up && computeNormVecsIn3DView(vectors, base, XYZ(up), billboard, &text);
  return isIn3D ? text : computeNormVecs(vectors, base, up, billboard);
}

// The results are complete before the first is written, so the outputs may be the arrays that the
// inputs came from.
void write(TextVectors const& text, double* readingDir, double* upDir, GTextInvertFlags* inverted) {
  for (int i = 0; i < 3; ++i) {
    readingDir[i] = text.x[i];
    upDir[i] = text.y[i];
  }
  if (inverted) *inverted = text.inverted;
}

}

void computeNormScreenVecsNoGView(double const* viewRight, double const* viewUp, double const* viewDir,
                                  double const* baseVec, double const* upVec, double* readingDir, double* upDir,
                                  bool billboard, GTextInvertFlags* inverted) {
  // toEye stays at its default dir, as in a parallel view.
  ViewVectors const view{XYZ(viewRight), XYZ(viewUp), XYZ(viewDir)};
  write(computeNormVecs(view, XYZ(baseVec), upVec, billboard), readingDir, upDir, inverted);
}

void computeNormScreenVecs(GView const* view, double const* baseVec, double const* upVec, double* readingDir,
                           double* upDir, bool billboard, GTextInvertFlags* inverted, bool use3D) {
  write(computeNormVecs(view, nullptr, XYZ(baseVec), upVec, billboard, use3D), readingDir, upDir, inverted);
}

// --- Boxes

void computeLayout(GView const* view, TextAlign align, TextAlign justify, double const* point, double const* baseVec,
                   double const* upVec, bool billboard, double width, double height, double descent, double* origin,
                   double* x, double* y, bool use3D) {
  auto const [reading, up, inverted] = computeNormVecs(view, point, XYZ(baseVec), upVec, billboard, use3D);
  if (view) {
    XYZ viewRight, viewUp;
    view->getViewVectors(viewRight.data(), viewUp.data(), nullptr);
    bool const isSlanted =
        std::abs(reading.dot(viewRight)) > gfx::zeroTol && std::abs(reading.dot(viewUp)) > gfx::zeroTol;
    // The millimetre is turned into a model length. With scales of 0.5 and 4 the descent grows by
    // 1 / (0.5 * 4) = 0.5.
    if (isSlanted) descent += 1 / (view->localToPageScale() * view->pageToMMScale());  // a millimetre on the sheet
  }

  double justified[2] = {}, aligned[2] = {};
  // justify is taken as for a text that isn't turned, align with the turns made above. If both are
  // the same and nothing was inverted, they cancel, and the corner is the point itself.
  computeTextOriginOffsets(justify, width, height, descent, justified, TextInvert_None);
  computeTextOriginOffsets(align, width, height, descent, aligned, inverted);
  XYZ corner = XYZ(point) + (aligned[0] - justified[0]) * reading + (aligned[1] - justified[1]) * up;
  XYZ along = width * reading;
  // The same box, told from its other end: a corner at 0 with a width of 10 becomes a corner at 10
  // with a width of -10.
  if (view && view->getMirror()) {
    corner = corner + along;
    reverse(along);
  }
  vecScale(1, corner.data(), origin);
  vecScale(1, along.data(), x);
  vecScale(height, up.data(), y);
}

void getTextBoundingPoints(GText const& text, double (*points)[3]) {
  XYZ point, base, up;
  text.getCoord(point.data());
  text.getOrient(base.data(), up.data());
  double const width = text.getModelWidth(), height = text.getModelBoxHeight();
  double offsets[2] = {};
  computeTextOriginOffsets(text.getTextAlignRaw(), width, height, text.getModelBoxDescent(), offsets, TextInvert_None);
  XYZ const corner = point + offsets[0] * base + offsets[1] * up, along = width * base, down = -height * up;
  int i = 0;
  for (XYZ const& p : {corner, corner + along, corner + along + down, corner + down})
    vecScale(1, p.data(), points[i++]);
}

double gfx::findReachOfTexts(GView const& view, Outline const& box) {
  XYZ const size = box[1] - box[0];
  XYZ toEye;
  view.getViewDirThruPointInLocalCoords((0.5 * (box[0] + box[1])).data(), toEye.data());
  // The depth of the box along toEye, whichever way that leans: a size of (4, 2, 1) seen along
  // (0.6, 0, 0.8) gives 2.4 + 0 + 0.8 = 3.2.
  return std::abs(toEye.x * size.x) + std::abs(toEye.y * size.y) + std::abs(toEye.z * size.z);
}

// --- On the page

static void findPageCorners(GView const& view, double const* origin, double const* x, double const* y, double margin,
                            XYZ (&corners)[4]) {
  // The box reaches along x and against y, hence the minus. In perspective the image of a vector
  // depends on its place, so both are taken at the middle.
  XYZ const center = XYZ(origin) + 0.5 * (XYZ(x) - XYZ(y));
  XYZ corner, along, up, unused;
  view.localToPage(origin, corner.data());
  view.localToPagePointAndAttatchedVector(center.data(), x, unused.data(), along.data());
  view.localToPagePointAndAttatchedVector(center.data(), y, unused.data(), up.data());
  // A margin of 0.05 gives 1.1. The corner at the origin doesn't move for it.
  double const growth = 1 + 2 * margin;
  along = growth * along;
  // The bias keeps a corner that comes out a hair below 12 from being truncated to 11. All four
  // corners get it through the first.
  XYZ const down = -growth * up, bias(gfx::zeroTol, gfx::zeroTol, 0);
  corner = corner + bias;
  int i = 0;
  for (XYZ const& p : {corner, corner + along, corner + along + down, corner + down}) corners[i++] = {p.x, p.y, 0};
}

void computeTextBBoxCPoints(GView const* view, double const* origin, double const* x, double const* y, CPoint* points,
                            double margin) {
  XYZ corners[4];
  findPageCorners(*view, origin, x, y, margin, corners);
  for (int i = 0; i < 4; ++i) points[i] = {gfx::truncToInt(corners[i].x), gfx::truncToInt(corners[i].y)};
}

void computeTextPageBBoxPoints(GView const* view, double const* origin, double const* x, double const* y,
                               Arr<double[3]>* points, double margin) {
  XYZ corners[4];
  findPageCorners(*view, origin, x, y, margin, corners);
  points->resize(4);
  for (int i = 0; i < 4; ++i) vecScale(1, corners[i].data(), (*points)[i]);
}

// Goes by the truncated points, and adds them to what the outline already holds.
void computeTextPageOutline(GView const* view, double const* origin, double const* x, double const* y,
                            Outline2d* outline, double margin) {
  CPoint points[4];
  computeTextBBoxCPoints(view, origin, x, y, points, margin);
  for (int i = 3; i >= 0; --i) {
    double const p[] = {double(points[i].x), double(points[i].y)};
    outline->addPoint(p);
  }
}

Outline2d gfx::findPageBox(GView const& view, std::span<XYZ const, 4> corners) {
  Outline2d box;
  Trf4 const toPage = view.getLocalToPageTrf();
  // The divisor of the perspective: above 0 before the eye, 0 or less beside and behind it.
  auto const findDistance = [&](XYZ const& p) { return XYZ(toPage.m[3]).dot(p) + toPage.m[3][3]; };
  auto const add = [&](XYZ const& p) { box.addPoint(toPage.transformPoint(p).data()); };
  XYZ const middle = 0.5 * (corners[0] + corners[2]);
  for (int i = 0; i < 4; ++i) {
    // Doubles the rectangle about its middle. A side from 0 to 10 with the middle at 5 runs from
    // -5 to 15.
    XYZ const from = 2 * corners[i] - middle, to = 2 * corners[(i + 1) % 4] - middle;
    double const before = findDistance(from), after = findDistance(to), closest = 1e-6 * std::max(before, after);
    if (before > 0) add(from);
    // Where a side passes the eye it is cut just before it, at the distance closest, so that the
    // division stays finite. From 3 to -1 that is at about 3/4 of the side. If all lies behind,
    // the box gets no points.
    if ((before > 0) != (after > 0)) add(from + (before - closest) / (before - after) * (to - from));
  }
  return box;
}

Outline2d gfx::findPageBox(GView const& view, GRichText const& text) {
  FixedArr<XYZ, 4> corners;
  text.getBBoxVertices(&view, &corners);
  XYZ const along = corners[1] - corners[0], up = corners[0] - corners[3];
  Outline2d box;
  computeTextPageOutline(&view, corners[0].data(), along.data(), up.data(), &box, textBoxMargin);
  // In perspective the first box has the scale of the middle throughout; the second limits it to
  // what the place of each corner allows.
  if (view.isPerspective()) box.setToIntersection(box, findPageBox(view, corners));
  return box;
}

void getTextPageDirection(GView const* view, double const* baseVec, double* direction, double const* point,
                          double* pagePoint) {
  XYZ dir(baseVec);
  if (point) view->getLocalToPageTrf().transformPointAndAttachedVector(point, baseVec, pagePoint, dir.data());
  else view->localToPageVector(baseVec, dir.data());
  dir.z = 0;
  // A text that runs straight at the viewer has no direction on the page and is taken to run to
  // the right.
  if (dir.isZero()) dir.x = 1;
  dir.unit(&dir);
  // Rounding may leave a vertical text with a tiny negative x. Without the sign it can't pass for
  // one that runs to the left.
  if (std::abs(dir.x) <= gfx::zeroTol) dir.x = std::abs(dir.x);
  vecScale(1, dir.data(), direction);
}

// Truncates towards zero: (1, 1) gives 450 and (0, -1) gives -900.
int gfx::getEscapement(double x, double y) {
  constexpr double pi = 3.14159265358979;  // not more: a turn by exactly 90 degrees has to give 900
  return truncToInt(std::atan2(y, x) * 1800 / pi);
}

// --- Small ones

void offsetByHalfDifference(double const* p, double const* a, double const* b, double* out) {
  XYZ const half = 0.5 * (XYZ(a) - XYZ(b));
  vecAdd(p, half.data(), out);
}

bool isTextPlaneParallelToView(GView const* view, double const* x, double const* y) {
  XYZ dir;
  view->getViewVectors(nullptr, nullptr, dir.data());
  // Either sign will do, so a plane seen from behind counts as parallel too.
  return areParallel(XYZ(x).cross(XYZ(y)), dir) != 0;
}
