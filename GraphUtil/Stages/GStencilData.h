#pragma once
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/RenderNodes/FaceRenderNodes.h"

// How one kind of geometry uses the stencil buffer.
class GStencilData {
public:
  // Turns the stencil test on
  void setData(GZBufferAttrRenderNode& attributes) const {
    attributes.setEnableStencilTest(true);
    attributes.setStencilMask(stencilWriteMask);
    attributes.setStencilFunction(stencilFunction, stencilReference, stencilFunctionMask);
    attributes.setStencilOperation(stencilFailOperation, StencilOp_Keep, stencilPassOperation);
  }
protected:
  constexpr GStencilData(GStencilOperation passOperation, GStencilOperation failOperation, unsigned writeMask,
                         GStencilFunction function, unsigned reference, unsigned functionMask)
    : stencilPassOperation(passOperation), stencilFailOperation(failOperation), stencilWriteMask(writeMask),
      stencilFunction(function), stencilReference(reference), stencilFunctionMask(functionMask) {}
private:
  GStencilOperation stencilPassOperation, stencilFailOperation;
  unsigned stencilWriteMask;
  GStencilFunction stencilFunction;
  unsigned stencilReference, stencilFunctionMask;
};

// The settings by which fillings, colour fills, underlays, transparent surfaces and the gaps of hidden lines leave each
// other alone. The application's overriders put them into the attributes that go before a command. Null: none for it.
class GStencilingOverriderFuncHelper {
public:
  // How elements are filled with colour decides first. For the fills 10 and 11 second picks the other setting of the
  // colour itself; for all others option2 and option3 have settings of their own, which come before the general ones.
  static GStencilData const* getStencilData(GRenderNode const& node, ElementColorFillType fill, bool second,
                                            bool option2, bool option3);
  static GStencilData const* getExternalGapStencilData(GRenderNode const& node);
  static GStencilData const* getTransparentStencilData(GRenderNode const& node);
  static GStencilData const* getUnderlayStencilData(GRenderNode const& node, bool secondKind);
};
