/*
 * Builds a two-level index from name and parent to id. buildCache empties it and hands it to the
 * table, which calls addCategory back with what it wants found; findCategoryByName then reads only
 * what was stored.
 */
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "platform/diagnostics/Diagnostics.h"

void CategoryByNameCache::buildCache(CategoryTableInterface const* table, bool allowBuiltIn, bool allowNonBuiltIn,
                                     bool option) {
  m_ids.clear();
  if (!allowBuiltIn && !allowNonBuiltIn)
    dbgWarn(8, "GraphUtil/CategoryTableInterface", "allowBuiltIn and allowNonBuiltIn shouldn't both be false.");
  if (table) table->fillCategoryByNameCache(this, allowBuiltIn, allowNonBuiltIn, option);
}

void CategoryByNameCache::addCategory(AString const& name, ElementId parentId, ElementId id) {
  // A later category with the same name and parent replaces the earlier one.
  m_ids[name][parentId] = id;
}

ElementId CategoryByNameCache::findCategoryByName(ElementId parentId, AString const& name) const {
  crs::Map<ElementId, ElementId> const* ids = m_ids.get(name);
  ElementId const* id = ids ? ids->get(parentId) : nullptr;
  return id ? *id : ElementId();
}
