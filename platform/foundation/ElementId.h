#pragma once
#include "platform/objects/AObject.h"
#include <compare>

class Identifier {  // a plain number; the ids of colours, fonts and styles convert from and to it
public:
  constexpr explicit Identifier(int id = -1) : m_id(id) {}
  constexpr int asInteger() const { return m_id; }
  constexpr auto operator<=>(Identifier const&) const = default;
private:
  int m_id;
};

// An element, a category or a built-in thing. -1 is none; other negative ids are built in. 4 bytes, ordered as a signed
// number, printed with "%d".
class ElementId {
public:
  DECLARE_VALUE_CLASS(ElementId);
  constexpr ElementId() = default;  // -1
  constexpr explicit ElementId(int id) : m_id(id) {}
  constexpr int asInteger() const { return m_id; }
  constexpr bool isValid() const { return m_id != -1; }
  constexpr auto operator<=>(ElementId const&) const = default;
private:
  int m_id = -1;
};

class ForeignElemRef {  // an element of a linked document, by its id there
public:
  constexpr ForeignElemRef() = default;  // the empty one
  constexpr explicit ForeignElemRef(ElementId id) : m_id(id) {}
  constexpr ElementId id() const { return m_id; }
  constexpr int asInteger() const { return m_id.asInteger(); }
  constexpr bool empty() const { return !m_id.isValid(); }
  constexpr auto operator<=>(ForeignElemRef const&) const = default;
private:
  ElementId m_id;
};

using CoreId = int;  // a command: 0 none
