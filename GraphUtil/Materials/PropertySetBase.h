#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"

// One set of a material's properties, such as its appearance.
class PropertySetBase : public AObject {
public:
  DECLARE_RUNTIME_CLASS(PropertySetBase);
  CLASS_ALLOCATION;
  Owner<PropertySetBase> copy() const { return copyVirtual_(); }
  bool equals(PropertySetBase const* other) const;  // false for a set of another kind. Throws ArgumentNullException
protected:
  PropertySetBase() = default;
private:
  virtual Owner<PropertySetBase> copyVirtual_() const = 0;
  virtual bool equals_(PropertySetBase const* other) const = 0;
};
