/*
 * Remembers which material and colour an earlier lookup gave. An item holds both the question and
 * its answer: the constructor takes the question, and setters add the answer later. The set orders
 * items by the question alone, so an item without an answer can be used to find one that has it.
 */
#pragma once
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/MapAndSet.h"
#include <cstdint>
#include <tuple>

class Material;

// Which material a node is drawn with, and in which colour. The question is the key: answers don't count in the order.
class MaterialCacheItem {
public:
  MaterialCacheItem(ElementId renderStyleId, ElementId gStyleId, bool useOverrideColor, COLORREF overrideColor,
                    ADocument const* document)
    : m_renderStyleId(renderStyleId), m_gStyleId(gStyleId), m_useOverrideColor(useOverrideColor),
      m_overrideColor(overrideColor), m_document(document) {}
  bool operator<(MaterialCacheItem const& other) const { return key() < other.key(); }

  ElementId getRenderStyleId() const { return m_renderStyleId; }  // of the node; -1: its style says the material
  // Part of the key, like the style, override and document setters: use these on an item outside a
  // set, or the set's order breaks.
  void setRenderStyleId(ElementId id) { m_renderStyleId = id; }
  ElementId getGStyleId() const { return m_gStyleId; }
  void setGStyleId(ElementId id) { m_gStyleId = id; }
  bool getUseOverrideColor() const { return m_useOverrideColor; }
  void setUseOverrideColor(bool on) { m_useOverrideColor = on; }
  COLORREF getOverrideColor() const { return m_overrideColor; }
  void setOverrideColor(COLORREF color) { m_overrideColor = color; }
  void setADocument(ADocument const* document) { m_document = document; }

  Material const* getMaterial() const { return m_material; }
  void setMaterial(Material const* material) { m_material = material; }
  COLORREF getColor() const { return m_color; }
  void setColor(COLORREF color) { m_color = color; }
  ElementId getMaterialId() const { return m_materialId; }
  void setMaterialId(ElementId id) { m_materialId = id; }

private:
  // Tuples compare member by member, so of two items that differ only in m_useOverrideColor, false
  // sorts first. The override colour counts even with the flag off. The document goes in as an
  // integer because < on unrelated pointers has no specified result.
  std::tuple<ElementId, ElementId, bool, COLORREF, std::intptr_t> key() const {
    return {m_renderStyleId, m_gStyleId, m_useOverrideColor, m_overrideColor,
            reinterpret_cast<std::intptr_t>(m_document)};
  }
  ElementId m_renderStyleId, m_gStyleId;
  bool m_useOverrideColor;
  COLORREF m_overrideColor;
  ADocument const* m_document;
  Material const* m_material = nullptr;
  COLORREF m_color = 0;
  ElementId m_materialId;
};

// Every question of a draw so far
using MaterialCache = crs::Set<MaterialCacheItem>;
