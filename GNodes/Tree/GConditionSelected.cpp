/*
 * Passes for a selected element, or in the view with the stored id.
 */
#include "GNodes/Tree/GConditionSelected.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GConditionSelected) {
  list.base<GConditionBase>();
  list.version(1);
  list.member("m_dbViewId", &GConditionSelected::m_dbViewId);
}

bool GConditionSelected::isSatisfied(GFilterTestData const& data) const {
  // The selected flag counts only when the selection is known; otherwise the view id alone
  // decides, and an invalid id matches no view.
  return (data.isKnowSelection() && data.isElementSelected()) || data.isDBViewIdSatisfied(m_dbViewId);
}

Owner<GConditionBase> GConditionSelected::clone() const {
  return Owner<GConditionBase>(new GConditionSelected(m_dbViewId));
}
