#pragma once
#include "GraphUtil/Styles/GStyleOverrider.h"

class GStyle;
class GraphicOverrides;

// Draws nodes as a view's overrides want it for the category of their style. For one thread.
class GStyleCategoryOverrider : public GStyleOverrider {
public:
  DECLARE_VALUE_CLASS(GStyleCategoryOverrider);
  CLASS_ALLOCATION;
  // The style of the category that is asked for most, and where to look for others. All of it stays the caller's.
  void setDefaultCategoryAndGStyle(ElementId categoryId, GStyle const* style, GraphicOverrides const* overrides);
  bool getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const override;
  bool getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const override;
  bool getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const override;

private:
  GStyle const* getGStyle(GStyleInfo const* info) const;  // null: nothing is overridden
  ElementId m_defaultCategoryId;
  GStyle const* m_defaultGStyle = nullptr;
  GraphicOverrides const* m_overrides = nullptr;
  mutable ElementId m_cachedCategoryId;  // looked up last
  mutable GStyleType m_cachedType{};
  mutable GStyle const* m_cachedGStyle = nullptr;
};
