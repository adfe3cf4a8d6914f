/*
 * Measures texts with GDI, and computes positions and letter widths for drawing them. computeSizes
 * works in device units of a large font; dividing by sheetToDevice gives sheet lengths, and
 * dividing by the view scale as well gives model lengths. Measuring given fragments stores their
 * sheet extents in them, and the drawing functions at the end read these extents, so measuring has
 * to come first. createFragmentFont leaves another font selected in the device, which its caller
 * has to undo.
 */
#include "GraphUtil/Text/TextMeasuring.h"
#include "GraphUtil/Text/FragmentFont.h"
#include "GraphUtil/Text/TextWrapping.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Font.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>

namespace {

constexpr double smallestWidthScale = 0.1, largestWidthScale = 10;

int getWidth(CDC const& dc, AString const& text) { return dc.GetTextExtentPoint32W(text.text()).cx; }

int countLines(Arr<UniformTextFragment> const& fragments) {
  return int(std::count_if(fragments.begin(), fragments.end(), [](auto const& one) { return one.getNewLine(); }));
}

}

// Null outputs are skipped. Without given fragments and without a line width the text is measured
// as a single line, and the widths of the first and last line are not written. Otherwise the lines
// are measured or wrapped in a second font. Heights, width and multiLineMaxWidth are model
// lengths; firstLineWidth and lastLineWidth are sheet lengths, not divided by viewScale.
void computeSizes(AString const& text, AString const& face, double textSize, double viewScale, double lineWidth,
                  double tabSize, double* width, double* lineHeight, double* descent, double* ascent,
                  double* multiLineHeight, double* multiLineMaxWidth, double* leading,
                  Arr<UniformTextFragment>* fragments, bool fragmentsGiven, bool bold, bool italic, bool underline,
                  double widthScale, bool breakLongWords, double* firstLineWidth, double* lastLineWidth) {
  auto const write = [](double* out, double value) {
    if (out) *out = value;
  };
  // Has to come first, because both the scale of the measuring font and the line height are
  // derived from textSize.
  if (DebugModes::useMTextHeight.isOn()) textSize /= OldFontUtil::getCapMHeightToAscentRatio(face);

  // Texts are measured in a large font, so that rounding doesn't matter.
  CClientDC dc(nullptr);
  LOGFONTW description;
  OldFontUtil::populateLogFontStructure(description, face, bold, italic, underline);
  double const sheetToDevice = OldFontUtil::getSheetToPageScaleForTextMetricsCalculations(textSize);
  CFont font(description);
  CFont* const previous = dc.SelectObject(&font);
  createAndSelectCondensedOrExpandedFont(previous, &description, &font, &dc, widthScale);
  TEXTMETRICW const metrics = dc.GetTextMetricsW();
  CSize const extent = dc.GetTextExtentPoint32W(text.text());
  int const referenceHeight = OldFontUtil::getReferenceHeight(metrics);

  // With textSize 0.1, viewScale 0.01, tmHeight 120 and referenceHeight 100 the line is 12 high in
  // the model, and a device unit is 0.1.
  double const height = textSize * (double(metrics.tmHeight) / referenceHeight) / viewScale;
  double const deviceToModel = height / metrics.tmHeight;
  double const lineGap = metrics.tmExternalLeading * deviceToModel;
  write(lineHeight, height);
  write(descent, metrics.tmDescent * deviceToModel);
  write(ascent, metrics.tmAscent * deviceToModel);
  write(leading, lineGap);

  // Written as a negation so that a line width that is not a number also means no wrapping.
  if (!fragmentsGiven && !(std::abs(lineWidth) > gfx::zeroTol)) {
    write(width, extent.cx * deviceToModel);
    write(multiLineHeight, 0);
    write(multiLineMaxWidth, 0);
    // Fragments that are already there are left as they are; only an empty array receives the
    // text.
    if (fragments && fragments->empty()) fragments->append(UniformTextFragment(text));
    else if (fragments)
      dbgWarn(8, "GraphUtil/TextMeasuring", "This is highly suspect; we are ignoring 'pTextFragments' input data");
    return;
  }
  // The width of the text on one line: the extent is enlarged to the size of the font selected
  // below, then converted to sheet and model lengths.
  write(multiLineMaxWidth,
        double(extent.cx) * metrics.tmHeight / (double(referenceHeight) * viewScale * sheetToDevice));

  // In this font a sheet length of the text size is as high as the letters: widths become sheet lengths directly.
  description.lfHeight = gfx::truncToInt(double(description.lfHeight) * metrics.tmHeight / referenceHeight);
  // The width may have been set for the old height. Zero lets GDI choose the one that belongs to
  // the new height, and widthScale is then applied afresh.
  description.lfWidth = 0;
  CFont sheetFont(description);
  dc.SelectObject(&sheetFont);
  createAndSelectCondensedOrExpandedFont(previous, &description, &sheetFont, &dc, widthScale);

  Arr<UniformTextFragment> ownFragments;
  if (fragmentsGiven && !fragments)
    dbgWarn(8, "GraphUtil/TextMeasuring",
            "This is highly suspect; we are creating empty input data for 'computeTrueBoxAndLinesWidths'");
  // The caller's array is input and output at once; without one the lines are kept here just to be
  // counted.
  Arr<UniformTextFragment>& lines = fragments ? *fragments : ownFragments;
  int widest = 0;
  if (fragmentsGiven) {
    // Tab stops are rounded to the nearest device unit. As lines is also passed for the extents,
    // each fragment with text gets its sheet extent.
    computeTrueBoxAndLinesWidths(&dc, lines, gfx::truncToInt(sheetToDevice * tabSize + 0.5), sheetToDevice, widthScale,
                                 &widest, &lines, firstLineWidth, lastLineWidth);
  } else {
    int first = 0, last = 0;
    bool const hasFragments = !lines.empty();
    // Either the text or the fragments are passed, never both; fragments that are already there
    // take precedence over the text.
    computeWrapping(&dc, hasFragments ? nullptr : &text, hasFragments ? &lines : nullptr,
                    gfx::truncToInt(sheetToDevice * lineWidth), 1 / sheetToDevice, &lines, &widest, &first, &last,
                    breakLongWords);
    write(firstLineWidth, first / sheetToDevice);
    write(lastLineWidth, last / sheetToDevice);
  }
  write(width, widest / (sheetToDevice * viewScale));
  // Callers find at least one fragment, even for an empty text.
  if (lines.empty()) lines.append(UniformTextFragment());
  // The gap counts for the last line too: three lines of 12 with a gap of 0.5 make 37.5.
  write(multiLineHeight, (lineGap + height) * countLines(lines));
}

// The limits are written whether or not the scale is allowed, so this also serves to ask for them.
// The tolerance admits a scale that misses a limit by rounding only.
bool allowedTextWidthScale(double scale, double* minimum, double* maximum) {
  if (minimum) *minimum = smallestWidthScale;
  if (maximum) *maximum = largestWidthScale;
  return smallestWidthScale - gfx::zeroTol <= scale && scale <= largestWidthScale + gfx::zeroTol;
}

// Makes the selected font narrower or wider by giving it an explicit letter width: an average of
// 20 and a scale of 1.5 give 30. The font must be the one selected in dc, and previous the one to
// select meanwhile. False means that font and description are unchanged and the device has the
// font it had, as with a scale of 1 or one that isn't allowed.
bool createAndSelectCondensedOrExpandedFont(CFont* previous, LOGFONTW* description, CFont* font, CDC* dc,
                                            double widthScale) {
  if (std::abs(1 - widthScale) < gfx::zeroTol || !allowedTextWidthScale(widthScale)) return false;
  if (!previous || !description || !font || !dc) return false;
  int const averageWidth = dc->GetTextMetricsW().tmAveCharWidth;
  // A font must not be replaced while a device has it selected, so previous takes its place for
  // the moment. The answer also shows whether the device really had this font; if not, its own is
  // put back.
  CFont* const selected = dc->SelectObject(previous);
  if (selected != font) {
    dc->SelectObject(selected);
    return false;
  }
  description->lfWidth = gfx::truncToInt(averageWidth * widthScale);
  *font = CFont(*description);
  dc->SelectObject(font);
  return true;
}

// How far down a smaller letter moves from where it would stand by its upper edge, or with UseTaBaseline by its
// baseline
static int findHeightDifference(UTFBaselineFlags baseline, int height, int smallHeight, CDC const& dc,
                                int const* heightAboveBaseline) {
  // Positive is down. Without UseTaBaseline a subscript of height 61 in a line of 90 moves down by
  // 29, so that the lower edges meet.
  if (!DebugModes::UseTaBaseline.isOn()) return baseline == UTF_Subscript ? height - smallHeight : 0;
  if (!heightAboveBaseline) return 0;
  if ((dc.GetTextAlign() & TA_BASELINE) != TA_BASELINE)
    dbgWarn(8, "GraphUtil/TextMeasuring",
            "Subscript and Superscript calculations only support TA_BASELINE aligned fonts.");
  // The smaller letter has its baseline at the same proportion of its height. With heights 90 and
  // 61 and 70 above the baseline, a subscript moves down by 6, to the lower edge of the line, and
  // a superscript by -22, to the upper edge.
  double const ratio = double(smallHeight) / height, above = *heightAboveBaseline, below = height - above;
  if (baseline == UTF_Subscript) return gfx::truncToInt(below - below * ratio);
  if (baseline == UTF_Superscript) return gfx::truncToInt(above * ratio - above);
  return 0;
}

// Selects the font that a fragment needs and returns the previous one, which the caller must
// select again before the next call on this thread, since that call replaces the font object. Null
// means a plain fragment: nothing was selected. The description is changed in place.
// heightDifference is written only for subscripts and superscripts, so callers set it beforehand.
CFont* createFragmentFont(UniformTextFragment const& fragment, CDC* dc, LOGFONTW* description, int* heightDifference,
                          double widthScale, int* heightAboveBaseline) {
  UTFBaselineFlags const baseline = fragment.getBaseLineOffsetFlag();
  if (baseline != UTF_Normal) {
    int const height = description->lfHeight;
    // Two thirds, plus one so that it can't become 0: 90 gives 61. The product is formed in 64
    // bits so that it doesn't overflow.
    description->lfHeight = int(2ll * height / 3) + 1;
    if (heightDifference) {
      if (DebugModes::UseTaBaseline.isOn() && !heightAboveBaseline)
        dbgWarn(8, "GraphUtil/TextMeasuring",
                "Callers requesting HeightDiff to be calculated must pass pHeightAboveBaseline.");
      *heightDifference =
          height == 0 ? 0 : findHeightDifference(baseline, height, description->lfHeight, *dc, heightAboveBaseline);
    }
  }
  // The overrides are relative to the font of the text: in a bold text a fragment with the bold
  // override is normal. Weights other than 700 become 700.
  if (fragment.getBoldOverride()) description->lfWeight = description->lfWeight == 700 ? 400 : 700;
  if (fragment.getItalicOverride()) description->lfItalic = !description->lfItalic;
  if (fragment.getUnderlineOverride()) description->lfUnderline = !description->lfUnderline;
  bool const isPlain = baseline == UTF_Normal && !fragment.getBoldOverride() && !fragment.getItalicOverride() &&
                       !fragment.getUnderlineOverride();
  if (isPlain) return nullptr;

  // A width set for the unchanged font would not suit the new height or weight; widthScale is
  // applied to the new font below.
  description->lfWidth = 0;
  thread_local CFont font;  // the device remembers where it lies until the caller selects another one
  font = CFont(*description);
  CFont* const previous = dc->SelectObject(&font);
  createAndSelectCondensedOrExpandedFont(previous, description, &font, dc, widthScale);
  return previous;
}

// Expects the font of the text in the device and follows the right edge of the line from fragment
// to fragment. The outputs for lines are sheet lengths, but widest is in device units.
void computeTrueBoxAndLinesWidths(CDC* dc, Arr<UniformTextFragment> const& fragments, int tabWidth,
                                  double sheetToDevice, double widthScale, int* widest,
                                  Arr<UniformTextFragment>* extentsOut, double* firstLineWidth, double* lastLineWidth) {
  double right = 0, longest = 0, firstWidth = 0;
  bool isFirstLine = true;
  for (int i = 0; i < fragments.size(); ++i) {
    UniformTextFragment const& fragment = fragments[i];
    // A tab stop counts from the beginning of the line, not from the current place: stop 3 with
    // tabWidth 50 continues at 150. A new line without a tab begins at 0.
    if (fragment.getNewLine() || fragment.getTabStopNumber() > 0)
      right = double(fragment.getTabStopNumber()) * tabWidth;
    if (!fragment.getText().empty()) {
      gfx::FragmentFont const font(fragment, dc, widthScale);
      int const width = getWidth(*dc, fragment.getText());
      right += width;
      // extentsOut may be the fragments themselves, because only their extents change. An array of
      // another size is left alone.
      if (extentsOut && extentsOut->size() == fragments.size()) (*extentsOut)[i].setSheetExtent(width / sheetToDevice);
    }
    longest = std::max(longest, right);
    // The first fragment belongs to the first line even if it is marked as a new line.
    if (i > 0 && fragment.getNewLine()) isFirstLine = false;
    if (isFirstLine) firstWidth = longest;
  }
  if (widest) *widest = gfx::truncToInt(longest);
  if (firstLineWidth) *firstLineWidth = firstWidth / sheetToDevice;
  if (lastLineWidth) *lastLineWidth = right / sheetToDevice;
}

// The factor that brings the widest line to the wanted width; the multiplier converts that width
// to device units. Wanted 2, multiplier 100 and widest 160 give 1.25. Empty texts give 1, which
// also avoids a division by 0.
double getAdjustmentRatio(CDC* dc, Arr<UniformTextFragment> const& fragments, double wantedWidth, double sheetToDevice,
                          double multiplier, int tabWidth, double widthScale) {
  int widest = 0;
  computeTrueBoxAndLinesWidths(dc, fragments, tabWidth, sheetToDevice, widthScale, &widest, nullptr);
  return widest < 1 ? 1 : wantedWidth * multiplier / widest;
}

// --- For drawing

bool computeScaledCharWidths(CDC* dc, UniformTextFragment const& fragment, Arr<int>* widths, double factor,
                             double sheetToDevice) {
  int const count = fragment.getText().size();
  // There is at least one entry, even for an empty text.
  widths->resize(std::max(count, 1));
  if (count == 0) {
    (*widths)[0] = 0;
    return true;
  }
  dc->GetTextExtentExPointW(fragment.getText().text(), widths->data());
  // GDI returns the distance from the beginning of the text to the end of each letter, so the last
  // one is the whole width.
  int const total = widths->back();
  // A measured extent replaces the caller's factor, so that the drawn text takes the room that was
  // measured for it.
  if (std::abs(fragment.getSheetExtent()) > gfx::zeroTol && total > 0)
    factor = fragment.getSheetExtent() * sheetToDevice / total;

  // Every letter gets the same part of the difference. What is left over goes to single letters, a unit each.
  double const difference = double(gfx::truncToInt(total * factor)) - total;
  // Four letters of 10 and a factor of 1.25: 40 becomes 50, the difference is 10, the share 2 and
  // the remainder 0.5 for each letter. When the text shrinks, share and remainder are negative or
  // 0, and unit is -1.
  int const share = gfx::truncToInt(difference / count);
  double const remainder = (difference - double(share) * count) / count;
  int const unit = remainder < 0 ? -1 : 1;
  double leftOver = 0;
  int right = 0;
  for (int& width : *widths) {
    // Turns the running distance into the width of one letter. The old value has to be kept in
    // right before the entry is overwritten.
    double advance = double(width) - right + share;
    right = width;
    leftOver += std::abs(remainder);
    // In the example the third letter brings leftOver to 1.5 and becomes 13 instead of 12.
    if (leftOver > 1) {
      leftOver -= 1;
      advance += unit;
    }
    // Strong shrinking must not make a letter step backwards.
    width = gfx::truncToInt(std::max(advance, 0.));
  }
  return true;
}

// Rounds to the nearest unit. Offsets and line widths both add up extents rounded here, so they
// agree.
static int toDevice(double sheetLength, double sheetToDevice) {
  return gfx::truncToInt(sheetToDevice * sheetLength + 0.5);
}
static double getTabPosition(UniformTextFragment const& fragment, int tabWidth) {
  return double(fragment.getTabStopNumber()) * tabWidth;
}

// The fragments of a line are asked for in order, with the offset of the one before: 120 and an
// extent of 0.5 at 100 units give 170. A new line or a tab stop doesn't depend on previousOffset.
int getFragmentOffset(Arr<UniformTextFragment> const& fragments, int index, int previousOffset, int tabWidth,
                      double sheetToDevice) {
  if (index < 0 || index >= fragments.size()) return dbgCrash("GraphUtil/TextMeasuring"), 0;
  UniformTextFragment const& fragment = fragments[index];
  if (fragment.getNewLine() || fragment.getTabStopNumber() > 0)
    return gfx::truncToInt(getTabPosition(fragment, tabWidth));
  // The first fragment has no predecessor to follow, so it must begin a line or have a tab stop.
  if (index == 0) return dbgCrash("GraphUtil/TextMeasuring"), 0;
  return gfx::truncToInt(double(toDevice(fragments[index - 1].getSheetExtent(), sheetToDevice)) + previousOffset);
}

int getPageLineWidth(Arr<UniformTextFragment> const& fragments, int firstOfLine, int tabWidth, double sheetToDevice) {
  if (firstOfLine < 0 || firstOfLine >= fragments.size()) return dbgCrash("GraphUtil/TextMeasuring"), 0;
  // the first fragment of a text begins a line in any case
  if (firstOfLine > 0 && !fragments[firstOfLine].getNewLine()) dbgCrash("GraphUtil/TextMeasuring");
  double width = 0;
  for (int i = firstOfLine; i < fragments.size() && (i == firstOfLine || !fragments[i].getNewLine()); ++i) {
    // The tab position replaces the width so far: after 30 units, stop 2 with tabWidth 50 and an
    // extent of 20 units give 120.
    if (fragments[i].getTabStopNumber() > 0) width = getTabPosition(fragments[i], tabWidth);
    width += toDevice(fragments[i].getSheetExtent(), sheetToDevice);
  }
  return gfx::truncToInt(width);
}

// Returns the GDI alignment and sets the offset of the point, from the left of the box, at which
// lines are written with it. Width 4 and scale 100 give 200 for centred and 400 for
// right-justified lines. Other codes count as left.
int getJustifyTextAlignAndOffset(TextAlign justify, double width, bool rightToLeft, double scale, int* offset) {
  int const reading = rightToLeft ? TA_RTLREADING : 0;
  switch (justify & TextAlign_Justification) {
  case TextAlign_JustifyCenter: *offset = gfx::truncToInt(width * scale * 0.5); return TA_CENTER | reading;
  case TextAlign_JustifyRight: *offset = gfx::truncToInt(width * scale); return TA_RIGHT | reading;
  default: *offset = 0; return TA_LEFT | reading;
  }
}
