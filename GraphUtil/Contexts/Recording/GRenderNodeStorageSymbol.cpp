#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include <algorithm>

// The same for equal recordings: the kinds of their commands, their colors, and the nodes that they are about
static std::size_t hash(GRenderNodeStorage const& recording) {
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) std::derived_from<Class, GObjRenderNode>,
  static constexpr bool hasNode[] = {
      false,
#include "GraphUtil/RenderNodes/RenderNodes.def"
  };
#undef RENDER_NODE
  std::size_t result = 0;
  ConstGRenderNodeIterator nodes(recording);
  while (GRenderNode const* command = nodes.next()) {
    GRenderNodeType const type = command->getType();
    std::size_t value = type;
    if (type == RNT_Color) value += std::size_t(static_cast<GColorRenderNode const*>(command)->getColorRGBA()) << 8;
    if (hasNode[type]) value += reinterpret_cast<std::size_t>(static_cast<GObjRenderNode const*>(command)->getGNode());
    result = (result ^ value) * 0x9E3779B97F4A7C15;
    result ^= result >> 32;
  }
  return result;
}

GRenderNodeStorageSymbolMap::Lock GRenderNodeStorageSymbolMap::lock() {
  static std::mutex& mutex = *new std::mutex;  // never destroyed: recordings may end late
  return Lock(mutex);
}

RefPtr<GRenderNodeStorageSymbol> GRenderNodeStorageSymbolMap::findSymbolAndInsertStorage(
    ElementId symbolId, SiftLayer layer, DrawingAlgorithm algorithm, GraphicsAPIType api, GLayerAlgoType layerAlgo,
    GRenderNodeStorage& recording) {
  // Declared before the lock, so that it ends after it: when memory runs out, it gives back the symbols that its
  // commands hold, and that takes the lock.
  RefPtr<GRenderNodeStorageSymbol> symbol;
  Lock const guard = lock();
  Symbols* known;
  if (GRenderNodeStorageSymbol* same = findSymbol(symbolId, layer, algorithm, api, layerAlgo, recording, &known))
    return same;
  symbol = new GRenderNodeStorageSymbol;
  symbol->swap(recording);
  if (symbol->compare(*symbol))  // those with geometry of their own equal none
    m_byContents.emplace(hash(*symbol), symbol.get());
  known->insert(symbol.get());  // last, should memory run out: findSymbol passes over those that are only in the other
  return symbol;
}

GRenderNodeStorageSymbol* GRenderNodeStorageSymbolMap::findSymbol(ElementId symbolId, SiftLayer layer,
                                                                  DrawingAlgorithm algorithm, GraphicsAPIType api,
                                                                  GLayerAlgoType layerAlgo,
                                                                  GRenderNodeStorage const& recording,
                                                                  Symbols** known) {
  Symbols& symbols = (*this)[{symbolId, layer, algorithm, api, layerAlgo}];
  if (known) *known = &symbols;
  auto const [first, last] = m_byContents.equal_range(hash(recording));
  for (auto it = first; it != last; ++it)
    if (symbols.contains(it->second) && it->second->compare(recording)) return it->second;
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
  auto const [first, last] = m_byContents.equal_range(hash(*symbol));
  auto const entry = std::find_if(first, last, [&](auto const& known) { return known.second == symbol; });
  if (entry != last) m_byContents.erase(entry);
  auto const place = find(key);
  if (place == end()) return;
  place->second.erase(symbol);
  if (place->second.empty()) Map::erase(place);
}
