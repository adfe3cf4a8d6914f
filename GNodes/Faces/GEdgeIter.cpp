/*
 * Steps through the rings of edges that bound a face, following nextPtr on the side that belongs
 * to the face. enter picks a loop that has edges, step accepts an edge or ends the walk, and
 * increment chooses between them where a ring closes or breaks.
 */
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include <bit>

ConstGEdgeIter::ConstGEdgeIter(GFace const* face) : m_face(face), m_allLoops(true) {
  if (face) enter(face->getFirstLoop());
}

ConstGEdgeIter::ConstGEdgeIter(GEdgeLoop const* loop) : m_face(loop ? loop->getFace() : nullptr) { enter(loop); }

ConstGEdgeIter::ConstGEdgeIter(GEdge const* edge, GFace const* face) : m_face(face), m_stop(edge), m_edge(edge) {}

void ConstGEdgeIter::init(GEdge const* edge, GFace const* face) {
  *this = ConstGEdgeIter();
  m_face = face;
  m_edge = edge;
}

void ConstGEdgeIter::enter(GEdgeLoop const* loop) {
  while (loop && (!loop->next() || loop->next()->isLoop())) loop = loop->getNextLoop();
  m_loop = loop;
  m_edge = loop ? static_cast<GEdge const*>(loop->next()) : nullptr;
  m_milestone = nullptr;
  m_numSteps = 0;
}

void ConstGEdgeIter::step(GEdge const* edge) {
  m_edge = edge == m_stop || edge == m_milestone ? nullptr : edge;
  // Steps 1, 2, 4, 8 and so on set it: a ring of 5 edges without a head is noticed at step 13.
  if (std::has_single_bit(++m_numSteps)) m_milestone = edge;  // farther and farther apart, so any circle is found
}

void ConstGEdgeIter::increment() {
  if (!m_edge) return;
  int const side = m_edge->whichFace(m_face);
  GEdgeBase const* const next = side < 0 ? nullptr : m_edge->nextPtr(side);
  bool const atEnd = !next || next->isLoop();
  if (!atEnd) step(static_cast<GEdge const*>(next));
  else m_edge = nullptr;

  if (!m_edge && m_allLoops) enter(m_loop->getNextLoop());
  else if (atEnd && next && m_stop) {  // over the loop's head to its first edge
    // An edge alone in its loop meets m_stop here, which ends the walk.
    GEdgeBase const* const first = static_cast<GEdgeLoop const*>(next)->next();
    if (first && !first->isLoop()) step(static_cast<GEdge const*>(first));
  }
}
