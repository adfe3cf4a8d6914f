/*
 * Asks the overrider for a pen's colour, line pattern and number, and keeps both the values and
 * whether each was replaced.
 */
#include "GraphUtil/Drawer/CanvasPen.h"
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Styles/GStyleOverrider.h"

CanvasPen::CanvasPen(GNode const* node, GStyle const* style, GStyleInfo const* info, int caseIndex, int dimLevel,
                     GStyleOverrider const* overrider)
  : m_GStyle(style), m_CaseIndex(caseIndex), m_DimLevel(dimLevel) {
  if (!overrider) return;
  m_OverPenColor = overrider->getPenColor(node, info, &m_ColorOverride);
  m_OverLinePatternId = overrider->getLinePatternId(node, info, &m_LinePatternIdOverride);
  // its lines keep the width of their style
  bool const isFilling = node && node->getGNodeType() == GNodeType::GFilling;
  // For a filling the overrider isn't asked, so the number override stays -1.
  m_OverPenNumber = !isFilling && overrider->getPenNumber(node, info, &m_PenNumberOverride);
}
