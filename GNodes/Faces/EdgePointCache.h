#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"
#include <cstdint>

class GEdge;
class GEdgeViewSpecificData;

// Weights of a cubic's start value, start tangent, end value and end tangent at step j of m, and their derivatives.
struct HermiteWeights {
  double value[4], derivative[4];
  static HermiteWeights at(int j, int m);
  // coefficients: value and tangent of one point, then those of the next
  static double sum(double const weights[4], double const* coefficients) {
    return weights[0] * coefficients[0] + weights[1] * coefficients[1] + weights[2] * coefficients[2] +
           weights[3] * coefficients[3];
  }
};

// Points between the edge points, moved by the application onto the true edge, which is dear. They are kept for as many
// places as were ever asked for, so that another level of detail computes only what is new.
class EdgePointCache {
public:
  static bool canServe(int m) { return numPlaces % m == 0; }
  explicit EdgePointCache(GEdge const& edge);  // with a face on both sides
  Err refine(GEdge const& edge, GEdgeViewSpecificData& data, int m);

  // Point k of those with m steps a segment, after refine(m)
  void getUV(GEdge const& edge, int side, int m, int k, double uv[2]) const;
  void getXYZ(GEdge const& edge, int m, int k, double xyz[3]) const;
  int getMemorySize() const;

private:
  static constexpr int numPlaces = 24;  // in a segment: every m divides it
  static std::uint32_t placesOf(int m);
  double const* getKeptUV(GEdge const& edge, int side, int m, int k) const;
  int keptSide() const { return m_isPlanar[0] ? 1 : 0; }

  bool m_isPlanar[2];          // at most one: its points follow from those on the other side
  std::uint32_t m_places = 0;  // bit i: the points at i / 24 of each segment are kept
  Arr<double[2]> m_points[2];  // segment by segment
};
