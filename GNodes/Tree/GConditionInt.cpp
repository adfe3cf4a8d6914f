/*
 * Compares one number of the view with a stored one. m_param selects the number,
 * GFilterTestData::getValue fetches it as an int, and m_comp says whether it has to match. The
 * meaning of m_value therefore depends on m_param, and the two must be set together. The same pair
 * decides whether the condition limits its group to plans, and which names a dump prints.
 */
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GConditionInt) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_param", &GConditionInt::m_param);
  list.member("m_value", &GConditionInt::m_value);
}

namespace {

// Older files have conditions of these classes. They work as their base class does, and their copies are of that.
#define OLD_INT_CONDITION(Class, oldValue, param) \
  class Class : public GConditionInt {            \
  public:                                         \
    DECLARE_RUNTIME_CLASS(Class);                 \
  private:                                        \
    std::int32_t oldValue = 0;                    \
  };                                              \
  DEFINE_STORED_CLASS(Class) {                    \
    list.base<GConditionInt>();                   \
    list.version(2);                              \
    list.member(#oldValue, &Class::oldValue);     \
    list.upgrade(1, [](Class& old) {              \
      old.setParamType(param);                    \
      old.setValue(old.oldValue);                 \
    });                                           \
  }
// Each has its number in a member of its own. On reading version 1 the upgrade copies that to
// m_value and sets the parameter, after which the base class can do the test.
OLD_INT_CONDITION(GConditionViewType, m_test, GCT_ViewType)
OLD_INT_CONDITION(GConditionVModeType, m_viewModeType, GCT_ViewMode)
OLD_INT_CONDITION(GConditionViewDetailLevel, m_detailLevel, GCT_DetailLevel)
#undef OLD_INT_CONDITION

// For dumps. Null: the value has no name.
constexpr char const* typeNames[] = {"NONE",      "VTYPE",      "VID",       "VSCALE",
                                     "DIRECTION", "HEMISPHERE", "VMODETYPE", "HILITECODE"};
// The index is the ViewType value, so the null entries have to stay: without the one at 3, VT_3d
// would no longer be at 4.
constexpr char const* viewTypeNames[] = {"VT_Undefined",    "VT_Plan",     "VT_RPlan",          nullptr,     "VT_3d",
                                         "VT_Schedule",     "VT_Drafting", "VT_Project",        "VT_Report", nullptr,
                                         "VT_AnonDrafting", "VT_Legend",   "VT_SystemNavigator"};
constexpr char const* detailLevelNames[] = {"VDL_Undefined", "VDL_Coarse", "VDL_Medium", "VDL_Fine"};

}

bool GConditionInt::isSatisfied(GFilterTestData const& data) const {
  // Fetched before the comparison is looked at, so a parameter that getValue doesn't know is
  // reported there even if m_comp is invalid too.
  int const value = data.getValue(m_param);
  switch (m_comp) {
  case GC_Equal: return value == m_value;
  case GC_NotEqual: return value != m_value;
  default: return reportInvalidComparison();
  }
}

Owner<GConditionBase> GConditionInt::clone() const {
  return Owner<GConditionBase>(new GConditionInt(m_param, m_comp, m_value));
}

bool GConditionInt::computeBBox(double*, double* hi) const {
  // Only equality with a plan type keeps all other views out. GC_NotEqual with VT_Plan still lets
  // 3D views pass, and there heights count.
  if (m_param != GCT_ViewType || m_comp != GC_Equal || (m_value != VT_Plan && m_value != VT_RPlan)) return false;
  // Only this one element is written; lo and the rest of hi stay as the caller had them.
  hi[2] = -gfx::noValue;
  return true;
}

void GConditionInt::dump(ADumpContext& out) const {
  GConditionBase::dump(out);
  char const* const name = m_param == GCT_ViewType      ? nameOf(viewTypeNames, m_value)
                           : m_param == GCT_DetailLevel ? nameOf(detailLevelNames, m_value)
                                                        : nullptr;
  // typeNames is indexed by GCType. A view type of 1 prints as (VTYPE, VT_Plan), while 3, which
  // has no name, prints as (VTYPE, 3).
  char const* const param = nameOf(typeNames, m_param) ? nameOf(typeNames, m_param) : "ERROR";
  if (name) out.printf("(%s, %s) ", param, name);
  else out.printf("(%s, %d) ", param, m_value);
}
