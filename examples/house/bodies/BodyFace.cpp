/*
 * Answers what drawing and picking ask of the faces of a solid: points and normals, triangles,
 * hits of a line, silhouettes and extremes. BodyFace does what follows from the loops, walking
 * from the first loop to the next ones, and leaves two steps to its subclasses: triangulateLoops
 * for facet and findHits for intersectWithLine. Both subclasses map between (u, v) and space with
 * evaluate and projectPoint, which must stay inverses of each other. They share one frame, an
 * origin and two unit vectors, whose cross product is the normal of the plane or the axis of the
 * cylinder. The loops have to be set before a face can be faceted.
 */
#include "examples/house/bodies/BodyFace.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "GraphUtil/Views/LODManager.h"
#include "examples/house/bodies/Body.h"
#include "platform/geometry/Polygon.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Roots.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>
#include <numbers>

DEFINE_STORED_CLASS(BodyFace) {
  list.base<GFace>();
  list.member("origin", &BodyFace::m_origin);
  list.member("x", &BodyFace::m_x);
  list.member("y", &BodyFace::m_y);
}
// Lists its base alone, because PlaneFace adds no fields. A field added to one of these classes
// needs a line in its list.
DEFINE_STORED_CLASS(PlaneFace) { list.base<BodyFace>(); }
DEFINE_STORED_CLASS(CylinderFace) {
  list.base<BodyFace>();
  list.member("radius", &CylinderFace::m_radius);
  list.member("u0", &CylinderFace::m_u0);
}

static constexpr double pi = std::numbers::pi;

// A null target means that the caller doesn't want this value, so every evaluate can be asked for
// just a point or just a normal.
static void copyOut(XYZ const& from, double* to) {
  if (to) std::copy_n(from.data(), 3, to);
}

// An array of two doubles can't be assigned as a whole, so the new entry is filled in place.
static void append(Arr<double[2]>& list, double u, double v) {
  double* const uv = *list.extend();
  uv[0] = u;
  uv[1] = v;
}

// --- What follows from the loops

void BodyFace::setFirstLoop(BodyLoop* loop) { m_pFirstLoop = loop; }

// Unites the envelopes of the outer loop and the holes. Without a loop the envelope stays unset
// and the answer is ErrFailed, which callers use to tell an empty face.
Err BodyFace::getUVEnvelope(Envelope* envelope) const {
  envelope->unset();
  for (GEdgeLoop const* loop = getFirstLoop(); loop; loop = loop->getNextLoop())
    envelope->updateEnvelopeForEnv(loop->getEnvelope());
  return envelope->isSet() ? ErrNone : ErrFailed;
}

// Takes the centre of the envelope in (u, v), or (0, 0) if there are no loops. The centre can lie
// in a hole or beside an L-shaped outline; it is on the surface, but not necessarily on the face.
Err BodyFace::evaluateAtReferencePoint(double* point, double (*d1)[3], double* normal) const {
  Envelope envelope;
  double uv[2] = {0, 0};
  if (getUVEnvelope(&envelope) == ErrNone) envelope.getCenter(uv);
  return evaluate(uv, point, d1, normal);
}

// Holds for both surfaces: a plane doesn't bend, and a cylinder bends away from its outward
// normal.
Err BodyFace::isConcave(bool* concave) const {
  *concave = false;
  return ErrNone;
}

// The corners are the points of the edges, nothing else, so neighbours meet without cracks.
bool BodyFace::facet(FacetCntrl& control, Owner<FacetedTopology>& topology) const {
  int const lod = control.usesLod ? control.faceLod : LODManager::getDefaultEdgeLod();
  Arr<int> loopSizes;
  Arr<double[2]> uvs;
  // The points of all loops go into one list, and loopSizes tells where each loop ends. Triangles
  // are indices into that list, so its order must not change from here on.
  for (GEdgeLoop const* loop = getFirstLoop(); loop; loop = loop->getNextLoop())
    if (!loop->isEmpty()) loopSizes.append(loop->appendPnts2(&uvs, lod, false, nullptr));
  Arr<int[3]> const triangles = triangulateLoops(loopSizes, uvs);
  // Past this line there is at least one point, on which normals[0] below relies.
  if (triangles.empty()) return false;

  Arr<double[3]> points, normals;
  points.resize(uvs.size());
  normals.resize(uvs.size());
  for (int i = 0; i < uvs.size(); ++i) evaluate(uvs[i], points[i], nullptr, normals[i]);
  // A plane has the same normal everywhere, so one is enough. A cylinder gets one for each point,
  // which lets it be shaded smoothly across the triangles.
  if (isPlanar()) {
    topology->setNormalsFlag(NF_OneForAll, normals[0], false);
    topology->addPoints(points, nullptr, false, &uvs);
  } else {
    topology->setNormalsFlag(NF_OnePerPoint, nullptr, false);
    topology->addPoints(points, &normals, false, &uvs);
  }
  topology->addFacets(triangles, nullptr, nullptr);

  // Measures how far the triangles stray from the surface: for each side, the distance between its
  // middle and the surface point at the middle of its (u, v). On a plane that is 0. On a cylinder
  // of radius 2 with points 30 degrees apart it is 2 * (1 - cos 15°), about 0.068.
  control.chordalEps = 0;
  for (auto const& triangle : triangles)
    for (int i : {0, 1, 2}) {
      double const *a = uvs[triangle[i]], *b = uvs[triangle[(i + 1) % 3]];
      double const middle[2] = {(a[0] + b[0]) / 2, (a[1] + b[1]) / 2};
      XYZ onFace;
      evaluate(middle, onFace.data(), nullptr, nullptr);
      XYZ const onEdge = 0.5 * (XYZ(points[triangle[i]]) + XYZ(points[triangle[(i + 1) % 3]]));
      control.chordalEps = std::max(control.chordalEps, (onFace - onEdge).length());
    }
  if (control.getTriangleTester()) control.getTriangleTester()->willBeIgnored();
  return true;
}

// Takes the hits with the unbounded surface and sorts them out by the loops. With insideOnly a hit
// must lie within the loops or on one, and within the ends of a bound line; otherwise each hit
// counts. Entries of uvs and params belong together by index, and either list may be null.
bool BodyFace::intersectWithLine(GLine const* line, Arr<double[2]>* uvs, double tol, bool insideOnly, Arr<Edge const*>*,
                                 Arr<double>* params, Arr<double>*, bool* onBoundary) const {
  if (onBoundary) *onBoundary = false;
  double t[2];
  int numHits = 0;
  for (int i = 0, n = findHits(XYZ(line->getOrigin()), XYZ(line->getDirVec()), t); i < n; ++i) {
    XYZ const hit = XYZ(line->getOrigin()) + t[i] * XYZ(line->getDirVec());
    double uv[2];
    projectPoint(hit.data(), uv);
    bool isInside = false, isOnBoundary = false;
    for (GEdgeLoop const* loop = getFirstLoop(); loop; loop = loop->getNextLoop()) {
      int const place = loop->classifyPnt(uv, tol);
      // Being inside is counted by parity: a point in a hole is inside the outer loop and inside
      // the hole, flips twice and ends up outside.
      if (place == 1) isInside = !isInside;
      if (place == 2) isOnBoundary = true;
    }
    if (insideOnly && !((isInside || isOnBoundary) && (!line->isBound() || line->isParamWithin(t[i])))) continue;
    ++numHits;
    if (uvs) append(*uvs, uv[0], uv[1]);
    if (params) params->append(t[i]);
    if (onBoundary && isOnBoundary) *onBoundary = true;
  }
  return numHits > 0;
}

// --- The plane

Err PlaneFace::evaluate(double const uv[2], double* point, double (*d1)[3], double* normalOut) const {
  copyOut(m_origin + uv[0] * m_x + uv[1] * m_y, point);
  if (d1) {
    copyOut(m_x, d1[0]);
    copyOut(m_y, d1[1]);
  }
  copyOut(normal(), normalOut);
  return ErrNone;
}

// Dot products give the coordinates directly because x and y have length 1 and are perpendicular.
// The distance of the point from the plane is dropped.
Err PlaneFace::projectPoint(double const point[3], double uv[2]) const {
  XYZ const p = XYZ(point) - m_origin;
  uv[0] = p.dot(m_x);
  uv[1] = p.dot(m_y);
  return ErrNone;
}

bool PlaneFace::isEdgeOn(double const dir[3]) const { return std::abs(normal().dot(XYZ(dir))) <= gfx::zeroTol; }
// A face that is just edge-on isn't culled, thanks to the tolerance, nor is one that shows both
// sides.
bool PlaneFace::isCulledForDirection(double const dir[3], bool) const {
  return !isTwoSidedForGraphics() && normal().dot(XYZ(dir)) < -gfx::zeroTol;
}

Err PlaneFace::computeFaceNormalCurvature(double const*, double const*, double* curvature) const {
  *curvature = 0;
  return ErrNone;
}

Err PlaneFace::mayHaveConvexities(bool* answer) const {
  *answer = false;
  return ErrNone;
}

// A flat face reaches farthest at its boundary, so nothing is found inside. The lists still get
// one empty entry for each direction, so that they can be indexed like the directions.
Err PlaneFace::findInteriorExtremaInDirection(Arr<double[3]> const& directions, Arr<Arr<double[2]>>* minima,
                                              Arr<Arr<double[2]>>* maxima) const {
  for (Arr<Arr<double[2]>>* lists : {minima, maxima}) {
    lists->clear();
    lists->resize(directions.size());
  }
  return ErrNone;
}

Err PlaneFace::isParamLineStraight(int, double, bool* straight) const {
  *straight = true;
  return ErrNone;
}

Arr<int[3]> PlaneFace::triangulateLoops(Arr<int> const& loopSizes, Arr<double[2]> const& points) const {
  return gfx::triangulate(loopSizes, points);
}

// A parallel line gives no hit, even if it lies in the plane. For the plane z = 5 with its normal
// upwards and a line from z = 8 straight down, the slope is -1 and t is -3 / -1 = 3.
int PlaneFace::findHits(XYZ const& origin, XYZ const& dir, double t[2]) const {
  double const slope = normal().dot(dir);
  if (std::abs(slope) <= gfx::zeroTol) return 0;
  t[0] = normal().dot(m_origin - origin) / slope;
  return 1;
}

// --- The cylinder

double CylinderFace::toOwnRange(double angle) const {
  // Adds whole turns until the angle lies between u0, less the tolerance, and one turn further.
  // With u0 = pi, -pi/2 becomes 3/2 pi. The tolerance keeps an angle a rounding error below u0
  // from jumping to the far end.
  return angle + 2 * pi * std::ceil((m_u0 - gfx::zeroTol - angle) / (2 * pi));
}
bool CylinderFace::isInside(double u) const { return u > m_u0 + gfx::zeroTol && u < m_u0 + pi - gfx::zeroTol; }

// The outward direction at u serves as the normal and, times the radius, as the way from the axis.
// The derivative along u has the length of the radius, the one along v is 1 long.
Err CylinderFace::evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const {
  XYZ const outwards = std::cos(uv[0]) * m_x + std::sin(uv[0]) * m_y;
  copyOut(m_origin + m_radius * outwards + uv[1] * axis(), point);
  if (d1) {
    copyOut(m_radius * (std::cos(uv[0]) * m_y + -std::sin(uv[0]) * m_x), d1[0]);
    copyOut(axis(), d1[1]);
  }
  copyOut(outwards, normal);
  return ErrNone;
}

Err CylinderFace::projectPoint(double const point[3], double uv[2]) const {
  XYZ const p = XYZ(point) - m_origin;
  uv[0] = toOwnRange(std::atan2(p.dot(m_y), p.dot(m_x)));
  // The range of results is thus centred on the half: a quarter turn to spare on each side of u0
  // to u0 + pi.
  if (uv[0] > m_u0 + 1.5 * pi) uv[0] -= 2 * pi;  // just before the seam: what is drawn across it doesn't jump
  uv[1] = p.dot(axis());
  return ErrNone;
}

bool CylinderFace::isEdgeOn(double const dir[3]) const {
  return std::hypot(XYZ(dir).dot(m_x), XYZ(dir).dot(m_y)) <= gfx::zeroTol;
}

// Half of the normals round an axis: from anywhere, one of them at least doesn't point away.
bool CylinderFace::isCulledForDirection(double const*, bool) const { return false; }

// Finds the angles of the outline, keeps those on this half, and cuts each line to the part within
// the loops. Each output may be null; edges and params grow together, one entry for each crossing.
void CylinderFace::computeSilhouettes(SilhouetteViewInfo const& view, OwnerArr<GPolyLine>* curves, Arr<GEdge*>* edges,
                                      Arr<double>* params, Arr<Arr<double[2]>>* uvCurves, OwnerArr<GPolyLine>*) const {
  // The surface turns away where the normal is perpendicular to the line of sight.
  bool const isPerspective = view.getProjectionType() == Projection_Perspective;
  XYZ const toViewer = isPerspective ? XYZ(view.getEyePosition()) - m_origin : XYZ(view.getToViewerDir());
  double const x = toViewer.dot(m_x), y = toViewer.dot(m_y), distance = std::hypot(x, y);
  // From within the cylinder, or looking along its axis, there is no outline.
  if (distance <= (isPerspective ? m_radius : gfx::zeroTol)) return;
  // The tangents from an eye touch the circle at acos(radius / distance) to either side: at twice
  // the radius that is 60 degrees. From infinitely far it is 90.
  double const turn = isPerspective ? std::acos(m_radius / distance) : pi / 2;
  for (double u : {toOwnRange(std::atan2(y, x) - turn), toOwnRange(std::atan2(y, x) + turn)}) {
    // Angles from u0 + pi on belong to the other half, which draws them itself.
    if (u > m_u0 + pi - gfx::zeroTol) continue;
    u = std::max(u, m_u0 + 1e-6);  // on a seam: the half that begins there has it, just beside
    Arr<double> heights;           // where the line crosses an edge
    for (ConstGEdgeIter it(this); !it.isDone(); it.increment()) {
      GEdge const& edge = *it.data();
      int const side = edge.whichFace(this), n = edge.numEdgePnts();
      if (side < 0) continue;
      for (int i = 0; i < n - 1; ++i) {
        double const a = edge.getEdgePnt(i).uv[side][0] - u, b = edge.getEdgePnt(i + 1).uv[side][0] - u;
        // Only a change of sign is a crossing. An edge along the seam has the same sign at both
        // ends, since u was moved off it, and so adds no height.
        if ((a < 0) == (b < 0)) continue;
        // With a = -0.1, b = 0.3, i = 2 and n = 9, the crossing is a quarter into the third piece,
        // so t = 2.25 / 8 = 0.28125.
        double const t = (i + a / (a - b)) / (n - 1);  // edges run evenly along u
        EdgePnt crossing;
        edge.evalUV(t, &crossing);
        heights.append(crossing.uv[side][1]);
        if (edges) edges->append(const_cast<GEdge*>(&edge));
        if (params) params->append(t);
      }
    }
    std::sort(heights.begin(), heights.end());
    // Sorted heights alternate between entering and leaving the face, so each pair bounds one
    // visible piece. A height left without a partner is dropped.
    for (int i = 0; i + 1 < heights.size(); i += 2) {
      double const uvs[2][2] = {{u, heights[i]}, {u, heights[i + 1]}};
      double ends[2][3];
      for (int k : {0, 1}) evaluate(uvs[k], ends[k], nullptr, nullptr);
      if (curves) {
        curves->append(Owner<GPolyLine>(new GPolyLine));
        curves->back()->setCoord(2, ends);
      }
      if (uvCurves)
        for (Arr<double[2]>& curve = *uvCurves->extend(); auto const& uv : uvs) append(curve, uv[0], uv[1]);
    }
  }
}

// The unit tangent round the axis, towards growing u; it is the first derivative without the
// radius.
Err CylinderFace::computeSilhouetteDirection(double const uv[2], double const*, double out[3]) const {
  copyOut(std::cos(uv[0]) * m_y + -std::sin(uv[0]) * m_x, out);
  return ErrNone;
}

// Expects a direction of length 1. Along the axis the curvature is 0, round it 1 / radius; at 45
// degrees with radius 2 it is 0.5 / 2 = 0.25.
Err CylinderFace::computeFaceNormalCurvature(double const*, double const along[3], double* curvature) const {
  double const acrossAxis = 1 - std::pow(XYZ(along).dot(axis()), 2);
  *curvature = acrossAxis / m_radius;
  return ErrNone;
}

Err CylinderFace::mayHaveConvexities(bool* answer) const {
  *answer = true;
  return ErrNone;
}

Err CylinderFace::findInteriorExtremaInDirection(Arr<double[3]> const& directions, Arr<Arr<double[2]>>* minima,
                                                 Arr<Arr<double[2]>>* maxima) const {
  for (Arr<Arr<double[2]>>* lists : {minima, maxima}) {
    lists->clear();
    lists->resize(directions.size());
  }
  Envelope envelope;
  double center[2];
  if (getUVEnvelope(&envelope) != ErrNone) return ErrFailed;
  envelope.getCenter(center);
  for (int i = 0; i < directions.size(); ++i) {
    XYZ const dir(directions[i]);
    if (std::abs(dir.dot(axis())) > gfx::zeroTol) continue;  // then the ends reach farthest
    double const farthest = std::atan2(dir.dot(m_y), dir.dot(m_x));
    // All heights reach equally far, so the middle one stands for them. With u0 = 0 and the
    // direction of y, the maximum is at pi/2, while the minimum at 3/2 pi is on the other half and
    // isn't listed.
    if (double const u = toOwnRange(farthest); isInside(u)) append((*maxima)[i], u, center[1]);
    if (double const u = toOwnRange(farthest + pi); isInside(u)) append((*minima)[i], u, center[1]);
  }
  return ErrNone;
}

bool CylinderFace::getCylinder(int* angleParam, double outAxis[3], double origin[3], double dir0[3],
                               double dir90[3]) const {
  // The angle is u, the first parameter. It counts from dir0 towards dir90, not from u0.
  if (angleParam) *angleParam = 0;
  copyOut(axis(), outAxis);
  copyOut(m_origin, origin);
  copyOut(m_x, dir0);
  copyOut(m_y, dir90);
  return true;
}

// With u held the line runs along the axis; with v held it is an arc.
Err CylinderFace::isParamLineStraight(int fixedParam, double, bool* straight) const {
  *straight = fixedParam == 0;
  return ErrNone;
}

// A strip between the lower arc, with which the loop begins, and the upper one. Triangles in (u, v) alone could cut
// through the cylinder.
Arr<int[3]> CylinderFace::triangulateLoops(Arr<int> const& loopSizes, Arr<double[2]> const& points) const {
  Arr<int[3]> triangles;
  if (loopSizes.size() != 1) return triangles;
  int left = 0, right = 1, upper = points.size() - 1;  // lower: left to right
  while (right < upper) {
    int* const triangle = *triangles.extend();
    bool const isLowerNext = points[right][0] <= points[upper - 1][0];
    triangle[0] = left;
    triangle[1] = isLowerNext ? right : upper - 1;
    triangle[2] = upper;
    if (isLowerNext) left = right++;
    else --upper;
  }
  return triangles;
}

int CylinderFace::findHits(XYZ const& origin, XYZ const& dir, double t[2]) const {
  XYZ const p = origin - m_origin;
  double const px = p.dot(m_x), py = p.dot(m_y), dx = dir.dot(m_x), dy = dir.dot(m_y);
  // Coefficients from the constant up to t squared, for the distance from the axis being the
  // radius. With radius 1, a start 3 before the axis and a unit direction straight at it, they are
  // 8, -6 and 1, so the hits are at 2 and 4.
  double const equation[3] = {px * px + py * py - m_radius * m_radius, 2 * (px * dx + py * dy), dx * dx + dy * dy};
  return quadraticEqnRoots(equation, t);
}
