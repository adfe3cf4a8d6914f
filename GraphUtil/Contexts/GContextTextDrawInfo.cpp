#include "GraphUtil/Contexts/GContextTextDrawInfo.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/services/Options.h"

GContextTextDrawInfo::GContextTextDrawInfo(GText const& text, AString const* fontName, GView const* view)
  : fontName(fontName), adjustsSpacing(text.getTextFixedScreenSize() != TextSize_Screen) {
  if (text.getTextFragments().empty() || !layOut(text, *view)) return;
  fragments = &text.getTextFragments();
  modelWidth = text.getModelWidth();
  widthScale = text.getWidthScale();
  height = text.getHeight();
  descent = text.getDescent();
  sheetTabSize = text.getSheetTabSize();
  align = text.getTextAlignRaw();
  text.getTextStyle(&isBold, &isItalic, &isUnderlined);
  isRightToLeft = text.getRightToLeftReadingOrder();
  metric = text.getTextMetric();
}

bool GContextTextDrawInfo::layOut(GText const& text, GView const& view) {
  XYZ point;
  text.getCoord(point.data());
  modelToPage = view.localToPageScaleAt(point);
  if (!(modelToPage > 0)) return false;
  m_dims.emplace(const_cast<GText*>(&text), text.isControl(), text.getTextFixedScreenSize(), &view, *fontName,
                 getOptions().tempDimTextFontSizeInPoints);
  text.computeLayout(&view, origin.data(), baseVec.data(), upVec.data());
  // an empty one stands for none in copied views
  if (Outline2d const* clip = view.getCurPageClipRect(); clip && clip->isNonEmpty()) {
    Outline2d box;
    computeTextPageOutline(&view, origin.data(), baseVec.data(), upVec.data(), &box, gfx::textBoxMargin);
    if (box.xMax < clip->xMin || box.xMin > clip->xMax || box.yMax < clip->yMin || box.yMin > clip->yMax) return false;
  }
  if (almostEqual(baseVec.length(), 0) || almostEqual(upVec.length(), 0)) return false;
  bool const isPerspective = view.isPerspective();
  XYZ pagePoint;
  getTextPageDirection(&view, baseVec.data(), pageDirection.data(), isPerspective ? origin.data() : nullptr,
                       pagePoint.data());
  return true;
}
