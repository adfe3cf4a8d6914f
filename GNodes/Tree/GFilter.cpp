/*
 * Holds the conditions of a group and answers whether a view satisfies all of them. Conditions
 * come in ready made, through makeCondition from a type and its values, or from the fixed array of
 * older files, and all three ways end in the addCondition that takes ownership. The filter owns
 * each condition alone: copying a filter clones them, so transformConditions on one filter leaves
 * the other's directions and ranges as they were.
 */
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GConditionDir.h"
#include "GNodes/Tree/GConditionInt.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

namespace {

// Only the arguments that the type needs are used: value for view type and view mode, dir, negate
// and quiet for directions. Other types are reported and give null, which addCondition then
// ignores.
Owner<GConditionBase> makeCondition(GCType type, GCComp comp, int value, double const* dir, bool negate, bool quiet) {
  auto direction = [&](GCComp how, bool negated) {
    return Owner<GConditionBase>(new GConditionDir(how, dir, negated, quiet));
  };
  switch (type) {
  case GCT_ViewType:
  case GCT_ViewMode: return Owner<GConditionBase>(new GConditionInt(type, comp, value));
  case GCT_Direction: return direction(comp, negate);
  case GCT_Hemisphere:
    // Hemispheres are told apart by a comparison of their own, because GConditionDir never sees
    // the type. The negate argument is dropped here.
    if (comp == GC_Parallel) return direction(GC_SameHemisphere, false);
    if (comp == GC_AntiParallel) return direction(GC_OppositeHemisphere, false);
    dbgCrash("GNodes/GFilter", "Unexpected hemisphere GCondition");
    return nullptr;
  default: dbgCrash("GNodes/GFilter", "Unimplemented GCondition"); return nullptr;
  }
}

// A condition as older files have it, four in each filter. The first of type GCT_None ends them.
class GCondition {
public:
  DECLARE_VALUE_CLASS(GCondition);
  Owner<GConditionBase> upgrade() const {
    // Quiet, because entries in older files may hold a zero direction.
    return makeCondition(m_type, m_comp, m_test, m_dir, m_negateDirCondition, true);
  }
  GCType getType() const { return m_type; }
private:
  double m_dir[3] = {};
  GCType m_type = GCT_None;
  GCComp m_comp = GC_None;
  std::int32_t m_test = 0;
  bool m_negateDirCondition = false;  // since version 2
};

DEFINE_STORED_CLASS(GCondition) {
  list.version(2);
  list.member("m_dir", &GCondition::m_dir);
  list.member("m_type", &GCondition::m_type);
  list.member("m_comp", &GCondition::m_comp);
  list.member("m_test", &GCondition::m_test);
  list.member("m_negateDirCondition", &GCondition::m_negateDirCondition);
}

}

DEFINE_STORED_CLASS(GFilter) {
  list.base<GGroup>();
  list.version(3);
  list.member("m_oConditions", &GFilter::m_oConditions);
  list.removed<GCondition[4]>("m_conditions", [](GFilter& filter, GCondition(&old)[4]) {
    for (GCondition const& condition : old) {
      // The array has a fixed size, so unused places follow the last condition. An entry after the
      // first GCT_None isn't read, even if it has a type.
      if (condition.getType() == GCT_None) break;
      filter.addCondition(condition.upgrade().release());
    }
  });
}

// Stops at the first condition that fails. A filter without conditions passes every view.
bool GFilter::isGoodView(GFilterTestData const& data) const {
  return std::all_of(m_oConditions.begin(), m_oConditions.end(),
                     [&](auto const& condition) { return condition->isSatisfied(data); });
}

void GFilter::addCondition(GConditionBase* condition) {
  if (condition) m_oConditions.append(Owner<GConditionBase>(condition));
}

void GFilter::addCondition(GCType type, GCComp comp, int value) {
  // Direction types belong in addDirCondition: here they would get a zero direction and a warning.
  double const noDir[3] = {};
  addCondition(makeCondition(type, comp, value, noDir, false, false).release());
}

void GFilter::addDirCondition(GCType type, GCComp comp, double const* dir, bool negate) {
  addCondition(makeCondition(type, comp, -1, dir, negate, false).release());
}

void GFilter::assignGConditions(GFilter const* source) {
  // The clones are complete before the old conditions go, so a filter may also be assigned to
  // itself.
  OwnerArr<GConditionBase> clones;
  for (auto const& condition : source->m_oConditions) clones.append(condition->clone());
  m_oConditions = std::move(clones);
}

void GFilter::transformConditions(Trf const& trf) {
  for (auto& condition : m_oConditions) condition->transform(trf);
}

bool GFilter::isOnlyForPlans() const {
  double lo[3], hi[3];  // nobody asks for them
  // One such condition is enough, since a view has to satisfy them all.
  return std::any_of(m_oConditions.begin(), m_oConditions.end(),
                     [&](auto const& condition) { return condition->computeBBox(lo, hi); });
}

void GFilter::dump(ADumpContext& out) const {
  GNode::dump(out);
  auto indent = out.addIndent(2);
  out.printf("%d condition(s): ", m_oConditions.size());
  // Conditions leave the line open, so they all follow the count on one line, which is closed
  // before the sub nodes are dumped.
  for (auto const& condition : m_oConditions) condition->dump(out);
  out.printf("\n");
  dumpSubNodes(out);
}
