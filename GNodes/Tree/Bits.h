#pragma once
#include <cstdint>

namespace gfx {

// Replaces `width` bits of a flag word from bit `first` on; the others stay.
constexpr void setBits(std::uint32_t& word, int first, int width, std::uint32_t value) {
  std::uint32_t const mask = ((1u << width) - 1) << first;
  word = (word & ~mask) | (value << first & mask);
}
constexpr std::uint32_t getBits(std::uint32_t word, int first, int width) { return word >> first & ((1u << width) - 1); }

}
