/*
 * Draws the hatching of a face, as far as it can be seen in the drawn rectangle of the page, and
 * numbers its lines. For a flat face the corners of the rectangle are projected along the view
 * onto the face, which gives a polygon in (u, v) for the grid drawer to clip by. If only some
 * corners meet the face, as at a horizon, the polygon is cut out of the face's envelope. Curved
 * faces are only tested by their box and drawn whole or not at all. Whenever a test can't decide,
 * the answer is Seen::All, which costs time but loses no lines.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GFaceViewSpecificData.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Tree/ViewSpecificDataScope.h"
#include "GraphUtil/FillPatterns/FillingGridDrawer.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/foundation/Reused.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include <algorithm>

namespace {

// What of a face lies in the rectangle of the page that is drawn
enum class Seen {
  Nothing,
  Part,  // of a flat face: a polygon around it is known
  All    // or nobody knows
};

using Polygon = gfx::InlineArr<double[2], 22>;  // in the face's (u, v)

// What lies behind the eye has no place on the page: a face that reaches there may be seen up to any border.
bool isBehindEye(GView const& view, XYZ const& point) {
  // In the view frame the eye looks along negative z; points level with the eye count as behind
  // it.
  return view.isPerspective() && view.getLocalToViewFrameTrf().transformPoint(point).z > -gfx::zeroTol;
}

// Without bounds there is no rectangle to rely on.
bool isUnboundedPerspectiveView(GView const& view) {
  BoundedSpace const& space = view.getBoundedSpace();
  // One active bound of the four is enough for the rectangle to be used.
  return view.isPerspective() && !space.getBoundActive(0, 0) && !space.getBoundActive(0, 1) &&
         !space.getBoundActive(1, 0) && !space.getBoundActive(1, 1);
}

// Where the face lies behind a point of the page: exactly one place, and before the eye
bool intersectViewRayWithFace(GView const& view, double const* pagePoint, GFace const& face, double* uv) {
  XYZ start, toViewer, viewDir;
  XYZ const onPage(pagePoint[0], pagePoint[1], 0);
  view.pageToLocal(onPage.data(), start.data());
  view.getViewDirThruPointInLocalCoords(start.data(), toViewer.data());
  if (view.isPerspective()) {
    view.getViewVectors(nullptr, nullptr, viewDir.data());
    // In perspective the ray starts at the eye and points back to the viewer's side, so places in
    // front of the eye have negative parameters. The test below relies on this sign.
    if (toViewer.dot(viewDir) < 0) toViewer = -toViewer;
    view.getLocalEyePos(start.data());
  }
  GLine const ray(false, start.data(), toViewer.data(), -1);
  // Kept between calls to save allocations, hence cleared before use.
  static thread_local Arr<double[2]> places;
  static thread_local Arr<double> params;
  places.clear();
  params.clear();
  if (!intersectFaceWithLine(&face, &ray, &places, 1e-9, false, nullptr, &params, nullptr, nullptr) ||
      places.size() != 1 || params.size() != 1 || (view.isPerspective() && !(params[0] < -gfx::zeroTol)))
    return false;
  // Written only on success; after false uv holds nothing usable.
  std::copy_n(places[0], 2, uv);
  return true;
}

// What of a polygon lies to the left of a line. True: it was cut. Empty: nothing is left
bool clipPolygonByDirectedLine(Arr<double[2]> const& polygon, UV const& point, UV const& dir, Arr<double[2]>* out) {
  // Positive to the left: for the direction (1, 0) through the origin, the point (0, 2) gives 2.
  auto const sideOf = [&](double const* p) { return dir.u * (p[1] - point.v) - dir.v * (p[0] - point.u); };
  bool isCut = false;
  // Starts with the edge from the last point to the first. Each step adds the edge's start if it
  // is kept, then the crossing, so the order of the polygon is preserved.
  for (int i = 0, last = polygon.size() - 1; i < polygon.size(); last = i++) {
    double const *previous = polygon[last], *current = polygon[i];
    double const before = sideOf(previous), after = sideOf(current);
    if (before >= -gfx::zeroTol) out->append(polygon[last]);
    if ((before > gfx::zeroTol && after < -gfx::zeroTol) || (before < -gfx::zeroTol && after > gfx::zeroTol)) {
      // With 3 before and -1 after, the crossing lies at 3 / 4 of the edge. The signs differ by
      // more than the tolerance, so the divisor isn't 0.
      double const share = before / (before - after);
      double* crossing = *out->extend();
      for (int k = 0; k < 2; ++k) crossing[k] = previous[k] + (current[k] - previous[k]) * share;
      isCut = true;
    }
  }
  return isCut;
}

// The face keeps its box.
Outline findOutline(GFace const& face) {
  {
    // This scope ends before the box is computed; a second one stores the result. Without data the
    // box is still returned, but computed again next time.
    ViewSpecificDataScope<GFaceViewSpecificData> const data(face);
    if (data && data->getOutline()) return *data->getOutline();
  }
  Outline box;
  GOutliner::computeOutline(&face, nullptr, &box);
  ViewSpecificDataScope<GFaceViewSpecificData> const data(face);
  if (data) data->setOutline(box);
  return box;
}

Seen findSeenOfCurvedFace(GView const& view, Outline2d const& rect, GFace const& face) {
  XYZ point, onPage;
  if (DebugModes::DontCheckNonPlanarFillPatternsOutlines.isOn() ||
      face.evaluateAtReferencePoint(point.data(), nullptr, nullptr) != ErrNone)
    return Seen::All;
  view.localToPage(point.data(), onPage.data());
  // A quick way out: one point of the face on the rectangle settles it without the box.
  if (rect.xMin <= onPage.x && onPage.x <= rect.xMax && rect.yMin <= onPage.y && onPage.y <= rect.yMax)
    return Seen::All;

  Outline const box = findOutline(face);
  if (!box.isNonEmpty()) return Seen::All;
  Outline2d boxOnPage;
  for (int i = 0; i < 8; ++i) {
    // The corners' places on the page enclose the box only if the whole box lies before the eye.
    if (isBehindEye(view, box.getCorner(i))) return Seen::All;
    view.localToPage(box.getCorner(i).data(), onPage.data());
    boxOnPage.addPoint(onPage.data());
  }
  return boxOnPage.overlaps(rect) ? Seen::All : Seen::Nothing;
}

// A view up to the horizon: some corners of the rectangle see the face, others look past it. The seen part of the
// face's envelope then lies between the lines that the sides of the rectangle draw on the face.
Seen clipByPage(GView const& view, double const (&corners)[4][2], bool const (&isHit)[4], GFace const& face,
                Envelope const& envelope, Arr<double[2]>* polygon) {
  // Needs at least one hit and one miss, or these loops don't end properly. They find the first
  // hit after a miss: with hits at 0 and 3 only, the miss at 1 leads to 3, and the run is 3, 0.
  int first = 0;
  while (isHit[first]) ++first;
  while (!isHit[first % 4]) ++first;
  first %= 4;

  // A run of one to three corners gives one line more than it has corners, so four are enough.
  struct Line {
    UV point, dir;
  } lines[4];
  int numLines = 0;
  auto const uvOf = [&](int corner) { return UV((*polygon)[corner][0], (*polygon)[corner][1]); };
  auto const addLine = [&](int corner, UV const& from, UV const& to) {
    Line& line = lines[numLines++];
    line.point = uvOf(corner);
    return vecUnit2d((to - from).data(), line.dir.data()) == ErrNone;
  };
  // the side's line, beyond the corner where it leaves the face's horizon
  auto const findBeyond = [&](int corner, int missed, UV* uv) {
    // The missed corner mirrored at the one that hit: from x = 0 over 10 to 20. It lies on the
    // same side's line, but away from the horizon.
    double const beyond[2] = {2 * corners[corner][0] - corners[missed][0], 2 * corners[corner][1] - corners[missed][1]};
    return intersectViewRayWithFace(view, beyond, face, uv->data());
  };
  UV beyond;
  if (!findBeyond(first, (first + 3) % 4, &beyond) || !addLine(first, uvOf(first), beyond)) return Seen::All;
  int last = first;
  for (int next = (first + 1) % 4; isHit[next]; last = next, next = (next + 1) % 4)
    if (!addLine(last, uvOf(last), uvOf(next))) return Seen::All;
  // From the mirrored point to the corner, the reverse of the first line, so that the lines keep
  // the order of the corners and have the seen part on the same side.
  if (!findBeyond(last, (last + 1) % 4, &beyond) || !addLine(last, beyond, uvOf(last))) return Seen::All;

  // seen from behind, or in a mirror, the sides turn to the right
  double const side = lines[0].dir.u * lines[1].dir.v - lines[0].dir.v * lines[1].dir.u < 0 ? -1 : 1;

  // Not earlier: the lines above are read from the corner places that the polygon held until now.
  polygon->clear();
  for (int i = 0; i < 4; ++i) envelope.getCorner(i, *polygon->extend());
  for (int i = 0; i < numLines; ++i) {
    Polygon clipped;
    // The result is false both when nothing was cut and when nothing is left, so emptiness is
    // checked first.
    bool const isCut = clipPolygonByDirectedLine(*polygon, lines[i].point, side * lines[i].dir, &clipped);
    if (clipped.empty()) return Seen::Nothing;
    if (isCut) *polygon = clipped;
  }
  return Seen::Part;
}

Seen findSeenOfFlatFace(GView const& view, Outline2d const& rect, GFace const& face, Arr<double[2]>* polygon) {
  if (!rect.isNonEmpty()) return Seen::All;
  double const corners[4][2] = {
      {rect.xMin, rect.yMin}, {rect.xMax, rect.yMin}, {rect.xMax, rect.yMax}, {rect.xMin, rect.yMax}};
  bool isHit[4];
  int numHits = 0;
  for (int i = 0; i < 4; ++i) {
    // A place is added for a miss too, so that index i stays that of corner i; clipByPage reads
    // only those that were hit.
    isHit[i] = intersectViewRayWithFace(view, corners[i], face, *polygon->extend());
    if (isHit[i]) ++numHits;
    else if (!view.isPerspective()) return Seen::All;
  }
  // The four places are the polygon itself.
  if (numHits == 4) return Seen::Part;
  if (numHits == 0) return Seen::Nothing;

  Envelope envelope;
  if (face.getUVEnvelope(&envelope) != ErrNone || envelope.inflate(1.000000001) != ErrNone) return Seen::All;
  Outline2d box;
  bool reachesEye = false;
  for (int i = 0; i < 4 && !reachesEye; ++i) {
    double uv[2];
    XYZ point, onPage;
    envelope.getCorner(i, uv);
    face.evaluate(uv, point.data(), nullptr, nullptr);
    view.localToPage(point.data(), onPage.data());
    box.addPoint(onPage.data());
    reachesEye = isBehindEye(view, point);
  }
  // The box on the page means something only if no corner of the envelope lies behind the eye. If
  // it does, only the clipping can tell.
  if (!reachesEye) {
    if (rect.containsOtherOutline(box, 0)) return Seen::All;
    if (!box.overlaps(rect)) return Seen::Nothing;
  }
  return clipByPage(view, corners, isHit, face, envelope, polygon);
}

}

void GFilling::drawFaceHatching(GLod const* lod, double tessEps, DrawStyle style, GView const* view,
                                Outline2d const& viewRect, bool screenSized, AbstractGraphicsDrawer* drawer) const {
  if (!m_data || !m_pGFace) return;
  bool const isPlanar = m_pGFace->isPlanar();
  // A flat face looks the same way everywhere, so one test replaces a test for each line: it is
  // skipped if turned away or edge-on, otherwise drawn as Draw_All.
  if (style == Draw_Facing && isPlanar) {
    double const start[2] = {0, 0};
    XYZ point, normal, toViewer;
    if (m_pGFace->evaluateAtReferencePoint(point.data(), nullptr, normal.data()) != ErrNone)
      m_pGFace->evaluate(start, point.data(), nullptr, normal.data());
    view->getViewDirThruPointInLocalCoords(point.data(), toViewer.data());
    if (view->isSeenFromBehind()) toViewer = -toViewer;
    if (normal.dot(toViewer) < gfx::zeroTol) return;
    style = Draw_All;
  }

  FillingGridDrawer gridDrawer(m_pGFace, lod, tessEps, getTarget(), m_placer.placedDraft(), view, style, drawer);
  // Ready-made lines are drawn from the last to the first, without a look at the rectangle or
  // screenSized.
  if (Arr<GFillingLine> const* const lines = getFillingLines()) {
    for (int i = lines->size() - 1; i >= 0; --i)
      gridDrawer.drawLine((*lines)[i].p0, (*lines)[i].p1, getGrid((*lines)[i].grid), view);
    return;
  }
  Polygon polygon;
  Seen const seen = isUnboundedPerspectiveView(*view) ? Seen::All
                    : isPlanar                        ? findSeenOfFlatFace(*view, viewRect, *m_pGFace, &polygon)
                                                      : findSeenOfCurvedFace(*view, viewRect, *m_pGFace);
  if (seen == Seen::Nothing) return;
  gridDrawer.setIsScreenSized(screenSized);
  for (Owner<FillGrid> const& grid : m_data->m_fillGrids)
    gridDrawer.draw(*grid, view, seen == Seen::Part ? &polygon : nullptr);
}

// Draws the pieces of a single line, each given by two successive points. The rectangle of the
// page plays no part here.
void GFilling::drawFaceHatchingLine(int grid, int lineNumber, GLod const* lod, double tessEps, DrawStyle style,
                                    GView const* view, AbstractGraphicsDrawer* drawer) const {
  if (!m_data || !m_pGFace) return;
  FillGrid const& lines = getGrid(grid);
  gfx::Reused<Arr<double[2]>> pieces;
  lines.getIntervalsByNum(m_pGFace, lineNumber, &*pieces, true);
  FillingGridDrawer gridDrawer(m_pGFace, lod, tessEps, getTarget(), m_placer.placedDraft(), view, style, drawer);
  for (int i = 0; i + 1 < pieces->size(); i += 2)
    gridDrawer.drawLine((*pieces)[i], (*pieces)[i + 1], lines, static_cast<Trf const*>(nullptr));
}

// grid + grids * place. Lines on one side of line 0 have the even places from 2 on, the others the odd ones.
int GFilling::getTagByDirAndLineNum(int grid, int lineNumber) const {
  std::int64_t const place = lineNumber > 0 ? 2 * std::int64_t(lineNumber) : 1 - 2 * std::int64_t(lineNumber);
  return int(grid + getNumHatchDirs() * place);
}

// Undoes getTagByDirAndLineNum: with 3 grids, 16 gives grid 1 and place 5, so line -(5 - 1) / 2 =
// -2. Without grids it fails and leaves the outputs alone.
Err GFilling::getDirAndLineNumFromTag(int tag, int* grid, int* lineNumber) const {
  int const grids = getNumHatchDirs();
  if (grids == 0) return ErrFailed;
  int const place = tag / grids;
  *grid = tag % grids;
  *lineNumber = place % 2 == 0 ? place / 2 : -(place - 1) / 2;
  return ErrNone;
}
