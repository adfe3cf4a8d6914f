#pragma once
#include "GraphUtil/StyleTables/TableId.h"
#include <climits>

// An object style of older releases: the graphics of one category. Built-in ones have negative ids.
class ObjectStyleId : public gfx::TableId<ObjectStyleId> {
public:
  DECLARE_VALUE_CLASS(ObjectStyleId);
  using TableId::TableId;
};

// The category that the style belongs to. Ids of built-in categories are those of their styles, 2,000,000 lower.
constexpr ElementId categoryIdFromObjectStyleId(ObjectStyleId id) {
  int const index = id.asInteger();
  if (index >= -1) return ElementId(index);
  return index >= INT_MIN + 2000000 ? ElementId(index - 2000000) : ElementId();  // none for damaged ids
}
