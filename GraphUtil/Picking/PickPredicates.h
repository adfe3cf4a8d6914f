#pragma once
#include "GraphUtil/Picking/Pick.h"
#include "platform/foundation/Closure.h"
#include "platform/foundation/MapAndSet.h"

// Questions about elements and picks, for code that doesn't care how a selection is kept: is it one of those? They
// refer to what they are made from, which must outlive them. One thread at a time.
//
// An element counts when it is picked as a whole. A pick counts also when something around it is picked, up to the
// whole element.
class PickPredicate {
public:
  virtual ~PickPredicate() = default;
  virtual bool operator()(ElementId const& element) const { return (*this)(Pick(element)); }
  virtual bool operator()(Pick const& pick) const = 0;
};

// Can also list what it accepts. Lists live as long as the predicate; once made they stay as they are.
class MovePickPredicate : public PickPredicate {
public:
  virtual Arr<Pick*> const& getPicks_deprecated() const = 0;
  virtual crs::Set<ElementId> const& getWholeElemPickIds_deprecated() const = 0;
  virtual Arr<ElementId> const& getElementIdArr_deprecated() const = 0;  // ascending, if not the source itself
};

// Whatever of an element that the closure accepts.
class PickMatchesElementIdPredicate : public PickPredicate {
public:
  explicit PickMatchesElementIdPredicate(crs::Closure1<ElementId, bool> const& closure) : m_closure(closure) {}
  bool operator()(ElementId const& element) const override { return m_closure(element); }
  bool operator()(Pick const& pick) const override { return m_closure(pick.getElemId()); }
private:
  crs::Closure1<ElementId, bool> m_closure;
};

// Compares with each pick of the array. For short ones
class PickOrTotalPickIsInArrSlowLookup : public PickPredicate {
public:
  explicit PickOrTotalPickIsInArrSlowLookup(Arr<Pick*> const& picks) : m_picks(picks) {}
  using PickPredicate::operator();
  bool operator()(Pick const& pick) const override;
private:
  Arr<Pick*> const& m_picks;
};

class AlwaysFalseMovePickPredicate : public MovePickPredicate {
public:
  bool operator()(ElementId const&) const override { return false; }
  bool operator()(Pick const&) const override { return false; }
  Arr<Pick*> const& getPicks_deprecated() const override { return m_picks; }
  crs::Set<ElementId> const& getWholeElemPickIds_deprecated() const override { return m_wholeElements; }
  Arr<ElementId> const& getElementIdArr_deprecated() const override { return m_elements; }
private:
  Arr<Pick*> m_picks;
  crs::Set<ElementId> m_wholeElements;
  Arr<ElementId> m_elements;
};

// What one or the other accepts.
class DisjunctionMovePickPredicate : public MovePickPredicate {
public:
  DisjunctionMovePickPredicate(MovePickPredicate const& first, MovePickPredicate const& second)
    : m_first(first), m_second(second) {}
  bool operator()(ElementId const& element) const override { return m_first(element) || m_second(element); }
  bool operator()(Pick const& pick) const override { return m_first(pick) || m_second(pick); }
  // The picks of both, also twice. Only where each has a single one, and it is the same, it stands there once
  Arr<Pick*> const& getPicks_deprecated() const override;
  crs::Set<ElementId> const& getWholeElemPickIds_deprecated() const override;
  Arr<ElementId> const& getElementIdArr_deprecated() const override;
private:
  MovePickPredicate const& m_first;
  MovePickPredicate const& m_second;
  mutable Arr<Pick*> m_picks;
  mutable crs::Set<ElementId> m_wholeElements;
  mutable Arr<ElementId> m_elements;
};

namespace gfx {

// Elements as picks, for lists of them
class WholeElementPicks {
public:
  template<class Ids> Arr<Pick*> const& get(Ids const& elements) {  // from the first call that has any
    if (!m_picks.empty()) return m_picks;
    for (ElementId const element : elements) {
      m_owned.append(Owner<Pick>(new Pick(element)));
      m_picks.append(m_owned.back().get());
    }
    return m_picks;
  }
private:
  OwnerArr<Pick> m_owned;
  Arr<Pick*> m_picks;
};

}

// Whatever of an element in the set.
class PickIsMemberOfElementIdSet : public MovePickPredicate {
public:
  explicit PickIsMemberOfElementIdSet(crs::Set<ElementId> const& elements) : m_set(elements) {}
  bool operator()(ElementId const& element) const override { return m_set.contains(element); }
  bool operator()(Pick const& pick) const override { return m_set.contains(pick.getElemId()); }
  Arr<Pick*> const& getPicks_deprecated() const override { return m_picks.get(m_set); }
  crs::Set<ElementId> const& getWholeElemPickIds_deprecated() const override { return m_set; }
  Arr<ElementId> const& getElementIdArr_deprecated() const override;
private:
  crs::Set<ElementId> const& m_set;
  mutable gfx::WholeElementPicks m_picks;
  mutable Arr<ElementId> m_elements;
};

// For large selections: sorts them at the first question, and doesn't look at their arrays again. wholeElements, if
// given, are the elements picked as a whole, so that they needn't be gathered; it is always asked afresh.
class PickOrTotalPickIsInArrFastLookup : public MovePickPredicate {
public:
  PickOrTotalPickIsInArrFastLookup(Arr<Pick*> const& picks, crs::Set<ElementId> const* wholeElements)
    : m_sourcePicks(&picks), m_givenElements(wholeElements) {}
  PickOrTotalPickIsInArrFastLookup(Arr<ElementId> const& elements, crs::Set<ElementId> const* wholeElements)
    : m_sourceElements(&elements), m_givenElements(wholeElements) {}
  bool operator()(ElementId const& element) const override { return wholeElemPickIds().contains(element); }
  bool operator()(Pick const& pick) const override;
  Arr<Pick*> const& getPicks_deprecated() const override {
    return m_sourcePicks ? *m_sourcePicks : m_picks.get(*m_sourceElements);
  }
  crs::Set<ElementId> const& getWholeElemPickIds_deprecated() const override { return wholeElemPickIds(); }
  Arr<ElementId> const& getElementIdArr_deprecated() const override;

private:
  void init() const;
  crs::Set<ElementId> const& wholeElemPickIds() const;
  crs::Set<Pick> const& partialPicks() const;

  Arr<Pick*> const* m_sourcePicks = nullptr;  // one of these two
  Arr<ElementId> const* m_sourceElements = nullptr;
  crs::Set<ElementId> const* m_givenElements;
  mutable bool m_isInitialized = false;
  mutable crs::Set<ElementId> m_wholeElements;
  mutable crs::Set<Pick> m_partialPicks;
  mutable gfx::WholeElementPicks m_picks;
  mutable Arr<ElementId> m_elements;
};

// For code that asks about elements only: is it picked as a whole? Converts to its closure.
class PickedTotalElemId {
public:
  explicit PickedTotalElemId(PickPredicate const& predicate) : m_predicate(predicate) {}
  bool operator()(ElementId const& element) const { return m_predicate(Pick(element)); }
private:
  PickPredicate const& m_predicate;
};
