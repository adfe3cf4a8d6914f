/*
 * Keeps a chain of points, measures its box, and evaluates it as straight lines that each take an
 * equal share of the parameter. The box is not a member: getOutline and storing both measure it
 * from the present points, so it can't go stale.
 */
#include "GNodes/Curves/GPolyLine.h"
#include "platform/geometry/Finite.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

static Outline measure(Arr<double[3]> const& points) {
  Outline box;
  for (double const(&p)[3] : points) box.addPoint(p);
  return box;
}

// Files hold the box too
struct BoxOfPoints {
  static void store(Arr<double[3]> const& points, gfx::StoredValue* out, gfx::Storing& storing, gfx::Mark marks) {
    gfx::StoredAs<Outline>::store(measure(points), out, storing, marks);
  }
};

DEFINE_STORED_CLASS(GPolyLine) {
  list.base<GNode>();
  list.version(3);
  list.member("m_coord", &GPolyLine::m_coord);
  list.derived<BoxOfPoints>("m_bbox", &GPolyLine::m_coord);
  list.member("m_bFilled", &GPolyLine::m_bFilled);
}

Owner<GPolyLine> GPolyLine::copy() const {
  Owner<GPolyLine> copy(new GPolyLine);
  copy->assignGInfo(*this);
  // The colour is copied here although it is not among the stored members.
  copy->m_coord = m_coord;
  copy->m_bFilled = m_bFilled;
  copy->m_color = m_color;
  return copy;
}

void GPolyLine::setCoord(int count, double const (*points)[3]) {
  // A refused call leaves the former points in place. Points that are not finite only cause a
  // warning and are still taken.
  if (count < 2) {
    dbgWarn(8, "GNodes/GPolyLine", "GPolyLine must have at least 2 points.");
    return;
  }
  if (!std::all_of(points, points + count, gfx::isFinite))
    dbgWarn(8, "GNodes/GPolyLine", "A polyline has points that are nowhere.");
  Arr<double[3]> coord;  // the points may be this polyline's own
  coord.resize(count);
  // The size is widened before the multiplication, so three times a large count doesn't overflow
  // an int.
  std::copy_n(points[0], 3 * std::size_t(count), coord[0]);
  m_coord.swap(coord);
}

void GPolyLine::setCoord(Arr<double[3]> const& points) { setCoord(points.size(), points.data()); }

void GPolyLine::setCoord(Arr<XYZ> const& points) { setCoord(points.size(), gfx::toArrays(points.data())); }

void GPolyLine::getPntXyz(int i, double out[3]) const {
  if (i >= 0 && i < numPnts()) std::copy_n(m_coord[i], 3, out);
  else vecZero(out);
}

bool GPolyLine::getOutline(double box[2][3]) const {
  if (m_coord.empty()) return false;
  Outline const measured = measure(m_coord);
  std::copy_n(measured[0].data(), 3, box[0]);
  std::copy_n(measured[1].data(), 3, box[1]);
  return true;
}

void GPolyLine::evaluate(double u, double* pnt, double* deriv1, double* deriv2) const {
  if (deriv2) vecZero(deriv2);
  int const numLines = numPnts() - 1;
  if (numLines < 1) {
    dbgWarn(8, "GNodes/GPolyLine", "Can't evaluate GPolyLine with less than 2 points.");
    if (pnt) vecZero(pnt);
    if (deriv1) vecZero(deriv1);
    return;
  }
  double const place = std::clamp(u, 0.0, 1.0) * numLines;
  int const i = std::clamp(gfx::truncToInt(place), 0, numLines - 1);
  double const share = place - i;
  double const *start = m_coord[i], *end = m_coord[i + 1];
  // exact at both ends
  for (int axis = 0; pnt && axis < 3; ++axis) pnt[axis] = (1 - share) * start[axis] + share * end[axis];
  // Not multiplied by the number of lines, so this is the change per line and not per unit of u.
  if (deriv1) vecSub(end, start, deriv1);
}

void GPolyLine::transform(Trf const& trf) {
  for (double(&p)[3] : m_coord) trf.transformPoint(p, p);
}
