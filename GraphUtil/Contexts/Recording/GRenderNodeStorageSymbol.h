#pragma once
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include <mutex>
#include <tuple>
#include <unordered_map>

// The recorded graphics of a symbol, shared by its instances. Held by RefPtr; instance nodes count it themselves, see
// GRenderNodeStorageSymbolMap.
class GRenderNodeStorageSymbol : public GRenderNodeStorage {
public:
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};

// Finds the recorded graphics of symbols again: by symbol, and by the layer, algorithm, kind of context and kind of
// layer they were recorded for. The map holds no references. One lock guards all maps. Under it symbols are looked up
// and taken hold of, and the last holder lets go: so whoever finds a symbol here may count it.
class GRenderNodeStorageSymbolMap
  : public crs::Map<std::tuple<ElementId, SiftLayer, DrawingAlgorithm, GraphicsAPIType, GLayerAlgoType>,
                    crs::Set<GRenderNodeStorageSymbol*>> {
public:
  CLASS_ALLOCATION;
  using Lock = std::unique_lock<std::mutex>;
  using Symbols = crs::Set<GRenderNodeStorageSymbol*>;
  virtual ~GRenderNodeStorageSymbolMap() = default;
  [[nodiscard]] static Lock lock();

  // The symbol that was recorded just like that. If there is none, recording becomes one and is left empty.
  RefPtr<GRenderNodeStorageSymbol> findSymbolAndInsertStorage(ElementId symbolId, SiftLayer layer,
                                                              DrawingAlgorithm algorithm, GraphicsAPIType api,
                                                              GLayerAlgoType layerAlgo, GRenderNodeStorage& recording);
  // The storage of that symbol, or null. known receives all that there are for this symbol, perhaps none. The caller
  // holds the lock.
  GRenderNodeStorageSymbol* findSymbol(ElementId symbolId, SiftLayer layer, DrawingAlgorithm algorithm,
                                       GraphicsAPIType api, GLayerAlgoType layerAlgo,
                                       GRenderNodeStorage const& recording, Symbols** known);
  void removeSymbol(ElementId symbolId, SiftLayer layer, DrawingAlgorithm algorithm, GraphicsAPIType api,
                    GLayerAlgoType layerAlgo, GRenderNodeStorageSymbol* symbol);
  // One holder lets the symbol go. The last one takes it out of the map, which may be null, and deletes it.
  static void release(GRenderNodeStorageSymbolMap* map, key_type const& key, GRenderNodeStorageSymbol* symbol);
private:
  void erase(key_type const& key, GRenderNodeStorageSymbol* symbol);             // under the lock
  std::unordered_multimap<std::size_t, GRenderNodeStorageSymbol*> m_byContents;  // by hash
};
