#pragma once
#include <functional>
#include <map>
#include <utility>

// The listeners of one kind of event. One thread, the main one.
template<class Event> class EventDispatcher {
public:
  using Observer = std::function<void(Event const&)>;
  int registerObserver(Observer observer);  // answers an id for unregisterObserver
  void unregisterObserver(int id);          // an unknown id is ignored
  // Calls them at once, in the order they came. They may register, unregister and raise meanwhile
  void raise(Event const& event);
private:
  std::map<int, Observer> m_observers;
  int m_lastId = 0;
};

template<class Event> int EventDispatcher<Event>::registerObserver(Observer observer) {
  m_observers.emplace(++m_lastId, std::move(observer));
  return m_lastId;
}

template<class Event> void EventDispatcher<Event>::unregisterObserver(int id) { m_observers.erase(id); }

template<class Event> void EventDispatcher<Event>::raise(Event const& event) {
  int const newest = m_lastId;
  for (auto next = m_observers.begin(); next != m_observers.end() && next->first <= newest;) {
    int const id = next->first;
    Observer const observer = next->second;  // it may unregister itself, and others
    observer(event);
    next = m_observers.upper_bound(id);
  }
}
