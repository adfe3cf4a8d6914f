#pragma once
#include "GraphUtil/Styles/GStyleInfo.h"
#include "platform/foundation/MapAndSet.h"

class CategoryTableInterface;

// Remembers what the category table said about each style during a draw. For one thread.
class GStyleInfoCache {
public:
  explicit GStyleInfoCache(CategoryTableInterface const* table = nullptr) : m_table(table) {}
  GStyleInfoCache(GStyleInfoCache const& other) : m_table(other.m_table), m_infos(other.m_infos) {}
  GStyleInfoCache& operator=(GStyleInfoCache const& other);

  CategoryTableInterface const* getCategoryTable() const { return m_table; }
  void setCategoryTable(CategoryTableInterface const* table) { m_table = table; }  // for ids that weren't asked for yet

  // Never null, and stays valid as long as the cache. Id -1, and styles that the table doesn't know, have a record
  // without style.
  GStyleInfo const* find(ElementId gStyleId);

private:
  static constexpr GStyleInfo none{};
  static constexpr unsigned ringSize = 4;
  CategoryTableInterface const* m_table;
  crs::Map<ElementId, GStyleInfo> m_infos;
  GStyleInfo const* m_ring[ringSize] = {&none, &none, &none, &none};  // found last: most nodes have one of a few styles
  unsigned m_latest = 0;                                              // place in the ring
  crs::Map<ElementId, GStyleInfo> m_unknown;  // asked for while there was no table; one that comes later may know them
};
