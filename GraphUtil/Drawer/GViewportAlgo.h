#pragma once
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GCustomViewportInfo.h"

class Canvas;
class GCanvasAlgo;
class Viewport;

// How one viewport on a canvas is drawn. Used as it is or derived from. Held by RefPtr; it must outlive the draw.
class GViewportAlgo {
public:
  CLASS_ALLOCATION;
  // All are borrowed. Only the view may be null
  GViewportAlgo(GCanvasAlgo* canvas, GraphicsAPIType api, DBView* view, Viewport* viewport, int index);
  virtual ~GViewportAlgo() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  GCanvasAlgo* getCanvasAlgo() const { return m_canvasAlgo; }
  Canvas* getCanvas() const;
  Viewport* getViewport() const { return m_viewport; }
  DBView* getDBView() const { return m_dbView; }
  GraphicsAPIType getApiType() const { return m_apiType; }
  int getViewportIdx() const { return m_viewportIdx; }
  bool getVhlr() const { return m_vhlr; }  // vector hidden lines
  void setVhlr(bool on) { m_vhlr = on; }
  bool getShowHiddenLines() const { return m_showHiddenLines; }
  void setShowHiddenLines(bool on) { m_showHiddenLines = on; }

  // Records for contexts: of the viewport, of the whole viewport while a part is drawn, and of an element
  GContextViewportInfo const& getViewportInfo() const { return *m_viewportInfo; }
  GContextViewportInfo* getViewportInfoFW() { return m_viewportInfo.get(); }
  GContextViewportInfo const& getViewportFullInfo() const { return *m_viewportFullInfo; }
  GContextViewportInfo* getViewportFullInfoFW() { return m_viewportFullInfo.get(); }
  GContextElementInfo const& getElementInfo() const { return *m_elementInfo; }
  GContextElementInfo* getElementInfoFW() { return m_elementInfo.get(); }
  GCustomViewportInfo* getCustomViewportInfo() const { return m_customViewportInfo.get(); }  // shared, may be null
  void setCustomViewportInfo(GCustomViewportInfo* info) { m_customViewportInfo = info; }

private:
  mutable ThreadSafeReferenceCount m_refCount;
  RefPtr<GContextViewportInfo> m_viewportInfo, m_viewportFullInfo;
  RefPtr<GContextElementInfo> m_elementInfo;
  RefPtr<GCustomViewportInfo> m_customViewportInfo;
  GCanvasAlgo* m_canvasAlgo;
  Viewport* m_viewport;
  DBView* m_dbView;
  GraphicsAPIType m_apiType;
  int m_viewportIdx;
  bool m_vhlr = false, m_showHiddenLines = false;
};
