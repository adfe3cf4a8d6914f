/*
 * Registers the runtime classes of index primitives and streams, and ties a stream to its buffer.
 * The buffer's header is needed here because the cursor calls the buffer's methods.
 */
#include "GraphUtil/DirectContext3D/DirectContext3DIndexStream.h"
#include "GraphUtil/DirectContext3D/DirectContext3DIndexBuffer.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(DirectContext3DIndexPrimitive, AObject);
// The template in between has no runtime class, so the common base is named as the parent.
DEFINE_RUNTIME_CLASS(DirectContext3DIndexPoint, DirectContext3DIndexPrimitive);
DEFINE_RUNTIME_CLASS(DirectContext3DIndexLine, DirectContext3DIndexPrimitive);
DEFINE_RUNTIME_CLASS(DirectContext3DIndexTriangle, DirectContext3DIndexPrimitive);
DEFINE_RUNTIME_CLASS(DirectContext3DIndexStream, AObject);
DEFINE_RUNTIME_CLASS(DirectContext3DIndexStreamPoint, DirectContext3DIndexStream);
DEFINE_RUNTIME_CLASS(DirectContext3DIndexStreamLine, DirectContext3DIndexStream);
DEFINE_RUNTIME_CLASS(DirectContext3DIndexStreamTriangle, DirectContext3DIndexStream);

DirectContext3DIndexStream::DirectContext3DIndexStream(DirectContext3DIndexBuffer* indexBuffer, int sizeInShortInts)
  : m_place(indexBuffer, sizeInShortInts) {
  // Testing after the cursor is made does no harm, as the cursor just stores the pointer.
  if (!indexBuffer) throw ArgumentNullException(FUNCTION_ID, "indexBuffer");
}
std::uint16_t* DirectContext3DIndexStream::take(std::int64_t numShortInts, FunctionId const& function) {
  return m_place.take(numShortInts, function);
}
