#pragma once
#include "GraphUtil/StyleTables/TableId.h"

// A colour's number in the colour table of older models.
class ColorId : public gfx::TableId<ColorId> {
public:
  DECLARE_VALUE_CLASS(ColorId);
  using TableId::TableId;
};
