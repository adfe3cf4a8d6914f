#pragma once
#include "GraphUtil/RenderNodes/GroupRenderNodes.h"
#include "platform/foundation/ElementId.h"

class GInstance;
class GInstanceTrfData;
class GRenderNodeStorageSymbol;
class GRenderNodeStorageSymbolMap;
class GRep;

#pragma pack(push, 4)

// Opens an instance. Shares the recorded graphics of its symbol with all other instances: the last one takes them out
// of the map in which they are found, and deletes them.
class GInstanceRenderNode : public GGroupRenderNode {
public:
  template<class T = GInstance> GInstanceRenderNode(T const* instance, GRep const* grep, bool inDetailGRep)
    : GInstanceRenderNode(instance, instance->getSymbolId(), grep, inDetailGRep) {}
  // withInstancing: also what the current draw notes here, but for the ids. Its transform data is told of the copy.
  GInstanceRenderNode(GInstanceRenderNode const& other, bool withInstancing = true);
  GInstanceRenderNode& operator=(GInstanceRenderNode const& other) {
    assign(other);
    return *this;
  }
  void assign(GInstanceRenderNode const& other, bool withInstancing = true);
  ~GInstanceRenderNode();

  template<class T = GInstance> T const& getInstance() const { return nodeAs<T>(); }
  GRep const* getGRep() const { return m_grep; }
  ElementId getSymbolId() const { return m_symbolId; }
  bool inDetailGRep() const { return m_inDetailGRep; }

  GRenderNodeStorageSymbol* getSymbolStorage() const { return m_symbolStorage; }  // null: not recorded
  void setSymbolStorage(GRenderNodeStorageSymbol* symbol, SiftLayer layer, DrawingAlgorithm algorithm,
                        GraphicsAPIType api, GLayerAlgoType layerAlgo, GRenderNodeStorageSymbolMap* symbols);
  // Where the symbol storage is found, by its id and the next four
  GRenderNodeStorageSymbolMap* getSymbols() const { return m_symbols; }
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  DrawingAlgorithm getDrawingAlgorithm() const { return m_drawingAlgorithm; }
  GraphicsAPIType getApiType() const { return m_apiType; }
  GLayerAlgoType getLayerAlgoType() const { return m_layerAlgoType; }

  // What the current draw notes here
  GInstanceTrfData* getInstanceTrfData() const { return m_instanceTrfData; }
  void setInstanceTrfData(GInstanceTrfData* data) const { m_instanceTrfData = data; }
  // Lists the instances directly inside
  GRenderNodeStorageSymbol* getInstanceStorage() const { return m_instanceStorage.get(); }
  void setInstanceStorage(GRenderNodeStorageSymbol* storage) const;
  bool getIsNested() const { return m_isNested; }
  void setIsNested(bool on) const { m_isNested = on; }
  bool getHasNested() const { return m_hasNested; }
  void setHasNested(bool on) const { m_hasNested = on; }
  int getElemId() const { return m_elemId; }
  void setElemId(int id) const { m_elemId = id; }
  int getInstanceTrfId() const { return m_instanceTrfId; }
  void setInstanceTrfId(int id) const { m_instanceTrfId = id; }
  int getInstanceRotationId() const { return m_instanceRotationId; }
  void setInstanceRotationId(int id) const { m_instanceRotationId = id; }

private:
  GInstanceRenderNode(GNode const* instance, ElementId symbolId, GRep const* grep, bool inDetailGRep);
  void releaseSymbolStorage();
  void leaveDraw();
  // Counted, but not by RefPtr: the last holder needs the map's lock
  GRenderNodeStorageSymbol* m_symbolStorage = nullptr;
  GRep const* m_grep = nullptr;
  ElementId m_symbolId;
  SiftLayer m_siftLayer{};
  DrawingAlgorithm m_drawingAlgorithm{};
  GLayerAlgoType m_layerAlgoType{};
  GraphicsAPIType m_apiType{};
  GRenderNodeStorageSymbolMap* m_symbols = nullptr;
  mutable GInstanceTrfData* m_instanceTrfData = nullptr;
  mutable RefPtr<GRenderNodeStorageSymbol> m_instanceStorage;
  mutable bool m_isNested = false;
  mutable bool m_hasNested = false;
  [[maybe_unused]] std::uint16_t m_spare = 0;
  mutable int m_elemId = 0;
  mutable int m_instanceTrfId = 0;
  mutable int m_instanceRotationId = 0;
  std::uint32_t m_inDetailGRep = 0;
};

#pragma pack(pop)
