#pragma once
#include "GNodes/Faces/FaceFacetingTriangleTester.h"

class GFace;

// Refuses triangles with an edge longer than that, in feet.
class TriangleTesterMaxEdgeLength : public FaceFacetingTriangleTester {
public:
  TriangleTesterMaxEdgeLength() = default;                               // not valid: accepts everything
  TriangleTesterMaxEdgeLength(GFace const* face, double maxEdgeLength);  // the face is borrowed
  bool isValid() const;
  Owner<FaceFacetingTriangleTester> copy() const override;
  bool triangleIsAcceptable(UV* const corners) const override;
private:
  GFace const* m_pDomainMap = nullptr;
  double m_maxEdgeLength = 1e30;
};
