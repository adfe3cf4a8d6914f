/*
 * Holds a family of parallel, evenly spaced lines in (u, v) and moves such a family from a pattern
 * onto a face. A line runs at m_angle, and the next one starts m_deltas[0] further along it and
 * m_deltas[1] across. m_segs alternates dash and gap lengths; when it is empty, the lines are
 * solid. Placing scales, mirrors and turns the pattern's grid in the frame of the face, then
 * converts it to (u, v). The later queries number the lines and estimate density from those
 * results, and several divide by the offset, which must not be zero.
 */
#include "GraphUtil/FillPatterns/FillGrid.h"
#include "GNodes/Faces/GFace.h"
#include "GraphUtil/FillPatterns/FillPatternPlacer.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/objects/MemberList.h"
#include <cmath>
#include <numeric>

DEFINE_STORED_CLASS(FillGrid) {
  list.version(1);
  list.member("m_angle", &FillGrid::m_angle);
  list.member("m_origin", &FillGrid::m_origin);
  list.member("m_deltas", &FillGrid::m_deltas);
  list.member("m_segs", &FillGrid::m_segs);
}

namespace {

// Curved faces stretch their (u, v). Angles and lengths of a pattern are therefore measured in a frame of feet on the
// face, and taken from it to the (u, v), or back.
enum Way { ToFrame, ToUV };

// Null and planar faces need no conversion, and a face whose derivatives cannot be had gets its
// vector back unchanged.
UV convertVector(GFace const* face, Way way, UV const& vector) {
  if (!face || face->isPlanar()) return vector;
  XYZ derivatives[2];
  auto const d1 = gfx::toArrays(derivatives);
  // Only u is rescaled, so the frame is measured in units of v. With derivatives of lengths 5 and
  // 1, the frame vector (10, 3) becomes (2, 3).
  if (face->getSurfaceType() == Surf_Cylinder) {
    double const start[2] = {0, 0};
    face->evaluate(start, nullptr, d1, nullptr);
    double const along = derivatives[1].length();
    double const ratio = along > gfx::zeroTol ? derivatives[0].length() / along : 1;
    if (!(ratio > gfx::zeroTol)) return vector;
    return {way == ToUV ? vector.u / ratio : vector.u * ratio, vector.v};
  }

  if (face->evaluateAtReferencePoint(nullptr, d1, nullptr) != ErrNone) return vector;
  UV out;
  // The frame is perpendicular even where the derivatives are not, so the vector is built in space
  // from one pair and resolved along the other. With derivatives (2, 0) and (1, 1), the frame
  // vector (0, 1) becomes (-0.5, 1).
  if (preserveAnglesInPatternPlacement(face)) {
    XYZ frame[2], across;
    derivatives[0].unit(&frame[0]);
    vecDecompose(derivatives[1].data(), frame[0].data(), nullptr, across.data());
    across.unit(&frame[1]);
    auto const &from = way == ToUV ? frame : derivatives, &to = way == ToUV ? derivatives : frame;
    XYZ const inSpace = vector.u * from[0] + vector.v * from[1];
    findVecComponents2(inSpace.data(), to[0].data(), to[1].data(), &out.u, &out.v);
  } else
    for (int i = 0; i < 2; ++i) {
      // The tolerance keeps the division finite where a derivative vanishes. Both ways use the
      // same sum, so they still undo each other.
      double const scale = derivatives[i].length() + gfx::zeroTol;
      out[i] = way == ToUV ? vector[i] / scale : vector[i] * scale;
    }
  return out;
}

struct Direction {
  double angle;
  double length;  // that a vector of length 1 gets
};
Direction convertAngle(GFace const* face, Way way, double angle) {
  if (!face || face->isPlanar()) return {angle, 1};
  UV const vector = convertVector(face, way, {std::cos(angle), std::sin(angle)});
  return {std::atan2(vector.v, vector.u), std::hypot(vector.u, vector.v)};
}

// Zero for solid lines, which callers must check before dividing.
double period(Arr<double> const& segments) { return std::accumulate(segments.begin(), segments.end(), 0.0); }

}

OwnerArr<FillGrid> gfx::copyGrids(OwnerArr<FillGrid> const& grids) {
  OwnerArr<FillGrid> copies;
  copies.reserve(grids.size());
  for (Owner<FillGrid> const& grid : grids) copies.append(grid->copy());
  return copies;
}

FillGrid::FillGrid(FillGrid const& other, double const* move) : FillGrid(other) {
  for (int i = 0; i < 2; ++i) m_origin[i] += move[i];
}

FillGrid::FillGrid(double angle, double offset) : m_angle(angle), m_deltas{0, offset} {}

// The lengths are swapped in, not copied, so the caller's array does not keep them.
FillGrid::FillGrid(double angle, double const* origin, double const* deltas, Arr<double>& segments)
  : m_angle(angle), m_origin{origin[0], origin[1]}, m_deltas{deltas[0], deltas[1]} {
  m_segs.swap(segments);
}

FillGrid::FillGrid(GFace const* face, FillPatternPlacer const& placer, FillGrid const& patternGrid) {
  place(face, placer, patternGrid);
}

void FillGrid::place(GFace const* face, FillPatternPlacer const& placer, FillGrid const& patternGrid) {
  // Mirroring flips the pattern's second axis: the angle, the offset and the second origin
  // coordinate change sign, but the shift does not. A mirrored 30 degree grid turned by 90 ends up
  // at 60.
  double const scale = placer.getScale(), side = placer.isMirrored() ? -1 : 1;
  double offset = side * scale * patternGrid.getOffset(), shift = scale * patternGrid.getShift();
  UV const start{scale * patternGrid.m_origin[0], side * scale * patternGrid.m_origin[1]};

  double const turn = convertAngle(face, ToFrame, std::atan2(placer.getDir()[1], placer.getDir()[0])).angle;
  double const c = std::cos(turn), s = std::sin(turn);
  UV const origin = convertVector(face, ToUV, {c * start.u - s * start.v, s * start.u + c * start.v});
  double const angle = side * patternGrid.m_angle + turn;

  // What is perpendicular in the frame may lean in (u, v): then the next line's dashes move, too.
  Direction const along = convertAngle(face, ToUV, angle), across = convertAngle(face, ToUV, angle + gfx::quarterTurn);
  if (face && !face->isPlanar()) {
    // The converted step across is split into parts along and across the new line. If it leans by
    // 0.46 radians with length 1.118, an offset of 1 stays 1 and the shift loses 0.5. Sine and
    // cosine absorb any full turn between the two angles.
    double const lean = across.angle - along.angle - gfx::quarterTurn;
    shift = along.length * shift - std::sin(lean) * across.length * offset;
    offset = std::cos(lean) * across.length * offset;
  }

  m_angle = along.angle;
  for (int i = 0; i < 2; ++i) m_origin[i] = placer.getOrigin()[i] + origin[i];
  m_deltas[0] = shift;
  m_deltas[1] = offset;
  m_segs = patternGrid.m_segs;
  for (double& length : m_segs) length *= scale * along.length;
}

void FillGrid::setOriginAsUV(UV const& origin) {
  m_origin[0] = origin.u;
  m_origin[1] = origin.v;
}

UV FillGrid::getSegmentDirection() const { return {std::cos(m_angle), std::sin(m_angle)}; }
// The step from one line to the next without the shift. At angle 0 and offset 2 it is (0, -2), so
// line numbers grow downwards.
UV FillGrid::getHatchingDirection() const {
  return {std::sin(m_angle) * getOffset(), -std::cos(m_angle) * getOffset()};
}
void FillGrid::getPatternDirs(double* hatch, double* segDir) const {
  if (hatch) std::copy_n(getHatchingDirection().data(), 2, hatch);
  if (segDir) std::copy_n(getSegmentDirection().data(), 2, segDir);
}

int FillGrid::getPointLineZone(double const* point, double* nearest) const {
  UV const hatch = getHatchingDirection(), fromOrigin = UV{point[0], point[1]} - getOriginAsUV();
  double const place = vecDot2d(fromOrigin.data(), hatch.data()) / vecDot2d(hatch.data(), hatch.data());
  double const line = std::floor(place + 0.5);
  if (nearest)
    for (int i = 0; i < 2; ++i) nearest[i] = point[i] - (place - line) * hatch[i];
  return gfx::truncToInt(line);
}

// The direction is as long as the offset, not a unit vector, and is reversed when the offset is
// negative.
void FillGrid::getUVLineFromDirAndLineNum(int lineNumber, double* point, double* dir) const {
  UV const start = getOriginAsUV() + lineNumber * getHatchingDirection(), along = getOffset() * getSegmentDirection();
  std::copy_n(start.data(), 2, point);
  std::copy_n(along.data(), 2, dir);
}

double FillGrid::calculateLinesPerLength() const { return m_segs.empty() ? 1 / std::abs(getOffset()) : 0; }

// Dashes 3 with gaps 1 and an offset of 2 give 0.75 / 2 = 0.375.
double FillGrid::calculateLengthPerArea() const {
  double const all = period(m_segs);
  double drawn = 0;
  for (int i = 0; i < m_segs.size(); i += 2) drawn += m_segs[i];
  return (all > gfx::zeroTol ? drawn / all : 1) / std::abs(getOffset());
}

// Halved because a stroke takes two entries, its dash and its gap.
double FillGrid::calculateStrokesPerArea() const {
  double const all = period(m_segs);
  return all > gfx::zeroTol ? m_segs.size() / all / std::abs(getOffset()) * 0.5 : 0;
}

bool FillGrid::isTooDense(double minSpacing) const { return minSpacing > std::abs(getOffset()) + std::abs(getShift()); }

// A dash grows at the expense of its own gap, so the period and the later dashes stay put. With
// minDash 1, a dot with gap 3 becomes 1 and 2; with gap 0.5 it fills the gap.
bool FillGrid::expandDots(double minDash) {
  int const count = m_segs.size();
  // A dot at the beginning may continue the last dash, which has no gap.
  bool const joinsLast =
      count >= 4 && std::abs(m_segs[0]) <= gfx::zeroTol && std::abs(m_segs[count - 1]) <= gfx::zeroTol;
  bool isChanged = false;
  // In {0, 2, 5, 0} the dash of 5 runs into the next period's dot, so that first pair is left
  // alone.
  for (int i = joinsLast ? 2 : 0; i + 1 < count; i += 2) {
    double &dash = m_segs[i], &gap = m_segs[i + 1];
    if (!(dash < minDash)) continue;
    double const longer = std::min(minDash, gap);
    gap += dash - longer;
    dash = longer;
    isChanged = true;
  }
  return isChanged;
}

bool FillGrid::isEqual(FillGrid const& other) const {
  return almostEqual(m_angle, other.m_angle) && vecAlmostEqual2d(m_origin, other.m_origin) &&
         vecAlmostEqual2d(m_deltas, other.m_deltas) &&
         std::equal(m_segs.begin(), m_segs.end(), other.m_segs.begin(), other.m_segs.end(),
                    [](double a, double b) { return almostEqual(a, b); });
}
