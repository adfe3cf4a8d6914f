#pragma once
#include <list>
#include <utility>

// Keeps what was used last: up to `capacity` values, each under a key of its own. For values that are dear to make and
// wanted for a few keys at a time. A value stays where it is until it goes.
template<class Key, class Value, int capacity = 16> class RecentlyUsed {
public:
  struct Entry {
    Key key;
    Value value;
  };
  // Null: there is none. Else it counts as used just now.
  Value* find(Key const& key) {
    for (auto place = m_entries.begin(); place != m_entries.end(); ++place)
      if (place->key == key) {
        m_entries.splice(m_entries.begin(), m_entries, place);
        return &place->value;
      }
    return nullptr;
  }
  // For a key without a value. When there is no room, the value that wasn't used for longest goes.
  Value& add(Key const& key, Value value = {}) {
    if (size() == capacity) m_entries.pop_back();
    m_entries.push_front({key, std::move(value)});
    return m_entries.front().value;
  }
  int size() const { return int(m_entries.size()); }
  void clear() { m_entries.clear(); }
  auto begin() const { return m_entries.begin(); }  // the last used first
  auto end() const { return m_entries.end(); }
private:
  std::list<Entry> m_entries;
};
