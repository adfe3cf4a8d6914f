/*
 * Keeps one step of a pick: an element id that is either local or foreign, the tags below it, and
 * a sub pick with its type. Tags are pushed and popped at the end, and either change drops the sub
 * pick first, since it describes the node where the step ended before. The comparisons go by id,
 * then tag by tag over the common depth, then by depth. They read positions through at(), which
 * gives the sub pick's tag after the last node tag.
 */
#include "GraphUtil/Picking/ElemPick.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(ElemPick) {
  list.version(1);
  list.member("m_tags", &ElemPick::m_tags);
  list.member("m_elemId", &ElemPick::m_elemId);
  list.member("m_type", &ElemPick::m_type);
  list.member("m_foreignRef", &ElemPick::m_foreignRef);
  list.member("m_subPick", &ElemPick::m_subPick);
}

ElemPick::ElemPick(ElemPick const& other)
  : m_tags(other.m_tags), m_elemId(other.m_elemId), m_type(other.m_type), m_foreignRef(other.m_foreignRef),
    m_subPick(other.m_subPick ? other.m_subPick->copy() : nullptr) {}

// The parameter is already a copy, so assigning a step to itself works, and the old sub pick goes
// away with the parameter.
ElemPick& ElemPick::operator=(ElemPick other) noexcept {
  m_tags.swap(other.m_tags);
  m_elemId = other.m_elemId;
  m_type = other.m_type;
  m_foreignRef = other.m_foreignRef;
  m_subPick.swap(other.m_subPick);
  return *this;
}

int ElemPick::getTag(int position, bool fromEnd) const {
  // With tags 5 7 9, position 0 from the end becomes 3 - 1 - 0 = 2, which is tag 9.
  if (fromEnd) position = m_tags.size() - 1 - position;
  if (position >= 0 && position < compatibilityDepth()) return at(position);
  dbgCrash("GraphUtil/Pick", "Tried to get an out-of-bounds tag.");
  return -1;
}

void ElemPick::pushTag(int tag) {
  setSubPick(ElemPick_None, nullptr);
  m_tags.append(tag);
}

// Popping the only tag still answers false, because the step then names the element itself. The
// next call clears both ids and answers true, which tells Pick::popTag to remove the step.
bool ElemPick::popTag() {
  setSubPick(ElemPick_None, nullptr);
  if (!m_tags.empty()) {
    m_tags.removeLast();
    return false;
  }
  m_elemId = ElementId();
  m_foreignRef = ForeignElemRef();
  return true;
}

void ElemPick::setSubPick(ElemPickType type, SubPick* subPick) {
  m_subPick = subPick;
  m_type = type;
}

void ElemPick::makeForeign() {
  // The reference has to be taken before the id is cleared. This expects a local step: on a
  // foreign one, m_elemId is invalid and would replace the reference.
  m_foreignRef = ForeignElemRef(m_elemId);
  m_elemId = ElementId();
}
void ElemPick::makeLocal() {
  m_elemId = m_foreignRef.id();
  m_foreignRef = ForeignElemRef();
}

void ElemPick::dump(ADumpContext& out) const {
  auto const indent = out.addIndent(2);
  if (m_elemId.isValid()) out.printf("Local ElemPick id: %d, ", m_elemId.asInteger());
  else if (!m_foreignRef.empty()) out.printf("Foreign ElemPick id: %d, ", m_foreignRef.asInteger());
  else out.printf("Empty ElemPick, ");
  out.printf("type=%d, %d tags\n", m_type, m_tags.size());
  out.printf("   Tags=");
  for (int const tag : m_tags) out.printf(" %d", tag);
  out.printf("\n   ");
  if (m_subPick) m_subPick->dump(out);
  else out.printf("   No sub pick\n");
}

bool ElemPick::equalTo(ElemPick const& other) const {
  // compare() ignores the type. A cut edge carries the tag of its face, so without this test it
  // could equal a pick of the face itself.
  bool const isCutEdge = m_type == ElemPick_CutEdge || other.m_type == ElemPick_CutEdge;
  return compare(other) == 0 && (!isCutEdge || m_type == other.m_type);
}

std::strong_ordering ElemPick::compare(ElemPick const& other) const {
  if (auto const order = getForeignElemRef() <=> other.getForeignElemRef(); order != 0) return order;
  if (auto const order = m_elemId <=> other.m_elemId; order != 0) return order;
  return comparePositionsAndDepth(other, false);
}

std::strong_ordering ElemPick::compareLoose(ElemPick const& other, bool ignoreDepth) const {
  auto const order = getLocalOrForeignElemId() <=> other.getLocalOrForeignElemId();
  return order != 0 ? order : comparePositionsAndDepth(other, ignoreDepth);
}

std::strong_ordering ElemPick::comparePositionsAndDepth(ElemPick const& other, bool ignoreDepth) const {
  int const depth = compatibilityDepth(), otherDepth = other.compatibilityDepth();
  // Tags 5 7 against 5 7 9 tie over the two common positions, then 2 < 3 puts the shorter first;
  // with ignoreDepth they are equal. 5 7 against 5 8 1 is decided by 7 < 8 before depth matters.
  auto const order = comparePositions(other, std::min(depth, otherDepth));
  return order != 0 || ignoreDepth ? order : depth <=> otherDepth;
}

std::strong_ordering ElemPick::comparePositions(ElemPick const& other, int count) const {
  for (int i = 0; i < count; ++i) {
    if (auto const order = at(i) <=> other.at(i); order != 0) return order;
  }
  return std::strong_ordering::equal;
}

CompareSetResult ElemPick::compareSet(ElemPick const& other, int numEquivalentTags, int const* equivalentTags) const {
  if (m_elemId != other.m_elemId || getForeignElemRef() != other.getForeignElemRef()) return CompareSet_Unrelated;
  int const depth = compatibilityDepth(), otherDepth = other.compatibilityDepth();
  // With equivalent tags given, the last common position is left out here and judged below: for
  // depths 3 and 4 that is position 2. If either depth is 0, last is -1 and no tags are compared.
  int const last = std::min(depth, otherDepth) - (numEquivalentTags != 0);
  if (comparePositions(other, last) != 0) return CompareSet_Unrelated;
  if (numEquivalentTags != 0 && last >= 0 && at(last) != other.at(last)) {
    int const* const end = equivalentTags + numEquivalentTags;
    if (std::find(equivalentTags, end, at(last)) == end) return CompareSet_Unrelated;
  }
  return depth > otherDepth ? CompareSet_Deeper : depth < otherDepth ? CompareSet_OtherDeeper : CompareSet_Equal;
}
