/*
 * Writes a TextModel as RTF in two passes. The first gives numbers to the fonts and colours in
 * use, which fill the tables at the top; the second goes through the text and writes formats and
 * styles only where they change. word() and letter() share m_endsWithWord, which decides about the
 * blank between a control word and a letter, so code that adds to m_out directly has to keep it
 * right.
 */
#include "platform/richtext/TextModel.h"
#include <charconv>
#include <cmath>
#include <utility>

namespace gfx {
namespace {

class Writer {
public:
  explicit Writer(TextModel const& model) : m_model(model) {}

  RtfData write() {
    // Tables hold what the text uses, in its order. So what is read and written again stays the same.
    int last = -1;
    for (int number : m_model.styleOf) {
      if (std::exchange(last, number) == number) continue;
      TextStyle const& style = m_model.styles[number];
      m_fonts.add(style.face);
      if (isColor(style.color)) m_colors.add(style.color);
    }
    m_out = "{\\rtf1\\ansi\\ansicpg1252\\uc1\\deff0{\\fonttbl";
    for (int i = 0; i < m_fonts.size(); ++i) {
      m_out += "{";
      word("\\f", i);
      for (char16_t c : m_fonts[i].text()) letter(c);
      m_out += ";}";
    }
    m_out += "}{\\colortbl;";  // the first one is that of texts without a colour
    for (int i = 0; i < m_colors.size(); ++i) {
      COLORREF const color = m_colors[i];
      word("\\red", color & 0xFF);
      word("\\green", color >> 8 & 0xFF);
      word("\\blue", color >> 16 & 0xFF);
      m_out += ";";
    }
    m_out += "}";
    // Rounded, because 1/24 * 17280 may come out just below 720.
    word("\\deftab", int(std::lround(m_model.tabSize * twipsPerFoot)));
    m_out += "\n";
    m_endsWithWord = false;
    writeText();
    m_out += "}";
    return RtfData(reinterpret_cast<unsigned char const*>(m_out.data()), int(m_out.size()));
  }

private:
  void writeText() {
    int style = -1;
    ParagraphFormat const* format = nullptr;
    std::size_t paragraph = 0;
    bool isAtStart = true;
    for (std::size_t i = 0; i < m_model.text.size(); ++i) {
      // Relies on a finished model: the text ends with a paragraph end, so each paragraph that
      // starts has its entry.
      if (isAtStart && (!format || *format != m_model.paragraphs[paragraph])) {
        format = &m_model.paragraphs[paragraph];
        writeFormat(*format);
      }
      if (style != m_model.styleOf[i]) writeStyle(m_model.styles[style = m_model.styleOf[i]]);
      char16_t const c = m_model.text[i];
      isAtStart = c == paragraphEnd;
      paragraph += isAtStart;
      letter(c);
    }
  }

  void writeFormat(ParagraphFormat const& format) {
    // Sets everything back, so a missing word below means the standard.
    word("\\pard");
    // Before the alignment, because the reader may swap left and right when the direction changes.
    if (format.wEffects & PFE_RTLPARA) word("\\rtlpar");
    word(format.wAlignment == PFA_RIGHT     ? "\\qr"
         : format.wAlignment == PFA_CENTER  ? "\\qc"
         : format.wAlignment == PFA_JUSTIFY ? "\\qj"
                                            : "\\ql");
    if (format.wNumbering == 0) return;
    m_out += "{\\*\\pn";
    bool const isBullet = format.wNumbering > 7;
    word(isBullet ? "\\pnlvlblt" : "\\pnlvlbody");
    if (!isBullet) {
      word(format.wNumbering == 3 ? "\\pnlcltr" : format.wNumbering == 4 ? "\\pnucltr" : "\\pndec");
      word("\\pnstart", format.wNumberingStart);
      if (format.wNumberingStyle == PFNS_PERIOD) m_out += "{\\pntxta .}";
    } else {
      m_out += "{\\pntxtb";
      // letter() then puts a blank before a plain bullet: without it, "o" would make the word
      // \pntxtbo.
      m_endsWithWord = true;
      letter(format.wNumbering);
      m_out += "}";
    }
    m_out += "}";
    m_endsWithWord = false;
  }

  void writeStyle(TextStyle const& style) {
    word("\\plain");
    word("\\f", m_fonts.add(style.face));
    int const thousandths = int(std::lround(style.height * pointsPerFoot * 1000));
    // Rounds to half points: 12.3 points are 12300 thousandths and give \fs25. As 12300 % 500 is
    // 300, \fsmilli12300 follows, and our reader takes the later one.
    word("\\fs", (thousandths + 250) / 500);
    if (thousandths % 500 != 0) word("\\fsmilli", thousandths);  // other programs round to half points
    if (style.bold) word("\\b");
    if (style.italic) word("\\i");
    if (style.underline) word("\\ul");
    if (style.baseline != 0) word(style.baseline == 1 ? "\\sub" : "\\super");
    // One more than in m_colors, since entry 0 of the written table is the one without a colour.
    if (isColor(style.color)) word("\\cf", m_colors.add(style.color) + 1);
  }

  void word(char const* name) {
    m_out += name;
    m_endsWithWord = true;
  }
  void word(char const* name, int value) {
    word(name);
    // Enough for any int, which takes 11 characters at most.
    char digits[16];
    m_out.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
  }

  void letter(char16_t c) {
    if (c == paragraphEnd) m_out += "\\par\n";
    else if (c == lineEnd) return word("\\line");
    else if (c == u'\t') return word("\\tab");
    else if (c == u'\\' || c == u'{' || c == u'}') (m_out += '\\') += char(c);
    else if (c >= 0x20 && c < 0x7F) {
      if (m_endsWithWord) m_out += ' ';
      m_out += char(c);
    } else {
      word("\\u", std::int16_t(c));
      m_out += '?';
    }
    m_endsWithWord = false;
  }

  TextModel const& m_model;
  std::string m_out;
  bool m_endsWithWord = false;  // a blank has to come before the next letter
  Numbered<AString> m_fonts;
  Numbered<COLORREF> m_colors;
};

}

RtfData writeRtf(TextModel const& model) { return Writer(model).write(); }

}
