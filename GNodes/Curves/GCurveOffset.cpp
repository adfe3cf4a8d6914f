/*
 * Approximates the offset of a bound curve by a Hermite spline. The curve is sampled at even steps
 * of its raw parameter; the tangents and curvatures found there serve to reduce the parameters
 * from which the fit begins. Failures give null and an error code.
 */
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/SplineApproximatorHelper.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

// Most curves have no offset of their own kind. A spline comes as close as the vertex tolerance needs.
GCurve* GCurve::offsetVirtual(double dist, double const* normal, Err* err) const {
  auto const fail = [err](Err code) {
    if (err) *err = code;
    return nullptr;
  };
  if (!isBound()) {
    dbgWarn(8, "GNodes/GCurve", "Offset generic unbound curve not implemented");
    return fail(ErrInvalidInput);
  }
  XYZ side(0, 0, 1);  // only its direction counts
  // A given normal is brought to unit length in side; one that has no direction is refused.
  if (!std::isfinite(dist) || (normal && vecUnit(normal, side.data()))) return fail(ErrInvalidInput);
  int count = 5;
  if (getNumTessPnts(TessellationTols(TessEpsCntrl()), &count, nullptr, false)) count = 20;
  count = std::min(count, 4096);  // the spline gets more nodes where it needs them

  Arr<double> params, curvatures;
  Arr<double[3]> tangents;
  params.resize(count);
  curvatures.resize(count);
  tangents.resize(count);
  for (int i = 0; i < count; ++i) {
    params[i] = std::lerp(m_endParams[0], m_endParams[1], i / (count - 1.0));
    double deriv1[3], deriv2[3];
    evaluate(false, params[i], nullptr, deriv1, deriv2, tangents[i]);
    // Fails where the speed is zero, since an offset needs a tangent to be perpendicular to.
    if (curvature(deriv1, deriv2, nullptr, &curvatures[i], nullptr)) return fail(ErrFailed);
  }

  OffsetCurveApproximator approximator(dist, side.data(), this);
  approximator.setInitParams(std::move(params));
  // Tangents and curvatures go by the index of the initial parameters, which must therefore be set
  // before.
  approximator.reduceInitParamSet(tangents, curvatures);
  Owner<GHermiteSpline> spline(new GHermiteSpline(getTag()));
  if (spline->approximateFcn(approximator, nullptr) || approximator.hasSingularPoints()) return fail(ErrFailed);
  if (err) *err = ErrNone;
  // Ownership passes to the Owner that offset() builds; on the failures above the local Owner
  // frees the spline.
  return spline.release();
}
