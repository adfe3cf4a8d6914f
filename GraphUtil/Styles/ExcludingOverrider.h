#pragma once
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "platform/foundation/Owner.h"

// Hands questions about lines and materials to another overrider, except for some categories. Fillings and the rest
// stay as they are.
class ExcludingOverrider : public GStyleOverrider {
public:
  // The owner is asked for its present overrider each time. May be null
  void setInnerOverrider(Owner<GStyleOverrider> const* owner) { m_inner = owner; }
  crs::Set<ElementId>& getExclusionSet() { return m_exclusionSet; }  // ids of categories
  crs::Set<ElementId> const& getExclusionSet() const { return m_exclusionSet; }

  bool getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const override;
  bool getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const override;
  bool getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const override;
  bool getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const override;

protected:
  virtual bool exclude(GNode const* node, GStyleInfo const* info) const;

private:
  // Null: there is none, or the node is excluded
  GStyleOverrider const* getInnerOverrider(GNode const* node, GStyleInfo const* info) const;
  Owner<GStyleOverrider> const* m_inner = nullptr;
  crs::Set<ElementId> m_exclusionSet;
};
