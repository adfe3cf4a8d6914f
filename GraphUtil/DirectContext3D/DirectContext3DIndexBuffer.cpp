/*
 * Asks the backend for an index buffer, lends out its memory and makes the streams that fill it.
 * Streams need a mapping, so map_ comes before any of the getters.
 */
#include "GraphUtil/DirectContext3D/DirectContext3DIndexBuffer.h"

void DirectContext3DIndexBuffer::constructor_(int sizeInShortInts) {
  DirectContext3DImpl* const backend = DirectContext3DImpl::getDirectContext3DImpl();
  // The size asked for is kept beside the object, as the limit that map_ tests against.
  setRoom(gfx::shareBackendObject(backend->createIndexBuffer(sizeInShortInts), FUNCTION_ID), sizeInShortInts);
}
void DirectContext3DIndexBuffer::map_(int count) {
  if (!canMap(count)) throw InvalidOperationException(FUNCTION_ID, noSpaceText);
  mapRoom(count);
}
void DirectContext3DIndexBuffer::unmap_() { unmapRoom(); }
bool DirectContext3DIndexBuffer::isValid_() const { return getImpl()->isValid(); }

DirectContext3DIndexStreamPoint DirectContext3DIndexBuffer::getIndexStreamPoint_() {
  // The stream points to this very object, not to the shared room, so the buffer must outlive it.
  return gfx::makeDirectContext3DStream<DirectContext3DIndexStreamPoint>(this, FUNCTION_ID);
}
DirectContext3DIndexStreamLine DirectContext3DIndexBuffer::getIndexStreamLine_() {
  return gfx::makeDirectContext3DStream<DirectContext3DIndexStreamLine>(this, FUNCTION_ID);
}
DirectContext3DIndexStreamTriangle DirectContext3DIndexBuffer::getIndexStreamTriangle_() {
  return gfx::makeDirectContext3DStream<DirectContext3DIndexStreamTriangle>(this, FUNCTION_ID);
}
