#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"

// A point or a direction with any number of coordinates. Misuse is reported and answered with 5 or 0. Results may be
// one of the operands.
class GenVec {
public:
  GenVec() = default;  // without coordinates, which counts as misuse everywhere
  explicit GenVec(Arr<double> const& coords);
  Arr<double> const& getCoords() const { return m_coords; }
  int getDimension() const { return m_coords.size(); }
  Err setDimension(int n);
  double operator[](int i) const;
  double& operator[](int i);
  double norm() const;              // 0 below 3e-5
  Err normalize(double* pOldNorm);  // 1 and unchanged when the norm is 0. pOldNorm may be null
  bool isAlmostEqual(GenVec const& v) const;
  static Err innerProd(GenVec const& a, GenVec const& b, double* result);
  static Err linCom(double s, GenVec const& u, double t, GenVec const& v, GenVec* result);  // s * u + t * v
  static Err scale(double s, GenVec const& v, GenVec* result);
private:
  Arr<double> m_coords;
};
