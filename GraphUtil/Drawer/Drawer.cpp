/*
 * Sets up drawers, passes the role of the traversal's current drawer between them, and resets what
 * one element leaves for the next. A drawer for a whole draw creates the shared state, one for a
 * node refers to its parent's and copies the node state, and one with a state of its own gets a
 * new one. Since m_previous links current drawers into a chain, they must end in reverse order of
 * their creation. What setters write to the shared state outlives the drawer, while node values
 * end with it.
 */
#include "GraphUtil/Drawer/Drawer.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Drawer/DrawFilter.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Stages/GStage.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Traversal/GTraversal.h"
#include "platform/diagnostics/Diagnostics.h"

// Doesn't call beginDraw, unlike the other constructors: this drawer becomes current only through
// setTraversal.
Drawer::Drawer(GView* view, GContext* context, GContextViewportInfo* viewportInfo, OcclusionMgrBase* occlusionMgr,
               OcclusionMgrBase* gpuOcclusionMgr, MFCView* mfcView, Arr<DrawFilter const*> const& drawFilters,
               DisplayStyle::Enum displayStyle, Arr<double[3]> const& clipPlanes, COLORREF bkColor,
               bool blackTextAndLines, StyleSettings const* styleSettings, AUnits const* units, bool isVHLR)
  : m_state(new DrawerSharedData) {
  m_state->gView = view;
  m_state->context = context;
  m_state->viewportInfo = viewportInfo ? viewportInfo : new GContextViewportInfo(nullptr, CRect(), view);
  m_state->clipPlanes = clipPlanes;
  setOcclusionMgr(occlusionMgr);
  setGpuOcclusionMgr(gpuOcclusionMgr);
  setMFCView(mfcView);
  setDrawFilters(drawFilters);
  setDisplayStyle(displayStyle);
  setBkColor(bkColor);
  setBlackTextAndLines(blackTextAndLines);
  setStyleSettings(styleSettings);
  setAUnits(units);
  setIsVHLR(isVHLR);
  setRbDraw(false);  // tells the context how to paint
}

Drawer::Drawer(Drawer const& parent, GNode const* node, int numTags, int const* tags)
  : m_state(parent.m_state), m_node(parent.m_node) {
  if (node && getKeepPicksInfo()) {
    filterPicks(node, numTags, tags);
  } else if (node) {
    m_node.crNode = node;
    // Depth 0 instead of -1 makes isBaseDrawer false from here down, even though no picks are
    // followed.
    m_node.pickDepth = m_node.subTagCount = 0;
  }
  beginDraw();
}

Drawer::Drawer(Drawer* parent, bool privateCopy)
  : m_state(new DrawerSharedData(parent->m_state.get(), privateCopy)), m_node(parent->m_node),
    m_overrideColor(parent->m_overrideColor) {
  if (privateCopy) {
    // The parent's stretch may cover only part of the picks; the copy starts again with all of its
    // own. With 3 picks that is 0 to 3, and with none both ends are 0, so hasPicks is false.
    m_node.firstPick = 0;
    m_node.endPick = m_state->picks.size();
    GLayerAlgo* const layer = getStage() ? getStage()->getLayerAlgo() : nullptr;
    // Has to come before beginDraw, which makes this drawer current on whichever traversal the
    // state then holds.
    if (layer) m_state->traversal = layer->createTraversal(parent, parent->getSiftLayer());
  }
  beginDraw();
}

Drawer::~Drawer() {
  endDraw();
  // m_pushedTag isn't copied from the parent, so a drawer below never pops a tag that belongs to
  // one above.
  if (m_pushedTag) popPickTag();
}

// --- Stage and traversal

void Drawer::beginDraw() {
  if (!getTraversal()) return;
  Drawer* const before = getTraversal()->setDrawer(this);
  if (before != this) m_previous = before;  // else it would give way to itself
}
void Drawer::endDraw() {
  if (getTraversal()) getTraversal()->setDrawer(m_previous);
}
void Drawer::setTraversal(GTraversal* traversal) {
  // Must precede the assignment, because endDraw reaches the old traversal through the state.
  // beginDraw then finds none and does nothing.
  if (!traversal) endDraw();
  m_state->traversal = traversal;
  beginDraw();
}

void Drawer::setStage(GStage* stage) {
  // Only warns; the new stage is set all the same. Setting null between two stages avoids the
  // warning.
  if (stage && getStage()) dbgWarn(8, "GraphUtil/Drawer", "No recursive stage assignment allowed");
  m_state->stage = stage;
  // Null for a worker, which thus leaves the iterator of the shared context alone.
  if (GContext* const bottom = getOwnBottomContext())
    bottom->setStageIterator(stage ? stage->getStageIterator() : nullptr);
}

void Drawer::setGLineDrawingAlgorithm(GLineDrawingAlgorithm* algorithm) { m_state->gLineDrawingAlgorithm = algorithm; }
void Drawer::setDrawProvider(GDrawProvider* provider) { m_state->drawProvider = provider; }
GDrawProvider const& Drawer::askDrawProvider() const {
  static GDrawProvider const defaults(nullptr);
  return getDrawProvider() ? *getDrawProvider() : defaults;
}
bool Drawer::isSelfConnected(ElementId element) const { return askDrawProvider().isSelfConnected(element); }

void Drawer::setStyleSettings(StyleSettings const* settings) {
  m_state->styleSettings = settings;
  // The cache finds styles by this table, so it has to change together with the settings.
  m_state->gStyleInfoCache.setCategoryTable(settings ? settings->getCategoryTable() : nullptr);
}
// The node may be null. Without an inherited style either, the result is a default ElementId.
ElementId Drawer::getGStyleId(GNode const* node) const {
  return node && node->getGStyleId().isValid() ? node->getGStyleId() : getDefaultNativeGStyleId();
}

// --- Filters

void Drawer::setExclusionMgr(DrawFilter const* filter) { m_state->exclusionMgr = filter ? filter->clone() : nullptr; }
void Drawer::acquireExclusionMgr(Owner<DrawFilter>&& filter) { m_state->exclusionMgr = std::move(filter); }
void Drawer::setViewsExclusionMgr(DrawFilter const* filter) {
  m_state->viewsExclusionMgr = filter ? filter->clone() : nullptr;
}
void Drawer::setDrawFilters(Arr<DrawFilter const*> const& filters) {
  // Cloned aside first, so the caller may pass pointers to the filters being replaced. Null
  // entries are dropped: three entries with one null give two clones, and positions may shift.
  OwnerArr<DrawFilter> clones;
  clones.reserve(filters.size());
  for (DrawFilter const* filter : filters)
    if (filter) clones.append(filter->clone());
  m_state->drawFilters = std::move(clones);
}

void Drawer::acquireGFilterTestData(Owner<GFilterTestData> data) {
  if (m_state->gFilterTestData) dbgCrash("GraphUtil/Drawer");
  m_state->gFilterTestData = std::move(data);
}
// The refresh happens only here; the setters below reach the data directly.
GFilterTestData* Drawer::getGFilterTestData() const {
  GFilterTestData* const data = m_state->gFilterTestData.get();
  if (data && getGView()) data->update(*getGView());
  if (data && getDrawPicks()) data->setHiliteCode(getHiliteCode());  // the node before this one may have had another
  return data;
}
void Drawer::setCutPlaneOrigin(double* const origin) {
  if (GFilterTestData* data = m_state->gFilterTestData.get()) {
    data->setCutPlaneOrigin(origin);
    data->setCutPlaneModifiedByElement(true);
  }
}
void Drawer::setCutPlaneOriginBase(double* const origin) {
  if (GFilterTestData* data = m_state->gFilterTestData.get()) {
    data->setCutPlaneOriginBase(origin);
    data->setCutPlaneModifiedByElement(true);
  }
}
void Drawer::setIsElementSelected(bool on) {
  if (m_state->gFilterTestData) m_state->gFilterTestData->setIsElementSelected(on);
}
void Drawer::setKnowSelection(bool on) {
  if (m_state->gFilterTestData) m_state->gFilterTestData->setKnowSelection(on);
}
void Drawer::setHiliteCode(HiliteCode code) {
  m_node.hiliteCode = code;
  if (m_state->gFilterTestData) m_state->gFilterTestData->setHiliteCode(code);
}

// --- Each element

void Drawer::resetGFilterTestDataForNewGRep(GRep const* rep, ElementId* category) {
  GFilterTestData* const data = m_state->gFilterTestData.get();
  // Comes before the early return, so an element without a style doesn't keep the detail level of
  // the one before.
  if (data) data->resetDetailLevel(nullptr);
  if (!rep || !rep->getGStyleId().isValid()) return;
  ElementId const found = getCategoryIdFromGStyleId(rep->getGStyleId());
  if (data) data->resetDetailLevel(found);
  if (category) *category = found;
}

void Drawer::resetForNewGRep(GRep const* rep, ElementId* category) {
  // Stays a default id if the element has no style, so category is written here in every case.
  ElementId found;
  // Inside another document the current id is left as it was. A null rep gives -1.
  if (!getHasDescendedIntoOtherDocument()) setCurrentElementId(ElementId(rep ? rep->getTag() : -1));
  findRetouched(rep);
  setLookInGStyleForMaterial(false);
  resetGFilterTestDataForNewGRep(rep, &found);
  if (category) *category = found;
  setIsInDetailGRep(rep && rep->isDetail());

  // Needs the category found above.
  setFalseColorMaterial(found == OST_AnalysisResults && getDrawingAlgorithm() != DA_GroundAndSun);
  drawMaterialNode(nullptr, ElementId(), 0, false, nullptr);
  zBufferAttrNode()->setPolygonOffsetFill(PolygonOffset_None);  // surfaces of the element before have left theirs
  // Only switches it on, never off. Drawers made below then narrow the picks with filterPicks
  // instead of just noting their node. Picks alone don't require this during occlusion culling.
  if ((hasPicks() && !getOcclusionCullingMode()) || getCurrentGRepIsRetouched() || needsPicksForDecals())
    setKeepPicksInfo(true);
  if (getGView()) getGView()->setTesselationScale(rep);
}

bool Drawer::getInside() const { return getContext()->getGeomContext()->getInside(); }
// Kept in the geometry context, not in the node state, so it stays in force after this drawer
// ends.
void Drawer::setInside(bool on) { getContext()->getGeomContext()->setInside(on); }

void Drawer::addTo(Arr<GRepHolder>& list, GRepHolder const& record, bool unconsolidated) {
  list.append(record);
  // Changes the entry in the list; the caller's record stays as it is.
  if (unconsolidated) list.back().setConsolidatedSlave(false);
}
void Drawer::popAfterInstancedDrawGReps() {
  Arr<Arr<GRepHolder>>& lists = m_state->viewDrawInfo->afterInstancedDrawGReps;
  // One list must remain, since getAfterInstancedDrawGReps takes the last without checking.
  if (lists.size() > 1) lists.removeLast();
  else lists.back().clear();
}
void Drawer::clearCachedCanvasPens() {
  // Any living drawer whose crPen points into these sets would be left with a dangling pointer.
  m_state->canvasPenSet.clear();
  m_state->occlusionCanvasPenSet.clear();
}
