#pragma once
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include "GraphUtil/Contexts/Recording/StorageSiftLayerAndFlags.h"
#include "gensrc/Enumerations.h"

// The recording of one element's graphics, and what it was made for. Several may form a chain: each owns the next.
class GRenderNodeStorageElement : public GRenderNodeStorage, public StorageSiftLayerAndFlags {
public:
  GRenderNodeStorageElement() = default;
  GRenderNodeStorageElement(SiftLayer layer, DrawingAlgorithm algorithm, GraphicsAPIType api, GLayerAlgoType layerAlgo,
                            ViewDetailLevel::Enum level, bool flag, bool transparent, bool nonInstanceable,
                            bool notReusable);
  ~GRenderNodeStorageElement() override;

  ViewDetailLevel::Enum getViewDetailLevel() const { return ViewDetailLevel::Enum(gfx::getBits(m_flags, 16, 2)); }
  bool getTransparent() const { return gfx::getBits(m_flags, 19, 1); }
  bool getNonInstanceable() const { return gfx::getBits(m_flags, 20, 1); }
  bool getNotReusable() const { return gfx::getBits(m_flags, 21, 1); }  // made for one draw: record it anew
  void setNotReusable(bool on) { gfx::setBits(m_flags, 21, 1, on); }

  GRenderNodeStorageElement* getLink() const { return m_link.get(); }
  Owner<GRenderNodeStorageElement>& getLinkOwner() { return m_link; }
  void setLink(GRenderNodeStorageElement* next) { m_link = next; }  // takes it over
private:
  Owner<GRenderNodeStorageElement> m_link;
};
