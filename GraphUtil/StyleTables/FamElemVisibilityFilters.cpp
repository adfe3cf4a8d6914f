/*
 * Each function starts with an empty filter, adds conditions for what the word restricts, by view
 * direction, cut plane, view type or detail level, and hands the filter to the caller. A view must
 * meet all conditions of a filter to pass, so an empty one restricts nothing.
 */
#include "GNodes/Tree/GConditionCut.h"
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GFilter.h"
#include "GraphUtil/StyleTables/FamElemVisibility.h"
#include "gensrc/Enumerations.h"
#include "platform/geometry/Vec.h"

// Visibility words as filters, which applications put above the graphics of an element.

namespace {

Owner<GFilter> newFilter() { return Owner<GFilter>(new GFilter); }

// One condition is enough for one or two of the three levels. For none or all of them there is nothing to say.
template<class Visibility> void addDetailLevels(Visibility const& visibility, GFilter& filter) {
  bool const shown[] = {visibility.isCoarse(), visibility.isMedium(), visibility.isFine()};
  int const count = shown[0] + shown[1] + shown[2];
  if (count == 0 || count == 3) return;
  // Two Equal conditions could never hold together, so two levels are expressed by excluding the
  // third: coarse and fine give one NotEqual for medium. Adding i below needs the enumeration to
  // run coarse, medium, fine without gaps.
  bool const single = count == 1;
  for (int i = 0; i < 3; ++i)
    if (shown[i] == single)
      filter.addCondition(
          new GConditionInt(GCT_DetailLevel, single ? GC_Equal : GC_NotEqual, ViewDetailLevel::Coarse + i));
}

}

Owner<GFilter> FamElemVisibility::createProjGFilterForGeom(bool anyDirection) const {
  Owner<GFilter> filter = newFilter();
  if (!isDefModel()) {
    dbgWarn(5, "GraphUtil/GeomVisibility", "Not a model visibility");
    return filter;
  }
  // The order must match the axis numbers of vecGetBasis: x, y, z. Each axis that isn't shown gets
  // a condition that excludes views along it, so a word with only TopBottom gets two.
  bool const shownAlong[] = {isLeftRight(), isFrontBack(), isTopBottom()};
  for (int axis = 0; axis < 3; ++axis)
    if (!anyDirection && !shownAlong[axis])
      filter->addCondition(new GConditionDir(GC_ParOrAnti, vecGetBasis(axis), true, false));
  addDetailLevels(*this, *filter);
  return filter;
}

Owner<GFilter> FamElemVisibility::createCutGFilterForGeom(bool parallel, GFilter* projFilter, double rangeLo,
                                                          double rangeHi) const {
  Owner<GFilter> filter = newFilter();
  if (isUndefined()) {
    dbgWarn(8, "GraphUtil/GeomVisibility", "Vis is undefined");
    return filter;
  }
  // Makes both conditions, so that projection and cut agree on direction and heights. The caller's
  // projFilter is changed in place, and a second call with it would add another condition. An
  // undefined word has returned before this and leaves projFilter alone.
  auto newCut = [&](bool negate) {
    return new GConditionCut(parallel ? GC_Parallel : GC_AntiParallel, vecGetBasis(2), negate, rangeLo, rangeHi);
  };
  // the projection is hidden just where the cut shows
  if (projFilter && isTopBottom()) projFilter->addCondition(newCut(true));
  filter->addCondition(newCut(false));
  addDetailLevels(*this, *filter);
  return filter;
}

Owner<GFilter> FamElemVisibility::createDetailLevelOnlyGFilter() const {
  Owner<GFilter> filter = newFilter();
  if (isUndefined()) dbgWarn(8, "GraphUtil/GeomVisibility", "Not a model visibility");
  else addDetailLevels(*this, *filter);
  return filter;
}

Owner<GFilter> FamElemVisibility::createViewDirSpecificGFilter(double const* dir) const {
  Owner<GFilter> filter = newFilter();
  // Only warns: the filter still gets the direction and the word's levels.
  if (isUndefined() || isModel()) dbgWarn(8, "GraphUtil/GeomVisibility", "Not a model visibility");
  filter->addCondition(new GConditionDir(GC_ParOrAnti, dir, false, false));
  addDetailLevels(*this, *filter);
  return filter;
}

Owner<GFilter> FamElemVisibility::createViewDirSpecificGFilterInSym(double const* dir, GCComp comp, double rangeLo,
                                                                    double rangeHi) const {
  Owner<GFilter> filter = newFilter();
  if (isUndefined() || isModel()) dbgWarn(5, "GraphUtil/GeomVisibility", "Not a model visibility");
  // The two heights count only here; without OnlyWhenCut they are ignored.
  if (isOnlyWhenCut()) filter->addCondition(new GConditionCut(comp, dir, false, rangeLo, rangeHi));
  else filter->addCondition(new GConditionDir(comp, dir, false, false));
  addDetailLevels(*this, *filter);
  return filter;
}

Owner<GFilter> ExtrusionElemVisibility::createFilter(bool noneWhenAll) const {
  bool const anyView = isPlan() || isRCP() || isElev() || is3d(), anyLevel = isCoarse() || isMedium() || isFine();
  // The low seven bits are the four kinds of views and three levels. The default, 125, lacks
  // ceiling plans and so still gets a filter.
  if (noneWhenAll && (m_flags & 127) == 127) return nullptr;
  Owner<GFilter> filter = newFilter();
  // Without this, a word with no levels would pass at every level, as addDetailLevels adds nothing
  // for it, and one with no views would still pass view types other than the four below.
  if (!anyView || !anyLevel) {  // no view is a plan and isn't one
    filter->addCondition(GCT_ViewType, GC_Equal, VT_Plan);
    filter->addCondition(GCT_ViewType, GC_NotEqual, VT_Plan);
    return filter;
  }
  if (!isPlan()) filter->addCondition(GCT_ViewType, GC_NotEqual, VT_Plan);
  if (!isRCP()) filter->addCondition(GCT_ViewType, GC_NotEqual, VT_RPlan);
  if (!isElev()) filter->addCondition(GCT_ViewType, GC_NotEqual, VT_Elevation);
  if (!is3d()) filter->addCondition(GCT_ViewType, GC_NotEqual, VT_3d);
  addDetailLevels(*this, *filter);
  return filter;
}
