/*
 * Holds the transforms and scales of one view, with every transform kept beside the one for the
 * way back, so that readers take a stored one in either direction. The setters change this state,
 * and the getters hand out numbers or constant references without computing anything. A reference
 * therefore shows whatever a later setter puts there, and it lasts only as long as the object.
 */
#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/geometry/Trf4.h"

// How a view takes the model to the page, in three stages: global (model) coordinates, view frame, projection, page.
class GViewParameters {
public:
  void setGlobalToViewFrameParams(Trf const& trf, double viewScale);
  void setProjToPageTrf(Trf const& trf);
  // Stores the number alone: the two transforms between projection and page stay as they are.
  void setProjToPageScale(double scale) { m_projToPageScale = scale; }
  void setProjectionMethodType(ProjectionMethodType type);
  void setProjDist(double distance);  // perspective: from the eye to the projection plane

  ProjectionMethodType getProjectionMethodType() const { return m_projectionMethodType; }
  double getProjDist() const { return m_projDist; }
  double getGlobalToViewFrameScale() const { return m_viewScale; }
  // The same number as getGlobalToViewFrameScale, since the step to the projection adds no scale
  // here.
  double getGlobalToProjScale() const { return m_viewScale; }
  double getProjToPageScale() const { return m_projToPageScale; }
  Trf const& getGlobalToViewFrameTrf() const { return m_globalToViewFrame; }
  Trf const& getViewFrameToGlobalTrf() const { return m_viewFrameToGlobal; }
  Trf const& getGlobalToViewFrameTrfWithViewScale() const { return m_globalToScaledViewFrame; }
  Trf const& getViewFrameToGlobalTrfWithViewScale() const { return m_scaledViewFrameToGlobal; }
  Trf4 const& getViewFrameToProjTrf() const { return m_viewFrameToProj; }  // with the view scale
  Trf4 const& getProjToViewFrameTrf() const { return m_projToViewFrame; }
  Trf const& getProjToPageTrf() const { return m_projToPage; }
  Trf const& getPageToProjTrf() const { return m_pageToProj; }

private:
  void deriveProjection();
  ProjectionMethodType m_projectionMethodType = Projection_None;
  double m_projDist = 1, m_viewScale = 1, m_projToPageScale = 1;
  Trf m_globalToViewFrame, m_viewFrameToGlobal;
  Trf m_globalToScaledViewFrame, m_scaledViewFrameToGlobal;
  Trf4 m_viewFrameToProj, m_projToViewFrame;
  Trf m_projToPage, m_pageToProj;
};
