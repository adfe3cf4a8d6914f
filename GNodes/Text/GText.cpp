/*
 * Builds a text node, measures it once and answers where it lies and how big it is. The public
 * constructors choose a face and size and meet in commonConstruct, which sets direction and
 * alignment and lets computeSizes fill in the sizes. Later calls work on those stored results: a
 * new style is not measured again, and transform scales the lengths. The box methods join point,
 * directions, alignment and sizes into corners. No constructor takes a point, so a caller places
 * the text with setCoord afterwards.
 */
#include "GNodes/Text/GText.h"
#include "GraphUtil/StyleTables/FontId.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Text/Font.h"
#include "GraphUtil/Text/FontTableInterface.h"
#include "GraphUtil/Text/TextMeasuring.h"
#include "GraphUtil/Text/TextWrapping.h"
#include "platform/diagnostics/DebugMode.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GText) {
  list.base<GNode>();
  list.version(8);
  list.member("m_textFragments", &GText::m_textFragments);
  list.member("m_baseVec", &GText::m_baseVec);
  list.member("m_upVec", &GText::m_upVec);
  list.member("m_point", &GText::m_point);
  list.member("m_height", &GText::m_height);
  list.member("m_width", &GText::m_width);
  list.member("m_descent", &GText::m_descent);
  list.member("m_multiLineHeight", &GText::m_multiLineHeight);
  list.member("m_multiLineMaxWidth", &GText::m_multiLineMaxWidth);
  list.member("m_heightMinusAscender", &GText::m_heightMinusAscender);
  list.member("m_firstLineWidthSheet", &GText::m_firstLineWidthSheet);
  list.member("m_lastLineWidthSheet", &GText::m_lastLineWidthSheet);
  list.member("m_sheetTabSize", &GText::m_sheetTabSize);
  list.member("m_widthScale", &GText::m_widthScale);
  list.member("m_textAlign", &GText::m_textAlign);
  list.member("m_fontId", &GText::m_fontId);
  list.member("m_flags", &GText::m_flags);
  list.member("m_background", &GText::m_background);
  list.member("m_textFixedScreenSize", &GText::m_textFixedScreenSize);
  list.member("m_bBold", &GText::m_bBold);
  list.member("m_bItalic", &GText::m_bItalic);
  list.member("m_bUnderline", &GText::m_bUnderline);

  list.removed<Arr<AString>>("m_textLines", [](GText& text, Arr<AString>& lines) {
    for (AString& line : lines) {
      line.remove(u'\t');
      text.m_textFragments.append(UniformTextFragment(line));
    }
  });
  list.removed<AString>("m_string", [](GText& text, AString const& string) {
    // The old single string came without fragments, so they are computed here. The width is so
    // large that it should not cause wrapping itself.
    constexpr int wideEnough = 99999;
    CClientDC dc(nullptr);
    computeWrapping(&dc, &string, nullptr, wideEnough, 0, &text.m_textFragments, nullptr, nullptr, nullptr, false);
  });
  list.removed<FontId>("m_fontStyleIdx",
                       [](GText& text, FontId const& font) { text.m_fontId = ElementId(font.asInteger()); });
  list.removed<bool>("m_sizedLikeControl", [](GText& text, bool const& on) {
    text.m_textFixedScreenSize = on ? TextSize_Screen : TextSize_Model;
  });
  // Estimated from the line height alone, without asking the font: 12 gives 7.
  list.upgrade(2, [](GText& text) { text.m_heightMinusAscender = text.m_height * 7 / 12; });
  list.upgrade(3, [](GText& text) {
    // A NaN would spread through later sums and fail comparisons; 0 is what a text of one line
    // has.
    if (std::isnan(text.m_multiLineMaxWidth)) text.m_multiLineMaxWidth = 0;
  });
}

// --- Construction

static constexpr double defaultTabSize = 1. / 24;

GText::GText() = default;

GText::GText(AString const& text, double textSize, double viewScale, int flags, double const* baseVec,
             double const* upVec, double lineWidth, bool bold, bool italic, bool underline, int background,
             double widthScale)
  : m_background(background), m_bBold(bold), m_bItalic(italic), m_bUnderline(underline) {
  commonConstruct(text, nullptr, {StockFont::getStockFontFaceName(), textSize}, viewScale, flags, baseVec, upVec,
                  lineWidth, false, defaultTabSize, widthScale);
}

GText::GText(AString const& text, Arr<UniformTextFragment> const* fragments, double textSize, double viewScale,
             double sheetTabSize, int flags, double const* baseVec, double const* upVec, double lineWidth, bool bold,
             bool italic, bool underline, int background, double widthScale)
  : m_background(background), m_bBold(bold), m_bItalic(italic), m_bUnderline(underline) {
  commonConstruct(text, fragments, {StockFont::getStockFontFaceName(), textSize}, viewScale, flags, baseVec, upVec,
                  lineWidth, true, sheetTabSize, widthScale);
}

GText::GText(AString const& text, Arr<UniformTextFragment> const* fragments, StyleSettings const* settings,
             ElementId fontId, double viewScale, double sheetTabSize, int flags, double const* baseVec,
             double const* upVec, double lineWidth, bool bold, bool italic, bool underline, int background,
             double widthScale, bool wrapFragments)
  : m_fontId(fontId), m_background(background), m_bBold(bold), m_bItalic(italic), m_bUnderline(underline) {
  // After the report a null array is survived: fragmentsGiven becomes false below, and the text is
  // measured as if it had come without fragments.
  if (!fragments) dbgCrash("GNodes/GText");
  // With wrapFragments the fragments are still copied, but fragmentsGiven is false, so they are
  // not taken as final.
  commonConstruct(text, fragments, chooseFont(settings, fontId, nullptr), viewScale, flags, baseVec, upVec, lineWidth,
                  fragments && !wrapFragments, sheetTabSize, widthScale);
}

GText::GText(AString const& text, StyleSettings const* settings, ElementId fontId, double viewScale, int flags,
             double const* baseVec, double const* upVec, double lineWidth, bool bold, bool italic, bool underline,
             int background, double widthScale, Font const* font)
  : m_fontId(fontId), m_background(background), m_bBold(bold), m_bItalic(italic), m_bUnderline(underline) {
  // A font passed in decides face and size for measuring only. m_fontId keeps the id, so
  // getFontInfo still answers from the table.
  commonConstruct(text, nullptr, chooseFont(settings, fontId, font), viewScale, flags, baseVec, upVec, lineWidth, false,
                  defaultTabSize, widthScale);
}

static Font const* findFont(StyleSettings const* settings, ElementId id) {
  FontTableInterface const* const table = settings ? settings->getFontTable() : nullptr;
  return table ? table->getFont(id.asInteger()) : nullptr;
}

GText::FontChoice GText::chooseFont(StyleSettings const* settings, ElementId fontId, Font const* font) {
  // The passed font wins over the table. Without either, the stock face at the smallest size lets
  // the constructor go on after the report.
  if (!font) font = findFont(settings, fontId);
  if (font) return {font->getName(), font->getFontSize()};
  dbgCrash("GNodes/GText", "A text has no font.");
  return {StockFont::getStockFontFaceName(), Font::smallestSize};
}

void GText::commonConstruct(AString const& text, Arr<UniformTextFragment> const* fragments, FontChoice const& font,
                            double viewScale, int flags, double const* baseVec, double const* upVec, double lineWidth,
                            bool fragmentsGiven, double sheetTabSize, double widthScale) {
  // Tab size and width scale must be set before computeSizes, which gets both members further
  // down.
  m_sheetTabSize = sheetTabSize;
  m_flags = flags;
  m_widthScale = allowedTextWidthScale(widthScale) ? widthScale : 1;
  // True when exactly one of the pointers is null. Both directions then become the x and y axes,
  // and the given one is ignored.
  if (!baseVec != !upVec) dbgCrash("GNodes/GText", "A text needs both directions, or none.");
  if (baseVec && upVec) setOrient(baseVec, upVec);
  else setOrient(vecGetBasis(0), vecGetBasis(1));
  if (fragments) m_textFragments = *fragments;
  else if (fragmentsGiven) dbgCrash("GNodes/GText", "A text lacks its fragments.");
  m_textAlign = TextAlign(TextAlign_Center | TextAlign_BelowBottom);

  // font.size is a sheet length: 0.125 at a view scale of 0.25 becomes 0.5 in the model. viewScale
  // must not be 0.
  m_heightMinusAscender = font.size / viewScale;
  if (DebugModes::useMTextHeight.isOn()) m_heightMinusAscender /= OldFontUtil::getCapMHeightToAscentRatio(font.face);
  // fragmentsGiven tells whether m_textFragments is finished input or has to be made from the
  // text. The last two results stay sheet lengths.
  computeSizes(text, font.face, font.size, viewScale, lineWidth, m_sheetTabSize, &m_width, &m_height, &m_descent,
               nullptr, &m_multiLineHeight, &m_multiLineMaxWidth, nullptr, &m_textFragments, fragmentsGiven, m_bBold,
               m_bItalic, m_bUnderline, m_widthScale, false, &m_firstLineWidthSheet, &m_lastLineWidthSheet);
}

// --- Text and font

void GText::getText(AString* out, bool lineBreaks) const {
  if (!out) return dbgCrash("GNodes/GText");
  *out = AString();
  for (UniformTextFragment const& fragment : m_textFragments) {
    // The first fragment begins a line anyway, so its flag adds no break. Fragments A, B and C
    // with flags on A and C give AB, a break, then C; without lineBreaks they give ABC.
    if (lineBreaks && &fragment != m_textFragments.begin() && fragment.getNewLine()) *out += "\r\n";
    *out += fragment.getText();
  }
}

int GText::getNumLines() const {
  // Unlike getText, this counts on the flag of the first fragment too: without it that line is
  // missing from the result. No fragments give 0.
  return int(std::count_if(m_textFragments.begin(), m_textFragments.end(),
                           [](UniformTextFragment const& fragment) { return fragment.getNewLine(); }));
}

void GText::getTextStyle(bool* bold, bool* italic, bool* underline) const {
  *bold = m_bBold;
  *italic = m_bItalic;
  *underline = m_bUnderline;
}
// The sizes stay those measured in the old style, as nothing here calls computeSizes again.
void GText::setTextStyle(bool const* bold, bool const* italic, bool const* underline) {
  if (bold) m_bBold = *bold;
  if (italic) m_bItalic = *italic;
  if (underline) m_bUnderline = *underline;
}

void GText::getFontInfo(StyleSettings const* settings, AString* face, COLORREF* color) const {
  Font const* const font = m_fontId.isValid() ? findFont(settings, m_fontId) : nullptr;
  if (face) *face = font ? font->getName() : StockFont::getStockFontFaceName();
  if (color) *color = font ? font->getFontColor() : gfx::noColor;
}

// --- Placement

void GText::getCoord(double* point) const { vecScale(1, m_point.data(), point); }

void GText::getOrient(double* baseVec, double* upVec) const {
  vecScale(1, m_baseVec.data(), baseVec);
  vecScale(1, m_upVec.data(), upVec);
}
// Each vector is brought to length 1 on its own; they are not made perpendicular to each other.
void GText::setOrient(double const* baseVec, double const* upVec) {
  vecUnit(baseVec, m_baseVec.data());
  vecUnit(upVec, m_upVec.data());
}

void GText::setRightToLeftReadingOrder(bool on) {
  m_textAlign = TextAlign((m_textAlign & ~TextAlign_RightToLeft) | (on ? TextAlign_RightToLeft : 0));
}

void GText::setTextAlignAndJustifyDirectlyForImport(TextAlign align) {
  // The new word is built from align alone, so the earlier reading order and justification are
  // dropped. What is neither centered nor right is justified left.
  int const placement = align & TextAlign_Placement;
  bool const isCentered = (placement & TextAlign_Horizontal) == TextAlign_Center;
  m_textAlign = TextAlign(placement | (isCentered                    ? TextAlign_JustifyCenter
                                       : placement & TextAlign_Right ? TextAlign_JustifyRight
                                                                     : TextAlign_JustifyLeft));
}

void GText::transform(Trf const& trf) {
  m_point = trf.transformPoint(m_point);
  // Length 1 is restored at once: the scale of trf goes into the lengths below and would otherwise
  // count twice in the box.
  trf.transformVector(m_baseVec).unit(&m_baseVec);
  trf.transformVector(m_upVec).unit(&m_upVec);
  bool isMirrored = false;
  double scale = 1;
  trf.isConformal(&isMirrored, &scale);
  if (isMirrored) {  // it stays readable, and in its place
    // A mirror in x turns the reading direction (1,0,0) into (-1,0,0), and negating it gives
    // (1,0,0) again. The text then runs to the other side of its point, so left and right change
    // places to cover the mirrored spot.
    m_baseVec = -m_baseVec;
    int const side = m_textAlign & TextAlign_Horizontal;
    int const mirrored = side == TextAlign_Left    ? TextAlign_Right
                         : side == TextAlign_Right ? TextAlign_Left
                                                   : TextAlign_Center;
    // The mask keeps bits 3 to 8 of the word; only the low ones, with the horizontal side, are
    // replaced.
    m_textAlign = TextAlign((m_textAlign & 0x1F8) | mirrored);
  }
  if (almostEqual(scale, 1)) return;
  dbgWarn(5, "GNodes/GText", "Scaling GText");
  // The sheet lengths take the same factor, so the proportions hold: at scale 2 a height of 0.5
  // becomes 1. m_widthScale is a ratio and stays.
  for (double* length : {&m_height, &m_width, &m_descent, &m_multiLineHeight, &m_multiLineMaxWidth,
                         &m_heightMinusAscender, &m_firstLineWidthSheet, &m_lastLineWidthSheet, &m_sheetTabSize})
    *length *= scale;
  for (UniformTextFragment& fragment : m_textFragments) fragment.setSheetExtent(scale * fragment.getSheetExtent());
}

// --- The box in the model

double GText::getModelBoxHeight() const {
  // A multi-line height of 0 marks a single line. getModelBoxDescent makes the same test, and the
  // two must agree.
  return std::abs(m_multiLineHeight) <= gfx::zeroTol ? m_height : m_multiLineHeight;
}

double GText::getModelBoxDescent() const {
  return std::abs(m_multiLineHeight) <= gfx::zeroTol ? m_descent : m_multiLineHeight / 2;
}

bool GText::getTextBoxPoints(double (*corners)[3]) const {
  XYZ base, up;
  if (m_baseVec.unit(&base) != ErrNone || m_upVec.unit(&up) != ErrNone) return false;
  double const height = getModelBoxHeight();
  double offsets[2] = {};
  // The offsets lead from m_point to the top left corner, first along the reading direction, then
  // along up.
  getTextOriginOffsets(getTextAlign(), m_width, height, offsets);
  XYZ const corner = m_point + offsets[0] * m_baseVec + offsets[1] * m_upVec;
  XYZ const along = m_width * base, down = -height * up;
  int i = 0;
  // From a corner at (0,0), width 4 and height 1 give (0,0), (0,-1), (4,-1), (4,0). getCenterPoint
  // relies on entries 0 and 2 being opposite: their middle is (2,-0.5).
  for (XYZ const& p : {corner, corner + down, corner + down + along, corner + along})
    vecScale(1, p.data(), corners[i++]);
  return true;
}

bool GText::getTextBoxPoints(FixedArr<XYZ, 4>* corners) const {
  if (!corners) {
    dbgWarn(8, "GNodes/GText", "Missing pVertices");
    return false;
  }
  return getTextBoxPoints(gfx::toArrays(corners->data()));
}

void GText::getCenterPoint(double* center) const {
  double corners[4][3];
  if (!getTextBoxPoints(corners)) return getCoord(center);
  XYZ const middle = 0.5 * (XYZ(corners[0]) + XYZ(corners[2]));
  vecScale(1, middle.data(), center);
}
