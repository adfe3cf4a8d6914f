/*
 * Keeps retouched lines sorted by key, finds the style that holds at a spot of a line, and edits
 * the segments of a line. The key order puts all records of an element side by side, and the
 * lookups and the erasing by element depend on it. Within a record the places must stay sorted by
 * parameter, because a segment is found by counting the places ahead of it. Edits may leave places
 * that change nothing; the cleaning methods remove these, and then the record if it says nothing
 * any more.
 */
#include "GraphUtil/Picking/RetouchTable.h"
#include "GNodes/Faces/GEdge.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <iterator>

DEFINE_STORED_CLASS(RetouchTableKey) {
  list.version(1);
  list.member("m_pick", &RetouchTableKey::m_pick);
  list.member("m_part", &RetouchTableKey::m_part);
}

DEFINE_STORED_CLASS(SegmentTableRec) {
  list.version(2);
  list.member("m_otherPick", &SegmentTableRec::m_otherPick);
  list.member("m_otherParam", &SegmentTableRec::m_otherParam);
  list.member("m_param", &SegmentTableRec::m_param);
  list.member("m_gStyleId", &SegmentTableRec::m_gStyleId);
}

DEFINE_STORED_CLASS(RetouchTableRec) {
  list.version(3);
  list.member("m_gStyleId", &RetouchTableRec::m_gStyleId);
  list.member("m_table", &RetouchTableRec::m_table);
  list.removed<ElementId>("gStyleId", [](RetouchTableRec& record, ElementId& id) { record.m_gStyleId = id; });
}

namespace {

// Compares picks as keys with the part Whole, so a change to isLessThan also changes the order of
// this map.
struct CompPickIgnoreSymbol {  // the order of a former table
  bool operator()(Pick const& a, Pick const& b) const { return RetouchTableKey(a) < RetouchTableKey(b); }
};

}

DEFINE_STORED_CLASS(RetouchTable) {
  list.version(5);
  list.member("m_lineworkMap4", &RetouchTable::m_lineworkMap4);
  list.member("m_invisibleGStyleId", &RetouchTable::m_invisibleGStyleId);
  list.member("m_notSilhouetteGStyleId", &RetouchTable::m_notSilhouetteGStyleId);
  list.member("m_bFaceRecsUpgraded", &RetouchTable::m_bFaceRecsUpgraded);
  // Former tables went by picks alone. The application still has to look at what they say of faces.
  auto const takeOver = [](RetouchTable& table, auto const& former) {
    if (!former.empty()) table.m_bFaceRecsUpgraded = false;
    for (auto const& [pick, value] : former) {
      // A bare style goes through setGStyleId, which leaves no record for -1, while a full record
      // is copied with its places. Either way the pick becomes a key with the part Whole.
      if constexpr (std::is_same_v<decltype(value), ElementId const>) table.setGStyleId(pick, value);
      else table.getOrCreateRec(pick) = value;
    }
  };
  list.removed<crs::Map<Pick, ElementId>>("m_retouchMap", takeOver);
  list.removed<crs::Map<Pick, RetouchTableRec>>("m_lineworkMap", takeOver);
  list.removed<crs::Map<Pick, RetouchTableRec, CompPickIgnoreSymbol>>("m_lineworkMap3", takeOver);
}

// --- Keys

RetouchTableKey::PickPart RetouchTableKey::getPartFromEdge(GEdge const* edge) {
  int const cutType = edge ? edge->getCutType() : 0;
  // Cut type 3 gives 2 + 3 - 1 = 4. Types outside 1 to 4 share the key of the whole line.
  return cutType >= 1 && cutType <= 4 ? PickPart(FirstCutType + cutType - 1) : Whole;
}

RetouchTableKey::PickPart RetouchTableKey::getPartFromGNode(GNode const* node) {
  return node && node->getGNodeType() == GNodeType::GEdge ? getPartFromEdge(static_cast<GEdge const*>(node)) : Whole;
}

namespace {

// Tags, then the tag of a part; where all that both have is equal, the one with fewer comes first.
std::strong_ordering compareTags(ElemPick const& a, ElemPick const& b) {
  // Tags 7 come before 7, 9, and these before 8. The depth counts before the part, so 7 with part
  // 2 still precedes 7, 9.
  for (int i = 0; i < a.tagDepth() && i < b.tagDepth(); ++i)
    if (auto const order = a.getTag(i) <=> b.getTag(i); order != 0) return order;
  if (auto const order = a.tagDepth() <=> b.tagDepth(); order != 0) return order;
  auto const partOf = [](ElemPick const& step) { return std::pair(step.getSubTag(0) != -1, step.getSubTag(0)); };
  return partOf(a) <=> partOf(b);
}

}

bool RetouchTableKey::isLessThan(RetouchTableKey const& other) const {
  Pick const& a = m_pick;
  Pick const& b = other.m_pick;
  if (getElementId() != other.getElementId()) return getElementId() < other.getElementId();
  int const numSteps = std::min(a.numElements(), b.numElements());
  for (int i = 0; i < numSteps; ++i) {
    if (auto const order = compareTags(a.getElemPick(i), b.getElemPick(i)); order != 0) return order < 0;
    // What follows reads step i + 1 of both picks, which the last common step doesn't have.
    if (i + 1 == numSteps) break;
    auto const linked = [i](Pick const& pick) {
      bool const isLink = pick.getElemPickType(i) == ElemPick_KvoLink;
      // A step that is no link gives an empty reference, so the next element is compared only
      // behind links.
      return std::pair(isLink, isLink ? pick.getForeignElemRef(i + 1) : ForeignElemRef());
    };
    if (auto const order = linked(a) <=> linked(b); order != 0) return order < 0;
  }
  // A pick that goes on deeper follows the one that it extends. The part decides last, which keeps
  // the records for different parts of one pick together.
  return std::pair(a.numElements(), m_part) < std::pair(b.numElements(), other.m_part);
}

// --- Segments of one line

bool SegmentTableRec::operator==(SegmentTableRec const& other) const {
  return m_otherPick.equalTo(other.m_otherPick) && almostEqual(m_otherParam, other.m_otherParam) &&
         almostEqual(m_param, other.m_param) && m_gStyleId == other.m_gStyleId;
}

int RetouchTableRec::numBreaksBefore(double t) const {
  // With places at 0.2 and 0.5, t = 0.5 counts one place and lies in segment 0, while 0.6 counts
  // two and lies in segment 1.
  return int(
      std::find_if(m_table.begin(), m_table.end(), [t](SegmentTableRec const& place) { return !(place.m_param < t); }) -
      m_table.begin());
}

ElementId RetouchTableRec::getGStyleId(int i) const {
  // An int asks for a segment and a double for a parameter: getGStyleId(1) and getGStyleId(1.0)
  // are different questions.
  return i < 0 ? m_gStyleId : isBreak(i) ? m_table[i].m_gStyleId : ElementId();
}

void RetouchTableRec::setGStyleId(int i, ElementId style) {
  if (i < 0) m_gStyleId = style;
  else if (isBreak(i)) m_table[i].m_gStyleId = style;
}

void RetouchTableRec::whichSegment(double t, int* ends) const {
  ends[1] = numBreaksBefore(t);
  ends[0] = ends[1] - 1;
}

void RetouchTableRec::getSegment(int i, ElementId* style, double* start, double* end) const {
  bool const isSegment = i == -1 || isBreak(i);  // else it has no length
  // Without the check, an index of -2 would get the style of segment -1.
  if (style) *style = isSegment ? getGStyleId(i) : ElementId();
  if (start) *start = isBreak(i) ? m_table[i].m_param : 0;
  // With places at 0.2 and 0.5, segment -1 reaches from 0 to 0.2 and segment 1 from 0.5 to 1.
  if (end) *end = !isSegment ? 0 : isBreak(i + 1) ? m_table[i + 1].m_param : 1;
}

// A place already at t ends up behind the new one, so its style still holds from there.
void RetouchTableRec::breakSegment(double t) {
  *m_table.insert(numBreaksBefore(t)) = SegmentTableRec(t, ElementId(), -1, Pick());
}

void RetouchTableRec::newSegment(ElementId style, double const params[2], double const otherParams[2],
                                 Owner<Pick const> const otherPicks[2]) {
  int const lower = params[1] > params[0] ? 0 : 1, upper = 1 - lower;
  auto const place = [&](int end, ElementId from) {
    return SegmentTableRec(params[end], from, otherParams ? otherParams[end] : -1,
                           otherPicks && otherPicks[end] ? *otherPicks[end] : Pick());
  };
  // Take places 0.2 A, 0.5 B, 0.7 C and a new segment S from 0.3 to 0.6. first is 1 and last is 2,
  // so 0.5 is dropped, and the upper end takes over B: 0.2 A, 0.3 S, 0.6 B, 0.7 C.
  int const first = numBreaksBefore(params[lower]);
  int last = first;  // behind the places that the segment covers
  while (isBreak(last) && m_table[last].m_param <= params[upper]) ++last;
  // goes on as it did there
  SegmentTableRec const ends[2] = {place(lower, style), place(upper, getGStyleId(last - 1))};
  m_table.remove(first, last - first);
  std::copy_n(ends, 2, m_table.insert(first, 2));
}

void RetouchTableRec::moveSegment(int i, double const params[2], double const otherParams[2],
                                  Owner<Pick const> const otherPicks[2]) {
  if (i != -1 && !isBreak(i)) return;
  double const end = std::max(params[0], params[1]);
  int const numBefore = numBreaksBefore(end);
  // Both styles are read before the removals, which shift the indices.
  ElementId const style = getGStyleId(i), follower = getGStyleId(i + 1);
  // The later place goes first, so that i still names the same one.
  if (isBreak(i + 1)) m_table.remove(i + 1);
  if (i < 0) m_gStyleId = ElementId();
  else m_table.remove(i);
  newSegment(style, params, otherParams, otherPicks);
  int const place = numBreaksBefore(end);
  // moved over no other segment: what followed it still does
  bool const isNearby = numBefore >= i && numBefore <= i + 2;
  // newSegment let the upper end go on with the style from before the old segment. Moving segment
  // 0 of 0.2 A, 0.5 B to 0.3 and 0.6 must give 0.3 A, 0.6 B, so B is put back. The exact
  // comparison works because the place holds this very value.
  if (isNearby && isBreak(place) && m_table[place].m_param == end) m_table[place].m_gStyleId = follower;
}

int RetouchTableRec::updateSegmentEnd(int i, double t, double otherParam) {
  if (!isBreak(i)) return -1;
  int const numBefore = numBreaksBefore(t);
  if (numBefore < i) {
    // Moving back drops the places passed over but keeps the style: with 0.2 A, 0.5 B, 0.7 C,
    // place 2 moved to 0.3 leaves 0.2 A, 0.3 C.
    m_table.remove(numBefore, i - numBefore);
    i = numBefore;
  } else if (numBefore > i) {
    // Moving forward takes the style of the last place passed: with 0.2 A, 0.5 B, 0.7 C, place 0
    // moved to 0.6 leaves 0.6 B, 0.7 C.
    m_table[i].m_gStyleId = m_table[numBefore - 1].m_gStyleId;
    m_table.remove(i + 1, numBefore - i - 1);
  }
  m_table[i].m_param = t;
  m_table[i].m_otherParam = otherParam;
  return i;
}

void RetouchTableRec::deleteSegmentEnd(int i) {
  if (!isBreak(i)) return;
  // For place 0 this clears segment -1. Once the place is gone, that segment also covers the
  // length behind it.
  setGStyleId(i - 1, ElementId());
  m_table.remove(i);
}

void RetouchTableRec::cleanUp() {
  constexpr double tolerance = 1e-9;
  // Comes before the other loop, which compares the first remaining place with m_gStyleId.
  while (!m_table.empty() && m_table[0].m_param < tolerance) {
    m_gStyleId = m_table[0].m_gStyleId;
    m_table.remove(0);
  }
  for (int i = 0; i < numBreaks();) {
    bool const isAtEnd = m_table[i].m_param + tolerance > 1;
    bool const isTwice = isBreak(i + 1) && almostEqual(m_table[i].m_param, m_table[i + 1].m_param);
    // Of two places at one spot the later stays, since its style holds from there on. After a
    // removal i stays, because the next place has moved up to it.
    if (isAtEnd || isTwice || m_table[i].m_gStyleId == getGStyleId(i - 1)) m_table.remove(i);
    else ++i;
  }
}

// --- The table

ElementId RetouchTable::getGStyleId(RetouchTableKey const& key, double t) const {
  RetouchTableRec const* const record = getRec(key);
  return record ? record->getGStyleId(t) : ElementId();
}

ElementId RetouchTable::getGStyleId(RetouchTableKey const& key, RetouchTableRec const** out) const {
  RetouchTableRec const* const record = getRec(key);
  if (out) *out = record;
  // The returned -1 doesn't tell a missing record from one with several styles; the record handed
  // out does.
  return record && record->numBreaks() == 0 ? record->getGStyleId(-1) : ElementId();
}

bool RetouchTable::isElementRetouched(ElementId element) const {
  if (m_lineworkMap4.empty()) return false;
  // The key of the whole element is the lowest of that element, so the search lands on its first
  // record if there is any.
  auto const place = m_lineworkMap4.lower_bound(RetouchTableKey(element));
  return place != end() && place->first.getElementId() == element;
}

// The record of the key or the next one, else the last. The table isn't empty.
RetouchTable::const_iterator RetouchTable::findNear(RetouchTableKey const& key) const {
  auto const place = m_lineworkMap4.lower_bound(key);
  return place == end() ? std::prev(place) : place;
}

bool RetouchTable::isAnyPartRetouched(Pick const& pick) const {
  // The pick is looked up with the lowest part, so a record for another part of it, such as 4, is
  // the next one found.
  return !m_lineworkMap4.empty() && pick.compareSet(findNear(pick)->first.getPick()) == CompareSet_Equal;
}

bool RetouchTable::isOnRetouchedBranch(RetouchTableKey const& key) const {
  if (m_lineworkMap4.empty()) return false;
  // Starts at or behind the key, where anything inside it stands, and walks back to what is around
  // it. The first record may belong to a later element, so the loop goes on while the id is
  // greater or equal.
  for (auto place = findNear(key); place->first.getElementId() >= key.getElementId(); --place) {
    if (key.getPick().compareSet(place->first.getPick()) &
        (CompareSet_Deeper | CompareSet_OtherDeeper | CompareSet_Equal))
      return true;
    if (place == begin()) return false;
  }
  return false;
}

// A line may be drawn in both passes: one with -1 up to 0.4 and a style of its own from there has
// a segment for each. One that is invisible along its whole length is drawn in neither.
bool RetouchTable::recDrawnInRegularPass(RetouchTableRec const* record) const {
  return !record || record->anyStyle([this](ElementId style) { return isByCategory(style); });
}
bool RetouchTable::recDrawnInRetouchPass(RetouchTableRec const* record) const {
  return record && record->anyStyle([this](ElementId style) { return !isByCategory(style) && !isInvisible(style); });
}
bool RetouchTable::pickOrElemDrawnInRetouchPass(RetouchTableKey const& key) const {
  return recDrawnInRetouchPass(getRec(key)) ||
         (!key.getPick().isElement() && recDrawnInRetouchPass(getRec(key.getWholeElemKey())));
}

void RetouchTable::getRetouchPassElementIds(Arr<ElementId>* elements) const {
  elements->reserve(elements->size() + m_lineworkMap4.size());
  ElementId latest;
  for (auto const& [key, record] : m_lineworkMap4) {
    // Comparing with the latest id is enough to avoid duplicates, because the records of an
    // element are neighbours.
    if (key.getElementId() == latest || !recDrawnInRetouchPass(&record)) continue;
    elements->append(latest = key.getElementId());
  }
}

void RetouchTable::setGStyleId(RetouchTableKey const& key, ElementId style) {
  RetouchTableKey const wanted = key;  // one of the table's own goes with its record
  if (wanted.getPick().isElement()) overrideElement(wanted);
  // Changes only the segment ahead of the first place; a record that is already there keeps its
  // places.
  if (style.isValid()) getOrCreateRec(wanted).setGStyleId(-1, style);
  else m_lineworkMap4.erase(wanted);
}

void RetouchTable::overrideElement(RetouchTableKey const& key) {
  ElementId const element = key.getElementId();  // the key may be one of the table's own
  auto place = std::as_const(m_lineworkMap4).lower_bound(key);
  while (place != end() && place->first.getElementId() == element) place = m_lineworkMap4.erase(place);
}

void RetouchTable::cleanUpRec(RetouchTableKey const& key) {
  auto const place = m_lineworkMap4.find(key);
  if (place != end()) cleanUpRecAndAdvance(place);
}

RetouchTable::iterator RetouchTable::cleanUpRecAndAdvance(iterator place) {
  if (place == end()) {
    dbgCrash({"GraphUtil/RetouchTable", 272});
    return place;
  }
  place->second.cleanUp();
  // Judged after the cleaning, which may have removed the last place. A record with a valid style
  // stays, even if that style makes the line look as if it weren't retouched.
  bool const isEmpty = place->second.numBreaks() == 0 && !place->second.getGStyleId(-1).isValid();
  return isEmpty ? erase(place) : std::next(place);
}
