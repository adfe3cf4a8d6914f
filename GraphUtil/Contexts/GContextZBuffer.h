#pragma once
#include "GraphUtil/Contexts/AttributeContext.h"

class FacetedTopology;
class GStencilData;

// Base of the application's hardware contexts (API_ZBuffer). The drawer finds it by dynamic_cast, and sends its
// z-buffer attributes before every clear and every drawing of the last three operations.
class GContextZBuffer : public gfx::AttributeContext<GContextInfoZBuffer> {
public:
  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override {
    crInfo()->setZBufferAttrNode(node);
    return GRR_GoOn;
  }
  GZBufferAttrRenderNode const& getZBufferAttrNode() const override { return crInfo()->getZBufferAttrNode(); }

  virtual void updateMatrix3d() = 0;   // take the viewport record's matrices for the model, ...
  virtual void updateMatrix2d() = 0;   // ... for flat graphics, ...
  virtual void updateMatrixAnn() = 0;  // ... for annotation
  virtual void clearDepth(double depth) = 0;
  virtual void clearStencil(unsigned int value) = 0;
  virtual void clearColor(COLORREF color) = 0;
  virtual void getClipPlanes(Arr<double[3]>& planes) = 0;
  virtual void setClipPlanes(Arr<double[3]> const& planes) = 0;
  virtual void drawNormals(FacetedTopology const* mesh) {}
  virtual void drawTessEdges(FacetedTopology const* mesh) {}
  virtual void drawStencilBuffer(GStencilData const& data, bool option1, bool option2, bool option3) {}

  ARasterImage* getImage() const { return m_image; }  // drawn into, or null. Borrowed

protected:
  using AttributeContext::AttributeContext;
  void setImage(ARasterImage* image) { m_image = image; }
  GZBufferAttrRenderNode* zBufferAttrNode() { return crInfo()->zBufferAttrNode(); }
private:
  ARasterImage* m_image = nullptr;
};
