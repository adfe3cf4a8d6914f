#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Arr.h"

namespace gfx {

template<class M> struct StoredAs;

// The sub-nodes of a group. Most are attached at the front, one by one, and detached there, so there is free room
// before the first of them. Large models have a group for each line: a single sub-node stands here, without an array.
class SubNodes {
public:
  SubNodes() : m_places() {}
  SubNodes(SubNodes const&) = delete;
  ~SubNodes();
  int size() const { return isSingle() ? 1 : m_places.size() - m_numFree; }
  Owner<GNode>& operator[](int i) {
    if (!isSingle()) return m_places[m_numFree + i];
    assert(i == 0);
    return m_single;
  }
  Owner<GNode> const& operator[](int i) const { return const_cast<SubNodes&>(*this)[i]; }
  Owner<GNode>* begin() { return isSingle() ? &m_single : m_places.data() + m_numFree; }
  Owner<GNode> const* begin() const { return const_cast<SubNodes*>(this)->begin(); }
  Owner<GNode>* end() { return begin() + size(); }
  Owner<GNode> const* end() const { return begin() + size(); }
  void append(Owner<GNode> node) { insert(size(), std::move(node)); }
  void insert(int at, Owner<GNode> node);
  void remove(int at);
  void removeLast(int n);
  void clear();
private:
  friend struct StoredAs<SubNodes>;
  static constexpr int single = -1;
  bool isSingle() const { return m_numFree == single; }
  Owner<GNode> leaveSingle();  // answers it; from now on there is an array, still without storage
  union {
    OwnerArr<GNode> m_places;
    Owner<GNode> m_single;
  };
  int m_numFree = 0;  // places before the first node; or single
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

  // Takes the node over. Flat pictures draw sub-nodes in their order, each over those before. index -1: texts and
  // controls go to the end of their kind, all others to the very front, and so below what is there. Null: nothing
  void attachSubNode(GNode* node, int index);
  void attachSubNodes(OwnerArr<GNode>& nodes);    // moves them to the end of the list
  void attachSubNodes(Arr<GNode*> const& nodes);  // takes them over

  // Gives the node up. Null, and *index -1, when it isn't a sub-node.
  [[nodiscard]] Owner<GNode> detachSubNode(GNode* node, int* index = nullptr);
  // nodes: in the group's order. They are the caller's afterwards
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
  friend class GRepCopyHelper;               // exchanges bodies for placeholders
  int findSubNode(GNode const* node) const;  // -1: it isn't one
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
