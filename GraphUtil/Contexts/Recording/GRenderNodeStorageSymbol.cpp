#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"

GRenderNodeStorageSymbolMap::Lock GRenderNodeStorageSymbolMap::lock() {
  static std::mutex& mutex = *new std::mutex;  // never destroyed: recordings may end late
  return Lock(mutex);
}

RefPtr<GRenderNodeStorageSymbol> GRenderNodeStorageSymbolMap::findSymbolAndInsertStorage(
    ElementId symbolId, SiftLayer layer, DrawingAlgorithm algorithm, GraphicsAPIType api, GLayerAlgoType layerAlgo,
    GRenderNodeStorage& recording) {
  Lock const guard = lock();
  Symbols* known;
  if (GRenderNodeStorageSymbol* same = findSymbol(symbolId, layer, algorithm, api, layerAlgo, recording, &known))
    return same;
  RefPtr<GRenderNodeStorageSymbol> symbol(new GRenderNodeStorageSymbol);
  known->insert(symbol.get());
  symbol->swap(recording);
  return symbol;
}

GRenderNodeStorageSymbol* GRenderNodeStorageSymbolMap::findSymbol(ElementId symbolId, SiftLayer layer,
                                                                  DrawingAlgorithm algorithm, GraphicsAPIType api,
                                                                  GLayerAlgoType layerAlgo,
                                                                  GRenderNodeStorage const& recording,
                                                                  Symbols** known) {
  Symbols& symbols = (*this)[{symbolId, layer, algorithm, api, layerAlgo}];
  if (known) *known = &symbols;
  for (GRenderNodeStorageSymbol* symbol : symbols)
    if (symbol->compare(recording)) return symbol;
  return nullptr;
}

void GRenderNodeStorageSymbolMap::removeSymbol(ElementId symbolId, SiftLayer layer, DrawingAlgorithm algorithm,
                                               GraphicsAPIType api, GLayerAlgoType layerAlgo,
                                               GRenderNodeStorageSymbol* symbol) {
  Lock const guard = lock();
  erase({symbolId, layer, algorithm, api, layerAlgo}, symbol);
}
void GRenderNodeStorageSymbolMap::release(GRenderNodeStorageSymbolMap* map, key_type const& key,
                                          GRenderNodeStorageSymbol* symbol) {
  if (symbol->getRefCt().decrementUnlessLast()) return;
  Lock guard = lock();
  if (symbol->getRefCt().decrement() != 0) return;  // found and held again meanwhile
  if (map) map->erase(key, symbol);
  guard.unlock();  // the symbol may let go of other symbols
  delete symbol;
}
void GRenderNodeStorageSymbolMap::erase(key_type const& key, GRenderNodeStorageSymbol* symbol) {
  auto const place = find(key);
  if (place == end()) return;
  place->second.erase(symbol);
  if (place->second.empty()) Map::erase(place);
}
