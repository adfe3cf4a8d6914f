#pragma once
#include "GraphUtil/StyleTables/TableId.h"

// The number of a line style of older models, of which line patterns were made.
class LineStyleId : public gfx::TableId<LineStyleId> {
public:
  DECLARE_VALUE_CLASS(LineStyleId);
  using TableId::TableId;
};
