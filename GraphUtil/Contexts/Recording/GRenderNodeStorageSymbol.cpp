#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"

GRenderNodeStorageSymbolMap::Lock GRenderNodeStorageSymbolMap::lock() {
  static std::mutex& mutex = *new std::mutex;                  // never destroyed: recordings may end late
  return Lock(mutex);
}

void GRenderNodeStorageSymbolMap::removeSymbol(ElementId symbolId, SiftLayer layer, DrawingAlgorithm algorithm, GraphicsAPIType api, GLayerAlgoType layerAlgo,
                                               GRenderNodeStorageSymbol* symbol) {
  Lock const guard = lock();
  erase({symbolId, layer, algorithm, api, layerAlgo}, symbol);
}
void GRenderNodeStorageSymbolMap::release(GRenderNodeStorageSymbolMap* map, key_type const& key, GRenderNodeStorageSymbol* symbol) {
  if (symbol->getRefCt().decrementUnlessLast()) return;
  Lock guard = lock();
  if (symbol->getRefCt().decrement() != 0) return;             // found and held again meanwhile
  if (map) map->erase(key, symbol);
  guard.unlock();                                              // the symbol may let go of other symbols
  delete symbol;
}
void GRenderNodeStorageSymbolMap::erase(key_type const& key, GRenderNodeStorageSymbol* symbol) {
  auto const place = find(key);
  if (place == end()) return;
  place->second.erase(symbol);
  if (place->second.empty()) Map::erase(place);
}
