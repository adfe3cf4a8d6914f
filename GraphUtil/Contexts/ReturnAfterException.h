#pragma once
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/Views/GView.h"
#include <exception>
#include <optional>

namespace gfx {

// Where an output's context and view stand before commands that begin something and end it again. An exception skips
// the ends: then they have to come back here. Else all later pictures of the view would be displaced.
class OutputPlace {
public:
  explicit OutputPlace(GRenderOutput& output)
    : m_output(output), m_place(output.getGeomContext()->getPlace()), m_view(output.getGView()),
      m_level(m_view ? m_view->getLevel() : 0) {}
  [[gnu::cold]] void comeBack() const;

private:
  GRenderOutput& m_output;
  GGeomContext::Place const m_place;
  GView* const m_view;
  int const m_level;
};

// Lives while a drawer sends such commands, and comes back after an exception. Does nothing where they are recorded.
class [[nodiscard]] ReturnAfterException {
public:
  explicit ReturnAfterException(Drawer const& drawer);
  ReturnAfterException(ReturnAfterException const&) = delete;
  ~ReturnAfterException() {
    if (m_place && isUnderWay()) m_place->comeBack();
  }
  bool isUnderWay() const { return std::uncaught_exceptions() > m_numExceptions; }  // an exception

private:
  std::optional<OutputPlace> m_place;
  int const m_numExceptions = std::uncaught_exceptions();
};

}
