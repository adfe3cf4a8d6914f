#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"

// Sizes of the texts in a schedule, as the application measured them. The library only keeps them.
struct ScheduleTextSizes {
  Arr<AString> texts;
  Arr<double> sizes;
  double extents[3] = {};
};
