#pragma once
#include "GNodes/Tree/GGroup.h"

class Outline;
class ViewportInfoBase;

// The box around a viewport on a sheet. Its sub-nodes are the handles that stretch it.
class GViewportBox : public GGroup {
public:
  DECLARE_GNODE_CLASS(GViewportBox);
  GViewportBox(ViewportInfoBase const& info, double const* viewportOffset, bool showStretchHandles,
               double viewportStretch, Outline const& extraBox);
  ~GViewportBox() override;

  void computeOutline(Outline* outline) const;  // of the viewport and the extra box, with a small margin
  bool showOutline() const;
  ViewportInfoBase const* getViewportInfo() const { return m_pViewPortInfo.get(); }  // null: it couldn't be read

protected:
  GViewportBox();
  GViewportBox(GViewportBox const& other);  // copies no handles
private:
  bool showStretchHandles() const { return m_showStretchHandles; }
  double m_viewportOffset[3] = {};
  double m_viewportStretch = 1;
  bool m_showStretchHandles = false;
  Owner<Outline> m_oExtraBox;  // null: none
  Owner<ViewportInfoBase> m_pViewPortInfo;
};
