/*
 * Writes text fragments into a rich text document and returns it as RTF, or null after a warning
 * when a step fails. The plain text of all fragments goes in first, then the formats for the whole
 * document, and last those of each fragment. The formats find their characters by the lengths
 * noted while the text was put together, so text and lengths must change together.
 */
#include "GraphUtil/Text/TextToRtf.h"
#include "platform/diagnostics/Diagnostics.h"

namespace {

// The values from ArabicNumbers on go into wNumbering as they are, so their order must stay.
enum Numbering { NoNumbers, Bullets, ArabicNumbers, LowercaseLetters, UppercaseLetters };

int getNumbering(UniformTextFragment const& fragment) {
  int const style = fragment.getParaNumStyle();
  if (style <= UppercaseLetters) return style;
  dbgWarn(8, "GraphUtil/TextToRtf", "Unhandled paragraph style");
  return NoNumbers;
}

ParagraphFormat makeNumbering(int numbering) {
  constexpr char16_t bullet = 0x2022;
  ParagraphFormat format;
  format.dwMask = PFM_NUMBERING | PFM_NUMBERINGSTYLE | PFM_NUMBERINGSTART;
  format.wNumbering = numbering == Bullets ? bullet : std::uint16_t(numbering);
  format.wNumberingStyle = numbering > Bullets ? PFNS_PERIOD : 0;
  return format;
}

// What a fragment says differently
CharacterFormat makeFormat(UniformTextFragment const& fragment, bool bold, bool italic, bool underline) {
  CharacterFormat format;
  // An override flips the style of the whole text: a bold fragment in a bold text comes out
  // regular.
  format.setBold(bold != fragment.getBoldOverride());
  format.setItalic(italic != fragment.getItalicOverride());
  format.setUnderline(underline != fragment.getUnderlineOverride());
  if (fragment.getBaseLineOffsetFlag() == UTF_Subscript) format.setSubscript(true);
  if (fragment.getBaseLineOffsetFlag() == UTF_Superscript) format.setSuperscript(true);
  return format;
}

Owner<RtfData> fail(char const* what) {
  dbgWarn(8, "GraphUtil/TextToRtf", "%s", what);
  return nullptr;
}

}

Owner<RtfData> convertUtfToRtf(Arr<UniformTextFragment> const& fragments, CharacterFormat const& characterFormat,
                               ParagraphFormat const& paragraphFormat, double tabSize) {
  Owner<IRichTextDocument> const document = TextEngine::createRichTextDocument();
  if (!document) return fail("couldn't create the rich text doc");

  std::u16string text;
  Arr<int> lengths;  // of each fragment in the document, with the end of its paragraph
  for (UniformTextFragment const& fragment : fragments) {
    if (!lengths.empty() && fragment.getNewLine()) {
      // The break belongs to the fragment before it. "ab" and then "cd" on a new line become
      // "ab\rcd\r" with the lengths 3 and 2; the last break is counted nowhere.
      text += u'\r';
      ++lengths.back();
    }
    AString letters = fragment.getText() + fragment.getTrimmedText();
    // Must come before the length is taken, or the formats of later fragments would slip.
    letters.remove(u'\n');
    text += letters.text();
    lengths.append(letters.size());
  }
  text += u'\r';

  if (document->setPlainText(AString(std::move(text)))) return fail("couldn't set rtf");
  if (document->setTabSize(tabSize)) return fail("couldn't set tab size");
  if (document->setCharacterFormat(characterFormat)) return fail("couldn't set character format");
  if (document->setParagraphFormat(paragraphFormat)) return fail("couldn't set paragraph format");

  bool bold = false, italic = false, underline = false;
  characterFormat.getBold(&bold);
  characterFormat.getItalic(&italic);
  characterFormat.getUnderline(&underline);
  int start = !fragments.empty() && fragments[0].isNewParagraph();
  int numbering = NoNumbers;  // a list keeps its kind until it ends
  for (int i = 0; i < fragments.size(); ++i) {
    // An empty fragment is passed over before its numbering is looked at, so it doesn't end a
    // list.
    if (lengths[i] == 0) continue;
    if (document->setCharacterFormat(start, lengths[i], makeFormat(fragments[i], bold, italic, underline)))
      return fail("couldn't set character format");
    int const own = getNumbering(fragments[i]);
    // Bullets, ArabicNumbers, NoNumbers, ArabicNumbers in turn give Bullets, Bullets, NoNumbers,
    // ArabicNumbers.
    if (own == NoNumbers || numbering == NoNumbers) numbering = own;
    if (document->setParagraphFormat(start, lengths[i], makeNumbering(numbering)))
      return fail("couldn't set paragraph format");
    start += lengths[i];
  }

  Owner<RtfData> rtf(new RtfData);
  document->getRtf(rtf.get());
  return rtf;
}
