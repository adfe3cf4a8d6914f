#pragma once
#include "GraphUtil/Drawer/GLayerAlgo.h"

// Makes the application's layers of a kind. The display manager owns the process's one.
class GLayerAlgoFactory {
public:
  virtual ~GLayerAlgoFactory() = default;
  virtual RefPtr<GLayerAlgo> createLayerAlgo(GLayerAlgoType type, GViewportAlgo* viewport) { return {}; }
};
