#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeLoop.h"
#include "GNodes/Faces/GFace.h"

ConstGEdgeIter::ConstGEdgeIter(GFace const* face)
  : m_face(face), m_edge(face ? firstEdge(face->getFirstLoop()) : nullptr), m_allLoops(true) {}

ConstGEdgeIter::ConstGEdgeIter(GEdgeLoop const* loop)
  : m_face(loop ? loop->getFace() : nullptr), m_edge(firstEdge(loop)) {}

ConstGEdgeIter::ConstGEdgeIter(GEdge const* edge, GFace const* face) : m_face(face), m_stop(edge), m_edge(edge) {}

void ConstGEdgeIter::init(GEdge const* edge, GFace const* face) {
  *this = ConstGEdgeIter();
  m_face = face;
  m_edge = edge;
}

GEdge const* ConstGEdgeIter::firstEdge(GEdgeLoop const* loop) {
  while (loop && (loop->isEmpty() || !loop->next())) loop = loop->getNextLoop();
  return loop && !loop->next()->isLoop() ? static_cast<GEdge const*>(loop->next()) : nullptr;
}

void ConstGEdgeIter::increment() {
  if (!m_edge) return;
  int const side = m_edge->whichFace(m_face);
  // an edge of another face: a broken ring ends here
  GEdgeBase const* const next = side < 0 ? nullptr : m_edge->nextPtr(side);
  if (!next) m_edge = nullptr;
  else if (!next->isLoop()) m_edge = static_cast<GEdge const*>(next);
  else if (m_allLoops) m_edge = firstEdge(static_cast<GEdgeLoop const*>(next)->getNextLoop());
  else if (m_stop) m_edge = firstEdge(static_cast<GEdgeLoop const*>(next));
  else m_edge = nullptr;
  if (m_edge == m_stop) m_edge = nullptr;
}
