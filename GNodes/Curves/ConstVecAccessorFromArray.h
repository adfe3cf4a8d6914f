#pragma once
#include "platform/foundation/Arr.h"

// Items first to last of an array, for functions that take any list. Neither owns nor copies it.
template<class T> class ConstVecAccessorFromArray final : public ConstVecAccessor<T> {
public:
  ConstVecAccessorFromArray(Arr<T> const* array, int first, int last) : m_array(array), m_first(first), m_last(last) {}
  explicit ConstVecAccessorFromArray(Arr<T> const& array) : ConstVecAccessorFromArray(&array, 0, array.size() - 1) {}
  int numElements() const override { return m_last - m_first + 1; }
  T const* getElement(int i) const override { return &(*m_array)[m_first + i]; }
private:
  Arr<T> const* m_array;
  int m_first, m_last;
};

// The same for one member of each item, such as the points of spline nodes. The reader answers a reference to it.
template<class T, class Item> class ConstVecAccessorFromArrayOfOther final : public ConstVecAccessor<T> {
public:
  using Reader = T const& (Item::*)() const;
  ConstVecAccessorFromArrayOfOther(Arr<Item> const* array, Reader reader, int first, int last)
    : m_array(array), m_reader(reader), m_first(first), m_last(last) {}
  int numElements() const override { return m_last - m_first + 1; }
  T const* getElement(int i) const override { return &((*m_array)[m_first + i].*m_reader)(); }
private:
  Arr<Item> const* m_array;
  Reader m_reader;
  int m_first, m_last;
};
