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
