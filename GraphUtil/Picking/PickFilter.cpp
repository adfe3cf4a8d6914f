/*
 * Joins filters by logical and: a pick or an element passes when none of them refuses it, so with
 * no filters everything passes, while the elements that hide nothing are gathered from all filters
 * into one set.
 */
#include "GraphUtil/Picking/PickFilter.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(PickFilter, AObject);
DEFINE_RUNTIME_CLASS(LogicalAndPickFilter, PickFilter);

bool LogicalAndPickFilter::allowPick(ADocument* document, Pick const& pick, double const* point,
                                     GView const* view) const {
  return std::all_of(m_filters.begin(), m_filters.end(),
                     [&](PickFilter const* filter) { return filter->allowPick(document, pick, point, view); });
}

bool LogicalAndPickFilter::allowElement(Element const* element) const {
  return std::all_of(m_filters.begin(), m_filters.end(),
                     [&](PickFilter const* filter) { return filter->allowElement(element); });
}

crs::Set<ElementId> const* LogicalAndPickFilter::ignoreOcclusionByElems() const {
  // The caller gets this member itself, so a result still held from an earlier call is emptied and
  // refilled here.
  m_ignoreOcclusionSet.clear();
  for (PickFilter const* filter : m_filters) {
    if (crs::Set<ElementId> const* const elements = filter->ignoreOcclusionByElems())
      for (ElementId const id : *elements) m_ignoreOcclusionSet.insert(id);
  }
  return &m_ignoreOcclusionSet;
}
