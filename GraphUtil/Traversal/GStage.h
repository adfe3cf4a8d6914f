#pragma once

class GLayerAlgo;

// Draws the elements of one layer
class GStage {
public:
  explicit GStage(GLayerAlgo* layerAlgo) : m_layerAlgo(layerAlgo) {}             // borrowed
  virtual ~GStage() = default;
  GLayerAlgo* getLayerAlgo() const { return m_layerAlgo; }
private:
  GLayerAlgo* m_layerAlgo;
};
