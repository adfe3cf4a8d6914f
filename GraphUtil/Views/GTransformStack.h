#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "GraphUtil/Views/BoxToPage.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Trf4.h"

class GViewParameters;

// One level of nested coordinates, such as those of an instance, with all that drawing needs to get from there to the
// page.
struct GTransformStackEntry {
  Trf localToGlobal;
  double localScale = 1;    // product of the scales of all levels
  bool isMirrored = false;  // an odd number of levels mirrors
  ScaleControl scaleControl = ScaleControl_Model;
  // Derived from them and the view
  Trf4 globalToProj, localToProj, localToPage;
  Trf4 projToGlobal, projToLocal, pageToLocal;
  double localToProjScale = 1, localToPageScale = 1;
  Trf localToViewFrame, viewFrameToLocal, globalToLocal;
  BoxToPage boxToPage;
};

// The levels from the model down to the node that is being drawn. The first one is the view's own and stays.
class GTransformStack {
public:
  // The matrices that follow from it are out of date until initTransforms
  void pushLocalTrf(Trf const& trf, double scale, bool isMirroring, ScaleControl control);
  void popLocalTrf();
  void appendLocalTrf(Trf const& trf, double scale, bool isMirroring);  // moves the top level; this too
  void initTransforms(GViewParameters const& parameters);               // derives the top level

  int getLevel() const { return m_below.size(); }  // 0: the view's own

  // Of the top level
  Trf const& getLocalToGlobalTrf() const { return m_top.localToGlobal; }
  Trf const& getGlobalToLocalTrf() const { return m_top.globalToLocal; }
  Trf const& getLocalToViewFrameTrf() const { return m_top.localToViewFrame; }
  Trf const& getViewFrameToLocalTrf() const { return m_top.viewFrameToLocal; }
  Trf4 const& getGlobalToProjTrf() const { return m_top.globalToProj; }
  Trf4 const& getLocalToProjTrf() const { return m_top.localToProj; }
  Trf4 const& getLocalToPageTrf() const { return m_top.localToPage; }
  Trf4 const& getProjToGlobalTrf() const { return m_top.projToGlobal; }
  Trf4 const& getProjToLocalTrf() const { return m_top.projToLocal; }
  Trf4 const& getPageToLocalTrf() const { return m_top.pageToLocal; }
  BoxToPage const& getBoxToPage() const { return m_top.boxToPage; }
  ScaleControl getScaleControl() const { return m_top.scaleControl; }
  double getLocalScale() const { return m_top.localScale; }
  bool isMirrored() const { return m_top.isMirrored; }
  double getLocalToProjScale() const { return m_top.localToProjScale; }
  double getLocalToPageScale() const { return m_top.localToPageScale; }

private:
  GTransformStackEntry m_top;  // here and not in the array: every point that is drawn asks for it
  Arr<GTransformStackEntry> m_below;
};
