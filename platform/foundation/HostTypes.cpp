#include "platform/foundation/HostTypes.h"

double AUnits::getUniversalUnits(int, double length) const { return length; }
