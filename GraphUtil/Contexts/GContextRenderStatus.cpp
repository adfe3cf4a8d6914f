/*
 * Removes and notifies the listeners of a rendering status.
 */
#include "GraphUtil/Contexts/GContextRenderStatus.h"
#include <algorithm>

// Removes the first match only; an unknown listener is ignored.
void GContextRenderStatus::removeListener(GContextRenderStatusListener* listener) {
  auto const found = std::find(m_listeners.begin(), m_listeners.end(), listener);
  if (found != m_listeners.end()) m_listeners.remove(int(found - m_listeners.begin()));
}

// Walks a copy of the list, so listeners appended meanwhile wait for the next call.
void GContextRenderStatus::notifyListeners() {
  // who is told may remove itself, and others
  for (auto* listener : Arr<GContextRenderStatusListener*>(m_listeners))
    if (std::find(m_listeners.begin(), m_listeners.end(), listener) != m_listeners.end()) listener->statusChanged();
}
