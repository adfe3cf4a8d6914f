#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/RenderNodes/GInstanceTrfData.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include <cstring>

// Finished recordings are made smaller in place: commands may be moved bytewise, so nothing is copied, and what stays
// is only moved together.

namespace {

// Walks over a recording and keeps some of its commands. The others are the caller's: to end, or to take out.
class Compaction {
public:
  Compaction(GRenderNodeStorage& storage, Arr<int>& words) : m_words(words), m_nodes(storage) {}
  Compaction(Compaction const&) = delete;
  // closes the gap, also when the walk was broken off
  ~Compaction() { m_words.remove(m_end, m_nodes.getCmdIdx() - m_end); }

  GRenderNode* next() { return m_nodes.next(); }
  GRenderNode* keep(GRenderNode const* node) {
    int const place = m_end, numWords = node->getSize();
    std::memmove(at(place), node, numWords * sizeof(int));
    m_end += numWords;
    return at(place);
  }
  GRenderNode* at(int place) { return reinterpret_cast<GRenderNode*>(&m_words[place]); }
  int getEnd() const { return m_end; }  // of what was kept so far
  void setEnd(int end) { m_end = end; }
private:
  Arr<int>& m_words;
  GRenderNodeIterator m_nodes;
  int m_end = 0;
};

bool isBegin(GRenderNode const& node) { return node.isGroup() || node.getType() == RNT_Element; }

// Most recordings are a few curves in a row.
bool hasBrackets(GRenderNodeStorage const& recording) {
  ConstGRenderNodeIterator nodes(recording);
  while (GRenderNode const* node = nodes.next())
    if (isBegin(*node)) return true;
  return false;
}

// A bracket that draws something itself isn't empty when there is nothing inside: the frame of a viewport, an instance
// that was shared before.
bool drawsItself(GRenderNode const& node) {
  return node.getType() == RNT_ViewportBox ||
         (node.getType() == RNT_Instance && static_cast<GInstanceRenderNode const&>(node).getSymbolStorage());
}

// Tells a collector where the instances of a finished recording stand, those inside other instances first.
class InstanceReport {
public:
  InstanceReport(Drawer* drawer, GInstanceTrfData* collector) : m_drawer(drawer), m_collector(collector) {}

  // list: gets copies of the commands when the recording is shared itself, because each place of it needs its own. They
  // are what the collector knows then. True: there are silhouettes whose rotations are to be emulated.
  bool add(GRenderNodeStorage const& recording, GRenderNodeStorageSymbol* list) {
    bool emulateRotations = false;
    ConstGRenderNodeIterator nodes(recording);
    while (GRenderNode const* node = nodes.next()) {
      GRenderNodeType const type = node->getType();
      if (type == RNT_Instance)
        emulateRotations |= addInstance(static_cast<GInstanceRenderNode const&>(list ? *list->append(*node) : *node));
      if (type == RNT_PolymeshSilhouettes || type == RNT_FaceSilhouettes)
        emulateRotations |= DebugModes::EmulateSilhouettesInstancingRotations.isOn();
    }
    return emulateRotations;
  }

private:
  bool addInstance(GInstanceRenderNode const& node) {
    GRenderNodeStorageSymbol const* const symbol = node.getSymbolStorage();
    if (!symbol) return false;  // its end is missing
    gfx::WalkLevel const level(gfx::WalkLevel::Graphics);
    if (level.isTooFar()) return false;
    GView* const view = m_drawer->getGView();
    Trf const& trf = node.getInstance().getTrf();
    bool mirror = false;
    double scale = 1;
    if (!trf.isConformal(&mirror, &scale))
      dbgWarn(8, "GraphUtil/GRenderNodeStorage", "Bad transform in GRenderNodeStorage::processInstance()");
    view->pushLocalTrf(trf, scale, mirror, ScaleControl_Model);
    RefPtr<GRenderNodeStorageSymbol> const inside = node.getHasNested() ? makeList(*symbol) : nullptr;
    bool const emulateRotations = add(*symbol, inside.get());
    m_collector->addInstanceTrf(symbol, &node, view->getLocalToGlobalTrf(), m_drawer->getCrGRep(), emulateRotations);
    if (inside) node.setInstanceStorage(inside.get());
    view->popLocalTrf(mirror);
    return emulateRotations;
  }
  // With room for all instances of the recording: the collector knows them by address.
  static RefPtr<GRenderNodeStorageSymbol> makeList(GRenderNodeStorage const& recording) {
    int numWords = 0;
    ConstGRenderNodeIterator nodes(recording);
    while (GRenderNode const* node = nodes.next()) numWords += node->getType() == RNT_Instance ? node->getSize() : 0;
    RefPtr<GRenderNodeStorageSymbol> list(new GRenderNodeStorageSymbol);
    list->reserve(numWords);
    return list;
  }

  Drawer* m_drawer;
  GInstanceTrfData* m_collector;
};

}

void GRenderNodeStorage::optimize(GCacheOptimizationType what, Drawer* drawer, SiftLayer layer,
                                  GRenderNodeStorageSymbolMap* symbols, GInstanceTrfData* collector) {
  int const numWords = size();
  if ((what & CacheOptimization_EmptyGroups) && !DebugModes::DontUseRemoveEmptyGroups.isOn()) removeEmptyGroups();
  bool const shares = (what & CacheOptimization_Instances) && symbols && !DebugModes::DontUseShareInstances.isOn();
  if (shares) shareInstances(collector ? *collector : StorageSiftLayerAndFlags(layer, {}, {}, {}), layer, *symbols);
  if (size() < numWords) trim();
  if (shares && collector) InstanceReport(drawer, collector).add(*this, nullptr);
}

void GRenderNodeStorage::removeEmptyGroups() {
  if (!hasBrackets(*this)) return;
  Compaction nodes(*this, m_words);
  Arr<int> open;  // where brackets begin that hold nothing so far but each other
  auto const dropLast = [&] {
    nodes.at(open.back())->_destroy_();
    nodes.setEnd(open.back());
    open.removeLast();
  };
  while (GRenderNode* node = nodes.next()) {
    bool const isEnd = node->isGroupEnd() || node->getType() == RNT_ElementEnd;
    if (isEnd && !open.empty()) {
      node->_destroy_();
      dropLast();
      continue;
    }
    if (isBegin(*node) && !drawsItself(*node)) open.append(nodes.getEnd());
    else open.clear();
    nodes.keep(node);
  }
  while (!open.empty()) dropLast();
}

void GRenderNodeStorage::shareInstances(StorageSiftLayerAndFlags const& recordedFor, SiftLayer layer,
                                        GRenderNodeStorageSymbolMap& symbols) {
  DrawingAlgorithm const algorithm = recordedFor.getDrawingAlgorithm();
  GraphicsAPIType const api = recordedFor.getApiType();
  GLayerAlgoType const layerAlgo = recordedFor.getLayerAlgoType();
  Compaction nodes(*this, m_words);
  Arr<int> open;  // where the instances begin whose end is to come
  auto const instanceAt = [&](int place) -> GInstanceRenderNode& {
    return static_cast<GInstanceRenderNode&>(*nodes.at(place));
  };

  while (GRenderNode* node = nodes.next()) {
    if (node->getType() == RNT_Instance) {
      static_cast<GInstanceRenderNode*>(node)->setIsNested(!open.empty());
      if (!open.empty()) instanceAt(open.back()).setHasNested(true);
      open.append(nodes.getEnd());
    } else if (node->getType() == RNT_InstanceEnd && !open.empty()) {
      GInstanceRenderNode& instance = instanceAt(open.back());
      int const begin = open.back() + instance.getSize(), numWords = nodes.getEnd() - begin;
      open.removeLast();
      if (!instance.getSymbolStorage()) {  // else it was shared before
        GRenderNodeStorage inside;
        std::memcpy(inside.m_words.extend(numWords), nodes.at(begin), numWords * sizeof(int));
        nodes.setEnd(begin);
        RefPtr<GRenderNodeStorageSymbol> const symbol =
            symbols.findSymbolAndInsertStorage(instance.getSymbolId(), layer, algorithm, api, layerAlgo, inside);
        instance.setSymbolStorage(symbol.get(), layer, algorithm, api, layerAlgo, &symbols);
      }
    }
    nodes.keep(node);
  }
}
