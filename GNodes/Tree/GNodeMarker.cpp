/*
 * Walks a tree and resets each visited node through mark: the tag becomes -1 and the reference
 * flag falls unless a switch keeps them, while the handle flag falls in any case. The visit
 * methods decide which switch protects the tag, then go on to the subnodes. An instance is itself
 * marked even where its contents are left alone.
 */
#include "GNodes/Tree/GNodeMarker.h"
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Placement/GInstance.h"

constinit GVisitorActionMap const GNodeMarker::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&GNodeMarker::visitGNode>();
  map.add<&GNodeMarker::visitGBRep>();
  map.add<&GNodeMarker::visitGFace>();
});

GNodeMarker::GNodeMarker(GNodeMarker const& parent, GNode const& node)
  : GVisitorOf(parent, node), m_keepTags(parent.m_keepTags), m_keepFaceTags(parent.m_keepFaceTags),
    m_keepRefs(parent.m_keepRefs), m_markEmbedded(parent.m_markEmbedded) {}

void GNodeMarker::mark(GNode const& constNode, bool keepTag) const {
  GNode& node = const_cast<GNode&>(constNode);  // visitors see const nodes; this one is there to change them
  if (!keepTag) node.setTag(-1);
  if (!m_keepRefs) node.setReference(false);
  node.setHandle(false);
}

void GNodeMarker::visitGNode(GNode const& node) {
  mark(node, m_keepTags);
  GNodeType const type = node.getGNodeType();
  bool const isShared =
      gfx::isOfType(type, GNodeType::GInstance)
          ? !m_markEmbedded || !static_cast<GInstance const&>(node).hasEmbeddedViewSpecificSymbolGRep()
          : type == GNodeType::GKvoLink;
  if (!isShared) traverseSubnodesOf(node);
}

void GNodeMarker::visitGBRep(GBRep const& brep) {
  mark(brep, m_keepTags || m_keepFaceTags);
  if (!m_keepTags) const_cast<GBRep&>(brep).unsetGeometryTag();
  traverseSubnodesOf(brep);
}

void GNodeMarker::visitGFace(GFace const& face) {
  mark(face, m_keepTags || m_keepFaceTags);
  for (ConstGEdgeIter it(&face); !it.isDone(); it.increment())
    if (it.data()->isPreferredFace(&face)) mark(*it.data(), m_keepTags);  // so an edge between two faces is marked once
  traverseSubnodesOf(face);
}
