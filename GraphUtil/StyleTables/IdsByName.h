#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"

namespace gfx {

// Ids of named things. Case counts; of equal names the last one added wins.
class IdsByName {
public:
  void add(AString const& name, ElementId id) { m_ids[name] = id; }
  ElementId find(AString const& name) const {  // -1: none
    ElementId const* id = m_ids.get(name);
    return id ? *id : ElementId();
  }
private:
  crs::Map<AString, ElementId> m_ids;
};

}
