#pragma once
#include "GNodes/Tree/GGroup.h"

// Graphics that lead to another view or sheet when they are clicked, also in a printed document.
class GLink : public GGroup {
public:
  DECLARE_GNODE_CLASS(GLink);
  GLink(ElementId viewportId, ElementId targetDBViewId, ElementId targetSheetId)
    : m_targetDBViewId(targetDBViewId), m_targetSheetId(targetSheetId), m_viewportId(viewportId) {}
  ElementId getTargetDBViewId() const { return m_targetDBViewId; }
  ElementId getTargetSheetId() const { return m_targetSheetId; }
  ElementId getViewportId() const { return m_viewportId; }
protected:
  GLink() = default;
  GLink(GLink const&) = default;  // copies no sub-nodes
private:
  ElementId m_targetDBViewId;
  ElementId m_targetSheetId;
  ElementId m_viewportId;
};
