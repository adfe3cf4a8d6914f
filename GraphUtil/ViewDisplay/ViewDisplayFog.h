#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ColorRef.h"
#include "platform/objects/AObject.h"

// Fog between the eye and the model. Start, end and density are percentages; the start may lie behind the end.
class ViewDisplayFog {
public:
  DECLARE_VALUE_CLASS(ViewDisplayFog);
  CLASS_ALLOCATION;
  bool operator==(ViewDisplayFog const& other) const = default;

  bool getEnable() const { return m_enable; }
  void setEnable(bool on) { m_enable = on; }
  COLORREF getColor() const { return m_color; }
  void setColor(COLORREF color) { m_color = color; }
  int getDensity() const { return m_density; }
  void setDensity(int density);
  int getStart() const { return m_start; }
  void setStart(int start);
  int getEnd() const { return m_end; }
  void setEnd(int end);

private:
  friend class ViewDisplayMgr;  // reads the fog of older models
  void upgrade_1_() {
    if (m_density == 0) m_density = 100;
  }
  COLORREF m_color = 0xFFFFFF;
  int m_density = 100;
  int m_end = 100;
  int m_start = 0;
  bool m_enable = false;
};
