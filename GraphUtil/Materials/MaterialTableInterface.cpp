/*
 * Builds the name lookup in one pass over the table's ids, leaving out materials whose name can't
 * be had.
 */
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "platform/diagnostics/Diagnostics.h"

MaterialByNameCache::MaterialByNameCache(MaterialTableInterface const* table) {
  crs::Set<ElementId> const* const ids = table ? table->getMaterialIds() : nullptr;
  // The lookup then stays empty and finds nothing.
  if (!ids) return;
  for (ElementId id : *ids) {
    AString name;
    if (table->getMaterialName(id, &name) == ErrNone) m_ids.add(name, id);
    else dbgWarn(8, {"GraphUtil/MaterialTableInterface", 34}, "Couldn't find material %d", id.asInteger());
  }
}
