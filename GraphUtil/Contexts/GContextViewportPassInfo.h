/*
 * Carries what tells one pass over a viewport from the others: the constructor fixes its kind,
 * viewport, layer and place among the passes, which then have only getters, while the clip
 * rectangle starts empty and is set separately.
 */
#pragma once
#include "GraphUtil/Contexts/RecordField.h"
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/RefPtr.h"
#include "platform/gdi/Rect.h"

class GContextCanvasInfo;

enum ViewportPassType : std::int32_t { ViewportPass_Default = 401 };

// One pass over a viewport, which draws one of its layers. Held by RefPtr.
class GContextViewportPassInfo {
public:
  CLASS_ALLOCATION;
  GContextViewportPassInfo() = default;
  GContextViewportPassInfo(GContextCanvasInfo const* canvas, ViewportPassType type, ElementId viewportId,
                           SiftLayer layer, int passIndex, int passCount, int lastLayer)
    : m_canvasInfo(canvas), m_type(type), m_viewportId(viewportId), m_siftLayer(layer), m_passIndex(passIndex),
      m_passCount(passCount), m_lastLayer(lastLayer) {}
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  GContextCanvasInfo const* getCanvasInfo() const { return m_canvasInfo; }  // may be null
  ViewportPassType getViewportPassType() const { return m_type; }
  ElementId getViewportId() const { return m_viewportId; }
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  int getLastLayer() const { return m_lastLayer; }
  // Passes count from 0: of 3 passes, index 2 is the last. A default record has index 0 and count
  // 0, and as 0 isn't -1, it doesn't count as a last one.
  bool isLastPass() const { return m_passIndex == m_passCount - 1; }
  RECORD_FIELD(CRect, ViewClipRect, {})

private:
  // Mutable, so that references to a const record can be counted, too.
  mutable ThreadSafeReferenceCount m_refCount;
  GContextCanvasInfo const* m_canvasInfo = nullptr;
  ViewportPassType m_type = ViewportPass_Default;
  ElementId m_viewportId;
  SiftLayer m_siftLayer = SL_None;
  int m_passIndex = 0, m_passCount = 0, m_lastLayer = 0;
};
