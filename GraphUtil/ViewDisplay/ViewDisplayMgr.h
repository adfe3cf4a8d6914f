#pragma once
#include "gensrc/Enumerations.h"

// How a view shows the model.
class ViewDisplayMgr {
public:
  DisplayStyle::Enum getDisplayStyle() const { return m_displayStyle; }
  void setDisplayStyle(DisplayStyle::Enum style) { m_displayStyle = style; }
private:
  DisplayStyle::Enum m_displayStyle = DisplayStyle::Wireframe;
};
