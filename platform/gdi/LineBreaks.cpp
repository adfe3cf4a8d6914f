/*
 * Decides from the two units around a position whether a line may end there, by letter ranges and
 * lists of marks that mustn't begin or end a line.
 */
#include "platform/gdi/LineBreaks.h"
#include "platform/gdi/LetterOrder.h"

namespace gfx {

static constexpr std::u16string_view blanksWithoutBreak = u"\u00A0\uFFA0",
                                     closing = u"!%),.:;?]}\"'’”…、。々〉》」』】〕〗・ー！％），．：；？］｝｡｣､･ｰ",
                                     opening = u"([{\"'‘“〈《「『【〔〖（［｛｢";

// The letters beyond 16 bits, too. Not the Arabic and Hebrew ones that stand between them, and no blank.
static bool isIdeographic(char16_t c) { return (c >= 0x2E80 && c < 0xFB00) || (c > 0xFF00 && c < 0xFFA0); }

bool mayBreakBefore(std::u16string_view text, std::size_t i) {
  if (i == 0 || i >= text.size()) return false;
  char16_t const before = text[i - 1], after = text[i];
  auto const isIn = [](std::u16string_view set, char16_t c) { return set.find(c) != set.npos; };
  // In 日本。 position 1 gives true but 2 gives false, as 。 is in closing. Between two Latin letters
  // the answer is false, since neither is ideographic.
  return (isIdeographic(before) || isIdeographic(after)) && !isSecondOfPair(after) && !isIn(closing, after) &&
         !isIn(opening, before) && !isIn(blanksWithoutBreak, before) && !isIn(blanksWithoutBreak, after);
}

}
