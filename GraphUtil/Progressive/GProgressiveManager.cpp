#include "GraphUtil/Progressive/GProgressiveManager.h"
#include "GraphUtil/Progressive/GProgressiveKey.h"
#include "GraphUtil/Progressive/GProgressiveUpdateEvent.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <utility>

DEFINE_RUNTIME_CLASS(GProgressiveUpdateEvent, AObject);

EventDispatcher<GProgressiveUpdateEvent>& GProgressiveUpdateEvent::getDispatcherStatic() {
  static EventDispatcher<GProgressiveUpdateEvent> dispatcher;
  return dispatcher;
}

GProgressiveManager* getProgressiveManagerForWrite() {
  static GProgressiveManager manager;
  return &manager;
}
GProgressiveManager const* getProgressiveManager() { return getProgressiveManagerForWrite(); }

void GProgressiveTaskBase::endTask() { getProgressiveManagerForWrite()->endTask(this); }

// Tasks. They leave the list before they are deleted: what they do at their end may look at it.

void GProgressiveManager::addTask(GProgressiveTaskBase* task) { m_tasks.append(Owner<GProgressiveTaskBase>(task)); }

void GProgressiveManager::endTask(GProgressiveTaskBase* task) {
  auto const place = std::find_if(m_tasks.begin(), m_tasks.end(), [=](auto const& t) { return t.get() == task; });
  if (place == m_tasks.end()) return;
  Owner<GProgressiveTaskBase> const ended = std::move(*place);
  m_tasks.remove(int(place - m_tasks.begin()));
}

void GProgressiveManager::endViewTasks(MFCView* view) {
  Arr<GProgressiveTaskBase*> tasks;
  for (auto const& task : m_tasks)
    if (task && task->getKey().getView() == view) tasks.append(task.get());
  for (GProgressiveTaskBase* task : tasks) endTask(task);
  m_coolingViews.erase(view);
  m_deferredViews.erase(view);
}

void GProgressiveManager::shutdown() {
  while (!m_tasks.empty()) endTask(m_tasks[0].get());
}

// Updates

void GProgressiveManager::queueProgressiveUpdate(MFCView* view) {
  if (m_coolingViews.contains(view)) m_deferredViews.insert(view);
  else raiseUpdate(view);
}

void GProgressiveManager::cooldown(MFCView* view) {
  m_coolingViews.erase(view);
  if (m_deferredViews.erase(view)) raiseUpdate(view);
}

// The view cools down already while the event is handled: a listener may ask for the next update. When one throws,
// maybe nobody calls `cooldown` any more.
void GProgressiveManager::raiseUpdate(MFCView* view) {
  m_coolingViews.insert(view);
  try {
    GProgressiveUpdateEvent(view).raise();
  } catch (...) {
    m_coolingViews.erase(view);
    throw;
  }
}
