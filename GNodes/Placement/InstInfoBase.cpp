/*
 * Supplies the shared base of placement infos: storage, the transform, and the default way to hand
 * a symbol to a visitor.
 */
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(InstInfoBase) {
  list.base<AObject>();
  list.version(1);
  list.member("m_Trf", &InstInfoBase::m_Trf);
  list.member("m_symbolId", &InstInfoBase::m_symbolId);
}

void InstInfoBase::setTrf(Trf const& trf) {
  if (!m_Trf.isEqual(trf)) m_Trf = trf;
}

// The view is taken from the visitor only if wanted; otherwise null asks for the general graphics.
// A symbol without graphics is skipped silently.
void InstInfoBase::traverseSubnodes(GVisitor const& visitor, bool useVisitorView) const {
  if (GRep const* symbol = getSymbolGRep(useVisitorView ? visitor.getDBView() : nullptr)) visitor.traverse(*symbol);
}

// An info used for a linked model must override what its callers need from here on; these versions
// report the call and give null, false or nothing.
DBView const* InstInfoBase::getSourceDBView(bool) const {
  dbgCrash({"GraphUtil/InstInfoBase", 54});
  return nullptr;
}
void InstInfoBase::drawSource(Drawer&) const { dbgCrash("GraphUtil/InstInfoBase"); }
bool InstInfoBase::computeSourceBBox(Outline*, ObjectType, ViewModelSortType) const {
  dbgCrash("GraphUtil/InstInfoBase");
  return false;
}
void InstInfoBase::exportSource(Exporter const&) const { dbgCrash("GraphUtil/InstInfoBase"); }
AuxDataVHLR* InstInfoBase::genVHLRGReps(GDrawProvider*) const {
  dbgCrash("GraphUtil/InstInfoBase");
  return nullptr;
}
