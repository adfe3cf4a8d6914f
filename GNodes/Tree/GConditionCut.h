#pragma once
#include "GNodes/Tree/GConditionDir.h"

// The view shows elements cut, looks along the direction, and its cut plane lies in a range of heights along it.
class GConditionCut : public GConditionDir {
public:
  DECLARE_RUNTIME_CLASS(GConditionCut);
  // GC_Parallel, GC_AntiParallel or GC_ParOrAnti. rangeLo belongs to the range, rangeHi doesn't; when rangeLo is the
  // larger one, all but what lies between them is in range.
  GConditionCut(GCComp comp, double const* dir, bool negate, double rangeLo, double rangeHi);
  void dump(ADumpContext& out) const override;
  bool isSatisfied(GFilterTestData const& data) const override;
  void transform(Trf const& trf) override;  // moves the heights too
  Owner<GConditionBase> clone() const override;
  bool getDirAndRange(double* dir, double* range) const override;  // both may be null
  void setRange(double const* range) override;
protected:
  GConditionCut() = default;
private:
  double m_rangeLo = 0;
  double m_rangeHi = 0;
};
