/*
 * Small templates over Arr that find, convert, copy, append, pick and compare the items of a mesh.
 * When the types agree whole arrays are handed on, otherwise each number is cast on the way.
 */
#pragma once
#include "gensrc/DebugModes.h"
#include "platform/foundation/Arr.h"
#include <climits>
#include <cmath>
#include <cstring>
#include <type_traits>

// What the storages of a mesh do with their arrays, whichever datum is in them.
namespace gfx {

// The place of item i, null when there is none: indices come from files too.
template<class T> T* itemAt(Arr<T>& items, int i) {
  return unsigned(i) < unsigned(items.size()) ? items.data() + i : nullptr;
}
template<class T> T const* itemAt(Arr<T> const& items, int i) { return itemAt(const_cast<Arr<T>&>(items), i); }

template<class From, class To, std::size_t n> void convert(From const (&from)[n], To (&to)[n]) {
  for (std::size_t k = 0; k < n; ++k) to[k] = To(from[k]);
}

template<class From, class To, std::size_t n> void copyItems(Arr<From[n]> const& from, Arr<To[n]>& to) {
  if constexpr (std::is_same_v<From, To>) to = from;
  else {
    to.resize(from.size());
    for (int i = 0; i < from.size(); ++i) convert(from.data()[i], to.data()[i]);
  }
}

// growth 1: takes exactly the room that is needed.
template<class T> T* extend(Arr<T>& items, int count, int growth) {
  // With growth 1, 10 items and 5 more reserve room for 15; the test keeps that sum from
  // overflowing.
  if (growth < 2 && count <= INT_MAX - items.size()) items.reserve(items.size() + count);
  return items.extend(count);
}

template<class From, class To, std::size_t n> void appendItems(Arr<From[n]> const& from, Arr<To[n]>& to) {
  if constexpr (std::is_same_v<From, To>) to.append(from);
  else {
    To(*place)[n] = to.extend(from.size());
    for (int i = 0; i < from.size(); ++i) convert(from.data()[i], place[i]);
  }
}

template<class T> void pickItems(Arr<T>& items, Arr<int> const& which) {
  Arr<T> picked;
  picked.resize(which.size());
  // Any order and repeats are allowed, as the items go to a new array: {2, 0} of a, b, c gives c,
  // a. An index without an item leaves its place as resize() made it.
  for (int i = 0; i < which.size(); ++i)
    if (T const* item = itemAt(items, which[i])) std::memcpy(static_cast<void*>(&picked[i]), item, sizeof(T));
  items = std::move(picked);
}

template<class Real, std::size_t n> bool equalItems(Arr<Real[n]> const& a, Arr<Real[n]> const& b, Real tolerance) {
  if (a.size() != b.size()) return false;
  for (int i = 0; i < a.size(); ++i)
    for (std::size_t k = 0; k < n; ++k)
      if (std::abs(a.data()[i][k] - b.data()[i][k]) > tolerance) return false;
  return true;
}

template<class T> std::uint32_t bytesOf(Arr<T> const& items) {
  // In this debug mode the array gives its own figure; otherwise only the items in use count,
  // without spare room.
  bool const asAllocated = DebugModes::RealArrSizesInFacetedTopology.isOn();
  return std::uint32_t(asAllocated ? items.memorySize() : std::size_t(items.size()) * sizeof(T));
}

}
