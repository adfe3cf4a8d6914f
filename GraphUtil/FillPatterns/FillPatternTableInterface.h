#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ElementId.h"
#include "platform/objects/AObject.h"

class FillPattern;

// The model's fill patterns. Implemented by the application.
class FillPatternTableInterface : public AObject {
public:
  DECLARE_RUNTIME_CLASS(FillPatternTableInterface);
  CLASS_ALLOCATION;
  virtual FillPattern const* getFillPattern(ElementId id) const = 0;  // null: none
  virtual void getAllFillPatternIds(Arr<ElementId>* ids) const = 0;
};
