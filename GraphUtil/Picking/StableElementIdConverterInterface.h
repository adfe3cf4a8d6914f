#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/ElementId.h"

class StableElementIdConverterInterface {  // names elements in the text form of picks
public:
  virtual ~StableElementIdConverterInterface() = default;
  // empty: no such element. Not all digits, without ':' and '/'
  virtual AString getStableId(ElementId element) const = 0;
  virtual ElementId getElementId(AString stableId) const = 0;  // -1: none
};
