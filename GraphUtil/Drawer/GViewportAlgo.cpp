/*
 * Ties a viewport to its canvas, graphics API and view, and creates the records that drawing
 * contexts get.
 */
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "platform/diagnostics/Diagnostics.h"

// The full record starts as a copy of the first one, so m_viewportInfo must stay declared before
// it.
GViewportAlgo::GViewportAlgo(GCanvasAlgo* canvas, GraphicsAPIType api, DBView* view, Viewport* viewport, int index)
  : m_viewportInfo(new GContextViewportInfo(canvas ? &canvas->getCanvasInfo() : nullptr, CRect(), nullptr)),
    m_viewportFullInfo(new GContextViewportInfo(*m_viewportInfo)),
    m_elementInfo(new GContextElementInfo(nullptr, nullptr)), m_canvasAlgo(canvas), m_viewport(viewport),
    m_dbView(view), m_apiType(api), m_viewportIdx(index) {
  if (!canvas || !viewport) dbgCrash("GraphUtil/GViewportAlgo");
}

Canvas* GViewportAlgo::getCanvas() const { return m_canvasAlgo ? m_canvasAlgo->getCanvas() : nullptr; }
