/*
 * Breaks the text of a model into lines, places the letters and keeps them in an image that can be
 * drawn with different scales and rotations. Layout::make works in two passes: the first measures
 * the paragraphs and records their lines, the second places each line, which needs the final width
 * for its alignment. The second pass appends letters to one list, and pieces of one style refer to
 * ranges of it. Drawing maps the stored positions to pixels and leaves the image unchanged.
 */
#include "platform/gdi/Device.h"
#include "platform/gdi/FontFace.h"
#include "platform/gdi/LetterOrder.h"
#include "platform/gdi/LineBreaks.h"
#include "platform/numerics/Numbers.h"
#include "platform/richtext/TextModel.h"
#include <algorithm>
#include <cmath>
#include <utility>

// Lengths are hundredths of a millimetre, x to the right and y down from the top left corner. Nothing is rounded before
// the end, so a text has the same lines on every device.

namespace gfx {
namespace {

constexpr double himetricPerFoot = 30480, himetricPerInch = 2540;
constexpr double smallerLetters = 2. / 3, raised = 1. / 3, lowered = 1. / 6;  // sub- and superscripts, of the em

struct Letter {
  char32_t shape;
  float x;
};

struct Piece {  // letters of one style, side by side
  FontFace const* face;
  double scale;  // length of a font unit
  double baseline;
  double left = 0, right = 0;
  COLORREF color;
  bool isUnderlined;
  // Letters are added only to the last piece, so a piece's letters lie together from here on.
  int first, count = 0;  // of the image's letters
};

// --- Drawing

class Image : public IRichTextImage {
public:
  Err getSize(int* width, int* height) const override {
    *width = truncToInt(std::ceil(m_width));
    *height = truncToInt(std::ceil(m_height));
    return ErrNone;
  }
  Err getOverhangs(double* left, double* right) const override {
    *left = m_width > 0 ? m_leftInk / m_width : 0;
    *right = m_width > 0 ? m_rightInk / m_width : 0;
    return ErrNone;
  }

  void draw(CDC* dc, CPoint const& origin, CRect const& clip, RichTextRenderingOptions const& options) const override {
    CRgn const clipBefore = dc->GetClipRgn();
    CRect visible = clip;
    // Clip regions count in device pixels, so the rectangle is converted before it is cut with the
    // region that was already set.
    dc->LPtoDP(&visible);
    CRgn region(visible);
    if (clipBefore) region.CombineRgn(clipBefore, RGN_AND);
    dc->SelectClipRgn(region);
    drawVisible(dc, origin, options);
    dc->SelectClipRgn(clipBefore);
  }

private:
  friend class Layout;

  struct Placement {  // from the image to pixels
    // One step along x moves by (xx, xy) on the device, one step down the image by (yx, yy).
    Point operator()(double x, double y) const { return {left + xx * x + yx * y, top + xy * x + yy * y}; }
    double left, top, xx, xy, yx, yy;
  };

  void drawVisible(CDC* dc, CPoint origin, RichTextRenderingOptions const& options) const {
    dc->LPtoDP(&origin, 1);
    double const pixels = dc->dpi / himetricPerInch, cosine = std::cos(options.rotation),
                 sine = std::sin(options.rotation), lean = std::tan(options.shear);
    double const along = options.scaleX * pixels, down = options.scaleY * pixels;
    // The down direction is the turned vertical plus lean times the turned horizontal. With y
    // pointing down, a quarter turn sends x to (0, along), which is clockwise, and a positive lean
    // moves lower parts to the right, so the letters lean back.
    Placement const place{double(origin.x),
                          double(origin.y),
                          along * cosine,
                          along * sine,
                          down * (lean * cosine - sine),
                          down * (lean * sine + cosine)};
    if (isColor(options.background)) fillBox(dc, place, 0, 0, m_width, m_height, options.background);

    for (Piece const& piece : m_pieces) {
      bool const isReplaced = !isColor(piece.color) || piece.color == options.replacedColor;
      COLORREF const color = isReplaced ? options.newColor : piece.color;
      // The y terms are negated because letter shapes count y upwards and the image counts it
      // downwards.
      double const matrix[] = {place.xx * piece.scale, -place.yx * piece.scale, place.xy * piece.scale,
                               -place.yy * piece.scale};
      for (int i = piece.first; i < piece.first + piece.count; ++i) {
        Point const start = place(m_letters[i].x, piece.baseline);
        piece.face->draw(dc, m_letters[i].shape, toQuarter(start.x), toQuarter(start.y), matrix, color);
      }
      if (!piece.isUnderlined) continue;
      // An underline is at least one pixel thick. At 96 dpi and scale 1, down is 96 / 2540, so the
      // minimum is about 26.5 units; the 1e-9 prevents a division by zero at scale 0.
      double const top = piece.baseline + piece.face->underlineTop * piece.scale,
                   thickness = std::max(piece.face->underlineThickness * piece.scale, 1 / std::max(down, 1e-9));
      fillBox(dc, place, piece.left, top, piece.right, top + thickness, color);
    }
  }

  // Letters that begin at the same part of a pixel are painted once and kept.
  static double toQuarter(double x) { return std::round(x * 4) / 4; }

  static void fillBox(CDC* dc, Placement const& place, double left, double top, double right, double bottom,
                      COLORREF color) {
    CPoint corners[4];
    // Each corner is mapped by itself, so a rotated or sheared box is painted as a four-sided
    // area.
    Point const exact[] = {place(left, top), place(right, top), place(right, bottom), place(left, bottom)};
    for (int i = 0; i < 4; ++i) corners[i] = {Map::toNearest(exact[i].x), Map::toNearest(exact[i].y)};
    int const count = 4;
    Device::of(*dc).paintArea(corners, &count, 1, WINDING, color, R2_COPYPEN);
  }

  std::vector<Letter> m_letters;
  std::vector<Piece> m_pieces;
  double m_width = 0, m_height = 0;
  double m_leftInk = 0, m_rightInk = 0;  // beyond the edges
};

// --- Layout

bool isBlank(char32_t c) { return c == u' ' || c == u'\t'; }

class Layout {
public:
  Layout(TextModel const& model, int width)
    : m_model(model), m_wrapsAt(width), m_tabSize(model.tabSize * himetricPerFoot) {
    // Paragraph and line ends are not measured and keep the advance 0, so positions in the text
    // also serve as positions here.
    m_advances.resize(model.text.size());
    // In the order of the styles, so that a style's number finds its font.
    for (int i = 0; i < model.styles.size(); ++i) m_fonts.push_back(Font(model.styles[i]));
  }

  Owner<IRichTextImage> make(int height) {
    std::size_t start = 0;
    for (ParagraphFormat const& format : m_model.paragraphs) {
      std::size_t const end = m_model.text.find(paragraphEnd, start);
      // Must come before breakParagraph, which measures these shapes. The zero takes the place of
      // the paragraph end and keeps m_shapes in step with the text.
      m_shapes += joinLetters({m_model.text.data() + start, end - start}) + U'\0';
      breakParagraph(format, start, end);
      start = end + 1;
    }
    double longest = 0;
    for (Line const& line : m_lines) longest = std::max(longest, line.indent + line.width);
    // Without wrapping the width is known only once all lines are broken, and placeLine reads it.
    m_image->m_width = wraps() ? m_wrapsAt : longest;
    for (Line const& line : m_lines) placeLine(line);
    m_image->m_height = std::max(m_top, double(height));
    // Gives the image away, so make can run only once for each Layout.
    return std::move(m_image);
  }

private:
  struct Font {
    explicit Font(TextStyle const& style) : face(&FontFace::find(style.face.text(), style.bold, style.italic)) {
      double const em = style.height * himetricPerFoot, unit = em / face->unitsPerEm;
      ascent = face->ascent * unit;
      below = (face->descent + face->externalLeading) * unit;
      scale = style.baseline == 0 ? unit : unit * smallerLetters;
      // Positive is up, as beginPiece subtracts it from the baseline. An em of 600 gives letters
      // of 400, raised by 200 or lowered by 100.
      rise = style.baseline == 0 ? 0 : style.baseline == 1 ? -lowered * em : raised * em;
    }
    FontFace const* face;
    double ascent, below;  // of the line: smaller letters don't change it
    double scale, rise;
  };

  struct Line {
    ParagraphFormat const* format;
    std::size_t start, end;  // without the blanks at its end
    double indent;           // of lists
    double width;
    bool isLast;  // of its paragraph, or it ends there by itself
    int number;   // of the list, in its first line; -1: none
    int style;    // of its end: lines without letters have a height, too
  };

  bool wraps() const { return m_wrapsAt >= 1; }

  // --- Where lines end

  void breakParagraph(ParagraphFormat const& format, std::size_t start, std::size_t end) {
    // List lines give up one tab's width to the number. The tiny addition keeps rounding errors in
    // the summed advances from wrapping a line that just fits.
    double const indent = format.wNumbering == 0 ? 0 : m_tabSize, room = m_wrapsAt - indent + 1e-6;
    // Called for paragraphs without a number as well, since they end a running list.
    int number = countParagraph(format);
    // In here lineEnd is a position, while the loop below compares with the character of that
    // name. Blanks at the end count neither for the width nor for the alignment. The exchange
    // gives the number to the first line only.
    auto const addLine = [&](std::size_t lineStart, std::size_t lineEnd, bool isLast) {
      std::size_t last = lineEnd;
      while (last > lineStart && isBlank(m_model.text[last - 1])) --last;
      double width = 0;
      for (std::size_t i = lineStart; i < last; ++i) width += m_advances[i];
      m_lines.push_back({&format, lineStart, last, indent, width, isLast, std::exchange(number, -1),
                         m_model.styleOf[std::min(lineEnd, end)]});
    };

    // mayEnd is the latest place where the current line could end; equal to lineStart, it means
    // that none was found yet.
    std::size_t lineStart = start, mayEnd = start;
    double right = 0;
    for (std::size_t i = start; i < end; ++i) {
      char16_t const c = m_model.text[i];
      if (c == lineEnd) {
        // Counts as a last line, so justified text isn't stretched before a forced line end.
        addLine(lineStart, i, true);
        lineStart = mayEnd = i + 1;
        right = 0;
        continue;
      }
      if (mayBreakBefore(m_model.text, i)) mayEnd = i;
      m_advances[i] = getAdvance(i, indent + right);
      // A line takes at least one unit, or a width smaller than a letter would loop forever.
      // Blanks may stand beyond the edge, as addLine drops them, and a surrogate pair isn't torn
      // apart.
      if (wraps() && right + m_advances[i] > room && i > lineStart && !isBlank(c) && !isSecondOfPair(c)) {
        // With room for 4 letters of equal width, "ab cd" overflows at d; mayEnd is 3, so the line
        // becomes "ab" and c is measured again. A word longer than the line is cut at i.
        std::size_t const next = mayEnd > lineStart ? mayEnd : i;
        addLine(lineStart, next, false);
        lineStart = mayEnd = next;
        right = 0;
        i = next - 1;  // the word that didn't fit is measured again: its tabs may have moved
        continue;
      }
      right += m_advances[i];
      if (isBlank(c)) mayEnd = i + 1;
    }
    // Also gives an empty paragraph its line, and one that closes with a line end a further empty
    // line.
    addLine(lineStart, end, true);
  }

  double getAdvance(std::size_t i, double x) const {
    // Reaches to the next multiple of the tab size: with tabs of 1000, x = 2500 gives 500 and x =
    // 2000 gives a full 1000. The 1e-6 treats an x just short of a stop as standing on it.
    if (m_model.text[i] == u'\t') return (std::floor(x / m_tabSize + 1e-6) + 1) * m_tabSize - x;
    Font const& font = m_fonts[std::size_t(m_model.styleOf[i])];
    return font.face->advance(m_shapes[i]) * font.scale;
  }

  int countParagraph(ParagraphFormat const& format) {
    // Only the kind of numbering decides, so a start value inside a running list is ignored. Kinds
    // 2, 2, 0, 2 with start 1 are numbered 1, 2, none, 1.
    bool const goesOn = format.wNumbering != 0 && format.wNumbering == m_numbering;
    m_numbering = format.wNumbering;
    return m_number = goesOn ? m_number + 1 : format.wNumberingStart;
  }

  // --- Where letters stand

  void placeLine(Line const& line) {
    double ascent = 0, below = 0;
    auto const makeRoom = [&](int style) {
      ascent = std::max(ascent, m_fonts[std::size_t(style)].ascent);
      below = std::max(below, m_fonts[std::size_t(style)].below);
    };
    // A line without letters takes its height from the style at its end.
    if (line.start == line.end) makeRoom(line.style);
    for (std::size_t i = line.start; i < line.end; ++i) makeRoom(m_model.styleOf[i]);
    m_baseline = m_top + ascent;
    m_top += ascent + below;

    bool const isFromRight = line.format->wEffects & PFE_RTLPARA;
    int const alignment = line.format->wAlignment;
    // Not below 0: a line wider than the image starts at its edge instead of left of it.
    double const spare = std::max(m_image->m_width - line.indent - line.width, 0.);
    // Only spaces are stretched, not tabs. A spare length of 300 over 3 spaces makes each 100
    // wider.
    int const blanks = alignment == PFA_JUSTIFY && !line.isLast ? countBlanks(line) : 0;
    double const wider = blanks > 0 ? spare / blanks : 0;
    bool const isAtRight = alignment == PFA_RIGHT || (alignment == PFA_JUSTIFY && isFromRight && blanks == 0);
    // From right to left the indent stays free on the right. In a width of 5000 with indent 1000,
    // a right-aligned line of 3000 has 1000 to spare and ends at 4000, before the number.
    double x = (isFromRight ? 0 : line.indent) + (alignment == PFA_CENTER ? spare / 2 : isAtRight ? spare : 0);

    if (line.number >= 0 && line.format->wNumbering != 0) placeNumber(line, isFromRight);
    std::u16string_view const text(m_model.text.data() + line.start, line.end - line.start);
    // The number is already placed by now; the calls of front and back below need at least one
    // letter.
    if (text.empty()) return;
    std::vector<PlacedLetter> const order = orderLetters(text, isFromRight);
    measureInk(line, order.front(), x, order.back(), x + line.width + (wider > 0 ? spare : 0));
    int style = -1;
    for (PlacedLetter const& letter : order) {
      std::size_t const i = line.start + std::size_t(letter.index);
      // Compares the old style with the new one while storing it. The letters come in the order
      // they stand in, so one style can yield several pieces in a line.
      if (std::exchange(style, m_model.styleOf[i]) != m_model.styleOf[i]) beginPiece(style, x);
      // Blanks add no letter but still move x and the right end of the piece, so underlines run
      // through them.
      if (!isBlank(letter.shape)) addLetter(letter.shape, x);
      x += m_advances[i] + (m_model.text[i] == u' ' ? wider : 0);
      m_image->m_pieces.back().right = x;
    }
  }

  int countBlanks(Line const& line) const {
    return int(std::count(m_model.text.begin() + std::ptrdiff_t(line.start),
                          m_model.text.begin() + std::ptrdiff_t(line.end), u' '));
  }

  void placeNumber(Line const& line, bool isFromRight) {
    int const style = line.start < line.end ? m_model.styleOf[line.start] : line.style;
    std::u16string const label = makeLabel(*line.format, line.number);
    Font const& font = m_fonts[std::size_t(style)];
    double width = 0;
    for (char16_t c : label) width += font.face->advance(c) * font.scale;
    double x = isFromRight ? m_image->m_width - width : 0;
    beginPiece(style, x);
    // The number takes the style of the line's first letter, except for its underline.
    m_image->m_pieces.back().isUnderlined = false;
    for (PlacedLetter const& letter : orderLetters(label, isFromRight)) {
      addLetter(letter.shape, x);
      x += font.face->advance(label[std::size_t(letter.index)]) * font.scale;
    }
  }

  static std::u16string makeLabel(ParagraphFormat const& format, int number) {
    if (format.wNumbering > 7) return std::u16string(1, char16_t(format.wNumbering));
    std::u16string label;
    bool const hasLetters = format.wNumbering == 3 || format.wNumbering == 4;
    int const base = hasLetters ? 26 : 10;
    if (hasLetters) {  // a ... z, aa ... az, ba ...
      // Subtracting 1 first makes up for the missing zero digit: 28 gives b from 27 % 26 = 1, then
      // 27 / 26 = 1 gives a, so "ab". A 0 gives no letter.
      for (; number > 0; number = (number - 1) / base)
        label.insert(label.begin(), char16_t((format.wNumbering == 3 ? u'a' : u'A') + (number - 1) % base));
    } else {
      label = AString(std::to_string(number).c_str()).text();
    }
    if (format.wNumberingStyle == PFNS_PERIOD) label += u'.';
    return label;
  }

  void beginPiece(int style, double x) {
    Font const& font = m_fonts[std::size_t(style)];
    // Needs the m_baseline of the current line; the piece starts with no width and no letters, and
    // the callers extend it.
    m_image->m_pieces.push_back({font.face, font.scale, m_baseline - font.rise, x, x, m_model.styles[style].color,
                                 m_model.styles[style].underline, int(m_image->m_letters.size())});
  }
  void addLetter(char32_t shape, double x) {
    m_image->m_letters.push_back({shape, float(x)});
    ++m_image->m_pieces.back().count;
  }

  // Only the outer letters of a line can reach beyond the edges.
  void measureInk(Line const& line, PlacedLetter const& first, double left, PlacedLetter const& last, double right) {
    auto const getFont = [&](PlacedLetter const& letter) -> Font const& {
      return m_fonts[std::size_t(m_model.styleOf[line.start + std::size_t(letter.index)])];
    };
    int inkLeft, inkRight;
    getFont(first).face->getInk(first.shape, &inkLeft, &inkRight);
    // Ink inside the edge gives a negative value, which the maximum drops. A line at 0 whose first
    // letter starts 50 font units further left, at scale 0.2, gives 10.
    m_image->m_leftInk = std::max(m_image->m_leftInk, -(left + inkLeft * getFont(first).scale));
    getFont(last).face->getInk(last.shape, &inkLeft, &inkRight);
    // The right side given is where the last letter's advance ends, while its ink is measured from
    // where it starts.
    double const start = right - m_advances[line.start + std::size_t(last.index)];
    m_image->m_rightInk = std::max(m_image->m_rightInk, start + inkRight * getFont(last).scale - m_image->m_width);
  }

  TextModel const& m_model;
  double m_wrapsAt, m_tabSize;
  std::vector<Font> m_fonts;  // for each style
  std::u32string m_shapes;    // of each unit of the text
  std::vector<double> m_advances;
  std::vector<Line> m_lines;
  int m_numbering = 0, m_number = 0;
  double m_top = 0, m_baseline = 0;
  Owner<Image> m_image{new Image};
};

}

Owner<IRichTextImage> layOut(TextModel const& model, int widthHimetric, int heightHimetric) {
  // The model is only referred to during this call; the image holds its own copies of positions
  // and colours.
  return Layout(model, widthHimetric).make(heightHimetric);
}

}
