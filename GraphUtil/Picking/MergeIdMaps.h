#pragma once
#include "platform/foundation/ElementId.h"

class MergeIdMaps {  // ids after documents were merged
public:
  virtual ~MergeIdMaps() = default;
  virtual ElementId mapElementId(ElementId old) const = 0;  // an unknown id stays
};
