#pragma once
#include "platform/foundation/Owner.h"
#include "platform/geometry/XYZ.h"

class GNurbSpline;
struct WPoint;

// A NURBS curve that the application keeps in a form of its own. It answers the six questions; the library does the
// rest without a copy.
class NurbsCurveDataAccessor {
public:
  virtual ~NurbsCurveDataAccessor() = default;
  virtual bool isRational() const = 0;  // else the weights don't count
  virtual int getDegree() const = 0;
  virtual int getNumKnots() const = 0;  // degree + 1 more than control points
  virtual int getNumCtrlPoints() const = 0;
  virtual WPoint const& getCtrlPoint(int i) const = 0;
  virtual double getKnot(int i) const = 0;  // they never fall

  // Null, with a warning, when counts or values can't make a curve
  Owner<GNurbSpline> constructCurve() const;
  void getDefinitionBounds(double* bounds) const;  // first and last knot; zeros when there is no range between them
  bool isDegenerate(XYZ* center) const;            // all control points lie within the vertex tolerance of the first

  // Whether the curve is made as conversions make circles and ellipses: up to four equal arcs of degree 2, those of an
  // ellipse quarters. xVec leads from the centre to the first point, ratio is the other half axis through that one, and
  // range is the angle, from 0. Outputs may be null, and are zeros otherwise.
  bool isCircularOrElliptical(XYZ* center, XYZ* normal, XYZ* xVec, double* ratio, double* range) const;
};
