/*
 * Copies what drawing needs out of a GArc; the angles are read for a bounded arc alone and stay 0
 * otherwise.
 */
#include "GraphUtil/Contexts/GContextArcDrawInfo.h"
#include "GNodes/Curves/GArc.h"
#include "GraphUtil/Views/GView.h"

GContextArcDrawInfo::GContextArcDrawInfo(GArc const& arc, GView const* view, int mode, Arr<double[3]>* points)
  : m_radius(arc.getRadius()), m_filled(arc.isFilled()), m_bounded(arc.isBound()), m_mode(mode), m_points(points) {
  arc.getCenter(m_center.data());
  if (m_bounded) arc.getAngRange(m_endParams);
  if (!points) return;
  points->clear();
  // The view is used here alone, and may be null in other modes or without points.
  if (mode == 0) arc.evaluateTessPnts(view->getLocalToPixelScale(), points, nullptr);
  else if (m_bounded) {
    for (int end : {0, 1}) arc.getEnd(end, *points->extend());
  }
}
