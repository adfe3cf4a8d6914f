/*
 * Draws plain and rich text nodes at the page position of their origin. Both methods select the
 * pen first, map the origin through the view and leave the glyphs to GContextUtil; rich text also
 * gets a clip rectangle.
 */
#include "GNodes/Text/GRichText.h"
#include "GraphUtil/Contexts/GContextTextDrawInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Views/GView.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>

GRenderResults GContextStdGdi::drawTextNode(GTextRenderNode const& node) {
  if (!selectPen()) return GRR_GoOn;
  // Declared before info and kept as long, because info receives the address of the name and that
  // may lie in this string.
  AString fontName;
  GContextTextDrawInfo const info(node.getText(), &node.getFontName(&fontName), getGView());
  if (!info.fragments) return GRR_GoOn;
  XYZ point;
  getGView()->localToPage(info.origin.data(), point.data());
  GContextUtil::drawText(info, getGView(), m_dc, point.data());
  return GRR_GoOn;
}

GRenderResults GContextStdGdi::drawRichTextNode(GRichTextRenderNode const& node) {
  if (!selectPen()) return GRR_GoOn;
  GView const* const view = getGView();
  GRichText const& text = node.getRichText();
  XYZ const origin = text.getTrf(view).getTranslation();
  XYZ point;
  view->localToPage(origin.data(), point.data());

  Outline2d const box = gfx::findPageBox(*view, text);
  if (!box.isNonEmpty()) return GRR_GoOn;
  // The page's y grows upwards, the rectangle's downwards. A box from y 20 to 50 gets top -50 and
  // bottom -20, which keeps top below bottom in value.
  CRect clip{gfx::truncToInt(box.xMin), gfx::truncToInt(-box.yMax), gfx::truncToInt(box.xMax),
             gfx::truncToInt(-box.yMin)};
  // Intersecting with an empty rectangle would give an empty clip.
  if (!getViewRect().IsRectEmpty()) clip.IntersectRect(clip, getViewRect());  // empty: nobody has set it
  GContextUtil::drawRichText(node, *this, view, m_dc, gfx::findPixel(point.x, point.y), clip);
  return GRR_GoOn;
}
