#pragma once
#include "GraphUtil/Picking/Pick.h"
#include "platform/foundation/Err.h"
#include "platform/foundation/MapAndSet.h"

// Picks and the numbers that an application gives them, as sets that it stores in its own objects. One set is looked up
// by the number, the other by the pick.

class IndexPlusPick {
public:
  DECLARE_VALUE_CLASS(IndexPlusPick);
  CLASS_ALLOCATION;
  IndexPlusPick() = default;
  IndexPlusPick(int index, Pick const& pick) : m_index(index), m_pick(pick) {}
  IndexPlusPick(int index, ElementId element) : m_index(index), m_pick(element) {}
  int getIndex() const { return m_index; }
  void setIndex(int index) { m_index = index; }
  Pick const& getPick() const { return m_pick; }
  void setPick(Pick const& pick) { m_pick = pick; }
  friend bool operator<(IndexPlusPick const& a, IndexPlusPick const& b) { return a.m_index < b.m_index; }
private:
  int m_index = -1;
  Pick m_pick;
};

class PickPlusIndex {
public:
  DECLARE_VALUE_CLASS(PickPlusIndex);
  CLASS_ALLOCATION;
  PickPlusIndex() = default;
  PickPlusIndex(Pick const& pick, int index) : m_pick(pick), m_index(index) {}
  PickPlusIndex(ElementId element, int index) : m_pick(element), m_index(index) {}
  int getIndex() const { return m_index; }
  void setIndex(int index) { m_index = index; }
  Pick const& getPick() const { return m_pick; }
  void setPick(Pick const& pick) { m_pick = pick; }
  friend bool operator<(PickPlusIndex const& a, PickPlusIndex const& b) { return a.m_pick < b.m_pick; }
private:
  Pick m_pick;
  int m_index = -1;
};

namespace gfx {

// What both sets can do. Entries stand in the order of their keys.
template<class Pair> class PickIndexSet {
public:
  bool insert(Pair const& pair) { return m_data.insert(pair).second; }  // false: the key is there, and keeps its value
  void clear() { m_data.clear(); }
  bool empty() const { return m_data.empty(); }
  unsigned size() const { return unsigned(m_data.size()); }
  void getIndices(Arr<int>* indices) const;  // these two replace ...
  // ... and these two add to what is there
  void appendIndices(crs::Set<int>* indices) const {
    for (Pair const& pair : m_data) indices->insert(pair.getIndex());
  }

protected:
  ~PickIndexSet() = default;
  void set(Pair const& pair) {
    m_data.erase(pair);
    m_data.insert(pair);
  }
  Pair const* find(Pair const& key) const {
    auto const place = m_data.find(key);
    return place == m_data.end() ? nullptr : &*place;
  }
  template<class Test> Pair const* findFirst(Test const& test) const {
    for (Pair const& pair : m_data)
      if (test(pair)) return &pair;
    return nullptr;
  }
  void dump(ADumpContext& out, char const* name) const;
  crs::Set<Pair> m_data;
  template<class Set> friend class PickIndexSetIter;
};

// Walks over a set that doesn't change meanwhile.
template<class Set> class PickIndexSetIter {
public:
  explicit PickIndexSetIter(Set const& set) : m_set(set), m_place(set.m_data.begin()) {}
  void initIter() { m_place = m_set.m_data.begin(); }
  void increment() { ++m_place; }
  bool isDone() const { return m_place == m_set.m_data.end(); }
  int getIndex() const { return m_place->getIndex(); }
  Pick const& getPick() const { return m_place->getPick(); }
  void assign(PickIndexSetIter const& other);  // of the same set
private:
  Set const& m_set;
  decltype(Set::m_data.begin()) m_place;
};

}

// At most one pick for each number. Answers of type Err are 0, or 1 when nothing was found; outputs may be null.
class IndexPickPairSet : public gfx::PickIndexSet<IndexPlusPick> {
public:
  DECLARE_VALUE_CLASS(IndexPickPairSet);
  using PickIndexSet::insert;
  bool insert(int index, Pick const& pick) { return insert(IndexPlusPick(index, pick)); }
  void setOrInsert(int index, Pick const& pick) { set(IndexPlusPick(index, pick)); }
  void erase(int index) { m_data.erase(IndexPlusPick(index, Pick())); }
  bool contains(int index) const { return find(IndexPlusPick(index, Pick())); }
  Err lookupPick(int index, Pick* pick) const;
  Err lookupIndex(Pick const& pick, int* index) const;  // the lowest one; 0 when there is none
  // onlyValid: without those that name no element of the document
  void getPicks(Arr<Pick>* picks, bool onlyValid) const;
  void appendPicks(crs::Set<Pick>* picks, bool onlyValid) const;
  void dump(ADumpContext& out) const { PickIndexSet::dump(out, "IndexPickPairSet"); }
};

// At most one number for each pick.
class PickIndexPairSet : public gfx::PickIndexSet<PickPlusIndex> {
public:
  DECLARE_VALUE_CLASS(PickIndexPairSet);
  using PickIndexSet::insert;
  bool insert(Pick const& pick, int index) { return insert(PickPlusIndex(pick, index)); }
  void setOrInsert(Pick const& pick, int index);  // a pick that is there stays as it is, with its owner view
  void erase(Pick const& pick) { m_data.erase(PickPlusIndex(pick, -1)); }
  bool contains(Pick const& pick) const { return find(PickPlusIndex(pick, -1)); }
  Err lookupIndex(Pick const& pick, int* index) const;
  Err lookupId(int index, Pick* pick) const;  // the first pick with that number
  void getPicks(Arr<Pick>* picks) const;
  void appendPicks(crs::Set<Pick>* picks) const;
  void dump(ADumpContext& out) const { PickIndexSet::dump(out, "PickIndexPairSet"); }
};

using IndexPickPairSetIter = gfx::PickIndexSetIter<IndexPickPairSet>;
using PickIndexPairSetIter = gfx::PickIndexSetIter<PickIndexPairSet>;
