#pragma once
#include "GNodes/Tree/GConditionBase.h"
#include "GNodes/Tree/GGroup.h"

class GOutliner;
class GViewOutliner;

// A group that only shows in views that satisfy all its conditions.
class GFilter : public GGroup {
public:
  DECLARE_GNODE_CLASS(GFilter);
  GFilter() = default;
  void dump(ADumpContext& out) const override;
  bool isGoodView(GFilterTestData const& data) const;

  void addCondition(GConditionBase* condition);  // takes it over. Null: nothing
  // For the view type or view mode; for the other numbers add a GConditionInt
  void addCondition(GCType type, GCComp comp, int value);
  // Hemispheres take GC_Parallel or GC_AntiParallel and no negation
  void addDirCondition(GCType type, GCComp comp, double const* dir, bool negate);
  void assignGConditions(GFilter const* source);  // copies of them, in place of its own
  void nukeConditions() { m_oConditions.clear(); }
  OwnerArr<GConditionBase> const& getConditions() const { return m_oConditions; }
  bool hasAnyConditions() const { return !m_oConditions.empty(); }
  void transformConditions(Trf const& trf);

  // Only plans see what lies below, so its heights mean nothing.
  bool verticalExtentUndefined(FriendOf<GOutliner>) const { return isOnlyForPlans(); }
  bool verticalExtentUndefined(FriendOf<GViewOutliner>) const { return isOnlyForPlans(); }

protected:
  GFilter(GFilter const& other) : GGroup(other) { assignGConditions(&other); }
private:
  bool isOnlyForPlans() const;
  OwnerArr<GConditionBase> m_oConditions;
};
