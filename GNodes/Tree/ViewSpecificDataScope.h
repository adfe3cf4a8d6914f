#pragma once
#include "GNodes/Tree/GNode.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"

// Makes a node's view data if need be, and holds it while it is read or changed: nothing frees it, other threads wait.
//   ViewSpecificDataScope<GEdgeViewSpecificData> data(edge);
//   if (data) data->...
// The same thread may hold it several times. getMemorySize is asked by threads that don't hold the data.
template<class Data> class ViewSpecificDataScope {
public:
  explicit ViewSpecificDataScope(GNode const& node) : ViewSpecificDataScope(node, true) {}
  // Makes none: for who only reads, or clears, what is there
  static ViewSpecificDataScope ofPresent(GNode const& node) { return ViewSpecificDataScope(node, false); }
  ViewSpecificDataScope(ViewSpecificDataScope const&) = delete;
  ~ViewSpecificDataScope() {
    if (!m_data) return;
    // Until the data's own lock is released, nobody may free the data.
    std::scoped_lock const keep(GNodeViewSpecificDataManager::s_mutex);
    bool const isOutermost = --m_data->m_numScopes == 0;  // it accounts for what the inner ones have changed, too
    m_node.updateViewSpecificData(isOutermost ? m_oldSize : m_data->getMemorySize());
    m_lock.unlock();
  }
  explicit operator bool() const { return m_data != nullptr; }
  Data* operator->() const { return m_data; }
  Data& operator*() const { return *m_data; }
private:
  ViewSpecificDataScope(GNode const& node, bool makesMissing) : m_node(node) {
    m_data = static_cast<Data*>(node.allocViewSpecificData(&m_oldSize, makesMissing));
    if (!m_data) return;  // the kind keeps none, or there isn't any
    m_lock = std::unique_lock(m_data->m_mutex);
    ++m_data->m_numScopes;
    m_oldSize = m_data->getMemorySize();  // another thread may have changed it just now
  }

  GNode const& m_node;
  Data* m_data;
  int m_oldSize;
  std::unique_lock<std::recursive_mutex> m_lock;
};
