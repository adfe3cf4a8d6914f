#pragma once
#include "GraphUtil/Stages/GStageBase.h"

// For views with hidden lines. First it draws the layer like any other. Then it goes through the records once more, and
// draws those that nothing hides, and the hidden lines of others: the draw provider knows which, and how.
class GStageVhlr : public GStageBase {
public:
  using GStageBase::GStageBase;
  GRenderResults drawGReps(Drawer* drawer, Arr<GRepHolder>& records) override;  // always GRR_GoOn
private:
  void drawHidden(Drawer* drawer, GRepHolder const& record, SiftLayer lines);
};
