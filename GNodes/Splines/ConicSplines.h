#pragma once
#include "platform/foundation/Err.h"
#include "platform/foundation/Owner.h"
#include <cstdint>

class GNurbSpline;
struct XYZ;

// Conic sections and quadratic curves as NURBS of degree 2, exactly. A null result stands for failure.

enum CONIC_TYPE : std::int32_t {
  CONIC_UNDEFINED = 0,  // to be found out
  CONIC_ELLIPSE = 1,
  CONIC_HYPERBOLA = 2,
  CONIC_PARABOLA = 3,
};

// The conic A x^2 + B x y + C y^2 + D x + E y + F = 0 from one of its points to another: counter-clockwise for an
// ellipse, all of it when they are the same. The height is that of the start. Bounded to [0, 1].
Owner<GNurbSpline> convertConicToNurbSpline(double const* coefficients, double const* startPnt, double const* endPnt,
                                            CONIC_TYPE type);

// The curve pnt(t) / weight(t) from start to end, with its own parameter: each has a constant, a linear and a quadratic
// coefficient. Null weights stand for 1.
Err constructRationalQuadraticSplineCurve(double (*pntCoefficients)[3], double* weightCoefficients, double start,
                                          double end, Owner<GNurbSpline>* result);

namespace gfx {

// The arc center + cos t xAxis + sin t yAxis, from one angle to the next time that the other one comes.
// Bounded to [0, 1].
Owner<GNurbSpline> makeEllipticSpline(XYZ const& center, XYZ const& xAxis, XYZ const& yAxis, double startAngle,
                                      double endAngle);

}
