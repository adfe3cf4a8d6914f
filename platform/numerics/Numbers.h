#pragma once
#include <random>

namespace gfx {
// For values that rounding pushed out of range. Farther out than 1e-9, or not finite, they also call reportMathProblem.
double guardedSqrt(double x);  // 0 for x < 0 and for what isn't finite
double guardedAcos(double x);  // x clamped to [-1, 1]; 0 for NaN
double guardedAsin(double x);

// To int, never undefined: too large or too small becomes the largest or smallest int, NaN becomes 0.
int truncToInt(double x);  // towards zero
int roundToInt(double x);  // to the nearest, halves away from zero

class SmallRandom {  // 0 to 32767, for hand-drawn lines; a seed gives the same numbers on every machine
public:
  explicit SmallRandom(unsigned seed) : m_engine(seed) {}
  int next() { return int(m_engine() >> 16); }
private:
  std::minstd_rand m_engine;
};
}
