/*
 * Answers questions about pen colour, pen number and line pattern from the style that getGStyle
 * finds for the node's category. A style can leave single values open, and then the answer is
 * false.
 */
#include "GraphUtil/Styles/GStyleCategoryOverrider.h"
#include "GraphUtil/Styles/GStyle.h"
#include "GraphUtil/Styles/GStyleInfo.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GStyleCategoryOverrider) {}

// Starting from a fresh object also drops the cached style, which came from the former overrides.
void GStyleCategoryOverrider::setDefaultCategoryAndGStyle(ElementId categoryId, GStyle const* style,
                                                          GraphicOverrides const* overrides) {
  *this = GStyleCategoryOverrider();
  m_defaultCategoryId = categoryId;
  m_defaultGStyle = style;
  m_overrides = overrides;
}

GStyle const* GStyleCategoryOverrider::getGStyle(GStyleInfo const* info) const {
  if (!info) return nullptr;
  ElementId const id = info->getCategoryId();
  GStyleType const type = info->getGStyleType();
  // The default style counts for every type of its category. If it is null, nothing is overridden
  // and m_overrides isn't asked.
  if (id == m_defaultCategoryId) return m_defaultGStyle;
  if (id == m_cachedCategoryId && type == m_cachedType) return m_cachedGStyle;
  if (!m_overrides) return nullptr;
  // A null result is remembered as well, so a category without overrides isn't looked up again
  // each time.
  m_cachedCategoryId = id;
  m_cachedType = type;
  return m_cachedGStyle = m_overrides->lookupGStyle(id, type);
}

bool GStyleCategoryOverrider::getPenColor(GNode const*, GStyleInfo const* info, COLORREF* color) const {
  GStyle const* style = getGStyle(info);
  return style && gfx::isColor(style->getPenColor()) && answer(style->getPenColor(), color);
}

bool GStyleCategoryOverrider::getPenNumber(GNode const*, GStyleInfo const* info, int* penNumber) const {
  GStyle const* style = getGStyle(info);
  // 0 is a real pen number and is answered; only -1 leaves the pen open.
  return style && style->getPenNumber() != -1 && answer(style->getPenNumber(), penNumber);
}

bool GStyleCategoryOverrider::getLinePatternId(GNode const*, GStyleInfo const* info, ElementId* linePatternId) const {
  GStyle const* style = getGStyle(info);
  if (!style) return false;
  ElementId const id = style->getLinePatternId();
  // Of the negative ids only the solid pattern is an answer; -1 gives false.
  return (id.asInteger() >= 0 || id == gfx::solidLinePatternId) && answer(id, linePatternId);
}
