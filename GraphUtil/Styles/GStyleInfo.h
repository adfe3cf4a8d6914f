#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/ElementId.h"

class GStyle;

// What a style id stands for: the style, and the category or subcategory that owns it.
class GStyleInfo {
public:
  GStyleInfo() = default;
  explicit GStyleInfo(ElementId gStyleId) : m_gStyleId(gStyleId) {}
  GStyleInfo(ElementId gStyleId, GStyle const* style, ElementId categoryId, GStyleType type)
    : m_gStyleId(gStyleId), m_gStyle(style), m_categoryId(categoryId), m_gStyleType(type) {}

  ElementId getGStyleId() const { return m_gStyleId; }
  void setGStyleId(ElementId id) { m_gStyleId = id; }
  GStyle const* getGStyle() const { return m_gStyle; }  // the category table's; null: the table has none
  void setGStyle(GStyle const* style) { m_gStyle = style; }
  ElementId getCategoryId() const { return m_categoryId; }
  void setCategoryId(ElementId id) { m_categoryId = id; }
  GStyleType getGStyleType() const { return m_gStyleType; }  // 0: unknown
  void setGStyleType(GStyleType type) { m_gStyleType = type; }

private:
  ElementId m_gStyleId;
  GStyle const* m_gStyle = nullptr;
  ElementId m_categoryId;
  GStyleType m_gStyleType{};
};
