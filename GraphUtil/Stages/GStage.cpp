/*
 * Runs the draw of one layer over its records and keeps the drawer tied to the stage meanwhile. A
 * run begins by numbering the records and putting a new iterator on a stack; its end lets the
 * traverse finish, then takes that iterator off again, so a nested run leaves the outer one's
 * iterator in place. Between the two, the draw agent brings records back to the stage, which
 * filters them by debug mode and brackets them with the layer algorithm's begin and end and with
 * fading of colours. Iterators and agents are stacks whose last entry acts, and begins and ends
 * have to pair up.
 */
#include "GraphUtil/Stages/GStage.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/Overriders/GOverriderFading.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/threads/Threads.h"

GStage::GStage(GLayerAlgo* layerAlgo, SiftLayer layer)
  : m_layerAlgo(layerAlgo), m_siftLayer(layer), m_grepsTraverse(this) {
  // These two stay at the bottom of their stacks, since restore never removes the last one. The
  // getters can therefore call back() without a check.
  m_drawAgents.append(Owner<GAgent>(new GDrawAgent(this)));
  m_skipAgents.append(Owner<GAgent>(new GSkipAgent(this)));
}
// Defined here because the header only forward-declares GOverriderFading, and destroying its owner
// needs the full type.
GStage::~GStage() = default;

// --- A run

GRenderResults GStage::drawGRepsBegin(Drawer* drawer, Arr<GRepHolder>& records, int count) {
  if (!drawer->getCrPen()) drawer->clearCachedCanvasPens();  // else elements inherit one of them
  m_endResult = GRR_GoOn;
  if (!m_doNotUpdateIds) {
    bool const isLinked = drawer->getHasDescendedIntoOtherDocument();
    // A linked document is drawn within an outer run, so its records are numbered without a reset,
    // together with the id of the element being drawn.
    if (!isLinked) m_grepHolderIdManager.reset();
    m_grepHolderIdManager.number(records, isLinked ? drawer->getCurrentElementId() : ElementId());
  }
  Owner<GStageIterator> iterator = m_layerAlgo->createStageIterator(this);
  // With the room made here, the append after traverseBegin has nothing left to allocate.
  m_stageIterators.reserve(m_stageIterators.size() + 1);
  m_grepsTraverse.traverseBegin(drawer, records);  // memory may end before, not after it: only drawGRepsEnd undoes it
  m_stageIterators.append(std::move(iterator));
  m_numRuns.increment();
  bind(drawer);
  getStageIterator()->beginRun(drawer, count);
  return GRR_GoOn;
}

void GStage::drawGRepsEnd(Drawer* drawer, Arr<GRepHolder>& records) {
  // On a surplus end there is no iterator: the warning returns before removeLast meets an empty
  // array and before the run count drops below zero.
  auto const leave = [&] {
    if (getStageIterator()) getStageIterator()->endRun(drawer);
    unbind(drawer);
    if (m_stageIterators.empty())
      return dbgWarn(8, "GraphUtil/GStage",
                     "drawGRepsEnd is called more times than drawGRepsBegin. Check your stage code.");
    m_stageIterators.removeLast();
    m_numRuns.decrement();
  };
  // Leaving comes after traverseEnd, which still uses the iterator, and it happens on an exception
  // too.
  try {
    m_endResult = m_grepsTraverse.traverseEnd(drawer, records, getStageIterator());
  } catch (...) {
    leave();
    throw;
  }
  leave();
}

// Counts nested begins. With a run inside a run the count goes 0, 1, 2, 1, 0: the drawer gets the
// stage at the first step and loses it at the last.
void GStage::bind(Drawer* drawer) {
  if (m_bindCount.get() == 0) drawer->setStage(this);
  m_bindCount.increment();
}
void GStage::unbind(Drawer* drawer) {
  if (m_bindCount.get() <= 1) drawer->setStage(nullptr);
  if (m_bindCount.get() > 0) m_bindCount.decrement();  // else there was no begin
}

// --- One record

GRenderResults GDrawAgent::drawGRep(Drawer* drawer, GRepHolder const& record) {
  getStage()->drawGRep(drawer, record);
  return GRR_GoOn;
}

// A consolidated record is drawn here only if its list of consolidated elements is empty. For
// others, two debug modes must agree before anything is skipped: with DontDrawUnconsolidatedGReps
// and DontDrawInstancedGReps on, an instanced element is left out and an uninstanced one still
// drawn. A record without an element counts as uninstanced.
void GStage::drawGRep(Drawer* drawer, GRepHolder const& record) {
  using namespace DebugModes;
  if (record.getConsolidated()) {
    if (!record.getConsolidatedGReps().empty() || DontDrawConsolidatedGReps.isOn()) return;
  } else if (DontDrawUnconsolidatedGReps.isOn()) {
    bool const isInstanced = record.getGRep() && record.getGRep()->isInstanced();
    if ((isInstanced ? DontDrawInstancedGReps : DontDrawUninstancedGReps).isOn()) return;
  }
  drawGRepImpl(drawer, record, nullptr);
}

bool GStage::prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record) {
  return m_layerAlgo->prepareDrawerForGRep(drawer, record);
}

void GStage::drawGRepBegin(Drawer* drawer, GRepHolder const& record) {
  // Outside a run a single record binds the stage for itself.
  if (!isRunning()) bind(drawer);
  try {
    m_layerAlgo->drawGRepBegin(drawer, record);
    pushGRepOverriders(drawer, record);
  } catch (...) {
    if (!isRunning()) unbind(drawer);  // the end won't come
    throw;
  }
}
void GStage::drawGRepEnd(Drawer* drawer, GRepHolder const& record) {
  if (!isRunning()) unbind(drawer);
  // The overriders were pushed after the layer algorithm's begin, so they go before its end.
  popGRepOverriders(drawer, record);
  m_layerAlgo->drawGRepEnd(drawer, record);
}

// Workers only record: colours fade when the recording is replayed.
static bool mayFade(Drawer const& drawer, GRepHolder const& record) {
  // Push and pop both ask this, so they must get the same answer for a record. One without an
  // element may fade.
  return drawer.getDrawMode() & DrawMode_Draw && !(record.getGRep() && record.getGRep()->getAllLayers());
}
// In a linked document, what is drawn around it may fade it already.
static bool isFading(Drawer const& drawer) {
  for (GContext const* each = drawer.getContext(); each; each = each->getOwnerContext())
    if (dynamic_cast<GOverriderFading const*>(each)) return true;
  return false;
}
void GStage::pushGRepOverriders(Drawer* drawer, GRepHolder const& record) {
  if (!mayFade(*drawer, record) || !needFadingOverrider(drawer)) return;
  if (drawer->getHasDescendedIntoOtherDocument() && isFading(*drawer)) return;
  // Assigning the new one directly would construct it while the old one still exists.
  m_fadingOverrider = nullptr;  // overriders end in the reverse order of their begin
  m_fadingOverrider = new GOverriderFading(drawer);
}
void GStage::popGRepOverriders(Drawer* drawer, GRepHolder const& record) {
  if (!mayFade(*drawer, record) || !m_fadingOverrider) return;
  if (m_fadingOverrider->getDrawer() == drawer) m_fadingOverrider = nullptr;  // else that of the link around it
}
bool GStage::needFadingOverrider(Drawer* drawer) const {
  // Both the drawing algorithm and the canvas's type must allow fading; without a canvas the first
  // decides alone.
  return drawer->getViewDimLevel() >= 1 && fadesDimmed(drawer->getDrawingAlgorithm()) &&
         (!getCanvasAlgo() || fadesDimmed(getCanvasAlgo()->getCanvasAlgoType()));
}
bool GStage::needsStencilingOverrider(Drawer* drawer) const {
  return drawer->getUseHW() && drawer->askDrawProvider().needsStenciling(drawer->getDBView());
}

void GStage::optimize(Drawer* drawer, SiftLayer layer, GDrawGRepConsolidationDataBase*, GRenderNodeStorage* storage) {
  GRep const* const rep = drawer->getCrGRep().getGRep();
  // Instances are looked for only in an element with a transform, and not under API_Vhlr.
  // Otherwise, as with no element at all, just empty groups are removed.
  if (drawer->getAPIType() != API_Vhlr && rep && rep->hasTrf()) {
    auto const all = GCacheOptimizationType(CacheOptimization_EmptyGroups | CacheOptimization_Instances);
    storage->optimize(all, drawer, layer, m_layerAlgo->getOptimizationData(drawer), nullptr);
  } else {
    storage->optimize(CacheOptimization_EmptyGroups, drawer, layer, nullptr, nullptr);
  }
}

GCanvasAlgo* GStage::getCanvasAlgo() const {
  GViewportAlgo* const viewport = m_layerAlgo->getViewportAlgo();
  return viewport ? viewport->getCanvasAlgo() : nullptr;
}

// --- Agents

static void install(OwnerArr<GAgent>& agents, Owner<GAgent> agent) {
  // Released before the test: if the agent is already the acting one, the stack owns it, and the
  // parameter's destructor would delete it a second time during the throw.
  GAgent* const added = agent.release();
  if (added == agents.back().get()) throw DualOwnership();
  agents.append(Owner<GAgent>(added));
}
static void restore(OwnerArr<GAgent>& agents, char const* warning) {
  // After one set there are two agents: the first restore leaves one, a second restore only warns.
  if (agents.size() > 1) agents.removeLast();
  else dbgWarn(8, "GraphUtil/GStage", "%s", warning);
}
void GStage::setDrawAgent(Owner<GAgent> agent) { install(m_drawAgents, std::move(agent)); }
void GStage::setSkipAgent(Owner<GAgent> agent) { install(m_skipAgents, std::move(agent)); }
void GStage::restoreOldDrawAgent() {
  restore(m_drawAgents, "GStage::restoreOldDrawAgent -> Trying to restore to null draw agent");
}
void GStage::restoreOldSkipAgent() {
  restore(m_skipAgents, "GStage::restoreOldSkipAgent -> Trying to restore to null skip agent");
}

// --- The picture while it is drawn

GRenderResults GStage::displayIncrementIfReady(Drawer* drawer) {
  if (!m_drawIncremental) return GRR_GoOn;
  GIncrementalDrawTask* const task = GIncrementalDrawTask::getGIncrementalDrawTask();
  if (!task) return GRR_GoOn;
  if (task->getDrawInterrupted()) return GRR_Stopped;
  int const progress = ++task->getDrawingProgress();
  bool mayInterrupt = true;
  if (task->isReadyToDisplayIncrement(&mayInterrupt)) {
    // Silhouettes that were put off must be drawn while the scene is still open, or the increment
    // would lack them.
    GRepsTraverse::drawSilhouettes(drawer, nullptr);
    GContext* const context = drawer->getBottomContext();
    // Remembered so that the context gets back the state it had. The scene closes before the frame
    // and opens after it.
    bool const isInScene = context->inScene(), isInFrame = context->inFrame();
    if (isInScene) context->endScene();
    if (isInFrame) context->endFrame();
    if (GCanvasAlgo* canvas = getCanvasAlgo(); canvas && canvas->getOverlayManager())
      canvas->getOverlayManager()->incrementalDisplay(context);
    if (mayInterrupt && task->getInterruptibleDrawing() && MainThreadInfo::isInDrawingThread() &&
        !MultiThreadedScope::isActive() && !m_layerAlgo->getIncrementBlocker()) {
      ManageProgressiveDisplay::drawingInterruptionMade(progress);
      task->prepareIncrementDisplay();
      task->switchToMainThreadAndBack();
    }
    if (isInFrame) context->beginFrame();
    if (isInScene) context->beginScene();
  }
  // Asked again, because the interruption may have come during the switch to the main thread.
  return task->getDrawInterrupted() ? GRR_Stopped : GRR_GoOn;
}
