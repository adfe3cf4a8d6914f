#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace gfx {

// Letters beyond 16 bits are two units of a text. The first one stands for the letter, the second for nothing.
constexpr bool isSecondOfPair(char16_t c) { return (c & 0xFC00) == 0xDC00; }
constexpr char32_t getLetter(std::u16string_view text, std::size_t i) {  // 0 at a second one
  auto const isPair = [&](std::size_t first) {
    return first + 1 < text.size() && (text[first] & 0xFC00) == 0xD800 && isSecondOfPair(text[first + 1]);
  };
  if (i > 0 && isPair(i - 1)) return 0;
  return isPair(i) ? 0x10000 + ((text[i] & 0x3FFu) << 10) + (text[i + 1] & 0x3FFu) : text[i];
}

struct PlacedLetter {
  char32_t shape;  // may differ from the letter in the text: Arabic ones are joined, brackets mirrored
  int index;       // of its unit in the text
};

// The letters of a line as they stand from left to right
std::vector<PlacedLetter> orderLetters(std::u16string_view line, bool rightToLeft);

// The shape of each unit of a text. Joined letters have other widths than single ones, so texts with Arabic letters are
// measured by it.
std::u32string joinLetters(std::u16string_view text);
constexpr bool isArabic(char16_t c) { return c >= 0x600 && c < 0x700; }

}
