#pragma once
#include "GraphUtil/StyleTables/ColorId.h"
#include "GraphUtil/StyleTables/LineStyleId.h"
#include "GraphUtil/StyleTables/MaterialId.h"
#include "GraphUtil/StyleTables/ObjectStyleId.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/MapAndSet.h"

// Names of a category and of one of its subcategories
class ObjectStyleKey {
public:
  DECLARE_VALUE_CLASS(ObjectStyleKey);
  CLASS_ALLOCATION;
  ObjectStyleKey() = default;
  ObjectStyleKey(ObjectStyleKey const&) = default;  // moving copies, too
  ObjectStyleKey& operator=(ObjectStyleKey const&) = default;
  AString m_category;
  AString m_subcategory;
};

// How old models drew the elements of a category.
class ObjectStyle {
public:
  DECLARE_VALUE_CLASS(ObjectStyle);
  CLASS_ALLOCATION;
  bool operator<(ObjectStyle const& other) const { return m_idx < other.m_idx; }
  ObjectStyleKey m_key;
  ObjectStyleId m_idx;  // tells the category: categoryIdFromObjectStyleId
  int m_penNumber = -1;
  ColorId m_penColor;
  LineStyleId m_lineStyleId;
  MaterialId m_materialId;
  int m_objectStyleType = CategoryType::Invalid;
  int m_flags = 0;  // four bits of the application
};

// The object styles of old models. Read with StyleSettings and handed to the application's category table.
class ObjectStyles {
public:
  DECLARE_VALUE_CLASS(ObjectStyles);
  CLASS_ALLOCATION;
  crs::Set<ObjectStyle> m_objectStylesSet;
};

// Whether elements of a category may draw with pen 0, the thinnest line there is. Only some of those that editing
// shows.
bool isZeroPenAllowedInCategory(ElementId category);
