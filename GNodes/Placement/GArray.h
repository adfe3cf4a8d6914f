#pragma once
#include "GNodes/Placement/GInstance.h"
#include "platform/geometry/Trf.h"

// A row of instances. The step leads from one to the next, in the symbol's frame. Filters inside are asked once, at the
// first place.
class GArray : public GInstance {
public:
  DECLARE_GNODE_CLASS(GArray);
  explicit GArray(InstInfoBase const* info) : GInstance(info) {}
  Owner<GInstance> copy() const override;
  void dump(ADumpContext& out) const override;

  Trf const& getStepTrf() const { return m_stepTrf; }
  Trf* getStepTrfForWrite() { return &m_stepTrf; }
  // May come from a damaged file: who repeats something so often opens a gfx::WalkLevel each time
  int numInstances() const { return m_numInstances; }
  void setNumInstances(int count) { m_numInstances = count; }

protected:
  GArray() = default;
  GArray(GArray const&) = default;

private:
  Trf m_stepTrf;
  int m_numInstances = 0;
};
