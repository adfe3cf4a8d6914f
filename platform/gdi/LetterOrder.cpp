/*
 * Puts the letters of a UTF-16 line in the order in which they stand from left to right, with
 * Arabic joined and brackets mirrored by FriBidi. orderLetters returns a plain line at once;
 * otherwise it decodes the units to whole letters, finds their levels, shapes them and walks the
 * resulting order. Each unit of the line gets one entry, so joinLetters can put the shapes back by
 * index.
 */
#include "platform/gdi/LetterOrder.h"
#include <algorithm>
#include <fribidi.h>
#include <numeric>

namespace gfx {

std::vector<PlacedLetter> orderLetters(std::u16string_view line, bool rightToLeft) {
  std::vector<PlacedLetter> result(line.size());
  constexpr char16_t firstHebrew = 0x590;  // nothing below is written from the right
  if (!rightToLeft && std::all_of(line.begin(), line.end(), [](char16_t c) { return c < firstHebrew; })) {
    for (int i = 0; i < int(line.size()); ++i) result[i] = {line[i], i};
    return result;
  }
  std::vector<FriBidiChar> letters;
  std::vector<int> units;  // where they begin in the line
  for (std::size_t i = 0; i < line.size(); ++i) {
    char32_t const letter = getLetter(line, i);
    // A second unit of a pair gives 0 and is skipped. A real zero character gives 0 too, but is
    // kept.
    if (letter == 0 && line[i] != 0) continue;
    letters.push_back(letter);
    units.push_back(int(i));
  }
  auto const count = FriBidiStrIndex(letters.size());
  std::vector<FriBidiCharType> types(count);
  std::vector<FriBidiBracketType> brackets(count);
  std::vector<FriBidiLevel> levels(count);
  std::vector<FriBidiArabicProp> joining(count);
  std::vector<FriBidiStrIndex> order(count);
  // If FriBidi finds no levels, this order stays and the letters come out as in the text.
  std::iota(order.begin(), order.end(), 0);

  fribidi_get_bidi_types(letters.data(), count, types.data());
  fribidi_get_bracket_types(letters.data(), count, types.data(), brackets.data());
  FriBidiParType direction = rightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  bool isOrdered =
      fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data()) != 0;
  if (isOrdered) {
    fribidi_get_joining_types(letters.data(), count, joining.data());
    fribidi_join_arabic(types.data(), count, levels.data(), joining.data());
    fribidi_shape(FRIBIDI_FLAG_SHAPE_MIRRORING | FRIBIDI_FLAG_SHAPE_ARAB_PRES | FRIBIDI_FLAG_SHAPE_ARAB_LIGA,
                  levels.data(), count, joining.data(), letters.data());
    // Without its flags: marks stay where fonts expect them, on the left of their letter.
    isOrdered = fribidi_reorder_line(0, types.data(), count, 0, direction, levels.data(), nullptr, order.data()) != 0;
  }
  auto place = result.begin();
  for (FriBidiStrIndex const i : order) {
    *place++ = {letters[i], units[i]};
    // A letter beyond 16 bits at units 4 and 5 gives {letter, 4} and then {0, 5}, which keeps the
    // result as long as the line.
    int const next = units[i] + 1;
    if (next < (i + 1 < count ? units[i + 1] : int(line.size()))) *place++ = {0, next};  // the letter's second unit
  }
  return result;
}

std::u32string joinLetters(std::u16string_view text) {
  std::u32string shapes(text.size(), U'\0');
  for (PlacedLetter const& letter : orderLetters(text, false)) shapes[std::size_t(letter.index)] = letter.shape;
  return shapes;
}

}
