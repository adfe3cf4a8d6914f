/*
 * Looks a style up in a small ring of recent results, then in the map, and last in the category
 * table.
 */
#include "GraphUtil/Styles/GStyleInfoCache.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include <algorithm>

GStyleInfoCache& GStyleInfoCache::operator=(GStyleInfoCache const& other) {
  // The ring points into m_infos, whose records are about to be replaced.
  std::fill(m_ring, m_ring + ringSize, &none);
  m_infos = other.m_infos;
  m_table = other.m_table;
  return *this;
}

GStyleInfo const* GStyleInfoCache::find(ElementId gStyleId) {
  if (!gStyleId.isValid()) return &none;
  for (unsigned i = 0; i < ringSize; ++i) {
    if (m_ring[m_latest]->getGStyleId() == gStyleId) return m_ring[m_latest];
    // Steps backwards; from 0 the unsigned value wraps, giving place 3.
    m_latest = (m_latest - 1) % ringSize;
  }

  GStyleInfo const* info = m_infos.get(gStyleId);
  if (!info) {
    // Kept out of m_infos and the ring, so a table set later is still asked.
    if (!m_table) return &(m_unknown[gStyleId] = GStyleInfo(gStyleId));
    int type = 0;
    GStyle const* style = nullptr;
    ElementId const categoryId = m_table->getCategoryIdOfGStyle(gStyleId, &type, &style);
    info = &(m_infos[gStyleId] =
                 GStyleInfo(gStyleId, style, categoryId, type == 3 ? GStyleType_Projection : GStyleType(type)));
  }
  m_latest = (m_latest + 1) % ringSize;
  return m_ring[m_latest] = info;
}
