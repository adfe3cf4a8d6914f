#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"
#include "platform/objects/AObject.h"

// A pen's width at one scale.
class PenScaleInfo {
public:
  DECLARE_VALUE_CLASS(PenScaleInfo);
  double m_scale = 1;
  double m_width = 0;
};

// The widths of one pen in old models. PenWidthTable takes them over.
class PenInfo {
public:
  DECLARE_VALUE_CLASS(PenInfo);
  CLASS_ALLOCATION;
  double getDraftWidth() const { return m_draftWidth; }
  void setDraftWidth(double width) { m_draftWidth = width; }

  double getModelWidth(double scale) const;                   // at the nearest scale; -1 when there are none
  void setModelWidth(double scale, double width);             // adds a scale, also one that is there
  Err getModelWidthExact(double scale, double* width) const;  // ErrNotListed when there is no such scale
  Err setModelWidthExact(double scale, double width);

private:
  PenScaleInfo const* find(double scale) const;
  Arr<PenScaleInfo> m_penScaleInfo;  // by ascending scale
  double m_draftWidth = -1;
};
