#pragma once

// Lines that fade with their distance. This is how users see the fog of a view (ViewDisplayMgr::getDepthCueing); it
// isn't stored.
class ViewDisplayDepthCueing {
public:
  ViewDisplayDepthCueing* __cloneForAPIOnly() const { return new ViewDisplayDepthCueing(*this); }
  bool operator==(ViewDisplayDepthCueing const& other) const = default;
  bool isEqual(ViewDisplayDepthCueing const& other) const { return *this == other; }

  bool getEnableDepthCueing() const { return m_enable; }
  void setEnableDepthCueing(bool on) { m_enable = on; }
  // Percentages of the view's depth, the start not behind the end
  int getStartPercentage() const { return m_start; }
  int getEndPercentage() const { return m_end; }
  void setStartEndPercentages(int startPercentage, int endPercentage);
  int getFadeTo() const { return m_fadeTo; }  // what is left of a line at the end, in percent
  void setFadeTo(int fadeTo);

private:
  bool m_enable = false;
  int m_start = 0;
  int m_end = 100;
  int m_fadeTo = 100;
};
