#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/geometry/Trf4.h"

class GView;

// From where silhouettes are looked for, and which of them are wanted. All in the coordinates of the node that is
// drawn.
class SilhouetteViewInfo {
public:
  // A view. Lengths on the display are those on the page
  explicit SilhouetteViewInfo(GView const* view = nullptr, bool skipLocallyHiddenSils = false,
                              bool skipSmallSils = false, bool pushSils = false, double minSilDisplayLen = 2);
  // The same for drawing at a level of detail. Small silhouettes are skipped, the others are moved towards the viewer;
  // lengths on the display are measured by the scale
  SilhouetteViewInfo(GView const* view, double localToPageScale, bool skipLocallyHiddenSils, bool usesVhlr,
                     bool usesLod, int lod);
  // A direction towards the viewer (parallel), or the eye (perspective; small silhouettes can't be skipped)
  SilhouetteViewInfo(double const* point, ProjectionMethodType projection, bool skipLocallyHiddenSils,
                     bool skipSmallSils, bool pushSils, double minSilDisplayLen);

  double const* getToViewerDir() const { return m_toViewerDir.data(); }
  double const* getEyePosition() const { return m_eyePosition.data(); }
  ProjectionMethodType getProjectionType() const { return m_projectionType; }
  Trf4 const& getLocalToPageTrf() const { return m_localToPageTrf; }
  double getLocalToPageScale() const { return m_localToPageScale; }
  bool skipLocallyHiddenSils() const { return m_skipLocallyHiddenSils; }
  bool skipSmallSils() const { return m_skipSmallSils; }
  bool pushSils() const { return m_pushSils; }
  double getMinSilDisplayLen() const { return m_minSilDisplayLen; }
  bool usesVhlr() const { return m_usesVhlr; }
  bool usesLod() const { return m_usesLod; }
  int lod() const { return m_lod; }

  void getViewDirThroughPoint(double const* point, double* direction) const;
  double getDisplayDistance(double const* p, double const* q) const;

private:
  void setView(GView const& view);
  void setDirection(double const* direction);
  void initializeFieldsOnFailure(char const* message);
  XYZ m_toViewerDir{1, 0, 0};
  XYZ m_eyePosition;
  ProjectionMethodType m_projectionType = Projection_Parallel;
  Trf4 m_localToPageTrf;
  double m_localToPageScale = 1;
  bool m_skipLocallyHiddenSils;
  bool m_skipSmallSils;
  bool m_pushSils;
  bool m_measuresByScale = false;
  double m_minSilDisplayLen;
  bool m_usesVhlr = false;
  bool m_usesLod = false;
  int m_lod = 0;
};
