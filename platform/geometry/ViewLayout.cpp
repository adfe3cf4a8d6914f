#include "platform/geometry/ViewLayout.h"
#include "platform/geometry/Trf4.h"
#include "platform/geometry/TrfUV.h"
#include <algorithm>
#include <limits>

// Both maps. direction is 1 from the whole drawing to the broken one, where the regions show their parts, and -1 back
// from where they lie.
static void moveWithRegion(ViewLayout const& layout, Trf4 const& globalToProj, BoundedSpace const& space, int direction,
                           double const* in, double* out) {
  std::copy_n(in, 3, out);
  if (layout.numRegions() <= 1) return;

  XYZ origin, u, v;  // the feet of the regions, as they appear in the projection
  globalToProj.transformPointAndAttachedVector(space.getOrig().data(), space.getBasis(0).data(), origin.data(),
                                               u.data());
  globalToProj.transformPointAndAttachedVector(space.getOrig().data(), space.getBasis(1).data(), origin.data(),
                                               v.data());
  TrfUV toFeet;
  UV const originUV(origin.x, origin.y);
  toFeet.setVectors({u.x, u.y}, {v.x, v.y}, &originUV);
  if (toFeet.invert() != ErrNone) return;  // the drawing is seen from its edge
  UV p;
  toFeet.transformPoint(in, p.data());

  UV shift;
  double smallest = std::numeric_limits<double>::infinity();
  for (ViewLayout::Region const& region : layout.regions) {
    Outline2d const& part = region.part;
    UV const q = direction > 0 ? p : p - region.shift;
    double const du = std::max({part.xMin - q.u, 0.0, q.u - part.xMax}),
                 dv = std::max({part.yMin - q.v, 0.0, q.v - part.yMax});
    double const distance = du * du + dv * dv;
    if (distance < smallest) {
      smallest = distance;
      shift = region.shift;
    }
  }
  out[0] += direction * (shift.u * u.x + shift.v * v.x);
  out[1] += direction * (shift.u * u.y + shift.v * v.y);
}

void ViewLayout::wholeToBroken(Trf4 const& globalToProj, BoundedSpace const& space, double const* in,
                               double* out) const {
  moveWithRegion(*this, globalToProj, space, 1, in, out);
}

void ViewLayout::brokenToWhole(Trf4 const& globalToProj, BoundedSpace const& space, double const* in,
                               double* out) const {
  moveWithRegion(*this, globalToProj, space, -1, in, out);
}
