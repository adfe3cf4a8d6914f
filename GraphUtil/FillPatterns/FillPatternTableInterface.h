#pragma once
#include "GraphUtil/StyleTables/IdsByName.h"
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

class FillPattern;

// The model's fill patterns. Implemented by the application.
class FillPatternTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(FillPatternTableInterface);
  CLASS_ALLOCATION;
  virtual FillPattern const* getFillPattern(ElementId id) const = 0;  // null: none
  virtual void getAllFillPatternIds(Arr<ElementId>* ids) const = 0;
};

// Finds fill patterns by their names, as they were when it was made. Case counts; of equal names the last wins.
class FillPatternByNameCache {
public:
  explicit FillPatternByNameCache(FillPatternTableInterface const* table);
  ElementId findFillPatternByName(AString const& name) const { return m_ids.find(name); }  // -1: none
private:
  gfx::IdsByName m_ids;
};
