#pragma once
#include "GraphUtil/StyleTables/TableId.h"

// A font's number in the model's font table.
class FontId : public gfx::TableId<FontId> {
public:
  DECLARE_VALUE_CLASS(FontId);
  using TableId::TableId;
};
