/*
 * Lets a command draw itself if it shares a layer bit with the output, and replays recordings.
 */
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"

GRenderResults GRenderOutput::drawRenderNode(GRenderNode const& node) {
  // With the output's code at 4, a node of code 6 draws and one of code 3 is skipped.
  return node.getSiftLayerCode() & m_siftLayerCode ? node._draw_(this) : GRR_GoOn;
}

void GRenderOutput::drawStorage(GRenderNodeStorage const* storage) { storage->draw(this); }
void GRenderOutput::drawStorage(GRenderNodeStorage const* storage, SiftLayer layer) {
  struct AllAgain {  // also after an exception
    GRenderOutput& output;
    ~AllAgain() { output.setSiftLayerCode(allLayers); }
  } const allAgain{*this};
  setSiftLayerCode(getSiftLayerCode(layer));
  drawStorage(storage);
}
