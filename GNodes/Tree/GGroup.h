#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Arr.h"

namespace gfx {

template<class M> struct StoredAs;

// The sub-nodes of a group. Most are attached at the front, one by one, and detached there, so there is free room
// before the first of them.
class SubNodes {
public:
  int size() const { return m_places.size() - m_numFree; }
  Owner<GNode>& operator[](int i) { return m_places[m_numFree + i]; }
  Owner<GNode> const& operator[](int i) const { return m_places[m_numFree + i]; }
  Owner<GNode>* begin() { return m_places.data() + m_numFree; }
  Owner<GNode> const* begin() const { return m_places.data() + m_numFree; }
  Owner<GNode>* end() { return m_places.end(); }
  Owner<GNode> const* end() const { return m_places.end(); }
  void append(Owner<GNode> node) { m_places.append(std::move(node)); }
  void insert(int at, Owner<GNode> node);
  void remove(int at);
  void removeLast(int n) { m_places.removeLast(n); }
  void clear() {
    m_places.clear();
    m_numFree = 0;
  }
private:
  friend struct StoredAs<SubNodes>;
  OwnerArr<GNode> m_places;
  int m_numFree = 0;
};

}

// A node that owns an ordered list of sub-nodes: controls last, texts before them, all others first.
// Whatever is attached takes over the group's model flag, with all that is below it; what is detached loses it.
class GGroup : public GNode {
public:
  DECLARE_GNODE_CLASS(GGroup);

  GGroup() = default;
  ~GGroup() override;
  void dump(ADumpContext& out) const override;
  int numSubNodes() const override { return m_subNodes.size(); }
  GNode* getSubNode(int index) override { return m_subNodes[index].get(); }
  GNode const* getSubNode(int index) const override { return m_subNodes[index].get(); }

  // takes it over. -1: the place follows from the node's kind. Null: nothing
  void attachSubNode(GNode* node, int index);
  void attachSubNodes(OwnerArr<GNode>& nodes);    // moves them to the end of the list
  void attachSubNodes(Arr<GNode*> const& nodes);  // takes them over

  // Gives the node up. Null, and *index -1, when it isn't a sub-node.
  [[nodiscard]] Owner<GNode> detachSubNode(GNode* node, int* index = nullptr);
  // listed in the group's order. They are the caller's afterwards
  void detachSubNodesInOrder(Arr<GNode*> const& nodes);
  // Puts another node in its place, which the group takes over, and gives up the old one. Null: nothing has changed.
  [[nodiscard]] Owner<GNode> replaceSubNode(GNode const* old, GNode* replacement);
  void deleteSubNodes();

  // The last node with that tag, sub-nodes of groups included; null when there is none.
  GNode const* findNode(int tag) const;
  GNode* findNodeForWrite(int tag);

protected:
  GGroup(GGroup const& other) : GNode(other) {}  // copies no sub-nodes
  GGroup& operator=(GGroup const&) = delete;
  void dumpSubNodes(ADumpContext& out) const;

private:
  friend class GRepCopyHelper;  // exchanges bodies for placeholders
  gfx::SubNodes m_subNodes;
};

// While one lives, this thread may attach a GElement to a group without a warning.
class ObsoleteGElementAttaching {
public:
  ObsoleteGElementAttaching();
  ~ObsoleteGElementAttaching();
  ObsoleteGElementAttaching(ObsoleteGElementAttaching const&) = delete;
  static bool isAllowed();
};
