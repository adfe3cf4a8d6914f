#pragma once
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/RenderNodes/FaceRenderNodes.h"

class GStage;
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
  GContext* getBottomContext() const {                         // the one that really draws, or records
    GContext* context = m_context;
    while (context && context->getOwnerContext()) context = context->getOwnerContext();
    return context;
  }
  GContextViewportInfo const& getViewportInfo() const { return m_context->getViewportInfo(); }
  DrawingAlgorithm getDrawingAlgorithm() const { return getViewportInfo().getDrawingAlgorithm(); }
  GStage* getStage() const { return m_stage; }                 // that drives the draw, or null. Borrowed
  void setStage(GStage* stage) { m_stage = stage; }

  bool getShowAllHiddenLines() const { return m_showAllHiddenLines; }
  bool setShowAllHiddenLines(bool on) { return m_showAllHiddenLines = on; }      // takes effect with the next context

#define SETTING(Type, Name, start)                             \
  Type get##Name() const { return m_##Name; }                  \
  Type set##Name(Type value) { return m_##Name = value; }      \
private:                                                       \
  Type m_##Name = start;                                       \
public:
  SETTING(bool, PreserveLines, false)                          // lines stay in front of fillings that are drawn later
  SETTING(bool, UseHW, false)
  SETTING(ElementColorFillType, ShowColorFill, ColorFill_None)
  SETTING(COLORREF, BkColor, 0)
  SETTING(int, DimBrightnessPercent, 50)                       // 0: what is dimmed vanishes in the background; 100: it looks as ever
#undef SETTING
  int getViewDimLevel() const { return m_viewDimLevel; }       // 0: not dimmed
  void resetViewDimLevel(int level) { m_viewDimLevel = level; }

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
  GStage* m_stage = nullptr;
  bool m_showAllHiddenLines = false;
  int m_viewDimLevel = 0;
  GRepHolder m_crGRep;
  GContextInfoZBuffer m_attributes;
};
