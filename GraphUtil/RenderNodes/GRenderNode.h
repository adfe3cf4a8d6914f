#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "GraphUtil/RenderNodes/GRenderNodeType.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Bits.h"
#include <concepts>
#include <type_traits>

class ADumpContext;
class AString;
class GNode;
class GRenderNode;
class GRenderOutput;

// What can be done with any drawing command, by kind. Entry 0 is null.
extern GRenderNode* (*const g_GRenderNode_clone[gfx::numRenderNodeTypes])(GRenderNode const& node);
extern void (*const g_GRenderNode_copy[gfx::numRenderNodeTypes])(GRenderNode const& node, GRenderNode* to);
extern void (*const g_GRenderNode_destroy[gfx::numRenderNodeTypes])(GRenderNode* node);
extern GRenderResults (*const g_GRenderNode_draw[gfx::numRenderNodeTypes])(GRenderNode const& node,
                                                                           GRenderOutput* output);
extern void (*const g_GRenderNode_getDrawData[gfx::numRenderNodeTypes])(GRenderNode const& node, GRenderOutput* output);
extern void (*const g_GRenderNode_dump[gfx::numRenderNodeTypes])(GRenderNode const& node, ADumpContext& out);
extern bool (*const g_GRenderNode_compare[gfx::numRenderNodeTypes])(GRenderNode const& a, GRenderNode const& b);

// Commands lie one after the other in arrays of 32-bit words, so each may begin at any word and takes a whole number of
// them. Hand out points and parameters as values: who wants a pointer to them needs a copy.
#pragma pack(push, 4)

// One drawing command: draw this curve, set this colour, begin this group. A plain record without virtual functions,
// made on the stack and handed to an output, which draws it or records a copy. The first word says what it is; sizes
// and kind bits come from RenderNodes.def.
//
// What a command refers to is borrowed and must outlive it and its recordings, unless its class says that it shares or
// owns it.
class GRenderNode {
public:
  CLASS_ALLOCATION;
  static AString const& getName(GRenderNodeType type);  // "RNT_Curve"

  GRenderNodeType getType() const { return GRenderNodeType(m_header & 0xFF); }
  int getSize() const { return int(gfx::getBits(m_header, 8, 6)); }  // in words
#define KIND_BIT(Name)                                                    \
public:                                                                   \
  bool is##Name() const { return (m_header & gfx::KindBits::Name) != 0; } \
protected:                                                                \
  void set##Name() { m_header |= gfx::KindBits::Name; }                   \
  void drop##Name() { m_header &= ~std::uint32_t(gfx::KindBits::Name); }
  KIND_BIT(Attr)
  KIND_BIT(CurveLine)
  KIND_BIT(FaceLine)
  KIND_BIT(PatternLine)
  KIND_BIT(Mesh)
  KIND_BIT(Group)
  KIND_BIT(Geom)
  KIND_BIT(GroupEnd)
#undef KIND_BIT
  void setComplex() { m_header |= gfx::KindBits::AllLayers; }
public:
  bool isLine() const { return (m_header & gfx::KindBits::AllLines) != 0; }
  // The layers it is drawn in
  int getSiftLayerCode() const {
    return gfx::siftLayerCodes[(m_header & gfx::KindBits::AllLayers) / gfx::KindBits::CurveLine];
  }

  // Flags. A bit means different things for different kinds.
#define FLAG(bit, Name) BIT_FLAG(m_header, bit, Name)
  // clang-format off
  FLAG(22, ScreenSized)         FLAG(22, SilhPart)         FLAG(22, DoubleSided)
  FLAG(23, DoNotDrawFaceInterior) FLAG(23, NotSilhPart)
  FLAG(24, CheckOrientation)
  FLAG(25, Lines3D)             FLAG(25, IsColorFill)
  FLAG(26, DrawTransparent)     FLAG(26, Linear)
  FLAG(27, Thick)               FLAG(27, ForwEdgeDivision) FLAG(27, NativeColor)
  FLAG(28, SkipLocallyHidden)   FLAG(28, Mirror)           FLAG(28, FalseColor)
  FLAG(29, Thin)                FLAG(29, ModelClipping)    FLAG(29, BackEdgeDivision)
  FLAG(30, AdvancedMaterial)    FLAG(30, StencilBackground)
  FLAG(31, GlobalThin)          FLAG(31, StencilForeground)
  // clang-format on
#undef FLAG
  // Stored inverted: new lines have round ends
  bool getRoundLinesEnd() const { return !gfx::getBits(m_header, 24, 1); }
  void setRoundLinesEnd(bool on) { gfx::setBits(m_header, 24, 1, !on); }

  // The operation of the command's kind, through the tables
  // the caller's, who ends it with _destroy_ and delete
  GRenderNode* _clone_() const { return dispatch(g_GRenderNode_clone, *this); }
  // to: getSize() words that hold nothing yet
  void _copy_(GRenderNode* to) const { dispatch(g_GRenderNode_copy, *this, to); }
  void _destroy_() { dispatch(g_GRenderNode_destroy, this); }  // lets go what it holds; its words stay
  GRenderResults _draw_(GRenderOutput* output) const { return dispatch(g_GRenderNode_draw, *this, output); }
  void _getDrawData_(GRenderOutput* output) const { dispatch(g_GRenderNode_getDrawData, *this, output); }
  void _dump_(ADumpContext& out) const { dispatch(g_GRenderNode_dump, *this, out); }
  bool _compare_(GRenderNode const& other) const { return dispatch(g_GRenderNode_compare, *this, other); }

  // What all kinds have in common. Each concrete class has its own form of these.
  void assign(GRenderNode const& other) { m_header = other.m_header; }
  void reset() {}
  bool compare(GRenderNode const& other) const { return m_header == other.m_header; }
  GRenderResults draw(GRenderOutput* output) const;  // records it where a recording is open, and draws nothing
  void getDrawData(GRenderOutput* output) const {}
  void dump(ADumpContext& out) const;  // kind, size and flags

protected:
  GRenderNode() = default;
  explicit constexpr GRenderNode(GRenderNodeType type) : m_header(gfx::renderNodeKinds[type].header) {}
  std::uint32_t getBaseFlags() const { return m_header; }

private:
  template<class Result, class... Parameters, class... Arguments>
  static Result dispatch(Result (*const (&table)[gfx::numRenderNodeTypes])(Parameters...), Arguments&&... arguments) {
    std::uint32_t const type = typeOf(arguments...);
    if (type - 1 < gfx::numRenderNodeTypes - 1) return table[type](arguments...);
    dbgCrash("GraphUtil/GRenderNode", "A drawing command of no kind.");
    return Result();
  }
  template<class... Rest> static std::uint32_t typeOf(GRenderNode const& node, Rest&&...) { return node.getType(); }
  static std::uint32_t typeOf(GRenderNode const* node) { return node->getType(); }

  std::uint32_t m_header = 0;
};

// Changes the state of the output.
class GAttrRenderNode : public GRenderNode {
protected:
  GAttrRenderNode() { setAttr(); }
  using GRenderNode::GRenderNode;
};

namespace gfx {

// Pointer to a graphic node of class T. Only who makes one from a T needs to know the class, so the headers of commands
// do without the nodes' headers.
template<class T> class NodePtr {
public:
  NodePtr(T const* node) : m_node(node) {}
  NodePtr(std::nullptr_t) : m_node(nullptr) {}
  explicit NodePtr(GNode const* node) requires(!std::is_same_v<T, GNode>) : m_node(node) {}  // known to be a T
  operator GNode const*() const { return m_node; }
private:
  GNode const* m_node;
};

}

// About a graphic node.
class GObjRenderNode : public GRenderNode {
public:
  GNode const* getGNode() const { return m_node; }  // null for commands that carry their geometry themselves
protected:
  GObjRenderNode(GRenderNodeType type, GNode const* node) : GRenderNode(type), m_node(node) {}
  template<class T> T const& nodeAs() const { return static_cast<T const&>(*m_node); }
private:
  [[maybe_unused]] std::uint32_t m_spare = 0;
  GNode const* m_node;
};

// Draws something.
class GGeomRenderNode : public GObjRenderNode {
protected:
  GGeomRenderNode() : GGeomRenderNode(RNT_Unknown, nullptr) { setGeom(); }
  using GObjRenderNode::GObjRenderNode;
};

namespace gfx {

// Gives a concrete class the operations of its kind as members.
template<class Base> class Command : public Base {
public:
  template<std::derived_from<Command> Node> void assign(Node const& other) {  // from a command of the same class
    if (other.getType() == this->getType()) static_cast<Node&>(*this) = other;
    else dbgCrash("GraphUtil/GRenderNode", "A drawing command is assigned to one of another kind.");
  }
  bool compare(GRenderNode const& other) const { return this->_compare_(other); }
  GRenderResults draw(GRenderOutput* output) const { return this->_draw_(output); }
  void getDrawData(GRenderOutput* output) const { this->_getDrawData_(output); }
  void dump(ADumpContext& out) const { this->_dump_(out); }
protected:
  using Base::Base;
};

}

// A class that consists of a kind and the graphic node it is about. Accessors of nodes are templates so that only their
// callers need the node's header.
#define NODE_COMMAND(Class, Base, kind, Node, getNode)                                       \
  class Class : public Base {                                                                \
  public:                                                                                    \
    explicit Class(gfx::NodePtr<Node> node) : Class(kind, node) {}                           \
    template<class T = Node> T const& getNode() const { return this->template nodeAs<T>(); } \
  protected:                                                                                 \
    Class(GRenderNodeType type, gfx::NodePtr<Node> node) : Base(type, node) {}               \
  }

#pragma pack(pop)
