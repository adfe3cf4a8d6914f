/*
 * Turns RTF bytes into a TextModel in one pass from front to back. read() tells group signs,
 * control words and letters apart. A control word is looked up in a table, whose entry changes the
 * present State, while letters are decoded by code page and sent on by putAlways() to the text or
 * to a table, as State says. Each group saves a copy of State and gives it back at its end; fonts,
 * colours and the list description lie outside State and outlast their groups. readRtf() hands its
 * model over only after success.
 */
#include "platform/richtext/TextModel.h"
#include <algorithm>
#include <cstdlib>
#include <iconv.h>
#include <unordered_map>

namespace gfx {
namespace {

// Compared before a group is opened, so the 201st open one makes read() fail.
constexpr int deepest = 200;          // groups in groups
constexpr int longestFontName = 100;  // every style has a copy

constexpr char16_t unreadable = 0xFFFD;

// The byte order is named because plain UTF-16 may begin with a byte order mark, which would fill
// the room for the single unit that CodePage offers.
iconv_t openConverter(int codePage) { return iconv_open("UTF-16LE", ("CP" + std::to_string(codePage)).c_str()); }

// The letters of one or two bytes that begin with 0x80 or more
class CodePage {
public:
  // Fills the whole table at once. Row 0 has the letters of single bytes, row n those of pairs
  // that begin with n. In 932, 0x81 alone gives nothing, so m_letters[0][0x81] stays 0, and the
  // pair 0x81 0x40 gives U+3000 in m_letters[0x81][0x40].
  explicit CodePage(int number) {
    iconv_t const converter = openConverter(number);
    auto const convert = [=](std::string bytes) {
      // Stays 0 when the bytes are incomplete or mean nothing, and the loops below rely on that.
      char16_t letter = 0;
      char *in = bytes.data(), *out = reinterpret_cast<char*>(&letter);
      std::size_t toRead = bytes.size(), toWrite = sizeof letter;
      iconv(converter, &in, &toRead, &out, &toWrite);
      // This call also puts the converter back to its first state, so nothing of these bytes
      // reaches the next conversion.
      iconv(converter, nullptr, nullptr, &out, &toWrite);  // Hebrew letters wait for their vowel marks
      return letter;
    };
    for (int byte = 0x80; byte < 0x100; ++byte) {
      m_letters[0][byte] = convert({char(byte)});
      if (m_letters[0][byte]) continue;
      bool beginsLetter = false;
      for (int second = 0x40; second < 0x100; ++second)
        beginsLetter |= (m_letters[byte][second] = convert({char(byte), char(second)})) != 0;
      // Unknown pairs whose second byte is 0x80 or more are used up as one unreadable letter.
      // Those with a smaller one stay 0, so that an ASCII byte after a stray first byte keeps its
      // own meaning.
      if (beginsLetter) std::replace(&m_letters[byte][0x80], std::end(m_letters[byte]), char16_t(0), unreadable);
      else m_letters[0][byte] = char16_t(byte);  // it means nothing and stands for itself
    }
    iconv_close(converter);
  }

  char16_t find(unsigned char byte) const { return m_letters[0][byte]; }  // 0: a second one belongs to it
  char16_t find(unsigned char first, unsigned char second) const {        // 0: they don't belong together
    return m_letters[first][second];
  }

private:
  // 128 KB for each page.
  char16_t m_letters[0x100][0x100] = {};
};

// The page is built at the first call and lives until the program ends, so pointers to it can be
// kept.
template<int number> CodePage const& getCodePage() {
  static CodePage const page(number);
  return page;
}
struct KnownCodePage {
  int number, characterSet;  // which fonts have in place of the number
  // A function and not the page itself: the table can then be constant, and a page is built only
  // when somebody asks for it.
  CodePage const& (*get)();
};
constexpr KnownCodePage codePages[] = {
    {874, 222, getCodePage<874>},   {932, 128, getCodePage<932>},   {936, 134, getCodePage<936>},
    {949, 129, getCodePage<949>},   {950, 136, getCodePage<950>},   {1250, 238, getCodePage<1250>},
    {1251, 204, getCodePage<1251>}, {1252, 0, getCodePage<1252>},   {1253, 161, getCodePage<1253>},
    {1254, 162, getCodePage<1254>}, {1255, 177, getCodePage<1255>}, {1256, 178, getCodePage<1256>},
    {1257, 186, getCodePage<1257>}, {1258, 163, getCodePage<1258>},
};

// One of each stays open from the start: opening the first takes a file handle, and when none is left, the C library
// never tries again.
iconv_t s_openFromTheStart[std::size(codePages)];
// Initialized with the other globals, before any document is read. Only the side effect counts;
// nothing reads the value.
[[maybe_unused]] auto const s_areOpen =
    std::ranges::transform(codePages, s_openFromTheStart, openConverter, &KnownCodePage::number);

// The key says which column is searched: characterSet with 128 finds the same page as number with
// 932.
CodePage const* findCodePage(int KnownCodePage::*key, int value) {  // null: none that we know
  auto const found = std::ranges::find(codePages, value, key);
  return found == std::end(codePages) ? nullptr : &found->get();
}

// Keeps pointers into the RTF and a reference to the model, so both must outlive it. It reads one
// document once, as nothing is set back.
class Reader {
public:
  Reader(RtfData const& rtf, TextModel* model) : m_next(rtf.getRtf()), m_end(m_next + rtf.getSize()), m_model(*model) {}

  // False only for a wrong start or too many nested groups. Missing closing braces do no harm: the
  // loop stops at the end of the data and the model is finished all the same.
  bool read() {
    constexpr std::string_view start = "{\\rtf";
    if (std::size_t(m_end - m_next) < start.size() || !std::equal(start.begin(), start.end(), m_next)) return false;
    while (m_next < m_end) {
      unsigned char const byte = *m_next++;
      // Has to come first, because the second byte of a letter can equal a backslash or a brace:
      // 0x83 0x5C is one letter in 932.
      if (isSecondByte(byte)) putByte(byte);
      else if (byte == '{') {
        if (m_groups.size() == deepest) return false;
        // Only a copy is put away. The new group starts with everything that holds around it.
        m_groups.push_back(m_state);
        m_toSkip = 0;
      } else if (byte == '}') {
        // Whatever follows the last closing brace is ignored.
        if (closeGroup()) break;
      } else if (byte == '\\') readControl();
      else if (byte != '\r' && byte != '\n') putByte(byte);
    }
    m_model.finish();
    return true;
  }

private:
  // Where letters go. Inner groups inherit it, so Nothing silences a group with all that is in it,
  // control words too.
  enum class Into { Text, Nothing, Fonts, Colors, List, TextBeforeNumber, TextAfterNumber };

  struct State {  // ends with its group
    Into into = Into::Text;
    int font = 0;
    int color = 0;
    TextStyle style;
    ParagraphFormat paragraph{allOfParagraph};
    int replacements = 1;  // characters after \u, for readers that don't know it
  };

  using Act = void (*)(Reader& reader, int value);
  struct Word {
    Act act;
    int standard = 1;  // the value when none is written
  };
  // One table for all readers, which is why each action gets its reader as an argument.
  static std::unordered_map<std::string_view, Word> const& words();

  bool closeGroup() {  // true: it was the last one
    // A closing brace without a group ends the document as well.
    if (m_groups.empty()) return true;
    // Groups inside \pn can be List themselves, so only the step out of List counts. It has to be
    // found out before m_state is overwritten.
    bool const endsList = m_state.into == Into::List && m_groups.back().into != Into::List;
    // Half a letter from a font name, say, must not turn up as an unreadable one in the text.
    if (m_state.into != m_groups.back().into) m_firstByte = 0;
    m_state = m_groups.back();
    m_groups.pop_back();
    if (endsList) {
      // Written after the outer state is back, or restoring it would wipe the numbering out. This
      // way it holds for the paragraphs that follow \pn.
      m_state.paragraph.wNumbering = m_list.wNumbering;
      m_state.paragraph.wNumberingStyle = m_list.wNumberingStyle;
      m_state.paragraph.wNumberingStart = m_list.wNumberingStart;
    }
    // The restored state may have another font, colour or style, so the number is asked for anew.
    m_style = -1;
    m_toSkip = 0;
    return m_groups.empty();
  }

  void readControl() {
    if (m_next == m_end) return;
    auto const isLetter = [](unsigned char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; };
    auto const isDigit = [](unsigned char c) { return c >= '0' && c <= '9'; };
    // m_next is already behind the symbol when readSymbol() starts.
    if (!isLetter(*m_next)) return readSymbol(*m_next++);

    unsigned char const* const start = m_next;
    while (m_next < m_end && isLetter(*m_next)) ++m_next;
    std::string_view const name(reinterpret_cast<char const*>(start), std::size_t(m_next - start));
    // A minus sign without a digit after it isn't part of the word but text.
    bool const isNegative = m_end - m_next > 1 && *m_next == '-' && isDigit(m_next[1]);
    m_next += isNegative;
    bool const hasValue = m_next < m_end && isDigit(*m_next);
    int value = 0;
    // The limit keeps int from overflowing: 100,000,000 * 10 + 9 still fits. Further digits are
    // read but change nothing.
    for (; m_next < m_end && isDigit(*m_next); ++m_next) value = std::min(value * 10 + (*m_next - '0'), 100'000'000);
    if (isNegative) value = -value;
    // One blank belongs to the word, a second one is text.
    if (m_next < m_end && *m_next == ' ') ++m_next;

    if (name == "bin") {  // bytes that aren't text, in pictures
      // Jumped over even in groups that are ignored, since these bytes may look like braces. A
      // negative length counts as 0, and one that is too large ends at the end of the data.
      m_next += std::clamp<std::ptrdiff_t>(value, 0, m_end - m_next);
      return;
    }
    // \* holds for the next word only, so it is used up even when that word is skipped.
    bool const isOptional = std::exchange(m_isOptional, false);
    if (m_state.into == Into::Nothing || skips()) return;
    auto const word = words().find(name);
    // \b alone means 1 and \b0 means 0. An unknown word is passed over, but after \* it silences
    // the rest of its group.
    if (word != words().end()) word->second.act(*this, hasValue ? value : word->second.standard);
    else if (isOptional) m_state.into = Into::Nothing;
  }

  void readSymbol(unsigned char symbol) {
    switch (symbol) {
    case '*': m_isOptional = true; return;
    case '\'': {
      // At the end of the data the missing digits are 0 and end the string. What isn't hexadecimal
      // gives 0.
      char const digits[] = {char(m_next < m_end ? *m_next : 0), char(m_end - m_next > 1 ? m_next[1] : 0), 0};
      m_next += std::min<std::ptrdiff_t>(2, m_end - m_next);
      // Goes the way of bytes written as they are, so \'83\'5c is put together to one letter in
      // 932.
      return putByte(static_cast<unsigned char>(std::strtol(digits, nullptr, 16)));
    }
    case '~': return put(0xA0);    // a blank at which no line ends
    case '-': return put(0xAD);    // where a word may be divided
    case '_': return put(0x2011);  // a hyphen at which no line ends
    case '\r':
    // Of a line break with \r\n only the \r comes here. read() drops the \n, so it is one
    // paragraph and not two.
    case '\n': return put(paragraphEnd);
    case '\\':
    case '{':
    // Not put(): with a first byte waiting, the escaped sign may be the second byte of its letter.
    case '}': return putByte(symbol);
    }
  }

  // Asking uses up one replacement character, so it may be asked only once for each. Code that has
  // asked already goes on with putAlways().
  bool skips() { return m_toSkip > 0 && m_toSkip-- > 0; }

  // Some programs write the bytes of letters as they are. Then the second one may look like a sign of RTF.
  bool isSecondByte(unsigned char byte) const {
    // m_next is behind the present byte, so m_next[-2] is the one before it. It equals m_firstByte
    // only if that was written as it is; after \'83 a digit stands there.
    if (m_firstByte == 0 || m_next[-2] != m_firstByte || !getPresentCodePage().find(m_firstByte, byte)) return false;
    // A backslash before one of these four signs begins an escape; before anything else it
    // completes the letter.
    return byte != '\\' || m_next == m_end || std::string_view("'\\{}").find(char(*m_next)) == std::string_view::npos;
  }
  void putByte(unsigned char byte) {
    // Counts bytes, so a replacement letter of two bytes takes two.
    if (skips()) return;
    if (byte < 0x80 && m_firstByte == 0) return putAlways(byte);
    CodePage const& page = getPresentCodePage();
    if (char16_t const letter = m_firstByte ? page.find(m_firstByte, byte) : 0) {
      // Cleared first, or putAlways() would report the first byte as unreadable.
      m_firstByte = 0;
      return putAlways(letter);
    }
    // The two don't belong together, so this byte stands alone. For 0x83 and a blank in 932,
    // putAlways() puts U+FFFD and then the blank.
    char16_t const letter = byte < 0x80 ? byte : page.find(byte);
    if (letter) putAlways(letter);
    else m_firstByte = byte;
  }
  // The page of the font comes before that of the document, in the names of the font table too
  // once \fcharset is read.
  CodePage const& getPresentCodePage() const {
    auto const font = m_fonts.find(m_state.font);
    return font != m_fonts.end() && font->second.codePage ? *font->second.codePage : *m_codePage;
  }
  // Counts symbols such as \~ as replacement characters. Control words were counted in
  // readControl().
  void put(char16_t c) {
    if (!skips()) putAlways(c);
  }
  void putAlways(char16_t c) {
    // The exchange clears the byte before the inner call, so that goes no deeper than once.
    if (std::exchange(m_firstByte, 0)) putAlways(unreadable);  // its second byte is missing
    switch (m_state.into) {
    case Into::Nothing:
    case Into::List: return;
    case Into::Text:
      // Asked only when a letter comes: \plain\f1\b before a letter adds one style and not three.
      if (m_style < 0) m_style = m_model.styles.add(getStyle());
      return m_model.append(c, m_style, m_state.paragraph);
    case Into::Fonts:
      // The first letter creates the font's entry. Semicolons and letters beyond the limit are
      // dropped.
      if (AString& name = m_fonts[m_state.font].name; c != ';' && name.size() < longestFontName)
        name += AString(std::u16string(1, c));
      return;
    case Into::Colors:
      if (c != ';') return;
      // An entry without components is noColor: ";\red255;" gives noColor and then 0x0000FF.
      m_colors.push_back(m_hasColor ? m_nextColor : noColor);
      m_nextColor = 0;
      m_hasColor = false;
      return;
    case Into::TextBeforeNumber:
      // Above 7 the value is the bullet's letter itself, up to 7 a kind of number. So only a
      // bullet is replaced, and never by a value that would read as a kind. Of several letters the
      // last stays.
      if (m_list.wNumbering > 7 && c > 7) m_list.wNumbering = c;
      return;
    case Into::TextAfterNumber:
      if (c == '.') m_list.wNumberingStyle = PFNS_PERIOD;
    }
  }

  // Font and colour are kept as numbers until here. Numbers that the tables don't have leave the
  // face and colour of m_state.style.
  TextStyle getStyle() const {
    TextStyle style = m_state.style;
    auto const font = m_fonts.find(m_state.font);
    if (font != m_fonts.end() && !font->second.name.empty()) style.face = font->second.name;
    if (m_state.color >= 0 && m_state.color < int(m_colors.size())) style.color = m_colors[m_state.color];
    return style;
  }

  // Whoever changes font, colour or style without this must set m_style to -1 too, or letters keep
  // the old number.
  template<class Change> void changeStyle(Change const& change) {
    change(m_state.style);
    m_style = -1;
  }
  // Heights are kept in feet: \fs24 is 12 points, 12 / 864 of a foot. Zero and less change
  // nothing.
  void setHeight(double points) {
    if (points > 0)
      changeStyle([=](TextStyle& style) { style.height = std::min(points / pointsPerFoot, largestHeight); });
  }
  void addColor(int shift, int value) {
    m_nextColor |= COLORREF(std::clamp(value, 0, 255)) << shift;
    // Tells black, whose components are all 0, from an entry that has none.
    m_hasColor = true;
  }
  void beginList() {
    m_state.into = Into::List;
    m_list = {};
  }
  void setNumbering(int numbering) { m_list.wNumbering = std::uint16_t(numbering); }

  unsigned char const *m_next, *m_end;
  TextModel& m_model;
  State m_state;
  std::vector<State> m_groups;  // those around the present one
  int m_style = -1;             // number of the present style; -1: not asked yet
  int m_toSkip = 0;
  bool m_isOptional = false;
  unsigned char m_firstByte = 0;  // of a letter, when the second is still to come
  struct Font {
    AString name;
    CodePage const* codePage = nullptr;  // null: the document's
  };
  std::map<int, Font> m_fonts;
  // Never null: 1252 is in the table, and \ansicpg replaces it only by a page that was found.
  CodePage const* m_codePage = findCodePage(&KnownCodePage::number, 1252);
  int m_defaultFont = 0;
  std::vector<COLORREF> m_colors;
  COLORREF m_nextColor = 0;
  bool m_hasColor = false;
  ParagraphFormat m_list;  // the numbering that is being described
};

std::unordered_map<std::string_view, Reader::Word> const& Reader::words() {
#define PUT(c)                       \
  {                                  \
    [](Reader& r, int) { r.put(c); } \
  }
#define INTO(place)                                      \
  {                                                      \
    [](Reader& r, int) { r.m_state.into = Into::place; } \
  }
#define STYLE(change)                                                              \
  {                                                                                \
    [](Reader& r, int value) { r.changeStyle([=](TextStyle& style) { change; }); } \
  }
// Needs no new style number, since the format is handed over with each letter.
#define PARAGRAPH(change)                              \
  {                                                    \
    [](Reader& r, int) { r.m_state.paragraph.change; } \
  }
  // Never freed, so it can still be used while other static objects are destroyed.
  static auto const& words = *new std::unordered_map<std::string_view, Word>{
      // text
      {"par", PUT(paragraphEnd)},
      {"line", PUT(lineEnd)},
      {"tab", PUT(u'\t')},
      {"lquote", PUT(0x2018)},
      {"rquote", PUT(0x2019)},
      {"ldblquote", PUT(0x201C)},
      {"rdblquote", PUT(0x201D)},
      {"bullet", PUT(0x2022)},
      {"endash", PUT(0x2013)},
      {"emdash", PUT(0x2014)},
      {"u", {[](Reader& r, int value) {
         // Values from 0x8000 on are usually written as negative ones, and the cast brings them
         // back: -3913 becomes 0xF0B7.
         r.putAlways(char16_t(value));
         r.m_toSkip = r.m_state.replacements;
       }}},
      {"uc", {[](Reader& r, int value) { r.m_state.replacements = std::clamp(value, 0, 100); }}},

      // letters
      {"plain", {[](Reader& r, int) {
         r.changeStyle([](TextStyle& style) { style = {}; });
         r.m_state.font = r.m_defaultFont;
         r.m_state.color = 0;
       }}},
      {"f",
       {[](Reader& r, int value) {
          // The font needn't be known yet. In the font table this chooses the entry that name and
          // \fcharset go to.
          r.m_state.font = value;
          r.m_style = -1;
        },
        0}},
      {"cf",
       {[](Reader& r, int value) {
          r.m_state.color = value;
          r.m_style = -1;
        },
        0}},
      {"fs", {[](Reader& r, int value) { r.setHeight(value / 2.); }, 24}},
      {"fsmilli", {[](Reader& r, int value) { r.setHeight(value / 1000.); }}},
      {"b", STYLE(style.bold = value != 0)},
      {"i", STYLE(style.italic = value != 0)},
      {"ul", STYLE(style.underline = value != 0)},
      {"ulnone", STYLE(style.underline = false)},
      {"sub", STYLE(style.baseline = value != 0 ? 1 : 0)},
      {"super", STYLE(style.baseline = value != 0 ? 2 : 0)},
      {"nosupersub", STYLE(style.baseline = 0)},

      // paragraphs
      {"pard", {[](Reader& r, int) { r.m_state.paragraph = {allOfParagraph}; }}},
      {"ql", PARAGRAPH(wAlignment = PFA_LEFT)},
      {"qr", PARAGRAPH(wAlignment = PFA_RIGHT)},
      {"qc", PARAGRAPH(wAlignment = PFA_CENTER)},
      {"qj", PARAGRAPH(wAlignment = PFA_JUSTIFY)},
      {"rtlpar", {[](Reader& r, int) { setDirection(PFE_RTLPARA, &r.m_state.paragraph); }}},
      {"ltrpar", {[](Reader& r, int) { setDirection(0, &r.m_state.paragraph); }}},
      {"deftab",
       {[](Reader& r, int value) {
          // The standard 720 gives 720 / 17280 = 1/24 foot, as TextModel has it from the start. It
          // holds for the whole document, and the last one counts.
          if (value > 0) r.m_model.tabSize = value / twipsPerFoot;
        },
        720}},

      // numbering
      {"pn", {[](Reader& r, int) { r.beginList(); }}},
      {"pnlvlblt", {[](Reader& r, int) { r.setNumbering(0x2022); }}},
      {"pndec", {[](Reader& r, int) { r.setNumbering(2); }}},
      {"pnlcltr", {[](Reader& r, int) { r.setNumbering(3); }}},
      {"pnucltr", {[](Reader& r, int) { r.setNumbering(4); }}},
      {"pnstart",
       {[](Reader& r, int value) { r.m_list.wNumberingStart = std::uint16_t(std::clamp(value, 0, 0xFFFF)); }}},
      {"pntxtb", INTO(TextBeforeNumber)},
      {"pntxta", INTO(TextAfterNumber)},

      // tables
      {"deff", {[](Reader& r, int value) { r.m_state.font = r.m_defaultFont = value; }, 0}},
      {"fonttbl", INTO(Fonts)},
      {"fcharset", {[](Reader& r, int value) {
         // No known character set gives null, and then the page of the document is used.
         if (r.m_state.into == Into::Fonts)
           r.m_fonts[r.m_state.font].codePage = findCodePage(&KnownCodePage::characterSet, value);
       }}},
      {"ansicpg", {[](Reader& r, int value) {
         if (CodePage const* const page = findCodePage(&KnownCodePage::number, value)) r.m_codePage = page;
       }}},
      {"colortbl", INTO(Colors)},
      {"red", {[](Reader& r, int value) { r.addColor(0, value); }}},
      {"green", {[](Reader& r, int value) { r.addColor(8, value); }}},
      {"blue", {[](Reader& r, int value) { r.addColor(16, value); }}},

      // what isn't the text itself. \pntext stands for \pn where that isn't known
      {"pntext", INTO(Nothing)},
      {"pict", INTO(Nothing)},
      {"object", INTO(Nothing)},
      {"stylesheet", INTO(Nothing)},
      {"info", INTO(Nothing)},
      {"header", INTO(Nothing)},
      {"headerl", INTO(Nothing)},
      {"headerr", INTO(Nothing)},
      {"headerf", INTO(Nothing)},
      {"footer", INTO(Nothing)},
      {"footerl", INTO(Nothing)},
      {"footerr", INTO(Nothing)},
      {"footerf", INTO(Nothing)},
      {"footnote", INTO(Nothing)},
  };
#undef PUT
#undef INTO
#undef STYLE
#undef PARAGRAPH
  return words;
}

}

bool readRtf(RtfData const& rtf, TextModel* out) {
  // A model of its own, so *out stays as it was when reading fails.
  TextModel model;
  if (!Reader(rtf, &model).read()) return false;
  *out = std::move(model);
  return true;
}

}
