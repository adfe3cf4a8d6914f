/*
 * Base for drawing one layer: it remembers the algorithm and the layer it was made for and leaves
 * the drawing itself to derived classes.
 */
#pragma once
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Traversal/GStageIterator.h"
#include "platform/foundation/Owner.h"

class GLayerAlgo;

// Draws the elements of one layer.
class GStage {
public:
  GStage(GLayerAlgo* layerAlgo, SiftLayer layer) : m_layerAlgo(layerAlgo), m_siftLayer(layer) {}   // borrowed
  virtual ~GStage() = default;
  virtual GRenderResults drawGReps(Drawer* drawer, Arr<GRepHolder>& records) = 0;
  GLayerAlgo* getLayerAlgo() const { return m_layerAlgo; }
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  GStageIterator* getStageIterator() const { return m_stageIterator.get(); }     // of the present run, else null
protected:
  // Derived classes fill and clear it; this class only lends it out.
  Owner<GStageIterator> m_stageIterator;
private:
  GLayerAlgo* m_layerAlgo;
  SiftLayer m_siftLayer;
};
