#pragma once
#include "GraphUtil/StyleTables/LinePattern.h"

// A grid as old files hold it; turned into a FillGrid when they are read.
struct LineInPattern {
  DECLARE_VALUE_CLASS(LineInPattern);
  double m_angle = 0, m_spacing = 0, m_startx = 0, m_starty = 0, m_offset = 0;
  Arr<LineSeg> m_segs;
};
