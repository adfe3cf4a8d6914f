#include "GNodes/Tree/GConditionBase.h"
#include "GNodes/Tree/GConditionClip.h"
#include "GNodes/Tree/GConditionCut.h"
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GConditionSelected.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "platform/foundation/Angles.h"
#include "platform/foundation/Diagnostics.h"
#include "platform/foundation/DumpContext.h"
#include "platform/foundation/MemberList.h"
#include "platform/foundation/Trf.h"
#include "platform/foundation/Vec.h"
#include <algorithm>
#include <span>

DEFINE_STORED_CLASS(GConditionBase) {
  list.base<AObject>();
  list.version(1);
  list.member("m_comp", &GConditionBase::m_comp);
}

DEFINE_STORED_CLASS(GConditionInt) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_param", &GConditionInt::m_param);
  list.member("m_value", &GConditionInt::m_value);
}

DEFINE_STORED_CLASS(GConditionDir) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_dir", &GConditionDir::m_dir);
  list.member("m_negateDirCondition", &GConditionDir::m_negateDirCondition);
}

DEFINE_STORED_CLASS(GConditionCut) {
  list.base<GConditionDir>();
  list.version(2);
  list.member("m_rangeLo", &GConditionCut::m_rangeLo);
  list.member("m_rangeHi", &GConditionCut::m_rangeHi);
  list.upgrade(1, [](GConditionCut& cut) {
    double const up[3] = {0, 0, 1};
    if (cut.m_comp != GC_Parallel || vecsAreParallel(cut.m_dir, up) != -1) return;
    cut.m_comp = GC_AntiParallel;
    std::copy_n(up, 3, cut.m_dir);
  });
}

DEFINE_STORED_CLASS(GConditionClip) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_aVertecies", &GConditionClip::m_aVertecies);
}

DEFINE_STORED_CLASS(GConditionSelected) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_dbViewId", &GConditionSelected::m_dbViewId);
}

namespace {

// Older files have conditions of these classes. They work as their base classes do, and their copies are of those.
#define OLD_INT_CONDITION(Class, oldValue, param)                    \
  class Class : public GConditionInt {                               \
  public:                                                            \
    DECLARE_RUNTIME_CLASS(Class);                                    \
  private:                                                           \
    std::int32_t oldValue = 0;                                       \
  };                                                                 \
  DEFINE_STORED_CLASS(Class) {                                       \
    list.base<GConditionInt>();                                      \
    list.version(2);                                                 \
    list.member(#oldValue, &Class::oldValue);                        \
    list.upgrade(1, [](Class& old) {                                 \
      old.setParamType(param);                                       \
      old.setValue(old.oldValue);                                    \
    });                                                              \
  }
OLD_INT_CONDITION(GConditionViewType, m_test, GCT_ViewType)
OLD_INT_CONDITION(GConditionVModeType, m_viewModeType, GCT_ViewMode)
OLD_INT_CONDITION(GConditionViewDetailLevel, m_detailLevel, GCT_DetailLevel)
#undef OLD_INT_CONDITION

#define OLD_DIR_CONDITION(Class)                                     \
  class Class : public GConditionDir {                               \
  public:                                                            \
    DECLARE_RUNTIME_CLASS(Class);                                    \
  };                                                                 \
  DEFINE_STORED_CLASS(Class) {                                       \
    list.base<GConditionDir>();                                      \
    list.version(2);                                                 \
  }
OLD_DIR_CONDITION(GConditionDirection)
OLD_DIR_CONDITION(GConditionHemisphere)
#undef OLD_DIR_CONDITION

constexpr double angularTol = gfx::degree / 10;
constexpr double cos45 = 0.7071067811865476;

// For dumps. Null: the value has no name.
constexpr char const* compNames[] = {"!=", "<", "<=", "==", ">=", ">", "PARALLEL", "ANTIPARALLEL", "PARORANTI", nullptr, "SAME_HEMISPHERE",
                                     "OPPOSITE_HEMISPHERE", "AT_LEAST_ONE", "ALL", "GC_AZIMUTH_SAME_QUADRANT", "GC_AZIMUTH_OPPOSITE_QUADRANT"};
constexpr char const* typeNames[] = {"NONE", "VTYPE", "VID", "VSCALE", "DIRECTION", "HEMISPHERE", "VMODETYPE", "HILITECODE"};
constexpr char const* viewTypeNames[] = {"VT_Undefined", "VT_Plan", "VT_RPlan", nullptr, "VT_3d", "VT_Schedule", "VT_Drafting", "VT_Project",
                                         "VT_Report", nullptr, "VT_AnonDrafting", "VT_Legend", "VT_SystemNavigator"};
constexpr char const* detailLevelNames[] = {"VDL_Undefined", "VDL_Coarse", "VDL_Medium", "VDL_Fine"};

char const* nameOf(std::span<char const* const> names, int value) {
  return value >= 0 && value < int(names.size()) ? names[std::size_t(value)] : nullptr;
}

char const* orError(char const* name) { return name ? name : "ERROR"; }

void makeUnit(double const* dir, double* unit, bool quiet) {
  if (vecUnit(dir, unit) && !quiet) dbgWarn(8, "GraphUtil/GCondition", "vecUnit() failed");
}

bool reportInvalidComparison() {
  dbgCrash("GraphUtil/GCondition", "Invalid GCondition");
  return false;
}

}

GViewModeType GConditionBase::m_sViewMode{};

void GConditionBase::setRange(double const*) { dbgWarn(8, "GraphUtil/GCondition", "setRange not implemented for this GCondition"); }

void GConditionBase::dump(ADumpContext& out) const { out.printf("(%s, %s) ", debugGetClassName(), orError(nameOf(compNames, m_comp))); }

bool GConditionInt::isSatisfied(GFilterTestData const& data) const {
  int const value = data.getValue(m_param);
  switch (m_comp) {
  case GC_Equal: return value == m_value;
  case GC_NotEqual: return value != m_value;
  default: return reportInvalidComparison();
  }
}

Owner<GConditionBase> GConditionInt::clone() const { return Owner<GConditionBase>(new GConditionInt(m_param, m_comp, m_value)); }

bool GConditionInt::computeBBox(double*, double* hi) const {
  if (m_param != GCT_ViewType || m_comp != GC_Equal || (m_value != VT_Plan && m_value != VT_RPlan)) return false;
  hi[2] = -gfx::noValue;
  return true;
}

void GConditionInt::dump(ADumpContext& out) const {
  GConditionBase::dump(out);
  char const* const name = m_param == GCT_ViewType ? nameOf(viewTypeNames, m_value) : m_param == GCT_DetailLevel ? nameOf(detailLevelNames, m_value) : nullptr;
  char const* const param = orError(nameOf(typeNames, m_param));
  if (name) out.printf("(%s, %s) ", param, name);
  else out.printf("(%s, %d) ", param, m_value);
}

GConditionDir::GConditionDir(GCComp comp, double const* dir, bool negate, bool quiet) : GConditionBase(comp), m_negateDirCondition(negate) {
  makeUnit(dir, m_dir, quiet);
}

bool GConditionDir::isSatisfied(GFilterTestData const& data) const {
  bool const isForAnyView = m_comp == GC_SameHemisphere || m_comp == GC_OppositeHemisphere || m_comp == GC_AzimuthSameQuadrant || m_comp == GC_AzimuthOppositeQuadrant;
  if (data.getViewDirIsGeneric() && !isForAnyView) return m_negateDirCondition;
  return data.getViewDir() && comparesWith(data) != m_negateDirCondition;
}

bool GConditionDir::comparesWith(GFilterTestData const& data) const {
  XYZ const dir(m_dir);
  XYZ view(data.getViewDir());
  if (data.getReflected()) view = -view;
  switch (m_comp) {
  case GC_NotEqual: return std::abs(view.dot(dir)) < angularTol;
  case GC_SameHemisphere: return view.dot(dir) >= angularTol;
  case GC_OppositeHemisphere: return view.dot(dir) <= -angularTol;
  case GC_AzimuthSameQuadrant:
  case GC_AzimuthOppositeQuadrant: {
    view.z = 0;
    if (view.unit(&view)) return false;
    double const cosine = m_comp == GC_AzimuthSameQuadrant ? view.dot(dir) : -view.dot(dir);
    return cosine > cos45 || almostEqual(cosine, cos45);
  }
  default: {
    int const sense = vecsAreParallel(view.data(), m_dir);
    return (sense == 1 && (m_comp == GC_Parallel || m_comp == GC_ParOrAnti)) || (sense == -1 && (m_comp == GC_AntiParallel || m_comp == GC_ParOrAnti));
  }
  }
}

void GConditionDir::transform(Trf const& trf) {
  trf.transformVector(m_dir, m_dir);
  makeUnit(m_dir, m_dir, false);
}

Owner<GConditionBase> GConditionDir::clone() const { return Owner<GConditionBase>(new GConditionDir(m_comp, m_dir, m_negateDirCondition, false)); }

void GConditionDir::dump(ADumpContext& out) const {
  GConditionBase::dump(out);
  out.printf("%s  dir=(%g, %g, %g) ", m_negateDirCondition ? "negated" : "non-negated", m_dir[0], m_dir[1], m_dir[2]);
}

GConditionCut::GConditionCut(GCComp comp, double const* dir, bool negate, double rangeLo, double rangeHi)
  : GConditionDir(comp, dir, negate, false), m_rangeLo(rangeLo), m_rangeHi(rangeHi) {
  if (comp != GC_Parallel && comp != GC_AntiParallel && comp != GC_ParOrAnti) dbgWarn(8, "GraphUtil/GCondition", "Comparison type not applicable");
}

bool GConditionCut::isSatisfied(GFilterTestData const& data) const {
  if (!data.getUseCutRep() || data.getViewDirIsGeneric()) return m_negateDirCondition;
  if (!data.getViewDir()) return false;
  auto isInRange = [this](double height) {
    bool const isAbove = height >= m_rangeLo, isBelow = height < m_rangeHi;
    return m_rangeLo <= m_rangeHi ? isAbove && isBelow : isAbove || isBelow;
  };
  return (comparesWith(data) && isInRange(vecDot(m_dir, data.getCutPlaneOrigin()))) != m_negateDirCondition;
}

void GConditionCut::transform(Trf const& trf) {
  XYZ const lo = trf.transformPoint(m_rangeLo * XYZ(m_dir)), hi = trf.transformPoint(m_rangeHi * XYZ(m_dir));
  GConditionDir::transform(trf);
  m_rangeLo = lo.dot(XYZ(m_dir));
  m_rangeHi = hi.dot(XYZ(m_dir));
}

Owner<GConditionBase> GConditionCut::clone() const {
  return Owner<GConditionBase>(new GConditionCut(m_comp, m_dir, m_negateDirCondition, m_rangeLo, m_rangeHi));
}

bool GConditionCut::getDirAndRange(double* dir, double* range) const {
  if (dir) std::copy_n(m_dir, 3, dir);
  if (range) range[0] = m_rangeLo, range[1] = m_rangeHi;
  return true;
}

void GConditionCut::setRange(double const* range) { m_rangeLo = range[0], m_rangeHi = range[1]; }

void GConditionCut::dump(ADumpContext& out) const {
  GConditionDir::dump(out);
  out.printf("Range=[%g, %g] ", m_rangeLo, m_rangeHi);
}

bool GConditionClip::isSatisfied(GFilterTestData const& data) const {
  Arr<double[3]> const& planes = data.getViewBoundaryPlanes();
  auto isInside = [&planes](double const* vertex) {
    for (int i = 0; i + 1 < planes.size(); i += 2)
      if ((XYZ(vertex) - XYZ(planes[i])).dot(XYZ(planes[i + 1])) < 0) return false;
    return true;
  };
  switch (m_comp) {
  case GC_AtLeastOne: return std::any_of(m_aVertecies.begin(), m_aVertecies.end(), isInside);
  case GC_All: return std::all_of(m_aVertecies.begin(), m_aVertecies.end(), isInside);
  default: return reportInvalidComparison();
  }
}

Owner<GConditionBase> GConditionClip::clone() const { return Owner<GConditionBase>(new GConditionClip(m_comp, m_aVertecies)); }

bool GConditionSelected::isSatisfied(GFilterTestData const& data) const {
  return (data.isKnowSelection() && data.isElementSelected()) || data.isDBViewIdSatisfied(m_dbViewId);
}

Owner<GConditionBase> GConditionSelected::clone() const { return Owner<GConditionBase>(new GConditionSelected(m_dbViewId)); }
