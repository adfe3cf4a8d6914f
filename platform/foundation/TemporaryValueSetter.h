#pragma once
#include <utility>

// Puts a value somewhere and the former one back at its end, also after an exception. May be moved and returned; an
// empty one does nothing.
template<class T> class [[nodiscard]] TemporaryValueSetter {
public:
  TemporaryValueSetter() = default;
  TemporaryValueSetter(T& place, T value) : m_place(&place), m_former(std::exchange(place, std::move(value))) {}
  TemporaryValueSetter(TemporaryValueSetter&& other) noexcept
    : m_place(std::exchange(other.m_place, nullptr)), m_former(std::move(other.m_former)) {}
  ~TemporaryValueSetter() {
    if (m_place) *m_place = std::move(m_former);
  }
private:
  T* m_place = nullptr;
  T m_former{};
};
