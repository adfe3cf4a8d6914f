#pragma once
#include "platform/foundation/ElementId.h"

// How the application renumbered elements when documents were merged.
class MergeIdMaps {
public:
  virtual ~MergeIdMaps() = default;
  virtual ElementId mapElementId(ElementId old) const = 0;     // an unknown id stays
};
