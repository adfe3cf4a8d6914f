#pragma once
#include "GNodes/Tree/GRep.h"

// The graphics of an element proper.
class GElement : public GRep {
public:
  DECLARE_GNODE_CLASS(GElement);
  GElement() = default;
  Owner<GRep> copy() const override { return Owner<GRep>(new GElement(*this)); }
protected:
  GElement(GElement const&) = default;
};
