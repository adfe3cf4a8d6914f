#pragma once
#include "GraphUtil/StyleTables/LinePattern.h"
#include "GraphUtil/StyleTables/LineStyleId.h"
#include "platform/foundation/MapAndSet.h"

// A line pattern of old models.
class LineStyle {
public:
  DECLARE_VALUE_CLASS(LineStyle);
  CLASS_ALLOCATION;
  LineStyle() = default;
  LineStyle(LineStyle const&) = default;
  LineStyle& operator=(LineStyle const&) = default;
  LineStyle(LineStyle&& other) : m_idx(other.m_idx), m_name(other.m_name), m_segs(std::move(other.m_segs)) {}
  LineStyle& operator=(LineStyle&& other) {  // exchanges the segments
    m_idx = other.m_idx;
    m_name = other.m_name;
    m_segs.swap(other.m_segs);
    return *this;
  }
  bool operator<(LineStyle const& other) const { return m_idx < other.m_idx; }
  LineStyleId m_idx;
  AString m_name;
  Arr<LineSeg> m_segs;
};

// The line styles of old models. Read with StyleSettings and handed to the application's line-pattern table.
class LineStyleTable {
public:
  DECLARE_VALUE_CLASS(LineStyleTable);
  CLASS_ALLOCATION;
  crs::Set<LineStyle> m_lineStyleSet;
};
