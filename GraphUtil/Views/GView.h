#pragma once
#include "GraphUtil/Views/GTransformStack.h"
#include "GraphUtil/Views/GViewParameters.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ViewLayout.h"

// The view that a draw goes through: how coordinates get from the node being drawn (local) to the model (global) and the page, and in which direction
// it looks. An application's view derives from it, sets everything in its constructor and calls setCombinedTrf last. One thread at a time uses it;
// others draw with copies.
class GView {
public:
  CLASS_ALLOCATION;
  GView() = default;
  GView(GView const&) = default;                                     // shares nothing
  virtual ~GView() = default;

  ViewType getViewType() const { return m_viewType; }
  ProjectionMethodType getProjectionMethodType() const { return m_parameters.getProjectionMethodType(); }
  double getProjDist() const { return m_parameters.getProjDist(); }
  double getNearDist() const { return m_nearDist; }
  bool getReflected() const { return m_reflected; }
  void setReflected(bool on) { m_reflected = on; }
  bool getMirror() const { return m_mirror; }                        // an odd number of mirrored levels
  BoundedSpace const& getBoundedSpace() const { return m_boundedSpace; }
  ViewLayout const& getViewLayout() const { return m_viewLayout; }
  void setViewLayout(ViewLayout const& layout) { m_viewLayout = layout; }
  bool isViewBroken() const { return m_viewLayout.numRegions() > 1; }
  int getViewRegionIndex() const { return m_viewRegionIndex; }
  ViewportRotation::Enum getViewportOrientation() const { return m_viewportOrientation; }
  void setViewportOrientation(ViewportRotation::Enum orientation) { m_viewportOrientation = orientation; }
  double getModelSizeForAdaptiveScaling() const { return m_modelSizeForAdaptiveScaling; }
  void getPageRect(double rect[2][3]) const;                         // lower and upper corner
  void getProjectionPlaneOrigin(double* out) const;
  void getProjectionPlaneForward(double* out) const;

  // Unit vectors in local coordinates: to the right and up on the screen, and from the model towards the viewer. Each may be null.
  void getViewVectors(double* right, double* up, double* dir) const;
  void getLocalEyePos(double* out) const;
  void getViewDirThruPointInLocalCoords(double const* point, double* out) const;   // from the point to the eye, or the view direction
  void getViewDirOrLocalEyePos(double* out) const;                   // the eye in perspective views

  Trf const& getProjToPageTrf() const { return m_parameters.getProjToPageTrf(); }
  Trf const& getPageToProjTrf() const { return m_parameters.getPageToProjTrf(); }
  Trf const& getLocalToGlobalTrf() const { return m_stack.top().localToGlobal; }
  Trf const& getGlobalToLocalTrf() const { return m_stack.top().globalToLocal; }
  Trf4 const& getLocalToPageTrf() const { return m_stack.top().localToPage; }
  Trf4 const& getPageToLocalTrf() const { return m_stack.top().pageToLocal; }
  Trf const& getLocalToViewFrameTrf() const { return m_stack.top().localToViewFrame; }
  Trf const& getViewFrameToLocalTrf() const { return m_stack.top().viewFrameToLocal; }

  // Points, also of broken views. in may be out.
  void localToPage(double const* in, double* out) const;
  void pageToLocal(double const* in, double* out) const;

  // Scales: page units a foot of the model, millimetres of the sheet a page unit, page units a foot of the sheet
  double globalToProjScale() const { return m_parameters.getGlobalToProjScale(); }
  double globalToViewFrameScale() const { return m_parameters.getGlobalToViewFrameScale(); }
  double projToPageScale() const { return m_parameters.getProjToPageScale(); }
  double localToProjScale() const { return m_stack.top().localToProjScale; }
  double localToPageScale() const { return m_stack.top().localToPageScale; }
  double pageToMMScale() const { return m_pageToMMScale; }
  double screenFtToPageScale() const { return 304.8 / m_pageToMMScale; }

  // How much larger something must be in the model, at that point, to follow the scale control: at ScaleControl_Sheet it keeps its size on the page,
  // one unit of it being a page unit. dir, in which it is measured, matters in perspective views only; null: to the right.
  // False: there is no such scale, *scale is 1. An adaptive scale is written even when it is too large. scale may be null.
  bool computeScreenScale(ScaleControl control, XYZ const& point, double* scale, XYZ const* dir = nullptr) const;
  static double maxModelSizeForAdaptiveScaling() { return 1000; }
  static double screenScaleAtMaxModelSize() { return 2.5; }
  static double maxAdaptiveScreenScale(double modelSize) { return modelSize / maxModelSizeForAdaptiveScaling() * screenScaleAtMaxModelSize(); }

  // Into the coordinates of a nested node and out again. scale: that of trf. flipMirror: it is a mirroring one.
  void pushLocalTrf(Trf const& trf, double scale, bool flipMirror, ScaleControl control);
  void popLocalTrf(bool flipMirror);
  void appendLocalTrf(Trf const& trf);                               // moves the present level

protected:
  GViewParameters& viewParameters() { return m_parameters; }
  void setViewType(ViewType type) { m_viewType = type; }
  void setProjectionMethodType(ProjectionMethodType type) { m_parameters.setProjectionMethodType(type); }
  void setProjDist(double distance) { m_parameters.setProjDist(distance); }
  void setProjectionPlane(double const origin[3], double const forward[3]);
  void setNearDist(double distance) { m_nearDist = distance; }
  void setPageToMMScale(double mmPerPageUnit) { m_pageToMMScale = mmPerPageUnit; }
  void setPageRect(double const low[3], double const high[3]);
  void setViewRegionIndex(int index) { m_viewRegionIndex = index; }  // -1: points go through the layout of a broken view
  void setBoundedSpace(BoundedSpace const& space) { m_boundedSpace = space; }
  void setModelSizeForAdaptiveScaling(double size) { m_modelSizeForAdaptiveScaling = size; }
  void setCombinedTrf();                                             // everything else follows from what was set

private:
  void cacheViewVectors();
  ViewType m_viewType = VT_Undefined;
  double m_pageToMMScale = 1;
  GViewParameters m_parameters;
  GTransformStack m_stack;
  bool m_reflected = false;
  BoundedSpace m_boundedSpace;
  int m_viewRegionIndex = 0;
  ViewLayout m_viewLayout;
  Arr<ScaleControl> m_scaleControls{ScaleControl_Model};             // of each level
  bool m_mirror = false;
  XYZ m_viewVectors[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  XYZ m_localEyePos;
  XYZ m_projectionPlaneOrigin, m_projectionPlaneForward;
  double m_nearDist = 1;
  XYZ m_pageRect[2];
  double m_modelSizeForAdaptiveScaling = 1000;
  ViewportRotation::Enum m_viewportOrientation = ViewportRotation::None;
};
