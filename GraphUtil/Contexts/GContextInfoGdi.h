#pragma once
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "platform/foundation/RefPtr.h"

// The attributes that the next geometry is drawn with: one command of each kind. Copies share what the commands share.
// May be held by RefPtr.
class GContextInfoGdi {
public:
  CLASS_ALLOCATION;
  virtual ~GContextInfoGdi() = default;
  virtual void reset() { _reset(); }  // new commands, without any flag of the old ones
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  // get: as it is. name(): to change it in place
#define ATTRIBUTE(Class, Name, name)                           \
  Class const& get##Name() const { return m_##name; }          \
  void set##Name(Class const& node) { m_##name.assign(node); } \
  Class* name() { return &m_##name; }                          \
private:                                                       \
  Class m_##name;                                              \
public:
  ATTRIBUTE(GColorRenderNode, ColorNode, colorNode)
  ATTRIBUTE(GLineWidthRenderNode, LineWidthNode, lineWidthNode)
  ATTRIBUTE(GLinePatternRenderNode, LinePatternNode, linePatternNode)
  ATTRIBUTE(GCommAttrRenderNode, CommAttrNode, commAttrNode)
  ATTRIBUTE(GMaterialRenderNode, MaterialNode, materialNode)
  ATTRIBUTE(GClippingRenderNode, ClippingNode, clippingNode)
  ATTRIBUTE(GStyleRenderNode, StyleNode, styleNode)
protected:  // for records that add commands of their own
  void _assign(GContextInfoGdi const& other) { *this = other; }
  void _reset() { *this = GContextInfoGdi(); }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

// The same with the state of a z-buffer
class GContextInfoZBuffer : public GContextInfoGdi {
public:
  void reset() override { _reset(); }
  ATTRIBUTE(GZBufferAttrRenderNode, ZBufferAttrNode, zBufferAttrNode)
#undef ATTRIBUTE

  // Hands each command to the visitor, in the order in which recordings begin with them. Silhouettes that are drawn
  // later use the other order.
  template<class Visit> void forEach(Visit const& visit) const {
    visit(getZBufferAttrNode());
    visit(getColorNode());
    visit(getLineWidthNode());
    visit(getLinePatternNode());
    visit(getMaterialNode());
    visit(getCommAttrNode());
    visit(getClippingNode());
    visit(getStyleNode());
  }
  template<class Visit> void forEachOfSilhouettes(Visit const& visit) const {
    visit(getColorNode());
    visit(getLineWidthNode());
    visit(getLinePatternNode());
    visit(getCommAttrNode());
    visit(getMaterialNode());
    visit(getClippingNode());
    visit(getZBufferAttrNode());
    visit(getStyleNode());
  }

protected:
  void _assign(GContextInfoZBuffer const& other) { *this = other; }
  void _reset() { *this = GContextInfoZBuffer(); }
};
