/*
 * Implements the rich text document and the layout engine, each around a TextModel of its own, and
 * creates them for TextEngine. RTF enters the model through readRtf and leaves it through
 * writeRtf; edits change the style number of single text units or the format of whole paragraphs.
 * The document finishes its model on construction, because later methods read the first style and
 * paragraph without a check. The layout engine starts without that step and refuses to lay out an
 * empty text.
 */
#include "platform/richtext/RichText.h"
#include "platform/richtext/TextModel.h"
#include <algorithm>
#include <cmath>
#include <limits>

namespace gfx {
namespace {

class Document : public IRichTextDocument {
public:
  Document() { m_model.finish(); }

  Err getRtf(RtfData* out) const override {
    *out = writeRtf(m_model);
    return ErrNone;
  }
  Err setRtf(RtfData const& rtf) override { return readRtf(rtf, &m_model) ? ErrNone : ErrFailed; }

  Err getPlainText(AString* out) const override {
    *out = AString(m_model.text);
    return ErrNone;
  }
  Err setPlainText(AString const& text) override {
    // Filled apart from m_model, whose first style and paragraph are still read for each letter;
    // the tab size has to be carried over by hand.
    TextModel model;
    model.tabSize = m_model.tabSize;
    int const style = model.styles.add(m_model.styles[m_model.styleOf[0]]);
    for (char16_t c : text.text()) model.append(c, style, m_model.paragraphs[0]);
    if (text.empty()) model.append(paragraphEnd, style, m_model.paragraphs[0]);
    model.finish();
    m_model = std::move(model);
    return ErrNone;
  }

  Err setTabSize(double sheetLength) override {
    // The negated form refuses a value that isn't a number, too, since both comparisons are then
    // false.
    if (!(sheetLength > 1 / twipsPerFoot && sheetLength < largestHeight)) return ErrInvalidInput;
    m_model.tabSize = sheetLength;
    return ErrNone;
  }

  Err setCharacterFormat(CharacterFormat const& format) override {
    return setCharacterFormat(0, std::numeric_limits<int>::max(), format);
  }
  Err setCharacterFormat(int start, int length, CharacterFormat const& format) override {
    constexpr double smallestHeight = 0.001 / pointsPerFoot;
    bool const hasHeight = !format.height || (*format.height >= smallestHeight && *format.height <= largestHeight);
    if (start < 0 || length < 0 || !hasHeight) return ErrInvalidInput;
    // Neighbouring units mostly share a style, so the last translation is remembered and
    // styles.add runs only where the old style changes. No style has the number -1, so the first
    // unit is always translated.
    int before = -1, after = -1;
    for (std::size_t i = std::size_t(start), end = getEnd(start, length); i < end; ++i) {
      int& style = m_model.styleOf[i];
      if (style != before) {
        before = style;
        after = m_model.styles.add(change(m_model.styles[style], format));
      }
      style = after;
    }
    return ErrNone;
  }

  Err getParagraphFormat(ParagraphFormat* out) const override {
    *out = m_model.paragraphs[0];
    for (ParagraphFormat const& other : m_model.paragraphs) {
      // The values stay those of the first paragraph; a difference in another one only clears the
      // bit.
      auto const keep = [&](std::uint32_t bit, auto ParagraphFormat::*value) {
        if (other.*value != (*out).*value) out->dwMask &= ~bit;
      };
      forEachValue(keep);
    }
    return ErrNone;
  }
  Err setParagraphFormat(ParagraphFormat const& format) override {
    return setParagraphFormat(0, std::numeric_limits<int>::max(), format);
  }
  Err setParagraphFormat(int start, int length, ParagraphFormat const& format) override {
    if (start < 0 || length < 0) return ErrInvalidInput;
    // An empty range counts as one unit. In "ab\rcd\r" a start of 3 with length 0 becomes 3 to 4
    // and changes the second paragraph alone, as the first ends at 3.
    std::size_t const first = std::size_t(start), end = std::max(getEnd(start, length), first + 1);
    std::size_t paragraphStart = 0;
    for (ParagraphFormat& paragraph : m_model.paragraphs) {
      if (paragraphStart >= end) break;
      std::size_t const next = m_model.text.find(paragraphEnd, paragraphStart) + 1;
      if (next > first) {
        // Goes before the values are copied, so an alignment given in the same format has the last
        // word.
        if (format.dwMask & PFM_RTLPARA) setDirection(format.wEffects, &paragraph);
        forEachValue([&](std::uint32_t bit, auto ParagraphFormat::*value) {
          if (format.dwMask & bit) paragraph.*value = format.*value;
        });
      }
      paragraphStart = next;
    }
    return ErrNone;
  }

private:
  std::size_t getEnd(int start, int length) const {
    // Added as std::size_t: a start plus the largest int, which stands for the whole text, would
    // overflow an int.
    return std::min(m_model.text.size(), std::size_t(start) + std::size_t(length));
  }

  static TextStyle change(TextStyle style, CharacterFormat const& format) {
    auto const set = [](auto const& from, auto& to) {
      if (from) to = *from;
    };
    set(format.face, style.face);
    set(format.height, style.height);
    set(format.color, style.color);
    set(format.bold, style.bold);
    set(format.italic, style.italic);
    set(format.underline, style.underline);
    set(format.baseline, style.baseline);
    // Styles without a colour thus all hold the same value, whatever the caller passed.
    if (!isColor(style.color)) style.color = noColor;
    return style;
  }

  // Pairs each mask bit with its member for both reading and writing formats; a value left out
  // here would be neither compared nor copied.
  template<class Use> static void forEachValue(Use const& use) {
    use(PFM_ALIGNMENT, &ParagraphFormat::wAlignment);
    use(PFM_RTLPARA, &ParagraphFormat::wEffects);
    use(PFM_NUMBERING, &ParagraphFormat::wNumbering);
    use(PFM_NUMBERINGSTYLE, &ParagraphFormat::wNumberingStyle);
    use(PFM_NUMBERINGSTART, &ParagraphFormat::wNumberingStart);
  }

  TextModel m_model;
};

class LayoutEngine : public IRichTextLayoutEngine {
public:
  Err setRtf(RtfData const& rtf) override { return readRtf(rtf, &m_model) ? ErrNone : ErrFailed; }
  Err layout(int widthHimetric, int heightHimetric, Owner<IRichTextImage>* out) override {
    if (m_model.text.empty()) return ErrNothingToSolve;
    *out = layOut(m_model, widthHimetric, heightHimetric);
    return ErrNone;
  }
private:
  TextModel m_model;
};

}

TextEngineDoubles& textEngineDoubles() {
  static TextEngineDoubles doubles;
  return doubles;
}

}

Owner<IRichTextDocument> TextEngine::createRichTextDocument() {
  // An empty function selects the real class; a null that a double returns is passed on to the
  // caller.
  auto const& make = gfx::textEngineDoubles().document;
  return make ? make() : Owner<IRichTextDocument>(new gfx::Document);
}
Owner<IRichTextLayoutEngine> TextEngine::createRichTextLayoutEngine() {
  auto const& make = gfx::textEngineDoubles().layoutEngine;
  return make ? make() : Owner<IRichTextLayoutEngine>(new gfx::LayoutEngine);
}
