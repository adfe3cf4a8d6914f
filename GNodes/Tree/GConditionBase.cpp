/*
 * Holds what conditions have in common: storing the comparison m_comp, naming it in dumps, and
 * plain answers for an invalid comparison or a range that is not supported.
 */
#include "GNodes/Tree/GConditionBase.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GConditionBase) {
  list.base<AObject>();
  list.version(1);
  list.member("m_comp", &GConditionBase::m_comp);
}

namespace {

// For dumps. Null: the value has no name.
constexpr char const* compNames[] = {"!=",
                                     "<",
                                     "<=",
                                     "==",
                                     ">=",
                                     ">",
                                     "PARALLEL",
                                     "ANTIPARALLEL",
                                     "PARORANTI",
                                     nullptr,
                                     "SAME_HEMISPHERE",
                                     "OPPOSITE_HEMISPHERE",
                                     "AT_LEAST_ONE",
                                     "ALL",
                                     "GC_AZIMUTH_SAME_QUADRANT",
                                     "GC_AZIMUTH_OPPOSITE_QUADRANT"};

}

// Static, so one view mode is shared by all conditions.
GViewModeType GConditionBase::m_sViewMode{};

char const* GConditionBase::nameOf(std::span<char const* const> names, int value) {
  // A value outside the table and an empty slot within it both give null, so callers test only for
  // that.
  return value >= 0 && value < int(names.size()) ? names[std::size_t(value)] : nullptr;
}

bool GConditionBase::reportInvalidComparison() {
  // The result is false, so a comparison can report and fail in one return statement.
  dbgCrash("GraphUtil/GCondition", "Invalid GCondition");
  return false;
}

void GConditionBase::setRange(double const*) {
  dbgWarn(8, "GraphUtil/GCondition", "setRange not implemented for this GCondition");
}

void GConditionBase::dump(ADumpContext& out) const {
  // The position in compNames is the value, so their order must match: 3 prints ==, while -1, 9
  // and 16 print ERROR.
  char const* const comparison = nameOf(compNames, m_comp);
  out.printf("(%s, %s) ", debugGetClassName(), comparison ? comparison : "ERROR");
}
