/*
 * Keeps a layer and three enum values, the latter packed side by side into one 32-bit word, so
 * that getFlags hands over all three in one number.
 */
#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Bits.h"

// What something was recorded for: the layer, and how and where it was drawn.
class StorageSiftLayerAndFlags {
public:
  StorageSiftLayerAndFlags() = default;
  StorageSiftLayerAndFlags(SiftLayer layer, DrawingAlgorithm algorithm, GraphicsAPIType api, GLayerAlgoType layerAlgo)
    : m_siftLayer(layer) {
    // Each setter writes only its own bits of m_flags, which is 0 by now, so their order doesn't
    // matter. Algorithm 2, layer algorithm 3 and API 1 give 2 + 3 * 256 + 1 * 8192 = 8962.
    setDrawingAlgorithm(algorithm);
    setApiType(api);
    setLayerAlgoType(layerAlgo);
  }
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  void setSiftLayer(SiftLayer layer) { m_siftLayer = layer; }
  DrawingAlgorithm getDrawingAlgorithm() const { return DrawingAlgorithm(gfx::getBits(m_flags, 0, 8)); }
  void setDrawingAlgorithm(DrawingAlgorithm algorithm) { gfx::setBits(m_flags, 0, 8, std::uint32_t(algorithm)); }
  GLayerAlgoType getLayerAlgoType() const { return GLayerAlgoType(gfx::getBits(m_flags, 8, 5)); }
  void setLayerAlgoType(GLayerAlgoType type) { gfx::setBits(m_flags, 8, 5, std::uint32_t(type)); }
  GraphicsAPIType getApiType() const { return GraphicsAPIType(gfx::getBits(m_flags, 13, 3)); }
  void setApiType(GraphicsAPIType type) { gfx::setBits(m_flags, 13, 3, std::uint32_t(type)); }
  std::uint32_t getFlags() const { return m_flags; }
protected:
  SiftLayer m_siftLayer = SL_All;
  std::uint32_t m_flags = 0;
};
