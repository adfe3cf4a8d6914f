#pragma once
#include "platform/geometry/AffineSpan.h"

// A piece of a curve that is a point, straight, flat or spatial all along.
struct EquidimensionalCurveSegment {
  double startParam = 0, endParam = 0;  // raw
  AffineSpan span;
  int dimension() const { return span.dimension; }
};
