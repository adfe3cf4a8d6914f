#pragma once
#include "platform/foundation/ElementId.h"

// Decides for one draw which edges are silhouettes, and so are drawn in the view's silhouette style.
class LocalSilhouetteManager {
public:
  ElementId getSilhouetteGStyleId() const { return m_silhouetteGStyleId; }  // -1: silhouettes aren't drawn
  void setSilhouetteGStyleId(ElementId id) { m_silhouetteGStyleId = id; }
  bool drawingSilhouettes() const { return m_silhouetteGStyleId.isValid(); }
private:
  ElementId m_silhouetteGStyleId;
};
