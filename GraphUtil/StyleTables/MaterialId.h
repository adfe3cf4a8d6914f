#pragma once
#include "GraphUtil/StyleTables/TableId.h"

// A material's number in the material table of older models.
class MaterialId : public gfx::TableId<MaterialId> {
public:
  DECLARE_VALUE_CLASS(MaterialId);
  using TableId::TableId;
};
