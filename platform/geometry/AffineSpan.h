#pragma once
#include "platform/geometry/XYZ.h"
template<class T> class ConstVecAccessor;

struct Frame {  // origin and three axes; the world's at first
  double origin_[3] = {0, 0, 0};
  double basis_[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  Frame() = default;
  Frame(XYZ const& origin, XYZ const& x, XYZ const& y, XYZ const& z);
  bool isOrthonormal() const;  // lengths and dot products within 1e-9
  bool isRightHanded() const;  // (x cross y) . z is positive
};

// Keeps the first dim vectors, which must have length 1, and sets the others so that the three are right-handed. dim 0:
// X, Y, Z; dim 1: the second is getOrientedOrthoVecFrom(first); dim 1 and 2: the third is their cross product. 1 and
// nothing changed for dependent or null vectors.
Err completeBasis(int dim, double (*basis)[3]);

// The point, line, plane or space that holds what was added. All it knows is in these two members; callers may fill
// them directly.
struct AffineSpan {
  int dimension = -1;  // -1 empty, else 0 to 3
  Frame frame;         // the first `dimension` axes span it, the others complete it: axis 2 of a plane is its normal
  double const* operator[](int i) const { return frame.basis_[i]; }
  void clear();
  // Takes dim vectors and completes them. A null origin or basis: what is there stays. 5 for dim outside 0 to 3; 1 as
  // completeBasis.
  Err set(int dim, double const* origin, double const (*basis)[3]);
  // The first point is the origin; a later one that lies farther than eps outside raises the dimension by 1. 5 when it
  // isn't finite.
  Err addPointToSpan(double eps, double const* p);
  // Likewise, by the length of v's part outside: scale v first. 5 also for an empty span.
  Err addVectorToBasis(double eps, double const* v);
  double outsideLength(double const* v) const;  // length of v's part outside the span: all of v for a point, 0 in space
};

// The smallest span that holds all points within eps, in whatever order they come. 5 and an empty span without points,
// or with one that isn't finite.
Err findAffineSpanOfPoints(ConstVecAccessor<double[3]> const& points, double eps, AffineSpan* span);
