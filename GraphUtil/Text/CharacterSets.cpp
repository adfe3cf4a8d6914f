/*
 * Chooses a Windows character set for a text, and a substitute font face for a character set.
 * getCharSetFromString marks the Unicode subsets in which the text has characters, then tests
 * groups of them in a fixed order. Only the ideographs need more than the text: for them the
 * system and user languages decide.
 */
#include "GraphUtil/Text/CharacterSets.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/Font.h"
#include <algorithm>
#include <bitset>

namespace {

enum CharSet : std::uint8_t {
  Default = 1,
  ShiftJis = 128,
  Hangul = 129,
  Gb2312 = 134,
  ChineseBig5 = 136,
  Greek = 161,
  Hebrew = 177,
  Arabic = 178,
  Russian = 204,
  Thai = 222
};

struct Subset {
  int bit;
  char16_t first, last;
};
// Searched by bisection, so the ranges have to ascend and must not overlap.
constexpr Subset subsets[] = {
// in the order of their letters
#define UNICODE_SUBSET(bit, first, last) {bit, first, last},
#include "GraphUtil/Text/UnicodeSubsets.def"
#undef UNICODE_SUBSET
};

// Chinese characters are written in several languages: that of the computer decides.
CharSet getCharSetOfIdeographs() {
  constexpr int chinese = 4, japanese = 0x11, korean = 0x12, simplified = 0x800;
  std::uint16_t const languages[] = {gfx::languages().system, gfx::languages().user};
  auto const isAny = [&](int language) {
    return std::any_of(std::begin(languages), std::end(languages), [=](int id) { return (id & 0x3FF) == language; });
  };
  if (isAny(japanese)) return ShiftJis;
  if (isAny(korean)) return Hangul;
  // The low ten bits of a language id are the language, the rest the variant: 0x0804 gives 4 and
  // 0x800, so Gb2312, while 0x0404 has 0x400 and ends at ChineseBig5, as do languages that match
  // nothing here.
  for (int id : languages)
    if ((id & 0x3FF) == chinese && (id & 0xFC00) == simplified) return Gb2312;
  return ChineseBig5;
}

}

std::uint8_t getCharSetFromString(AString const& text) {
  std::bitset<128> found;
  for (char16_t c : text.text()) {
    // Finds the first range that ends at or after c. The character can still lie in the gap before
    // that range, hence the test of its beginning.
    auto const subset = std::lower_bound(std::begin(subsets), std::end(subsets), c,
                                         [](Subset const& s, char16_t c) { return s.last < c; });
    if (subset != std::end(subsets) && subset->first <= c) found.set(subset->bit);
  }
  auto const hasAny = [&](std::initializer_list<int> bits) {
    return std::any_of(bits.begin(), bits.end(), [&](int bit) { return found[bit]; });
  };
  // The order decides for mixed texts: one with bits 49 and 59 is ShiftJis, whatever the languages
  // of the computer are.
  if (hasAny({49, 50})) return ShiftJis;
  if (hasAny({28, 52, 56})) return Hangul;
  if (hasAny({48, 54, 55, 59, 61, 65})) return getCharSetOfIdeographs();
  if (hasAny({11})) return Hebrew;
  if (hasAny({13, 63, 67})) return Arabic;
  if (hasAny({9})) return Russian;
  if (hasAny({24})) return Thai;
  if (hasAny({7, 30})) return Greek;
  return Default;
}

void getSubstitutionFontNameForCharSet(unsigned charSet, AString* face) {
  if (!face) return;
  switch (charSet) {
  case ShiftJis: *face = "MS UI Gothic"; return;
  case Hangul: *face = "굴랑"; return;
  case Gb2312: *face = "宋体"; return;
  case ChineseBig5: *face = "新細明體"; return;
  case Greek: *face = "MS Serif"; return;
  case Hebrew: *face = "David"; return;
  case Arabic: *face = "Andalus"; return;
  case Russian: *face = "Batang"; return;
  case Thai: *face = "Angsa"; return;
  // An unknown set is reported and gets the same font as the known ones below.
  default: dbgWarn(8, "GraphUtil/CharacterSets", "unknown charset"); [[fallthrough]];
  case 0:
  case 2:
  case 77:
  case 130:
  case 162:
  case 163:
  case 186:
  case 238:
  case 255: *face = "Microsoft Sans Serif";
  }
}
