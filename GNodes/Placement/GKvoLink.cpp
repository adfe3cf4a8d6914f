/*
 * Places a linked model by forwarding to an owned info object, and offers that model's graphics to
 * visitors though the node reports no sub-nodes for them.
 */
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GKvoLink) {
  list.base<GNode>();
  list.version(1);
  list.member("m_instanceInfo", &GKvoLink::m_instanceInfo);
}

GKvoLink::GKvoLink() = default;
GKvoLink::GKvoLink(InstInfoBase const* info) : m_instanceInfo(info ? info->clone() : nullptr) {}
GKvoLink::~GKvoLink() = default;

// The fallback is a shared identity, so the returned reference stays valid without an info.
Trf const& GKvoLink::getTrf() const { return m_instanceInfo ? m_instanceInfo->getTrf() : Trf::identity(); }
ElementId GKvoLink::getSymbolId() const { return m_instanceInfo ? m_instanceInfo->getSymbolId() : ElementId(); }

AuxDataVHLR* GKvoLink::genVHLRGReps(GDrawProvider* provider) const {
  if (m_instanceInfo) return m_instanceInfo->genVHLRGReps(provider);
  // A link without info can't produce anything, so this is reported and the caller gets null.
  dbgCrash({"GNodes/GKvoLink", 71});
  return nullptr;
}

void GKvoLink::traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const {
  // With false the info's default version asks for the graphics with a null view, even if the
  // visitor has one.
  if (m_instanceInfo) m_instanceInfo->traverseSubnodes(visitor, false);
}
