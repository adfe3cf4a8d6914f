/*
 * Turns positions, normals and colours into buffer floats and gives the streams their room. A
 * stream first takes the floats for all it is about to add, then lets the vertices write
 * themselves there, so a refusal comes before anything is written.
 */
#include "GraphUtil/DirectContext3D/DirectContext3DVertexStream.h"
#include "GraphUtil/DirectContext3D/DirectContext3DVertexBuffer.h"
#include "platform/gdi/Bitmap.h"
#include "platform/objects/MemberList.h"
#include <cstring>

DEFINE_RUNTIME_CLASS(DirectContext3DVertex, AObject);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexPosition, DirectContext3DVertex);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexPositionColored, DirectContext3DVertex);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexPositionNormal, DirectContext3DVertex);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexPositionNormalColored, DirectContext3DVertex);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexStream, AObject);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexStreamPosition, DirectContext3DVertexStream);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexStreamPositionColored, DirectContext3DVertexStream);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexStreamPositionNormal, DirectContext3DVertexStream);
DEFINE_RUNTIME_CLASS(DirectContext3DVertexStreamPositionNormalColored, DirectContext3DVertexStream);

float* DirectContext3DVertex::write(float* place, XYZ const& value) { return std::copy_n(value.data(), 3, place); }
float* DirectContext3DVertex::write(float* place, ColorWithTransparency color) {
  // Opaque pure red is 0x000000FF as a COLORREF with transparency 0. The swap makes it 0x00FF0000,
  // and flipping the top byte gives 0xFFFF0000.
  COLORREF const pixel = gfx::swapRedAndBlue(color.getAColor()) ^ 0xFF000000;  // opacity instead of transparency
  // Copies the bits. An assignment would convert the number to a float value and change them.
  std::memcpy(place, &pixel, sizeof pixel);
  return place + 1;
}

DirectContext3DVertexStream::DirectContext3DVertexStream(DirectContext3DVertexBuffer* vertexBuffer, int sizeInFloats)
  : m_place(vertexBuffer, sizeInFloats) {
  if (!vertexBuffer) throw ArgumentNullException(FUNCTION_ID, "vertexBuffer");
}
// The count has 64 bits because a batch can exceed an int: 400,000,000 vertices of 7 floats are
// 2,800,000,000.
float* DirectContext3DVertexStream::take(std::int64_t numFloats, FunctionId const& function) {
  return m_place.take(numFloats, function);
}
