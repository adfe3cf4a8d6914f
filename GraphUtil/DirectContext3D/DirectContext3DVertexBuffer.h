#pragma once
#include "GraphUtil/DirectContext3D/DirectContext3DBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DVertexStream.h"

// Vertices for DirectContext3D::flushBuffer. Made, mapped and unmapped while a rendering is in progress: map it, take
// the stream of your kind of vertices, add them, unmap it, draw.
class DirectContext3DVertexBuffer : public gfx::DirectContext3DBuffer<DirectContext3DVertexBufferImpl> {
public:
  explicit DirectContext3DVertexBuffer(int sizeInFloats);
  DirectContext3DVertexBuffer(DirectContext3DVertexBuffer const&) = default;
  DirectContext3DVertexBuffer& operator=(DirectContext3DVertexBuffer const&) = default;
  DirectContext3DVertexBuffer* __cloneForAPIOnly() const { return new DirectContext3DVertexBuffer(*this); }

  void map(int count);  // the first floats
  void unmap();
  bool isValid() const;  // false: a change of the graphics state has made it useless

  // Over what is mapped now. The buffer must outlive them
  DirectContext3DVertexStreamPosition getVertexStreamPosition();
  DirectContext3DVertexStreamPositionColored getVertexStreamPositionColored();
  DirectContext3DVertexStreamPositionNormal getVertexStreamPositionNormal();
  DirectContext3DVertexStreamPositionNormalColored getVertexStreamPositionNormalColored();

  static constexpr char const unmappedText[] = "Can't add to unmapped vertex buffer.";
  static constexpr char const noSpaceText[] = "Not enough space in the vertex buffer.";

private:
  void constructor_(int sizeInFloats);
  void map_(int count);
  void unmap_();
  bool isValid_() const;
  DirectContext3DVertexStreamPosition getVertexStreamPosition_();
  DirectContext3DVertexStreamPositionColored getVertexStreamPositionColored_();
  DirectContext3DVertexStreamPositionNormal getVertexStreamPositionNormal_();
  DirectContext3DVertexStreamPositionNormalColored getVertexStreamPositionNormalColored_();
};
