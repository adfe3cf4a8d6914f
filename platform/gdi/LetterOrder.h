#pragma once
#include <string_view>
#include <vector>

namespace gfx {

struct PlacedLetter {
  char16_t shape;  // may differ from the letter in the text: Arabic ones are joined, brackets mirrored
  int index;       // of the letter in the text, whose advance it keeps
};

// The letters of a line as they stand from left to right
std::vector<PlacedLetter> orderLetters(std::u16string_view line, bool rightToLeft);

}
