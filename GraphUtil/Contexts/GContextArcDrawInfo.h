#pragma once
#include "platform/foundation/Arr.h"
#include "platform/geometry/XYZ.h"

class GArc;
class GView;

// An arc or disc that is drawn in one call. Lives on the stack.
class GContextArcDrawInfo {
public:
  // mode 0: the caller wants points, else a true arc. start, end: angles of a bounded arc
  GContextArcDrawInfo(double const* center, double radius, double start, double end, bool filled, bool bounded,
                      int mode)
    : m_center(center), m_radius(radius), m_endParams{start, end}, m_filled(filled), m_bounded(bounded), m_mode(mode) {}
  // points, which may be null, receives the arc in pieces as fine as the view shows (mode 0), or the ends of a bounded
  // arc
  GContextArcDrawInfo(GArc const& arc, GView const* view, int mode, Arr<double[3]>* points);

  XYZ const& getCenter() const { return m_center; }
  double getRadius() const { return m_radius; }
  double const* getEndParams() const { return m_endParams; }
  bool isFilled() const { return m_filled; }
  bool isBounded() const { return m_bounded; }
  int getMode() const { return m_mode; }
  Arr<double[3]> const* getPoints() const { return m_points; }

private:
  XYZ m_center;
  double m_radius = 0;
  double m_endParams[2] = {0, 0};
  bool m_filled = false, m_bounded = false;
  int m_mode = 0;
  Arr<double[3]>* m_points = nullptr;
};
