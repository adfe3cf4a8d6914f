#pragma once
#include "GraphUtil/Picking/SubPick.h"
#include "platform/foundation/Arr.h"
#include <compare>

class AString;

// What a step of a pick ends at
enum ElemPickType : int {
  ElemPick_None = 0,      // the element itself, or a plain node
  ElemPick_Linear = 1,    // a curve or an edge
  ElemPick_Surface = 2,   // a face
  ElemPick_KvoLink = 3,   // a linked document: the next step names an element there
  ElemPick_Instance = 4,  // an instance or array: the next step names the symbol's element
  ElemPick_CutEdge = 5,   // an edge where a face is cut. 6 isn't used
  ElemPick_Subelement = 7,
};

enum CompareSetResult : int {
  CompareSet_ThisEmpty = 1,
  CompareSet_OtherEmpty = 2,
  CompareSet_BothEmpty = 3,
  CompareSet_Unrelated = 4,  // neither lies inside the other
  CompareSet_Deeper = 16,    // this is a part of what the other names
  CompareSet_OtherDeeper = 32,
  CompareSet_Equal = 64,
};

// One element on the way to what was picked, and the tags of the nodes that lead down from the element's root; nodes
// without a tag are passed over. The element is of this document, or, foreign, of a linked one.
//
// A tag has a position. A part that is no node of its own counts as one more, after the tags: the compatibility depth
// includes it.
class ElemPick {
public:
  DECLARE_VALUE_CLASS(ElemPick);
  CLASS_ALLOCATION;
  ElemPick() = default;  // empty
  explicit ElemPick(ElementId element) : m_elemId(element) {}
  explicit ElemPick(ForeignElemRef element) : m_foreignRef(element) {}
  ElemPick(ElemPick const& other);  // deep
  ElemPick(ElemPick&& other) noexcept = default;
  ElemPick& operator=(ElemPick other) noexcept;
  ~ElemPick() = default;

  ElementId getElemId() const { return m_elemId; }  // -1 for a foreign one
  // Empty for a local one
  ForeignElemRef getForeignElemRef() const { return m_elemId.isValid() ? ForeignElemRef() : m_foreignRef; }
  ElementId getLocalOrForeignElemId() const { return m_elemId.isValid() ? m_elemId : m_foreignRef.id(); }
  ElemPickType getElemPickType() const { return m_type; }
  int tagDepth() const { return m_tags.size(); }
  int compatibilityDepth() const { return m_tags.size() + (getSubTag(0) != -1); }
  // fromEnd: counts from the last tag, without the part. -1 and a failed assertion outside
  int getTag(int position, bool fromEnd = false) const;

  int getSubTag(int i) const { return m_subPick ? m_subPick->getSubTag(i) : -1; }
  int getCutEdgeIndex() const { return m_subPick ? m_subPick->getCutEdgeIndex() : -1; }
  double getParam(int i) const { return m_subPick ? m_subPick->getParam(i) : 0; }
  bool hasParam(int i) const { return m_subPick && m_subPick->hasParam(i); }
  ElementId getReferencedElemId() const { return m_subPick ? m_subPick->getReferencedElemId() : ElementId(); }

  void pushTag(int tag);  // goes on to a node below: what is known of the last one is dropped
  bool popTag();          // without a tag the element itself goes, and the answer is true
  // Takes it over, null is fine. The one it has: DualOwnership
  void setSubPick(ElemPickType type, SubPick* subPick);
  void makeForeign();
  void makeLocal();
  void dump(ADumpContext& out) const;
  AString toString() const;  // for logs: "5-7-9-LINE-2"

  bool equalTo(ElemPick const& other) const;  // whatever the types, unless one is a cut edge
  // A step comes before those that go on deeper
  friend bool operator<(ElemPick const& a, ElemPick const& b) { return a.compare(b) < 0; }
  std::strong_ordering compare(ElemPick const& other) const;
  // The same, but a foreign element equals a local one of the same id. ignoreDepth: a step also equals those that go on
  // deeper
  std::strong_ordering compareLoose(ElemPick const& other, bool ignoreDepth) const;
  // Does one lie inside the other? The last common tag may also be one of some equivalent tags.
  CompareSetResult compareSet(ElemPick const& other, int numEquivalentTags = 0,
                              int const* equivalentTags = nullptr) const;

private:
  friend class Pick;
  int at(int position) const { return position < m_tags.size() ? m_tags[position] : getSubTag(0); }
  std::strong_ordering comparePositions(ElemPick const& other, int count) const;
  std::strong_ordering comparePositionsAndDepth(ElemPick const& other, bool ignoreDepth) const;

  Arr<int> m_tags;
  ElementId m_elemId;
  ElemPickType m_type = ElemPick_None;
  ForeignElemRef m_foreignRef;
  Owner<SubPick> m_subPick;
};

// For containers. 0: as the order above, but by id alone. 1: a step equals its deeper extensions, though these differ
// among each other: for lookups only.
template<int N> struct CompElemPickLoose {
  bool operator()(ElemPick const& a, ElemPick const& b) const { return a.compareLoose(b, N == 1) < 0; }
};
