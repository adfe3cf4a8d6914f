#pragma once
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Drawer/DrawFilter.h"
#include "Styles.h"

// Leaves out what is drawn in the style of a category.
class HiddenCategory : public DrawFilter {
public:
  explicit HiddenCategory(ElementId category) : m_style(styleOf(category)) {}
  bool allowGNode(GNode const* node, DBView const*) const override { return node->getGStyleId() != m_style; }
  Owner<DrawFilter> clone() const override { return Owner<DrawFilter>(new HiddenCategory(*this)); }

private:
  ElementId m_style;
};
