#pragma once
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Traversal/WalkLevel.h"

class DBView;

// Base of everything that walks a tree of graphic nodes: drawing, measuring, collecting, marking.
// What a visitor does with a node stands in a table of its class, by the node's type. It names the classes that the
// visitor cares about; derived classes inherit from their bases, and without any action a node's sub-nodes are visited.
// A complete visitor:
//
//   class LineCounter : public GVisitorOf<LineCounter> {
//   public:
//     explicit LineCounter(int& count) : m_count(count) {}
//     LineCounter(LineCounter const& parent, GNode const& node) : GVisitorOf(parent, node), m_count(parent.m_count) {}
//     static GVisitorActionMap const _m_actionMap;
//   private:
//     void visitLine(GLine const& line) { ++m_count; }
//     int& m_count;
//   };
//   constinit GVisitorActionMap const LineCounter::_m_actionMap([](GVisitorActionMap& map) {
//   map.add<&LineCounter::visitLine>(); });
//
//   LineCounter(count).traverse(tree);
class GVisitor {
public:
  GVisitor() = default;
  virtual ~GVisitor() = default;
  virtual void traverse(GNode const& node) const = 0;  // acts on a new visitor, made for this node from the present one
  // The same, but acts on this very visitor
  virtual void directTraverse(GNode const& node) const = 0;
  // The view it works for, or null
  virtual DBView const* getDBView() const { return nullptr; }

protected:
  GVisitor(GVisitor const& parent, GNode const& node) : m_node(&node), m_depth(parent.m_depth + 1) {}
  // True: leaves the node out, with all that is below it
  virtual bool isExcluded(GNode const& node) const { return false; }
  GNode const& getCurrentGNode() const { return *m_node; }  // not for the visitor that started the walk: it has none
  int getDepth() const { return m_depth; }
  bool isOriginal() const { return m_depth == -1; }  // started the walk
  void traverseSubnodes() const {
    if (m_node) m_node->traverseSubnodes(FriendOf<GVisitor>(), *this);
  }
  void traverseSubnodesOf(GNode const& node) { node.traverseSubnodes(FriendOf<GVisitor>(), *this); }

private:
  friend class GVisitorActionMap;
  template<auto action, class V, class Node> void call(GNode const& node) {
    (static_cast<V&>(*this).*action)(static_cast<Node const&>(node));
  }
  GNode const* m_node = nullptr;
  int m_depth = -1;
};

// One action: a member function of a visitor.
class GVisitorActionRec {
public:
  using Action = void (GVisitor::*)(GNode const&);
  constexpr GVisitorActionRec() = default;
  constexpr GVisitorActionRec(Action action) : m_action(action), m_isSet(true) {}
  constexpr explicit operator bool() const { return m_isSet; }
  constexpr Action get() const { return m_action; }
private:
  Action m_action = nullptr;
  bool m_isSet = false;  // while compiling for the sanitizers, g++ can't compare the pointer with null
};

// The actions of one visitor class. Computed by the compiler, so it is there before any code runs.
class GVisitorActionMap {
public:
  constexpr explicit GVisitorActionMap(void (*fill)(GVisitorActionMap&)) {
    addAction(GNodeType::GNode, &GVisitor::traverseSubnodesOf);
    fill(*this);
    for (int type = 0; type < gfx::numGNodeTypes; ++type)
      if (!m_actions[type]) m_actions[type] = getRecFromSuperclass(GNodeType(type));
  }

  // The action for one class of nodes: &V::f, where f is `void f(GLine const&)`, perhaps virtual. V mustn't be a
  // virtual base.
  template<auto action> constexpr void add() { addAction(typeOf(action), actionOf<action>()); }
  // The same, to be entered under other types
  template<auto action> static constexpr GVisitorActionRec actionOf() { return wrap<action>(action); }
  constexpr void addAction(GNodeType type, GVisitorActionRec action) { m_actions[int(type)] = action; }
  constexpr GVisitorActionRec::Action getAction(GNodeType type) const { return m_actions[int(type)].get(); }
  constexpr GVisitorActionRec getRecFromSuperclass(GNodeType type) {
    GNodeType const parent = getParentGNodeType(type);
    if (!m_actions[int(parent)]) m_actions[int(parent)] = getRecFromSuperclass(parent);
    return m_actions[int(parent)];
  }

private:
  template<class V, class Node> static constexpr GNodeType typeOf(void (V::*)(Node const&)) {
    return Node::GNODE_CLASS_TYPE;
  }
  template<auto action, class V, class Node> static constexpr GVisitorActionRec wrap(void (V::*)(Node const&)) {
    return &GVisitor::call<action, V, Node>;
  }
  GVisitorActionRec m_actions[gfx::numGNodeTypes];
};

// The walk of the visitor class V, by its table V::_m_actionMap. Base may be a visitor that others derive from too.
template<class V, class Base = GVisitor> class GVisitorOf : public Base {
public:
  using Base::Base;
  void traverse(GNode const& node) const override {
    if (this->isExcluded(node)) return;
    V visitor(static_cast<V const&>(*this), node);
    act(visitor, node, this->isOriginal());
  }
  void directTraverse(GNode const& node) const override {
    if (this->isExcluded(node)) return;
    act(const_cast<V&>(static_cast<V const&>(*this)), node, this->isOriginal());
  }

private:
  static void act(V& visitor, GNode const& node, bool startsHere) {
    GNodeType const type = node.getGNodeType();
    bool const isWhole = type == GNodeType::GElement || type == GNodeType::GRep;  // an element or symbol
    gfx::WalkLevel const level(isWhole ? gfx::WalkLevel::Graphics : gfx::WalkLevel::Node);
    if (level.isTooFar()) return;
    GVisitorActionRec::Action const action = V::_m_actionMap.getAction(type);
    if (!isWhole) return (visitor.*action)(node);
    gfx::WalkedGraphics const graphics(node, &V::_m_actionMap, startsHere);
    if (!graphics.isInsideItself()) (visitor.*action)(node);
  }
};
