#pragma once
#include "GraphUtil/Stages/GStage.h"

// The ordinary stage: it draws the records one after the other.
class GStageBase : public GStage {
public:
  using GStage::GStage;
  GRenderResults drawGReps(Drawer* drawer, Arr<GRepHolder>& records) override;

protected:
  // Calls draw between begin and end. The end also comes after an exception: the context still knows the run.
  template<class Draw> GRenderResults run(Drawer* drawer, Arr<GRepHolder>& records, Draw const& draw) {
    GRenderResults result = GRR_GoOn;
    if (drawGRepsBegin(drawer, records, records.size()) == GRR_GoOn) {
      try {
        result = draw();
      } catch (...) {
        drawGRepsEnd(drawer, records);
        throw;
      }
    }
    drawGRepsEnd(drawer, records);
    return result;
  }
};
