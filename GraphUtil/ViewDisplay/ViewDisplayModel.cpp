/*
 * Clamps percentages and compares display models, first by the fields that recorded graphics
 * depend on, then by the rest.
 */
#include "GraphUtil/ViewDisplay/ViewDisplayModel.h"
#include <algorithm>

bool ViewDisplayModel::fixPercentageValue(int& value) {
  int const given = value;
  value = std::clamp(value, 0, 100);
  return value != given;
}

bool ViewDisplayModel::graphicCacheRelatedFieldsAreEqual(ViewDisplayModel const& other) const {
  return m_edges == other.m_edges && m_transparency == other.m_transparency &&
         m_enableSilhouettes == other.m_enableSilhouettes &&
         m_silhouetteEdgesGStyleId == other.m_silhouetteEdgesGStyleId &&
         m_bShowSurfacePatterns == other.m_bShowSurfacePatterns && m_showHiddenLinesVal == other.m_showHiddenLinesVal;
}
// The temporary detail level takes no part in either comparison, so two models that differ just in
// it count as equal.
bool ViewDisplayModel::operator==(ViewDisplayModel const& other) const {
  return graphicCacheRelatedFieldsAreEqual(other) && m_surfaces == other.m_surfaces &&
         m_smoothEdges == other.m_smoothEdges;
}
