/*
 * Walks an array of face owners with a pair of pointers and, if wanted, goes through the regions
 * of a face before the next face. Inside regions, m_parent keeps the face and m_parentEnd the end
 * of the outer array, so there is one level of nesting. The array must stay as it is during the
 * walk.
 */
#include "GNodes/Faces/GFaceIter.h"
#include <algorithm>

ConstGFaceIter::ConstGFaceIter(GBRep const* brep, bool activeOnly, bool withRegions) : m_activeOnly(activeOnly) {
  if (brep) init(brep, 0, withRegions);
  else m_withRegions = withRegions;
}

void ConstGFaceIter::init(OwnerArr<GFace> const* faces, int startIndex, bool withRegions) {
  m_current = faces->begin() + std::clamp(startIndex, 0, faces->size());
  m_end = faces->end();
  m_parent = m_parentEnd = nullptr;
  m_withRegions = withRegions;
  if (!isWanted()) increment();
}

void ConstGFaceIter::increment() {
  do step();
  while (!isWanted());
}

void ConstGFaceIter::step() {
  if (isDone()) return;
  if (m_withRegions && !m_parent) {  // into the regions of this face
    m_parent = m_current;
    m_parentEnd = m_end;
    GFace const* const face = data();
    m_current = face ? face->m_faceRegions.begin() : nullptr;
    m_end = face ? face->m_faceRegions.end() : nullptr;
  } else ++m_current;
  // A null face or one without regions is done at once, so the same step goes on to m_parent + 1.
  if (m_parent && isDone()) {  // and back to the next face
    m_current = m_parent + 1;
    m_end = m_parentEnd;
    m_parent = m_parentEnd = nullptr;
  }
}

bool ConstGFaceIter::isFaceRegion(GFace const** parent) const {
  if (parent) *parent = m_parent ? m_parent->get() : nullptr;
  return m_parent != nullptr;
}

void ConstGFaceRegionIter::init(GFace const* face) {
  m_current = face ? face->m_faceRegions.begin() : nullptr;
  m_end = face ? face->m_faceRegions.end() : nullptr;
}
