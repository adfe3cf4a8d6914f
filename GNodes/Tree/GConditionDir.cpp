/*
 * Compares the view direction with a stored unit direction. isSatisfied first settles the views
 * for which the question has no meaning, then lets comparesWith do the geometry and applies the
 * negation to its result. Derived conditions can call comparesWith themselves and negate a larger
 * expression. Both directions must be in the same coordinates, so transform has to follow the node
 * that the condition belongs to.
 */
#include "GNodes/Tree/GConditionDir.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GConditionDir) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_dir", &GConditionDir::m_dir);
  list.member("m_negateDirCondition", &GConditionDir::m_negateDirCondition);
}

namespace {

// Older files have conditions of these classes. They work as their base class does, and their copies are of that.
#define OLD_DIR_CONDITION(Class)       \
  class Class : public GConditionDir { \
  public:                              \
    DECLARE_RUNTIME_CLASS(Class);      \
  };                                   \
  DEFINE_STORED_CLASS(Class) {         \
    list.base<GConditionDir>();        \
    list.version(2);                   \
  }
OLD_DIR_CONDITION(GConditionDirection)
OLD_DIR_CONDITION(GConditionHemisphere)
#undef OLD_DIR_CONDITION

constexpr double angularTol = gfx::degree / 10;
constexpr double cos45 = 0.7071067811865476;

void makeUnit(double const* dir, double* unit, bool quiet) {
  if (vecUnit(dir, unit) && !quiet) dbgWarn(8, "GraphUtil/GCondition", "vecUnit() failed");
}

}

GConditionDir::GConditionDir(GCComp comp, double const* dir, bool negate, bool quiet)
  : GConditionBase(comp), m_negateDirCondition(negate) {
  makeUnit(dir, m_dir, quiet);
}

bool GConditionDir::isSatisfied(GFilterTestData const& data) const {
  bool const isForAnyView = m_comp == GC_SameHemisphere || m_comp == GC_OppositeHemisphere ||
                            m_comp == GC_AzimuthSameQuadrant || m_comp == GC_AzimuthOppositeQuadrant;
  if (data.getViewDirIsGeneric() && !isForAnyView) return m_negateDirCondition;
  // An unknown direction fails whether negated or not; only a real comparison is turned round by
  // the flag.
  return data.getViewDir() && comparesWith(data) != m_negateDirCondition;
}

// Callers check first that getViewDir isn't null. A comparison that directions don't know, such as
// GC_Less, ends in the default branch and gives false without a report.
bool GConditionDir::comparesWith(GFilterTestData const& data) const {
  XYZ const dir(m_dir);
  XYZ view(data.getViewDir());
  // A reflected plan counts as looking the opposite way, for every comparison below.
  if (data.getReflected()) view = -view;
  switch (m_comp) {
  // For unit vectors near a right angle the dot product is about the deviation in radians. Views
  // within the tolerance of perpendicular are thus in neither hemisphere.
  case GC_NotEqual: return std::abs(view.dot(dir)) < angularTol;
  case GC_SameHemisphere: return view.dot(dir) >= angularTol;
  case GC_OppositeHemisphere: return view.dot(dir) <= -angularTol;
  case GC_AzimuthSameQuadrant:
  case GC_AzimuthOppositeQuadrant: {
    view.z = 0;
    // A view straight up or down has nothing left once z is dropped, so it has no azimuth and is
    // in neither quadrant.
    if (view.unit(&view)) return false;
    double const cosine = m_comp == GC_AzimuthSameQuadrant ? view.dot(dir) : -view.dot(dir);
    // The border belongs to the quadrant in spite of rounding: view (1, 1, -1) flattens to about
    // (0.707, 0.707, 0), and with direction (1, 0, 0) the cosine is just cos45.
    return cosine > cos45 || almostEqual(cosine, cos45);
  }
  default: {
    int const sense = vecsAreParallel(view.data(), m_dir);
    return (sense == 1 && (m_comp == GC_Parallel || m_comp == GC_ParOrAnti)) ||
           (sense == -1 && (m_comp == GC_AntiParallel || m_comp == GC_ParOrAnti));
  }
  }
}

void GConditionDir::transform(Trf const& trf) {
  trf.transformVector(m_dir, m_dir);
  // The transform may scale, and the comparisons rely on length 1.
  makeUnit(m_dir, m_dir, false);
}

Owner<GConditionBase> GConditionDir::clone() const {
  return Owner<GConditionBase>(new GConditionDir(m_comp, m_dir, m_negateDirCondition, false));
}

void GConditionDir::dump(ADumpContext& out) const {
  GConditionBase::dump(out);
  out.printf("%s  dir=(%g, %g, %g) ", m_negateDirCondition ? "negated" : "non-negated", m_dir[0], m_dir[1], m_dir[2]);
}
