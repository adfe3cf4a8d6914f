#pragma once
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/XYZ.h"

struct Trf;

namespace gfx {

// What circles and ellipses have in common: the points centre + cos t u + sin t v.
struct Ring {
  XYZ center, u, v;

  // deriv1 is multiplied by scale, deriv2 by its square. Outputs may be null.
  void evaluate(double t, double scale, double* pnt, double* deriv1, double* deriv2) const;
  void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const;
  // The box of the part from t0 to t1, or of the two points when t1 < t0
  void computeBox(double t0, double t1, double* min, double* max) const;
};

// Moves the centre and the two unit directions of a curve; kind is "arc" or "ellipse", and its class stands in `where`.
// Only a conformal transform leaves the curve one of its kind: 5, and 1 when it flattens everything. Nothing has
// changed then.
Err transformRing(SourcePlace where, char const* kind, Trf const& trf, XYZ* center, XYZ* xDir, XYZ* yDir,
                  double* scale);

}
