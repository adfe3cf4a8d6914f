/*
 * Adds up the commands of recordings in one static object and prints the sums. initStats() clears
 * it, addStats() is called for each recording, and dumpStats() prints what has come together
 * since.
 */
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageStats.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "platform/diagnostics/DumpContext.h"

void GRenderNodeStorageStats::addStorage(GRenderNodeStorage const&) { ++m_numStorages; }
void GRenderNodeStorageStats::addNode(GRenderNode const& node, bool inInstance) {
  ++m_numNodes;
  m_numWords += node.getSize();
  ++(inInstance ? m_numOfKindInInstances : m_numOfKind)[node.getType()];
  if (node.getType() != RNT_Instance) return;
  GRenderNodeStorage const* const symbol = static_cast<GInstanceRenderNode const&>(node).getSymbolStorage();
  // The commands of an instance that isn't shared yet follow it in the same recording, so the walk
  // that found the instance counts them itself.
  if (!symbol) return;
  // Three instances of a symbol with five plain commands add 18 nodes: 3 and 3 * 5. Instances
  // inside go down further.
  ConstGRenderNodeIterator nodes(*symbol);
  while (GRenderNode const* inner = nodes.next()) addNode(*inner, true);
}

void GRenderNodeStorageStats::dump(ADumpContext& out) const {
  auto const dumpKinds = [&](int const(&counts)[gfx::numRenderNodeTypes]) {
    for (int i = 0; i < gfx::numRenderNodeTypes; ++i) {
      if (counts[i] != 0) out.printf("  %s:%4d\n", gfx::renderNodeKinds[i].name, counts[i]);
    }
  };
  out.printf("@@@@@@@@@@@@@@ %08X @@@@@@@@@@@@@@\n number of storages: %d\n", unsigned(m_siftLayer), m_numStorages);
  out.printf(" number of nodes: %d\n", m_numNodes);
  // 2560 words give 10.000 K. Shared words count again for each instance, so this can be more than
  // is really held.
  out.printf(" memory: %.3lf K\n", m_numWords * 4.0 / 1024);
  out.printf(" total:\n");
  dumpKinds(m_numOfKind);
  out.printf("instances :\n");
  dumpKinds(m_numOfKindInInstances);
  out.printf("\n");
}

static constinit GRenderNodeStorageStats s_stats;
void GRenderNodeStorage::initStats(SiftLayer layer) { s_stats.init(layer); }
void GRenderNodeStorage::addStats(GRenderNodeStorage const* storage) {
  s_stats.addStorage(*storage);
  ConstGRenderNodeIterator nodes(*storage);
  while (GRenderNode const* node = nodes.next()) s_stats.addNode(*node, false);
}
void GRenderNodeStorage::dumpStats(ADumpContext& out) { s_stats.dump(out); }
