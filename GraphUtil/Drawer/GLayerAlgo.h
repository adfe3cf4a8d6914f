#pragma once
#include "GraphUtil/DrawingEnums.h"

// One layer of a viewport
class GLayerAlgo {
public:
  virtual ~GLayerAlgo() = default;
  virtual GLayerAlgoType getLayerAlgoType() const { return LayerAlgo_Ordinary; }
};
