#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

// The model's tile patterns. Implemented by the application; the library only hands it on.
class TilePatternTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(TilePatternTableInterface);
  CLASS_ALLOCATION;
};
