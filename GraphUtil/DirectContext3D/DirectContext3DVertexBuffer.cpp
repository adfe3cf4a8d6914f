/*
 * Carries out the buffer's public operations: it has the backend create the vertex buffer, maps
 * and unmaps its beginning, and makes streams over it. The room and its mapping are kept by the
 * base class, which the streams reach through the pointer to this buffer.
 */
#include "GraphUtil/DirectContext3D/DirectContext3DVertexBuffer.h"

void DirectContext3DVertexBuffer::constructor_(int sizeInFloats) {
  DirectContext3DImpl* const backend = DirectContext3DImpl::getDirectContext3DImpl();
  setRoom(gfx::shareBackendObject(backend->createVertexBuffer(sizeInFloats), FUNCTION_ID), sizeInFloats);
}
void DirectContext3DVertexBuffer::map_(int count) {
  // Counts floats, not vertices: 100 coloured positions need 400. The test comes before mapRoom,
  // so a refused request maps nothing.
  if (!canMap(count)) throw InvalidOperationException(FUNCTION_ID, noSpaceText);
  mapRoom(count);
}
void DirectContext3DVertexBuffer::unmap_() { unmapRoom(); }
bool DirectContext3DVertexBuffer::isValid_() const { return getImpl()->isValid(); }

DirectContext3DVertexStreamPosition DirectContext3DVertexBuffer::getVertexStreamPosition_() {
  // FUNCTION_ID is taken here and handed on, so that an exception names this operation and not the
  // shared helper.
  return gfx::makeDirectContext3DStream<DirectContext3DVertexStreamPosition>(this, FUNCTION_ID);
}
DirectContext3DVertexStreamPositionColored DirectContext3DVertexBuffer::getVertexStreamPositionColored_() {
  return gfx::makeDirectContext3DStream<DirectContext3DVertexStreamPositionColored>(this, FUNCTION_ID);
}
DirectContext3DVertexStreamPositionNormal DirectContext3DVertexBuffer::getVertexStreamPositionNormal_() {
  return gfx::makeDirectContext3DStream<DirectContext3DVertexStreamPositionNormal>(this, FUNCTION_ID);
}
DirectContext3DVertexStreamPositionNormalColored DirectContext3DVertexBuffer::getVertexStreamPositionNormalColored_() {
  return gfx::makeDirectContext3DStream<DirectContext3DVertexStreamPositionNormalColored>(this, FUNCTION_ID);
}
