#pragma once
#include <cstdint>

namespace gfx {

// Replaces `width` bits of a flag word from bit `first` on; the others stay.
constexpr void setBits(std::uint32_t& word, int first, int width, std::uint32_t value) {
  std::uint32_t const mask = ((1u << width) - 1) << first;
  word = (word & ~mask) | (value << first & mask);
}
constexpr std::uint32_t getBits(std::uint32_t word, int first, int width) {
  return word >> first & ((1u << width) - 1);
}

}

// Makes getName() and setName(on) for one bit of a flag word. For the public part of a class.
#define BIT_FLAG(word, bit, Name)                               \
  bool get##Name() const { return gfx::getBits(word, bit, 1); } \
  void set##Name(bool on) { gfx::setBits(word, bit, 1, on); }
