#pragma once
#include "platform/geometry/XYZ.h"

// Receives the lines of fill patterns, as polylines of model points. What a polyline becomes is up to the class: here
// its segments, one by one.
class AbstractGraphicsDrawer {
public:
  virtual ~AbstractGraphicsDrawer() = default;
  virtual int drawLineSegment(double const* from, double const* to) = 0;  // callers ignore the answer
  // numPoints: there will be no more
  virtual void startPolyline(double const* point, int numPoints) { m_lastPoint = XYZ(point); }
  virtual void addPolylinePoint(double const* point) {
    drawLineSegment(m_lastPoint.data(), point);
    m_lastPoint = XYZ(point);
  }
  virtual void finishPolyline() {}
  // Faces count as seen from behind when this differs from the view's isSeenFromBehind
  virtual bool reflectUnderlay() const { return false; }
protected:
  XYZ m_lastPoint;
};
