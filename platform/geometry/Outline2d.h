#pragma once
#include "platform/geometry/XYZ.h"

struct Outline2d {  // page rectangle. Empty at first; {x0, y0, x1, y1} is taken as given
  double xMin = 1e30, yMin = 1e30, xMax = -1e30, yMax = -1e30;
  bool isNonEmpty() const { return xMin <= xMax && yMin <= yMax; }
  void addPoint(double const* xy);
  void addMargin(double margin);  // an empty one stays empty
  double width() const { return isNonEmpty() ? xMax - xMin : 0; }
  double height() const { return isNonEmpty() ? yMax - yMin : 0; }
  bool setToIntersection(Outline2d const& a, Outline2d const& b, double tol = 1e-9);  // this and the next as in Outline
  bool containsOtherOutline(Outline2d const& o, double tol) const;
  bool overlaps(Outline2d const& o) const {
    return xMin <= o.xMax && yMin <= o.yMax && o.xMin <= xMax && o.yMin <= yMax;
  }
  bool containsPoint(double const* xy) const {
    return xMin <= xy[0] && xy[0] <= xMax && yMin <= xy[1] && xy[1] <= yMax;
  }
};

// Rectangle of the (u, v) of a face or loop. Unset at first. An operation that needs a set one answers 1 and writes
// nothing.
class Envelope {
public:
  bool isSet() const;
  void unset();
  void set(double const* lower, double const* upper);
  double const* lower() const { return m_lower; }  // two doubles
  double const* upper() const { return m_upper; }
  void updateEnvelopeForPnt(double const* uv);       // the first point sets it
  bool updateEnvelopeForEnv(Envelope const& other);  // union; true when this one grew. An unset other changes nothing
  Err getCenter(double* uv) const;
  Err getDimensions(double* du, double* dv) const;
  Err getCorner(int i, double* uv) const;  // round the rectangle: (lo, lo) (hi, lo) (hi, hi) (lo, hi)
  Err inflate(double factor);              // both directions, about the centre
  bool pntInside(double const* uv, double tol) const;
private:
  double m_lower[2] = {1e30, 1e30}, m_upper[2] = {-1e30, -1e30};
};

// Device pixels, as the application gives them
class ScreenRectangle {
public:
  int left = 0, top = 0, right = 0, bottom = 0;
};
