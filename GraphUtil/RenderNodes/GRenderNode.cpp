/*
 * Builds the tables by which a drawing command is cloned, copied into given words, destroyed and
 * compared according to its kind, without virtual functions. RenderNodes.def is included once for
 * each table, and its macro names another function template each time, so the tables share one
 * order. A comparison goes from the header to the graphic node and then to the form of `same` that
 * fits the class. The imposter command's deep copy is done here too, since it owns an asset and a
 * transform.
 */
#include "GNodes/Placement/GImposter.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextViewportPassInfo.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include <new>

AString const& GRenderNode::getName(GRenderNodeType type) {
  // Made at the first call and never deleted, so the references handed out stay valid until the
  // program ends.
  static auto const& names = *[] {
    auto* const all = new std::array<AString, gfx::numRenderNodeTypes>;
    for (std::size_t i = 0; i < all->size(); ++i) (*all)[i] = gfx::renderNodeKinds[i].name;
    return all;
  }();
  // The type is 8 bits of the header and can thus be as high as 255; one beyond the table gets the
  // name of RNT_Unknown.
  return names[type < names.size() ? type : RNT_Unknown];
}

namespace {

// Is the rest equal, when headers and graphic nodes are? Points and parameters by their bits, pointers by address. The
// form for the nearest base class counts; commands without members of their own need none.

template<class T> bool sameBits(T const& a, T const& b) { return std::memcmp(&a, &b, sizeof(T)) == 0; }

bool same(GTrimmedCurveRenderNode const& a, GTrimmedCurveRenderNode const& b) {
  return sameBits(a.getParams(), b.getParams());
}
bool same(GTrimmedFaceEdgeRenderNode const& a, GTrimmedFaceEdgeRenderNode const& b) {
  return sameBits(a.getParams(), b.getParams());
}
// By bits, a coordinate of 0.0 differs from -0.0, and a NaN equals another NaN of the same bits.
bool same(GEndPointRenderNode const& a, GEndPointRenderNode const& b) { return sameBits(a.getPoint(), b.getPoint()); }
bool same(GRawOutlineRenderNode const& a, GRawOutlineRenderNode const& b) {
  return sameBits(a.getOutline(), b.getOutline());
}
// As a template it fits a class with getPoint1 exactly, so it goes before a plain form written for
// one of its base classes.
template<class Node>
requires requires(Node const& node) { node.getPoint1(); }
bool same(Node const& a, Node const& b) {
  return sameBits(a.getPoint1(), b.getPoint1()) && sameBits(a.getPoint2(), b.getPoint2());
}
bool same(GFaceFillingRenderNode const& a, GFaceFillingRenderNode const& b) {
  return a.getIsBackground() == b.getIsBackground();
}

bool same(GTextRenderNode const& a, GTextRenderNode const& b) { return a.getFont() == b.getFont(); }
bool same(GRichTextRenderNode const&, GRichTextRenderNode const&) { return true; }  // however it is highlighted
bool same(GPointCloudRenderNode const& a, GPointCloudRenderNode const& b) { return a.equals(b); }
bool same(GTagRenderNode const& a, GTagRenderNode const& b) { return a.getSiftLayer() == b.getSiftLayer(); }
bool same(GVisiRenderNode const& a, GVisiRenderNode const& b) {
  return a.getSiftLayer() == b.getSiftLayer() && sameBits(a.getModelTestPoint(), b.getModelTestPoint());
}
// The GRep and the ids noted by the current draw don't count: commands that differ in nothing else
// are equal.
bool same(GInstanceRenderNode const& a, GInstanceRenderNode const& b) {
  return a.getSymbolStorage() == b.getSymbolStorage() && a.getIsNested() == b.getIsNested();
}
bool same(GFillingGroupRenderNode const& a, GFillingGroupRenderNode const& b) {
  return a.getBgColor() == b.getBgColor() && a.getLnColor() == b.getLnColor() && a.getBgLnColor() == b.getBgLnColor() &&
         a.getFilling() == b.getFilling() && a.getBackgroundFilling() == b.getBackgroundFilling();
}
bool same(GMatrixGroupRenderNode const& a, GMatrixGroupRenderNode const& b) {
  return &a.getTrf() == &b.getTrf() && a.getScale() == b.getScale();
}

template<class Node>
requires std::derived_from<Node, GAttrRenderNode> && requires(Node const& node) { node.equals(node); }
bool same(Node const& a, Node const& b) { return a.equals(b); }
// The attribute itself is asked when both sides have one. Two empty commands are equal, and an
// empty one differs from a filled one. The base class answers false, so an attribute that doesn't
// override compare equals nothing.
bool same(GCustomAttrRenderNode const& a, GCustomAttrRenderNode const& b) {
  return a.hasCustomAttr() && b.hasCustomAttr() ? a.getCustomAttr().compare(b.getCustomAttr())
                                                : a.hasCustomAttr() == b.hasCustomAttr();
}
bool same(GCustomGeomRenderNode const& a, GCustomGeomRenderNode const& b) {
  return a.hasCustomGeom() && b.hasCustomGeom() ? a.getCustomGeom().compare(b.getCustomGeom())
                                                : a.hasCustomGeom() == b.hasCustomGeom();
}

// These are never equal, not even to themselves: they carry geometry or records of their own.
bool same(GTrimmedPolylineRenderNode const&, GTrimmedPolylineRenderNode const&) { return false; }
bool same(GTrimmedPolymeshRenderNode const&, GTrimmedPolymeshRenderNode const&) { return false; }
bool same(GTrimmedFaceRenderNode const&, GTrimmedFaceRenderNode const&) { return false; }
bool same(GTrimmedFaceFillingRenderNode const&, GTrimmedFaceFillingRenderNode const&) { return false; }
bool same(GFaceFillingLineRenderNode const&, GFaceFillingLineRenderNode const&) { return false; }
bool same(GRawTopolRenderNode const&, GRawTopolRenderNode const&) { return false; }
bool same(GImposterRenderNode const&, GImposterRenderNode const&) { return false; }
// Also fits classes derived from ContextCommand, whose type and info are deduced from that base.
template<GRenderNodeType type, class Info>
bool same(gfx::ContextCommand<type, Info> const&, gfx::ContextCommand<type, Info> const&) {
  return false;
}

// The entries of the tables

template<class Node> GRenderNode* cloneNode(GRenderNode const& node) {
  // The cast holds because the entry is picked by the type in the command's own header.
  return new Node(static_cast<Node const&>(node));
}
// Constructs in place without ending what was there before. A null target is passed over.
template<class Node> void copyNode(GRenderNode const& node, GRenderNode* to) {
  if (to) new (to) Node(static_cast<Node const&>(node));
}
// The class has to be named: the destructor isn't virtual, so ending the command as a GRenderNode
// would not release what the class holds.
template<class Node> void destroyNode(GRenderNode* node) { static_cast<Node*>(node)->~Node(); }
template<class Node> bool compareNodes(GRenderNode const& first, GRenderNode const& second) {
  // The header contains the kind, so after this test both commands are of the same class and the
  // casts below hold. It also contains the flags: two curves that differ in one flag are unequal.
  if (!first.GRenderNode::compare(second)) return false;
  Node const &a = static_cast<Node const&>(first), &b = static_cast<Node const&>(second);
  constexpr bool hasGNode = std::derived_from<Node, GObjRenderNode>;
  if constexpr (hasGNode) {
    if (a.getGNode() != b.getGNode()) return false;
  }
  if constexpr (requires { same(a, b); }) return same(a, b);
  else {
    // Checked while compiling: a new member that makes the class larger than its base stops the
    // build until there is a form for it. At equal size, header and graphic node were all there
    // was to compare.
    static_assert(sizeof(Node) == (hasGNode ? sizeof(GObjRenderNode) : sizeof(GRenderNode)),
                  "a command with members of its own needs a form of `same`");
    return true;
  }
}

}

#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) cloneNode<Class>,
// The dispatch in GRenderNode never calls the null: for type 0 it computes type - 1 in unsigned
// numbers, which wraps to the largest value and fails the range test.
GRenderNode* (*const g_GRenderNode_clone[gfx::numRenderNodeTypes])(GRenderNode const&) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) copyNode<Class>,
void (*const g_GRenderNode_copy[gfx::numRenderNodeTypes])(GRenderNode const&, GRenderNode*) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) destroyNode<Class>,
void (*const g_GRenderNode_destroy[gfx::numRenderNodeTypes])(GRenderNode*) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) compareNodes<Class>,
bool (*const g_GRenderNode_compare[gfx::numRenderNodeTypes])(GRenderNode const&, GRenderNode const&) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE

// The command's own transform goes before that of the imposter. With neither, the identity keeps
// the returned reference valid.
Trf const& GImposterRenderNode::getTrf() const {
  if (m_trf) return *m_trf;
  if (getGNode()) return getImposter().getTrf();
  dbgWarn(8, "GraphUtil/GRenderNode", "Invalid asset transformation.");
  return Trf::identity();
}
RenderingAsset const* GImposterRenderNode::getAsset() const {
  return m_asset ? m_asset.get() : getGNode() ? getImposter().getAsset().get() : nullptr;
}
GImposterRenderNode::GImposterRenderNode(GImposterRenderNode const& other) : Command(other) { assign(other); }
void GImposterRenderNode::assign(GImposterRenderNode const& other) {
  if (&other == this) return;
  // Both copies are made before anything changes, so an exception from either leaves this command
  // as it was.
  Owner<RenderingAsset> asset = other.m_asset ? other.m_asset->clone() : nullptr;
  Owner<Trf> trf(other.m_trf ? new Trf(*other.m_trf) : nullptr);
  Command::operator=(other);
  m_hostId = other.m_hostId;
  if (asset) m_asset = std::move(asset);
  if (trf) m_trf = std::move(trf);
}
