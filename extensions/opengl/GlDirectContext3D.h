#pragma once
#include "GraphUtil/Contexts/GContextInfoGdi.h"
#include "GraphUtil/DirectContext3D/DirectContext3D.h"
#include "GraphUtil/DirectContext3D/DirectContext3DImpl.h"
#include "platform/geometry/Trf.h"
#include <vector>

class AString;
class DBView;
class GlContext;

// Lets outside code draw into the context for as long as this object lives. Its buffers are plain memory, so they stay
// useful in the next rendering.
class GlDirectContext3D : public DirectContext3DImpl {
public:
  // place: from what outside code draws in to what the context draws in now
  GlDirectContext3D(GlContext* context, Trf const& place);
  ~GlDirectContext3D() override;
  GlDirectContext3D(GlDirectContext3D const&) = delete;

  Owner<DirectContext3DVertexBufferImpl> createVertexBuffer(int sizeInFloats) override;
  Owner<DirectContext3DIndexBufferImpl> createIndexBuffer(int sizeInShortInts) override;
  Owner<DirectContext3DEffectInstanceImpl> createEffectInstance(DirectContext3DVertexFormatBits::Enum bits) override;
  Owner<DirectContext3DVertexFormatImpl> createVertexFormat(DirectContext3DVertexFormatBits::Enum bits) override;

  // Leaves out primitives beyond the indices, and those with a vertex that isn't there. Objects of another backend draw
  // nothing.
  void flushBuffer(DirectContext3DVertexBufferImpl* vertexBuffer, int vertexCount,
                   DirectContext3DIndexBufferImpl* indexBuffer, int indexCount,
                   DirectContext3DVertexFormatImpl* vertexFormat, DirectContext3DEffectInstanceImpl* effectInstance,
                   DirectContext3DPrimitiveType::Enum primitiveType, int start, int primitiveCount) override;
  void setWorldTransform(Trf const& trf) override;
  bool isInterrupted() override;

private:
  void internalStartApiRendering(Arr<ClipPlane> const&) override {}  // the context clips anyway
  void internalEndApiRendering() override {}
  void internalStartApiInstance() override {}
  void internalEndApiInstance() override {}

  struct Vertex {
    XYZ position;         // where the context draws now
    std::uint32_t color;  // 0xTTBBGGRR
  };
  void readCamera(Trf const& toPlace);
  void readClipPlanes(Trf const& toPlace);
  void drawTriangles(bool areTransparent);
  void drawLinesOrPoints(bool areLines);

  GlContext* m_context;
  GContextInfoZBuffer const m_attributes;  // its own, from before
  DirectContext3DScope const m_scopeBefore = DirectContext3DScope::current;
  Trf m_place;
  Trf m_worldToLocal;
  std::vector<Vertex> m_vertices;  // of what is being drawn, and which of them make up each primitive
  std::vector<std::uint32_t> m_corners;

  // What the scope shows to outside code
  DirectContext3DCamera m_camera;
  Arr<ClipPlane> m_clipPlanes;
  ScreenRectangle m_viewRectangle, m_clipRectangle;
  COLORREF m_overrideColor = 0;
};
