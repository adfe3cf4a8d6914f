#pragma once
#include "GraphUtil/Contexts/RecordField.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"

class RenderingAsset;

// Asks a renderer for the preview of a material. Lives on the stack.
class GContextPreviewInfo {
public:
  CLASS_ALLOCATION;
  enum Quality : int {};
  GContextPreviewInfo(RenderingAsset const* asset, bool* abortFlag, bool useCached, Quality quality)
    : m_Asset(asset), m_UseCached(useCached), m_Quality(quality), m_abort(abortFlag) {}
  bool getAbort() const { return m_abort && *m_abort; }  // the requester no longer wants it
  RECORD_FIELD(RenderingAsset const*, Asset, nullptr)    // borrowed
  RECORD_FIELD(AString, AssetProperty, {})
  RECORD_FIELD(bool, UseCached, false)
  RECORD_FIELD(Quality, Quality, {})
  RECORD_FIELD(AString, Scene, {})
  RECORD_FIELD(int, Width, 128)
  RECORD_FIELD(int, Height, 128)
private:
  bool* m_abort;  // may be null
};
