#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

// The structural property sets that materials share. Implemented by the application; the library only hands it on.
class StructuralPropertySetTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(StructuralPropertySetTableInterface);
  CLASS_ALLOCATION;
};
