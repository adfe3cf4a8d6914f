/*
 * Appends points, lines or triangles to a mapped index buffer. Each add first takes room through
 * the base class, which moves the cursor on, and then lets the primitives write themselves there.
 * The three stream classes come from one macro and differ in their primitive and method names. A
 * copied stream goes on from the same position, but independently.
 */
#pragma once
#include "GraphUtil/DirectContext3D/DirectContext3DBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DIndexPrimitive.h"

// Only declared, since the buffer's header includes this one.
class DirectContext3DIndexBuffer;

// Writes indices into a buffer, as DirectContext3DVertexStream does with vertices.
class DirectContext3DIndexStream : public AObject {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DIndexStream);
  // Adding needs a buffer: take throws InvalidOperationException here.
  DirectContext3DIndexStream() = default;  // of no buffer
  virtual DirectContext3DIndexStream* __cloneForAPIOnly() const { return new DirectContext3DIndexStream(*this); }
protected:
  // The size is a lasting upper limit. A stream made for 12 elements stops at 6 if the buffer is
  // mapped anew with 6, and still at 12 if with 20.
  DirectContext3DIndexStream(DirectContext3DIndexBuffer* indexBuffer, int sizeInShortInts);
  // The count has 64 bits so that a huge array is refused instead of overflowing: 1,000,000,000
  // triangles need 3,000,000,000 elements, more than an int holds.
  std::uint16_t* take(std::int64_t numShortInts, FunctionId const& function);  // room for them
private:
  // The position isn't reset by a new mapping: after 6 indices, the stream goes on at element 6.
  // Get a new stream to begin at the front.
  gfx::DirectContext3DCursor<DirectContext3DIndexBuffer, std::uint16_t> m_place;
};

// Exceptions name the private operation.
#define INDEX_STREAM(Stream, Primitive, addOne, addAll)                                                            \
  class Stream : public DirectContext3DIndexStream {                                                               \
  public:                                                                                                          \
    DECLARE_RUNTIME_CLASS(Stream);                                                                                 \
    DirectContext3DIndexStream* __cloneForAPIOnly() const override { return new Stream(*this); }                   \
    void addOne(Primitive const& primitive) { addOne##_(primitive); }                                              \
    void addAll(Arr<Primitive> const& primitives) { addAll##_(primitives); }                                       \
  protected:                                                                                                       \
    Stream() = default;                                                                                            \
    Stream(DirectContext3DIndexBuffer* buffer, int size) : DirectContext3DIndexStream(buffer, size) {}             \
    template<class S, class B> friend S gfx::makeDirectContext3DStream(B*, FunctionId);                            \
  private:                                                                                                         \
    void addOne##_(Primitive const& primitive) {                                                                   \
      primitive.writeTo(take(Primitive::getSizeInShortInts(), FUNCTION_ID));                                       \
    }                                                                                                              \
    void addAll##_(Arr<Primitive> const& primitives) {                                                             \
      std::uint16_t* place = take(std::int64_t(primitives.size()) * Primitive::getSizeInShortInts(), FUNCTION_ID); \
      for (Primitive const& primitive : primitives) place = primitive.writeTo(place);                              \
    }                                                                                                              \
  }
// The room for an array is taken before anything is written, so an array that doesn't fit leaves
// buffer and position unchanged.
INDEX_STREAM(DirectContext3DIndexStreamPoint, DirectContext3DIndexPoint, addPoint, addPoints);
// With 5 elements mapped, two lines fit; the third would need 4 + 2 = 6 and throws.
INDEX_STREAM(DirectContext3DIndexStreamLine, DirectContext3DIndexLine, addLine, addLines);
INDEX_STREAM(DirectContext3DIndexStreamTriangle, DirectContext3DIndexTriangle, addTriangle, addTriangles);
#undef INDEX_STREAM
