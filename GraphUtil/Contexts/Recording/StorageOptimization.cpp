#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/RenderNodes/GInstanceTrfData.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include <cstring>

// Finished recordings are made smaller in place: commands may be moved bytewise, so nothing is copied, and what stays is only moved together.

namespace {

// Walks over a recording and keeps some of its commands. The others are the caller's: to end, or to take out.
class Compaction {
public:
  Compaction(GRenderNodeStorage& storage, Arr<int>& words) : m_words(words), m_nodes(storage) {}
  Compaction(Compaction const&) = delete;
  ~Compaction() { m_words.remove(m_end, m_nodes.getCmdIdx() - m_end); }          // closes the gap, also when the walk was broken off

  GRenderNode* next() { return m_nodes.next(); }
  int getCmdIdx() const { return m_nodes.getCmdIdx(); }
  GRenderNode* keep(GRenderNode const* node) {
    int const place = m_end, numWords = node->getSize();
    std::memmove(at(place), node, numWords * sizeof(int));
    m_end += numWords;
    return at(place);
  }
  GRenderNode* at(int place) { return reinterpret_cast<GRenderNode*>(&m_words[place]); }
  int getEnd() const { return m_end; }                         // of what was kept so far
  void setEnd(int end) { m_end = end; }
private:
  Arr<int>& m_words;
  GRenderNodeIterator m_nodes;
  int m_end = 0;
};

// Puts the view into the coordinates of an instance while it lives. Without a view: nothing.
class InstanceCoordinates {
public:
  InstanceCoordinates(GView* view, GInstanceRenderNode const& node) : m_view(view) {
    if (!view) return;
    Trf const& trf = node.getInstance().getTrf();
    double scale = 1;
    if (!trf.isConformal(&m_mirror, &scale)) dbgWarn(8, "GraphUtil/GRenderNodeStorage", "Bad transform in GRenderNodeStorage::processInstance()");
    view->pushLocalTrf(trf, scale, m_mirror, ScaleControl_Model);
  }
  InstanceCoordinates(InstanceCoordinates&& other) noexcept : m_view(std::exchange(other.m_view, nullptr)), m_mirror(other.m_mirror) {}
  ~InstanceCoordinates() { if (m_view) m_view->popLocalTrf(m_mirror); }
private:
  GView* m_view;
  bool m_mirror = false;
};

// A bracket that draws something itself isn't empty when there is nothing inside: the frame of a viewport, an instance that was shared before.
bool drawsItself(GRenderNode const& node) {
  return node.getType() == RNT_ViewportBox || (node.getType() == RNT_Instance && static_cast<GInstanceRenderNode const&>(node).getSymbolStorage());
}

// How many instances stand in the same bracket from cmdIdx on, without those inside them
int countInstances(GRenderNodeStorage const& storage, int cmdIdx) {
  int count = 0, depth = 0;
  ConstGRenderNodeIterator nodes(storage, cmdIdx);
  while (GRenderNode const* node = nodes.next()) {
    if (node->getType() == RNT_Instance) count += depth++ == 0;
    if (node->getType() == RNT_InstanceEnd && depth-- == 0) break;
  }
  return count;
}

}

void GRenderNodeStorage::optimize(GCacheOptimizationType what, Drawer* drawer, SiftLayer layer, GRenderNodeStorageSymbolMap* symbols, GInstanceTrfData* collector) {
  if ((what & CacheOptimization_EmptyGroups) && !DebugModes::DontUseRemoveEmptyGroups.isOn()) removeEmptyGroups();
  if ((what & CacheOptimization_Instances) && symbols && !DebugModes::DontUseShareInstances.isOn()) shareInstances(drawer, layer, *symbols, collector);
}

void GRenderNodeStorage::removeEmptyGroups() {
  Compaction nodes(*this, m_words);
  Arr<int> open;                                               // where brackets begin that hold nothing so far but each other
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
    bool const isBegin = node->isGroup() || node->getType() == RNT_Element;
    if (isBegin && !drawsItself(*node)) open.append(nodes.getEnd());
    else open.clear();
    nodes.keep(node);
  }
  while (!open.empty()) dropLast();
}

void GRenderNodeStorage::shareInstances(Drawer* drawer, SiftLayer layer, GRenderNodeStorageSymbolMap& symbols, GInstanceTrfData* collector) {
  struct OpenInstance {
    int place;                                                 // of its command
    InstanceCoordinates coordinates;
    RefPtr<GRenderNodeStorageSymbol> nested;                   // lists the instances directly inside, for the collector; or null
    bool emulateRotations = false;
  };
  Arr<OpenInstance> open;
  GView* const view = collector ? drawer->getGView() : nullptr;
  StorageSiftLayerAndFlags const recordedFor = collector ? *collector : StorageSiftLayerAndFlags(layer, {}, {}, {});
  DrawingAlgorithm const algorithm = recordedFor.getDrawingAlgorithm();
  GraphicsAPIType const api = recordedFor.getApiType();
  GLayerAlgoType const layerAlgo = recordedFor.getLayerAlgoType();

  Compaction nodes(*this, m_words);

  auto const begin = [&](int place) {
    GInstanceRenderNode const& node = static_cast<GInstanceRenderNode&>(*nodes.at(place));
    node.setIsNested(!open.empty());
    OpenInstance instance{place, InstanceCoordinates(view, node), nullptr};
    int const numNested = collector ? countInstances(*this, nodes.getCmdIdx()) : 0;
    if (numNested > 0) {
      instance.nested = new GRenderNodeStorageSymbol;
      static_cast<GRenderNodeStorage&>(*instance.nested).m_words.reserve(numNested * node.getSize());   // the collector knows its commands by address
    }
    if (!open.empty()) static_cast<GInstanceRenderNode&>(*nodes.at(open.back().place)).setHasNested(true);
    open.append(std::move(instance));
  };

  auto const end = [&] {
    OpenInstance const instance = std::move(open.back());
    open.removeLast();
    GInstanceRenderNode& node = static_cast<GInstanceRenderNode&>(*nodes.at(instance.place));
    if (!node.getSymbolStorage()) {                            // else it was shared before
      int const inside = instance.place + node.getSize(), numWords = nodes.getEnd() - inside;
      GRenderNodeStorage body;
      std::memcpy(body.m_words.extend(numWords), nodes.at(inside), numWords * sizeof(int));
      nodes.setEnd(inside);
      RefPtr<GRenderNodeStorageSymbol> const symbol = symbols.findSymbolAndInsertStorage({node.getSymbolId(), layer, algorithm, api, layerAlgo}, body);
      node.setSymbolStorage(symbol.get(), layer, algorithm, api, layerAlgo, &symbols);
    }
    if (!collector) return;
    GRenderNode* const known = open.empty() ? &node : open.back().nested->append(node);
    GInstanceRenderNode const& reported = static_cast<GInstanceRenderNode&>(*known);
    collector->addInstanceTrf(node.getSymbolStorage(), &reported, view->getLocalToGlobalTrf(), drawer->getCrGRep(), instance.emulateRotations);
    if (instance.nested) reported.setInstanceStorage(instance.nested.get());
    if (!open.empty()) open.back().emulateRotations |= instance.emulateRotations;
  };

  while (GRenderNode* node = nodes.next()) {
    GRenderNodeType const type = node->getType();
    if (type == RNT_InstanceEnd && !open.empty()) end();
    int const place = nodes.getEnd();
    nodes.keep(node);
    if (type == RNT_Instance) begin(place);
    bool const isSilhouette = type == RNT_PolymeshSilhouettes || type == RNT_FaceSilhouettes;
    if (isSilhouette && collector && !open.empty() && DebugModes::EmulateSilhouettesInstancingRotations.isOn()) open.back().emulateRotations = true;
  }
}
