#pragma once
#include "platform/foundation/Owner.h"
#include "platform/foundation/RefPtr.h"

namespace gfx {

// Keeps a node for the drawing commands that refer to it. Held by RefPtr.
template<class Node> class NodeHolder {
public:
  virtual ~NodeHolder() = default;
  virtual Node const* getNode() const = 0;  // null: none
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

template<class Holder, class Node> class NodeHolderConst
  : public Holder {  // of a node that lives elsewhere, and longer
public:
  explicit NodeHolderConst(Node const* node) : m_node(node) {}
  Node const* getNode() const override { return m_node; }
private:
  Node const* m_node;
};

template<class Holder, class Node> class NodeHolderOwner : public Holder {  // takes the node over
public:
  explicit NodeHolderOwner(Node* node) : m_node(node) {}
  Node const* getNode() const override { return m_node.get(); }
private:
  Owner<Node> m_node;
};

}
