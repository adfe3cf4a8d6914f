#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/objects/AObject.h"

class AppearanceAsset;

// The appearances that materials share. Implemented by the application.
class AppearanceAssetTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(AppearanceAssetTableInterface);
  CLASS_ALLOCATION;
  virtual AppearanceAsset const* getAppearanceAsset(ElementId id) const = 0;  // null: the material's own name counts
};
