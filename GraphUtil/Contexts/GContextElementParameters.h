#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"
#include <array>

// Parameters of an element, for exports and page names. What their number and texts mean is the application's.
struct GContextElementParameter {
  int kind = 0;
  std::array<AString, 7> texts;
};
using GContextElementParameters = Arr<GContextElementParameter>;
