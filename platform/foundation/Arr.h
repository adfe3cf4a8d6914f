#pragma once
#include "platform/foundation/Owner.h"
#include <algorithm>
#include <array>
#include <cassert>
#include <climits>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <initializer_list>
#include <memory>
#include <new>
#include <type_traits>

namespace gfx {

struct alignas(16) ArrHead {  // stands before the first item
  std::int32_t count, capacity;
  bool isInline;
};
static_assert(sizeof(ArrHead) == 16);

}

// A growable array. T may be an array itself: Arr<double[3]>. One pointer wide, null while it has no storage. At most
// INT_MAX items.
template<class T> class Arr {
public:
  Arr() = default;
  Arr(std::initializer_list<std::remove_all_extents_t<T>> values) requires(!std::is_array_v<T>);
  Arr(Arr const& other);      // copies are deep
  Arr(Arr&& other) noexcept;  // other is empty afterwards
  ~Arr();
  Arr& operator=(Arr const& other);  // onto itself: nothing
  Arr& operator=(Arr&& other);

  int size() const;
  bool empty() const;
  T& operator[](int i);  // a wrong index ends the program in builds with assertions; tests run with them
  T const& operator[](int i) const;
  T& back();
  T const& back() const;
  T* data();  // null without storage
  T const* data() const;
  T* begin();
  T const* begin() const;
  T* end();
  T const* end() const;

  void reserve(int n);
  void resize(int n);  // takes exactly that room. New items are zero or default-constructed. Below 0 counts as 0
  void clear();        // keeps the storage
  // value may be an item of this array
  void append(T const& value);
  void append(T&& value) requires(!std::is_array_v<T>);
  void append(Arr const& other);  // all items of another array, or of this one
  T* extend(int n = 1);           // appends n zero or default items, answers the first. Never null
  T* insert(int at, int n = 1);   // the same in the middle
  void remove(int at, int n = 1);
  void removeLast(int n = 1);
  void swap(Arr& other);           // exchanges the storage, no item is touched
  std::size_t memorySize() const;  // bytes of the storage with its head of 16; 0 without storage
  friend bool operator==(Arr const& a, Arr const& b) { return a.size() == b.size() && a.hasSameItems(b); }

protected:
  static constexpr std::size_t blockBytes(int n) { return (16 + std::size_t(n) * sizeof(T) + 7) / 8 * 8; }
  void useInlineRoom(void* room, int n);
private:
  using Unit = std::remove_all_extents_t<T>;  // what is constructed, copied and destroyed: a double of a double[3]
  static std::size_t units(std::size_t n) { return n * (sizeof(T) / sizeof(Unit)); }
  static Unit* unitsAt(T const* item) { return reinterpret_cast<Unit*>(const_cast<T*>(item)); }
  gfx::ArrHead* head() const;
  int capacity() const;
  bool isInline() const;
  void freeStorage();
  void moveTo(int newCapacity);
  void makeRoom(std::int64_t n);  // afterwards there is storage, with room for n items at least
  void takeOver(Arr& other);      // this one is empty
  template<class V> void appendOne(V&& value);
  bool hasSameItems(Arr const& other) const;
  T* m_items = nullptr;
};

template<class T> using OwnerArr = Arr<Owner<T>>;  // deletes what it drops. Places may be empty

namespace gfx {

// An array with room for N items inside the object; it moves out when it grows past them. Hand it on as Arr<T>&.
// Holds its own address: neither it nor an object that contains it may be moved bytewise. swap and moves then move the
// items.
template<class T, int N> class InlineArr : public Arr<T> {
public:
  InlineArr() { this->useInlineRoom(m_room, N); }
  InlineArr(InlineArr const& other) : InlineArr() { this->append(other); }
  InlineArr(InlineArr&& other) : InlineArr() { Arr<T>::operator=(std::move(other)); }
  InlineArr& operator=(InlineArr const& other) {
    Arr<T>::operator=(other);
    return *this;
  }
  InlineArr& operator=(InlineArr&& other) {
    Arr<T>::operator=(std::move(other));
    return *this;
  }
  using Arr<T>::operator=;
private:
  alignas(16) unsigned char m_room[Arr<T>::blockBytes(N)];
};

}

template<class T, int N> using BoundedArr = gfx::InlineArr<T, N>;
template<class T, int N> using FixedArr = std::array<T, N>;

// A list seen through two functions, wherever its items lie.
template<class T> class ConstVecAccessor {
public:
  virtual int numElements() const = 0;
  virtual T const* getElement(int i) const = 0;
protected:
  ~ConstVecAccessor() = default;
};

template<class T>
Arr<T>::Arr(std::initializer_list<std::remove_all_extents_t<T>> values) requires(!std::is_array_v<T>) {
  reserve(int(values.size()));
  for (T const& value : values) append(value);
}
template<class T> Arr<T>::Arr(Arr const& other) {
  reserve(other.size());
  append(other);
}
template<class T> Arr<T>::Arr(Arr&& other) noexcept { takeOver(other); }
template<class T> Arr<T>::~Arr() {
  clear();
  freeStorage();
}

template<class T> Arr<T>& Arr<T>::operator=(Arr const& other) {
  if (&other == this) return *this;
  // other may live in one of the items that go now
  if constexpr (!std::is_trivially_copyable_v<Unit>) return *this = Arr(other);
  clear();
  if (other.size() > capacity()) moveTo(other.size());
  append(other);
  return *this;
}
template<class T> Arr<T>& Arr<T>::operator=(Arr&& other) {
  if (&other == this) return *this;
  Arr items(std::move(other));
  clear();
  takeOver(items);
  return *this;
}

template<class T> gfx::ArrHead* Arr<T>::head() const { return reinterpret_cast<gfx::ArrHead*>(unitsAt(m_items)) - 1; }
template<class T> int Arr<T>::size() const { return m_items ? head()->count : 0; }
template<class T> int Arr<T>::capacity() const { return m_items ? head()->capacity : 0; }
template<class T> bool Arr<T>::isInline() const { return m_items && head()->isInline; }
template<class T> std::size_t Arr<T>::memorySize() const { return m_items ? blockBytes(capacity()) : 0; }
template<class T> bool Arr<T>::empty() const { return size() == 0; }

template<class T> T& Arr<T>::operator[](int i) {
  assert(unsigned(i) < unsigned(size()));
  return m_items[i];
}
template<class T> T const& Arr<T>::operator[](int i) const {
  assert(unsigned(i) < unsigned(size()));
  return m_items[i];
}
template<class T> T& Arr<T>::back() { return (*this)[size() - 1]; }
template<class T> T const& Arr<T>::back() const { return (*this)[size() - 1]; }
template<class T> T* Arr<T>::data() { return m_items; }
template<class T> T const* Arr<T>::data() const { return m_items; }
template<class T> T* Arr<T>::begin() { return m_items; }
template<class T> T const* Arr<T>::begin() const { return m_items; }
template<class T> T* Arr<T>::end() { return m_items + size(); }
template<class T> T const* Arr<T>::end() const { return m_items + size(); }

template<class T> void Arr<T>::useInlineRoom(void* room, int n) {
  m_items = reinterpret_cast<T*>(new (room) gfx::ArrHead{0, n, true} + 1);
}
template<class T> void Arr<T>::freeStorage() {
  if (m_items && !isInline()) std::free(head());
  m_items = nullptr;
}

template<class T> void Arr<T>::moveTo(int newCapacity) {
  int const count = size();
  bool const canGrowInPlace = std::is_trivially_copyable_v<Unit> && !isInline();
  void* block = std::realloc(canGrowInPlace && m_items ? head() : nullptr, blockBytes(newCapacity));
  if (!block) throw std::bad_alloc();
  T* items = reinterpret_cast<T*>(new (block) gfx::ArrHead{count, newCapacity, false} + 1);
  if (!canGrowInPlace) {
    std::uninitialized_move_n(unitsAt(m_items), units(count), unitsAt(items));
    std::destroy_n(unitsAt(m_items), units(count));
    freeStorage();
  }
  m_items = items;
}
template<class T> void Arr<T>::makeRoom(std::int64_t n) {
  if (m_items && n <= capacity()) return;
  if (n > INT_MAX) throw std::bad_alloc();
  moveTo(int(std::min<std::int64_t>(std::max<std::int64_t>(n, capacity() + std::int64_t(capacity()) / 2), INT_MAX)));
}
template<class T> void Arr<T>::takeOver(Arr& other) {
  if (isInline() || other.isInline()) {
    reserve(other.size());
    if (other.empty()) return;
    std::uninitialized_move_n(unitsAt(other.m_items), units(other.size()), unitsAt(m_items));
    head()->count = other.size();
    other.clear();
  } else {
    freeStorage();
    m_items = std::exchange(other.m_items, nullptr);
  }
}

template<class T> void Arr<T>::reserve(int n) {
  if (n > capacity()) moveTo(n);
}
template<class T> void Arr<T>::resize(int n) {
  int const count = size();
  n = std::max(n, 0);
  if (n < count) return removeLast(count - n);
  reserve(n);
  if (n > count) extend(n - count);
}
template<class T> void Arr<T>::clear() { removeLast(size()); }

template<class T> template<class V> void Arr<T>::appendOne(V&& value) {
  T* source = const_cast<T*>(&value);
  if (size() == capacity()) {
    bool const isOwn = std::less_equal<T*>()(m_items, source) && std::less<T*>()(source, end());
    std::ptrdiff_t const place = isOwn ? source - m_items : 0;
    makeRoom(std::int64_t(size()) + 1);
    if (isOwn) source = m_items + place;
  }
  if constexpr (std::is_lvalue_reference_v<V>) std::uninitialized_copy_n(unitsAt(source), units(1), unitsAt(end()));
  else std::uninitialized_move_n(unitsAt(source), units(1), unitsAt(end()));
  ++head()->count;
}
template<class T> void Arr<T>::append(T const& value) { appendOne(value); }
template<class T> void Arr<T>::append(T&& value) requires(!std::is_array_v<T>) { appendOne(std::move(value)); }
template<class T> void Arr<T>::append(Arr const& other) {
  int const count = other.size();
  if (count == 0) return;
  makeRoom(std::int64_t(size()) + count);
  std::uninitialized_copy_n(unitsAt(other.m_items), units(count), unitsAt(end()));
  head()->count += count;
}
template<class T> T* Arr<T>::extend(int n) {
  assert(n >= 0);
  makeRoom(std::int64_t(size()) + n);
  T* first = end();
  std::uninitialized_value_construct_n(unitsAt(first), units(n));
  head()->count += n;
  return first;
}
template<class T> T* Arr<T>::insert(int at, int n) {
  int const count = size();
  assert(at >= 0 && at <= count);
  extend(n);
  std::rotate(unitsAt(m_items + at), unitsAt(m_items + count), unitsAt(end()));
  return m_items + at;
}
template<class T> void Arr<T>::remove(int at, int n) {
  assert(at >= 0 && n >= 0 && at <= size() - n);
  if (n == 0) return;
  std::move(unitsAt(m_items + at + n), unitsAt(end()), unitsAt(m_items + at));
  removeLast(n);
}
template<class T> void Arr<T>::removeLast(int n) {
  assert(n >= 0 && n <= size());
  if (n == 0) return;
  head()->count -= n;  // first: what an item does at its end may look at the array
  std::destroy_n(unitsAt(end()), units(n));
}
template<class T> void Arr<T>::swap(Arr& other) {
  if (!isInline() && !other.isInline()) return std::swap(m_items, other.m_items);
  Arr items(std::move(other));
  other = std::move(*this);
  *this = std::move(items);
}
template<class T> bool Arr<T>::hasSameItems(Arr const& other) const {
  return std::equal(unitsAt(begin()), unitsAt(end()), unitsAt(other.begin()));
}
