#include "GNodes/Fillings/GFilling.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(GFilling, GNode);
