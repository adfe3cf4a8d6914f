/*
 * Sends lists of records through a stage and checks the run as a whole: its order of calls, its
 * numbering, and what it leaves in drawer and context. drawGReps opens a run, draws record after
 * record and closes it; drawGRepsBegin and drawGRepsEnd do the outer steps by hand and must come
 * in pairs. While a run is open the drawer knows its stage and the context its iterator, and both
 * are null again after the outermost one, even if a layer throws. The IncrementTest part drives
 * the clock by hand to see when a half-finished picture is shown or given up.
 */
#include "GraphUtil/Contexts/Overriders/GOverriderFading.h"
#include "GraphUtil/Stages/GStageVhlr.h"
#include "GraphUtil/Traversal/GTraversalFactory.h"
#include "gensrc/DebugModes.h"
#include "platform/services/Options.h"
#include "platform/threads/Threads.h"
#include "tests/GraphUtil/Stages/Stages.h"
#include "tests/support/TestDisplay.h"
#include "tests/support/TestDrawTask.h"
#include "tests/support/TestPlan.h"
#include <thread>

TEST_F(StageTest, GoesThroughItsRecords) {
  // An empty list is a success and doesn't even begin a run.
  Arr<GRepHolder> none;
  EXPECT_EQ(stage.drawGReps(&drawer, none), GRR_GoOn);
  EXPECT_EQ(layer.take(), "");

  // The empty holder in the middle is passed over without a call to the layer. It uses up no id
  // either, as addElement numbers the elements: they are 1 and 2.
  Arr<GRepHolder> records{addElement(), GRepHolder(), addElement()};
  EXPECT_EQ(stage.drawGReps(&drawer, records), GRR_GoOn);
  EXPECT_EQ(layer.take(),
            "begin run\nprepare 1\nbegin 1\nrecord 1\nend 1\nprepare 2\nbegin 2\nrecord 2\nend 2\nend run\n");
  EXPECT_EQ(context.log.take(), "line (0, 0, 0) (1, 0, 0) at 0 1\nline (0, 0, 0) (2, 0, 0) at 0 1\n");
  EXPECT_EQ(drawer.getStage(), nullptr);

  // The iterator is asked before the first record, so nothing is drawn. The run is closed all the
  // same, and the caller learns of the stop by GRR_Stopped.
  layer.isAborted = true;
  EXPECT_EQ(stage.drawGReps(&drawer, records), GRR_Stopped);
  EXPECT_EQ(layer.take(), "begin run\nend run\n");
  EXPECT_EQ(drawer.getStage(), nullptr);
}

TEST_F(StageTest, NumbersItsRecords) {
  // Gives the addresses 8, 16 and 24, which differ and are only compared below.
  auto const record = [](int i) { return reinterpret_cast<ViewElemRec const*>(8 * i); };
  Arr<GRepHolder> records;
  for (int i : {1, 2, 3}) records.append(GRepHolder(addElement().getGRep(), record(i), SL_None, false, false));
  // Has the manager keep which record and which link belong to an id, so that they can be looked
  // up after the run.
  stage.getGRepHolderIdManager()->setRemember(true);
  stage.drawGReps(&drawer, records);
  // Ids start at 1, so the third record has 3, and asking for 4 gives null.
  EXPECT_EQ(records[2].getId(), 3u);
  EXPECT_EQ(stage.getGRepHolderIdManager()->getViewElemRec(3), record(3));
  EXPECT_EQ(stage.getGRepHolderIdManager()->getViewElemRec(4), nullptr);

  drawer.setCurrentElementId(ElementId(70));  // a link: its records are numbered after those before
  drawer.setHasDescendedIntoOtherDocument(true);
  // The same three records get 4 to 6. The link's element is stored for these only; 3 belongs to
  // the host and has an invalid one.
  stage.drawGReps(&drawer, records);
  EXPECT_EQ(records[0].getId(), 4u);
  EXPECT_EQ(stage.getGRepHolderIdManager()->getElementId(4), ElementId(70));
  EXPECT_EQ(stage.getGRepHolderIdManager()->getElementId(3), ElementId());
  drawer.setHasDescendedIntoOtherDocument(false);
  // With this flag the records keep their ids: the first still has 4, where a new count would have
  // given another number.
  stage.setDoNotUpdateIds(true);
  stage.drawGReps(&drawer, records);
  EXPECT_EQ(records[0].getId(), 4u);
}

TEST_F(StageTest, RunsInsideItsOwnRun) {
  Arr<GRepHolder> outer{addElement()}, inner{addElement()};
  stage.drawGRepsBegin(&drawer, outer, 1);
  GStageIterator* const iterator = stage.getStageIterator();
  EXPECT_EQ(context.getStageIterator(), iterator);
  // The inner run gets an iterator of its own and puts the outer one aside. Its end brings that
  // one back, and the drawer keeps its stage until the outer run ends too.
  stage.drawGRepsBegin(&drawer, inner, 1);
  EXPECT_NE(stage.getStageIterator(), iterator);
  stage.drawGRepsEnd(&drawer, inner);
  EXPECT_EQ(stage.getStageIterator(), iterator);
  EXPECT_EQ(drawer.getStage(), &stage);
  stage.drawGRepsEnd(&drawer, outer);
  EXPECT_EQ(stage.getStageIterator(), nullptr);
  EXPECT_EQ(drawer.getStage(), nullptr);
  EXPECT_EQ(context.getStageIterator(), nullptr);

  // One end too many is reported and otherwise ignored. Had it upset the count of open runs, the
  // next drawGReps would leave the drawer with a stage.
  stage.drawGRepsEnd(&drawer, outer);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GStage: drawGRepsEnd is called more times than drawGRepsBegin. Check your stage code.\n");
  EXPECT_EQ(stage.drawGReps(&drawer, outer), GRR_GoOn);  // as if nothing had happened
  EXPECT_EQ(drawer.getStage(), nullptr);
}

TEST_F(StageTest, LeavesTheDrawerAlsoWhenALayerThrows) {
  struct Layer : LoggedLayer {
    using LoggedLayer::LoggedLayer;
    // Throws after the stage has entered itself in the drawer but before anything is recorded.
    void drawGRepBegin(Drawer*, GRepHolder const&) override { throw std::runtime_error("out of order"); }
  } layer;
  GStageBase stage(&layer, SL_ModelDefault);
  Arr<GRepHolder> records{addElement()};
  EXPECT_THROW(stage.drawGRep(&drawer, records[0]), std::runtime_error);
  EXPECT_EQ(drawer.getStage(), nullptr);
  for (bool const isShared : {false, true}) {  // with workers
    // A single record would hardly be worth sharing out, so this mode forces it. Both ways of
    // drawing must let the exception through to the caller and clean up first.
    DebugModes::UseParallelTraverseForAnySize.set(isShared);
    drawer.setParallel(isShared);
    EXPECT_THROW(stage.drawGReps(&drawer, records), std::runtime_error) << isShared;
    EXPECT_EQ(drawer.getStage(), nullptr) << isShared;
    EXPECT_EQ(context.getStageIterator(), nullptr) << isShared;
  }
  host.takeReports();  // of workers, where there are any

  GStageVhlr hidden(&layer, SL_ModelDefault);
  lastElement().setAllLayers(true);
  drawer.setDrawingAlgorithm(DA_AllVisible);  // goes straight to the hidden lines
  EXPECT_THROW(hidden.drawGReps(&drawer, records), std::runtime_error);
  EXPECT_EQ(context.getStageIterator(), nullptr);
}

// Workers draw with copies of the drawer. The context below is the drawing thread's.
TEST_F(StageTest, WorkersLeaveTheSharedContextAlone) {
  struct Factory : GTraversalFactory {
    RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return nullptr; }
  };
  layer.setTraversalFactory(new Factory);
  Arr<GRepHolder> records{addElement()};
  // This outer run belongs to the drawing thread and stays open while the worker draws inside it.
  stage.drawGRepsBegin(&drawer, records, 1);
  GStageIterator* const iterator = context.getStageIterator();
  {
    // The copy refers to the same context as the original. Its stage is cleared, so that the
    // linked stage starts a run of its own as it would in a worker.
    Drawer worker(&drawer, true);
    GStageBase linked(&layer, SL_ModelDefault);
    worker.setStage(nullptr);
    linked.drawGReps(&worker, records);
    // Neither the run on the copy nor the fading below may enter anything in the shared context,
    // or the drawing thread would go on with an iterator or an overrider that is about to be
    // destroyed.
    EXPECT_EQ(context.getStageIterator(), iterator);
    GOverriderFading const overrider(&worker);
    EXPECT_EQ(context.getTopContext(), &context);
  }
  stage.drawGRepsEnd(&drawer, records);
}

// Such as one that prints. Whether a draw uses workers is its own affair.
TEST_F(StageTest, DrawsAllWhenAnotherThreadDrawsMeanwhile) {
  DebugModes::UseParallelTraverseForAnySize.set(true);
  // Without workers in the pool, the traversal started below can still be waiting when the other
  // thread draws.
  getOptionsForWrite().poolWorkers = 0;
  drawer.setParallel(true);
  Arr<GRepHolder> records{addElement()};
  stage.drawGRepsBegin(&drawer, records, 1);
  stage.getGRepsTraverse()->traverse(&drawer, records, nullptr);
  // Because of the join, the other drawing begins and ends between the traversal and the end of
  // this run. It must not take or discard the waiting record, which appears exactly once in the
  // log below.
  std::thread([] {
    TestPlan small;
    small.add({TestPlan::line({}, {1, 0, 0})});
    small.draw();
  }).join();
  stage.drawGRepsEnd(&drawer, records);
  EXPECT_EQ(context.log.take(), "line (0, 0, 0) (1, 0, 0) at 0 1\n");
}

TEST_F(StageTest, TakesOtherAgentsForAWhile) {
  struct OnlyOdd : GSkipAgent {
    using GSkipAgent::GSkipAgent;
    // Here GRR_Stopped only leaves out the one record: 2 is skipped, and the run as a whole still
    // returns GRR_GoOn.
    GRenderResults drawGRep(Drawer*, GRepHolder const& record) override {
      return record.getGRep()->getTag() % 2 ? GRR_GoOn : GRR_Stopped;
    }
  };
  Arr<GRepHolder> records{addElement(), addElement(), addElement()};
  stage.setSkipAgent(Owner<GAgent>(new OnlyOdd(&stage)));
  EXPECT_EQ(stage.drawGReps(&drawer, records), GRR_GoOn);
  EXPECT_EQ(layer.take().find("begin 2"), std::string::npos);
  // The stage owns its agent already. A second owner for the same object is refused by an
  // exception, before it could be deleted twice.
  EXPECT_THROW(stage.setSkipAgent(Owner<GAgent>(stage.getSkipAgent())), DualOwnership);
  stage.restoreOldSkipAgent();
  stage.drawGReps(&drawer, records);
  EXPECT_NE(layer.take().find("begin 2"), std::string::npos);

  // The old agent is back by now and no other is kept, and the draw agent was never replaced. Both
  // calls find nothing to restore and must say so in a report.
  stage.restoreOldSkipAgent();
  stage.restoreOldDrawAgent();
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GStage: GStage::restoreOldSkipAgent -> Trying to restore to null skip agent\n"
            "8 GraphUtil/GStage: GStage::restoreOldDrawAgent -> Trying to restore to null draw agent\n");
}

TEST_F(StageTest, LeavesOutWhatDevelopersDontWantToSee) {
  using namespace DebugModes;
  GRepHolder const plain = addElement();  // not instanced
  GRepHolder const group = addElement(), member = addElement();
  group.setConsolidated(true);
  // Any call to the layer counts as drawn. Taking the log also empties it for the next question.
  auto const isDrawn = [&](GRepHolder const& record) {
    stage.drawGRep(&drawer, record);
    return !layer.take().empty();
  };
  EXPECT_TRUE(isDrawn(plain));
  EXPECT_TRUE(isDrawn(group));
  // This mode alone leaves the plain element visible. It goes when the next one is set as well,
  // while the group stays.
  DontDrawUninstancedGReps.set(true);
  EXPECT_TRUE(isDrawn(plain));
  DontDrawUnconsolidatedGReps.set(true);
  EXPECT_FALSE(isDrawn(plain));
  EXPECT_TRUE(isDrawn(group));
  // A consolidated record is left out as soon as it lists members.
  group.getConsolidatedGReps().append(member);
  EXPECT_FALSE(isDrawn(group));
}

TEST_F(StageTest, FadesWhereTheViewIsDimmed) {
  layer.prepare = [](Drawer* d, GRepHolder const&) { d->resetViewDimLevel(2); };
  int numFaded = 0;
  // Counts the elements that are recorded with another context on top of the bottom one, as fading
  // puts there; true adds 1.
  layer.record = [&](Drawer* d, GRepHolder const&) { numFaded += d->getContext() != d->getBottomContext(); };
  Arr<GRepHolder> records{addElement(), addElement()};
  // The second element belongs to all layers and isn't faded, so the first run counts 1.
  lastElement().setAllLayers(true);
  stage.drawGReps(&drawer, records);
  EXPECT_EQ(numFaded, 1);
  EXPECT_EQ(drawer.getContext(), &context);
  EXPECT_EQ(drawer.getViewDimLevel(), 0);
  // Under this algorithm the dim level has no effect, and the count doesn't grow.
  drawer.setDrawingAlgorithm(DA_Undimmed31);
  stage.drawGReps(&drawer, records);
  EXPECT_EQ(numFaded, 1);
}

// --- The picture while it is drawn

class IncrementTest : public StageTest {
protected:
  struct Overlays : TestOverlays {
    void incrementalDisplay(GContext*) override { ++numShown; }
    int numShown = 0;
  };
  // The task is made known to everyone here and removed in the destructor, so no other test finds
  // it. The members are initialized before this body runs, so the task exists by then.
  IncrementTest() {
    GIncrementalDrawTask::setGIncrementalDrawTask(task);
    for (int i = 0; i < 70; ++i) records.append(addElement());
    layer.record = [this](Drawer*, GRepHolder const&) { host.advanceClock(4); };  // 80 milliseconds for 20 elements
  }
  ~IncrementTest() override { GIncrementalDrawTask::deleteGIncrementalDrawTask(); }

  TestDrawTask* const task = new TestDrawTask;
  // Must come before the canvas, which takes its address. The canvas, viewport, layer and stage
  // below hide those of StageTest and lead the stage to these overlays.
  Overlays overlays;
  GCanvasAlgo canvas{testCanvas, nullptr, &overlays, nullptr, 800, 600, CRect(0, 0, 800, 600), CanvasAlgo_Screen};
  GViewportAlgo viewport{&canvas, API_Gdi, nullptr, reinterpret_cast<Viewport*>(8), 0};
  LoggedLayer layer{&viewport};
  GStageBase stage{&layer, SL_ModelDefault};
  Arr<GRepHolder> records;
};

TEST_F(IncrementTest, IsShownFromTimeToTime) {
  stage.drawGReps(&drawer, records);
  EXPECT_EQ(task->getDrawingProgress(), 0);
  stage.setDrawIncremental(true);
  // Enough time has passed for the first showing to be due at once. After 40 elements the last one
  // is only 80 milliseconds ago and nothing is shown; after 60 it is 160 milliseconds ago and due
  // again.
  host.advanceClock(1000);
  stage.drawGReps(&drawer, records);
  // Progress is reported after every 20 elements: 70 of them give 20, 40 and 60.
  EXPECT_EQ(task->getDrawingProgress(), 3);
  EXPECT_EQ(overlays.numShown, 2);  // after 20 and 60 elements
  task->setDrawInterrupted(true);
  // Both earlier runs logged "begin 21", so the log must be emptied before the search. An
  // interruption is noticed at the first stop, after 20 elements.
  layer.take();
  EXPECT_EQ(stage.drawGReps(&drawer, records), GRR_Stopped);
  EXPECT_EQ(layer.take().find("begin 21"), std::string::npos);
}

TEST_F(IncrementTest, GivesTheMainThreadATurn) {
  stage.setDrawIncremental(true);
  host.advanceClock(2000);
  GRenderResults result = GRR_GoOn;
  // Runs in the background thread and leaves its result in a local variable. That is read only
  // when the task has stopped drawing.
  task->draw = [&](Canvas*, CRect const&) { result = stage.drawGReps(&drawer, records); };
  layer.record = [this](Drawer*, GRepHolder const&) { host.advanceClock(6); };  // 120 milliseconds for 20 elements
  task->requestDrawingInBackgroundThread(testCanvas, {0, 0, 800, 600}, false);
  EXPECT_TRUE(task->isDrawing());  // it waits, after 20 elements
  EXPECT_NE(layer.take().find("end 20\n"), std::string::npos);
  // Wakes the waiting thread and makes its run return GRR_Stopped. The journal then holds one
  // drawing and one interruption.
  task->abortCurrentDrawing();
  EXPECT_FALSE(task->isDrawing());
  EXPECT_EQ(result, GRR_Stopped);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal), "ProgressiveDisplay drawing 1\nProgressiveDisplay interruption 1\n");
}
