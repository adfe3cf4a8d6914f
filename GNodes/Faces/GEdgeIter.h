#pragma once
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeLoop.h"

// Walks the edges of a face in the order of its loops:
//   for (ConstGEdgeIter it(face); !it.isDone(); it.increment()) it.data()->...
// Links may come from damaged files, so a ring ends also where it is broken, or when it never gets back to its head.
class ConstGEdgeIter {
public:
  ConstGEdgeIter() = default;                            // done
  explicit ConstGEdgeIter(GFace const* face);            // all edges of all loops
  explicit ConstGEdgeIter(GEdgeLoop const* loop);        // those of that loop, or of the next that isn't empty
  ConstGEdgeIter(GEdge const* edge, GFace const* face);  // once round the loop of the edge, from there on
  template<class... From> void construct(From... from) { *this = ConstGEdgeIter(from...); }
  void init(GEdge const* edge, GFace const* face);  // from the edge to the end of its loop
  void increment();
  bool isDone() const { return !m_edge; }
  GEdge const* data() const { return m_edge; }
private:
  void enter(GEdgeLoop const* loop);  // the first loop from there on that isn't empty
  void step(GEdge const* edge);
  GFace const* m_face = nullptr;
  GEdgeLoop const* m_loop = nullptr;  // that is walked; null when the walk began at an edge
  GEdge const* m_stop = nullptr;
  GEdge const* m_edge = nullptr;
  GEdge const* m_milestone = nullptr;  // an edge passed before: to meet it again is to go in circles
  unsigned m_numSteps = 0;
  bool m_allLoops = false;
};

class GEdgeIter : public ConstGEdgeIter {
public:
  GEdgeIter() = default;
  explicit GEdgeIter(GFace* face) : ConstGEdgeIter(face) {}
  explicit GEdgeIter(GEdgeLoop* loop) : ConstGEdgeIter(loop) {}
  GEdgeIter(GEdge* edge, GFace* face) : ConstGEdgeIter(edge, face) {}
  void init(GEdge* edge, GFace* face) { ConstGEdgeIter::init(edge, face); }
  GEdge* data() const { return const_cast<GEdge*>(ConstGEdgeIter::data()); }
};
