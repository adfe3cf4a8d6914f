#include "GraphUtil/Contexts/GContextRenderStatus.h"

void GContextRenderStatus::removeListener(GContextRenderStatusListener* listener) {
  auto const found = std::find(m_listeners.begin(), m_listeners.end(), listener);
  if (found != m_listeners.end()) m_listeners.remove(int(found - m_listeners.begin()));
}

void GContextRenderStatus::notifyListeners() {
  // who is told may remove itself
  for (auto* listener : Arr<GContextRenderStatusListener*>(m_listeners)) listener->statusChanged();
}
