#pragma once
#include <type_traits>

namespace gfx {

// How a record's field is asked for and set: small things by value
template<class T> using FieldValue = std::conditional_t<std::is_trivially_copyable_v<T> && sizeof(T) <= 8, T, T const&>;

// Doesn't travel with the record: a copy of the record starts without it, and an assigned record keeps its own.
template<class T> struct NotCopied : T {
  NotCopied() = default;
  NotCopied(NotCopied const&) : T() {}
  NotCopied& operator=(NotCopied const&) { return *this; }
  using T::operator=;
};

}

// Field of a record, with getName() and setName(value). For the public part of a class.
#define RECORD_FIELD(Type, Name, start)                             \
  gfx::FieldValue<Type> get##Name() const { return m_##Name; }      \
  void set##Name(gfx::FieldValue<Type> value) { m_##Name = value; } \
private:                                                            \
  Type m_##Name = start;                                            \
public:
