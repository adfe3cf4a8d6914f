#pragma once
#include "GraphUtil/Views/GTransformStack.h"
#include "GraphUtil/Views/GViewParameters.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/ViewLayout.h"

class GRep;
class GViewModelClipper;
class GViewPageClipper;
class Outline;
struct CRect;

// The view that a draw goes through: how coordinates get from the node being drawn (local) to the model (global) and
// the page, in which direction it looks, and what it shows. An application's view derives from it, sets everything in
// its constructor and calls setCombinedTrf last. Without that call, setProjectionMethodType or setProjToPageScale the
// picture stays empty, or nearly so. One thread at a time uses it; others draw with copies.
class GView {
public:
  CLASS_ALLOCATION;
  GView() = default;
  GView(GView const&) = default;  // shares nothing
  virtual ~GView() = default;
  virtual bool assertFullySpecified(bool) const { return true; }

  ViewType getViewType() const { return m_viewType; }
  ProjectionMethodType getProjectionMethodType() const { return m_parameters.getProjectionMethodType(); }
  bool isPerspective() const { return getProjectionMethodType() == Projection_Perspective; }
  double getProjDist() const { return m_parameters.getProjDist(); }
  double getNearDist() const { return m_nearDist; }
  // A ceiling plan: it shows the ceiling as a mirror on the floor would.
  bool getReflected() const { return m_reflected; }
  void setReflected(bool on) { m_reflected = on; }
  // So it draws the faces that look away from getViewVectors, and what is farthest hides the rest. Nothing else is
  // turned over. Perspective views aren't: the eye stands where it stands.
  bool isSeenFromBehind() const { return m_reflected && !isPerspective(); }
  // The node that is being drawn stands mirrored in the model: an odd number of the transforms around it mirror.
  bool getMirror() const { return m_stack.isMirrored(); }
  bool isRevealHiddenMode() const { return m_revealHiddenMode; }
  void setIsRevealHiddenMode(bool on) { m_revealHiddenMode = on; }
  BoundedSpace const& getBoundedSpace() const { return m_boundedSpace; }
  ViewLayout const& getViewLayout() const { return m_viewLayout; }
  void setViewLayout(ViewLayout const& layout) { m_viewLayout = layout; }
  bool isViewBroken() const { return m_viewLayout.numRegions() > 1; }
  int getViewRegionIndex() const { return m_viewRegionIndex; }
  ViewportRotation::Enum getViewportOrientation() const { return m_viewportOrientation; }
  void setViewportOrientation(ViewportRotation::Enum orientation) { m_viewportOrientation = orientation; }
  double getModelSizeForAdaptiveScaling() const { return m_modelSizeForAdaptiveScaling; }
  void getPageRect(double rect[2][3]) const;           // lower and upper corner
  void getLocalRect(double* low, double* high) const;  // the same corners in local coordinates
  void getProjectionPlaneOrigin(double* out) const;
  void getProjectionPlaneForward(double* out) const;

  // Unit vectors in local coordinates: to the right and up on the screen, and from the model towards the viewer. Each
  // may be null.
  void getViewVectors(double* right, double* up, double* dir) const;
  void getLocalEyePos(double* out) const;
  // The direction from the point to the eye; without perspective, the view's own
  void getViewDirThruPointInLocalCoords(double const* point, double* out) const;
  void getViewDirOrLocalEyePos(double* out) const;  // the eye in perspective views

  Trf const& getGlobalToViewFrameTrf() const { return m_parameters.getGlobalToViewFrameTrf(); }
  Trf const& getViewFrameToGlobalTrf() const { return m_parameters.getViewFrameToGlobalTrf(); }
  Trf const& getGlobalToViewFrameTrfWithViewScale() const {
    return m_parameters.getGlobalToViewFrameTrfWithViewScale();
  }
  Trf const& getViewFrameToGlobalTrfWithViewScale() const {
    return m_parameters.getViewFrameToGlobalTrfWithViewScale();
  }
  Trf const& getProjToPageTrf() const { return m_parameters.getProjToPageTrf(); }
  Trf const& getPageToProjTrf() const { return m_parameters.getPageToProjTrf(); }
  void getGlobalToViewFrameToPageWithoutPerspTrf(Trf& out) const;
  Trf const& getLocalToGlobalTrf() const { return m_stack.getLocalToGlobalTrf(); }
  Trf const& getGlobalToLocalTrf() const { return m_stack.getGlobalToLocalTrf(); }
  Trf const& getLocalToViewFrameTrf() const { return m_stack.getLocalToViewFrameTrf(); }
  Trf const& getViewFrameToLocalTrf() const { return m_stack.getViewFrameToLocalTrf(); }
  Trf4 const& getGlobalToProjTrf() const { return m_stack.getGlobalToProjTrf(); }
  Trf4 const& getProjToGlobalTrf() const { return m_stack.getProjToGlobalTrf(); }
  Trf4 const& getLocalToProjTrf() const { return m_stack.getLocalToProjTrf(); }
  Trf4 const& getProjToLocalTrf() const { return m_stack.getProjToLocalTrf(); }
  Trf4 const& getLocalToPageTrf() const { return m_stack.getLocalToPageTrf(); }
  Trf4 const& getPageToLocalTrf() const { return m_stack.getPageToLocalTrf(); }

  // Points, also of broken views. in may be out.
  void localToPage(double const* in, double* out) const;
  void pageToLocal(double const* in, double* out) const;
  void projToPage(double const* in, double* out) const { getProjToPageTrf().transformPoint(in, out); }
  void pageToProj(double const* in, double* out) const { getPageToProjTrf().transformPoint(in, out); }
  void projToPageOrigin(double* out) const;               // out may be null
  void projToDraft(double const* in, double* out) const;  // to where a broken view shows the point
  void draftToProj(double const* in, double* out) const;
  // Vectors. In perspective views only an attached one has an image.
  void localToPageVector(double const* in, double* out) const { getLocalToPageTrf().transformVector(in, out); }
  void pageToLocalVector(double const* in, double* out) const { getPageToLocalTrf().transformVector(in, out); }
  Err localToPagePointAndAttatchedVector(double const* point, double const* vector, double* outPoint,
                                         double* outVector) const;
  // Boxes, to the box round the image. An empty one stays empty.
  void localToGlobal(Outline const& in, Outline* out) const;
  void globalToLocal(Outline const& in, Outline* out) const;
  void localToPage(Outline const& in, Outline* out) const;  // empty when all of it lies behind the projection plane

  // Scales: page units a foot of the model, millimetres of the sheet a page unit, page units a foot of the sheet
  double globalToProjScale() const { return m_parameters.getGlobalToProjScale(); }
  double globalToViewFrameScale() const { return m_parameters.getGlobalToViewFrameScale(); }
  double projToPageScale() const { return m_parameters.getProjToPageScale(); }
  double localToProjScale() const { return m_stack.getLocalToProjScale(); }
  double localToPageScale() const { return m_stack.getLocalToPageScale(); }
  // The same for what is as far away as the point: it matters in perspective views. 0: behind the eye
  double localToPageScaleAt(XYZ const& point) const;
  // How far something may reach out of its box, in page units. The widest pens are 12 mm wide; and of symbols that keep
  // their size on the screen the box has only the place.
  double getPenReach() const;
  double pageToMMScale() const { return m_pageToMMScale; }
  double screenFtToPageScale() const { return 304.8 / m_pageToMMScale; }

  // How finely curves and faces are tessellated: pixels a local unit. Perspective views draw what is far away smaller;
  // the tessellation scale, set for each element, says how much: 1 at the projection plane.
  double getLocalToPixelScale() const { return localToPageScale() * m_tesselationScale; }
  double getPixelSizeInLocal() const { return 1 / getLocalToPixelScale(); }
  double getTesselationScale() const { return m_tesselationScale; }
  void setTesselationScale(double scale) { m_tesselationScale = scale; }
  void setTesselationScale(GRep const* rep);
  double getOutlineTesselationScale(Outline const& box) const;  // of a box in local coordinates

  // How much larger something must be in the model, at that point, to follow the scale control: at ScaleControl_Sheet
  // it keeps its size on the page, one unit of it being a page unit. dir, in which it is measured, matters in
  // perspective views only; null or zero: to the right. False: there is no such scale, *scale is 1. An adaptive scale
  // is written even when it is too large. scale may be null.
  bool computeScreenScale(ScaleControl control, XYZ const& point, double* scale, XYZ const* dir = nullptr) const;
  // The same with point, dir and scale of the model, not of the present node
  bool computeScreenGlobalScale(ScaleControl control, XYZ const& point, double* scale, XYZ const& dir) const;
  static double maxModelSizeForAdaptiveScaling() { return 1000; }
  static double screenScaleAtMaxModelSize() { return 2.5; }
  static double maxAdaptiveScreenScale(double modelSize) {
    return modelSize / maxModelSizeForAdaptiveScaling() * screenScaleAtMaxModelSize();
  }

  // How far from a thing the user may click: 2 mm on the sheet, in page units, and in the model near a point
  static double getScreenPickEps() { return 2; }
  double getPagePickEps() const { return getScreenPickEps() / m_pageToMMScale; }
  double getGlobalPickEps_NON_PERSPECTIVE() const {
    return getPagePickEps() / (projToPageScale() * globalToProjScale());
  }
  double getGlobalPickEps(XYZ const& point, XYZ const* dir) const;
  double getLocalPickEps(XYZ const* point, XYZ const* dir) const;  // both may be null

  // Adds the page's box round an element, or round a box of it in local coordinates, to out. False, and out stays:
  // there is nothing, all of it lies behind the projection plane, or the model clipper takes it away. That is asked for
  // model graphics only, not for details.
  bool getPageOutline(GRep const* rep, Outline* out) const;
  bool getPageOutline(GRep const* rep, Outline const& box, bool skipModelClip, Outline* out) const;
  bool getPageOutline(Outline const& box, bool isModel, bool isDetail, bool skipModelClip, Outline* out) const;
  // Whether the model clipper takes all of an element's box away.
  bool isClippedAway(GRep const& rep, Outline const& box) const { return m_clippers.model && findsClipped(rep, box); }
  // A quick way to estimate the page's rectangle round a local box. Null: this view has none.
  BoxToPage const* getBoxToPage() const {
    return getProjectionMethodType() == Projection_Parallel && m_viewRegionIndex != -1 ? &m_stack.getBoxToPage()
                                                                                       : nullptr;
  }
  // The pixels of the current page clip rectangle that the element may touch, perhaps none. False: also when there is
  // no such rectangle.
  bool getPageClippedRect(GRep const* rep, CRect& rect) const;

  // Replaces a box by the one round its image; an empty one stays empty. In perspective views only what lies in front
  // of the plane counts; forward shows into the view.
  static void transformOutlineFromGlobalToProjFast(ProjectionMethodType method, double const* planeOrigin,
                                                   double const* planeForward, Trf4 const& globalToProj, Outline& box);
  static void transformOrthoOutlineFromGlobalToProjFast(Trf4 const& globalToProj, Outline& box);

  // Into the coordinates of a nested node and out again. scale: that of trf. flipMirror: it is a mirroring one. The way
  // out leads to the level above, as it was.
  void pushLocalTrf(Trf const& trf, double scale, bool flipMirror, ScaleControl control);
  void pushLocalTrf(Trf const* trf, double scale, bool flipMirror, ScaleControl control) {
    pushLocalTrf(*trf, scale, flipMirror, control);
  }
  void popLocalTrf(bool flipMirror);
  void appendLocalTrf(Trf const& trf);  // moves the present level
  void appendLocalTrf(Trf const* trf) { appendLocalTrf(*trf); }
  // How deep it is in such coordinates. Whoever catches an exception that has skipped the ways out returns there.
  int getLevel() const { return m_stack.getLevel(); }
  void returnToLevel(int level);
  // Whether trf may be pushed: a rotation with one scale, which is 1 unless allowScaling is set.
  static bool validateTrf(Trf const& trf, bool allowScaling, double* scale, bool* mirrored);
  static bool validateTrf(Trf const* trf, bool allowScaling, double* scale, bool* mirrored) {
    return validateTrf(*trf, allowScaling, scale, mirrored);
  }

  // What the view shows of the model, and where on the page. Both may be null; the setters take them over.
  GViewModelClipper const* getModelClipper() const { return m_clippers.model.get(); }
  GViewModelClipper* getModelClipperForWrite() const { return m_clippers.model.get(); }
  Owner<GViewModelClipper> acquireModelClipper() const;  // gives it up
  // Leaves out what lies wholly outside. What reaches beyond is cut only under a command that says so: after the
  // viewport's begin, Drawer::clippingNode()->setModelClipping(true) and Drawer::drawClippingNode(). Shadows need the
  // view's own planes before those of a section, see ShadowVolumeUtil.h. Flat perspective views need that command and a
  // clipper with the projection plane: without them, what lies behind the eye is drawn upside down.
  void setModelClipper(GViewModelClipper* clipper);
  GViewPageClipper const* getPageClipper() const { return m_clippers.page.get(); }
  GViewPageClipper* getPageClipperForWrite() const;  // makes one when there is none
  void setPageClipper(GViewPageClipper* clipper);
  // Null when there is none; in copied views an empty one
  Outline2d const* getCurPageClipRect() const;
  void setCurPageClipRect(Outline2d const& rect);

protected:
  GViewParameters& viewParameters() { return m_parameters; }
  void setViewType(ViewType type) { m_viewType = type; }
  void setProjectionMethodType(ProjectionMethodType type) { m_parameters.setProjectionMethodType(type); }
  void setProjDist(double distance) { m_parameters.setProjDist(distance); }
  void setProjectionPlane(double const origin[3], double const forward[3]);
  void setNearDist(double distance) { m_nearDist = distance; }
  void setPageToMMScale(double mmPerPageUnit) { m_pageToMMScale = mmPerPageUnit; }
  void setPageRect(double const low[3], double const high[3]);
  // -1: points go through the layout of a broken view
  void setViewRegionIndex(int index) { m_viewRegionIndex = index; }
  void setBoundedSpace(BoundedSpace const& space) { m_boundedSpace = space; }
  void setModelSizeForAdaptiveScaling(double size) { m_modelSizeForAdaptiveScaling = size; }
  ViewLayout& getViewLayout() { return m_viewLayout; }
  void setCombinedTrf();    // everything else follows from what was set
  void cacheViewVectors();  // of that, only the directions and the eye in local coordinates

  // Makes a local box the page's one round it, and adds that to out. False: all of it lies behind the projection plane.
  bool calculateOutline(Outline& box, Outline* out) const;
  double getGlobalPickEpsPerspective(XYZ const& point, XYZ const* dir) const;
  double getLocalPickEpsPerspective(XYZ const* point, XYZ const* dir) const;

private:
  struct Clippers {
    Clippers();
    Clippers(Clippers const& other);  // deep. There is always a page clipper in a copy
    ~Clippers();
    Owner<GViewModelClipper> model;
    Owner<GViewPageClipper> page;
  };

  bool findsClipped(GRep const& rep, Outline const& box) const;
  void localToBrokenPage(double const* in, double* out) const;
  void brokenPageToLocal(double const* in, double* out) const;
  bool findScreenScale(ScaleControl control, Trf4 const& toPage, double toPageScale, XYZ const& point, XYZ dir,
                       double* scale) const;

  ViewType m_viewType = VT_Undefined;
  double m_pageToMMScale = 1;
  GViewParameters m_parameters;
  GTransformStack m_stack;
  bool m_reflected = false;
  BoundedSpace m_boundedSpace;
  int m_viewRegionIndex = 0;
  ViewLayout m_viewLayout;
  XYZ m_viewVectors[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  XYZ m_localEyePos;
  XYZ m_projectionPlaneOrigin, m_projectionPlaneForward;
  double m_nearDist = 1;
  double m_tesselationScale = 1;
  XYZ m_pageRect[2];
  double m_modelSizeForAdaptiveScaling = 1000;
  ViewportRotation::Enum m_viewportOrientation = ViewportRotation::None;
  mutable Clippers m_clippers;
  bool m_revealHiddenMode = false;
};

inline void GView::localToPage(double const* in, double* out) const {
  if (isViewBroken()) localToBrokenPage(in, out);
  else getLocalToPageTrf().transformPoint(in, out);
}
inline void GView::pageToLocal(double const* in, double* out) const {
  if (isViewBroken()) brokenPageToLocal(in, out);
  else getPageToLocalTrf().transformPoint(in, out);
}

// Which commands work in perspective views
bool enableWorkInPerspective();
bool enableValidWorkInPerspective();
bool enableEditingInPerspective();  // while false, tags aren't drawn there
