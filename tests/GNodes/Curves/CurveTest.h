/*
 * Supplies the curve tests with a fixture, with shortcuts for a point on a curve and for an arc in
 * a plane parallel to xy, and with a curve that offers little but its formula. Through that curve
 * the base class's own methods can be tested, as they have to work from evaluate and the natural
 * bounds.
 */
#pragma once
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GLine.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Vec.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"

using CurveTest = HostTest;

inline XYZ pointAt(GCurve const& curve, double t, bool normalized = false) {
  XYZ pnt;
  curve.evaluate(normalized, t, pnt.data(), nullptr, nullptr, nullptr);
  return pnt;
}

inline GArc makeArc(double radius, double start, double end, XYZ const& center = {}) {
  double const axes[2][3] = {{1, 0, 0}, {0, 1, 0}}, range[2] = {start, end};
  return GArc(center.data(), radius, axes, range, -1);
}

// (t, t^2, t^3) for t from 0 to 2: a spatial curve that answers nothing by itself, so everything comes from the base
// class.
class TwistedCubic : public GCurve {
public:
  explicit TwistedCubic(CurveType type = CurveType_NurbsCurve) : m_type(type) {}
  void evaluate(bool normalized, double t, double* pnt, double* d1, double* d2, double* unitTan) const override {
    // Turns t into the raw parameter in place and gives the factor for the derivatives, so it has
    // to come first. With bounds 0 and 2, the normalised 0.5 becomes t = 1 with k = 2, and d1 is
    // (2, 4, 6).
    double const k = makeRaw(normalized, &t);
    auto const set = [](double* out, double x, double y, double z) {
      if (out) {
        out[0] = x;
        out[1] = y;
        out[2] = z;
      }
    };
    set(pnt, t, t * t, t * t * t);
    set(d1, k, k * 2 * t, k * 3 * t * t);
    set(d2, 0, k * k * 2, k * k * 6 * t);
    set(unitTan, 1, 2 * t, 3 * t * t);
    // Its x of 1 keeps the vector from being zero, so it can be normalised; the factor k would not
    // alter the direction.
    if (unitTan) vecUnit(unitTan, unitTan);
  }
  void move(double const*) override {}
  double approxLength(bool* exact, double const* range) const override { return lengthSlowlyComputed(range, 1e-3); }
  bool isParamCyclic(double*) const override { return false; }
  void flip(TrfParam*) override {}
  Err transform(Trf const&, TrfParam*) override { return ErrNotAvailable; }
  // Holds for t up to 2: the first derivative is then (1, 4, 12), about 12.7 long, the second (0,
  // 2, 12), the third has length 6, and the fourth vanishes.
  double getDerivBound(int order) const override { return order == 2 ? std::hypot(2, 12) : order == 4 ? 0 : 13; }
  CurveType curveType() const override { return m_type; }
  Err findSingularitiesAndSelfIntersections(bool*, bool*, Arr<double>*) const override { return ErrNone; }
  Err findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                   double const* range, bool a, bool b) const override {
    return GCurve::findEquidimensionalPartition(eps, segments, range, a, b);
  }
protected:
  bool getNaturalBounds(double ends[2]) const override {
    ends[0] = 0;
    ends[1] = 2;
    return true;
  }
  TwistedCubic* copyVirtual() const override { return new TwistedCubic(*this); }
  CurveType m_type;
};
