/*
 * Holds 16-bit indices in memory that the backend lends between map and unmap. A caller maps some
 * elements, gets the stream that fits its primitives and adds through that. The buffer doesn't
 * remember which kind of stream has written to it.
 */
#pragma once
#include "GraphUtil/DirectContext3D/DirectContext3DBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DIndexStream.h"

// Points, lines or triangles between the vertices of a DirectContext3DVertexBuffer. Used in the same way.
class DirectContext3DIndexBuffer : public gfx::DirectContext3DBuffer<DirectContext3DIndexBufferImpl> {
public:
  explicit DirectContext3DIndexBuffer(int sizeInShortInts);
  DirectContext3DIndexBuffer(DirectContext3DIndexBuffer const&) = default;
  DirectContext3DIndexBuffer& operator=(DirectContext3DIndexBuffer const&) = default;
  DirectContext3DIndexBuffer* __cloneForAPIOnly() const { return new DirectContext3DIndexBuffer(*this); }

  // Copies share the mapping, so it also holds for them.
  void map(int count);  // the first indices
  void unmap();
  bool isValid() const;

  // Begins at the first mapped element again, over what an earlier stream wrote.
  DirectContext3DIndexStreamPoint getIndexStreamPoint();
  DirectContext3DIndexStreamLine getIndexStreamLine();
  DirectContext3DIndexStreamTriangle getIndexStreamTriangle();

  // The templates in DirectContext3DBuffer.h look up both texts by name, so they must stay public.
  static constexpr char const unmappedText[] = "Can't add to unmapped index buffer.";
  static constexpr char const noSpaceText[] = "Not enough space in the index buffer.";

private:
  void constructor_(int sizeInShortInts);
  void map_(int count);
  void unmap_();
  bool isValid_() const;
  DirectContext3DIndexStreamPoint getIndexStreamPoint_();
  DirectContext3DIndexStreamLine getIndexStreamLine_();
  DirectContext3DIndexStreamTriangle getIndexStreamTriangle_();
};
