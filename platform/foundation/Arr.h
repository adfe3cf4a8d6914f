#pragma once
#include "platform/foundation/Owner.h"
#include <array>
#include <cstddef>
#include <initializer_list>
#include <type_traits>

namespace gfx { struct ArrHead; }

// A growable array. T may be an array itself: Arr<double[3]>. One pointer wide, null while it has no storage. At most INT_MAX items.
template<class T> class Arr {
public:
  Arr() = default;
  Arr(std::initializer_list<std::remove_all_extents_t<T>> values) requires (!std::is_array_v<T>);
  Arr(Arr const& other);                   // copies are deep
  Arr(Arr&& other) noexcept;               // other is empty afterwards
  ~Arr();
  Arr& operator=(Arr const& other);        // onto itself: nothing
  Arr& operator=(Arr&& other);

  int size() const;
  bool empty() const;
  T& operator[](int i);                    // a wrong index ends the program in builds with assertions; tests run with them
  T const& operator[](int i) const;
  T& back();
  T const& back() const;
  T* data();                               // null without storage
  T const* data() const;
  T* begin();
  T const* begin() const;
  T* end();
  T const* end() const;

  void reserve(int n);
  void resize(int n);                      // takes exactly that room. New items are zero or default-constructed. Below 0 counts as 0
  void clear();                            // keeps the storage
  void append(T const& value);             // may be an item of this array
  void append(T&& value) requires (!std::is_array_v<T>);
  void append(Arr const& other);           // all items of another array, or of this one
  T* extend(int n = 1);                    // appends n zero or default items, answers the first. Never null
  T* insert(int at, int n = 1);            // the same in the middle
  void remove(int at, int n = 1);
  void removeLast(int n = 1);
  void swap(Arr& other);                   // exchanges the storage, no item is touched
  std::size_t memorySize() const;          // bytes of the storage with its head of 16; 0 without storage
  friend bool operator==(Arr const& a, Arr const& b) {
    return a.size() == b.size() && a.hasSameItems(b);
  }

protected:
  static constexpr std::size_t blockBytes(int n) { return (16 + std::size_t(n) * sizeof(T) + 7) / 8 * 8; }
  void useInlineRoom(void* room, int n);
private:
  gfx::ArrHead* head() const;
  int capacity() const;
  bool isInline() const;
  void freeStorage();
  void moveTo(int newCapacity);
  void makeRoom(int n, bool spare);
  void takeOver(Arr& other);
  bool hasSameItems(Arr const& other) const;
  T* m_items = nullptr;
};

template<class T> using OwnerArr = Arr<Owner<T>>;              // deletes what it drops. Places may be empty

namespace gfx {

// An array with room for N items inside the object; it moves out when it grows past them. Hand it on as Arr<T>&.
// Holds its own address: neither it nor an object that contains it may be moved bytewise. swap and moves then move the items.
template<class T, int N> class InlineArr : public Arr<T> {
public:
  InlineArr() { this->useInlineRoom(m_room, N); }
  InlineArr(InlineArr const& other) : InlineArr() { this->append(other); }
  InlineArr& operator=(InlineArr const& other) { Arr<T>::operator=(other); return *this; }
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
