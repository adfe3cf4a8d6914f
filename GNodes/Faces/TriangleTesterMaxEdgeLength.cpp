/*
 * Maps the corners of a triangle from (u, v) onto the face and compares the straight distances
 * between them with a limit.
 */
#include "GNodes/Faces/TriangleTesterMaxEdgeLength.h"
#include "GNodes/Faces/GFace.h"
#include "platform/diagnostics/Diagnostics.h"

static constexpr char s_source[] = "GNodes/GFace";

TriangleTesterMaxEdgeLength::TriangleTesterMaxEdgeLength(GFace const* face, double maxEdgeLength)
  : m_pDomainMap(face), m_maxEdgeLength(maxEdgeLength) {
  if (!isValid()) dbgWarn(8, s_source, "Invalid input for TriangleTesterMaxEdgeLength constructor.");
}

// A limit of 1e-9 or less counts as invalid, just as a missing face does.
bool TriangleTesterMaxEdgeLength::isValid() const { return m_pDomainMap && m_maxEdgeLength > 1e-9; }

Owner<FaceFacetingTriangleTester> TriangleTesterMaxEdgeLength::copy() const {
  if (isValid()) return Owner<FaceFacetingTriangleTester>(new TriangleTesterMaxEdgeLength(*this));
  dbgWarn(8, s_source, "Invalid TriangleTesterMaxEdgeLength: m_pDomainMap or m_pTester is null.");
  return nullptr;
}

bool TriangleTesterMaxEdgeLength::triangleIsAcceptable(UV* const corners) const {
  if (!isValid()) {
    dbgWarn(8, s_source, "Invalid TriangleTesterMaxEdgeLength: m_pDomainMap is null.");
    return true;
  }
  XYZ points[3];
  for (int i = 0; i < 3; ++i) m_pDomainMap->evaluate(corners[i].data(), points[i].data(), nullptr, nullptr);
  // The remainder closes the triangle: the edges are 0-1, 1-2 and 2-0. An edge exactly as long as
  // the limit passes.
  for (int i = 0; i < 3; ++i)
    if ((points[(i + 1) % 3] - points[i]).length() > m_maxEdgeLength) return false;
  return true;
}
