#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "GraphUtil/RenderNodes/GRenderNodeType.h"

class ADumpContext;
class GRenderNode;
class GRenderNodeStorage;

// Counts what recordings hold: commands by kind, those inside instances apart. What instances share is counted for each
// of them.
class GRenderNodeStorageStats {
public:
  void init(SiftLayer layer) {
    *this = {};
    m_siftLayer = layer;
  }
  void addStorage(GRenderNodeStorage const& storage);
  void addNode(GRenderNode const& node, bool inInstance);
  void dump(ADumpContext& out) const;
  int numNodes() const { return m_numNodes; }  // commands, with those of instances
private:
  SiftLayer m_siftLayer = SL_None;
  int m_numNodes = 0;
  int m_numStorages = 0;
  int m_numWords = 0;
  int m_numOfKind[gfx::numRenderNodeTypes] = {};
  int m_numOfKindInInstances[gfx::numRenderNodeTypes] = {};
};
