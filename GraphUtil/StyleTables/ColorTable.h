#pragma once
#include "GraphUtil/StyleTables/ColorId.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/MapAndSet.h"

// An entry of the colour table.
class ColorData {
public:
  DECLARE_VALUE_CLASS(ColorData);
  CLASS_ALLOCATION;
  ColorData() = default;
  ColorData(ColorId idx, int colorVal, AString name = {}, int pantoneNumber = -1)
    : m_colorName(std::move(name)), m_idx(idx), m_colorVal(colorVal), m_pantoneNumber(pantoneNumber) {}
  AString const& getKey() const { return m_colorName; }
  ColorId getIdx() const { return m_idx; }
  int getColorVal() const { return m_colorVal; }
  int getPantoneNumber() const { return m_pantoneNumber; }  // in that system of printed colours; -1: none
  bool operator<(ColorData const& other) const { return m_idx < other.m_idx; }
private:
  AString m_colorName;
  ColorId m_idx;
  int m_colorVal = 0;
  int m_pantoneNumber = -1;
};

// The colours of old models, whose elements named colours by their numbers. StyleSettings reads it and keeps what
// fillOldColorMap makes of it.
class ColorTable {
public:
  DECLARE_VALUE_CLASS(ColorTable);
  CLASS_ALLOCATION;
  void fillOldColorMap(crs::Map<ColorId, COLORREF>* colors) const;  // replaces what was in it
  crs::Set<ColorData> m_colorTableSet;
};
