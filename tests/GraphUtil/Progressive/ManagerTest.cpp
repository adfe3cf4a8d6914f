/*
 * Exercises the manager of progressive tasks in two roles: it owns tasks and ends them singly, by
 * view or when it is destroyed, and it limits how often a view is told of progress. Living tasks
 * are counted through a shared counter, events through observers on a static dispatcher. The first
 * request for a view is told at once; later ones are held until cooldown, which passes on at most
 * one.
 */
#include "GraphUtil/Progressive/GProgressiveKey.h"
#include "GraphUtil/Progressive/GProgressiveManager.h"
#include "GraphUtil/Progressive/GProgressiveUpdateEvent.h"
#include "tests/support/HostTest.h"
#include <stdexcept>

namespace {

// Addresses at which no object lives; they serve as tags to compare, so nothing may dereference
// them.
MFCView* const view = reinterpret_cast<MFCView*>(8);
MFCView* const otherView = reinterpret_cast<MFCView*>(16);

struct Cloud : GProgressiveTaskBase {
  explicit Cloud(MFCView* forView, int number, int* numAlive) : key(forView, number), numAlive(numAlive) {
    ++*numAlive;
  }
  ~Cloud() override { --*numAlive; }
  GProgressiveKey const& getKey() const override { return key; }
  GProgressiveData* getData() override { return nullptr; }
  GProgressiveKeyImpl<int> key;
  int* numAlive;
};

TEST(ProgressiveManager, EndsTasksAloneByViewOrAllAtOnce) {
  int numAlive = 0;
  {
    GProgressiveManager manager;
    Cloud stranger(view, 1, &numAlive);
    auto* const first = new Cloud(view, 1, &numAlive);
    for (auto* task : {first, new Cloud(view, 2, &numAlive), new Cloud(otherView, 1, &numAlive)}) manager.addTask(task);
    EXPECT_TRUE(stranger.key.isSame(first->key));
    EXPECT_FALSE(stranger.key.isSame(manager.getTasks()[1]->getKey()));
    EXPECT_FALSE(stranger.key.isSame(GProgressiveKeyImpl<long>(view, 1)));
    // An equal key is not enough to end a task: the stranger was never added, so its three managed
    // namesakes and neighbours stay and the count remains 4.
    manager.endTask(&stranger);
    EXPECT_EQ(numAlive, 4);
    manager.endTask(first);
    EXPECT_EQ(numAlive, 3);
    manager.endViewTasks(view);
    EXPECT_EQ(manager.getTasks().size(), 1);
  }
  EXPECT_EQ(numAlive, 0);
}

TEST(ProgressiveManager, TellsAViewOnceInATime) {
  GProgressiveManager manager;
  int numTold = 0;
  auto& events = GProgressiveUpdateEvent::getDispatcherStatic();
  int const observer = events.registerObserver([&](GProgressiveUpdateEvent const& event) {
    EXPECT_EQ(event.getViewTag(), view);
    if (++numTold < 10) manager.queueProgressiveUpdate(view);  // for later, not inside this one
  });
  manager.queueProgressiveUpdate(view);
  manager.queueProgressiveUpdate(view);
  EXPECT_EQ(numTold, 1);
  manager.cooldown(view);
  EXPECT_EQ(numTold, 2);
  events.unregisterObserver(observer);
  // The second event queued one more request. These two calls use it up while nobody listens, so
  // the next observer hears nothing old.
  manager.cooldown(view);
  manager.cooldown(view);
  int const last = events.registerObserver([&](GProgressiveUpdateEvent const&) { ++numTold; });
  manager.cooldown(view);
  EXPECT_EQ(numTold, 2);
  manager.queueProgressiveUpdate(view);
  manager.queueProgressiveUpdate(view);
  manager.endViewTasks(view);  // it is closed ...
  manager.cooldown(view);
  EXPECT_EQ(numTold, 3);
  manager.queueProgressiveUpdate(view);
  manager.endViewTasks(view);
  manager.queueProgressiveUpdate(view);  // ... and another one has its address
  EXPECT_EQ(numTold, 5);
  // The dispatcher outlives the test, while the observer refers to its local variables, so it must
  // be gone before they are.
  events.unregisterObserver(last);
}

TEST(ProgressiveManager, TellsAViewAgainWhenAListenerThrew) {
  GProgressiveManager manager;
  int numTold = 0;
  auto& events = GProgressiveUpdateEvent::getDispatcherStatic();
  int const observer = events.registerObserver([&](GProgressiveUpdateEvent const&) {
    if (++numTold == 1) throw std::runtime_error("no timer");
  });
  EXPECT_THROW(manager.queueProgressiveUpdate(view), std::runtime_error);
  // Had the throw left the view waiting for a cooldown, this request would be held back and the
  // count would stay at 1.
  manager.queueProgressiveUpdate(view);
  EXPECT_EQ(numTold, 2);
  events.unregisterObserver(observer);
}

}
