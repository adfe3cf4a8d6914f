#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

class PenWidthTable;

// Access to the model's pen widths. Implemented by the application.
class PenWidthTableGetterInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(PenWidthTableGetterInterface);
  CLASS_ALLOCATION;
  virtual PenWidthTable const* getPenWidthTable() const = 0;
  virtual PenWidthTable* getPenWidthTableForWrite() = 0;
  virtual void setOldPenWidthTable(PenWidthTable*) {}  // from an old file. It dies afterwards: copy what is needed
  virtual void upgradeOldPenWidthTable() {}            // take over what setOldPenWidthTable brought
};
