/*
 * Breaks a text or a list of fragments into lines in two passes. getCharCoords joins the input
 * into one string and measures the right edge of each character in it. computeWrapping then walks
 * that string once, remembers the latest place where the line may end, and cuts there when a
 * character passes the maximum width. Source carries the joined string, the edges and the fragment
 * ranges from the first pass to the second, and turns a cut back into fragments with their own
 * formats. U+FFA0 stays in the joined string until the cuts are made, since isBlank doesn't count
 * it as a blank.
 */
#include "GraphUtil/Text/TextWrapping.h"
#include "GraphUtil/Text/FragmentFont.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/LetterOrder.h"
#include "platform/gdi/LineBreaks.h"
#include <algorithm>

namespace {

bool isBlank(char16_t c) { return c == u'\t' || c == u'\n' || c == u'\r' || c == u' '; }

void restoreNonBreakingSpaces(Arr<UniformTextFragment>& lines) {
  for (UniformTextFragment& line : lines) {
    if (line.getText().text().find(nonBreakingBlank) == std::u16string::npos) continue;
    AString text = line.getText();
    text.replace(nonBreakingBlank, u' ');
    line.setText(text);
  }
}

// The text is a copy, so U+FFA0 is measured as an ordinary blank while the caller's string keeps
// it. One character replaces one, so indexes still match. The edges come back counted from 0, and
// start moves them behind the fragments measured before.
void measure(CDC const& dc, std::u16string text, int start, int* coordinates) {
  std::replace(text.begin(), text.end(), nonBreakingBlank, u' ');
  dc.GetTextExtentExPointW(text, coordinates);
  for (std::size_t i = 0; start != 0 && i < text.size(); ++i) coordinates[i] += start;
}

// What is to be wrapped
struct Source {
  // Appends the characters from start on as a new line, with the parts of all fragments that they come from.
  void appendWrappedLine(int start, int length, double deviceToSheet, Arr<UniformTextFragment>* out) const {
    if (!out || length < 0) return;
    if (!fragments) {
      out->append(UniformTextFragment(combined.mid(start, length)));
      return;
    }
    // Finds the last fragment that begins at or before start. With ranges beginning at 0 and 4,
    // start 3 gives fragment 0 and start 4 gives fragment 1.
    auto const after = std::upper_bound(ranges.begin(), ranges.end(), start,
                                        [](int place, CharacterRange const& range) { return place < range.first; });
    int const end = start + length;
    int done = start;
    int const first = std::max(int(after - ranges.begin()) - 1, 0);
    // The first fragment is taken even for an empty line, which so keeps its format. For "ab c"
    // followed by "de" on the same line, a cut from 3 with length 3 gives the parts "c" and "de".
    for (int i = first; i == first || (done < end && i < fragments->size()); ++i) {
      UniformTextFragment part = (*fragments)[i];
      int const partStart = std::max(ranges[i].first, start),
                partEnd = std::clamp(ranges[i].first + part.getText().size(), partStart, std::max(end, partStart));
      part.setText(part.getText().mid(partStart - ranges[i].first, partEnd - partStart));
      part.setSheetExtent((rightEdge(partEnd - 1) - rightEdge(partStart - 1)) * deviceToSheet);
      if (i == first) part.setNewLine(true);
      out->append(std::move(part));
      done = partEnd;
    }
  }
  int rightEdge(int index) const { return index < 0 ? 0 : coordinates[index]; }

  Arr<UniformTextFragment> const* fragments = nullptr;
  AString combined;
  Arr<int> coordinates;
  Arr<CharacterRange> ranges;
  int count = 0;
};

}

void getCharCoords(CDC* dc, AString const* text, Arr<UniformTextFragment> const* fragments,
                   Arr<CharacterRange>* charUTFArrIndex, Arr<int>* coordinates, AString* combined, int* count) {
  if (!dc || !coordinates || (!text && !fragments) || (fragments && fragments->empty())) return;
  if (text && fragments)
    dbgWarn(8, "GraphUtil/TextWrapping",
            "Input sources pAStringToWrap and pTextFragmentsToWrap have been both passed to getCharCoords().  We can "
            "only use one source of input - pAStringToWrap will be IGNORED.");
  coordinates->clear();
  charUTFArrIndex->clear();
  if (!fragments) {
    *combined = *text;
    *count = text->size();
    measure(*dc, text->text(), 0, coordinates->extend(*count));
    return;
  }

  std::u16string all;
  for (UniformTextFragment const& fragment : *fragments) {
    if (fragment.getTabStopNumber() > 0)
      dbgWarn(8, "GraphUtil/TextWrapping", "Don't know how to wrap UTFs with tab stops.");
    // The first fragment gets no "\n", whatever its flag says. "ab" and, on a new line, "cd" are
    // joined with the ranges 0 to 1 and 3 to 4, so the "\n" at 2 is in neither.
    bool const isNewLine = !charUTFArrIndex->empty() && fragment.getNewLine();
    std::u16string const piece = (isNewLine ? u"\n" : u"") + fragment.getText().text();
    int const size = int(piece.size()), start = int(all.size());
    all += piece;
    charUTFArrIndex->append({start + isNewLine, start + std::max(size - 1, 0)});

    gfx::FragmentFont const font(fragment, dc, 0);
    // Must be read before extend puts new places, not yet measured, at the end.
    int const width = coordinates->empty() ? 0 : coordinates->back();
    measure(*dc, piece, width, coordinates->extend(size));
  }
  *count = int(all.size());
  *combined = AString(std::move(all));
}

void computeWrapping(CDC* dc, AString const* text, Arr<UniformTextFragment> const* fragments, int maxWidth,
                     double deviceToSheet, Arr<UniformTextFragment>* out, int* widest, int* firstLineWidth,
                     int* lastLineWidth, bool breakLongWords) {
  if (!dc || (!text && !fragments)) return;
  Source source;
  source.fragments = fragments;
  getCharCoords(dc, text, fragments, &source.ranges, &source.coordinates, &source.combined, &source.count);

  Arr<UniformTextFragment> lines;  // at the end: out may hold what is being wrapped
  int longest = 0, firstWidth = 0, lastWidth = 0;
  bool hasWidth = false;
  int lineStart = 0, lineStartX = 0;
  int wordEnd = 0;     // of the last word that is complete
  int lastBlank = -1;  // of this line
  // The end is exclusive and lies before the blanks that are dropped, so they don't count in the
  // widths. At an end of 0 there is no character before it whose edge could be read.
  auto const endLine = [&](int end) {
    source.appendWrappedLine(lineStart, end - lineStart, deviceToSheet, out ? &lines : nullptr);
    if (end <= 0) return;
    lastWidth = source.coordinates[end - 1] - lineStartX;
    longest = std::max(longest, lastWidth);
    if (!hasWidth) firstWidth = lastWidth;
    hasWidth = true;
  };

  for (int i = 0; i < source.count; ++i) {
    char16_t const c = source.combined[i];
    if (isBlank(c)) {
      if (i > lastBlank + 1) wordEnd = i;
      lastBlank = i;
      if (c != u'\n') continue;
    } else {
      // The place is noted even while the line has room, so that a later overflow can go back to
      // it.
      if (lastBlank < i - 1 && i > lineStart && gfx::mayBreakBefore(source.combined.text(), std::size_t(i))) {
        wordEnd = i;  // as if there was a blank without a width
        lastBlank = i - 1;
      }
      bool const breaksWord = lastBlank < 0;
      // A word is cut only if its line has no earlier place to end. i > lineStart leaves at least
      // one character on the line, however small maxWidth is, and surrogate pairs stay together.
      bool const mayBreak =
          breaksWord ? breakLongWords && i > lineStart && !gfx::isSecondOfPair(c) : lastBlank > 0 || wordEnd > 0;
      // Take "ab cd" with edges at 10, 20, 30, 40 and 50 and a maxWidth of 30: "c" overflows, the
      // first line ends at 2 and is 20 wide, and the next starts at 3. Where no break is allowed,
      // the line grows beyond maxWidth.
      if (!mayBreak || source.coordinates[i] - lineStartX <= maxWidth) continue;
      if (breaksWord) {
        wordEnd = i;
        lastBlank = i - 1;
      }
    }
    endLine(wordEnd);
    lineStart = lastBlank + 1;
    // The right edge of the last dropped blank is the left edge of the new line.
    lineStartX = source.coordinates[lastBlank];
    wordEnd = 0;
    lastBlank = -1;
  }
  // Blanks at the end of the text are dropped too. After a final "\n" nothing is left, and no
  // empty line is added.
  if (lineStart < source.count) endLine(lastBlank == source.count - 1 ? wordEnd : source.count);

  if (out) {
    restoreNonBreakingSpaces(lines);
    *out = std::move(lines);
  }
  if (widest) *widest = longest;
  if (firstLineWidth) *firstLineWidth = firstWidth;
  if (lastLineWidth) *lastLineWidth = lastWidth;
}
