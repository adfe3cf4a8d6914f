#include "GraphUtil/Stages/GStageBase.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"

GRenderResults GStageBase::drawGReps(Drawer* drawer, Arr<GRepHolder>& records) {
  if (records.empty()) return GRR_GoOn;
  getLayerAlgo()->beginStageRun(drawer);
  SiftLayer const layer = drawer->getSiftLayer();
  GRenderResults result = GRR_GoOn;
  if (drawGRepsBegin(drawer, records, records.size()) == GRR_GoOn) {
    GStageIterator* const iterator = getStageIterator();
    try {
      result = iterator->isAborted() ? GRR_Stopped : getGRepsTraverse()->traverse(drawer, records, iterator);
    } catch (...) {
      drawGRepsEnd(drawer, records);  // the context outlives this stage
      drawer->setSiftLayer(layer);
      throw;
    }
  }
  drawGRepsEnd(drawer, records);
  drawer->setSiftLayer(layer);
  return result == GRR_GoOn ? getEndResult() : result;
}
