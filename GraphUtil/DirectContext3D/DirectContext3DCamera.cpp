/*
 * Moves a camera by a transform: the eye goes along as a point, both directions as vectors, and
 * the distances, extents and offsets are multiplied by the scale found.
 */
#include "GraphUtil/DirectContext3D/DirectContext3DCamera.h"

void DirectContext3DCamera::transform(Trf const& trf) {
  bool isMirrored = false;
  double scale = 1;  // stays for a transform that distorts
  trf.isConformal(&isMirrored, &scale);
  m_eyePosition = trf.transformPoint(m_eyePosition);
  m_viewDirection = trf.transformVector(m_viewDirection);
  m_upDirection = trf.transformVector(m_upDirection);
  // With scale 2, a target distance of 10 becomes 20.
  for (double* length : {&m_targetDistance, &m_horizontalExtent, &m_horizontalOffset, &m_verticalExtent,
                         &m_verticalOffset, &m_nearDistance, &m_farDistance})
    *length *= scale;
  if (isMirrored && m_projectionMethod == DirectContext3DProjectionMethod::Perspective)
    m_horizontalOffset = -m_horizontalOffset;
}
