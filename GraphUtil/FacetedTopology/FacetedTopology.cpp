/*
 * Describes the empty base mesh for storage and holds helpers that need no mesh: one compares
 * option sets, the others compute a triangle's unit normal.
 */
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(FacetedTopology) { list.base<AObject>(); }

FacetedTopology::~FacetedTopology() = default;

// A holder with FTO_FloatUVs (16) refuses FTO_DoubleUVs (32), but the reverse passes; a datum that
// the other lacks counts as 0 and fits.
bool FacetedTopology::canHold(int holder, int held) {
  bool const isShortInline = (holder & FTO_Tiny) && !(holder & FTO_Big);
  if (isShortInline && !(held & FTO_Tiny) && (held & FTO_Big)) return false;
  // Within each group the wider form is the larger number.
  for (int const datum :
       {FTO_OffsetPoints | FTO_DoublePoints, +FTO_EdgeVisFlags, FTO_FloatUVs | FTO_DoubleUVs, +FTO_Colors})
    if ((holder & datum) < (held & datum)) return false;
  return true;
}

// The cross product of the two edges from the first point: (0,0,0), (1,0,0), (0,1,0) give (0,0,1),
// towards the side that sees them counter-clockwise. Swapping two points turns it round.
template<class Real> static Err unitNormal(Real const (*const* points)[3], Real* normal) {
  Real const(&p0)[3] = *points[0], (&p1)[3] = *points[1], (&p2)[3] = *points[2];
  Real const u[3] = {p1[0] - p0[0], p1[1] - p0[1], p1[2] - p0[2]};
  Real const v[3] = {p2[0] - p0[0], p2[1] - p0[1], p2[2] - p0[2]};
  normal[0] = u[1] * v[2] - u[2] * v[1];
  normal[1] = u[2] * v[0] - u[0] * v[2];
  normal[2] = u[0] * v[1] - u[1] * v[0];
  return vecUnit(normal, normal, nullptr);
}
Err FacetedTopology::computeFacetNormal(float const (*const* points)[3], float* normal) {
  return unitNormal(points, normal);
}
Err FacetedTopology::computeFacetNormal(double const (*const* points)[3], double* normal) {
  return unitNormal(points, normal);
}
