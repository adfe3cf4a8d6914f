/*
 * Makes the id storable, with no members listed of its own.
 */
#include "GraphUtil/StyleTables/ObjectStyleId.h"
#include "platform/foundation/MemberList.h"

DEFINE_STORED_CLASS(ObjectStyleId) {}
