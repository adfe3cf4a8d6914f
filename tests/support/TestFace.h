/*
 * Makes a face from loops of (u, v) corners, with geometry simple enough to work out by hand. One
 * formula in evaluate maps (u, v) to a plane, a cylinder or a ruled surface, as the frame says;
 * the edges get their points from it, and projectPoint goes the other way. The constructor builds
 * the loops and their edges, links them into rings and gathers the envelope in (u, v). The loops
 * own each other as a chain that starts at the face, while the edges belong to an array of the
 * face.
 */
#pragma once
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeLoop.h"
#include "GNodes/Faces/GFace.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include <cmath>
#include <vector>

// A face of any outline, with or without holes, on a plane, rolled round a cylinder, or twisted. Its edges are straight
// in (u, v) and belong to no other face.
class TestFace : public GFace {
public:
  using Polygon = std::vector<UV>;
  struct Frame {
    XYZ origin, x{1, 0, 0}, y{0, 1, 0};  // of any length. The normal is x x y
    double radius = 0;                   // not 0: u is an angle round the y axis, which runs through the origin
    XYZ twist{};                         // not 0: x changes by it with each v, and y with each u. A ruled face
  };
  explicit TestFace(std::vector<Polygon> const& loops) : TestFace(loops, Frame()) {}
  TestFace(std::vector<Polygon> const& loops, Frame const& frame) : m_frame(frame) {
    // Points at the owner to be filled next: first that of the face, then the one inside the loop
    // just added. The chain thus keeps the order of the argument.
    Owner<GEdgeLoop>* place = &m_pFirstLoop;
    for (Polygon const& corners : loops) {
      auto* const loop = new Loop(this, corners, m_edges);
      *place = loop;
      place = &loop->following();
      for (UV const& corner : corners) m_envelope.updateEnvelopeForPnt(corner.data());
    }
  }
  // The loops go while m_edges still holds the edges they are linked to. Left to the base class,
  // they would go after the edges, since the members of a derived class are destroyed before its
  // base.
  ~TestFace() override { m_pFirstLoop = nullptr; }
  // The index runs on through all loops: with a square and then a triangular hole, 0 to 3 are the
  // square and 4 to 6 the hole.
  GEdge& edge(int index) { return *m_edges[index]; }
  void bend(int edge) { m_edges[edge]->addMiddle(); }  // it has an inner point then, as only curves have

  SurfaceType getSurfaceType() const override {
    // A radius wins over a twist when both are set.
    return m_frame.radius != 0 ? Surf_Cylinder : m_frame.twist.isZero() ? Surf_Plane : Surf_Ruled;
  }
  bool isPlanar() const override { return getSurfaceType() == Surf_Plane; }
  Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const override {
    // Without a radius the point is origin + u x + v y + u v twist, so the derivatives are x + v
    // twist and y + u twist. With the default axes and a twist of (0, 0, 1), (2, 3) goes to (2, 3,
    // 6).
    XYZ const x = m_frame.x + uv[1] * m_frame.twist, y = m_frame.y + uv[0] * m_frame.twist, z = x.cross(y);
    XYZ du = x, p = m_frame.origin + uv[0] * m_frame.x + uv[1] * y, n = z;
    if (m_frame.radius != 0) {
      // At u = 0 this points along x cross y, and at pi/2 along x. It isn't scaled, so the radius
      // is true only if x and y are perpendicular and of length 1.
      XYZ const outwards = std::sin(uv[0]) * x + std::cos(uv[0]) * z;
      p = m_frame.origin + m_frame.radius * outwards + uv[1] * y;
      du = m_frame.radius * (std::cos(uv[0]) * x - std::sin(uv[0]) * z);
      n = outwards;
    }
    if (point) std::copy_n(p.data(), 3, point);
    if (d1) std::copy_n(du.data(), 3, d1[0]), std::copy_n(y.data(), 3, d1[1]);
    // The derivatives keep their lengths; only the normal is made a unit vector.
    if (normal) vecUnit(n.data(), normal);
    return ErrNone;
  }
  Err evaluateAtReferencePoint(double* point, double (*d1)[3], double* normal) const override {
    double middle[2] = {0, 0};
    // The middle of the envelope may lie in a hole or outside a concave outline.
    m_envelope.getCenter(middle);
    return evaluate(middle, point, d1, normal);
  }
  Err getUVEnvelope(Envelope* envelope) const override {
    *envelope = m_envelope;
    // Without any corner the envelope was never set, and the call fails.
    return m_envelope.isSet() ? ErrNone : ErrFailed;
  }
  Err projectPoint(double const point[3], double uv[2]) const override {  // ruled faces: as if they were flat
    XYZ const p = XYZ(point) - m_frame.origin;
    findVecComponents2(p.data(), m_frame.x.data(), m_frame.y.data(), &uv[0], &uv[1]);
    // Undoes evaluate: the part along x belongs to the sine and that along the normal to the
    // cosine, hence this order. A point at distance r along x gives atan2(r, 0) = pi/2. The angle
    // lies between -pi and pi, so a u beyond that comes back a full turn off.
    if (m_frame.radius != 0) uv[0] = std::atan2(p.dot(m_frame.x), p.dot(m_frame.x.cross(m_frame.y)));
    return ErrNone;
  }
  Err isConcave(bool* concave) const override {
    *concave = false;
    return ErrNone;
  }
  // The directions must agree with evaluate: x cross y at angle 0, x a quarter turn on. They are
  // filled in for other faces too, so only the result tells whether this is a cylinder.
  bool getCylinder(int* angleParam, double axis[3], double origin[3], double dir0[3], double dir90[3]) const override {
    *angleParam = 0;
    std::copy_n(m_frame.y.data(), 3, axis);
    std::copy_n(m_frame.origin.data(), 3, origin);
    std::copy_n(m_frame.x.cross(m_frame.y).data(), 3, dir0);
    std::copy_n(m_frame.x.data(), 3, dir90);
    return m_frame.radius != 0;
  }
  // On a cylinder the lines of fixed u run along the axis, while those of fixed v are arcs. Planes
  // and ruled faces are straight both ways, because their formula is linear in u and in v.
  Err isParamLineStraight(int fixedParam, double, bool* straight) const override {
    *straight = m_frame.radius == 0 || fixedParam == 0;
    return ErrNone;
  }
  bool intersectWithLine(GLine const* line, Arr<double[2]>* uvs, double, bool, Arr<Edge const*>*, Arr<double>* params,
                         Arr<double>*, bool*) const override {  // of planes
    XYZ start, dir;
    line->evaluate(false, 0, start.data(), dir.data(), nullptr, nullptr);
    XYZ const normal = m_frame.x.cross(m_frame.y);
    // For the plane z = 0, a start at (0, 0, 5) and a direction of (0, 0, -1), t is -5 / -1 = 5. A
    // parallel line makes it infinite or NaN, but the next line returns before it is used. The
    // whole plane is cut, so hits outside the outline count.
    double const slope = normal.dot(dir), t = normal.dot(m_frame.origin - start) / slope;
    if (std::abs(slope) < 1e-12) return false;
    *params->extend() = t;
    projectPoint((start + t * dir).data(), *uvs->extend());
    return true;
  }

  // what hatches don't ask
  bool facet(FacetCntrl&, Owner<FacetedTopology>&) const override { return false; }
  bool isEdgeOn(double const[3]) const override { return false; }
  bool isCulledForDirection(double const[3], bool) const override { return false; }
  void computeSilhouettes(SilhouetteViewInfo const&, OwnerArr<GPolyLine>*, Arr<GEdge*>*, Arr<double>*,
                          Arr<Arr<double[2]>>*, OwnerArr<GPolyLine>*) const override {}
  Err computeSilhouetteDirection(double const[2], double const[3], double[3]) const override { return ErrFailed; }
  Err computeFaceNormalCurvature(double const[2], double const[3], double*) const override { return ErrFailed; }
  Err mayHaveConvexities(bool* answer) const override {
    *answer = false;
    return ErrNone;
  }
  Err findInteriorExtremaInDirection(Arr<double[3]> const&, Arr<Arr<double[2]>>*, Arr<Arr<double[2]>>*) const override {
    return ErrFailed;
  }

private:
  struct Side : GEdge {
    Side(TestFace* face, UV const& from, UV const& to) {
      m_pFace[0] = face;
      EdgePnt ends[2];
      std::copy_n(from.data(), 2, ends[0].uv[0]);
      std::copy_n(to.data(), 2, ends[1].uv[0]);
      setFirstEdgePnt(ends[0]);
      setLastEdgePnt(ends[1]);
    }
    Err evalXyz(double t, double xyz[3]) const override {
      double uv[2];
      for (int i = 0; i < 2; ++i) uv[i] = (1 - t) * getEdgePnt(0).uv[0][i] + t * getEdgePnt(1).uv[0][i];
      return m_pFace[0]->evaluate(uv, xyz, nullptr, nullptr);
    }
    void addMiddle() {
      EdgePnt middle;
      evalUV(0.5, &middle);
      m_interiorEdgePnts.append(middle);
    }
    void join(GEdgeBase* before, GEdgeBase* after) {
      m_prev[0] = before;
      m_next[0] = after;
    }
  };
  struct Loop : GEdgeLoop {
    Loop(TestFace* face, Polygon const& corners, OwnerArr<Side>& edges) : GEdgeLoop(face) {
      int const first = edges.size(), count = int(corners.size());
      // The modulo closes the outline: four corners give the sides 0-1, 1-2, 2-3 and 3-0. The
      // first corner must therefore not be repeated at the end.
      for (int i = 0; i < count; ++i) edges.append(Owner(new Side(face, corners[i], corners[(i + 1) % count])));
      // A second pass, since each edge needs the one after it to exist. The loop itself closes the
      // ring, as the neighbour before the first edge and after the last.
      for (int i = 0; i < count; ++i)
        edges[first + i]->join(i == 0 ? static_cast<GEdgeBase*>(this) : edges[first + i - 1].get(),
                               i == count - 1 ? static_cast<GEdgeBase*>(this) : edges[first + i + 1].get());
      if (count > 0) m_next = edges[first].get(), m_prev = edges.back().get();
      for (UV const& corner : corners) m_Envelope.updateEnvelopeForPnt(corner.data());
    }
    int classifyPnt(double const[2], double) const override { return 0; }
    Owner<GEdgeLoop>& following() { return m_nextLoop; }
  };
  Frame m_frame;
  Envelope m_envelope;
  OwnerArr<Side> m_edges;
};
