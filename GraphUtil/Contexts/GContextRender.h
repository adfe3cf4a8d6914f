#pragma once
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextRenderStatus.h"

class GRenderSettings;

// Base of the application's photo-rendering contexts (API_Render).
class GContextRender : public GContext {
public:
  virtual GRenderSettings const* getRenderSettings() const = 0;  // may be null
  CDC* getDC() override { return nullptr; }

  GContextRenderStatus* getRenderStatus() { return m_renderStatus.get(); }  // null until the renderer sets one
  GContextRenderStatus const* getRenderStatus() const { return m_renderStatus.get(); }

  // The rendered image. Large ones are rendered in tiles.
  virtual CRect getRenderImageRect() { return {}; }
  virtual void setRenderImageRect(CRect const& rect) {}
  virtual int getRenderImageDpi() const { return 0; }
  virtual void setRenderImageDpi(int dpi) {}
  virtual bool getIsTiling() const { return false; }
  virtual void setIsTiling(bool on) {}
  virtual bool getIsTiledImage() { return false; }
  virtual ARasterImage* getTiledImage() { return nullptr; }
  virtual bool postProcessImage(ARasterImage* image, CRect* rect, bool option) { return false; }

protected:
  using GContext::GContext;
  Owner<GContextRenderStatus> m_renderStatus;
};
