#pragma once
#include "platform/foundation/Owner.h"
#include "platform/geometry/XYZ.h"

// May refuse triangles while a face is faceted.
class FaceFacetingTriangleTester {
public:
  virtual ~FaceFacetingTriangleTester() = default;
  virtual Owner<FaceFacetingTriangleTester> copy() const = 0;      // empty when it can't be copied
  virtual bool triangleIsAcceptable(UV* const corners) const = 0;  // three points
  // Whoever facets without asking says so.
  void willBeIgnored() const { m_ignored = true; }
  bool wasIgnored() const { return m_ignored; }
private:
  mutable bool m_ignored = false;
};
