/*
 * Lets code ask for a stage without naming its class; the result arrives as an Owner.
 */
#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Owner.h"

class Drawer;
class GLayerAlgo;
class GStage;

// Makes the application's stages.
class GStageFactory {
public:
  virtual ~GStageFactory() = default;
  virtual Owner<GStage> createStage(GLayerAlgo* layer, Drawer* drawer, SiftLayer sift) = 0;
};
