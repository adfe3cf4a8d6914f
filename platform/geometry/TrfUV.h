#pragma once
#include "platform/geometry/XYZ.h"

// Affine map of the plane: (x, y) -> origin + x * uAxis + y * vAxis. A new one is the identity.
class TrfUV {
public:
  void setVectors(UV const& uAxis, UV const& vAxis, UV const* origin);  // null origin: (0, 0)
  Err invert();                                                         // 1 and unchanged when the axes are dependent
  static TrfUV concatTrfUV(TrfUV const& a, TrfUV const& b);             // b is applied first
  void transformPoint(double const* in, double* out) const;             // can't fail; in may be out
private:
  UV m_uAxis{1, 0}, m_vAxis{0, 1}, m_origin;
};
