/*
 * Walks a tree and brings the model flag of its nodes to one value, or warns where it differs. The
 * value is settled at the first node and handed down from visitor to visitor; treat then compares,
 * and changes or warns.
 */
#include "GNodes/Tree/ModelGNodeSetter.h"
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GEdge.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"

constinit GVisitorActionMap const ModelGNodeSetter::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&ModelGNodeSetter::visitGNode>();
  map.add<&ModelGNodeSetter::visitGBRep>();
  map.addAction(GNodeType::GInstance, map.actionOf<&ModelGNodeSetter::visitGInstance>());
});

ModelGNodeSetter::ModelGNodeSetter(ModelGNodeSetter const& parent, GNode const& node)
  : GVisitorOf(parent, node), m_value(parent.m_value), m_unset(parent.m_unset), m_check(parent.m_check),
    m_source(parent.m_source) {
  // Only the visitor for the first node decides; those below inherit its value. With m_unset it is
  // false, whatever the source says.
  if (parent.isOriginal()) m_value = !m_unset && (m_source ? *m_source : node).isModelGNode();
}

void ModelGNodeSetter::traverseToUnset(GNode const& node) {
  m_unset = true;
  traverse(node);
}

static void warn(int line, GNode const& node) {
  dbgWarn(8, {"GraphUtil/ModelGNodeSetter", line}, "modelGNode flag is not properly set: %s",
          node.getInfoString(true).toUtf8().c_str());
}

void ModelGNodeSetter::traverseToCheck(GNode const& node, bool expected) {
  m_check = true;
  // The walk expects the first node's own flag below it, so that flag is compared with the
  // expected one beforehand. If it differs, there is one warning and no walk.
  if (node.isModelGNode() != expected) warn(81, node);
  else traverse(node);
}

void ModelGNodeSetter::treat(GNode const* node) const {
  if (!node) return;
  // visitors see const nodes; this one is there to change them
  if (node->isModelGNode() == m_value) return;  // untouched: another thread may be drawing it
  if (m_check) warn(140, *node);
  else const_cast<GNode*>(node)->setModelGNode(m_value);
}

void ModelGNodeSetter::visitGNode(GNode const& node) {
  treat(&node);
  traverseSubnodesOf(node);
}

// No traversal from here, which is what keeps shared symbols untouched.
void ModelGNodeSetter::visitGInstance(GNode const& instance) { treat(&instance); }

void ModelGNodeSetter::visitGBRep(GBRep const& brep) {
  treat(&brep);
  int const numEdges = brep.allEdgeCount();
  // edges aren't sub-nodes
  for (int i = 0; i < numEdges; ++i) treat(const_cast<GBRep&>(brep).getEdgeForIdx_DO_NOT_USE(i));
  traverseSubnodesOf(brep);
}
