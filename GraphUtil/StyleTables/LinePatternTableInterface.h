#pragma once
#include "GraphUtil/StyleTables/IdsByName.h"
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

class LinePattern;
class LineStyleTable;

// The model's line patterns. Implemented by the application.
class LinePatternTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(LinePatternTableInterface);
  CLASS_ALLOCATION;
  // Null: solid
  virtual LinePattern const* getLinePattern(ElementId id) const = 0;
  // ids comes in empty. Every id must have a pattern
  virtual void getAllLinePatternIds(Arr<ElementId>& ids) const = 0;
  virtual void setOldLineStyleTable(LineStyleTable*) {}  // from an old file. It dies afterwards: copy what is needed
};

// Finds line patterns by their names, as they were when it was made. Case counts; of equal names the last wins.
class LinePatternByNameCache {
public:
  explicit LinePatternByNameCache(LinePatternTableInterface const* table);
  ElementId findLinePatternByName(AString const& name) const { return m_ids.find(name); }  // -1: none
private:
  gfx::IdsByName m_ids;
};
