/*
 * Implements a node that owns at most one other node and presents it as its only sub-node, at
 * index 0.
 */
#include "GNodes/Tree/GLinkFilter.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GLinkFilter) {
  list.base<GNode>();
  list.version(1);
  list.member("m_subNode", &GLinkFilter::m_subNode);
}

// as_const selects the const overload; without it this function would call itself endlessly.
GNode* GLinkFilter::getSubNode(int index) { return const_cast<GNode*>(std::as_const(*this).getSubNode(index)); }

GNode const* GLinkFilter::getSubNode(int index) const {
  if (index != 0) dbgCrash("GNodes/GLinkFilter");
  return m_subNode.get();
}

Owner<GNode> GLinkFilter::detachSubNode(GNode* node) {
  // Null is accepted only while nothing is held.
  if (node != m_subNode.get()) dbgCrash("GNodes/GLinkFilter");
  return std::move(m_subNode);
}

void GLinkFilter::dump(ADumpContext& out) const {
  out.printf("Link Filter\n");
  if (m_subNode) m_subNode->dump(out);
}
