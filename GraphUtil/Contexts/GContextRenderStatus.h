#pragma once
#include "GraphUtil/Contexts/RecordField.h"
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"

class ADumpContext;

struct GContextRenderStatusListener {  // removes itself before it dies
  virtual ~GContextRenderStatusListener() = default;
  virtual void statusChanged() = 0;
};

// How far a photo rendering is. Setting a value tells nobody: whoever changes the status calls notifyListeners.
class GContextRenderStatus {
public:
  explicit GContextRenderStatus(GRenderResults error = GRR_GoOn) : m_Error(error) {}
  virtual ~GContextRenderStatus() = default;
  RECORD_FIELD(GRenderResults, Error, GRR_GoOn)
  RECORD_FIELD(int, TotalProgress, 0)
  RECORD_FIELD(int, IterNum, 0)
  RECORD_FIELD(float, NoiseLevel, 0)
  RECORD_FIELD(float, RenderLevelProgress, 0)
  RECORD_FIELD(AString, Message, {})
  operator GRenderResults() const { return getError(); }

  // A listener is told as often as it was appended, and must be removed as often.
  void appendListener(GContextRenderStatusListener* listener) { m_listeners.append(listener); }
  void removeListener(GContextRenderStatusListener* listener);
  void notifyListeners();
  void dump(ADumpContext& out) const {}

private:
  Arr<GContextRenderStatusListener*> m_listeners;
};
