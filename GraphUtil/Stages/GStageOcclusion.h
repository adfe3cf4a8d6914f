#pragma once
#include "GraphUtil/Stages/GStageBase.h"

class GIdColorOverrider;

// Draws the elements so that OcclusionMgrBase finds out which of them can be seen: each in the colour of its number.
// In the pass SL_Numbering it only numbers them. useIdColors: the stage replaces the colours of everything itself; else
// the application does.
class GStageOcclusion : public GStageBase {
public:
  GStageOcclusion(GLayerAlgo* layerAlgo, SiftLayer layer, bool useIdColors);
  GRenderResults drawGReps(Drawer* drawer, Arr<GRepHolder>& records) override;
  void drawGRepBegin(Drawer* drawer, GRepHolder const& record) override;
private:
  bool const m_useIdColors;
  GIdColorOverrider* m_overrider = nullptr;  // while the host's elements are drawn
};
