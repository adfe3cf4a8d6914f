#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"

// Wraps one node, to single it out for the application's own visitors. The library simply visits the node.
class GLinkFilter : public GNode {
public:
  DECLARE_GNODE_CLASS(GLinkFilter);
  GLinkFilter() = default;
  void dump(ADumpContext& out) const override;
  int numSubNodes() const override { return 1; }  // also while there is none
  GNode* getSubNode(int index) override;
  GNode const* getSubNode(int index) const override;

  // Takes it over, in place of the one before. The same one: DualOwnership
  void attachSubNode(GNode* node) { m_subNode = node; }
  [[nodiscard]] Owner<GNode> detachSubNode(GNode* node);
  void deleteSubNodes() { m_subNode = nullptr; }
  GNode* getLinkFilterSubNode() { return m_subNode.get(); }
  GNode const* getLinkFilterSubNode() const { return m_subNode.get(); }
private:
  Owner<GNode> m_subNode;
};
