/*
 * Tests stored points against the planes that bound the view, and reports a comparison other than
 * GC_AtLeastOne or GC_All as invalid.
 */
#include "GNodes/Tree/GConditionClip.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/XYZ.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GConditionClip) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_aVertecies", &GConditionClip::m_aVertecies);
}

bool GConditionClip::isSatisfied(GFilterTestData const& data) const {
  Arr<double[3]> const& planes = data.getViewBoundaryPlanes();
  auto isInside = [&planes](double const* vertex) {
    // Entries go in pairs, point then normal, so a last one without a partner is ignored. A point
    // on a plane counts as inside, and without planes every point does.
    for (int i = 0; i + 1 < planes.size(); i += 2)
      if ((XYZ(vertex) - XYZ(planes[i])).dot(XYZ(planes[i + 1])) < 0) return false;
    return true;
  };
  // Without points GC_All answers true and GC_AtLeastOne false.
  switch (m_comp) {
  case GC_AtLeastOne: return std::any_of(m_aVertecies.begin(), m_aVertecies.end(), isInside);
  case GC_All: return std::all_of(m_aVertecies.begin(), m_aVertecies.end(), isInside);
  default: return reportInvalidComparison();
  }
}

Owner<GConditionBase> GConditionClip::clone() const {
  return Owner<GConditionBase>(new GConditionClip(m_comp, m_aVertecies));
}
