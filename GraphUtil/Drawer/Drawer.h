#pragma once
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"

class GView;

// What every drawing routine receives: one draw of one view. It knows the view, the context that commands go to, the element that is being drawn and the
// attributes that its next geometry is drawn with.
class Drawer {
public:
  CLASS_ALLOCATION;
  Drawer(GView* view, GContext* context) : m_gView(view), m_context(context) {}  // both are borrowed
  Drawer(Drawer const&) = delete;

  GView* getGView() const { return m_gView; }
  GContext* getContext() const { return m_context; }           // the head of a chain: contexts that change what is drawn put themselves in front
  void setContext(GContext* context) {
    m_context = context;
    for (; context; context = context->getOwnerContext()) context->setShowAllHiddenLines(m_showAllHiddenLines);
  }
  bool getShowAllHiddenLines() const { return m_showAllHiddenLines; }
  bool setShowAllHiddenLines(bool on) { return m_showAllHiddenLines = on; }      // takes effect with the next context

  GRepHolder const& getCrGRep() const { return m_crGRep; }
  void setCrGRep(GRepHolder const& record) { m_crGRep = record; }

  void getAttr(GContextInfoZBuffer* out) const { *out = m_attributes; }
#define ATTRIBUTE(Class, name) Class* name() { return m_attributes.name(); }
  ATTRIBUTE(GZBufferAttrRenderNode, zBufferAttrNode)
  ATTRIBUTE(GColorRenderNode, colorNode)
  ATTRIBUTE(GLineWidthRenderNode, lineWidthNode)
  ATTRIBUTE(GLinePatternRenderNode, linePatternNode)
  ATTRIBUTE(GMaterialRenderNode, materialNode)
  ATTRIBUTE(GCommAttrRenderNode, commAttrNode)
  ATTRIBUTE(GClippingRenderNode, clippingNode)
  ATTRIBUTE(GStyleRenderNode, styleNode)
#undef ATTRIBUTE

private:
  GView* m_gView;
  GContext* m_context;
  bool m_showAllHiddenLines = false;
  GRepHolder m_crGRep;
  GContextInfoZBuffer m_attributes;
};
