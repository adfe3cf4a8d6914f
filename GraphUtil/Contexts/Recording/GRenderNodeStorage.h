#pragma once
#include "GraphUtil/RenderNodes/RenderNodes.h"

class Drawer;
class GInstanceTrfData;
class GRenderNodeStorageSymbolMap;
class StorageSiftLayerAndFlags;

enum GCacheOptimizationType : int { CacheOptimization_EmptyGroups = 1, CacheOptimization_Instances = 2 };  // bits

// A recording: drawing commands, one after the other in an array of 32-bit words. Each holds its own references and
// objects, so storages copy command by command. Also used as the stack of brackets that are open in an output.
class GRenderNodeStorage {
public:
  CLASS_ALLOCATION;
  GRenderNodeStorage() = default;
  GRenderNodeStorage(GRenderNodeStorage const& other) { concat(other); }
  GRenderNodeStorage& operator=(GRenderNodeStorage const& other) {
    assign(other);
    return *this;
  }
  virtual ~GRenderNodeStorage() { destroy(); }

  int size() const { return m_words.size(); }  // in words
  int getSize() const { return size(); }
  int* getData() { return m_words.data(); }  // null when nothing was ever recorded
  int const* getData() const { return m_words.data(); }

  // Adds a copy and answers it. Pointers into the storage are good until it changes, so the node may not be one of its
  // own.
  GRenderNode* append(GRenderNode const& node);
  // The same for a command whose class is known, only faster
  template<class Node> void appendExactly(Node const& node) {
    add(sizeof(Node) / sizeof(int), [&](GRenderNode* place) { new (place) Node(node); });
  }
  void reserve(int numWords) { m_words.reserve(numWords); }
  void trim();                    // gives back the room for more, unless it is small
  void destroy() { shorten(0); }  // ends all commands
  void shorten(int numWords);     // ends those behind
  void swap(GRenderNodeStorage& other) { m_words.swap(other.m_words); }
  bool compare(GRenderNodeStorage const& other) const;  // equal commands in the same order
  void dump(ADumpContext& out) const;

  // Replays it. Commands are counted in the output, and drawn when they belong to one of the layers that it draws.
  // Results don't end the replay.
  void draw(GRenderOutput* output) const;

  // Makes a finished recording smaller: brackets around nothing go, and instances of a symbol that were recorded alike
  // share one recording, found through symbols. Null: each keeps its own. With a collector, which may be null, it is
  // told where each instance stands; the drawer's view must be the one that was recorded for.
  void optimize(GCacheOptimizationType what, Drawer* drawer, SiftLayer layer, GRenderNodeStorageSymbolMap* symbols,
                GInstanceTrfData* collector);

  // Counts what a number of recordings hold, for developers. One count a process, one thread at a time.
  static void initStats(SiftLayer layer);
  static void addStats(GRenderNodeStorage const* storage);
  static void dumpStats(ADumpContext& out);

  // The bracket that was opened last. Null, with a report, when it isn't of that kind: the stream has an end without
  // its begin.
  template<class Node> Node const* findOpen(GRenderNodeType type) const {
    return static_cast<Node const*>(findOpenNode(type));
  }
  void closeOpen(GRenderNodeType type);  // ends it and takes it away; nothing when it isn't of that kind

  // The same by class, for each kind that opens a bracket: pushGGroupRenderNode(node), getGGroupRenderNode(),
  // popGGroupRenderNode(), ... Instances are pushed without what belongs to the current draw.
#define STACK_Begin(Name, Class)                                                             \
  void push##Class(Class const& node) { push(node); }                                        \
  Class const& get##Class() const { return static_cast<Class const&>(getOpen(RNT_##Name)); } \
  void pop##Class() { closeOpen(RNT_##Name); }
#define STACK_Attribute(Name, Class)
#define STACK_Geometry(Name, Class)
#define STACK_End(Name, Class)
#define STACK_Matrix(Name, Class)
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) STACK_##role(Name, Class)
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE
#undef STACK_Begin
#undef STACK_Attribute
#undef STACK_Geometry
#undef STACK_End
#undef STACK_Matrix

private:
  void assign(GRenderNodeStorage const& other);
  void concat(GRenderNodeStorage const& other);
  void removeEmptyGroups();
  void shareInstances(StorageSiftLayerAndFlags const& recordedFor, SiftLayer layer,
                      GRenderNodeStorageSymbolMap& symbols);
  template<class Copy> GRenderNode* add(int numWords, Copy const& copy) {
    GRenderNode* const place = reinterpret_cast<GRenderNode*>(m_words.extend(numWords));
    try {
      copy(place);
    } catch (...) {
      m_words.removeLast(numWords);
      throw;
    }
    return place;
  }
  void push(GRenderNode const& node) { append(node); }
  void push(GInstanceRenderNode const& node);
  GRenderNode const* findOpenNode(GRenderNodeType type) const;
  GRenderNode const& getOpen(GRenderNodeType type) const;  // never null: an empty command stands in for a missing one
  Arr<int> m_words;
};

namespace gfx {

[[gnu::cold]] void reportDamagedStorage();

// Walks over a storage, which may not change meanwhile.
template<class Storage, class Node> class RenderNodeIterator {
public:
  CLASS_ALLOCATION;
  explicit RenderNodeIterator(Storage& storage, int cmdIdx = 0) { init(storage, cmdIdx); }
  void init(Storage& storage, int cmdIdx) {
    m_storage = &storage;
    m_cmdIdx = cmdIdx;
  }
  int getCmdIdx() const { return m_cmdIdx; }  // word at which the next command begins
  void setCmdIdx(int cmdIdx) { m_cmdIdx = cmdIdx; }

  // Null at the end, and where there is no whole command: that is reported, and the index stays.
  Node* next() {
    int const size = m_storage->size();
    if (m_cmdIdx >= size) return nullptr;
    auto* const word = m_storage->getData() + m_cmdIdx;
    if (m_cmdIdx >= 0 && isRenderNodeHeader(std::uint32_t(*word))) {
      Node* const node = reinterpret_cast<Node*>(word);
      if (node->getSize() <= size - m_cmdIdx) {
        m_cmdIdx += node->getSize();
        return node;
      }
    }
    reportDamagedStorage();
    return nullptr;
  }
protected:
  Storage* getStorage() const { return m_storage; }
private:
  Storage* m_storage;
  int m_cmdIdx;
};

}

using GRenderNodeIterator = gfx::RenderNodeIterator<GRenderNodeStorage, GRenderNode>;
using ConstGRenderNodeIterator = gfx::RenderNodeIterator<GRenderNodeStorage const, GRenderNode const>;
