#pragma once
#include "GraphUtil/Stages/GStageBase.h"

// For temporary graphics in a z-buffer context, over a picture that is there already: the context's matrix becomes that
// of the graphics, and afterwards the model's again.
class GStageTemp : public GStageBase {
public:
  using GStageBase::GStageBase;
  GRenderResults drawGRepsBegin(Drawer* drawer, Arr<GRepHolder>& records, int count) override;
  void drawGRepsEnd(Drawer* drawer, Arr<GRepHolder>& records) override;
private:
  bool m_hasSetMatrix = false;  // for good, once it is set
};
