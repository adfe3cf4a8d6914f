/*
 * Works out from where a node is seen and how long things appear on the display, so that
 * silhouettes can be chosen. The constructors take this from a view, or from a bare direction or
 * eye point; getViewDirThroughPoint and getDisplayDistance then answer from the stored fields. A
 * point or projection that can't be used ends in initializeFieldsOnFailure, which leaves a
 * parallel view along X that asks for no silhouette to be skipped. A null view only causes a
 * warning, and the fields keep their defaults.
 */
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <algorithm>

static constexpr char s_source[] = "GraphUtil/SilhouetteViewInfo";
static constexpr char s_invalidInput[] = "Invalid input for SilhouetteViewInfo constructor.";

SilhouetteViewInfo::SilhouetteViewInfo(GView const* view, bool skipLocallyHiddenSils, bool skipSmallSils, bool pushSils,
                                       double minSilDisplayLen)
  : m_skipLocallyHiddenSils(skipLocallyHiddenSils), m_skipSmallSils(skipSmallSils), m_pushSils(pushSils),
    m_minSilDisplayLen(minSilDisplayLen) {
  // Has to come first: it sets the projection type that the next test reads.
  if (view) setView(*view);
  if (view && m_projectionType != Projection_None) {
    m_localToPageTrf = view->getLocalToPageTrf();
    m_localToPageScale = view->localToPageScale();
  } else dbgWarn(8, s_source, s_invalidInput);
}

// The page transform isn't taken from the view here. m_measuresByScale keeps getDisplayDistance
// from using it, also in perspective.
SilhouetteViewInfo::SilhouetteViewInfo(GView const* view, double localToPageScale, bool skipLocallyHiddenSils,
                                       bool usesVhlr, bool usesLod, int lod)
  : m_localToPageScale(localToPageScale), m_skipLocallyHiddenSils(skipLocallyHiddenSils), m_skipSmallSils(true),
    m_pushSils(true), m_measuresByScale(true), m_minSilDisplayLen(2), m_usesVhlr(usesVhlr), m_usesLod(usesLod),
    m_lod(lod) {
  if (view) setView(*view);
  else dbgWarn(8, s_source, s_invalidInput);
}

SilhouetteViewInfo::SilhouetteViewInfo(double const* point, ProjectionMethodType projection, bool skipLocallyHiddenSils,
                                       bool skipSmallSils, bool pushSils, double minSilDisplayLen)
  : m_toViewerDir(), m_projectionType(projection), m_skipLocallyHiddenSils(skipLocallyHiddenSils),
    m_skipSmallSils(skipSmallSils), m_pushSils(pushSils), m_minSilDisplayLen(minSilDisplayLen) {
  if (!point) initializeFieldsOnFailure(s_invalidInput);
  else if (projection == Projection_Parallel) setDirection(point);
  else if (projection != Projection_Perspective)
    initializeFieldsOnFailure("Invalid projType input for SilhouetteViewInfo constructor.");
  else if (skipSmallSils)
    initializeFieldsOnFailure(
        "skipSmallSils must be false for a perspective view in this SilhouetteViewInfo constructor.");
  else m_eyePosition = XYZ(point);
}

void SilhouetteViewInfo::setDirection(double const* direction) {
  if (vecUnit(direction, m_toViewerDir.data()) != ErrNone) return initializeFieldsOnFailure(s_invalidInput);
  XYZ const right = getOrientedOrthoVecFrom(m_toViewerDir);
  // The viewer's direction becomes the third axis and the origin stays in place.
  // m_localToPageScale remains 1, so display distances are the node's own lengths.
  m_localToPageTrf = Trf(right, m_toViewerDir.cross(right), m_toViewerDir, XYZ());
}

void SilhouetteViewInfo::setView(GView const& view) {
  view.getLocalEyePos(m_eyePosition.data());
  view.getViewVectors(nullptr, nullptr, m_toViewerDir.data());
  if (view.isSeenFromBehind()) m_toViewerDir = -m_toViewerDir;
  m_projectionType = view.getProjectionMethodType();
}

void SilhouetteViewInfo::initializeFieldsOnFailure(char const* message) {
  dbgWarn(8, s_source, "%s", message);
  m_toViewerDir = XYZ(1, 0, 0);
  m_projectionType = Projection_Parallel;
  m_skipLocallyHiddenSils = m_skipSmallSils = false;
  m_minSilDisplayLen = 0;
}

void SilhouetteViewInfo::getViewDirThroughPoint(double const* point, double* direction) const {
  XYZ result = m_toViewerDir;
  if (m_projectionType == Projection_Perspective) {
    // At the eye itself there is no direction to it, so X stands in. Elsewhere it is the unit
    // vector from the point to the eye: eye (0, 0, 10) and point (0, 0, 4) give (0, 0, 1).
    if (vecAlmostEqual(point, m_eyePosition.data())) result = XYZ(1, 0, 0);
    else (m_eyePosition - XYZ(point)).unit(&result);
  }
  // Written last, so direction may be the same array as point.
  std::copy_n(result.data(), 3, direction);
}

double SilhouetteViewInfo::getDisplayDistance(double const* p, double const* q) const {
  if (!p || !q) {
    dbgWarn(8, s_source, "Invalid input for SilhouetteViewInfo::getDisplayPixelDistance.");
    return 0;
  }
  // This is the distance in space, not shortened for lines that run towards the viewer. Points (0,
  // 0, 0) and (3, 4, 0) at a scale of 0.5 are 2.5 apart.
  if (m_projectionType == Projection_Parallel || m_measuresByScale) return vecDist(p, q) * m_localToPageScale;
  if (m_projectionType == Projection_Perspective)
    return (m_localToPageTrf.transformPoint(XYZ(p)) - m_localToPageTrf.transformPoint(XYZ(q))).length();
  dbgWarn(8, s_source, "Unexpected ProjectionMethodType.");
  return 0;
}
