#include "examples/house/bodies/Body.h"
#include "examples/house/bodies/BodyFace.h"
#include "platform/objects/MemberList.h"
#include "platform/objects/ObjectStore.h"
#include <cmath>
#include <numbers>

DEFINE_STORED_CLASS(BodyEdge) { list.base<GEdge>(); }
DEFINE_STORED_CLASS(BodyLoop) { list.base<GEdgeLoop>(); }
DEFINE_STORED_CLASS(Body) {
  list.base<GBRep>();
  list.member("edges", &Body::m_edges);
}

BodyEdge::BodyEdge(int numPoints) {
  m_interiorEdgePnts.resize(numPoints - 2);
  setFirstEdgePntIsSet(true);
  setLastEdgePntIsSet(true);
}

void BodyEdge::join(int side, BodyFace& face, GEdgeBase* previous, std::vector<XYZ> const& points) {
  m_pFace[side] = &face;
  m_prev[side] = previous;
  for (int i = 0; i < numEdgePnts(); ++i)
    face.projectPoint(points[std::size_t(i)].data(), getEdgePntForWrite(i).uv[side]);
}

// Edge points are equally spaced in the angle of a cylinder, so a cubic between them has the right angle, but not the
// right height when a plane cuts the cylinder at a slant: the point moves along the cylinder to the plane.
Err BodyEdge::evalRefinedEdgePointForGraphics(double uv0[2], double uv1[2], double const*, double const*) const {
  int const round = m_pFace[0]->isPlanar() ? 1 : 0;
  GFace const &cylinder = *m_pFace[round], &plane = *m_pFace[1 - round];
  if (cylinder.isPlanar() || !plane.isPlanar()) return ErrNone;  // straight
  double *const uv = round == 0 ? uv0 : uv1, *const uvOnPlane = round == 0 ? uv1 : uv0;
  XYZ point, onPlane, normal;
  double along[2][3];
  cylinder.evaluate(uv, point.data(), along, nullptr);
  plane.evaluateAtReferencePoint(onPlane.data(), nullptr, normal.data());
  XYZ const axis(along[1]);
  point = point + (onPlane - point).dot(normal) / axis.dot(normal) * axis;
  cylinder.projectPoint(point.data(), uv);
  return plane.projectPoint(point.data(), uvOnPlane);
}

Err BodyEdge::evalXyz(double t, double xyz[3]) const {
  EdgePnt point;
  if (Err const err = evalUV(t, &point); err != ErrNone) return err;
  if (m_pFace[0] && m_pFace[1]) evalRefinedEdgePointForGraphics(point.uv[0], point.uv[1], nullptr, nullptr);
  int const side = m_pFace[0] ? 0 : 1;
  return m_pFace[side] ? m_pFace[side]->evaluate(point.uv[side], xyz, nullptr, nullptr) : ErrFailed;
}

void BodyLoop::append(BodyEdge& edge, int side, std::vector<XYZ> const& points) {
  edge.join(side, static_cast<BodyFace&>(*m_pFace), m_prev, points);
  if (isEmpty()) m_next = &edge;
  else {
    BodyEdge& last = static_cast<BodyEdge&>(*m_prev);
    last.setNext(last.whichFace(m_pFace), &edge);
  }
  edge.setNext(side, this);
  m_prev = &edge;
}

int BodyLoop::classifyPnt(double const uv[2], double tol) const {
  return pntOnPolygon(uv, tol) ? 2 : pntInsidePolygon(uv, nullptr, nullptr, nullptr);
}

Body::Body(Edges const& edges, std::vector<FacePlan> const& faces) {
  for (auto const& points : edges) {
    m_edges.append(Owner<BodyEdge>(new BodyEdge(int(points.size()))));
    m_edges.back()->setTag(m_edges.size() - 1);
  }
  for (FacePlan const& plan : faces) {
    m_pFaces.append(Owner<GFace>(plan.face));
    plan.face->setTag(m_edges.size() + m_pFaces.size() - 1);
    BodyLoop* last = nullptr;
    for (auto const& uses : plan.loops) {
      BodyLoop* const loop = new BodyLoop(plan.face);
      if (last) last->setNextLoop(loop);
      else plan.face->setFirstLoop(loop);
      last = loop;
      for (int use : uses) {
        int const edge = use < 0 ? ~use : use;
        loop->append(*m_edges[edge], use < 0 ? 1 : 0, edges[std::size_t(edge)]);
      }
      loop->storeEnvelope();
    }
  }
}

void Body::hideSeams() {
  for (Owner<BodyEdge> const& edge : m_edges)
    if (!edge->getFace(0)->isPlanar() && !edge->getFace(1)->isPlanar()) edge->setVisibleType(VisType_Never);
}

Owner<GBRep> Body::copyBRep() const { return copyObject(this); }

Owner<Body> extrude(std::vector<std::vector<UV>> const& loops, Trf const& place, double depth) {
  XYZ const x = place.getColumn(0), y = place.getColumn(1), up = depth * place.getColumn(2);
  XYZ const bottom = place.getTranslation(), top = bottom + up;
  Body::Edges edges;
  // first the ends: their loops are gathered on the way
  std::vector<Body::FacePlan> faces{{new PlaneFace(top, x, y), {}}, {new PlaneFace(bottom, y, x), {}}};
  for (auto const& loop : loops) {
    int const n = int(loop.size()), first = int(edges.size());
    // Of corner i: the edge at the bottom to the next one, that at the top, and the one between the two
    auto const lower = [&](int i) { return first + 3 * (i % n); };
    auto const upper = [&](int i) { return lower(i) + 1; };
    auto const upright = [&](int i) { return lower(i) + 2; };
    std::vector<int> topLoop, bottomLoop;
    for (int i = 0; i < n; ++i) {
      auto const corner = [&](int k) {
        UV const p = loop[std::size_t(k % n)];
        return place.transformPoint({p.u, p.v, 0});
      };
      XYZ const a = corner(i), b = corner(i + 1);
      edges.insert(edges.end(), {{a, b}, {a + up, b + up}, {a, a + up}});
      topLoop.push_back(upper(i));
      bottomLoop.push_back(~lower(n - 1 - i));
      XYZ along;
      (b - a).unit(&along);
      faces.push_back(
          {new PlaneFace(a, along, place.getColumn(2)), {{lower(i), upright(i + 1), ~upper(i), ~upright(i)}}});
    }
    faces[0].loops.push_back(topLoop);
    faces[1].loops.push_back(bottomLoop);
  }
  return Owner<Body>(new Body(edges, faces));
}

Owner<Body> cylinder(Trf const& place, double radius, double height, double slope) {
  constexpr double pi = std::numbers::pi;
  // So fine that the stored points keep 1/16 inch: levels of detail count on it, and leave some of them out.
  double const widest = 2 * std::acos(1 - std::min(1 / (192 * radius), 1.0));
  int const numSegments = 12 * std::max(1, int(std::ceil(pi / widest / 12)));  // of half a circle
  auto const bottom = [&](double u) { return place.transformPoint({radius * std::cos(u), radius * std::sin(u), 0}); };
  auto const top = [&](double u) { return bottom(u) + (height + slope * radius * std::sin(u)) * place.getColumn(2); };
  auto const arc = [&](auto const& point, double from) {
    std::vector<XYZ> points;
    for (int i = 0; i <= numSegments; ++i) points.push_back(point(from + pi * i / numSegments));
    return points;
  };
  // Two halves, A from 0 to 180 degrees and B from there on. They meet in the edges back and front.
  enum { BottomA, BottomB, TopA, TopB, Back, Front };
  Body::Edges const edges{arc(bottom, 0), arc(bottom, pi),       arc(top, 0),
                          arc(top, pi),   {bottom(pi), top(pi)}, {bottom(0), top(0)}};
  XYZ const x = place.getColumn(0), y = place.getColumn(1), z = place.getColumn(2), base = place.getTranslation();
  XYZ slanted;
  (y + slope * z).unit(&slanted);
  std::vector<Body::FacePlan> const faces{{new CylinderFace(base, x, y, radius, 0), {{BottomA, Back, ~TopA, ~Front}}},
                                          {new CylinderFace(base, x, y, radius, pi), {{BottomB, Front, ~TopB, ~Back}}},
                                          {new PlaneFace(base + height * z, x, slanted), {{TopA, TopB}}},
                                          {new PlaneFace(base, y, x), {{~BottomB, ~BottomA}}}};
  return Owner<Body>(new Body(edges, faces));
}
