#pragma once
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/foundation/RefPtr.h"

class Drawer;
class GGeomRenderNode;
class GView;
#define DRAWING_OPERATION(way, Class, counts, layers, exported) class Class;
#include "GraphUtil/Traversal/DrawingOperations.def"

// Walks an element's nodes and draws them: an operation for each class of nodes, and three ways out for geometry. They
// do nothing here; GTraversalBase draws. Made for one layer of one draw, and held by RefPtr.
class GTraversal : public GVisitor {
public:
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
  Drawer& getDrawer() const { return *m_drawer; }  // of the node that is being drawn
  // Called by the drawers themselves. Answers the one before
  Drawer* setDrawer(Drawer* drawer) { return std::exchange(m_drawer, drawer); }
  GView* getGView() const;

  // Declares drawGArc(GArc const& node) and so on
#define DRAWING_OPERATION(way, Class, counts, layers, exported) \
  virtual void draw##Class(Class const& node) {}
#include "GraphUtil/Traversal/DrawingOperations.def"
  virtual void drawLines(GGeomRenderNode const& node) {}  // curves, points, edges
  virtual void drawFillingLines(GGeomRenderNode const& node) {}
  virtual void drawMeshes(GGeomRenderNode const& node) {}

  // Leads from each class of nodes to its operation, as the traversal overrides it. Used by all traversals:
  //   class MyTraversal : public GVisitorOf<MyTraversal, GTraversalBase> { ... };
  static GVisitorActionMap const _m_actionMap;

  // How many nodes all threads have drawn since the last clear...: those entered, those with graphics of their own,
  // those with a transform, elements
#define STATISTICS(Name)                               \
  static int getNum##Name() { return getCount(Name); } \
  static void clearNum##Name() { clearCount(Name); }
  enum Statistics { VisitedGNodes, DrawnGNodes, Trfs, GReps };
  STATISTICS(VisitedGNodes)
  STATISTICS(DrawnGNodes)
  STATISTICS(Trfs)
  STATISTICS(GReps)
#undef STATISTICS

protected:
  GTraversal() = default;
  GTraversal(GTraversal const& parent, GNode const& node) : GVisitor(parent, node), m_drawer(parent.m_drawer) {}
  virtual bool skipSubNode(GNode const& node) const { return false; }  // asked before a sub-node is entered ...
  virtual bool skipGNode(GNode const& node) const { return false; }    // ... and this before any node
  static void count(Statistics what);

private:
  static int getCount(Statistics what);
  static void clearCount(Statistics what);
  mutable ThreadSafeReferenceCount m_refCount;
  Drawer* m_drawer = nullptr;
};
