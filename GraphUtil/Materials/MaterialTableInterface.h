#pragma once
#include "GraphUtil/StyleTables/IdsByName.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Err.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/objects/AObject.h"

class Material;
class MaterialTable;

// The model's materials. Implemented by the application.
class MaterialTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(MaterialTableInterface);
  CLASS_ALLOCATION;
  virtual Material const* getMaterial(ElementId id) const = 0;         // null: unknown
  virtual Material const* getDefaultMaterial() const = 0;              // never null
  virtual Err getMaterialName(ElementId id, AString* name) const = 0;  // not 0: a warning, and the material has no name
  virtual crs::Set<ElementId> const* getMaterialIds() const = 0;
  virtual void setOldMaterialTable(MaterialTable*) {}  // from an old file. It dies afterwards: copy what is needed
};

// Finds materials by their names, as they were when it was made. Case counts; of equal names the last wins.
class MaterialByNameCache {
public:
  explicit MaterialByNameCache(MaterialTableInterface const* table);
  ElementId findMaterialByName(AString const& name) const { return m_ids.find(name); }  // -1: none
private:
  gfx::IdsByName m_ids;
};
