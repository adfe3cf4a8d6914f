/*
 * Keeps a private clone of the info object and answers questions about the other element by asking
 * it. Without an info the reference still works as a node, but names no element and has no
 * graphics.
 */
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GComponentRef) {
  list.base<GNode>();
  list.version(1);
  list.member("m_instanceInfo", &GComponentRef::m_instanceInfo);
}

GComponentRef::GComponentRef() = default;
GComponentRef::GComponentRef(InstInfoBase const* info) : m_instanceInfo(info ? info->clone() : nullptr) {}
// An Owner has a single holder, so the copy needs a clone of its own; a missing info stays
// missing.
GComponentRef::GComponentRef(GComponentRef const& other)
  : GNode(other), m_instanceInfo(other.m_instanceInfo ? other.m_instanceInfo->clone() : nullptr) {}
GComponentRef::~GComponentRef() = default;

Owner<GComponentRef> GComponentRef::copy() const { return Owner<GComponentRef>(new GComponentRef(*this)); }

void GComponentRef::dump(ADumpContext& out) const {
  GNode::dump(out);
  auto indent = out.addIndent(2);
  out.printf("ComponentId: %d ", getComponentId().asInteger());
}

ElementId GComponentRef::getComponentId() const { return m_instanceInfo ? m_instanceInfo->getSymbolId() : ElementId(); }
// The view is passed on as given; unlike GInstance, there is no flag here that replaces it by
// null.
GRep* GComponentRef::getComponentGRep(DBView const* view) const {
  return m_instanceInfo ? m_instanceInfo->getSymbolGRep(view) : nullptr;
}
