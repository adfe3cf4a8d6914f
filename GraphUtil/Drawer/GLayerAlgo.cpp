/*
 * Runs a layer's drawing up to the point where the derived class takes over, and hands the making
 * of stages and traversals to the factories it holds. Drawing goes through a local copy of the
 * caller's drawer, and one of two virtual methods gets it. Both factories have to be set before a
 * stage or traversal is asked for, as nothing here makes a default one.
 */
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Stages/GStage.h"
#include "GraphUtil/Stages/GStageIterator.h"
#include "GraphUtil/Traversal/GTraversal.h"
#include "platform/diagnostics/Diagnostics.h"

GLayerAlgo::GLayerAlgo(GViewportAlgo* viewport, SiftLayer layer) : m_viewportAlgo(viewport), m_siftLayer(layer) {}
GLayerAlgo::~GLayerAlgo() = default;

DBView* GLayerAlgo::getDBView() const { return m_viewportAlgo ? m_viewportAlgo->getDBView() : nullptr; }
Owner<GStageIterator> GLayerAlgo::createStageIterator(GStage* stage) {
  return Owner<GStageIterator>(new GStageIterator(stage));
}

GRenderResults GLayerAlgo::drawLayer(Drawer* parent, int n, SiftLayer layer) {
  Drawer drawer(*parent);
  bool const isVhlr = m_viewportAlgo && m_viewportAlgo->getVhlr();
  // The derived class is asked even when hidden lines rule the other path out, so its answer must
  // not assume that drawLayer2 follows.
  if (!supportZEG(&drawer) || isVhlr) return drawLayerImpl(&drawer, n, layer);
  // Set on the copy, which drawLayer2 receives, and not on the caller's drawer.
  drawer.setUseZEG(true);
  return drawLayer2(&drawer, n, layer);
}

Owner<GStage> GLayerAlgo::createStage(Drawer* drawer, SiftLayer layer) {
  if (m_stageFactory) return m_stageFactory->createStage(this, drawer, layer);
  dbgWarn(8, "GraphUtil/GLayerAlgo", "Invalid stage factory.");
  return nullptr;
}
RefPtr<GTraversal> GLayerAlgo::createTraversal(Drawer* drawer, SiftLayer layer) {
  if (m_traversalFactory) return m_traversalFactory->createTraversal(drawer, layer);
  dbgWarn(8, "GraphUtil/GLayerAlgo", "Invalid traversal factory.");
  return {};
}

bool GLayerAlgo::getGRepsByObjectType(Arr<GRepHolder> const& in, ObjectType type, Arr<GRepHolder>* out) {
  Arr<GRepHolder> found;  // in may be *out
  // Counting down gives the last match first: of three records it visits 2, 1, 0. An empty list
  // skips the loop and leaves *out empty. Holders without a GRep are passed over.
  for (int i = in.size(); i-- > 0;)
    if (in[i].getGRep() && in[i].getGRep()->getObjectType() == type) found.append(in[i]);
  *out = std::move(found);
  // Asks out, not in, since in may just have been replaced by the result.
  return !out->empty();
}
