// Which nodes are drawn, and which of them highlighted, because of picks, retouched linework and the application's
// marks on single nodes.
//
// The picks of a draw are sorted, so those that go through a node stand side by side: each drawer knows its stretch of
// them, and the drawers below look only there. The current pick is the path to the node that is being drawn. It grows
// by the tag of each node that is entered, and shrinks again.
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Picking/PickUtil.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/Picking/TweakTable.h"
#include "GraphUtil/Views/HiddenAVFPickTable.h"

void Drawer::setPicks(Arr<Pick*> const& picks) {
  m_state->picks = picks;
  auto const isBefore = [](Pick const* a, Pick const* b) { return *a < *b; };
  if (!std::is_sorted(m_state->picks.begin(), m_state->picks.end(), isBefore))  // most layers hand them over again
    std::sort(m_state->picks.begin(), m_state->picks.end(), isBefore);
  m_node.firstPick = 0;
  m_node.endPick = picks.size();
}
void Drawer::swapPicks(Arr<Pick*>& sorted) {
  m_state->picks.swap(sorted);
  m_node.firstPick = 0;
  m_node.endPick = m_state->picks.size();
}

Pick& Drawer::getCurrentPick() {
  if (!getKeepPicksInfo()) dbgWarn(8, "GraphUtil/Drawer", "Invalid call of Drawer::getCurrentPick().");
  return m_state->currentPick;
}
Pick const& Drawer::getCurrentPick() const { return const_cast<Drawer*>(this)->getCurrentPick(); }

void Drawer::popPickTag() {
  getCurrentPick().popTag();
  m_pushedTag = false;
}

namespace {

// Where a pick stands to those that go through the end of the path
std::strong_ordering compareToPath(Pick const& pick, Pick const& path) {
  int const last = path.numElements() - 1;
  // below an instance without a tag, picks of the nodes beside it are still here
  auto const order = pick.getElemPick(last - 1).compare(path.getElemPick(last - 1));
  if (order != 0) return order;
  if (pick.numElements() <= last) return std::strong_ordering::less;
  ElemPick const& step = pick.getElemPick(last);
  switch (step.compareSet(path.getElemPick(last))) {
  case CompareSet_Equal:
  case CompareSet_Deeper: return std::strong_ordering::equal;
  case CompareSet_OtherDeeper: return std::strong_ordering::less;
  default: return step.compare(path.getElemPick(last));
  }
}
bool endsAt(Pick const& pick, Pick const& path) {
  return pick.numElements() == path.numElements() &&
         pick.getElemPick(0, true).compareSet(path.getElemPick(0, true)) == CompareSet_Equal;
}

}

// The node may be known by other tags than its own; the first that a pick names counts. On the path it has its own all
// the same.
void Drawer::filterPicks(GNode const* node, int numTags, int const* tags) {
  m_node.crNode = node;
  Pick& path = getCurrentPick();
  int ownTag = -1, entered = -1, first = 0, end = 0;
  bool isExact = false;
  auto const enter = [&](int tag) {
    if (m_pushedTag) path.popTag();
    m_pushedTag = path.pushTag(tag);
    entered = tag;
  };
  for (int i = -1; i < numTags && first == end; ++i) {
    int const tag = i < 0 ? node->getTag() : tags[i];
    if (tag == -1) continue;
    if (ownTag == -1) ownTag = tag;
    enter(tag);
    m_node.pickDepth = path.numElements();
    m_node.subTagCount = path.numTags(0, true);
    if (!m_pushedTag) continue;

    Pick* const* const picks = m_state->picks.begin();
    auto const isBefore = [&](Pick const* pick) { return compareToPath(*pick, path) < 0; };
    auto const isWithin = [&](Pick const* pick) { return compareToPath(*pick, path) == 0; };
    first = int(std::partition_point(picks + m_node.firstPick, picks + m_node.endPick, isBefore) - picks);
    end = int(std::partition_point(picks + first, picks + m_node.endPick, isWithin) - picks);
    isExact = first != end && endsAt(*picks[first], path);  // it would come before those that go on
  }
  if (entered != ownTag) enter(ownTag);

  setInExactPickedSubset(isExact);
  if (!m_pushedTag) return;
  m_node.firstPick = first;
  m_node.endPick = end;
  if (!hasPicks()) return;
  if (isExact) {
    setInPickedSubset(true);
    if (m_node.subTagCount > 0) setThickenSelection(true);
  }
  if (!getDrawPicks()) return;
  if (!getInPickedSubset()) setHiliteCode(HiliteCode_None);
  else if (getPicksHiliteType() == HiliteType_Hilite) setHiliteCode(HiliteCode_Hilite);
  else if (getPicksHiliteType() == HiliteType_Prehilite && getRbDraw()) setHiliteCode(HiliteCode_Prehilite);
}

namespace {

// The tag at this position of a step, or the part that the step ends at
int getTagOrPart(Pick const& pick, int step, int position) {
  return pick.numTags(step) > position ? pick.getTag(step, position) : pick.getSubTag(step, 0);
}

}

bool Drawer::isTagNextInPickPath(int tag) const {
  auto const next = [&](Pick const* pick) { return getTagOrPart(*pick, m_node.pickDepth - 1, m_node.subTagCount); };
  Pick** const end = m_state->picks.begin() + m_node.endPick;
  Pick** const found = std::partition_point(m_state->picks.begin() + m_node.firstPick, end,
                                            [&](Pick const* pick) { return next(pick) < tag; });
  return found != end && next(*found) == tag;
}

bool Drawer::getTagArr(Arr<int>* tags) const {
  tags->clear();
  for (int i = m_node.firstPick; i < m_node.endPick; ++i) {
    int const tag = m_state->picks[i]->getSubTag(m_node.pickDepth - 1, 0);
    if (tag != -1) tags->append(tag);
  }
  return !tags->empty();
}
bool Drawer::includeSpecialEdge(GEdge const& edge) const {
  Pick* const* const picks = m_state->picks.begin();
  return std::any_of(picks + m_node.firstPick, picks + m_node.endPick,
                     [&](Pick const* pick) { return pick->isCutEdgeInPick(edge); });
}
bool Drawer::isEdgePicked(GEdge const& edge, int end) const {
  int const step = m_node.pickDepth - 1, position = m_node.subTagCount;
  Pick* const* const picks = m_state->picks.begin();
  return std::any_of(picks + m_node.firstPick, picks + m_node.endPick, [&](Pick const* pick) {
    bool const isOwnTag = edge.hasValidTag() && getTagOrPart(*pick, step, position - 1) == edge.getTag();
    return (isOwnTag || pick->isCutEdgeInPick(edge)) && (end == -1 || getTagOrPart(*pick, step, position) == end);
  });
}

bool Drawer::skipGNodeByPick() const {
  GNode const& node = *getCrNode();
  VisibleType const type = node.getVisibleType();
  bool const isRetouched = draw_Retouched() && getCurrentGRepIsRetouched();
  bool const isPicked = hasPicks() || getInPickedSubset();  // the node, something around it or something in it
  bool const isWanted = isPicked || getDrawNonPicks();
  switch (type) {
  case VisType_PickedOrRetouched:
    if (!isWanted || (!isPicked && !isRetouched)) return true;
    break;
  case VisType_PickedExactly:
    if (!isWanted || !getInExactPickedSubset()) return true;
    break;
  case VisType_PrehilitedExactly:
    if (!getPrehiliting() || !getInExactPickedSubset()) return true;
    break;
  case VisType_HiliteCleaned:
    if (!isPicked && (isRetouched ? !getDrawNonPicks() : isGNodeHiliteCleaned(node))) return true;
    break;
  default:
    if (!isWanted) return true;
  }

  // Annotation draws what tags hold, not single lines of the model
  if (draw_ModelAnnotation() && (getChangingHilite() || !getRbDraw()) && !getDrawModelElementInAnnotationPass() &&
      node.numSubNodes() == 0 && node.getGNodeType() != GNodeType::GScreenPlacer)
    return true;

  bool const maybeHidden = getGRepHasHiddenAVFPick() && (node.getGNodeType() == GNodeType::GFace ||
                                                         getElemPickTypeFromGNode(&node) == ElemPick_Linear);
  if (maybeHidden && getHiddenAVFPickTable() && askDrawProvider().usesHiddenAVFPicks(getDBView()) &&
      getHiddenAVFPickTable()->isPickHidden(getCurrentPick()))
    return true;
  return getDrawingAlgorithm() == DA_GroundAndSun &&
         (type == VisType_PickedOrRetouched || type == VisType_PickedExactly);
}

bool Drawer::skipSubNode(GNode const& node) const {
  bool const isOnPickPath = !getInPickedSubset() && !getDrawNonPicks() && m_node.subTagCount >= 0;
  if (isOnPickPath && node.getTag() != -1) return !isTagNextInPickPath(node.getTag());
  if (isOnPickPath) {  // picks pass over nodes without a tag
    constexpr GNodeType holders[] = {GNodeType::GGroup, GNodeType::GBRep, GNodeType::GInstance,
                                     GNodeType::GScreenPlacer, GNodeType::GCurveDisplayOffset};
    return std::none_of(std::begin(holders), std::end(holders),
                        [&](GNodeType type) { return gfx::isOfType(node.getGNodeType(), type); });
  }
  VisibleType const type = node.getVisibleType();
  return type == VisType_Never || isGNodeCleaned(node) || (type == VisType_Secret && !getShowSecretNodes());
}

void Drawer::descendIntoOtherDocument(OwnerArr<Pick>& holder) {
  RefPtr<DrawerSharedData> const former = m_state;
  int const link = m_node.pickDepth - 1;
  if (m_pushedTag) popPickTag();  // from the path outside
  m_state = new DrawerSharedData(former.get(), false);
  setHasDescendedIntoOtherDocument(true);
  setLookInGStyleForMaterial(false);
  if (RetouchTable const* const table = getRetouchTable()) {  // the same ids are other elements there
    m_state->ownedRetouchTable = new RetouchTable(table->getInvisibleGStyleId(), table->getNotSilhouetteGStyleId());
    table->injectForeignRecs(*m_state->ownedRetouchTable, getCurrentElementId());
    setRetouchTable(m_state->ownedRetouchTable.get());
  }
  if (!getKeepPicksInfo()) return;

  Arr<Pick*>& picks = m_state->picks;
  picks.clear();
  for (int i = m_node.firstPick; i < m_node.endPick; ++i) {
    Pick const& pick = *former->picks[i];
    // those that end at the link have picked all that is below
    if (pick.getElemPickType(link) != ElemPick_KvoLink || pick.numElements() == link + 1) continue;
    holder.append(pick.copy());
    holder.back()->makeLocal(false);
    picks.append(holder.back().get());
  }
  m_node.firstPick = 0;
  m_node.endPick = picks.size();
}

// --- Retouched linework

void Drawer::findRetouched(GRep const* rep) {
  ElementId const element(rep ? rep->getTag() : -1);
  bool const isRetouched = getRetouchTable() && getRetouchTable()->isElementRetouched(element);
  setCurrentGRepIsRetouched(isRetouched);
  setWholeCurrentGRepIsRetouched(isRetouched && !getHasDescendedIntoOtherDocument() &&
                                 getRetouchTable()->pickOrElemDrawnInRetouchPass(RetouchTableKey(element)));
}
bool Drawer::dontDraw(ElementId gStyle) const {
  RetouchTable const* const table = getRetouchTable();
  return table && (table->isInvisible(gStyle) || getDrawRetouched() == table->isByCategory(gStyle));
}

// --- Cleaned nodes: the view hides those of this type, unless its table lists them.
bool Drawer::isCleaned(GNode const& node, VisibleType type) const {
  if (node.getVisibleType() != type) return false;
  if (getHiddenViewDisplayType() != StructHiddenView_None || !getDBView()) return true;
  TweakTable const* const table = askDrawProvider().getTweakTable(getDBView());
  return !table || !table->isUncleaned(&node, getElementID());
}
