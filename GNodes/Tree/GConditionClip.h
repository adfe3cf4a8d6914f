#pragma once
#include "GNodes/Tree/GConditionBase.h"
#include "platform/foundation/Arr.h"

// One point at least, or all of them, lie inside the planes that bound the view.
class GConditionClip : public GConditionBase {
public:
  DECLARE_RUNTIME_CLASS(GConditionClip);
  // GC_AtLeastOne or GC_All
  GConditionClip(GCComp comp, Arr<double[3]> const& vertices) : GConditionBase(comp), m_aVertecies(vertices) {}
  bool isSatisfied(GFilterTestData const& data) const override;
  Owner<GConditionBase> clone() const override;
protected:
  GConditionClip() = default;
private:
  Arr<double[3]> m_aVertecies;
};
