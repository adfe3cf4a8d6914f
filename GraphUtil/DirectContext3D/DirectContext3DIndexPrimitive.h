#pragma once
#include "platform/objects/AObject.h"
#include <cstdint>

// A point, line or triangle for a DirectContext3DIndexStream, as indices of its vertices. Any number is kept, but a
// buffer holds only the low 16 bits.
class DirectContext3DIndexPrimitive : public AObject {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DIndexPrimitive);
  virtual DirectContext3DIndexPrimitive* __cloneForAPIOnly() const { return new DirectContext3DIndexPrimitive(*this); }
};

// clang-format off
#define INDEX_MEMBERS(Class, sizeInShortInts)                                                    \
  DECLARE_RUNTIME_CLASS(Class);                                                                  \
  DirectContext3DIndexPrimitive* __cloneForAPIOnly() const override { return new Class(*this); } \
  static int getSizeInShortInts() { return sizeInShortInts; }                                    \
  std::uint16_t* writeTo(std::uint16_t* place) const {                                           \
    for (int const index : m_indices) *place++ = std::uint16_t(index);                           \
    return place;                                                                                \
  }                                                                                              \
private:                                                                                         \
  int m_indices[sizeInShortInts];                                                                \
public:
#define INDEX(name, i)                              \
  int get##name() const { return m_indices[i]; }    \
  void set##name(int index) { m_indices[i] = index; }
// clang-format on

class DirectContext3DIndexPoint : public DirectContext3DIndexPrimitive {
public:
  INDEX_MEMBERS(DirectContext3DIndexPoint, 1)
  explicit DirectContext3DIndexPoint(int index) : m_indices{index} {}
  INDEX(Index, 0)
};

class DirectContext3DIndexLine : public DirectContext3DIndexPrimitive {
public:
  INDEX_MEMBERS(DirectContext3DIndexLine, 2)
  DirectContext3DIndexLine(int index0, int index1) : m_indices{index0, index1} {}
  INDEX(Index0, 0)
  INDEX(Index1, 1)
};

class DirectContext3DIndexTriangle : public DirectContext3DIndexPrimitive {
public:
  INDEX_MEMBERS(DirectContext3DIndexTriangle, 3)
  DirectContext3DIndexTriangle(int index0, int index1, int index2) : m_indices{index0, index1, index2} {}
  INDEX(Index0, 0)
  INDEX(Index1, 1)
  INDEX(Index2, 2)
};

#undef INDEX_MEMBERS
#undef INDEX
