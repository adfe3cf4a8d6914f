/*
 * Builds the records of one draw from others, with new marks or without the consolidated list.
 */
#include "GNodes/Tree/GRepHolder.h"

GRepHolder::GRepHolder(GRep const* grep, ViewElemRec const* record, SiftLayer layer, bool drawAfterInstanced,
                       bool cropBoundary)
  : m_grep(grep), m_viewElemRec(record), m_siftLayer(layer) {
  setDrawAfterInstanced(drawAfterInstanced);
  setCropBoundary(cropBoundary);
}

GRepHolder::GRepHolder(GRepHolder const& other, bool inside, ViewDetailLevel::Enum level, bool drawBBox, bool drawPoint,
                       bool dropFaces, bool drawLine, unsigned maxDim)
  : GRepHolder(other) {
  setInside(inside);
  setViewDetailLevel(level);
  setDrawBBox(drawBBox);
  setDrawPoint(drawPoint);
  setDropFaces(dropFaces);
  setDrawLine(drawLine);
  setMaxDim(maxDim);
}

void GRepHolder::assign(GRepHolder const& other, bool withConsolidated) {
  // The other record may stand in this one's own list, so that list must live until all fields are
  // read. The new list waits here and is swapped in last. Without consolidated ones, the own list
  // is swapped out and back unchanged.
  Arr<GRepHolder> consolidated;
  if (withConsolidated) consolidated = other.m_consolidated;
  else consolidated.swap(m_consolidated);
  m_grep = other.m_grep;
  m_viewElemRec = other.m_viewElemRec;
  m_siftLayer = other.m_siftLayer;
  m_nonTransparentSiftLayer = other.m_nonTransparentSiftLayer;
  m_id = other.m_id;
  m_drawFlags = other.m_drawFlags;
  m_traversalFlags = other.m_traversalFlags;
  m_consolidated.swap(consolidated);
}
