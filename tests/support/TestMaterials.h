/*
 * Keeps materials in a map by id, next to a separate set of the ids that are listed. The two can
 * differ, so an id may be listed without having a material. Asking for a name goes through
 * getMaterial and is counted as well; asking for the default material is not.
 */
#pragma once
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include <map>

// An application's materials, named and coloured. Look-ups are counted.
class TestMaterials : public MaterialTableInterface {
public:
  // Adding an id again destroys its former material, and pointers from earlier calls are then no
  // longer valid.
  Material* add(int id, char const* name, COLORREF color = 0) {
    m_ids.insert(ElementId(id));
    return (m_materials[id] = Owner(new Material(name, color, 0, false, 0.5f, 64))).get();
  }
  void addBroken(int id) { m_ids.insert(ElementId(id)); }  // listed, but there is none

  Material const* getMaterial(ElementId id) const override {
    ++numLookups;
    auto const found = m_materials.find(id.asInteger());
    return found == m_materials.end() ? nullptr : found->second.get();
  }
  Material const* getDefaultMaterial() const override { return &m_default; }
  Err getMaterialName(ElementId id, AString* name) const override {
    Material const* const material = getMaterial(id);
    if (!material) return ErrFailed;
    *name = material->getName();
    return ErrNone;
  }
  crs::Set<ElementId> const* getMaterialIds() const override { return &m_ids; }
  // Mutable because the look-ups are const. Those that find nothing count, too.
  mutable int numLookups = 0;

private:
  std::map<int, Owner<Material>> m_materials;
  crs::Set<ElementId> m_ids;
  Material const m_default{"Default", 0x808080, 0, false, 0.5f, 64};
};
