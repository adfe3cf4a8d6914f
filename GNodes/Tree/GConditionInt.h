#pragma once
#include "GNodes/Tree/GConditionBase.h"

// A number of the view is, or isn't, a given one: view type, detail level, view mode, highlight code.
class GConditionInt : public GConditionBase {
public:
  DECLARE_RUNTIME_CLASS(GConditionInt);
  // GC_Equal or GC_NotEqual
  GConditionInt(GCType param, GCComp comp, int value) : GConditionBase(comp), m_param(param), m_value(value) {}
  void dump(ADumpContext& out) const override;
  bool isSatisfied(GFilterTestData const& data) const override;
  Owner<GConditionBase> clone() const override;
  bool computeBBox(double* lo, double* hi) const override;

  GCType getParamType() const { return m_param; }
  void setParamType(GCType param) { m_param = param; }
  int getValue() const { return m_value; }
  void setValue(int value) { m_value = value; }
protected:
  GConditionInt() = default;
private:
  GCType m_param = GCT_None;
  std::int32_t m_value = 0;
};
