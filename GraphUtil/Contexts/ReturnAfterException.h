#pragma once
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/Views/GView.h"
#include <exception>

namespace gfx {

// Lives while commands are drawn that begin something and end it again. An exception skips the ends: then the output's
// context and view return to where they stood before. Else all later pictures of the view would be displaced.
class [[nodiscard]] ReturnAfterException {
public:
  explicit ReturnAfterException(Drawer const& drawer);  // does nothing where the drawer's commands are recorded
  explicit ReturnAfterException(GRenderOutput* output) : m_output(output) {
    if (!output) return;
    m_place = output->getGeomContext()->getPlace();
    m_view = output->getGView();
    if (m_view) m_level = m_view->getLevel();
  }
  ReturnAfterException(ReturnAfterException const&) = delete;
  ~ReturnAfterException() {
    if (m_output && isUnderWay()) comeBack();
  }
  bool isUnderWay() const { return std::uncaught_exceptions() > m_numExceptions; }  // an exception

private:
  [[gnu::cold]] void comeBack();

  GRenderOutput* m_output;
  GGeomContext::Place m_place;
  GView* m_view = nullptr;
  int m_level = 0;
  int const m_numExceptions = std::uncaught_exceptions();
};

}
