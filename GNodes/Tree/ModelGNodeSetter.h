#pragma once
#include "GraphUtil/Traversal/GVisitor.h"

class GBRep;

// Keeps the model flag uniform below a node: sets it to one value, clears it, or warns about nodes that differ. Shared
// symbols are left alone.
class ModelGNodeSetter : public GVisitorOf<ModelGNodeSetter> {
public:
  // traverse: the flag of the source, or of the first node visited
  explicit ModelGNodeSetter(GNode const* source = nullptr) : m_source(source) {}
  ModelGNodeSetter(ModelGNodeSetter const& parent, GNode const& node);
  void traverseToUnset(GNode const& node);
  void traverseToCheck(GNode const& node, bool expected);
  static GVisitorActionMap const _m_actionMap;
private:
  void visitGNode(GNode const& node);
  void visitGInstance(GNode const& instance);
  void visitGBRep(GBRep const& brep);
  void treat(GNode const* node) const;
  bool m_value = false;
  bool m_unset = false;
  bool m_check = false;
  GNode const* m_source;
};
