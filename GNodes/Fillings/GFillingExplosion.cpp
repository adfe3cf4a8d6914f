/*
 * Turns the hatching of a face into separate curve nodes, and drafting patterns into model
 * patterns. convertModelFillingToLines first lets canBeExploded draw the pattern into a counter,
 * which gives up beyond a limit. It then converts a copy of the filling grid by grid, takes the
 * trimmed segments in (u, v) and makes lines, arcs or polylines of them. Grids have to be
 * converted while the target is still Drafting; becomeModelFilling comes last and adapts the
 * densities.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/FillPatterns/AbstractGraphicsDrawer.h"
#include "GraphUtil/FillPatterns/FillingGridDrawer.h"
#include "GraphUtil/Views/ClipInterface.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

namespace {

constexpr int maxLines = 0x10000;  // that a hatch is turned into; twice as many where all of them are curved
constexpr int maxPolylinePoints = 0x10000;

struct FillPatternExplodeErr {};  // too many lines: nobody needs to count on

// Receives the segments of a drawer without keeping them. Those wholly outside the clip region
// don't count.
class FillPatternLinesCounter : public AbstractGraphicsDrawer {
public:
  FillPatternLinesCounter(int limit, ClipInterface const* clip) : m_limit(limit), m_clip(clip) {}
  int drawLineSegment(double const* from, double const* to) override {
    if (m_clip && m_clip->clipLine(from, to, nullptr, nullptr, nullptr, nullptr) == Clip_Outside) return 1;
    // The exception leaves the drawer's loops at once, with the count one above the limit.
    if (++m_count > m_limit) throw FillPatternExplodeErr();
    return m_count;
  }
  int count() const { return m_count; }
private:
  int m_count = 0, m_limit;
  ClipInterface const* m_clip;
};

struct Cylinder {
  // Which of u (0) and v (1) runs round the cylinder.
  int angleParam = 0;
  XYZ axis, origin, dir0, dir90;
};

XYZ evaluate(GFace const& face, double const* uv) {
  XYZ point;
  face.evaluate(uv, point.data(), nullptr, nullptr);
  return point;
}

// A piece round the cylinder. Null: it has no radius
Owner<GNode> makeArc(GFace const& face, Cylinder const& cylinder, double const* p0, double const* p1) {
  // Taken from the two directions, so that angles grow from dir0 towards dir90.
  XYZ const axis = cylinder.dir0.cross(cylinder.dir90);
  XYZ along, across;
  vecDecompose((evaluate(face, p0) - cylinder.origin).data(), axis.data(), along.data(), across.data());
  if (across.length() <= gfx::zeroTol) return nullptr;
  // An arc that runs backwards gets the opposite axis and negated angles: from 2 to 1 becomes from
  // -2 to -1, the same points with rising bounds.
  double const start = p0[cylinder.angleParam], end = p1[cylinder.angleParam], turn = start > end ? -1 : 1;
  Owner<GArc> arc(
      new GArc((cylinder.origin + along).data(), (turn * axis).data(), cylinder.dir0.data(), across.length(), -1));
  arc->boundCurve(turn * start, turn * end);
  return arc;
}

Owner<GNode> makePolyline(GFace const& face, double const* p0, double const* p1, double density) {
  double const length = std::hypot(p1[0] - p0[0], p1[1] - p0[1]);
  // Density 3 over a (u, v) length of 1.5 gives 4.5, so 5 pieces and 6 points. There are at least
  // two points, which keeps the division by count - 1 valid.
  int const count = std::clamp(gfx::truncToInt(std::ceil(density * length)), 1, maxPolylinePoints - 1) + 1;
  Arr<XYZ> points;
  points.reserve(count);
  for (int i = 0; i < count; ++i) {
    double const share = double(i) / (count - 1),
                 uv[2] = {p0[0] + share * (p1[0] - p0[0]), p0[1] + share * (p1[1] - p0[1])};
    points.append(evaluate(face, uv));
  }
  if (count == 2) return Owner<GNode>(new GLine(points.data(), -1));
  Owner<GPolyLine> polyline(new GPolyLine);
  polyline->setCoord(points);
  return polyline;
}

void convertTrimSegmentsToCurves(GFace const& face, Arr<double[2]> const& points, double density,
                                 OwnerArr<GNode>& nodes) {
  Cylinder cylinder;
  bool const isCylinder = face.getCylinder(&cylinder.angleParam, cylinder.axis.data(), cylinder.origin.data(),
                                           cylinder.dir0.data(), cylinder.dir90.data());
  for (int i = 0; i + 1 < points.size(); i += 2) {
    double const *p0 = points[i], *p1 = points[i + 1];
    // The parameter that stays the same along the segment, or -1 for a slanted one. Only the first
    // two cases can follow a parameter line of a curved face.
    int const fixed = almostEqual(p0[0], p1[0]) ? 0 : almostEqual(p0[1], p1[1]) ? 1 : -1;
    bool isStraight = face.isPlanar();
    if (!isStraight && fixed >= 0 && face.isParamLineStraight(fixed, p0[fixed], &isStraight) != ErrNone)
      isStraight = false;
    Owner<GNode> node;
    if (isStraight) {
      XYZ const ends[2] = {evaluate(face, p0), evaluate(face, p1)};
      node = new GLine(ends, -1);
    } else if (isCylinder && fixed == 1 - cylinder.angleParam) node = makeArc(face, cylinder, p0, p1);
    else node = makePolyline(face, p0, p1, density);
    // makeArc gives null for a piece on the axis, which is dropped.
    if (node) nodes.append(std::move(node));
  }
}

// Looks only at the two parameter lines through the middle of the envelope, or through (0, 0) if
// there is none.
bool hasStraightParamLine(GFace const& face) {
  Envelope envelope;
  double middle[2] = {0, 0};
  if (face.getUVEnvelope(&envelope) == ErrNone) envelope.getCenter(middle);
  for (int param : {1, 0}) {
    bool isStraight = false;
    if (face.isParamLineStraight(param, middle[param], &isStraight) == ErrNone && isStraight) return true;
  }
  return false;
}

}

// Needs a view or a trf. The parameter maxLines hides the constant of that name. Reaching it is
// already too much: with a limit of 65536, 65535 lines pass.
bool GFilling::canBeExploded(GView const* view, Trf const* trf, ClipInterface const* clip, double tessEps,
                             int maxLines) const {
  if (!hasLines() || !m_pGFace) return true;
  if (!view && !trf) dbgCrash("GNodes/GFilling");
  FillPatternLinesCounter counter(maxLines, clip);
  FillingGridDrawer drawer(m_pGFace, nullptr, tessEps, getTarget(), m_placer.placedDraft(), view, Draw_All, &counter);
  try {
    for (Owner<FillGrid> const& grid : m_data->m_fillGrids)
      if (!(view ? drawer.draw(*grid, view, nullptr) : drawer.draw(*grid, trf))) return false;
  } catch (FillPatternExplodeErr const&) {}
  return counter.count() < maxLines && !drawer.hasUncutLines();
}

void GFilling::convertToModelFilling(Trf const& trf) {
  if (!m_data || getTarget() != FillPatternTarget::Drafting) return;
  // The length of the first axis stands for the whole trf, which presumes that it scales evenly.
  double const scale = isOnSheet() ? trf.getColumn(0).length() : 1;
  for (Owner<FillGrid> const& grid : m_data->m_fillGrids)
    grid->convertToModelGrid(m_pGFace, getTarget(), m_placer.placedDraft(), trf);
  becomeModelFilling(scale);
}

void GFilling::convertToModelFilling(GView const* view) {
  if (getNumHatchDirs() == 0 || getTarget() != FillPatternTarget::Drafting) return;
  // Read before the loop changes the grids: the scale is how much the offset of the first grid
  // grows, and is applied to the densities of the whole filling.
  double const offset = m_data->m_fillGrids[0]->getOffset();
  for (Owner<FillGrid> const& grid : m_data->m_fillGrids)
    grid->convertToModelGrid(m_pGFace, getTarget(), m_placer.placedDraft(), view);
  becomeModelFilling(m_data->m_fillGrids[0]->getOffset() / offset);
}

// At scale 2 the lines are twice as far apart: 8 of length per area become 4, 8 strokes per area
// become 2.
void GFilling::becomeModelFilling(double scale) {
  setTarget(FillPatternTarget::Model);
  m_data->m_windowSize *= scale;
  m_data->m_lengthPerArea /= scale;
  m_data->m_strokesPerArea /= scale * scale;
  m_data->m_linesPerLength /= scale;
}

// False: too many lines or a failed drawing, and out is untouched. Otherwise out gets one array
// for each grid, even where it stays empty; a filling without a face adds none and still succeeds.
bool convertModelFillingToLines(GFilling const* filling, double tessEps, Trf const& trf, Arr<OwnerArr<GNode>>& out) {
  GFace const* const face = filling->getGFace();
  if (!face) return true;
  GFilling model(*filling);
  int const limit = face->isPlanar() || hasStraightParamLine(*face) ? maxLines : 2 * maxLines;
  if (!model.canBeExploded(nullptr, &trf, nullptr, tessEps, limit)) return false;
  model.convertToModelFilling(trf);
  for (int i = 0; i < model.getNumHatchDirs(); ++i) {
    FillGrid const& grid = model.getGrid(i);
    Arr<double[2]> segments;
    grid.exportTrimSegments(face, model.getTarget(), model.getPatternPlacer().placedDraft(), trf, &segments);
    // Depends on the direction of the grid, so it is found anew for each.
    double const density = FillingGridDrawer::getTessDensity(face, grid.getSegmentDirection().data(), tessEps);
    convertTrimSegmentsToCurves(*face, segments, density, *out.extend());
  }
  return true;
}
