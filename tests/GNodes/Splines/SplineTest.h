/*
 * Supplies spline tests with point arrays, single derivatives and a named set of Hermite and NURBS
 * curves. The curves draw their points from one generator with a fixed seed, so adding or moving a
 * curve changes the points of those made after it. Knots come from makeNurbs, or are written out
 * where a repeated or unclamped knot is wanted.
 */
#pragma once
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "tests/GNodes/Curves/CurveTest.h"
#include <algorithm>
#include <random>

using SplineTest = HostTest;

inline Arr<double[3]> arrayOf(std::vector<XYZ> const& points) {
  Arr<double[3]> array;
  for (XYZ const& point : points) std::copy_n(point.data(), 3, *array.extend());
  return array;
}

// The order must be 1, 2 or 3, since it indexes derivs. The third derivative has a call of its
// own; the lower two come together from evaluate.
inline XYZ derivAt(GCurve const& curve, int order, double t, bool normalized = false) {
  double derivs[3][3] = {};
  if (order == 3) curve.evaluateThirdDerivative(normalized, t, derivs[2]);
  else curve.evaluate(normalized, t, nullptr, derivs[0], derivs[1], nullptr);
  return XYZ(derivs[order - 1]);
}

// Shows what is protected.
struct OpenNurbs : GNurbSpline {
  using GNurbSpline::findMult;
  using GNurbSpline::findSpan;
  using GNurbSpline::GNurbSpline;
  using GNurbSpline::refineKnotVector;
};

// Clamped, with inner knots at 1, 2 ...
inline OpenNurbs makeNurbs(std::vector<XYZ> const& points, int degree, Arr<double> const& weights = {}) {
  Arr<double> knots;
  int const n = int(points.size());
  // With 6 points and degree 2 the knots are 0 0 0 1 2 3 4 4 4, which is 6 + 2 + 1 of them.
  for (int i = 0; i < n + degree + 1; ++i) knots.append(std::clamp(i - degree, 0, n - degree));
  return OpenNurbs(arrayOf(points), weights, knots, degree, false, !weights.empty(), -1);
}

struct NamedCurve {
  char const* name;
  std::unique_ptr<GCurve> curve;
};

// Both kinds of splines, of all sorts. Bounded to their knots
inline std::vector<NamedCurve> makeSplines() {
  std::mt19937 random(7);
  auto const number = [&](double low, double high) { return low + (high - low) * (random() % 65536) / 65536; };
  auto const points = [&](int count) {
    std::vector<XYZ> all;
    // The x of neighbours differs by more than 1, as steps of 3 lose less than 2 to the random
    // part, so points can't coincide.
    for (int i = 0; i < count; ++i) all.push_back({3.0 * i + number(-1, 1), number(-4, 4), number(-2, 2)});
    return all;
  };
  auto const weights = [&](int count) {
    Arr<double> all;
    for (int i = 0; i < count; ++i) all.append(number(0.2, 5));
    return all;
  };
  std::vector<NamedCurve> curves;
  auto const add = [&](char const* name, GCurve* curve) { curves.emplace_back(name, std::unique_ptr<GCurve>(curve)); };
  auto const addNurbs = [&](char const* name, int count, int degree, bool rational) {
    add(name, new OpenNurbs(makeNurbs(points(count), degree, rational ? weights(count) : Arr<double>())));
  };

  add("Hermite", new GHermiteSpline(arrayOf(points(9)), nullptr, nullptr, false, nullptr, -1));
  std::vector<XYZ> ring = points(7);
  // The last point repeats the first, which closes the periodic curve.
  ring.push_back(ring[0]);
  add("periodic Hermite", new GHermiteSpline(arrayOf(ring), nullptr, nullptr, true, nullptr, -1));
  double const up[3] = {0, 2, 5};
  add("single cubic", new GHermiteSpline(arrayOf(points(2)), up, up, false, nullptr, -1));
  // One parameter for each of the five points, unevenly spaced. The first and last are the bounds
  // set below.
  Arr<double> const params{-2, -1.5, 0, 0.25, 3};
  add("Hermite with any tangents", new GHermiteSpline(arrayOf(points(5)), arrayOf(points(5)), params, false));
  curves.back().curve->boundCurve(-2, 3);
  addNurbs("polyline", 6, 1, false);
  addNurbs("parabolas", 6, 2, false);
  addNurbs("conics", 6, 2, true);
  addNurbs("cubic", 12, 3, false);
  addNurbs("rational cubic", 12, 3, true);
  addNurbs("degree 7", 9, 7, true);
  addNurbs("degree 11", 15, 11, true);  // too high for rows
  // 9 + 3 + 1 knots. The inner knot 2 occurs three times, as often as the degree, so the tangent
  // may jump there.
  Arr<double> const knots{0, 0, 0, 0, 1, 2, 2, 2, 3.5, 4, 4, 4, 4};
  add("cubic with a corner", new GNurbSpline(arrayOf(points(9)), {}, knots, 3, false, false, -1));
  // No knot is repeated at the ends, so the cubic has its full set of basis functions just from 1
  // to 3.5.
  Arr<double> const open{-1, 0, 0.5, 1, 2, 3, 3.5, 5, 6, 7};
  add("unclamped cubic", new GNurbSpline(arrayOf(points(6)), {}, open, 3, false, false, -1));
  return curves;
}
