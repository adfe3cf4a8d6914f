/*
 * Lays the text out for a view and, if it keeps its size on the screen, exchanges its model sizes
 * for a while. GTextDimsScope drives this: its constructor calls changeDims, which saves the old
 * sizes and measures the text in a device font, and its destructor calls restoreDims. Whatever
 * needs the fitted sizes, such as computeLayout, has to run while the scope lives.
 */
#include "GNodes/Text/GText.h"
#include "GNodes/Text/GTextDimsScope.h"
#include "GraphUtil/Contexts/GContextTextDrawInfo.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Text/TextMeasuring.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/services/Options.h"

// How a text lies in a view, and how it keeps its size on the screen

void GText::computeLayout(GView const* view, double* origin, double* x, double* y) const {
  ::computeLayout(view, m_textAlign, TextAlign(0), m_point.data(), m_baseVec.data(), m_upVec.data(), getBillboard(),
                  m_width, getModelBoxHeight(), getModelBoxDescent(), origin, x, y, false);
}

bool GText::getTextBoxPoints_WithChangeDims(double (*corners)[3], GView const* view,
                                            StyleSettings const* settings) const {
  if (!view || !settings) {
    dbgWarn(8, "GNodes/GText", "GView and StyleSettings must be provided");
    return false;
  }
  AString face;
  getFontInfo(settings, &face, nullptr);
  // The text is const only to the caller: its sizes may change in place here, and each return
  // below puts them back.
  GTextDimsScope const scope(const_cast<GText*>(this), isControl(), m_textFixedScreenSize, view, face,
                             getOptions().tempDimTextFontSizeInPoints);
  XYZ origin, x, y;
  computeLayout(view, origin.data(), x.data(), y.data());
  if (almostEqual(x.length(), 0) || almostEqual(y.length(), 0)) return false;
  if (view->isPerspective()) {
    Arr<double[3]> points;
    computeTextPageBBoxPoints(view, origin.data(), x.data(), y.data(), &points, gfx::textBoxMargin);
    for (int i = 0; i < 4; ++i) view->pageToLocal(points[i], corners[i]);
    return true;
  }
  int i = 0;
  for (XYZ const& p : {origin, origin + x, origin + x - y, origin - y}) vecScale(1, p.data(), corners[i++]);
  return true;
}

// --- Fitted to the screen

// The lines keep their proportions: only the first one is measured.
void GText::changeDims(GView const* view, AString const& face, double fontSizeInPoints, SavedGTextDims* saved) {
  saved->height = m_height;
  saved->width = m_width;
  saved->descent = m_descent;
  saved->multiLineHeight = m_multiLineHeight;
  for (UniformTextFragment const& fragment : m_textFragments) saved->sheetExtents.append(fragment.getSheetExtent());
  double const modelToPage = view->localToPageScaleAt(m_point);
  // The sizes are saved before this return, so restoreDims also works for a text that was not
  // fitted. The negated test catches NaN, too.
  if (!(modelToPage > 0)) return;  // behind the eye
  bool const hasHeight = std::abs(m_height) > gfx::zeroTol;
  // Taken before m_height changes. Line height 0.2, total height 0.6 and width 1 give 3 and 5; a
  // new line height of 0.1 then leads to 0.3 and 0.5.
  double const heightRatio = hasHeight ? m_multiLineHeight / m_height : 0,
               widthRatio = hasHeight ? m_width / m_height : 0;

  constexpr int pointsPerInch = 72;
  CClientDC dc(nullptr);
  LOGFONTW description;
  OldFontUtil::setLogFontToDefault(description, face);
  // A negative lfHeight asks for the character height without internal leading: 10 points at 96
  // dpi give -13. Older journals need the other formula to replay with the sizes they were
  // recorded with.
  description.lfHeight = JournalData::filePlayingIsOlderThan("1.908")
                             ? -gfx::truncToInt(fontSizeInPoints * 25.4 / (view->pageToMMScale() * pointsPerInch) + 0.5)
                             : -MulDiv(gfx::truncToInt(fontSizeInPoints), dc.dpi, pointsPerInch);
  CFont levelFont(description);
  dc.SelectObject(&levelFont);

  AString firstLine;
  for (UniformTextFragment const& fragment : m_textFragments) {
    if (&fragment != m_textFragments.begin() && fragment.getNewLine()) break;
    firstLine += fragment.getText();
  }
  CSize const extent = dc.GetTextExtentPoint32W(firstLine.text());
  m_height = extent.cy / modelToPage;
  m_multiLineHeight = m_height * heightRatio;
  // A single line has ratio 0 and takes its measured width; several lines scale with the line
  // height.
  m_width = std::abs(heightRatio) <= gfx::zeroTol ? extent.cx / modelToPage : m_height * widthRatio;

  // Declared out here because dc uses it until the last measurement below.
  CFont turnedFont;
  if (!JournalData::filePlayingIsOlderThan("1.519")) {
    XYZ origin, x, y, direction, pagePoint;
    computeLayout(view, origin.data(), x.data(), y.data());
    bool const isPerspective = view->isPerspective();
    getTextPageDirection(view, x.data(), direction.data(), isPerspective ? origin.data() : nullptr, pagePoint.data());
    // Positive this time: the height of the whole character cell, which is what extent.cy
    // measured.
    description.lfHeight = gfx::truncToInt(m_height * modelToPage + 0.5);
    description.lfEscapement = description.lfOrientation = gfx::getEscapement(direction.x, direction.y);
    turnedFont = CFont(description);
    dc.SelectObject(&turnedFont);
  }
  m_textMetric = dc.GetTextMetricsW();
  m_descent = m_textMetric.tmDescent / modelToPage;
  // Writes new sheet extents into m_textFragments, which is why the old ones were saved.
  computeTrueBoxAndLinesWidths(&dc, m_textFragments, gfx::truncToInt(m_sheetTabSize * view->projToPageScale() + 0.5),
                               view->projToPageScale(), m_widthScale, nullptr, &m_textFragments);
}

void GText::restoreDims(SavedGTextDims const& saved) {
  m_height = saved.height;
  m_width = saved.width;
  m_descent = saved.descent;
  m_multiLineHeight = saved.multiLineHeight;
  // Extents go back by index, so the number of fragments must not change while a scope lives.
  for (int i = 0; i < saved.sheetExtents.size(); ++i) m_textFragments[i].setSheetExtent(saved.sheetExtents[i]);
}

// The decision is kept in m_isChanged, so the destructor undoes exactly what was done here. The
// text is not owned and must outlive the scope.
GTextDimsScope::GTextDimsScope(GText* text, bool force, TextFixedScreenSize mode, GView const* view,
                               AString const& face, double fontSizeInPoints)
  : m_text(text), m_isChanged(mode == TextSize_Screen || (mode != TextSize_Model && force)) {
  if (m_isChanged) m_text->changeDims(view, face, fontSizeInPoints, &m_saved);
}
GTextDimsScope::~GTextDimsScope() {
  if (m_isChanged) m_text->restoreDims(m_saved);
}
