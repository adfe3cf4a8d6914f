#pragma once
#include "GraphUtil/Display/GDisplayManager.h"
#include "GraphUtil/Display/GRenderManager.h"
#include "platform/services/Extensions.h"

// What a library that draws on graphics hardware offers. GraphicService loads it by name.
class IGraphicExtension : public IExtension {
public:
  virtual Owner<GDisplayManager> createDisplayManager() = 0;
  virtual Owner<GRenderManager> createRenderManager() { return nullptr; }
  DisplayManagerType getDisplayManagerType() const { return m_type; }
protected:
  DisplayManagerType m_type{};  // the extension sets it
};
