#include "platform/gdi/LetterOrder.h"
#include <algorithm>
#include <fribidi.h>
#include <numeric>

namespace gfx {

std::vector<PlacedLetter> orderLetters(std::u16string_view line, bool rightToLeft) {
  auto const count = FriBidiStrIndex(line.size());
  std::vector<PlacedLetter> result(line.size());
  constexpr char16_t firstHebrew = 0x590;  // nothing below is written from the right
  if (!rightToLeft && std::all_of(line.begin(), line.end(), [](char16_t c) { return c < firstHebrew; })) {
    for (int i = 0; i < count; ++i) result[i] = {line[i], i};
    return result;
  }
  std::vector<FriBidiChar> letters(line.begin(), line.end());
  std::vector<FriBidiCharType> types(count);
  std::vector<FriBidiBracketType> brackets(count);
  std::vector<FriBidiLevel> levels(count);
  std::vector<FriBidiArabicProp> joining(count);
  std::vector<FriBidiStrIndex> order(count);
  std::iota(order.begin(), order.end(), 0);

  fribidi_get_bidi_types(letters.data(), count, types.data());
  fribidi_get_bracket_types(letters.data(), count, types.data(), brackets.data());
  FriBidiParType direction = rightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  bool isOrdered =
      fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data()) != 0;
  if (isOrdered) {
    fribidi_get_joining_types(letters.data(), count, joining.data());
    fribidi_join_arabic(types.data(), count, levels.data(), joining.data());
    fribidi_shape(FRIBIDI_FLAG_SHAPE_MIRRORING | FRIBIDI_FLAG_SHAPE_ARAB_PRES, levels.data(), count, joining.data(),
                  letters.data());
    isOrdered = fribidi_reorder_line(FRIBIDI_FLAGS_DEFAULT, types.data(), count, 0, direction, levels.data(), nullptr,
                                     order.data()) != 0;
  }
  for (int i = 0; i < count; ++i) result[i] = {char16_t(letters[order[i]]), order[i]};
  return result;
}

}
