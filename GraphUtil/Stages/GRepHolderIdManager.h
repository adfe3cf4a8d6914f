#pragma once
#include "GNodes/Tree/GRepHolder.h"
#include "platform/foundation/ElementId.h"

// Numbers the records of a stage's runs from 1. When asked to, it remembers which element and which record of the view
// belong to a number: the occlusion pass draws everything in colours that are these numbers.
class GRepHolderIdManager {
public:
  void reset();                                              // the next one is 1 again
  void number(Arr<GRepHolder>& records, ElementId element);  // element: the link that the records belong to, or -1
  int getLastId() const { return m_lastId; }
  bool getRemember() const { return m_remember; }
  void setRemember(bool on) { m_remember = on; }
  ElementId getElementId(int id) const { return isKnown(id) ? m_owners[id].element : ElementId(); }
  ViewElemRec const* getViewElemRec(int id) const { return isKnown(id) ? m_owners[id].record : nullptr; }
private:
  struct Owner {
    ElementId element;
    ViewElemRec const* record = nullptr;
  };
  bool isKnown(int id) const { return id >= 0 && id < m_owners.size(); }
  Arr<Owner> m_owners;  // by number; 0 belongs to nobody
  int m_lastId = 0;
  bool m_remember = false;
};
