#pragma once
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"

// How one kind of geometry uses the stencil buffer. The codes are the z-buffer context's.
class GStencilData {
public:
  // turns the stencil test on
  void setData(GZBufferAttrRenderNode& attributes) const {
    attributes.setEnableStencilTest(true);
    attributes.setStencilMask(stencilWriteMask);
    attributes.setStencilFunction(stencilFunction, stencilReference, stencilFunctionMask);
    attributes.setStencilOperation(stencilFailOperation, GStencilOperation(), stencilPassOperation);
  }
protected:
  GStencilData(GStencilOperation passOperation, GStencilOperation failOperation, unsigned writeMask,
               GStencilFunction function, unsigned reference, unsigned functionMask)
    : stencilPassOperation(passOperation), stencilFailOperation(failOperation), stencilWriteMask(writeMask),
      stencilFunction(function), stencilReference(reference), stencilFunctionMask(functionMask) {}
private:
  GStencilOperation stencilPassOperation, stencilFailOperation;
  unsigned stencilWriteMask;
  GStencilFunction stencilFunction;
  unsigned stencilReference, stencilFunctionMask;
};
