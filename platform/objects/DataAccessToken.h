#pragma once
#include "platform/foundation/ElementId.h"

class Element;
using AtomType = int;  // which part of an element changed: 68, 69, 79, 1057

namespace gfx {

// Implemented by an application that wants to know when data of its elements changes.
class ElementChanges {
public:
  virtual ~ElementChanges() = default;
  virtual Element* getElement() = 0;
  virtual void preTouchElement() = 0;                          // before the change
  virtual void markAtomTouched(AtomType atom, int index) = 0;  // after it; -1: no index
};

}

// Links data to its element. Unlinked, as at first, all calls do nothing. Copies lead to the same element; what the
// data owns gets one. Never stored.
class DataAccessToken {
public:
  DataAccessToken() = default;
  explicit DataAccessToken(gfx::ElementChanges* element) : m_element(element) {}
  Element* getElement() const { return m_element ? m_element->getElement() : nullptr; }
  void preTouchElement() const {
    if (m_element) m_element->preTouchElement();
  }
  void markAtomTouched(AtomType atom, int index = -1) const {
    if (m_element) m_element->markAtomTouched(atom, index);
  }
  void markAtomTouched(AtomType atom, ElementId id) const { markAtomTouched(atom, id.asInteger()); }
private:
  gfx::ElementChanges* m_element = nullptr;
};
