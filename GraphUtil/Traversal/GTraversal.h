#pragma once
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/foundation/RefPtr.h"

class Drawer;

// Walks an element's nodes and draws them. Held by RefPtr.
class GTraversal : public GVisitor {
public:
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
  Drawer& getDrawer() const { return *m_drawer; }              // of the node that is being drawn
  Drawer* setDrawer(Drawer* drawer) { return std::exchange(m_drawer, drawer); }  // called by the drawers themselves. Answers the one before
protected:
  GTraversal() = default;
  GTraversal(GTraversal const& parent, GNode const& node) : GVisitor(parent, node), m_drawer(parent.m_drawer) {}
private:
  mutable ThreadSafeReferenceCount m_refCount;
  Drawer* m_drawer = nullptr;
};
