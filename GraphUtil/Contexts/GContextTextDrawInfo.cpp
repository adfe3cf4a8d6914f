/*
 * Measures a text for one view and works out where its letters fall on the page, so that drawing
 * can skip what isn't seen. The constructor copies the text's properties only after layOut has
 * succeeded; otherwise fragments stays null.
 */
#include "GraphUtil/Contexts/GContextTextDrawInfo.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Vec.h"
#include "platform/services/Options.h"

GContextTextDrawInfo::GContextTextDrawInfo(GText const& text, AString const* fontName, GView const* view)
  : fontName(fontName), adjustsSpacing(text.getTextFixedScreenSize() != TextSize_Screen) {
  // The view is dereferenced only for a text that has fragments. The values below are read after
  // layOut, while m_dims is in force.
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
  // Written this way round, the test also turns away a scale that isn't a number.
  if (!(modelToPage > 0)) return false;
  // Has to stand before computeLayout, which is to see the text at its size for this view. Being a
  // member, it lasts beyond this method.
  m_dims.emplace(const_cast<GText*>(&text), text.isControl(), text.getTextFixedScreenSize(), &view, *fontName,
                 getOptions().tempDimTextFontSizeInPoints);
  text.computeLayout(&view, origin.data(), baseVec.data(), upVec.data());
  if (almostEqual(baseVec.length(), 0) || almostEqual(upVec.length(), 0)) return false;
  bool const isPerspective = view.isPerspective();
  XYZ corner, pagePoint;
  getTextPageDirection(&view, baseVec.data(), pageDirection.data(), isPerspective ? origin.data() : nullptr,
                       pagePoint.data());

  // Letters aren't shortened where their lines run towards the viewer.
  view.localToPage(origin.data(), corner.data());
  double const lineHeight = modelToPage * text.getHeight();
  // Down is the page direction turned clockwise by a quarter: (1, 0) gives (0, -1), as y runs
  // upwards. The box thus hangs from the origin, its upper left corner.
  XYZ const along = modelToPage * baseVec.length() * pageDirection,
            down = modelToPage * upVec.length() * XYZ(pageDirection.y, -pageDirection.x, 0);
  for (XYZ const& p : {corner, corner + along, corner + along + down, corner + down}) pageBox.addPoint(p.data());
  pageBox.addMargin(lineHeight / 4 + 2);  // some reach out of their line
  Outline2d const* const clip = view.getCurPageClipRect();
  return !clip || !clip->isNonEmpty() || clip->overlaps(pageBox);  // an empty one stands for none in copied views
}
