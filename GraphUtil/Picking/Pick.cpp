/*
 * Builds, edits and compares a pick as a sequence of ElemPick steps, the last of which is the one
 * that grows. Whether a pushed tag extends that step or starts a new one depends on the step's
 * type, so a node's tag is pushed first and its type set afterwards. After a link the steps are
 * foreign; makeForeign and makeLocal convert them when a link is put in front or taken away.
 * Comparisons go step by step, and the number of steps decides when the common ones agree.
 */
#include "GraphUtil/Picking/Pick.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GraphUtil/Picking/GPick.h"
#include "GraphUtil/Picking/PickUtil.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/foundation/Exceptions.h"
#include "platform/objects/MemberList.h"
#include <numeric>

DEFINE_STORED_CLASS(Pick) {
  list.version(4);
  // The global point isn't in this list, so it isn't among the stored members.
  list.member("m_elemPicks", &Pick::m_elemPicks);
  list.member("m_ownerDBViewId", &Pick::m_ownerDBViewId);
  // Up to version 1 a pick had one element and its tags
  list.removed<ElementId>("m_id", [](Pick& pick, ElementId& id, ClassUpgradeContext const& context) {
    // Both handlers fill step 0: an old pick with id 12 and tags 5 7 becomes one step for element
    // 12 with those tags. From version 2 on they leave the steps alone.
    if (context.getStoredVersion() >= 2 || !id.isValid()) return;
    pick.m_elemPicks.resize(1);
    pick.m_elemPicks[0].m_elemId = id;
  });
  list.removed<Arr<int>>("m_tags", [](Pick& pick, Arr<int>& tags, ClassUpgradeContext const& context) {
    if (context.getStoredVersion() >= 2 || tags.empty()) return;
    pick.m_elemPicks.resize(1);
    pick.m_elemPicks[0].m_tags = tags;
  });
}

Pick::Pick(ElementId element) {
  if (element.isValid()) m_elemPicks.append(ElemPick(element));
}

Pick::Pick(GPick const& found)
  : m_ownerDBViewId(found.getOwnerDBView()), m_globalPoint(found.getGlobalPoint()), m_hasGlobalPoint(true) {
  // Every node gets the sub part tag and parameters, but a further tag in the same step drops what
  // the node above set, so the details of the last one remain.
  for (GNode const* node : found.getPickPath())
    if (node) pushGNode(*node, found.getSubPartTag(), found.getPickParams().data());
}

// --- reading

ElemPick const& Pick::getElemPick(int i, bool fromEnd) const {
  // The range is checked before the index is turned round, which keeps it in range both ways.
  // Outside, the answer is one shared empty step, so the reference can be read even for an empty
  // pick.
  if (i >= 0 && i < numElements()) return m_elemPicks[fromEnd ? numElements() - 1 - i : i];
  static ElemPick const none;
  return none;
}

ElementId Pick::getLinkedElementId() const {
  ElementId const id = getLocalOrForeignElemId(1);
  return getElemPickType(0) == ElemPick_KvoLink && id != ElementId(0) ? id : ElementId();
}

// A step index out of range quietly gives -1; a position out of range goes on to ElemPick::getTag,
// which reports it.
int Pick::getTag(int i, int position, bool fromEnd, bool positionFromEnd) const {
  return i >= 0 && i < numElements() ? getElemPick(i, fromEnd).getTag(position, positionFromEnd) : -1;
}

int Pick::depth() const {
  return std::accumulate(begin(), end(), 0,
                         [](int sum, ElemPick const& step) { return sum + step.compatibilityDepth(); });
}

int Pick::getTag(int depth) const {
  for (ElemPick const& step : *this) {
    // Depth counts from 1 across all steps. With steps of depth 2 and 3, depth 4 passes the first
    // step, becomes 4 - 2 = 2, and reads position 1 of the second.
    if (depth <= step.compatibilityDepth()) return step.getTag(depth - 1);
    depth -= step.compatibilityDepth();
  }
  dbgWarn(8, "GraphUtil/Pick", "Pick::getTag() called with invalid depth");
  return -1;
}

// The place of the edge among those of the face, or -1
static int findEdge(GFace const* face, GEdge const& edge) {
  // This place is what pushGNode stores as the cut edge index and isCutEdgeInPick looks for, so
  // both rely on the same order of iteration.
  int i = 0;
  for (ConstGEdgeIter it(face); !it.isDone(); it.increment(), ++i)
    if (it.data() == &edge) return i;
  return -1;
}

bool Pick::isCutEdgeInPick(GEdge const& edge) const {
  if (!isCutEdge()) return false;
  auto const isIn = [&](GFace const* face) {
    // The tag singles out the face but not which of its edges was meant; the index does that.
    return face && face->getTag() == getLastTag() && findEdge(face, edge) == getCutEdgeIndex();
  };
  return isIn(edge.getFace(0)) || isIn(edge.getFace(1));
}

void Pick::dump(ADumpContext& out) const {
  auto const indent = out.addIndent(2);
  out.printf("Pick sequence of %d elements\n", numElements());
  for (ElemPick const& step : *this) step.dump(out);
  out.printf("m_hasGlobalPoint=%d. Global point: %g %g %g\n", m_hasGlobalPoint, m_globalPoint.x, m_globalPoint.y,
             m_globalPoint.z);
}

// --- comparing

bool Pick::equalTo(Pick const& other) const {
  return std::equal(begin(), end(), other.begin(), other.end(),
                    [](ElemPick const& a, ElemPick const& b) { return a.equalTo(b); });
}

bool operator<(Pick const& a, Pick const& b) {
  // Steps are compared in order, and a pick that is the beginning of another sorts before it.
  return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end());
}

CompareSetResult Pick::compareSet(Pick const& other) const {
  if (empty()) return other.empty() ? CompareSet_BothEmpty : CompareSet_ThisEmpty;
  if (other.empty()) return CompareSet_OtherEmpty;
  // The first step that isn't equal settles the answer. If all common steps are equal, the longer
  // pick is the deeper: element 12 against 12 followed by 30 gives CompareSet_OtherDeeper.
  for (int i = 0; i < std::min(numElements(), other.numElements()); ++i) {
    if (CompareSetResult const result = m_elemPicks[i].compareSet(other.m_elemPicks[i]); result != CompareSet_Equal)
      return result;
  }
  return numElements() > other.numElements()   ? CompareSet_Deeper
         : numElements() < other.numElements() ? CompareSet_OtherDeeper
                                               : CompareSet_Equal;
}

// --- building

ElemPick* Pick::lastStep() {
  // The pointer leads into the array, so it is good only until steps are added or removed. Callers
  // check for null, the answer for an empty pick.
  if (!empty()) return &m_elemPicks.back();
  dbgCrash("GraphUtil/Pick");
  return nullptr;
}

bool Pick::pushTag(int tag) {
  if (tag == -1) return false;
  ElementId const element(tag);
  ElemPickType const last = getElemPickType(0, true);
  // A tag names an element at the start and after a link or instance, and a node elsewhere.
  // Pushing 12 and 5, marking an instance, then pushing 30 and 7 gives two steps: 12 with tag 5,
  // and 30 with tag 7. Behind a link, or an instance that is itself foreign, the new element is
  // foreign too.
  if (empty()) m_elemPicks.append(ElemPick(element));
  else if (last == ElemPick_KvoLink || (last == ElemPick_Instance && !getForeignElemRef(0, true).empty()))
    m_elemPicks.append(ElemPick(ForeignElemRef(element)));
  else if (last == ElemPick_Instance) m_elemPicks.append(ElemPick(element));
  else m_elemPicks.back().pushTag(tag);
  return true;
}

bool Pick::pushElementId(ElementId element) {
  ElemPickType const last = getElemPickType(0, true);
  // Elsewhere pushTag would take the id for a node's tag and append it to the current step.
  if (empty() || last == ElemPick_KvoLink || last == ElemPick_Instance) return pushTag(element.asInteger());
  dbgWarn(8, "GraphUtil/Pick", "Improper pushElementId call");
  return false;
}

bool Pick::pushGNode(GNode const& node, int subTag, double const* params) {
  bool const isPushed = pushTag(node.getTag());
  if (!isPushed && node.getGNodeType() == GNodeType::GEdge) {  // named by its face with the greater tag
    GEdge const& edge = static_cast<GEdge const&>(node);
    GFace const* chosen = nullptr;
    for (GFace const* face : {edge.getFace(0), edge.getFace(1)}) {
      // Faces without a tag are passed over. Taking the greater tag makes the choice independent
      // of the order of the two faces: with tags 4 and 9 it is 9 either way.
      if (face && face->getTag() != -1 && (!chosen || face->getTag() > chosen->getTag())) chosen = face;
    }
    if (!chosen || !pushTag(chosen->getTag())) return false;
    // Has to follow pushTag, which drops the sub pick of the step it extends.
    setCutEdge(subTag, nullptr, findEdge(chosen, edge));
    return true;
  }
  switch (getElemPickTypeFromGNode(&node)) {  // also without a tag of its own: the step ends at this node all the same
  case ElemPick_Linear: setLinear(subTag, params); break;
  case ElemPick_Surface: setSurface(subTag, params); break;
  case ElemPick_KvoLink: setKvoLink(static_cast<GKvoLink const&>(node).getSymbolId()); break;
  case ElemPick_Instance: setInstance(); break;
  case ElemPick_Subelement: setSubelement(); break;
  default: break;
  }
  // Tells only whether the node had a tag; the type may have been set on the existing step even
  // when this is false.
  return isPushed;
}

bool Pick::pushCutEdge(int tag, int subTag, int edgeIndex, ElementId ownerView) {
  ElemPickType const last = getElemPickType(0, true);
  // In these places a tag would name an element, but a cut edge needs the tag of a face within
  // one. The owner view changes only on success.
  if (tag == -1 || empty() || last == ElemPick_KvoLink || last == ElemPick_Instance) return false;
  m_elemPicks.back().pushTag(tag);
  setCutEdge(subTag, nullptr, edgeIndex);
  m_ownerDBViewId = ownerView;
  return true;
}

void Pick::popTag() {
  // For element 12 with tag 5, the first pop leaves 12 and the second removes the step. An
  // instance or link before it keeps its type, so the next tag starts a new step again.
  if (ElemPick* const step = lastStep(); step && step->popTag()) m_elemPicks.removeLast();
}
void Pick::popElement() {
  if (lastStep()) m_elemPicks.removeLast();
}

void Pick::setSubPick(ElemPickType type, Owner<SubPick> details) {
  // Ownership is released only when there is a step to take it; otherwise details keeps it until
  // the return.
  if (ElemPick* const step = lastStep()) step->setSubPick(type, details.release());
}

void Pick::setLinear(int subTag, double const* param) {
  // Without a sub tag or parameter there is nothing to hold, so no sub pick is made, but the step
  // still gets its type.
  setSubPick(ElemPick_Linear, Owner<SubPick>(subTag != -1 || param ? new LinearSubPick(subTag, param) : nullptr));
}
void Pick::setSurface(int subTag, double const* uv) {
  setSubPick(ElemPick_Surface, Owner<SubPick>(subTag != -1 || uv ? new SurfaceSubPick(subTag, uv) : nullptr));
}
void Pick::setCutEdge(int subTag, double const* param, int edgeIndex) {
  setSubPick(
      ElemPick_CutEdge,
      Owner<SubPick>(subTag != -1 || param || edgeIndex >= 0 ? new CutEdgeSubPick(subTag, param, edgeIndex) : nullptr));
}
void Pick::setInstance() { setSubPick(ElemPick_Instance, nullptr); }
void Pick::setSubelement() { setSubPick(ElemPick_Subelement, nullptr); }
void Pick::setKvoLink(ElementId symbol) {
  // Steps behind a link are foreign, so this test keeps a second link from being set there.
  if (getForeignElemRef(0, true).empty())
    setSubPick(ElemPick_KvoLink, Owner<SubPick>(symbol.isValid() ? new KvoLinkSubPick(symbol) : nullptr));
  else dbgWarn(8, "GraphUtil/Pick", "Trying to create a transitive foreign pick.");
}

// --- linked documents

int Pick::linkPrefixSize(char const* operation) const {
  ElemPick const* const link =
      std::find_if(begin(), end(), [](ElemPick const& step) { return step.getElemPickType() == ElemPick_KvoLink; });
  // Counts the steps up to and including the link: 1 for a link followed by two steps. Without a
  // link, find_if gives end() and the size is one too many; with the link last, it equals the
  // number of steps. Both fail the test below and give 0, as nothing lies behind a link.
  int const size = int(link - begin()) + 1;
  if (size < numElements()) return size;
  dbgWarn(8, "GraphUtil/Pick", "%s() called on local Pick.", operation);
  return 0;
}

void Pick::makeForeign(Pick const& prefix) {
  if (isForeign()) return dbgWarn(8, "GraphUtil/Pick", "Trying to create a transitive foreign pick.");
  // The result is put together in a copy, so prefix itself isn't changed. A link step for 100 in
  // front of a local 12 gives 100, then a foreign 12 with its tags and sub pick kept.
  Arr<ElemPick> steps = prefix.m_elemPicks;
  for (ElemPick& step : m_elemPicks) step.makeForeign();
  steps.append(m_elemPicks);
  m_elemPicks.swap(steps);
}

void Pick::makeLocal(bool keepForeign) {
  int const prefix = linkPrefixSize("makeLocal");
  // A prefix of 0 removes nothing and leaves the ids as they are. With keepForeign the link goes,
  // but the remaining steps still hold foreign references.
  m_elemPicks.remove(0, prefix);
  if (prefix && !keepForeign)
    for (ElemPick& step : m_elemPicks) step.makeLocal();
}

void Pick::makeKvoLinkPrefix() {
  // The counterpart of makeLocal: it keeps the steps up to the link and removes those behind it,
  // two of three when the link comes first.
  if (int const prefix = linkPrefixSize("makeKvoLinkPrefix")) m_elemPicks.removeLast(numElements() - prefix);
}

void Pick::dropFirstElement() {
  // The steps behind a link are foreign and have to become local once it is gone; behind any other
  // first step they stay as they are.
  if (getElemPickType(0) == ElemPick_KvoLink) makeLocal(false);
  else if (!empty()) m_elemPicks.remove(0);
}

Owner<Pick> Pick::createLinkPick(ElementId linkInstance, ElementId symbol) const {
  if (getElemPickType(0) == ElemPick_KvoLink)
    throw InvalidOperationException(FUNCTION_ID, "Reference does not belong to a link instance.");
  Pick prefix(linkInstance);
  prefix.setKvoLink(symbol);
  // The conversion works on a copy, so this pick stays as it is and the caller owns the result.
  Owner<Pick> result = copy();
  result->makeForeign(prefix);
  return result;
}

Owner<Pick> Pick::createPickInLink() const {
  if (getElemPickType(0) != ElemPick_KvoLink)
    throw InvalidOperationException(FUNCTION_ID, "Reference does not belong to a link instance.");
  Owner<Pick> result = copy();
  result->makeLocal(false);
  return result;
}

void Pick::substituteTagForEquivalentPick(int i, int k, int tag) {
  if (i < 0 || i >= numElements()) dbgCrash("GraphUtil/Pick", "Element out of bounds in pick.");
  else if (k < 0 || k >= numTags(i)) dbgCrash("GraphUtil/Pick", "Tried to substitute an out-of-bounds tag.");
  else m_elemPicks[i].m_tags[k] = tag;
}
