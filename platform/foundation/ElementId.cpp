#include "platform/foundation/ElementId.h"
#include "platform/foundation/MemberList.h"

DEFINE_STORED_CLASS(ElementId) {}
