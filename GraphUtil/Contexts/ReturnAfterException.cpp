/*
 * Takes an output's context, and its view if there is one, back to a remembered place.
 */
#include "GraphUtil/Contexts/ReturnAfterException.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"

void gfx::OutputPlace::comeBack() const {
  m_output.getGeomContext()->returnTo(m_place, &m_output);
  if (!m_view) return;
  m_view->returnToLevel(m_level);
  // This runs in a destructor during unwinding, where an exception that got out would end the
  // program.
  try {
    m_output.drawMatrixNode(GMatrixRenderNode());  // the view has moved
  } catch (...) {}                                 // another exception is on its way already
}

gfx::ReturnAfterException::ReturnAfterException(Drawer const& drawer) {
  if (drawer.getDirectTraverse() && drawer.getContext()) m_place.emplace(*drawer.getContext());
}
