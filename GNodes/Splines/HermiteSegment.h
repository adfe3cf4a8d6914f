#pragma once
#include "platform/foundation/Err.h"
#include "platform/geometry/XYZ.h"
#include "platform/numerics/HermitePiece.h"
template<class T> class Arr;
struct SplineNode;

// The cubic between two nodes of a Hermite spline.

namespace gfx {

// As a polynomial of u from 0 to 1.
struct HermiteSegment {
  // The tangents are derivatives by the spline's parameter, which grows by paramRange.
  HermiteSegment(double paramRange, double const* start, double const* end, double const* startTangent,
                 double const* endTangent);
  HermitePiece coords[3];
  XYZ c[4];  // c[0] + c[1] u + c[2] u^2 + c[3] u^3
  XYZ getDeriv1(double u) const { return c[1] + u * (2 * c[2] + (3 * u) * c[3]); }
  XYZ getDeriv2(double u) const { return 2 * c[2] + (6 * u) * c[3]; }
  XYZ getDeriv3() const { return 6 * c[3]; }
};

}

// The largest derivative of this order between the two nodes, by the spline's parameter.
double getDerivSegmentBound(SplineNode const& startNode, SplineNode const& endNode, int order);

// Singular: where it stands still, turns back, or bends more sharply than the vertex tolerance; params gets these
// parameters, after those that it has when append is set. 6: something was found
Err findSegmentSingularitiesAndSelfIntersections(double startParam, double endParam, double const* startPnt,
                                                 double const* endPnt, double const* startTangent,
                                                 double const* endTangent, bool* pSingular, bool* pSelfIntersect,
                                                 Arr<double>* params, bool append);
