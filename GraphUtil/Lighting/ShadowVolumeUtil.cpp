#include "GraphUtil/Lighting/ShadowVolumeUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Lighting/GShadowVolumeDrawer.h"
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Reused.h"
#include "platform/geometry/SimplePlane.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <functional>
#include <numeric>
#include <optional>

namespace {

constexpr double tolerance = 1e-9;
constexpr double planeTolerance = 3e-5f;
constexpr int isLit = -1, isShaded = 1, isEdgeOn = 0;  // how a facet stands to the sun

constinit CostAccumulator dbgTimer_ShadowVolumeExtrudedPass("ShadowVolumeExtrudedPass");

struct ShadowVolumeEdge {
  int lower, higher;  // points
  int runs[3];  // by facing: how many facets run it from the lower point to the higher, less those that run it back
  bool isBorder() const { return std::accumulate(runs, runs + 3, 0) != 0; }
};

// What is known of a mesh while its shadow is drawn
struct MeshArrays {
  Arr<double[3]> points;
  Arr<int[3]> facets;  // -1: it can't be drawn
  Arr<int> facings;
  Arr<ShadowVolumeEdge> edges;
  Arr<int> edgeEnds;  // by lower point
  Arr<int> borderPoints;
  Arr<int> joined;  // by point: the one that takes its place
  void clear() {
    points.clear();
    facets.clear();
    borderPoints.clear();
    joined.clear();
    clearEdges();
  }
  void clearEdges() {
    facings.clear();
    edges.clear();
    edgeEnds.clear();
  }
};

using Polygon = BoundedArr<XYZ, 5>;

struct Triangle {
  XYZ a, b, c;
  XYZ findNormal() const { return (b - a).cross(c - a); }  // as long as the triangle is large
};

// Where three planes meet
bool intersect(SimplePlane const& p, SimplePlane const& q, SimplePlane const& r, XYZ* point) {
  XYZ const qr = q.normal.cross(r.normal), rp = r.normal.cross(p.normal), pq = p.normal.cross(q.normal);
  double const product = p.normal.dot(qr);
  if (!(std::abs(product) >= tolerance)) return false;
  *point = 1 / product * (p.normal.dot(p.point) * qr + q.normal.dot(q.point) * rp + r.normal.dot(r.point) * pq);
  return true;
}

// The near side of what the view shows, seen along the light: (u, v) from (0, 0) to (width, height).
class NearFrame {
public:
  // planes: near, perhaps far, right, left, top, bottom. False: they make no frame
  bool init(SimplePlane const* planes, int numPlanes, XYZ const& sunlight) {
    SimplePlane const &near = planes[0], *const sides = planes + (numPlanes >= 6 ? 2 : 1);
    XYZ corner, right, up;
    if (!intersect(near, sides[1], sides[3], &corner) || !intersect(near, sides[0], sides[3], &right) ||
        !intersect(near, sides[1], sides[2], &up))
      return false;
    m_corner = corner;
    m_normal = near.normal;
    XYZ const edges[2] = {right - corner, up - corner};
    for (int i = 0; i < 2; ++i) {
      m_size[i] = edges[i].length();
      if (edges[i].unit(&m_axes[i])) return false;
      m_slants[i] = sunlight.dot(m_axes[i]) / sunlight.dot(m_normal);
    }
    return true;
  }

  // Whether the light that passes a triangle, or would, also passes the frame
  bool isCrossedBehind(Triangle const& triangle) const {
    UV const corners[3] = {project(triangle.a), project(triangle.b), project(triangle.c)};
    UV low = corners[0], high = corners[0];
    for (UV const& corner : corners)
      for (int i = 0; i < 2; ++i) {
        low[i] = std::min(low[i], corner[i]);
        high[i] = std::max(high[i], corner[i]);
      }
    bool isInside = true;
    for (int i = 0; i < 2; ++i) {
      if (!(low[i] < m_size[i] && high[i] > 0)) return false;
      if (low[i] < 0 || high[i] > m_size[i]) isInside = false;
    }
    if (isInside || containsOrigin(corners)) return true;
    for (int i = 0; i < 3; ++i)
      if (crossesFrame(corners[i], corners[(i + 1) % 3])) return true;
    return false;
  }

private:
  UV project(XYZ const& point) const {
    XYZ const offset = point - m_corner;
    double const depth = offset.dot(m_normal);
    return {offset.dot(m_axes[0]) - depth * m_slants[0], offset.dot(m_axes[1]) - depth * m_slants[1]};
  }
  static bool containsOrigin(UV const (&corners)[3]) {
    int signs[3];
    for (int i = 0; i < 3; ++i) {
      UV const &from = corners[i], &to = corners[(i + 1) % 3];
      double const side = from.u * to.v - from.v * to.u;
      signs[i] = (side > 0) - (side < 0);
    }
    return signs[0] == signs[1] && signs[1] == signs[2];
  }
  // the line through both points, which is as long as need be
  bool crossesFrame(UV const& from, UV const& to) const {
    for (int i = 0; i < 2; ++i) {
      double const run = to[i] - from[i];
      if (std::abs(run) < tolerance) continue;
      for (double const side : {0.0, m_size[i]}) {
        double const other = from[1 - i] + (side - from[i]) / run * (to[1 - i] - from[1 - i]);
        if (other >= 0 && other <= m_size[1 - i]) return true;
      }
    }
    return false;
  }

  XYZ m_corner, m_normal, m_axes[2];
  double m_size[2] = {}, m_slants[2] = {};
};

// One mesh in the sun
class ShadowVolume {
public:
  ShadowVolume(GFacetedTopology const& mesh, GContextZBuffer& context, GZBufferAttrRenderNode const& attributes,
               GShadowVolumeDrawer* drawer)
    : m_context(context), m_view(*context.getGView()), m_drawer(drawer), m_attributes(attributes) {
    m_isTwoSided = attributes.getFaceSide() == FaceSide_Both;
    // What isn't there to be seen doesn't end the view into its shadow: see-through meshes, and parts that are cut off
    m_drawsSelf = (attributes.getDrawSelfForShadowVolume() || context.getClippingNode().getModelClipping()) &&
                  !DebugModes::DontDrawSelfForTrasparentShadows.isOn();
    m_attributes.setPolygonOffsetFill(PolygonOffset_Back);
    m_attributes.setPolygonMode(PolygonMode_Fill, FaceSide_Both);

    GContextViewportInfo const& viewport = context.getViewportInfo();
    m_sunlight = m_view.getGlobalToLocalTrf().transformVector(viewport.getSolarInformation().getSunDirection());
    m_extrusion = viewport.getLightExtrusionRatio() * m_sunlight;
    mesh.getPointsDouble(m_points);
    mesh.getFacets(m_facets);
    // A damaged mesh may name points that it doesn't have.
    unsigned const numPoints = unsigned(m_points.size());
    for (int i = m_facets.size() - 1; i >= 0; --i)
      if (std::any_of(m_facets[i], m_facets[i] + 3, [numPoints](int p) { return unsigned(p) >= numPoints; }))
        std::fill_n(m_facets[i], 3, -1);
    if (GViewModelClipper const* clipper = m_view.getModelClipper()) {
      Arr<double[3]> const& planes = clipper->getClipPlanes();
      for (int i = 0; i + 1 < planes.size(); i += 2) m_planes.append({XYZ(planes[i]), XYZ(planes[i + 1])});
    }
  }

  void draw() {
    findEdges();
    if (!isClosed() && joinBorders()) findEdges();
    if (mayHoldTheEye()) m_cut = findCut();
    bool const hasEnds = m_drawsSelf || m_cut;
    // What turns from the sun would cast the outline of a closed body once more. But where it may be seen from inside,
    // the shadow has to begin where the sun meets it, and some bodies are inside out.
    m_castsFromBehind = m_isTwoSided && (hasEnds || !isClosed());
    drawSides();
    if (hasEnds) drawEnds();
  }

private:
  // In long loops: asks from time to time whether the picture is still wanted.
  static bool goesOn(int i) { return (i + 1) % 4096 != 0 || !GProgressiveDisplay::getDrawInterrupted(); }

  bool getTriangle(int facet, Triangle* triangle) const {
    int const* const corners = m_facets[facet];
    if (corners[0] < 0) return false;
    *triangle = {XYZ(m_points[corners[0]]), XYZ(m_points[corners[1]]), XYZ(m_points[corners[2]])};
    return true;
  }

  XYZ findDirectionToEye(XYZ const& point) const {
    XYZ direction;
    m_view.getViewDirThruPointInLocalCoords(point.data(), direction.data());
    return direction;
  }

  void drawTriangle(XYZ const& a, XYZ const& b, XYZ const& c, bool isFront) {
    if (m_drawer) {
      if (isFront) m_drawer->drawFrontFacingTriangle(a.data(), b.data(), c.data(), &m_attributes);
      else m_drawer->drawBackFacingTriangle(a.data(), b.data(), c.data(), &m_attributes);
      return;
    }
    m_attributes.setStencilOperation(StencilOp_Keep, StencilOp_Keep,
                                     isFront ? StencilOp_Decrement : StencilOp_Increment);
    m_context.drawZBufferAttrNode(m_attributes);
    m_context.solidOutput()->drawTriangle(a.data(), b.data(), c.data());
  }

  // --- Does the shadow pass the near side of what the view shows?

  bool mayHoldTheEye() const {
    if (m_planes.empty()) return false;
    if (m_planes.size() < 5) {
      dbgWarn(8, "GraphUtil/ShadowVolumeUtil", "Need at least 5 clipping planes to determine the frame");
      return true;
    }
    bool const crosses = crossesNearPlane();
    if (std::abs(m_sunlight.dot(m_planes[0].normal)) < tolerance) return crosses;
    NearFrame frame;
    if (!crosses || !frame.init(m_planes.data(), m_planes.size(), m_sunlight)) return false;
    Triangle triangle;
    for (int i = 0; i < m_facets.size(); ++i)
      if (getTriangle(i, &triangle) && frame.isCrossedBehind(triangle)) return true;
    return false;
  }

  bool crossesNearPlane() const {
    SimplePlane const& near = m_planes[0];
    double const along = m_extrusion.dot(near.normal);
    double before = m_points.empty() ? 0 : (XYZ(m_points.back()) - near.point).dot(near.normal);
    for (int i = 0; i < m_points.size(); ++i) {
      double const distance = (XYZ(m_points[i]) - near.point).dot(near.normal);
      if (distance * (distance + along) < 0 || distance * before < 0) return true;
      before = distance;
    }
    return false;
  }

  // --- The mesh: how its facets stand to the sun, and where they meet

  void findEdges() {
    Arr<int>& ends = m_arrays->edgeEnds;
    ends.resize(m_points.size() + 1);
    for (int const(&facet)[3] : m_facets)
      for (int k = 0; k < 3 && facet[0] >= 0; ++k) ++ends[std::min(facet[k], facet[(k + 1) % 3]) + 1];
    std::partial_sum(ends.begin(), ends.end(), ends.begin());

    m_edges.resize(ends.back());
    m_facings.resize(m_facets.size());
    Triangle triangle;
    for (int i = 0; i < m_facets.size() && goesOn(i); ++i) {
      if (!getTriangle(i, &triangle)) continue;
      XYZ const normal = triangle.findNormal();
      double const sun = normal.dot(m_sunlight), least = tolerance * normal.length();
      m_facings[i] = sun < -least ? isLit : sun > least ? isShaded : isEdgeOn;
      for (int k = 0; k < 3; ++k) {
        int const from = m_facets[i][k], to = m_facets[i][(k + 1) % 3];
        ShadowVolumeEdge& edge = m_edges[ends[std::min(from, to)]++];
        edge = {std::min(from, to), std::max(from, to), {}};
        edge.runs[1 + m_facings[i]] = (from < to) - (to < from);
      }
    }
    joinEdges();
  }
  bool isClosed() const {
    return std::none_of(m_edges.begin(), m_edges.end(), std::mem_fn(&ShadowVolumeEdge::isBorder));
  }

  // Where a surface turns, most meshes have each point once for each side, and look open. False: this one is
  bool joinBorders() {
    Arr<int>& points = m_arrays->borderPoints;
    for (ShadowVolumeEdge const& edge : m_edges)
      if (edge.isBorder())
        for (int const point : {edge.lower, edge.higher}) points.append(point);
    auto const findPlace = [this](int point) {  // as whole numbers: damaged meshes have points that are nowhere
      double const* const p = m_points[point];
      return std::bit_cast<std::array<std::uint64_t, 3>>(std::array{p[0] + 0.0, p[1] + 0.0, p[2] + 0.0});  // 0 for -0
    };
    std::sort(points.begin(), points.end(), [&](int a, int b) { return findPlace(a) < findPlace(b); });
    bool hasJoined = false;
    Arr<int>& joined = m_arrays->joined;
    joined.resize(m_points.size());
    std::iota(joined.begin(), joined.end(), 0);
    for (int i = 1; i < points.size(); ++i) {
      if (points[i] == points[i - 1] || findPlace(points[i]) != findPlace(points[i - 1])) continue;
      joined[points[i]] = joined[points[i - 1]];
      hasJoined = true;
    }
    if (!hasJoined) return false;
    for (int(&facet)[3] : m_facets)
      for (int& point : facet)
        if (point >= 0) point = joined[point];
    m_arrays->clearEdges();
    return true;
  }

  // Whether facets that stand so to the sun cast a shadow
  bool casts(int facing) const { return facing == isLit || (facing == isShaded && m_castsFromBehind); }

  // Leaves one edge where facets meet.
  void joinEdges() {
    int numEdges = 0, start = 0;
    for (int const end : m_arrays->edgeEnds) {
      std::sort(m_edges.begin() + start, m_edges.begin() + end,
                [](ShadowVolumeEdge const& a, ShadowVolumeEdge const& b) { return a.higher < b.higher; });
      for (int i = start; i < end; ++i) {
        ShadowVolumeEdge const edge = m_edges[i];
        if (i == start || edge.higher != m_edges[numEdges - 1].higher) m_edges[numEdges++] = edge;
        else
          for (int k = 0; k < 3; ++k) m_edges[numEdges - 1].runs[k] += edge.runs[k];
      }
      start = end;
    }
    m_edges.resize(numEdges);
  }

  // --- The sides of the shadow. Each facet casts three. Where two of them meet and stand alike to the sun, their sides
  // would take away from each other's count of shadows what they add: what is left runs along the outline and folds.

  void drawSides() {
    for (int i = 0; i < m_edges.size() && goesOn(i); ++i) {
      ShadowVolumeEdge const& edge = m_edges[i];
      int const numSides = edge.runs[1 + isLit] - m_castsFromBehind * edge.runs[1 + isShaded];
      for (int k = numSides; k > 0; --k) drawSide(XYZ(m_points[edge.lower]), XYZ(m_points[edge.higher]));
      for (int k = numSides; k < 0; ++k) drawSide(XYZ(m_points[edge.higher]), XYZ(m_points[edge.lower]));
    }
  }

  // from, to: as the facet runs, seen from the sun
  void drawSide(XYZ from, XYZ to) {
    bool const isBack = findDirectionToEye(from).dot((to - from).cross(m_extrusion)) < -tolerance;
    if (isBack) std::swap(from, to);
    if (m_cut) return drawPolygon(cutOff({from, to, to + m_extrusion, from + m_extrusion}), !isBack);
    drawTriangle(from, to, to + m_extrusion, !isBack);
    drawTriangle(from, to + m_extrusion, from + m_extrusion, !isBack);
    GContext::addNumExtrudedTriangles(2);
  }

  // --- Its ends: the facets themselves. Where the eye may stand in the shadow, also the far end, and a cap before it

  void drawEnds() {
    Triangle triangle;
    for (int i = 0; i < m_facets.size() && goesOn(i); ++i) {
      if (!getTriangle(i, &triangle) || !casts(m_facings[i])) continue;
      auto const& [a, b, c] = triangle;
      XYZ const intoShade = m_facings[i] * triangle.findNormal();
      bool const isFront = findDirectionToEye(a).dot(intoShade) >= 0;
      if (!m_cut) {
        drawTriangle(a, b, c, isFront);
        GContext::addNumExtrudedTriangles(1);
        continue;
      }
      XYZ const far[3] = {a + m_extrusion, b + m_extrusion, c + m_extrusion};
      m_capPoints.clear();
      Polygon const self = cutOff({a, b, c}, &m_capPoints), end = cutOff({far[0], far[1], far[2]}, &m_capPoints);
      if (m_drawsSelf) drawPolygon(self, isFront);
      drawPolygon(end, findDirectionToEye(far[0]).dot(intoShade) <= 0);
      cutOff({a, b, far[1], far[0]}, &m_capPoints);  // the sides are drawn already
      cutOff({b, c, far[2], far[1]}, &m_capPoints);
      cutOff({c, a, far[0], far[2]}, &m_capPoints);
      drawCap();
    }
  }

  // --- Where the eye may stand in the shadow, it is cut off before the eye and covered there

  SimplePlane findCut() const {
    SimplePlane const& near = m_planes[0];
    return {near.point + planeTolerance * near.normal, near.normal};
  }

  // What of a face lies beyond the cut. capPoints receives the two ends of its border there.
  Polygon cutOff(std::initializer_list<XYZ> face, Arr<XYZ>* capPoints = nullptr) const {
    auto const findDistance = [this](XYZ const& p) { return (p - m_cut->point).dot(m_cut->normal); };
    auto const findSide = [](double distance) {
      return distance < -planeTolerance ? -1 : distance > planeTolerance ? 1 : 0;
    };
    Polygon kept;
    BoundedArr<XYZ, 4> border;
    XYZ before = face.end()[-1];
    double distanceBefore = findDistance(before);
    for (XYZ const& corner : face) {
      double const distance = findDistance(corner);
      int const side = findSide(distance);
      if (side * findSide(distanceBefore) < 0) {
        // always from the same end, so that neighbors meet in the same point
        XYZ const &from = side > 0 ? corner : before, &to = side > 0 ? before : corner;
        double const t = std::abs(side > 0 ? distance : distanceBefore) / std::abs(distance - distanceBefore);
        border.append((1 - t) * from + t * to);
        kept.append(border.back());
      }
      if (side >= 0) kept.append(corner);
      if (side == 0) border.append(corner);
      before = corner;
      distanceBefore = distance;
    }
    if (kept.size() < 3) kept.clear();
    else if (capPoints && border.size() == 2) capPoints->append(border);
    return kept;
  }

  void drawPolygon(Polygon const& polygon, bool isFront) {
    for (int i = 2; i < polygon.size(); ++i) drawTriangle(polygon[0], polygon[i - 1], polygon[i], isFront);
  }

  void drawCap() {
    if (m_capPoints.empty()) return;
    if (m_capPoints.size() % 2 || m_capPoints.size() < 6)
      return dbgWarn(8, "GraphUtil/ShadowVolumeUtil", "Invalid intersection has been found.");
    XYZ const& apex = m_capPoints[1];
    auto const isAway = [&apex](XYZ const& p) { return (p - apex).dot(p - apex) >= tolerance * tolerance; };
    for (int i = 2; i < m_capPoints.size(); i += 2)
      if (isAway(m_capPoints[i]) && isAway(m_capPoints[i + 1]))
        drawTriangle(apex, m_capPoints[i], m_capPoints[i + 1], false);
  }

  GContextZBuffer& m_context;
  GView const& m_view;
  GShadowVolumeDrawer* m_drawer;
  GZBufferAttrRenderNode m_attributes;
  bool m_isTwoSided, m_drawsSelf;
  bool m_castsFromBehind = false;  // also facets that turn from the sun
  XYZ m_sunlight, m_extrusion;
  BoundedArr<SimplePlane, 6> m_planes;
  gfx::Reused<MeshArrays> m_arrays;
  Arr<double[3]>& m_points = m_arrays->points;
  Arr<int[3]>& m_facets = m_arrays->facets;
  Arr<int>& m_facings = m_arrays->facings;
  Arr<ShadowVolumeEdge>& m_edges = m_arrays->edges;
  std::optional<SimplePlane> m_cut;
  BoundedArr<XYZ, 10> m_capPoints;  // of one facet's shadow: two for each face that was cut
};

}

void ShadowVolumeUtil::drawShadowVolume(GFacetedTopology const* mesh, GContextZBuffer* context,
                                        GZBufferAttrRenderNode const* attributes, GShadowVolumeDrawer* drawer) {
  CostAccumulator::Scope const time(dbgTimer_ShadowVolumeExtrudedPass);
  if (DebugModes::DontUseStencilTriangleDrawer.isOn()) drawer = nullptr;
  GZBufferAttrRenderNode const before = *attributes;
  ShadowVolume(*mesh, *context, before, drawer).draw();
  if (!attributes->equals(before)) context->drawZBufferAttrNode(before);  // they were the context's own
}
