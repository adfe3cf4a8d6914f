/*
 * Places shared graphics through an owned info object that supplies both the transform and the
 * symbol. Graphics embedded in the instance come before the symbol's, whether a caller asks for
 * them, dumps them or visits them. Transform changes are forwarded to the info; without one, reads
 * give the identity and writes are dropped.
 */
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"
#include <cmath>

DEFINE_STORED_CLASS(GInstance) {
  list.base<GNode>();
  list.version(5);
  list.member("m_instanceInfo", &GInstance::m_instanceInfo);
  list.member("m_oEmbeddedSymbolGRep", &GInstance::m_embeddedSymbolGRep);
  list.member("m_forbiddenTarget", &GInstance::m_forbiddenTarget);
  list.member("m_resolveSymInView", &GInstance::m_resolveSymbolInView);
  list.member("m_bHasScale", &GInstance::m_hasScale);
  // The old flag turns into a target mask. When it is true the mask replaces the one in
  // m_forbiddenTarget; false leaves that alone.
  list.removed<bool>("m_noHandles", [](GInstance& instance, bool noHandles) {
    if (noHandles) instance.setForbiddenTarget(GTargetType::CONTROL | GTargetType::HANDLE);
  });
  list.upgrade(1, [](GInstance& instance) {
    if (instance.getTag() < 0) instance.setTag(0);
  });
}

GInstance::GInstance() = default;
GInstance::~GInstance() = default;

GInstance::GInstance(InstInfoBase const* info) : m_instanceInfo(info ? info->clone() : nullptr) {
  double scale = 1;
  // The info is already cloned here, so getTrf sees the real transform. A uniform scale of 2 sets
  // the flag; 1 + 1e-10 counts as rounding and doesn't, nor does a transform that isn't conformal.
  m_hasScale = getTrf().isConformal(nullptr, &scale) && std::abs(scale - 1) > 1e-9;
}

// The embedded graphics are left out on purpose: the copy starts with none and falls back to the
// symbol.
GInstance::GInstance(GInstance const& other)
  : GNode(other), m_instanceInfo(other.m_instanceInfo ? other.m_instanceInfo->clone() : nullptr),
    m_forbiddenTarget(other.m_forbiddenTarget), m_resolveSymbolInView(other.m_resolveSymbolInView),
    m_hasScale(other.m_hasScale) {}

Owner<GInstance> GInstance::copy() const { return Owner<GInstance>(new GInstance(*this)); }

void GInstance::dump(ADumpContext& out) const {
  GNode::dump(out);
  auto indent = out.addIndent(2);
  if (out.getVerbosity() > 0) {
    out.printf("Trf: ");
    dumpTrf(out, getTrf());
  }
  if (GRep const* symbol = getSymbolGRep(nullptr)) {
    // A symbol can contain an instance of itself, directly or through others. These two guards end
    // the dump there, or when the nesting goes too far.
    gfx::WalkedGraphics const graphics(*symbol, &out);
    gfx::WalkLevel const level(gfx::WalkLevel::Graphics, 500);  // text takes its time
    if (!graphics.isInsideItself() && !level.isTooFar()) symbol->dump(out);
  }
}

Trf const& GInstance::getTrf() const { return m_instanceInfo ? m_instanceInfo->getTrf() : Trf::identity(); }
void GInstance::assignTrf(Trf const& trf) {
  if (m_instanceInfo) m_instanceInfo->setTrf(trf);
}
// The new transform is the left factor, so it acts on the result of the present one.
void GInstance::concatTrf(Trf const& trf) { assignTrf(Trf::concatTrf(trf, getTrf())); }
ElementId GInstance::getSymbolId() const { return m_instanceInfo ? m_instanceInfo->getSymbolId() : ElementId(); }

GRep* GInstance::getSymbolGRep(DBView const* view) {
  if (m_embeddedSymbolGRep) return m_embeddedSymbolGRep.get();
  // A symbol that looks the same everywhere is asked with null, whatever view the caller passes.
  return m_instanceInfo ? m_instanceInfo->getSymbolGRep(m_resolveSymbolInView ? view : nullptr) : nullptr;
}
GRep const* GInstance::getSymbolGRep(DBView const* view) const {
  return const_cast<GInstance*>(this)->getSymbolGRep(view);
}

void GInstance::embedViewSpecificSymbolGRep(GRep* grep) { m_embeddedSymbolGRep = grep; }

GNode const* GInstance::getSubNode(int index) const {
  // An index other than 0 is reported; where execution goes on, it gets the same graphics as 0.
  if (index != 0) dbgCrash({"GNodes/GInstance", 185});
  return getSymbolGRep(nullptr);
}
GNode* GInstance::getSubNode(int index) {
  if (index != 0) dbgCrash({"GNodes/GInstance", 193});
  return getSymbolGRep(nullptr);
}

void GInstance::traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const {
  // Unlike getSubNode, this can reach view-specific graphics, because the info may use the
  // visitor's view when the flag is on.
  if (m_embeddedSymbolGRep) visitor.traverse(*m_embeddedSymbolGRep);
  else if (m_instanceInfo) m_instanceInfo->traverseSubnodes(visitor, m_resolveSymbolInView);
}
