#pragma once
#include "GraphUtil/Progressive/GProgressiveTaskBase.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/MapAndSet.h"

// Keeps the progressive tasks, and tells with GProgressiveUpdateEvent when a view has something new to show: at once,
// but then not again before the view has cooled down. The application calls `cooldown` after that time. Main thread.
class GProgressiveManager {
public:
  GProgressiveManager() = default;
  GProgressiveManager(GProgressiveManager const&) = delete;
  ~GProgressiveManager() { shutdown(); }

  void addTask(GProgressiveTaskBase* task);  // takes it over
  void endTask(GProgressiveTaskBase* task);  // deletes it; ignores one that isn't here
  void endViewTasks(MFCView* view);          // those whose key has that view, which may go then
  void shutdown();                           // ends all
  OwnerArr<GProgressiveTaskBase> const& getTasks() const { return m_tasks; }

  void queueProgressiveUpdate(MFCView* view);
  void cooldown(MFCView* view);
  int getCooldownTime() const { return 500; }  // milliseconds

private:
  void raiseUpdate(MFCView* view);

  OwnerArr<GProgressiveTaskBase> m_tasks;
  crs::Set<MFCView*> m_deferredViews;  // something came in while they cooled down
  crs::Set<MFCView*> m_coolingViews;
};

GProgressiveManager const* getProgressiveManager();
GProgressiveManager* getProgressiveManagerForWrite();
