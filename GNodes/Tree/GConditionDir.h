#pragma once
#include "GNodes/Tree/GConditionBase.h"

// The view looks along, against or across a direction. In 3D views, which look anywhere, only the hemisphere and
// azimuth comparisons ask for the direction; the others answer their negation.
class GConditionDir : public GConditionBase {
public:
  DECLARE_RUNTIME_CLASS(GConditionDir);
  // quiet: no warning about a zero direction, which old data may hold
  GConditionDir(GCComp comp, double const* dir, bool negate, bool quiet);
  void dump(ADumpContext& out) const override;
  bool isSatisfied(GFilterTestData const& data) const override;
  void transform(Trf const& trf) override;
  Owner<GConditionBase> clone() const override;

  double const* getDir() const { return m_dir; }  // of length 1, or zero
  bool getNegateDirCondition() const { return m_negateDirCondition; }
protected:
  GConditionDir() = default;
  bool comparesWith(GFilterTestData const& data) const;  // the comparison alone, without the negation
  double m_dir[3] = {};
  bool m_negateDirCondition = false;
};
