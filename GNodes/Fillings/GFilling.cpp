#include "GNodes/Fillings/GFilling.h"
#include "platform/foundation/MemberList.h"

DEFINE_RUNTIME_CLASS(GFilling, GNode);
