#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"

GRenderResults GRenderOutput::drawRenderNode(GRenderNode const& node) { return node._draw_(this); }

void GRenderOutput::drawStorage(GRenderNodeStorage const* storage) { storage->draw(this); }
void GRenderOutput::drawStorage(GRenderNodeStorage const* storage, SiftLayer layer) {
  setSiftLayerCode(getSiftLayerCode(layer));
  drawStorage(storage);
  setSiftLayerCode(allLayers);
}
