#pragma once
#include "GNodes/Tree/GConditionBase.h"
#include "platform/foundation/ElementId.h"

// The element is selected, or drawn in one particular view.
class GConditionSelected : public GConditionBase {
public:
  DECLARE_RUNTIME_CLASS(GConditionSelected);
  explicit GConditionSelected(ElementId viewId) : m_dbViewId(viewId) {}
  bool isSatisfied(GFilterTestData const& data) const override;
  Owner<GConditionBase> clone() const override;
protected:
  GConditionSelected() = default;
private:
  ElementId m_dbViewId;
};
