/*
 * Draws a list of records between begin and end, and passes on the run's result unless it is
 * GRR_GoOn, which the stage's end result replaces.
 */
#include "GraphUtil/Stages/GStageBase.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"

GRenderResults GStageBase::drawGReps(Drawer* drawer, Arr<GRepHolder>& records) {
  if (records.empty()) return GRR_GoOn;
  getLayerAlgo()->beginStageRun(drawer);
  SiftLayer const layer = drawer->getSiftLayer();
  GRenderResults const result = run(drawer, records, [&] {
    GStageIterator* const iterator = getStageIterator();
    // An abort here skips the traversal, but not the end.
    return iterator->isAborted() ? GRR_Stopped : getGRepsTraverse()->traverse(drawer, records, iterator);
  });
  drawer->setSiftLayer(layer);
  return result == GRR_GoOn ? getEndResult() : result;
}
