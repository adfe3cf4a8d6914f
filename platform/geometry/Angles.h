#pragma once

namespace gfx {

// A little short of 2 pi and pi, and stored data rest on these very numbers. Where nothing is stored, std::numbers::pi
// will do.
inline constexpr double fullTurn = 6.28318530717958;
inline constexpr double halfTurn = 3.14159265358979;
inline constexpr double quarterTurn = halfTurn / 2;
inline constexpr double degree = halfTurn / 180;

}
