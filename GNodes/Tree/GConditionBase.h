#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/HostTypes.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"
#include <cstdint>
#include <span>

class GFilterTestData;
struct Trf;

// What a condition asks of the view.
enum GCType : std::int32_t {
  GCT_None = 0,
  GCT_ViewType = 1,     // a ViewType
  GCT_ViewId = 2,       // no condition reads it
  GCT_DetailLevel = 3,  // a ViewDetailLevel
  GCT_Direction = 4,    // a GConditionDir
  GCT_Hemisphere = 5,   // a GConditionDir too, with GC_SameHemisphere or GC_OppositeHemisphere
  GCT_ViewMode = 6,     // a GViewModeType
  GCT_HiliteCode = 7,   // a HiliteCode
};

// How it is compared. The four orders are only kept, no condition knows them.
enum GCComp : std::int32_t {
  GC_None = -1,
  GC_NotEqual = 0,  // of directions: perpendicular
  GC_Less = 1,
  GC_LessOrEqual = 2,
  GC_Equal = 3,
  GC_GreaterOrEqual = 4,
  GC_Greater = 5,
  GC_Parallel = 6,
  GC_AntiParallel = 7,
  GC_ParOrAnti = 8,
  GC_SameHemisphere = 10,
  GC_OppositeHemisphere = 11,
  GC_AtLeastOne = 12,
  GC_All = 13,  // of several points
  GC_AzimuthSameQuadrant = 14,
  GC_AzimuthOppositeQuadrant = 15,  // seen from above, within 45 degrees
};

// A condition that a GFilter puts on the view.
class GConditionBase : public AObject {
public:
  DECLARE_RUNTIME_CLASS(GConditionBase);
  CLASS_ALLOCATION;
  void dump(ADumpContext& out) const override;  // continues the line and leaves it open
  virtual bool isSatisfied(GFilterTestData const& data) const = 0;
  virtual void transform(Trf const& trf) {}
  virtual Owner<GConditionBase> clone() const = 0;

  // True when only views that show no heights pass: the box of what lies below then has no upper end, hi[2] becomes
  // -1e30.
  virtual bool computeBBox(double* lo, double* hi) const { return false; }

  // Those of a GConditionCut: its direction, and the two heights along it. False for all others.
  virtual bool getDirAndRange(double* dir, double* range) const { return false; }
  virtual void setRange(double const* range);

  GCComp getGCComp() const { return m_comp; }

  // The application's view mode. One for the process, not to be changed while anything is drawn.
  static GViewModeType getViewModeType() { return m_sViewMode; }
  static void setViewModeType(GViewModeType mode) { m_sViewMode = mode; }

protected:
  static char const* nameOf(std::span<char const* const> names, int value);  // for dumps. Null: the value has no name
  static bool reportInvalidComparison();                                     // answers false
  GConditionBase() = default;
  explicit GConditionBase(GCComp comp) : m_comp(comp) {}
  GCComp m_comp = GC_None;
private:
  static GViewModeType m_sViewMode;
};
