/*
 * Gathers the tolerances of a tessellation and raises those that take part to at least
 * gfx::zeroTol, with a warning. The constructors delegate to one another, so the chordal tolerance
 * goes through the same check in each, and the longer ones then switch on the vertex and angle
 * tolerances.
 */
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"

namespace {

double enforceMinTessTol(double tol) {
  // The negated comparison also lets NaN through unchanged, since NaN compares false with
  // everything.
  if (!(tol <= gfx::zeroTol)) return tol;
  dbgWarn(5, "GNodes/GCurve", "Don't you think a tessellation tolerance of %e is just a tad small, son?", tol);
  return gfx::zeroTol;
}

}

TessellationTols::TessellationTols(double tessTol) : m_tessTol(enforceMinTessTol(tessTol)) {}

// A vertex tolerance of 0 still takes part here, raised to zeroTol; the constructor with three
// numbers leaves it out.
TessellationTols::TessellationTols(double tessTol, double vertexTol) : TessellationTols(tessTol) {
  m_useVertexTol = true;
  m_vertexTol = enforceMinTessTol(vertexTol);
}

TessellationTols::TessellationTols(double tessTol, double vertexTol, double angleTol) : TessellationTols(tessTol) {
  m_useVertexTol = vertexTol > 0;
  if (m_useVertexTol) m_vertexTol = enforceMinTessTol(vertexTol);
  m_useAngleTol = angleTol > 0;
  if (m_useAngleTol) m_angleTol = enforceMinTessTol(angleTol);
}

TessellationTols::TessellationTols(TessEpsCntrl const& control)
  : TessellationTols(control.getTessTol(), control.getVertexEps()) {}

TessellationTols::TessellationTols(TessEpsCntrl const& control, double angleTol) : TessellationTols(control) {
  m_useAngleTol = true;
  m_angleTol = enforceMinTessTol(angleTol);
}
