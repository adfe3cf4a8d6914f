#pragma once
#include <cstdint>

using COLORREF = std::uint32_t;  // 0x00BBGGRR. noColor and above: no colour

namespace gfx {
inline constexpr COLORREF noColor = 0x1000000;
constexpr bool isColor(COLORREF color) { return color < noColor; }
}
