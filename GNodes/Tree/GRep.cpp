/*
 * Stores GRep, GElement and GSymbol, and gives GRep its boxes, its access to the body among its
 * subnodes and its view data. The ordinary box and the tight one belong together: setting the
 * first empties the second, so a tight box has to be set afterwards. View data is made and dropped
 * through the internal methods, which the view data manager also uses to get memory back.
 */
#include "GNodes/Tree/GRep.h"
#include "GNodes/Tree/GRepViewSpecificData.h"
#include "GNodes/Tree/GSymbol.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

// Stored like an ordinary box
template<> struct gfx::StoredAs<gfx::RareBox> {
  using Box = StoredAs<Outline>;
  static void store(RareBox const& box, StoredValue* out, Storing& storing, Mark marks) {
    Box::store(box.get(), out, storing, marks);
  }
  // Goes through set, so that an empty box takes no memory of its own after loading either.
  static void load(RareBox& box, StoredValue const& in, Loading& loading, Mark marks) {
    Outline loaded;
    Box::load(loaded, in, loading, marks);
    box.set(loaded);
  }
  static void copy(RareBox const& from, RareBox& to, Copying&, Mark) { to.set(from.get()); }
};

// The reference is to a shared empty box or to the own one, so don't hold it across a set.
Outline const& gfx::RareBox::get() const {
  static Outline const empty;
  return m_box ? *m_box : empty;
}
void gfx::RareBox::set(Outline const& box) {
  Outline const empty;
  bool const hasAny = box[0] != empty[0] || box[1] != empty[1];  // perhaps all but its height
  m_box = hasAny ? new Outline(box) : nullptr;
}

DEFINE_STORED_CLASS(GRep) {
  list.base<GGroup>();
  list.version(5);
  list.member("m_bBox", &GRep::m_bBox);
  list.member("m_tightbBox", &GRep::m_tightbBox);
  list.member("m_gElemType", &GRep::m_gElemType);
  list.member("m_flags", &GRep::m_flags);
  // The value has no member of its own any more and is passed to the setter instead.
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

GRep::GRep() { setBBox(emptyBox); }

// A copy takes over type and flags but starts with empty boxes; they must be set anew. View data
// isn't copied, as it belongs to one node.
GRep::GRep(GRep const& other) : GGroup(other), m_gElemType(other.m_gElemType), m_flags(other.m_flags) {
  setBBox(emptyBox);
}

GRep::~GRep() { freeViewSpecificData(m_viewSpecificData.get()); }

Owner<GRep> GRep::copy() const { return Owner<GRep>(new GRep(*this)); }

bool GRep::getTightBBox(double box[2][3]) const { return gfx::copyBox(gfx::toArrays(&m_tightbBox.get()[0]), box); }
void GRep::setTightBBox(double const box[2][3]) { m_tightbBox.set({XYZ(box[0]), XYZ(box[1])}); }

void GRep::setBBox(double const box[2][3]) {
  gfx::copyBox(box, m_bBox);
  setTightBBox(emptyBox);
}

void GRep::setBBox(DBView const* view) {
  // The old boxes go first, so that computeOutline doesn't meet stale ones on this node.
  setBBox(emptyBox);
  Outline box;
  bool isOnScreen;
  GOutliner::computeOutline(this, view, &box, nullptr, &isOnScreen);
  setBBox(gfx::toArrays(&box[0]));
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

// Looks at direct subnodes only and answers the first body, or null if there is none. Empty places
// among the subnodes are skipped.
GNode const* GRep::getGeometry() const {
  for (int i = 0; i < numSubNodes(); ++i)
    if (GNode const* node = getSubNode(i); node && node->getGNodeType() == GNodeType::GBRep) return node;
  return nullptr;
}

GNode* GRep::getGeometry() { return const_cast<GNode*>(std::as_const(*this).getGeometry()); }
Owner<GNode> GRep::relinquishGeometry() { return detachSubNode(getGeometry()); }

GNodeViewSpecificData* GRep::getViewSpecificData() const { return m_viewSpecificData.get(); }

void GRep::internalAllocViewSpecificData() const {
  // Existing data is released before its successor is made, so a node never has two.
  internalFreeViewSpecificData();
  m_viewSpecificData = new GRepViewSpecificData(this);
}

void GRep::internalFreeViewSpecificData() const {
  // Needs the data alive, so the owner is cleared only afterwards.
  freeViewSpecificData(m_viewSpecificData.get());
  m_viewSpecificData = nullptr;
}

GElement* GRep::getTopLevelObjectAsGElement(ClassUpgradeContext const& context) {
  // Null when the top level object is of another class.
  return dynamic_cast<GElement*>(context.getTopLevelObject());
}
