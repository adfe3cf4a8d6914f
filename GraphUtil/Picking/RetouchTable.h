#pragma once
#include "GraphUtil/Picking/Pick.h"
#include "platform/foundation/Closure.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/MapAndSet.h"

class GEdge;
class GNode;

// Lines that the user has drawn over in one view: in another style, not at all, or along a part of their length only.
// The application keeps a table with each view and edits it; the drawing looks into it. Style -1 always means: not
// retouched.

// Under what a retouched line is found: a pick, and which of the lines that the pick may name.
class RetouchTableKey {
public:
  DECLARE_VALUE_CLASS(RetouchTableKey);
  CLASS_ALLOCATION;
  // 2 to 5: an edge whose cut type is 1 to 4. Nothing is kept for silhouettes
  enum PickPart : int { Whole = 0, Silhouette = 1, FirstCutType = 2 };
  RetouchTableKey() = default;
  explicit RetouchTableKey(ElementId element) : m_pick(element) {}
  RetouchTableKey(Pick const& pick, PickPart part = Whole) : m_pick(pick), m_part(part) {}

  Pick const& getPick() const { return m_pick; }
  PickPart getPart() const { return m_part; }
  ElementId getElementId() const { return m_pick.getLocalOrForeignElemId(0); }
  RetouchTableKey getWholeElemKey() const { return RetouchTableKey(getElementId()); }
  static PickPart getPartFromEdge(GEdge const* edge);  // this and the next: null counts as a whole
  static PickPart getPartFromGNode(GNode const* node);

  // Keys of one element stand together, the whole element first. Symbols of links don't count.
  bool isLessThan(RetouchTableKey const& other) const;
  friend bool operator<(RetouchTableKey const& a, RetouchTableKey const& b) { return a.isLessThan(b); }
  friend bool operator==(RetouchTableKey const& a, RetouchTableKey const& b) {
    return a.m_part == b.m_part && a.m_pick.equalTo(b.m_pick);
  }

private:
  Pick m_pick;
  PickPart m_part = Whole;
};

// A place where the style of a line changes.
class SegmentTableRec {
public:
  DECLARE_VALUE_CLASS(SegmentTableRec);
  CLASS_ALLOCATION;
  SegmentTableRec() = default;
  SegmentTableRec(double param, ElementId gStyleId, double otherParam, Pick const& otherPick)
    : m_otherPick(otherPick), m_otherParam(otherParam), m_param(param), m_gStyleId(gStyleId) {}
  bool operator==(SegmentTableRec const& other) const;  // parameters almost equal

  Pick m_otherPick;  // the line that the place is snapped to, and where on it; empty and -1 when it isn't
  double m_otherParam = -1;
  double m_param = -1;   // along the line: 0 at its start, 1 at its end
  ElementId m_gStyleId;  // from here on
};

// How one line is retouched: a style, and the places from which on others hold. Segment i reaches from place i to the
// next; segment -1 from the start of the line to the first. A place itself belongs to the segment before it. Indices
// outside change nothing, and give -1 or null.
//
// The ends of a segment come in any order, each with what it is snapped to; the last two arrays may be null.
class RetouchTableRec {
public:
  DECLARE_VALUE_CLASS(RetouchTableRec);
  CLASS_ALLOCATION;
  void assign(RetouchTableRec const& other) { *this = other; }
  bool operator==(RetouchTableRec const& other) const = default;

  int numBreaks() const { return m_table.size(); }  // places
  ElementId getGStyleId(double t) const { return getGStyleId(numBreaksBefore(t) - 1); }
  ElementId getGStyleId(int i) const;  // of a segment; below 0 the first one's
  void setGStyleId(int i, ElementId style);
  void whichSegment(double t, int* ends) const;  // receives the segment that holds t, and the place after it
  // Outputs may be null
  void getSegment(int i, ElementId* style, double* start, double* end) const;
  double getOtherParam(int i) const { return isBreak(i) ? m_table[i].m_otherParam : -1; }
  Pick const* getOtherPick(int i) const { return isBreak(i) ? &m_table[i].m_otherPick : nullptr; }
  template<class Test> bool anyStyle(Test const& test) const {
    return test(m_gStyleId) || std::any_of(m_table.begin(), m_table.end(),
                                           [&](SegmentTableRec const& place) { return test(place.m_gStyleId); });
  }

  // Neighbours may have the same style afterwards: call cleanUp at the end.
  void breakSegment(double t);  // not retouched from there on
  void newSegment(ElementId style, double const params[2], double const otherParams[2],
                  Owner<Pick const> const otherPicks[2]);
  void moveSegment(int i, double const params[2], double const otherParams[2], Owner<Pick const> const otherPicks[2]);
  // Moves place i, over others if need be. Answers its new index
  int updateSegmentEnd(int i, double t, double otherParam);
  // The segments on both sides become one that isn't retouched
  void deleteSegmentEnd(int i);
  void cleanUp();  // without places at the ends of the line or at the same spot, and those that change nothing
  void clear() { *this = RetouchTableRec(); }

  // --- upkeep: what the table has of the same name, for this line
  void addDeletionParents(DeletionParentsArgs* args, crs::Set<ElementId>* ids) const;
  void updateForDeletion(UpdateForDeletionArgs* args, crs::Closure1<ElementId, bool> const& isDeleted);
  void remapGStyleIds(crs::Map<ElementId, ElementId>& map);
  void getAllGStyleIds(crs::Set<ElementId>* styles) const;
  void getAllRetouchedOrSnappedTo(crs::Set<ElementId>* elements) const;

private:
  bool isBreak(int i) const { return i >= 0 && i < numBreaks(); }
  int numBreaksBefore(double t) const;
  ElementId m_gStyleId;          // of segment -1
  Arr<SegmentTableRec> m_table;  // by m_param
};

// Two styles of the table have a meaning of their own: with one a line isn't drawn, with the other it is drawn like any
// line that isn't retouched. Retouched lines are drawn in a pass of their own, after the regular one.
class RetouchTable {
public:
  using Map = crs::Map<RetouchTableKey, RetouchTableRec>;
  using iterator = Map::iterator;
  using const_iterator = Map::const_iterator;

  DECLARE_VALUE_CLASS(RetouchTable);
  CLASS_ALLOCATION;
  RetouchTable() = default;
  RetouchTable(ElementId invisibleGStyleId, ElementId notSilhouetteGStyleId)
    : m_invisibleGStyleId(invisibleGStyleId), m_notSilhouetteGStyleId(notSilhouetteGStyleId) {}
  void assign(RetouchTable const& other) { *this = other; }
  bool operator==(RetouchTable const& other) const = default;

  ElementId getInvisibleGStyleId() const { return m_invisibleGStyleId; }
  ElementId getNotSilhouetteGStyleId() const { return m_notSilhouetteGStyleId; }
  bool isInvisible(ElementId style) const { return style == m_invisibleGStyleId; }
  bool isNotSilhouette(ElementId style) const { return style == m_notSilhouetteGStyleId; }
  // Whether it looks as if it weren't retouched
  bool isByCategory(ElementId style) const { return !style.isValid() || isNotSilhouette(style); }
  // False: it comes from an old file, and the application still has to do it
  bool areFaceRecsUpgraded() const { return m_bFaceRecsUpgraded; }
  void setFaceRecsUpgraded() { m_bFaceRecsUpgraded = true; }

  // --- looking up. Nothing is allocated
  // null: none. Stays valid until it is erased
  RetouchTableRec const* getRec(RetouchTableKey const& key) const { return m_lineworkMap4.get(key); }
  bool isPickRetouched(RetouchTableKey const& key) const { return getRec(key) != nullptr; }
  ElementId getGStyleId(RetouchTableKey const& key, double t) const;
  // The style of the whole line. -1 when it has several: then look into the record. record may be null
  ElementId getGStyleId(RetouchTableKey const& key, RetouchTableRec const** record) const;
  bool isElementRetouched(ElementId element) const;            // or anything of it
  bool isAnyPartRetouched(Pick const& pick) const;             // whatever the part, but nothing deeper
  bool isOnRetouchedBranch(RetouchTableKey const& key) const;  // or anything around it or inside
  // Whether at least a segment of it is drawn there. This and the next: null isn't retouched
  bool recDrawnInRegularPass(RetouchTableRec const* record) const;
  bool recDrawnInRetouchPass(RetouchTableRec const* record) const;
  bool pickOrElemDrawnInRetouchPass(RetouchTableKey const& key) const;
  void getRetouchPassElementIds(Arr<ElementId>* elements) const;  // appends each once

  // --- editing
  RetouchTableRec& getOrCreateRec(RetouchTableKey const& key) { return m_lineworkMap4[key]; }
  // -1: not retouched any more. An element as a whole loses what its parts had
  void setGStyleId(RetouchTableKey const& key, ElementId style);
  void overrideElement(RetouchTableKey const& key);  // erases the records of the element, from this key on
  void cleanUpRec(RetouchTableKey const& key);       // and erases it when nothing is left in it
  iterator cleanUpRecAndAdvance(iterator place);     // the same; answers the next one
  void clear() { m_lineworkMap4.clear(); }
  void insert(RetouchTable const& other) { insert(other.begin(), other.end()); }  // records that it hasn't got
  void insert(const_iterator first, const_iterator last);

  // --- upkeep, when the rest of the model changes (RetouchTableUpkeep.cpp). Ids are added to the sets, -1 too where
  // there is none. The application's arguments are only passed on
  // Whose deletion concerns the table: its two special styles; and, unless others is null, what its records need
  void addDeletionParents(DeletionParentsArgs* args, crs::Set<ElementId>* styles, crs::Set<ElementId>* others) const;
  // Drops what refers to something deleted. The two special styles mustn't be. checkOnly: changes nothing, and answers
  // whether there are any records
  bool updateForDeletion(UpdateForDeletionArgs* args, crs::Closure1<ElementId, bool> const& isDeleted, bool checkOnly);
  // Puts new styles in place of old ones, but for the two special ones. An unknown style becomes -1, in the map too
  void remapGStyleIds(crs::Map<ElementId, ElementId>& map);
  void getAllGStyleIds(crs::Set<ElementId>* styles) const;  // that the records use
  void getAllRetouchedOrSnappedTo(crs::Set<ElementId>* elements) const;
  // Copies what is retouched in a linked model into the table of a view there.
  void injectForeignRecs(RetouchTable& target, ElementId linkId) const;

  iterator begin() { return m_lineworkMap4.begin(); }  // by their keys
  iterator end() { return m_lineworkMap4.end(); }
  const_iterator begin() const { return m_lineworkMap4.begin(); }
  const_iterator end() const { return m_lineworkMap4.end(); }
  iterator erase(iterator place) { return m_lineworkMap4.erase(place); }  // answers the next one

private:
  const_iterator findNear(RetouchTableKey const& key) const;
  Map m_lineworkMap4;
  ElementId m_invisibleGStyleId;
  ElementId m_notSilhouetteGStyleId;
  bool m_bFaceRecsUpgraded = true;
};
