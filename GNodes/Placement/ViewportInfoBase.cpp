#include "GNodes/Placement/ViewportInfoBase.h"
#include "platform/foundation/MemberList.h"

DEFINE_STORED_CLASS(ViewportInfoBase) { list.base<AObject>(); }
