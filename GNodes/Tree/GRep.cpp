#include "GNodes/Tree/GRep.h"
#include "GNodes/Tree/GRepViewSpecificData.h"
#include "GNodes/Tree/GSymbol.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GRep) {
  list.base<GGroup>();
  list.version(5);
  list.member("m_bBox", &GRep::m_bBox);
  list.member("m_tightbBox", &GRep::m_tightbBox);
  list.member("m_gElemType", &GRep::m_gElemType);
  list.member("m_flags", &GRep::m_flags);
  list.removed<bool>("m_blockPrehilite", [](GRep& grep, bool& value) { grep.setBlockPrehilite(value); });
}

DEFINE_STORED_CLASS(GElement) {
  list.base<GRep>();
  list.version(4);
  list.removed<bool>("m_useEndPointsAsHandles",
                     [](GElement& element, bool& value) { element.setEndPointsAsHandles(value); });
  list.removed<bool>("m_dontPickSubNodes", [](GElement& element, bool& value) { element.setDontPickSubNodes(value); });
}

DEFINE_STORED_CLASS(GSymbol) {
  list.base<GElement>();
  list.version(3);
  list.upgrade(1, [](GSymbol& symbol) { symbol.makeItGSymbol(); });
}

static constexpr double emptyBox[2][3] = {{gfx::noValue, gfx::noValue, gfx::noValue},
                                          {-gfx::noValue, -gfx::noValue, -gfx::noValue}};

static bool copyBox(double const from[2][3], double to[2][3]) {
  std::copy_n(from[0], 6, to[0]);
  return from[0][0] <= from[1][0] && from[0][1] <= from[1][1] && from[0][2] <= from[1][2];
}

GRep::GRep() { setBBox(emptyBox); }

GRep::GRep(GRep const& other) : GGroup(other), m_gElemType(other.m_gElemType), m_flags(other.m_flags) {
  setBBox(emptyBox);
}

GRep::~GRep() { freeViewSpecificData(m_viewSpecificData.get()); }

Owner<GRep> GRep::copy() const { return Owner<GRep>(new GRep(*this)); }

bool GRep::getBBox(double box[2][3]) const { return copyBox(m_bBox, box); }
bool GRep::getTightBBox(double box[2][3]) const { return copyBox(m_tightbBox, box); }
void GRep::setTightBBox(double const box[2][3]) { copyBox(box, m_tightbBox); }

void GRep::setBBox(double const box[2][3]) {
  copyBox(box, m_bBox);
  setTightBBox(emptyBox);
}

void GRep::setBBox(DBView const* view) {
  setBBox(emptyBox);
  Outline box;
  bool isOnScreen;
  GOutliner::computeOutline(this, view, &box, nullptr, &isOnScreen);
  setBBox(reinterpret_cast<double const(*)[3]>(&box[0]));
  setIgnoreBBoxBecauseOfScreenGraphics(isOnScreen);
}

void GRep::setObjectType(ObjectType type) {
  if (type != ObjType_Drafting && type != ObjType_Model) dbgCrash({"GNodes/GRep", 243});
  m_gElemType = type;
}

GRep* GRep::makeItGSymbol() {
  gfx::setBits(m_flags, 1, 1, 1);
  return this;
}

GNode const* GRep::getGeometry() const {
  for (int i = 0; i < numSubNodes(); ++i)
    if (GNode const* node = getSubNode(i); node && node->getGNodeType() == GNodeType::GBRep) return node;
  return nullptr;
}

GNode* GRep::getGeometry() { return const_cast<GNode*>(std::as_const(*this).getGeometry()); }
Owner<GNode> GRep::relinquishGeometry() { return detachSubNode(getGeometry()); }

GNodeViewSpecificData* GRep::getViewSpecificData() const { return m_viewSpecificData.get(); }

void GRep::internalAllocViewSpecificData() const {
  internalFreeViewSpecificData();
  m_viewSpecificData = new GRepViewSpecificData(this);
}

void GRep::internalFreeViewSpecificData() const {
  freeViewSpecificData(m_viewSpecificData.get());
  m_viewSpecificData = nullptr;
}

GElement* GRep::getTopLevelObjectAsGElement(ClassUpgradeContext const& context) {
  return dynamic_cast<GElement*>(context.getTopLevelObject());
}
