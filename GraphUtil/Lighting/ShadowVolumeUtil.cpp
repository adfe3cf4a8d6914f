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
#include <cmath>
#include <numeric>
#include <tuple>

namespace {

constexpr double tolerance = 1e-9;
constexpr double planeTolerance = 3e-5f;
constexpr int isLit = -1, isShaded = 1, isEdgeOn = 0;  // how a facet stands to the sun

constinit CostAccumulator dbgTimer_ShadowVolumeExtrudedPass("ShadowVolumeExtrudedPass");

struct ShadowVolumeEdge {
  int facet;
  int adjacentFacet;  // -1: none
  int first, second;  // points, as the facet runs
  int lower, higher;  // the same, by number
  auto key() const { return std::tuple(lower, higher); }
};

// What is known of a mesh while its shadow is drawn
struct MeshArrays {
  Arr<double[3]> points;
  Arr<int[3]> facets;  // -1: it can't be drawn
  Arr<int> facings;
  Arr<ShadowVolumeEdge> edges, sortedEdges;
  Arr<int> edgeEnds;  // by lower point, in the sorted ones
  void clear() {
    points.clear();
    facets.clear();
    facings.clear();
    edges.clear();
    sortedEdges.clear();
    edgeEnds.clear();
  }
};

struct Triangle {
  XYZ a, b, c;
  bool findNormal(XYZ* normal) const { return !(b - a).cross(c - a).unit(normal); }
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
    m_isClosed = isClosed();
    if (mayHoldTheEye()) drawSolids();
    else drawSilhouettes();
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
    m_facings.resize(m_facets.size());
    m_edges.reserve(3 * m_facets.size());
    Triangle triangle;
    for (int i = 0; i < m_facets.size() && goesOn(i); ++i) {
      if (!getTriangle(i, &triangle)) continue;
      XYZ normal;
      double const sun = triangle.findNormal(&normal) ? normal.dot(m_sunlight) : 0;
      m_facings[i] = sun < -tolerance ? isLit : sun > tolerance ? isShaded : isEdgeOn;
      for (int corner = 0; corner < 3; ++corner) {
        int const first = m_facets[i][corner], second = m_facets[i][(corner + 1) % 3];
        m_edges.append({i, -1, first, second, std::min(first, second), std::max(first, second)});
      }
    }
    sortEdges();
  }

  // By points, then by facet. Most of it is done by counting the edges of each lower point, few are left to compare.
  void sortEdges() {
    Arr<int>& ends = m_arrays->edgeEnds;
    ends.resize(m_points.size() + 1);
    for (ShadowVolumeEdge const& edge : m_edges) ++ends[edge.lower + 1];
    std::partial_sum(ends.begin(), ends.end(), ends.begin());
    Arr<ShadowVolumeEdge>& sorted = m_arrays->sortedEdges;
    sorted.resize(m_edges.size());
    for (ShadowVolumeEdge const& edge : m_edges) sorted[ends[edge.lower]++] = edge;
    int start = 0;
    for (int const end : ends) {
      std::sort(sorted.begin() + start, sorted.begin() + end, [](ShadowVolumeEdge const& a, ShadowVolumeEdge const& b) {
        return a.higher != b.higher ? a.higher < b.higher : a.facet < b.facet;
      });
      start = end;
    }
    m_edges.swap(sorted);
  }

  // Whether it is the skin of a body: at each edge two facets meet, and run it in opposite directions
  bool isClosed() const {
    if (m_edges.size() % 2) return false;
    for (int i = 0; i < m_edges.size(); i += 2) {
      ShadowVolumeEdge const &a = m_edges[i], &b = m_edges[i + 1];
      if (a.key() != b.key() || a.first == b.first) return false;
      if (i > 0 && m_edges[i - 1].key() == a.key()) return false;
    }
    return true;
  }

  // --- The usual way: a side for each edge between light and shade

  void drawSilhouettes() {
    if (m_isClosed) m_isTwoSided = false;  // the same shadow, with fewer sides
    if (m_drawsSelf) drawFacets();
    if (!m_isTwoSided) pairEdges();
    for (int i = 0; i < m_edges.size() && goesOn(i); ++i)
      if (castsASide(m_edges[i])) drawSide(m_edges[i]);
  }

  void drawFacets() {
    Triangle triangle;
    for (int i = 0; i < m_facets.size() && goesOn(i); ++i) {
      XYZ normal;
      if (!(m_facings[i] == isLit || m_isTwoSided) || !getTriangle(i, &triangle) || !triangle.findNormal(&normal))
        continue;
      double const sun = normal.dot(m_sunlight);
      drawTriangle(triangle.a, triangle.b, triangle.c, findDirectionToEye(triangle.a).dot(normal) * sun >= 0);
      GContext::addNumExtrudedTriangles(1);
    }
  }

  // Leaves one edge where facets meet
  void pairEdges() {
    for (int i = 0; i + 1 < m_edges.size(); ++i) {
      if (m_edges[i].key() != m_edges[i + 1].key()) continue;
      m_edges[i].adjacentFacet = m_edges[i + 1].facet;
      m_edges[i + 1].adjacentFacet = m_edges[i].facet;
    }
    auto const hasSameKey = [](ShadowVolumeEdge const& a, ShadowVolumeEdge const& b) { return a.key() == b.key(); };
    m_edges.resize(int(std::unique(m_edges.begin(), m_edges.end(), hasSameKey) - m_edges.begin()));
  }

  bool castsASide(ShadowVolumeEdge const& edge) const {
    int const facing = m_facings[edge.facet];
    if (edge.adjacentFacet < 0) return m_isTwoSided || facing == isLit;
    int const other = m_facings[edge.adjacentFacet];
    return facing != other && (facing == isLit || other == isLit);
  }

  void drawSide(ShadowVolumeEdge const& edge) {
    bool const isOfShade = m_facings[edge.facet] != isLit;  // then it runs the other way round the lit part
    XYZ from(m_points[edge.first]), to(m_points[edge.second]);
    if (isOfShade) std::swap(from, to);
    bool const isBack = findDirectionToEye(from).dot((to - from).cross(m_extrusion)) < -tolerance;
    if (isBack) std::swap(from, to);
    drawTriangle(from, to, to + m_extrusion, !isBack);
    drawTriangle(from, to + m_extrusion, from + m_extrusion, !isBack);
    GContext::addNumExtrudedTriangles(2);
  }

  // --- Where the eye may stand in the shadow: closed solids, cut off before the eye and covered there

  void drawSolids() {
    SimplePlane const& near = m_planes[0];
    XYZ eye;
    m_view.getLocalEyePos(eye.data());
    double const reach = 2 * std::max(m_view.getNearDist(), m_view.getProjDist());
    double const shift = std::abs((eye - near.point).dot(near.normal)) < reach ? reach : planeTolerance;
    SimplePlane const cut{near.point + shift * near.normal, near.normal};

    Triangle triangle;
    for (int facet = 0; facet < m_facets.size() && goesOn(facet); ++facet) {
      if (m_isClosed && m_facings[facet] != isLit) continue;  // lies in the shadow of those that are
      if (!getTriangle(facet, &triangle)) continue;
      XYZ normal;
      if (!triangle.findNormal(&normal) || !(normal.dot(m_sunlight) < -tolerance)) std::swap(triangle.b, triangle.c);
      XYZ const corners[6] = {triangle.a,
                              triangle.b,
                              triangle.c,
                              triangle.a + m_extrusion,
                              triangle.b + m_extrusion,
                              triangle.c + m_extrusion};
      // the facet itself, its three sides, and the far end
      constexpr int triangles[8][3] = {{0, 1, 2}, {0, 5, 3}, {0, 2, 5}, {0, 3, 4},
                                       {0, 4, 1}, {1, 5, 2}, {1, 4, 5}, {3, 5, 4}};
      m_numCapPoints = 0;
      for (int i = 0; i < 8; ++i) {
        int const* const t = triangles[i];
        clipAndDraw(cut, {corners[t[0]], corners[t[1]], corners[t[2]]}, i > 0 || m_drawsSelf);
      }
      drawCap();
    }
  }

  void clipAndDraw(SimplePlane const& cut, XYZ const (&corners)[3], bool draws) {
    double distances[3];
    int sides[3];
    for (int i = 0; i < 3; ++i) {
      distances[i] = (corners[i] - cut.point).dot(cut.normal);
      sides[i] = distances[i] < -planeTolerance ? -1 : distances[i] > planeTolerance;
    }
    XYZ kept[6];
    int numKept = 0, numCapPoints = m_numCapPoints;
    bool fits = true;
    auto const addCapPoint = [&](XYZ const& point) {
      if (numCapPoints < maxCapPoints) m_capPoints[numCapPoints++] = point;
      else fits = false;
    };
    for (int i = 0; i < 3; ++i) {
      int const next = (i + 1) % 3;
      if (sides[i] >= 0) kept[numKept++] = corners[i];
      if (sides[i] == 0) addCapPoint(corners[i]);
      if (sides[i] * sides[next] < 0) {
        double const t = std::abs(distances[i] / (distances[i] - distances[next]));
        kept[numKept++] = (1 - t) * corners[i] + t * corners[next];
        addCapPoint(kept[numKept - 1]);
      }
    }
    if (!fits) dbgWarn(8, "GraphUtil/ShadowVolumeUtil", "The problem with clipping algorithm has been found.");
    bool const isPolygon = numKept == 3 || numKept == 4;
    if (isPolygon && fits && numCapPoints == m_numCapPoints + 2) m_numCapPoints = numCapPoints;
    if (!isPolygon || !draws) return;
    drawByOrientation(kept[0], kept[1], kept[2]);
    if (numKept == 4) drawByOrientation(kept[2], kept[3], kept[0]);
  }

  void drawByOrientation(XYZ const& a, XYZ const& b, XYZ const& c) {
    drawTriangle(a, b, c, findDirectionToEye(a).dot((b - c).cross(a - c)) >= -tolerance);
  }

  void drawCap() {
    if (m_numCapPoints == 0) return;
    if (m_numCapPoints % 2 || m_numCapPoints < 6)
      return dbgWarn(8, "GraphUtil/ShadowVolumeUtil", "Invalid intersection has been found.");
    XYZ const& apex = m_capPoints[1];
    auto const isAway = [&apex](XYZ const& p) { return (p - apex).dot(p - apex) >= tolerance * tolerance; };
    for (int i = 2; i < m_numCapPoints; i += 2)
      if (isAway(m_capPoints[i]) && isAway(m_capPoints[i + 1]))
        drawTriangle(apex, m_capPoints[i], m_capPoints[i + 1], false);
  }

  GContextZBuffer& m_context;
  GView const& m_view;
  GShadowVolumeDrawer* m_drawer;
  GZBufferAttrRenderNode m_attributes;
  bool m_isTwoSided, m_drawsSelf, m_isClosed = false;
  XYZ m_sunlight, m_extrusion;
  BoundedArr<SimplePlane, 6> m_planes;
  gfx::Reused<MeshArrays> m_arrays;
  Arr<double[3]>& m_points = m_arrays->points;
  Arr<int[3]>& m_facets = m_arrays->facets;
  Arr<int>& m_facings = m_arrays->facings;
  Arr<ShadowVolumeEdge>& m_edges = m_arrays->edges;
  static constexpr int maxCapPoints = 24;
  XYZ m_capPoints[maxCapPoints];  // two for each triangle that was cut
  int m_numCapPoints = 0;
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
