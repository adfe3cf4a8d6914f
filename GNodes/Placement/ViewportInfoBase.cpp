/*
 * Registers the class for storage with nothing beyond its AObject base.
 */
#include "GNodes/Placement/ViewportInfoBase.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(ViewportInfoBase) { list.base<AObject>(); }
