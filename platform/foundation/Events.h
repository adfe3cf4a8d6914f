#pragma once
#include <functional>
#include <map>

// The listeners of one kind of event. One thread, the main one.
template<class Event> class EventDispatcher {
public:
  using Observer = std::function<void(Event const&)>;
  int registerObserver(Observer observer);        // answers an id for unregisterObserver
  void unregisterObserver(int id);                // an unknown id is ignored
  void raise(Event const& event);                 // calls them at once, in the order they came
private:
  std::map<int, Observer> m_observers;
  int m_lastId = 0;
};
