/*
 * Keeps what conditions ask about the view while a tree is walked. Direction and cut plane exist
 * in local coordinates, which transform carries along step by step, while a second cut plane
 * origin stays in model coordinates so that update can start afresh. The detail level is kept
 * twice as well: the view's own, and the one for the element being tested. Overrides and styles
 * are plain pointers that aren't owned, so they must live as long as detail levels are looked up.
 */
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Trf.h"
#include <algorithm>

namespace {

// Null clears the target, so no old coordinates stay behind.
void assign(double const* from, double (&to)[3]) {
  if (from) std::copy_n(from, 3, to);
  else std::fill_n(to, 3, 0.0);
}

}

GFilterTestData::GFilterTestData(ViewType type, double const* viewDir, double const* cutPlaneOrigin, bool useCutRep,
                                 ViewDetailLevel::Enum level, GraphicOverrides const* overrides,
                                 StyleSettings const* styles) {
  initWithData(type, viewDir, cutPlaneOrigin, useCutRep, level, overrides, styles);
}

void GFilterTestData::initWithData(ViewType type, double const* viewDir, double const* cutPlaneOrigin, bool useCutRep,
                                   ViewDetailLevel::Enum level, GraphicOverrides const* overrides,
                                   StyleSettings const* styles) {
  m_viewType = type;
  setViewDir(viewDir, cutPlaneOrigin);
  // Has to follow setViewDir, which has just filled m_cutPlaneOrigin, with zeros if the caller
  // gave null. Local and model coordinates start out the same.
  setCutPlaneOriginBase(m_cutPlaneOrigin);
  m_useCutRep = useCutRep;
  setViewDetailLevel(level);
  m_overrides = overrides;
  m_styles = styles;
}

int GFilterTestData::getValue(GCType param) const {
  switch (param) {
  case GCT_ViewType: return m_viewType;
  case GCT_DetailLevel: return m_detailLevel;
  // The one value that isn't kept here: it is the same for the whole process.
  case GCT_ViewMode: return GConditionBase::getViewModeType();
  case GCT_HiliteCode: return m_hiliteCode;
  default:
    dbgCrash("GraphUtil/GFilterTestData", "Unexpected parameter type requested from GFilterTestData::getValue()");
    return 0;
  }
}

bool GFilterTestData::getDirection(double* dir, double* origin) const {
  // Leaves dir and origin untouched, so callers must look at the result before they use them.
  if (!m_hasDirection) return false;
  if (dir) std::copy_n(m_viewDir, 3, dir);
  if (origin) std::copy_n(m_cutPlaneOrigin, 3, origin);
  return true;
}

void GFilterTestData::setViewDir(double const* dir, double const* origin) {
  // The flag, not the vector, tells whether a direction is known. Without it the getters hide the
  // cut plane origin too.
  m_hasDirection = dir;
  assign(dir, m_viewDir);
  assign(origin, m_cutPlaneOrigin);
}

void GFilterTestData::setCutPlaneOrigin(double const* origin) { assign(origin, m_cutPlaneOrigin); }
void GFilterTestData::setCutPlaneOriginBase(double const* origin) { assign(origin, m_cutPlaneOriginBase); }

void GFilterTestData::initCutPlaneOrigin(double const* origin) {
  setCutPlaneOrigin(origin);
  setCutPlaneOriginBase(origin);
}

void GFilterTestData::update(GView const& view) {
  view.getViewVectors(nullptr, nullptr, m_viewDir);
  m_hasDirection = true;
  // Starts from the model point and not from the present local one, so repeated calls don't add
  // up. A changed cut plane must therefore be set in the base too, or this overwrites it.
  view.getGlobalToLocalTrf().transformPoint(m_cutPlaneOriginBase, m_cutPlaneOrigin);
}

void GFilterTestData::transform(Trf const& trf) {
  // The direction is a vector and the origin a point, so a pure translation moves only the origin.
  trf.transformVector(m_viewDir, m_viewDir);
  trf.transformPoint(m_cutPlaneOrigin, m_cutPlaneOrigin);
}

void GFilterTestData::resetDetailLevel(GNode const* node) {
  // Back to the view's level first, or the last element's override would stay. With the view at
  // coarse and one node overridden to fine, the next node without an override gets coarse again.
  m_detailLevel = m_viewDetailLevel;
  if (!node || !m_overrides || !m_styles) return;
  if (auto const level = m_overrides->lookupDetailLevel(*m_styles, node->getGStyleId())) m_detailLevel = level;
}

void GFilterTestData::resetDetailLevel(ElementId categoryId) {
  m_detailLevel = m_viewDetailLevel;
  if (!categoryId.isValid() || !m_overrides || !m_styles) return;
  // A result of zero means no override, and the view's level stands.
  if (auto const level = m_overrides->lookupDetailLevel(categoryId, *m_styles)) m_detailLevel = level;
}
