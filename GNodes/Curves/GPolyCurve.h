#pragma once
#include "GNodes/Curves/GCurve.h"
#include "platform/foundation/Arr.h"

// A chain of curves in order, perhaps filled. The pieces aren't sub-nodes, and the node has no parameter of its own.
class GPolyCurve : public GNode {
public:
  DECLARE_GNODE_CLASS(GPolyCurve);

  GPolyCurve() = default;
  Owner<GPolyCurve> copy() const { return Owner(new GPolyCurve(*this)); }  // the pieces lose their tags

  OwnerArr<GCurve>& curves() { return m_oGCurves; }
  OwnerArr<GCurve> const& curves() const { return m_oGCurves; }
  bool getFilled() const { return m_filled; }
  void setFilled(bool filled) { m_filled = filled; }

private:
  GPolyCurve(GPolyCurve const& other);

  bool m_filled = false;
  OwnerArr<GCurve> m_oGCurves;
};
