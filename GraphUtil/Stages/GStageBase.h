#pragma once
#include "GraphUtil/Stages/GStage.h"

// The ordinary stage: it draws the records one after the other.
class GStageBase : public GStage {
public:
  using GStage::GStage;
  GRenderResults drawGReps(Drawer* drawer, Arr<GRepHolder>& records) override;
};
