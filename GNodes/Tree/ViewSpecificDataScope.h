#pragma once
#include "GNodes/Tree/GNode.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"

// Makes a node's view data if need be, and holds it while it is read or changed: nothing frees it, other threads wait.
//   ViewSpecificDataScope<GEdgeViewSpecificData> data(edge);
//   if (data) data->...
// Not to be nested for one node. getMemorySize is asked by threads that don't hold the data.
template<class Data> class ViewSpecificDataScope {
public:
  explicit ViewSpecificDataScope(GNode const& node) : m_node(node) {
    m_data = static_cast<Data*>(node.allocViewSpecificData(&m_oldSize));
    if (!m_data) return;  // the kind keeps none
    m_lock = std::unique_lock(m_data->m_mutex);
    m_oldSize = m_data->getMemorySize();  // another thread may have changed it just now
  }
  ViewSpecificDataScope(ViewSpecificDataScope const&) = delete;
  ~ViewSpecificDataScope() {
    if (m_data) m_node.updateViewSpecificData(m_oldSize);
  }
  explicit operator bool() const { return m_data != nullptr; }
  Data* operator->() const { return m_data; }
  Data& operator*() const { return *m_data; }
private:
  GNode const& m_node;
  Data* m_data;
  int m_oldSize;
  std::unique_lock<std::mutex> m_lock;
};
