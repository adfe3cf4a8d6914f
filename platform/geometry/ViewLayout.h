#pragma once
#include "platform/geometry/Outline2d.h"
#include <vector>
struct Trf4;

// View volume (crop box): an origin, three unit axes, and on each axis two bounds, each of which may be off
class BoundedSpace {
public:
  XYZ const& getOrig() const { return m_orig; }
  void setOrig(XYZ const& p) { m_orig = p; }
  XYZ const& getBasis(int axis) const { return m_basis[axis]; }
  void setBasis(int axis, XYZ const& unitVec) { m_basis[axis] = unitVec; }
  // side 0 is the UPPER bound, 1 the lower; 0 at first
  double getBoundOffset(int axis, int side) const { return m_offset[axis][side]; }
  void setBoundOffset(int axis, int side, double offset) { m_offset[axis][side] = offset; }
  bool getBoundActive(int axis, int side) const { return m_active[axis][side]; }  // false at first
  void setBoundActive(int axis, int side, bool on) { m_active[axis][side] = on; }
private:
  XYZ m_orig, m_basis[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  double m_offset[3][2] = {};
  bool m_active[3][2] = {};
};

class ViewLayout {  // a parallel view whose drawing is cut into regions that are moved together or apart
public:
  struct Region {
    Outline2d part;  // what the region shows: feet along axes 0 and 1 of the view's BoundedSpace, from its origin
    UV shift;        // how far it is moved, in the same feet
  };
  std::vector<Region> regions;
  // The view is broken when this is above 1; below that, both maps are the identity
  int numRegions() const { return int(regions.size()); }

  // Projection coordinates of the whole drawing to those of the broken one, and back. A point outside every region
  // moves with the nearest one, the first of equals. z stays. in may be out.
  void wholeToBroken(Trf4 const& globalToProj, BoundedSpace const& space, double const* in, double* out) const;
  void brokenToWhole(Trf4 const& globalToProj, BoundedSpace const& space, double const* in, double* out) const;
};
