/*
 * Takes the records of a stage through its skip agent and its draw agent, between traverseBegin
 * and traverseEnd. A long run starts on one thread; when enough of its elements still have to be
 * recorded, the rest is collected in the drawer. traverseEnd then has workers record these in
 * blocks while the drawing thread draws them in order, and afterwards draws instances and
 * silhouettes. m_run holds the state of the present run and m_outerRuns that of the runs around
 * it, so begin and end have to come in pairs.
 */
#include "GraphUtil/Stages/GRepsTraverse.h"
#include "GNodes/Faces/GFaceSilhouetteInfo.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Stages/GStage.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/Journal.h"
#include "platform/services/Options.h"
#include "platform/threads/MessageLoop.h"
#include "platform/threads/Tasks.h"
#include "platform/threads/Threads.h"
#include <condition_variable>
#include <exception>
#include <mutex>
#include <vector>

namespace {

// A run of 300 records stays on one thread, one of 301 may be shared, unless the debug mode allows
// any size.
constexpr int mostSerialRecords = 300;
constexpr int blockSize = 20;  // after so many records the picture may be shown
constexpr int mostTasks = 8;
constexpr std::uint32_t longestWait = 20'000;  // milliseconds for one block

// Sets a draw mode for a scope and puts the former one back, also on an early return or an
// exception.
class DrawModeScope {
public:
  DrawModeScope(Drawer& drawer, GDrawMode mode) : m_drawer(drawer), m_former(drawer.getDrawMode()) {
    drawer.setDrawMode(mode);
  }
  DrawModeScope(DrawModeScope const&) = delete;
  ~DrawModeScope() { m_drawer.setDrawMode(m_former); }
private:
  Drawer& m_drawer;
  GDrawMode const m_former;
};

// Without an iterator nothing aborts or stops a run.
bool isAborted(GStageIterator* iterator) { return iterator && iterator->isAborted(); }
bool isStopped(GStageIterator* iterator, Drawer& drawer, int index) {
  return iterator && iterator->stopAtGRep(&drawer, index);
}

// Is the record to be drawn?
inline bool beginRecord(GStage& stage, Drawer& drawer, GRepHolder const& record) {
  // Marks of an earlier run have to go before the skip agent leaves new ones. The traversed mark
  // tells drawReadyBlock that this step was done.
  record.clearTraversalFlags();
  record.setTraversed(true);
  return stage.getSkipAgent()->drawGRep(&drawer, record) == GRR_GoOn;
}

// Stops only when the iterator says so. What the draw agent answers is dropped, so one record
// can't end the run.
GRenderResults drawRecord(GStage& stage, Drawer& drawer, GRepHolder const& record, int index,
                          GStageIterator* iterator) {
  if (isStopped(iterator, drawer, index)) return GRR_Stopped;
  stage.getDrawAgent()->drawGRep(&drawer, record);
  return GRR_GoOn;
}

// Draws collected records with several threads. Workers take block after block and record its elements. The drawing
// thread draws the blocks in their order, each as soon as it is ready. What no worker has begun by then it does itself,
// so it never waits for one that is late.
class TaskTraverseMonitor : public Mux::ChannelSwitchingTask {
public:
  TaskTraverseMonitor(Drawer& drawer, GStage& stage, GStageIterator* iterator, Arr<GRepHolder> const& records,
                      Arr<int> const& indices)
    : m_drawer(drawer), m_stage(stage), m_iterator(iterator), m_records(records), m_indices(indices),
      m_ready(std::size_t(m_numBlocks)) {}
  TaskTraverseMonitor(TaskTraverseMonitor const&) = delete;
  // Tasks hold references to this object, so they must have ended before its members go, also when
  // run returns early or throws.
  ~TaskTraverseMonitor() { endTasks(); }

  GRenderResults run() {
    startTasks();
    for (int block = 0; block < m_numBlocks; ++block) {
      // Blocks before the first shared one are drawn here at once. For the others, a successful
      // claim means that no worker has begun the block, so it is traversed and drawn here;
      // otherwise a worker has it and its result is awaited.
      bool const isReady = block >= m_firstSharedBlock && !claim(block) && waitFor(block);
      GRenderResults result = isReady ? drawReadyBlock(block) : drawBlock(block);
      if (m_numFinishedTasks == int(m_tasks.size())) endTasks();  // the picture may be shown again
      if (result == GRR_GoOn) result = m_stage.displayIncrementIfReady(&m_drawer);
      if (result != GRR_GoOn) return result;
    }
    return GRR_GoOn;
  }

private:
  // One worker's share of the job. It has a drawer of its own, set to traverse without drawing,
  // while the stage, the records and the block counter are shared with the other workers.
  class TaskTraverse : public Task {
  public:
    explicit TaskTraverse(TaskTraverseMonitor& monitor) : m_monitor(monitor), m_drawer(&monitor.m_drawer, true) {
      m_drawer.setDrawMode(DrawMode_Traverse);
    }
    void produceResults() override {
      Mux::ThreadSafeChannelAccess const access(&m_monitor);
      GRepsTraverse::setUseMultiThreading(true);  // layers may ask here, too
      int block;
      // The atomic increment gives a block to one worker only. A broken task is tested first, so
      // that it takes no further block. A cancelled block isn't marked ready, but one that failed
      // is, and the drawing thread makes up for its untraversed records.
      while (!m_isBroken && (block = ++m_monitor.m_blockLastStarted) < m_monitor.m_numBlocks && traverse(block))
        m_monitor.setReady(block);
      GRepsTraverse::setUseMultiThreading(false);
      ++m_monitor.m_numFinishedTasks;
    }
    CostAccumulator& getCostAccumulator() const override {
      static CostAccumulator account("bTaskTraverse");
      return account;
    }
  private:
    bool traverse(int block) {  // false: cancelled
      for (int i = m_monitor.begin(block); i < m_monitor.end(block); ++i) {
        // Asked before each record, so that endTasks waits for no more than the record in hand.
        if (isCancelled()) return false;
        GRepHolder const& record = m_monitor.m_records[i];
        try {
          if (beginRecord(m_monitor.m_stage, m_drawer, record))
            m_monitor.m_stage.getDrawAgent()->drawGRep(&m_drawer, record);
        } catch (...) {
          // Without its traversed mark the record is begun again by drawReadyBlock. The records
          // after it in the block have no mark yet, as they were cleared when they were collected.
          record.clearTraversalFlags();
          m_isBroken = true;
          dbgWarn(8, "GraphUtil/GRepsTraverse",
                  "Parallel traversing thread crashed. Continue traversing the block in serial mode.");
          return true;
        }
      }
      return true;
    }
    TaskTraverseMonitor& m_monitor;
    Drawer m_drawer;
    bool m_isBroken = false;  // an exception has left the drawer as it was in the middle of an element
  };

  int begin(int block) const { return block * blockSize; }
  // The last block may be short: of 45 records, block 2 holds 40 to 44.
  int end(int block) const { return std::min(begin(block) + blockSize, m_records.size()); }

  void startTasks() {
    // No more tasks than shared blocks: 45 records make three blocks, of which two are shared, so
    // two tasks at most. A single block needs none.
    int const numTasks = std::min({ManageThreadPool::getNumWorkers(), mostTasks, m_numBlocks - m_firstSharedBlock});
    if (numTasks <= 0) return;
    m_scope.emplace();
    for (int i = 0; i < numTasks; ++i) {
      TaskRunHandle task = ManageThreadPool::tryInhabitWorker(std::make_shared<TaskTraverse>(*this));
      // When the pool takes no more, the tasks begun so far have to do; the drawing thread claims
      // what they leave.
      if (!task) break;
      m_tasks.push_back(std::move(task));
    }
  }
  void endTasks() {
    // All are cancelled before the first wait, so that they wind down together.
    for (TaskRunHandle& task : m_tasks) task.cancel();
    m_tasks.clear();  // waits for each
    m_scope.reset();
  }

  // Moves the counter from block - 1 to block, which succeeds only when no worker has got that
  // far. With the counter at 4, claiming 5 sets it to 5 and the next worker takes 6. When the
  // workers share block 0 as well, the drawing thread claims nothing.
  bool claim(int block) {  // for the drawing thread
    int last = block - 1;
    return m_firstSharedBlock > 0 && m_blockLastStarted.compare_exchange_strong(last, block);
  }
  void setReady(int block) {
    // The flag changes under the lock, so the drawing thread can't miss the signal between its
    // test and its wait.
    std::lock_guard const guard(m_lock);
    m_ready[std::size_t(block)] = true;
    m_becameReady.notify_one();
  }
  // False: no worker has done it, nor will one.
  bool waitFor(int block) {
    std::unique_lock guard(m_lock);
    // The unsigned difference from this start stays right when the tick count wraps around.
    std::uint32_t const start = GetTickCount();
    while (!m_ready[std::size_t(block)]) {
      // A worker counts itself finished after its last setReady, which needs the lock held here.
      // When all have finished and the flag is still off, the block won't become ready.
      if (m_numFinishedTasks >= int(m_tasks.size())) return false;
      if (GetTickCount() - start >= longestWait) {
        dump(block);
        // endTasks waits for workers that may need this lock in setReady; keeping it would block
        // both sides.
        guard.unlock();
        dbgWarn(8, "GraphUtil/GRepsTraverse", "Timeout during parallel traversing.");
        endTasks();
        return false;
      }
      // A finishing worker gives no signal, so the count and the timeout are looked at again after
      // 100 milliseconds at the latest.
      m_becameReady.wait_for(guard, std::chrono::milliseconds(100));
    }
    return true;
  }

  GRenderResults drawBlock(int block) {
    for (int i = begin(block); i < end(block); ++i) {
      if (beginRecord(m_stage, m_drawer, m_records[i]) && drawRecord(i) != GRR_GoOn) return GRR_Stopped;
    }
    return GRR_GoOn;
  }
  // The worker has recorded the block, so drawing is enough. The skip agent isn't asked again: its
  // finding is read from the outside mark.
  GRenderResults drawReadyBlock(int block) {
    GDrawMode const fullMode = m_drawer.getDrawMode();
    DrawModeScope const mode(m_drawer, DebugModes::DontSkipRedundantTraverse.isOn() ? fullMode : DrawMode_Draw);
    for (int i = begin(block); i < end(block); ++i) {
      GRepHolder const& record = m_records[i];
      // Lasts for one record, so the next one is drawn in the block's mode again.
      std::optional<DrawModeScope> untraversed;
      if (!record.getTraversed()) {
        dbgWarn(8, "GraphUtil/GRepsTraverse", "Drawing an untraversed GRep");
        untraversed.emplace(m_drawer, fullMode);
        beginRecord(m_stage, m_drawer, record);
      }
      if (!record.getOutside() && drawRecord(i) != GRR_GoOn) return GRR_Stopped;
    }
    return GRR_GoOn;
  }
  GRenderResults drawRecord(int i) { return ::drawRecord(m_stage, m_drawer, m_records[i], m_indices[i], m_iterator); }

  // Reads m_ready, so the caller has to hold m_lock.
  void dump(int block) const {
    JournalData::fyiComment("---------- TaskTraverseMonitor dump ----------\n");
    JournalData::fyiComment("m_num: %d\n", m_records.size());
    JournalData::fyiComment("m_tasksNum: %d\n", int(m_tasks.size()));
    JournalData::fyiComment("m_blockNum: %d\n", m_numBlocks);
    JournalData::fyiComment("m_blockSize: %d\n", blockSize);
    JournalData::fyiComment("m_blockLastStarted: %d\n", m_blockLastStarted.load());
    JournalData::fyiComment("block: %d\n", block);
    AString blocks = AString::format("m_ready(%d): ", m_numBlocks);
    for (int i = 0; i < m_numBlocks; ++i)
      blocks += AString::format(" %d(N:%d %d %d)", int(m_ready[std::size_t(i)]), i, begin(i), end(i));
    JournalData::fyiComment("%s\n", blocks.toUtf8().c_str());
  }

  Drawer& m_drawer;
  GStage& m_stage;
  GStageIterator* const m_iterator;
  Arr<GRepHolder> const& m_records;
  Arr<int> const& m_indices;  // of the records in their layer
  // Rounded up: 45 records give (45 + 19) / 20 = 3 blocks. The members below, and the size of
  // m_ready, are worked out from this one, so their order of declaration matters.
  int const m_numBlocks = (m_records.size() + blockSize - 1) / blockSize;
  // those before are the drawing thread's
  int const m_firstSharedBlock = DebugModes::UseParallelTraverseForAnySize.isOn() ? 0 : 1;
  // One before the first shared block, because workers increment it before they use it.
  std::atomic<int> m_blockLastStarted{m_firstSharedBlock - 1};
  std::atomic<int> m_numFinishedTasks{0};

  std::mutex m_lock;  // guards m_ready
  std::condition_variable m_becameReady;
  std::vector<bool> m_ready;
  std::optional<MultiThreadedScope> m_scope;
  std::vector<TaskRunHandle> m_tasks;
};

// Workers that come to a linked document draw it on their own.
bool isParallel(Drawer const& drawer) {
  return GRepsTraverse::getUseMultiThreading() && !drawer.getRunInMultiThreading();
}

}

GRenderResults GRepsTraverse::traverseBegin(Drawer* drawer, Arr<GRepHolder> const& records) {
  bool const isLinked = drawer->getHasDescendedIntoOtherDocument();
  // A worker's drawer leaves m_run and the outer runs alone; they belong to the drawing thread.
  if (!drawer->getRunInMultiThreading()) {
    m_outerRuns.append(std::exchange(m_run, Run()));
    if (isLinked) m_run.outerUseMultiThreading = getUseMultiThreading();
    // A linked document inside a parallel run keeps the setting. Otherwise it is decided anew from
    // the drawer, its overriders and the number of records.
    if (!isLinked || !getUseMultiThreading())  // workers don't know the overriders of the draw
      setUseMultiThreading(drawer->getParallel() && drawer->getGStyleOverrider().isEmpty() &&
                           (DebugModes::UseParallelTraverseForAnySize.isOn() || records.size() > mostSerialRecords));
  }
  if (isParallel(*drawer)) {
    m_run.numRecords = records.size();
    m_run.isSharing = DebugModes::UseParallelTraverseForAnySize.isOn();
    // The base from which considerSharing counts new recordings.
    m_run.numRecordedBefore = m_stage->getNumRecorded();
    drawer->getClusterGReps().clear();
  }

  GGeomContext& context = *drawer->getContext()->getGeomContext();
  GInstanceTrfData* const instances = context.getInstanceTrfData();
  // Popped in traverseEnd under the same condition.
  if (instances && instances->isPerFrame()) instances->pushCollectInstanceTrfs(true);
  if (!isLinked) {
    GCanvasAlgoType const canvas = drawer->getCanvasAlgoType();
    context.setUseParallelCalculationForSilhouetts((canvas == CanvasAlgo_View || canvas == CanvasAlgo_Screen) &&
                                                   !drawer->getIsVHLR() && drawer->getSiftLayer() & SL_OpaquePasses &&
                                                   getOptions().parallelSilhouettesProcessing &&
                                                   drawer->getGView()->isPerspective());
  }
  // Silhouettes found during the run gather in the drawer's list until traverseEnd draws them.
  context.pushSilhouettesDrawInfo(&drawer->getClusterSilhouettesDrawInfo());
  return GRR_GoOn;
}

GRenderResults GRepsTraverse::traverse(Drawer* drawer, Arr<GRepHolder> const& records, GStageIterator* iterator) {
  constexpr int numAhead = 8;
  for (int i = 0; i < records.size(); ++i) {
    // Asks early for the bounding box that the skip agent will need eight records later.
    if (i + numAhead < records.size())
      if (GRep const* const next = records[i + numAhead].getGRep()) next->prefetchBBox();
    if (GRenderResults const result = traverseOne(drawer, records[i], i, iterator); result != GRR_GoOn) return result;
  }
  return GRR_GoOn;
}

GRenderResults GRepsTraverse::traverse(Drawer* drawer, GRepHolder const& record, int index, GStageIterator* iterator) {
  return traverseOne(drawer, record, index, iterator);
}

// Most of a million elements pass through here without being drawn.
[[gnu::always_inline]] inline GRenderResults GRepsTraverse::traverseOne(Drawer* drawer, GRepHolder const& record,
                                                                        int index, GStageIterator* iterator) {
  if (!record.getGRep()) return GRR_GoOn;
  // While sharing, records are only collected, and traverseEnd has them drawn. Room is reserved
  // once, for this record and those after it.
  if (m_run.isSharing && isParallel(*drawer)) {
    if (m_run.indices.empty()) drawer->getClusterGReps().reserve(m_run.numRecords - index);
    m_run.indices.append(index);  // first: should memory end here, each record still has its index
    drawer->getClusterGReps().append(record);
    drawer->getClusterGReps().back().clearTraversalFlags();  // of an earlier run
    return GRR_GoOn;
  }
  if (beginRecord(*m_stage, *drawer, record) && drawRecord(*m_stage, *drawer, record, index, iterator) != GRR_GoOn)
    return GRR_Stopped;
  // Index 19 ends the first block. A decision to share made here takes effect with the next
  // record.
  if ((index + 1) % blockSize != 0) return GRR_GoOn;
  if (isParallel(*drawer)) considerSharing(index + 1);
  return m_stage->displayIncrementIfReady(drawer);
}

// Workers are worth their while when one element in twenty has yet to be recorded.
void GRepsTraverse::considerSharing(int numSeen) {
  // 300 records are observed and a twentieth of them is 15, so 15 new recordings since the base
  // turn sharing on, even before the 300 are full. The base moves up after every 300. Once sharing
  // is on, traverseOne collects records and doesn't come here again.
  constexpr int numObserved = 15 * blockSize;
  int const numRecorded = m_stage->getNumRecorded();
  m_run.isSharing = numRecorded - m_run.numRecordedBefore >= numObserved / 20;
  if (numSeen % numObserved == 0) m_run.numRecordedBefore = numRecorded;
}

// Draws what was collected, puts the outer run's state back, then draws instances and silhouettes.
// A failure is held until the pops are done; if both attempts fail, the later exception is the one
// that goes on.
GRenderResults GRepsTraverse::traverseEnd(Drawer* drawer, Arr<GRepHolder> const& records, GStageIterator* iterator) {
  GRenderResults result = GRR_GoOn;
  std::exception_ptr failure;
  auto const attempt = [&](auto const& draw) {  // an exception goes on when what traverseBegin began has ended
    try {
      draw();
    } catch (...) { failure = std::current_exception(); }
  };
  if (isParallel(*drawer)) {
    Arr<GRepHolder> collected;  // linked documents collect theirs in the meantime
    Arr<int> indices;
    // Swapping leaves the shared lists empty, so records collected while these are drawn don't mix
    // with them.
    collected.swap(drawer->getClusterGReps());
    indices.swap(m_run.indices);
    attempt([&] {
      if (!collected.empty()) result = TaskTraverseMonitor(*drawer, *m_stage, iterator, collected, indices).run();
    });
    // The monitor was a temporary whose destructor waited for its tasks, so no worker of this run
    // is left.
    GNodeViewSpecificDataManager::freePostponed();
    // The workers marked copies. An index is used only where the caller's list still has the same
    // element there.
    for (int i = 0; i < collected.size(); ++i)  // the same marks as after a run by one thread
      if (int const index = indices[i]; index < records.size() && records[index].getGRep() == collected[i].getGRep())
        records[index].takeMarks(collected[i]);
    setUseMultiThreading(m_run.outerUseMultiThreading);
  }
  if (!drawer->getRunInMultiThreading() && !m_outerRuns.empty()) {
    m_run = std::move(m_outerRuns.back());
    m_outerRuns.removeLast();
  }
  GGeomContext& context = *drawer->getContext()->getGeomContext();
  GInstanceTrfData* const instances = context.getInstanceTrfData();
  if (instances && instances->isPerFrame()) instances->popCollectInstanceTrfs();
  attempt([&] {
    // An abort skips the instances, but a failure in the first attempt doesn't. The first answer
    // that isn't GRR_GoOn is kept.
    if (instances && !isAborted(iterator)) {
      GRenderResults const instancedResult = drawInstanced(drawer, records, iterator);
      if (result == GRR_GoOn) result = instancedResult;
    }
    drawSilhouettes(drawer, iterator);
  });
  context.clearSilhouettesDrawInfo();  // what is left after an exception
  context.popSilhouettesDrawInfo();
  if (failure) std::rethrow_exception(failure);
  return result;
}

// What the back end draws for all instances at once, and then what has to come after that
GRenderResults GRepsTraverse::drawInstanced(Drawer* drawer, Arr<GRepHolder> const& records, GStageIterator* iterator) {
  GInstanceTrfData& instances = *drawer->getContext()->getGeomContext()->getInstanceTrfData();
  bool const isTransparentPass = drawer->getSiftLayer() & SL_TransparentPasses;
  GRenderResults result = GRR_GoOn;
  int numDrawn = 0;
  // Both lists share the count and the result: 15 records of the first and 5 of the second make
  // one block for the display, and a stop in the first keeps the second from starting.
  auto const draw = [&](Arr<GRepHolder> const& list) {
    for (int i = 0; i < list.size() && result == GRR_GoOn && !isAborted(iterator); ++i) {
      // In a transparent pass, a record needs a transparent part or the mark for direct traversal
      // to be drawn.
      if (isTransparentPass && !list[i].getDirectTraverse() && !list[i].getTransparentPart()) continue;
      m_stage->getDrawAgent()->drawGRep(drawer, list[i]);
      if (++numDrawn % blockSize == 0) result = m_stage->displayIncrementIfReady(drawer);
    }
  };
  if (Arr<GRepHolder> const* instanced = instances.getGReps(records); instanced && !instanced->empty()) {
    // Ends with this list; the records that come after the instances are drawn in the drawer's
    // former mode.
    DrawModeScope const mode(*drawer, DrawMode_Draw);
    instances.pushDrawInstancedGeometry(true);
    draw(*instanced);
    instances.popDrawInstancedGeometry();
  }
  if (result == GRR_GoOn && !drawer->getAfterInstancedDrawGReps().empty()) {
    instances.pushAfterInstancedDraw(true);
    draw(drawer->getAfterInstancedDrawGReps());
    instances.popAfterInstancedDraw();
  }
  // Data kept per frame is used up here, while other data stays for later runs.
  if (instances.isPerFrame()) instances.clear();
  return result;
}

// --- Silhouettes

namespace {

// A view's local coordinates, changed only where the next silhouettes stand in another instance
class InstanceOfSilhouettes {
public:
  explicit InstanceOfSilhouettes(GContext& context) : m_context(context) {}
  InstanceOfSilhouettes(InstanceOfSilhouettes const&) = delete;
  ~InstanceOfSilhouettes() {
    pop();
    if (m_number >= 0) m_context.drawMatrixNode(GMatrixRenderNode());
  }
  void enter(GSilhouettesDrawInfo const& info) {
    // Neighbours in the same instance share one transform, which saves a pop and a push for each
    // face.
    if (info.instanceNumber == m_number) return;
    pop();
    m_number = info.instanceNumber;
    // Kept because the pop has to be given the same mirror flag as the push.
    m_mirror = info.mirror;
    if (m_number >= 0)
      m_context.getGView()->pushLocalTrf(info.localToGlobal, info.scale, info.mirror, ScaleControl_Model);
    // Also needed on the way back to no instance, as the coordinates have changed there too.
    m_context.drawMatrixNode(GMatrixRenderNode());
  }
private:
  void pop() {
    if (m_number >= 0) m_context.getGView()->popLocalTrf(m_mirror);
  }
  GContext& m_context;
  int m_number = -1;  // none
  bool m_mirror = false;
};

void drawSilhouettesOfFace(GContext& context, GSilhouettesDrawInfo const& info) {
  // Attributes go first, since they apply to the lines drawn after them.
  info.forEachOfSilhouettes([&](GRenderNode const& attribute) { context.drawRenderNode(attribute); });
  int const numLines = info.silhouettes.size();
  for (int i = numLines; i-- > 0;)
    context.output()->drawPolyline(info.silhouettes[i]->getCoord(), GFaceSilhouetteLines::findRange(i, numLines).data(),
                                   GOutput::getDefParams(), false);
}

}

void GRepsTraverse::drawSilhouettes(Drawer* drawer, GStageIterator* iterator) {
  GContext& context = *drawer->getContext();
  OwnerArr<GSilhouettesDrawInfo>* const infos = context.getGeomContext()->getSilhouettesDrawInfo();
  if (!infos || infos->empty()) return;
  if (!isAborted(iterator)) context.getGeomContext()->calculateSilhouettes(drawer, iterator);
  // Asked again because the abort may have come during the calculation.
  if (!isAborted(iterator)) {
    // Its destructor takes the last instance's transform off again, also when the loop stops
    // early.
    InstanceOfSilhouettes instance(context);
    for (int i = 0; i < infos->size() && !isStopped(iterator, *drawer, i); ++i) {
      instance.enter(*(*infos)[i]);
      drawSilhouettesOfFace(context, *(*infos)[i]);
    }
  }
  // Emptied after an abort as well, so that a later run doesn't draw these silhouettes.
  infos->clear();
}
