/*
 * Sets, inverts, chains and applies a plane map stored as two axes and an origin. Inversion and
 * chaining both use transformPoint to get the new origin, so the formula of the map stands in one
 * place.
 */
#include "platform/geometry/TrfUV.h"
#include <cmath>

void TrfUV::setVectors(UV const& uAxis, UV const& vAxis, UV const* origin) {
  m_uAxis = uAxis;
  m_vAxis = vAxis;
  m_origin = origin ? *origin : UV();
}

Err TrfUV::invert() {
  double const area = m_uAxis.u * m_vAxis.v - m_uAxis.v * m_vAxis.u;
  double const square = std::hypot(m_uAxis.u, m_uAxis.v) * std::hypot(m_vAxis.u, m_vAxis.v);
  // Relative to the axis lengths, so short axes pass if they are well spread; negated so that NaN
  // fails.
  if (!(std::abs(area) > 1e-12 * square) || !std::isfinite(area)) return ErrFailed;

  TrfUV inverse;
  inverse.m_uAxis = {m_vAxis.v / area, -m_uAxis.v / area};
  inverse.m_vAxis = {-m_vAxis.u / area, m_uAxis.u / area};
  // inverse.m_origin is still (0, 0), so this applies the new axes alone; negated below, it takes
  // the old origin to (0, 0).
  inverse.transformPoint(m_origin.data(), inverse.m_origin.data());
  inverse.m_origin = -1 * inverse.m_origin;
  *this = inverse;
  return ErrNone;
}

TrfUV TrfUV::concatTrfUV(TrfUV const& a, TrfUV const& b) {
  TrfUV both;
  both.m_uAxis = b.m_uAxis.u * a.m_uAxis + b.m_uAxis.v * a.m_vAxis;
  both.m_vAxis = b.m_vAxis.u * a.m_uAxis + b.m_vAxis.v * a.m_vAxis;
  a.transformPoint(b.m_origin.data(), both.m_origin.data());
  return both;
}

void TrfUV::transformPoint(double const* in, double* out) const {
  UV const p = m_origin + in[0] * m_uAxis + in[1] * m_vAxis;
  out[0] = p.u;
  out[1] = p.v;
}
