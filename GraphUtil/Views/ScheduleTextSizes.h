#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"

// The texts of a schedule with their sizes. The application fills and reads it; the library only carries it.
struct ScheduleTextSizes {
  Arr<AString> texts;
  Arr<double> sizes;
  double extents[3] = {};
};
