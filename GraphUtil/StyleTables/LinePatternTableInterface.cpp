/*
 * Reads the ids and pattern names of a table once into a map for later lookups; without a table
 * the map stays empty and finds nothing.
 */
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/LinePattern.h"
#include "platform/diagnostics/Diagnostics.h"

LinePatternByNameCache::LinePatternByNameCache(LinePatternTableInterface const* table) {
  if (!table) return;
  Arr<ElementId> ids;
  table->getAllLinePatternIds(ids);
  for (ElementId id : ids) {
    if (LinePattern const* pattern = table->getLinePattern(id)) m_ids.add(pattern->getName(), id);
    else dbgCrash({"GraphUtil/LinePatternTableInterface", 29});
  }
}
