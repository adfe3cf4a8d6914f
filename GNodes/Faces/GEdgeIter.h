#pragma once

class GEdge;
class GEdgeLoop;
class GFace;

// Walks the edges of a face in the order of its loops:
//   for (ConstGEdgeIter it(face); !it.isDone(); it.increment()) it.data()->...
class ConstGEdgeIter {
public:
  ConstGEdgeIter() = default;                            // done
  explicit ConstGEdgeIter(GFace const* face);            // all edges of all loops
  explicit ConstGEdgeIter(GEdgeLoop const* loop);        // those of that loop, or of the next that isn't empty
  ConstGEdgeIter(GEdge const* edge, GFace const* face);  // once round the loop of the edge, from there on
  void init(GEdge const* edge, GFace const* face);       // from the edge to the end of its loop
  void increment();
  bool isDone() const { return !m_edge; }
  GEdge const* data() const { return m_edge; }
private:
  static GEdge const* firstEdge(GEdgeLoop const* loop);  // of the first loop from there on that isn't empty
  GFace const* m_face = nullptr;
  GEdge const* m_stop = nullptr;
  GEdge const* m_edge = nullptr;
  bool m_allLoops = false;
};
