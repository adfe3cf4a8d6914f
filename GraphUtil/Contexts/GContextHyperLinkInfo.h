#pragma once
#include "GraphUtil/Contexts/GContextElementParameters.h"
#include "GraphUtil/Contexts/RecordField.h"
#include "platform/foundation/ElementId.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Outline2d.h"

class GContextAuxInfoProvider;

// A link on a printed sheet, put together before the provider receives it. Lives on the stack.
class GContextHyperLinkInfo {
public:
  explicit GContextHyperLinkInfo(GContextAuxInfoProvider* provider) : m_provider(provider) {}
  GContextAuxInfoProvider* getProvider() const { return m_provider; }
  RECORD_FIELD(GContextElementParameters const*, ElementParameters, nullptr)  // borrowed
  RECORD_FIELD(Outline2d, Outline, {})                                        // on the page
  RECORD_FIELD(ElementId, TargetSheetId, {})
  RECORD_FIELD(ElementId, TargetDBViewId, {})
  RECORD_FIELD(ElementId, ViewId, {})
  RECORD_FIELD(ElementId, ViewportId, {})
  RECORD_FIELD(AString, PageName, {})
  RECORD_FIELD(CSize, PreviewSize, {})
  RECORD_FIELD(AString, PreviewFileName, {})
private:
  GContextAuxInfoProvider* m_provider;
};
