#pragma once
#include "GNodes/Tree/GGroup.h"

// The graphics of a tag on an element. Where its test point is hidden, the tag is too.
class GGTag : public GGroup {
public:
  DECLARE_GNODE_CLASS(GGTag);
  GGTag() { setVisibleType(VisType_Tag); }

  double const (&getModelTestPoint() const)[3] { return m_modelTestPoint; }
  void setModelTestPoint(double const* point);
  bool getUseModelTestPoint() const { return m_bUseModelTestPoint; }
  void setUseModelTestPoint(bool on) { m_bUseModelTestPoint = on; }
  bool getSelectByModelTestPoint() const { return m_selectByModelTestPoint; }
  void setSelectByModelTestPoint(bool on) { m_selectByModelTestPoint = on; }
  bool shouldCheckVisibility() const { return m_bUseModelTestPoint && !isDetail(); }

protected:
  GGTag(GGTag const& other) = default;  // copies no sub-nodes
private:
  double m_modelTestPoint[3] = {};
  bool m_bUseModelTestPoint = true;
  bool m_selectByModelTestPoint = false;
};
