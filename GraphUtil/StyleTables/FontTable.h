#pragma once
#include "GraphUtil/StyleTables/FontId.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/MapAndSet.h"

// A font of old models.
class FontData {
public:
  DECLARE_VALUE_CLASS(FontData);
  CLASS_ALLOCATION;
  FontData() = default;
  FontData(FontData const&) = default;  // moving copies, too
  FontData& operator=(FontData const&) = default;
  bool operator<(FontData const& other) const { return m_idx < other.m_idx; }
  AString m_name;
  double m_size = 0;
  FontId m_idx;
  COLORREF m_color = 0;
};

// The fonts of old models. Read with StyleSettings and handed to the application's font table.
class FontTable {
public:
  DECLARE_VALUE_CLASS(FontTable);
  CLASS_ALLOCATION;
  FontData const* getFontData(FontId id) const;  // null when there is none
  crs::Set<FontData> m_fontTableSet;
};
