/*
 * Carries the one, two or three indices of a primitive into a mapped index buffer. A template
 * between the common base and the concrete classes stores the indices and writes them out; the
 * concrete classes add a constructor, names for the slots and cloning. Indices stay whole ints
 * until they are written.
 */
#pragma once
#include "platform/objects/AObject.h"
#include <array>
#include <cstdint>

// A point, line or triangle for a DirectContext3DIndexStream, as indices of its vertices. Any number is kept, but a
// buffer holds only the low 16 bits.
class DirectContext3DIndexPrimitive : public AObject {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DIndexPrimitive);
  // Makes an object of the base without indices, so the point, line and triangle each override it.
  virtual DirectContext3DIndexPrimitive* __cloneForAPIOnly() const { return new DirectContext3DIndexPrimitive(*this); }
};

namespace gfx {

// N is both the number of indices stored and the room a primitive takes, so the two can't differ.
template<int N> class DirectContext3DIndices : public DirectContext3DIndexPrimitive {
public:
  // Static, because a stream works out the room for a whole array before it touches a primitive: 4
  // triangles need 4 * 3 = 12 elements.
  static int getSizeInShortInts() { return N; }
  std::uint16_t* writeTo(std::uint16_t* place) const {  // answers the place behind it
    // No bounds are tested here; the caller must have taken N elements at place. The conversion
    // wraps round: 65537 is written as 1, and -1 as 65535.
    for (int const index : m_indices) *place++ = std::uint16_t(index);
    return place;
  }
protected:
  explicit DirectContext3DIndices(std::array<int, N> const& indices) : m_indices(indices) {}
  std::array<int, N> m_indices;
};

}

class DirectContext3DIndexPoint : public gfx::DirectContext3DIndices<1> {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DIndexPoint);
  explicit DirectContext3DIndexPoint(int index) : DirectContext3DIndices({index}) {}
  DirectContext3DIndexPrimitive* __cloneForAPIOnly() const override { return new DirectContext3DIndexPoint(*this); }
  int getIndex() const { return m_indices[0]; }
  void setIndex(int index) { m_indices[0] = index; }
};

class DirectContext3DIndexLine : public gfx::DirectContext3DIndices<2> {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DIndexLine);
  DirectContext3DIndexLine(int index0, int index1) : DirectContext3DIndices({index0, index1}) {}
  DirectContext3DIndexPrimitive* __cloneForAPIOnly() const override { return new DirectContext3DIndexLine(*this); }
  int getIndex0() const { return m_indices[0]; }
  int getIndex1() const { return m_indices[1]; }
  void setIndex0(int index) { m_indices[0] = index; }
  void setIndex1(int index) { m_indices[1] = index; }
};

class DirectContext3DIndexTriangle : public gfx::DirectContext3DIndices<3> {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DIndexTriangle);
  // The order is kept: (4, 5, 6) fills three neighbouring elements with 4, 5 and 6.
  DirectContext3DIndexTriangle(int index0, int index1, int index2) : DirectContext3DIndices({index0, index1, index2}) {}
  DirectContext3DIndexPrimitive* __cloneForAPIOnly() const override { return new DirectContext3DIndexTriangle(*this); }
  int getIndex0() const { return m_indices[0]; }
  int getIndex1() const { return m_indices[1]; }
  int getIndex2() const { return m_indices[2]; }
  void setIndex0(int index) { m_indices[0] = index; }
  void setIndex1(int index) { m_indices[1] = index; }
  void setIndex2(int index) { m_indices[2] = index; }
};
