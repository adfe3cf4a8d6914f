#pragma once
#include "GraphUtil/DirectContext3D/DirectContext3DBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DVertex.h"

class DirectContext3DVertexBuffer;

// Writes vertices one after another into the mapped part of a buffer, from its beginning on. What doesn't fit, or comes
// when the buffer isn't mapped any more, is refused as a whole with an InvalidOperationException. Copies go on from the
// same place, each for itself.
class DirectContext3DVertexStream : public AObject {
public:
  DECLARE_RUNTIME_CLASS(DirectContext3DVertexStream);
  DirectContext3DVertexStream() = default;  // of no buffer
  virtual DirectContext3DVertexStream* __cloneForAPIOnly() const { return new DirectContext3DVertexStream(*this); }
protected:
  DirectContext3DVertexStream(DirectContext3DVertexBuffer* vertexBuffer, int sizeInFloats);
  float* take(std::int64_t numFloats, FunctionId const& function);  // room for them
private:
  gfx::DirectContext3DCursor<DirectContext3DVertexBuffer, float> m_place;
};

// One class for each kind of vertices; their buffer makes them. Exceptions name the private operation.
#define VERTEX_STREAM(Stream, Vertex)                                                                       \
  class Stream : public DirectContext3DVertexStream {                                                       \
  public:                                                                                                   \
    DECLARE_RUNTIME_CLASS(Stream);                                                                          \
    DirectContext3DVertexStream* __cloneForAPIOnly() const override { return new Stream(*this); }           \
    void addVertex(Vertex const& vertex) { addVertex_(vertex); }                                            \
    void addVertices(Arr<Vertex> const& vertices) { addVertices_(vertices); }                               \
  protected:                                                                                                \
    Stream() = default;                                                                                     \
    Stream(DirectContext3DVertexBuffer* buffer, int size) : DirectContext3DVertexStream(buffer, size) {}    \
    template<class S, class B> friend S gfx::makeDirectContext3DStream(B*, FunctionId);                     \
  private:                                                                                                  \
    void addVertex_(Vertex const& vertex) { vertex.writeTo(take(Vertex::getSizeInFloats(), FUNCTION_ID)); } \
    void addVertices_(Arr<Vertex> const& vertices) {                                                        \
      float* place = take(std::int64_t(vertices.size()) * Vertex::getSizeInFloats(), FUNCTION_ID);          \
      for (Vertex const& vertex : vertices) place = vertex.writeTo(place);                                  \
    }                                                                                                       \
  }
VERTEX_STREAM(DirectContext3DVertexStreamPosition, DirectContext3DVertexPosition);
VERTEX_STREAM(DirectContext3DVertexStreamPositionColored, DirectContext3DVertexPositionColored);
VERTEX_STREAM(DirectContext3DVertexStreamPositionNormal, DirectContext3DVertexPositionNormal);
VERTEX_STREAM(DirectContext3DVertexStreamPositionNormalColored, DirectContext3DVertexPositionNormalColored);
#undef VERTEX_STREAM
