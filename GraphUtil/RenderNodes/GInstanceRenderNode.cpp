/*
 * Keeps an instance's opening node attached to what counts or lists it: the recorded graphics of
 * its symbol, and the transform data of the current draw. Copying and assignment both run through
 * assign, which leaves the old draw, swaps the symbol, and at the end tells the transform data of
 * the copy. The order matters because the transform data is always called with the symbol that the
 * node holds at that moment.
 */
#include "GraphUtil/RenderNodes/GInstanceRenderNode.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/RenderNodes/GInstanceTrfData.h"

GInstanceRenderNode::GInstanceRenderNode(GNode const* instance, ElementId symbolId, GRep const* grep, bool inDetailGRep)
  : GGroupRenderNode(RNT_Instance, instance), m_grep(grep), m_symbolId(symbolId), m_inDetailGRep(inDetailGRep) {}
// When the transform data throws, the destructor gives back what was taken: the first constructor has ended by then.
GInstanceRenderNode::GInstanceRenderNode(GInstanceRenderNode const& other, bool withInstancing)
  : GInstanceRenderNode(other.getGNode(), other.m_symbolId, other.m_grep, other.m_inDetailGRep) {
  assign(other, withInstancing);
}
GInstanceRenderNode::~GInstanceRenderNode() {
  // Before the release, since the removal is reported together with the symbol.
  leaveDraw();
  releaseSymbolStorage();
}

void GInstanceRenderNode::assign(GInstanceRenderNode const& other, bool withInstancing) {
  if (&other == this) return;
  leaveDraw();
  GGroupRenderNode::operator=(other);
  setSymbolStorage(other.m_symbolStorage, other.m_siftLayer, other.m_drawingAlgorithm, other.m_apiType,
                   other.m_layerAlgoType, other.m_symbols);
  // Not earlier: the release inside setSymbolStorage looks for the old symbol under the old id.
  m_symbolId = other.m_symbolId;
  m_grep = other.m_grep;
  m_inDetailGRep = other.m_inDetailGRep;
  // Without instancing the copy stays as leaveDraw left it: no transform data, flags off, ids 0.
  if (!withInstancing) return;
  m_isNested = other.m_isNested;
  m_hasNested = other.m_hasNested;
  m_instanceTrfData = other.m_instanceTrfData;
  if (!m_instanceTrfData) return;
  m_instanceStorage = other.m_instanceStorage;
  try {
    m_instanceTrfData->addInstanceTrf(m_symbolStorage, this, &other);
  } catch (...) {
    m_instanceTrfData = nullptr;  // it doesn't know this one
    throw;
  }
}

void GInstanceRenderNode::setSymbolStorage(GRenderNodeStorageSymbol* symbol, SiftLayer layer,
                                           DrawingAlgorithm algorithm, GraphicsAPIType api, GLayerAlgoType layerAlgo,
                                           GRenderNodeStorageSymbolMap* symbols) {
  if (symbol) symbol->getRefCt().increment();  // first: it may be the one held already
  // This uses the old layer, algorithm and interface as the key, so they may be overwritten only
  // afterwards.
  releaseSymbolStorage();
  m_symbolStorage = symbol;
  m_siftLayer = layer;
  m_drawingAlgorithm = algorithm;
  m_layerAlgoType = layerAlgo;
  m_apiType = api;
  m_symbols = symbols;
}
void GInstanceRenderNode::releaseSymbolStorage() {
  // The member is emptied first, so a second call finds null and does nothing.
  if (GRenderNodeStorageSymbol* symbol = std::exchange(m_symbolStorage, nullptr)) {
    GRenderNodeStorageSymbolMap::release(
        m_symbols, {m_symbolId, m_siftLayer, m_drawingAlgorithm, m_apiType, m_layerAlgoType}, symbol);
  }
}

void GInstanceRenderNode::setInstanceStorage(GRenderNodeStorageSymbol* storage) const { m_instanceStorage = storage; }
void GInstanceRenderNode::leaveDraw() {
  if (m_instanceTrfData) m_instanceTrfData->removeInstanceTrf(m_symbolStorage, this);
  m_instanceTrfData = nullptr;
  m_instanceStorage = nullptr;
  m_isNested = m_hasNested = false;
  m_elemId = m_instanceTrfId = m_instanceRotationId = 0;
}
