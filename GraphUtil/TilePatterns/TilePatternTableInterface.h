#pragma once
#include "platform/foundation/AObject.h"
#include "platform/foundation/Allor.h"

// The model's tile patterns. Implemented by the application; the library only hands it on.
class TilePatternTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(TilePatternTableInterface);
  CLASS_ALLOCATION;
};
