#pragma once
#include "platform/gdi/DeviceContext.h"

// Pixels of all depths, and what raster operations do to them. Colours are words 0x00RRGGBB.
namespace gfx {

struct Pixel32 {
  std::uint32_t word;  // 0xTTRRGGBB
  operator std::uint32_t() const { return word; }
  Pixel32& operator=(std::uint32_t value) {
    word = value;
    return *this;
  }
};

struct Pixel24 {
  std::uint8_t blue, green, red;
  operator std::uint32_t() const { return blue | green << 8 | red << 16; }
  Pixel24& operator=(std::uint32_t value) {
    blue = std::uint8_t(value);
    green = std::uint8_t(value >> 8);
    red = std::uint8_t(value >> 16);
    return *this;
  }
};

struct Pixel16 {  // 5-6-5. The high bits are repeated below, so that white stays white
  std::uint16_t bits;
  operator std::uint32_t() const {
    std::uint32_t const red = bits >> 11, green = bits >> 5 & 0x3F, blue = bits & 0x1F;
    return (red << 3 | red >> 2) << 16 | (green << 2 | green >> 4) << 8 | (blue << 3 | blue >> 2);
  }
};

template<RasterOp operation> constexpr std::uint32_t combine(std::uint32_t target, std::uint32_t color) {
  if constexpr (operation == R2_MASKPEN) return target & color;
  else if constexpr (operation == R2_NOTXORPEN) return ~(target ^ color) & 0xFFFFFF;
  else return color;
}

// coverage 0: below, 255: above. Two channels at a time, rounded to the nearest
constexpr std::uint32_t mixColors(std::uint32_t below, std::uint32_t above, std::uint32_t coverage) {
  auto const mixTwo = [=](std::uint32_t a, std::uint32_t b) {
    std::uint32_t const sum = (a & 0xFF00FF) * (255 - coverage) + (b & 0xFF00FF) * coverage + 0x800080;
    return (sum + (sum >> 8 & 0xFF00FF)) >> 8 & 0xFF00FF;
  };
  return mixTwo(below, above) | (mixTwo(below >> 8, above >> 8) << 8 & 0xFF00);
}

}
