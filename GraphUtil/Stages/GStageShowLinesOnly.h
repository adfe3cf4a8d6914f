#pragma once
#include "GraphUtil/Stages/GStageBase.h"

// For views of lines only: faces don't show, but lines behind them are hidden.
class GStageShowLinesOnly : public GStageBase {
public:
  using GStageBase::GStageBase;
  GRenderResults drawGReps(Drawer* drawer, Arr<GRepHolder>& records) override;
};

// Draws a record as its lines, and its faces into depth and stencil buffer only. Displays without edges show nothing.
class GDrawAgentShowLinesOnly : public GDrawAgent {
public:
  using GDrawAgent::GDrawAgent;
  GRenderResults drawGRep(Drawer* drawer, GRepHolder const& record) override;
private:
  void drawLayers(Drawer* drawer, GRepHolder const& record, SiftLayer layer);
};
