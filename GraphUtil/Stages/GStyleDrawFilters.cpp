/*
 * Registers both filters for storage with nothing but their base, so the draw provider is not
 * among the listed members.
 */
#include "GraphUtil/Stages/GStyleDrawFilters.h"
#include "GNodes/Tree/GRep.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(AllowGStyleDrawFilter) { list.base<DrawFilter>(); }
DEFINE_STORED_CLASS(DontAllowGStyleDrawFilter) { list.base<DrawFilter>(); }

bool AllowGStyleDrawFilter::allowGNode(GNode const* node, DBView const* view) const {
  return isAlwaysVisible(node, view) || dynamic_cast<GRep const*>(node);
}
