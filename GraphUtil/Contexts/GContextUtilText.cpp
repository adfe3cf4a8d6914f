/*
 * Draws plain and rich texts on a device in pixel coordinates. For plain text, drawText finds the
 * scale of sheet lengths, selects a font, and then takes the fragments in their order: LinePlacer
 * gives each its place along the line, and the line number its distance down. Rich text comes as a
 * ready image, for which drawRichText only works out scale, shear and rotation. Both leave the
 * device's transform as they found it.
 */
#include "GNodes/Text/GRichText.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextTextDrawInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Text/TextMeasuring.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Selected.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/richtext/RichText.h"
#include <algorithm>
#include <numbers>

namespace {

// Texts are drawn in pixels, with y down. Afterwards the device has the coordinates that it had.
class PixelCoordinates {
public:
  explicit PixelCoordinates(CDC* dc) : m_dc(dc), m_before(dc->GetWorldTransform()) { dc->SetWorldTransform({}); }
  ~PixelCoordinates() { m_dc->SetWorldTransform(m_before); }
  // A copy would set the transform back a second time, perhaps in the midst of other drawing.
  PixelCoordinates(PixelCoordinates const&) = delete;
private:
  CDC* m_dc;
  XFORM m_before;
};

// Where the pieces of a text stand in its box. In pixels
class LinePlacer {
public:
  LinePlacer(GContextTextDrawInfo const& info, double sheetToPage)
    : m_info(info), m_fragments(*info.fragments), m_sheetToPage(sheetToPage),
      m_tabWidth(gfx::truncToInt(sheetToPage * info.sheetTabSize + 0.5)) {}

  struct Place {
    int x, alignment;
  };
  // Must be called with 0, 1, 2 and so on: the offset of a piece is found from that of the one
  // before, and the measures of the line are taken at its first piece.
  Place find(int index) {  // for one after the other
    UniformTextFragment const& fragment = m_fragments[index];
    bool const beginsLine = index == 0 || fragment.getNewLine();
    if (beginsLine) beginLine(index);
    // A line that opens with a tab does not begin at 0, so its first piece goes through
    // getFragmentOffset as well.
    m_offset = beginsLine && fragment.getTabStopNumber() == 0
                   ? 0
                   : getFragmentOffset(m_fragments, index, m_offset, m_tabWidth, m_sheetToPage);

    // A whole line, and the last piece where a line ends at the edge, are aligned by the device: to the pixel.
    int const justify = m_info.align & TextAlign_Justification;
    bool const endsLine = index + 1 == m_fragments.size() || m_fragments[index + 1].getNewLine();
    bool const isWholeLine = beginsLine && fragment.getTabStopNumber() == 0;
    // The edge where a line ends is the right one, or the left one for text from right to left. A
    // line too long for the box is left out, since its end does not lie there.
    bool const endsAtEdge =
        m_fits && justify == (m_info.isRightToLeft ? TextAlign_JustifyLeft : TextAlign_JustifyRight);
    if (endsLine && (isWholeLine || endsAtEdge)) {
      Place place;
      place.alignment = getJustifyTextAlignAndOffset(m_info.align, m_info.modelWidth, m_info.isRightToLeft,
                                                     m_info.modelToPage, &place.x);
      return place;
    }
    // Offsets count from where reading begins. With a line from 20 that is 100 wide, an offset of
    // 30 means x = 90 from right to left, but x = 50 from left to right.
    if (m_info.isRightToLeft)
      return {gfx::truncToInt(double(m_lineLeft) + m_lineWidth - m_offset), TA_RIGHT | TA_RTLREADING};
    return {gfx::truncToInt(double(m_lineLeft) + m_offset), TA_LEFT};
  }
  int getTabWidth() const { return m_tabWidth; }

private:
  void beginLine(int index) {
    int const justify = m_info.align & TextAlign_Justification;
    m_lineWidth = getPageLineWidth(m_fragments, index, m_tabWidth, m_sheetToPage);
    // In a box of 200, a line of 140 leaves 60: centred it starts at 30, justified right at 60. A
    // line wider than the box has no room left and starts at 0, whatever its justification.
    double const width = gfx::truncToInt(m_info.modelToPage * m_info.modelWidth + 0.5),
                 room = std::max(width - m_lineWidth, 0.);
    m_fits = m_lineWidth <= width;
    m_lineLeft = gfx::truncToInt(justify == TextAlign_JustifyCenter  ? room / 2
                                 : justify == TextAlign_JustifyRight ? room
                                                                     : 0);
  }

  GContextTextDrawInfo const& m_info;
  Arr<UniformTextFragment> const& m_fragments;
  double m_sheetToPage;
  int m_tabWidth;
  int m_lineLeft = 0, m_lineWidth = 0;
  bool m_fits = true;  // the line, into the box
  int m_offset = 0;    // of the latest piece in its line
};

// How long a sheet length of the text is on the page. Its sheet is that of the view it was made for; this view may have
// another scale, and the text may have been scaled since.
double findSheetToPage(GContextTextDrawInfo const& info, GView const& view) {
  double right = 0, widest = 0;
  for (UniformTextFragment const& fragment : *info.fragments) {
    // A tab puts the piece at a multiple of the tab size, wherever the last one ended: stop 2 with
    // a size of 0.5 starts at 1. A new line without a tab starts at 0.
    if (fragment.getNewLine() || fragment.getTabStopNumber() > 0)
      right = fragment.getTabStopNumber() * info.sheetTabSize;
    right += fragment.getSheetExtent();
    widest = std::max(widest, right);
  }
  bool const isMeasured = widest > gfx::zeroTol && info.adjustsSpacing;  // others have the letters of this view
  // The widest line fills the box: a model width of 10 at 8 pixels a unit, over a widest line of
  // 0.5, gives 160 pixels a sheet unit. The test for a width also keeps the division from meeting
  // 0.
  return isMeasured ? info.modelWidth * info.modelToPage / widest : view.projToPageScale();
}

LOGFONTW describeFont(GContextTextDrawInfo const& info) {
  LOGFONTW font;
  OldFontUtil::setLogFontToDefault(font, *info.fontName);
  // At least 1, because GDI takes a height of 0 as a request for its default size.
  font.lfHeight = std::max(gfx::truncToInt(info.modelToPage * info.height + 0.5), 1);
  font.lfWeight = info.isBold ? 700 : 400;
  font.lfItalic = info.isItalic;
  font.lfUnderline = info.isUnderlined;
  // Both angles are set alike, as GDI's compatible graphics mode expects.
  font.lfEscapement = font.lfOrientation = gfx::getEscapement(info.pageDirection.x, info.pageDirection.y);
  return font;
}

int findHeightAboveBaseline(GContextTextDrawInfo const& info) {
  if (DebugModes::DontOffsetHeight.isOn()) return 0;
  double height = info.height;
  if (!DebugModes::DontOffsetDescent.isOn()) height -= info.descent;
  int const leading = info.metric.tmInternalLeading;
  // The leading is in pixels and the rest in model units, so it is converted first. Height 10,
  // descent 2 and leading 2 at 2 pixels a unit leave 7, which makes 14 pixels.
  if (leading > 0 && !DebugModes::DontOffsetInternalLeading.isOn()) height -= leading / info.modelToPage;
  return gfx::truncToInt(height * info.modelToPage);
}

}

void GContextUtil::drawText(GContextTextDrawInfo const& info, GView const* view, CDC* dc, double const* position) {
  double const sheetToPage = findSheetToPage(info, *view);
  Arr<UniformTextFragment> const& fragments = *info.fragments;
  LOGFONTW description = describeFont(info);
  // Declared before selected, which refers to it, and so destroyed after it.
  CFont font(description);
  gfx::Selected const selected(dc, &font);
  int const alignmentBefore = dc->GetTextAlign();
  PixelCoordinates const pixels(dc);
  createAndSelectCondensedOrExpandedFont(selected.before, &description, &font, dc, info.widthScale);

  LinePlacer placer(info, sheetToPage);
  // Measures with the device, so the font of the right width has to be selected by now.
  double const ratio = getAdjustmentRatio(dc, fragments, info.modelWidth, sheetToPage, info.modelToPage,
                                          placer.getTabWidth(), info.widthScale);
  bool const usesBaseline = DebugModes::UseTaBaseline.isOn();
  int heightAboveBaseline = findHeightAboveBaseline(info);
  thread_local Arr<int> advances;
  int line = 0;
  for (int i = 0; i < fragments.size(); ++i) {
    UniformTextFragment const& fragment = fragments[i];
    // A new line at the very first piece does not count, or the whole text would move down by one.
    if (i > 0 && fragment.getNewLine()) ++line;
    LinePlacer::Place const place = placer.find(i);
    dc->SetTextAlign(place.alignment | (usesBaseline ? TA_BASELINE : 0));

    int heightDifference = 0;
    // A fresh copy for each piece, so that changes for one do not reach the next.
    // heightAboveBaseline, however, is shared by all pieces and may be changed through its
    // address.
    LOGFONTW ownDescription = description;
    CFont* const lineFont =
        createFragmentFont(fragment, dc, &ownDescription, &heightDifference, info.widthScale, &heightAboveBaseline);
    double const down = double(std::max(gfx::truncToInt(line * info.height * info.modelToPage), 1)) + heightDifference +
                        (usesBaseline ? heightAboveBaseline : 0);
    double const cosine = info.pageDirection.x, sine = info.pageDirection.y;
    // x runs along the text and down across it. For a level text, cosine is 1 and sine 0, which
    // leaves position plus x and minus down, with y still upwards.
    CPoint const pixel =
        gfx::findPixel(cosine * place.x + position[0] + sine * down, sine * place.x + position[1] - down * cosine);
    // Comes after createFragmentFont, since the widths are asked of the device with the piece's
    // font in it. Without advances the device spaces the letters itself.
    if (info.adjustsSpacing) computeScaledCharWidths(dc, fragment, &advances, ratio, sheetToPage);
    dc->ExtTextOutW(pixel.x, pixel.y, fragment.getText().text(), info.adjustsSpacing ? advances.data() : nullptr);
    // Puts back the font for the whole text, with which the next piece starts.
    if (lineFont) dc->SelectObject(lineFont);
  }
  dc->SetTextAlign(alignmentBefore);
}

// A missing view or device and a bad resolution are reported; a text that is empty or too small to
// see is skipped silently.
void GContextUtil::drawRichText(GRichTextRenderNode const& node, GContext const& context, GView const* view, CDC* dc,
                                CPoint const& origin, CRect const& clip) {
  auto const refuse = [](char const* why) { dbgWarn(8, "GraphUtil/GContextUtil", "%s", why); };
  if (!view) return refuse("Missing pGView");
  if (!dc) return refuse("Missing pDrawDC");
  GRichText const& text = node.getRichText();
  std::shared_ptr<IRichTextImage> const image = text.getImage();
  if (!image) return;
  if (dc->dpi <= 0) return refuse("Invalid DC resolution");
  int width = 0, height = 0;
  if (image->getSize(&width, &height) != ErrNone || width <= 0 || height <= 0) return;

  Trf const trf = text.getTrf(view);
  // Scale and directions are taken at the middle of the text, because in perspective they change
  // from place to place.
  XYZ const center = trf.transformPoint(XYZ(text.getModelDocumentWidth() / 2, -text.getModelDocumentHeight() / 2, 0));
  if (!(view->localToPageScaleAt(center) > 0)) return;
  XYZ x, y, unused;
  view->localToPagePointAndAttatchedVector(center.data(), trf.getColumn(0).data(), unused.data(), x.data());
  view->localToPagePointAndAttatchedVector(center.data(), trf.getColumn(1).data(), unused.data(), y.data());
  x.z = y.z = 0;  // a text in a plane that is seen aslant looks short, and leans
  // For each foot of the model. So the letters fill the box of the text also where the view has another scale.
  double const pixelsAtNaturalSize = text.getModelToSheetScale() * dc->dpi * 12;
  RichTextRenderingOptions options;
  // With a model to sheet scale of 1/48 and 96 dpi, a foot has 96 * 12 / 48 = 24 pixels by nature.
  // If the view shows it 36 long, the scale is 1.5.
  options.scaleX = x.length() / pixelsAtNaturalSize;
  options.scaleY = y.length() / pixelsAtNaturalSize;
  options.shear = vecAngle(x.data(), y.data()) - std::numbers::pi / 2;
  // y was measured along the leaning side, but the scale is for the height across the line: at a
  // lean of 30 degrees, 0.87 of it.
  if (std::abs(options.shear) > gfx::zeroTol) options.scaleY *= std::cos(std::abs(options.shear));
  // Negated, as the angle is measured with y upwards and the pixels have y downwards.
  options.rotation = -std::atan2(x.y, x.x);
  if (options.scaleX < gfx::zeroTol || options.scaleY < gfx::zeroTol) return;

  options.scaleX *= text.getWidthScale();
  if (!text.hasTransparentBackground() && node.getHiliteCode() != HiliteCode_Prehilite)
    options.overrideBackground(context.getCommAttrNode().getBackgroundColor());
  options.overrideTextColor(text.getDefaultTextColor(), context.getColorNode().getColor());
  // Set only after the last early return, directly before drawing; origin and clip are meant in
  // these pixels.
  PixelCoordinates const pixels(dc);
  image->draw(dc, origin, clip, options);
}
