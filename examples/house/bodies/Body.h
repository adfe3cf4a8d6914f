#pragma once
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeLoop.h"
#include "platform/geometry/Trf.h"
#include <vector>

class BodyFace;

// Solid bodies with plane and cylindrical faces. An application would take them from its modeller; these are made by
// extrude and cylinder.

class BodyEdge : public GEdge {
public:
  DECLARE_RUNTIME_CLASS(BodyEdge);
  BodyEdge() = default;
  explicit BodyEdge(int numPoints);
  void join(int side, BodyFace& face, GEdgeBase* previous, std::vector<XYZ> const& points);
  void setNext(int side, GEdgeBase* next) { m_next[side] = next; }
  Err evalXyz(double t, double xyz[3]) const override;
  Err evalRefinedEdgePointForGraphics(double uv0[2], double uv1[2], double const* duv0,
                                      double const* duv1) const override;
};

class BodyLoop : public GEdgeLoop {
public:
  DECLARE_RUNTIME_CLASS(BodyLoop);
  explicit BodyLoop(GFace* face = nullptr) : GEdgeLoop(face) {}
  void append(BodyEdge& edge, int side, std::vector<XYZ> const& points);
  void setNextLoop(BodyLoop* loop) { m_nextLoop = loop; }
  void storeEnvelope() { calculateEnvelope(&m_Envelope); }
  int classifyPnt(double const uv[2], double tol) const override;
};

class Body : public GBRep {
public:
  DECLARE_RUNTIME_CLASS(Body);

  // The points of each edge in space, from one end to the other: two of a straight one. Points of a curve are equally
  // spaced in its parameter.
  using Edges = std::vector<std::vector<XYZ>>;
  // A face, and its loops: numbers of edges, ~n for one that is run from its end to its start. The outer loop runs
  // counter-clockwise as seen from outside, holes clockwise; so each edge is run once this way and once that way.
  struct FacePlan {
    BodyFace* face;  // taken over
    std::vector<std::vector<int>> loops;
  };
  Body() = default;
  Body(Edges const& edges, std::vector<FacePlan> const& faces);

  void hideSeams();  // edges between two halves of one cylinder, where nothing is to be seen
  Owner<GBRep> copyBRep() const override;
  int allEdgeCount() const override { return m_edges.size(); }
private:
  GEdge* getEdgeForIdx_DO_NOT_USE(int i) override { return m_edges[i].get(); }
  OwnerArr<BodyEdge> m_edges;
};

// Loops in the xy plane of the place, the outer one counter-clockwise, holes clockwise, raised along its z axis.
Owner<Body> extrude(std::vector<std::vector<UV>> const& loops, Trf const& place, double depth);
// Stands on the origin of the place. Its top rises by the slope along the y axis.
Owner<Body> cylinder(Trf const& place, double radius, double height, double slope = 0);
