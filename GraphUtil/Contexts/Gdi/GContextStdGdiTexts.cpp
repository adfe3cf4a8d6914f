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

  FixedArr<XYZ, 4> box;
  text.getBBoxVertices(view, &box);
  XYZ const along = box[1] - box[0], up = box[0] - box[3];
  CPoint corners[4];
  computeTextBBoxCPoints(view, box[0].data(), along.data(), up.data(), corners, gfx::textBoxMargin);
  auto const [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
  auto const [bottom, top] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
  auto const turnDown = [](int y) { return gfx::truncToInt(-double(y)); };  // the least int has no negative
  CRect clip{left, turnDown(top), right, turnDown(bottom)};
  if (!getViewRect().IsRectEmpty()) clip.IntersectRect(clip, getViewRect());  // empty: nobody has set it
  GContextUtil::drawRichText(node, *this, view, m_dc, gfx::findPixel(point.x, point.y), clip);
  return GRR_GoOn;
}
