/*
 * Gives solids their two kinds of faces, flat ones and half cylinders, behind the general
 * interface of GFace. The base class holds the frame and answers from the loops whatever doesn't
 * depend on the shape, calling two protected virtual methods for the rest. A face is made from its
 * frame, then gets its loops, and only then has an extent and triangles. Points on it are given as
 * (u, v): lengths along x and y on a plane, an angle in radians and a height on a cylinder.
 */
#pragma once
#include "GNodes/Faces/GFace.h"
#include "platform/geometry/XYZ.h"

class BodyLoop;

// What the faces of our bodies have in common: it follows from their loops.
class BodyFace : public GFace {
public:
  DECLARE_RUNTIME_CLASS(BodyFace);
  // Further loops, such as holes, are reached from this one through getNextLoop, so they have to
  // be chained to it.
  void setFirstLoop(BodyLoop* loop);

  Err evaluateAtReferencePoint(double* point, double (*d1)[3], double* normal) const override;
  Err getUVEnvelope(Envelope* envelope) const override;
  bool facet(FacetCntrl& control, Owner<FacetedTopology>& topology) const override;
  Err isConcave(bool* concave) const override;
  bool intersectWithLine(GLine const* line, Arr<double[2]>* uvs, double tol, bool insideOnly, Arr<Edge const*>* edges,
                         Arr<double>* params, Arr<double>* edgeParams, bool* onBoundary) const override;

protected:
  BodyFace() = default;
  // Takes the vectors as they are, without making them perpendicular or 1 long; the caller has to
  // see to that.
  BodyFace(XYZ const& origin, XYZ const& x, XYZ const& y) : m_origin(origin), m_x(x), m_y(y) {}
  // Triangles that fill the loops
  virtual Arr<int[3]> triangulateLoops(Arr<int> const& loopSizes, Arr<double[2]> const& points) const = 0;
  // Where a line meets the whole surface, as distances along its direction. Answers how many, at most 2
  virtual int findHits(XYZ const& origin, XYZ const& dir, double t[2]) const = 0;

  // Projecting uses plain dot products, so wrong lengths break the way back: with an x of length
  // 2, u = 1 evaluates to a point that projects to u = 4.
  XYZ m_origin, m_x{1, 0, 0}, m_y{0, 1, 0};  // of length 1 and perpendicular
};

// The plane origin + u x + v y; its normal is x cross y
class PlaneFace : public BodyFace {
public:
  DECLARE_RUNTIME_CLASS(PlaneFace);
  PlaneFace() = default;
  PlaneFace(XYZ const& origin, XYZ const& x, XYZ const& y) : BodyFace(origin, x, y) {}

  SurfaceType getSurfaceType() const override { return Surf_Plane; }
  bool isPlanar() const override { return true; }
  Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const override;
  Err projectPoint(double const point[3], double uv[2]) const override;
  bool isEdgeOn(double const dir[3]) const override;
  // Neither kind of face looks at strict.
  bool isCulledForDirection(double const dir[3], bool strict) const override;
  // A flat face turns away as a whole, so it has no outline but its edges. The lists are left as
  // they are.
  void computeSilhouettes(SilhouetteViewInfo const&, OwnerArr<GPolyLine>*, Arr<GEdge*>*, Arr<double>*,
                          Arr<Arr<double[2]>>*, OwnerArr<GPolyLine>*) const override {}
  // Leaves the output unwritten, so the error has to be checked before the direction is used.
  Err computeSilhouetteDirection(double const*, double const*, double*) const override { return ErrNotAvailable; }
  Err computeFaceNormalCurvature(double const uv[2], double const along[3], double* curvature) const override;
  Err mayHaveConvexities(bool* answer) const override;
  Err findInteriorExtremaInDirection(Arr<double[3]> const& directions, Arr<Arr<double[2]>>* minima,
                                     Arr<Arr<double[2]>>* maxima) const override;
  bool getCylinder(int*, double*, double*, double*, double*) const override { return false; }
  Err isParamLineStraight(int fixedParam, double value, bool* straight) const override;

protected:
  Arr<int[3]> triangulateLoops(Arr<int> const& loopSizes, Arr<double[2]> const& points) const override;
  int findHits(XYZ const& origin, XYZ const& dir, double t[2]) const override;
private:
  // Needs no scaling, as x and y are perpendicular and 1 long. Swapping them turns the face round.
  XYZ normal() const { return m_x.cross(m_y); }
};

// Half a cylinder seen from outside: origin + radius (cos u x + sin u y) + v (x cross y), from u0 to u0 + pi. Its loop
// begins at the lower left corner.
class CylinderFace : public BodyFace {
public:
  DECLARE_RUNTIME_CLASS(CylinderFace);
  CylinderFace() = default;
  // The loop has to keep to the range of u that starts at u0, with the lower arc first: the
  // triangles are made by that order of points, not by a general search.
  CylinderFace(XYZ const& origin, XYZ const& x, XYZ const& y, double radius, double u0)
    : BodyFace(origin, x, y), m_radius(radius), m_u0(u0) {}

  SurfaceType getSurfaceType() const override { return Surf_Cylinder; }
  bool isPlanar() const override { return false; }
  Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const override;
  Err projectPoint(double const point[3], double uv[2]) const override;
  bool isEdgeOn(double const dir[3]) const override;
  bool isCulledForDirection(double const dir[3], bool strict) const override;
  void computeSilhouettes(SilhouetteViewInfo const& view, OwnerArr<GPolyLine>* curves, Arr<GEdge*>* edges,
                          Arr<double>* params, Arr<Arr<double[2]>>* uvCurves,
                          OwnerArr<GPolyLine>* pushedCurves) const override;
  Err computeSilhouetteDirection(double const uv[2], double const dir[3], double out[3]) const override;
  Err computeFaceNormalCurvature(double const uv[2], double const along[3], double* curvature) const override;
  Err mayHaveConvexities(bool* answer) const override;
  Err findInteriorExtremaInDirection(Arr<double[3]> const& directions, Arr<Arr<double[2]>>* minima,
                                     Arr<Arr<double[2]>>* maxima) const override;
  bool getCylinder(int* angleParam, double axis[3], double origin[3], double dir0[3], double dir90[3]) const override;
  Err isParamLineStraight(int fixedParam, double value, bool* straight) const override;

protected:
  Arr<int[3]> triangulateLoops(Arr<int> const& loopSizes, Arr<double[2]> const& points) const override;
  int findHits(XYZ const& origin, XYZ const& dir, double t[2]) const override;
private:
  // The direction in which v grows, 1 long.
  XYZ axis() const { return m_x.cross(m_y); }
  // May answer slightly less than u0, by the tolerance, and goes on to almost a full turn, so the
  // result needn't be on this half.
  double toOwnRange(double angle) const;  // the same angle, from u0 on
  // Expects an angle that has been through toOwnRange. Both seams count as outside.
  bool isInside(double u) const;          // strictly
  // The radius must not be 0, as the curvature divides by it.
  double m_radius = 1, m_u0 = 0;
};
