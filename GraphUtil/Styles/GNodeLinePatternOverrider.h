#pragma once
#include "GraphUtil/Styles/GStyleOverrider.h"

// Gives its line pattern to certain nodes only. For one thread.
class GNodeLinePatternOverrider : public GLinePatternOverrider {
public:
  void addGNode(GNode const* node) override { m_nodes.insert(node); }
  void clear() override {
    m_nodes.clear();
    m_lastNode = nullptr;
  }
  bool getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const override {
    if (!node || node != m_lastNode) {
      if (!m_nodes.contains(node)) return false;
      m_lastNode = node;
    }
    return GLinePatternOverrider::getLinePatternId(node, info, linePatternId);
  }

private:
  crs::Set<GNode const*> m_nodes;
  mutable GNode const* m_lastNode = nullptr;  // found last: a node is asked about several times in a row
};
