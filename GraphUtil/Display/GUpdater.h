#pragma once
#include "platform/foundation/Allor.h"

// Base of the application's updaters. The library hands them on and asks nothing of them.
class GUpdater {
public:
  CLASS_ALLOCATION;
  virtual ~GUpdater() = default;
};
