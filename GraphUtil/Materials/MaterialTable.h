#pragma once
#include "GraphUtil/StyleTables/ColorId.h"
#include "GraphUtil/StyleTables/MaterialId.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/MapAndSet.h"

// A material of old models.
class MaterialData {
public:
  DECLARE_VALUE_CLASS(MaterialData);
  CLASS_ALLOCATION;
  bool operator<(MaterialData const& other) const { return m_idx < other.m_idx; }
  AString m_name;
  float m_transparency = 0;
  float m_smoothness = 0.5f;
  MaterialId m_idx;
  ColorId m_colorId;
  int m_shininess = 64;
  bool m_glow = false;
};

// The materials of old models. Read with StyleSettings and handed to the application's material table.
class MaterialTable {
public:
  DECLARE_VALUE_CLASS(MaterialTable);
  CLASS_ALLOCATION;
  crs::Set<MaterialData> m_materialTableSet;
};
