#pragma once
#include "GNodes/Fillings/GFillingHolder.h"
#include "GraphUtil/RenderNodes/GRenderNode.h"
#include "platform/foundation/ColorRef.h"
#include "platform/geometry/XYZ.h"

class GArray;
class GBRep;
class GContextCanvasInfo;
class GContextElementInfo;
class GContextViewportInfo;
class GContextViewportPassInfo;
class GCurveDisplayOffset;
class GFace;
class GGTag;
class GKvoLink;
class GLink;
class GScreenPlacer;
class GText;
class GViewportBox;
class GViewportLabel;
struct Trf;

// Brackets around other commands. The command that opens one has all that the output needs, also at the end; the one
// that closes it is a header. (The bracket of an instance has a header of its own: GInstanceRenderNode.h.)
#pragma pack(push, 4)

class GGroupRenderNode : public gfx::Command<GObjRenderNode> {
public:
  explicit GGroupRenderNode(GNode const* node) : GGroupRenderNode(RNT_Group, node) {}
protected:
  // Derived brackets pass their own kind here. The kind decides which end closes the bracket, by
  // its partner in renderNodeKinds.
  GGroupRenderNode(GRenderNodeType type, GNode const* node) : Command(type, node) {}
};

//           class                         base              kind               about                accessor
// clang-format off
NODE_COMMAND(GKvoLinkRenderNode,            GGroupRenderNode, RNT_KvoLink,       GKvoLink,            getKvoLink);
NODE_COMMAND(GArrayRenderNode,              GGroupRenderNode, RNT_Array,         GArray,              getArray);
NODE_COMMAND(GScreenPlacerRenderNode,       GGroupRenderNode, RNT_ScreenPlacer,  GScreenPlacer,       getScreenPlacer);
NODE_COMMAND(GViewportLabelRenderNode,      GGroupRenderNode, RNT_ViewportLabel, GViewportLabel,      getViewportLabel);
NODE_COMMAND(GLinkRenderNode,               GGroupRenderNode, RNT_Link,          GLink,               getLink);
NODE_COMMAND(GViewportBoxRenderNode,        GGroupRenderNode, RNT_ViewportBox,   GViewportBox,        getViewportBox);
NODE_COMMAND(GCurveDisplayOffsetRenderNode, GGroupRenderNode, RNT_CurveOffset,   GCurveDisplayOffset, getCurveOffset);
// clang-format on

class GTagRenderNode : public GGroupRenderNode {
public:
  GTagRenderNode(gfx::NodePtr<GGTag> tag, SiftLayer layer) : GGroupRenderNode(RNT_Tag, tag), m_siftLayer(layer) {}
  SiftLayer getSiftLayer() const { return m_siftLayer; }
private:
  SiftLayer m_siftLayer;
};

// Drawn only where a point of the model is visible.
class GVisiRenderNode : public GGroupRenderNode {
public:
  GVisiRenderNode(GNode const* node, double const* modelTestPoint, SiftLayer layer)
    : GVisiRenderNode(RNT_Visi, node, modelTestPoint, layer) {}
  // Returned by value: with pack(4) the doubles may lie at an address that is divisible by 4 but
  // not by 8, where a reference to an XYZ could be misaligned.
  XYZ getModelTestPoint() const { return m_modelTestPoint; }
  SiftLayer getSiftLayer() const { return m_siftLayer; }
protected:
  GVisiRenderNode(GRenderNodeType type, GNode const* node, double const* modelTestPoint, SiftLayer layer)
    : GGroupRenderNode(type, node), m_modelTestPoint(modelTestPoint), m_siftLayer(layer) {}
private:
  XYZ m_modelTestPoint;
  SiftLayer m_siftLayer;
};

class GTextVisiRenderNode : public GVisiRenderNode {
public:
  GTextVisiRenderNode(gfx::NodePtr<GText> text, double const* modelTestPoint, SiftLayer layer)
    : GVisiRenderNode(RNT_TextVisi, text, modelTestPoint, layer) {}
  // A template although T has a default: its body is compiled at the first call, so GText can stay
  // a forward declaration here and just the callers need the full class.
  template<class T = GText> T const& getText() const { return nodeAs<T>(); }
};

class GBRepRenderNode : public GGroupRenderNode {
public:
  GBRepRenderNode(gfx::NodePtr<GBRep> brep, bool forwEdgeDivision, bool backEdgeDivision)
    : GGroupRenderNode(RNT_BRep, brep) {
    setForwEdgeDivision(forwEdgeDivision);
    setBackEdgeDivision(backEdgeDivision);
  }
  template<class T = GBRep> T const& getBRep() const { return nodeAs<T>(); }
};

class GFaceGroupRenderNode : public GGroupRenderNode {
public:
  GFaceGroupRenderNode(gfx::NodePtr<GFace> face, bool checkOrientation) : GGroupRenderNode(RNT_FaceGroup, face) {
    setCheckOrientation(checkOrientation);
  }
  template<class T = GFace> T const& getFace() const { return nodeAs<T>(); }
};

// The fillings of a face. Shares their holders.
class GFillingGroupRenderNode : public GGroupRenderNode {
public:
  // Either holder may be null. The three colours share one type but come in another order than the
  // members (line, background line, background), so the compiler won't notice two that are
  // swapped.
  GFillingGroupRenderNode(gfx::NodePtr<GFace> face, GFillingHolder* filling, GFillingHolder* backgroundFilling,
                          COLORREF lnColor, COLORREF bgLnColor, COLORREF bgColor, bool doNotDrawFaceInterior,
                          bool drawTransparent)
    : GGroupRenderNode(RNT_FillingGroup, face), m_filling(filling), m_backgroundFilling(backgroundFilling),
      m_bgColor(bgColor), m_lnColor(lnColor), m_bgLnColor(bgLnColor) {
    setDoNotDrawFaceInterior(doNotDrawFaceInterior);
    setDrawTransparent(drawTransparent);
  }
  template<class T = GFace> T const& getFace() const { return nodeAs<T>(); }
  GFilling const* getFilling() const { return m_filling ? m_filling->getFilling() : nullptr; }
  GFilling const* getBackgroundFilling() const {
    return m_backgroundFilling ? m_backgroundFilling->getFilling() : nullptr;
  }
  COLORREF getBgColor() const { return m_bgColor; }
  void setBgColor(COLORREF color) { m_bgColor = color; }
  COLORREF getLnColor() const { return m_lnColor; }
  void setLnColor(COLORREF color) { m_lnColor = color; }
  COLORREF getBgLnColor() const { return m_bgLnColor; }
  void setBgLnColor(COLORREF color) { m_bgLnColor = color; }
private:
  // Counted references: a command has to be copied and destroyed through its class, as copying its
  // bytes would leave the counts wrong.
  RefPtr<GFillingHolder> m_filling;
  RefPtr<GFillingHolder> m_backgroundFilling;
  COLORREF m_bgColor, m_lnColor, m_bgLnColor;
};

// Moves, turns or scales what is inside, by a transform that lies elsewhere.
class GMatrixGroupRenderNode : public gfx::Command<GRenderNode> {
public:
  // Keeps the pointer alone, so the transform must outlive the command. It mustn't be null either,
  // since getTrf() dereferences it without a test.
  GMatrixGroupRenderNode(Trf const* trf, double scale, bool mirror)
    : Command(RNT_MatrixGroup), m_trf(trf), m_scale(scale) {
    setMirror(mirror);
  }
  Trf const& getTrf() const { return *m_trf; }
  double getScale() const { return m_scale; }
private:
  // Fills the gap after the header: 4 bytes of header and 4 of this put m_trf at byte 8. Without
  // it, pack(4) would let the pointer start at byte 4.
  [[maybe_unused]] std::uint32_t m_spare = 0;
  Trf const* m_trf;
  double m_scale;
};

namespace gfx {

// Opens an element, viewport, pass or canvas. Shares the record that describes it; only who makes, copies or ends such
// a command needs its class.
template<GRenderNodeType type, class Info> class ContextCommand : public Command<GRenderNode> {
public:
  explicit ContextCommand(Info* info) : Command(type), m_drawInfo(info) {}
  // Adds no reference for the caller: the pointer is good while this command or another owner
  // keeps the record.
  Info* getDrawInfo() const { return m_drawInfo.get(); }
private:
  [[maybe_unused]] std::uint32_t m_spare = 0;
  RefPtr<Info> m_drawInfo;
};

}

class GElementRenderNode : public gfx::ContextCommand<RNT_Element, GContextElementInfo> {
  using ContextCommand::ContextCommand;
};
class GViewportRenderNode : public gfx::ContextCommand<RNT_Viewport, GContextViewportInfo> {
  using ContextCommand::ContextCommand;
};
class GViewportPassRenderNode : public gfx::ContextCommand<RNT_ViewportPass, GContextViewportPassInfo> {
  using ContextCommand::ContextCommand;
};
class GCanvasRenderNode : public gfx::ContextCommand<RNT_Canvas, GContextCanvasInfo> {
  using ContextCommand::ContextCommand;
};

// GGroupEndRenderNode and all other ends
#define END_NODE_End(Name, Class)                  \
  class Class : public gfx::Command<GRenderNode> { \
  public:                                          \
    Class() : Command(RNT_##Name) {}               \
  };
// RENDER_NODE pastes the role from the list into the macro's name, so an entry with the role End
// becomes a class and entries with these four roles become nothing. A new role in the list needs a
// macro of its own here.
#define END_NODE_Attribute(Name, Class)
#define END_NODE_Geometry(Name, Class)
#define END_NODE_Begin(Name, Class)
#define END_NODE_Matrix(Name, Class)
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) END_NODE_##role(Name, Class)
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
#undef END_NODE_End
#undef END_NODE_Attribute
#undef END_NODE_Geometry
#undef END_NODE_Begin
#undef END_NODE_Matrix

// Written out because it takes a flag. Its role in the list can't be End, or the macros above
// would define the class a second time.
class GMatrixGroupEndRenderNode : public gfx::Command<GRenderNode> {
public:
  // The end knows nothing of its opener: whoever closes a mirrored group has to pass true again.
  explicit GMatrixGroupEndRenderNode(bool mirror = false) : Command(RNT_MatrixGroupEnd) { setMirror(mirror); }
};

#pragma pack(pop)
