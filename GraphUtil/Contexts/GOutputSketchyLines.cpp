#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/ViewDisplay/ViewDisplaySketchyLines.h"
#include "platform/geometry/XYZ.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <climits>

namespace {

// How a line wavers, by the setting for it
// segments of a stroke, for each 20 units of length
struct Jitter {
  int upTo, segments, strokes;
};
constexpr Jitter jitters[] = {{3, 3, 2}, {5, 4, 3}, {7, 4, 4}, {8, 5, 5}, {INT_MAX, 6, 6}};

double amplitudeOf(int jitter) {  // against the length
  double const j = jitter;
  return j <= 3 ? j / 3 * 0.01 : j < 8 ? 0.01 + (j - 3) / 5 * (0.015 - 0.01) : 0.015 + (j - 8) / 92 * (0.02 - 0.015);
}

void append(Arr<double[3]>* points, XYZ const& p) { std::copy_n(p.data(), 3, *points->extend()); }

}

void GOutput::createSketchyLine(double const* p0, double const* p1, ViewDisplaySketchyLines const* settings,
                                Arr<double[3]>* points) const {
  XYZ a(p0), b(p1);
  XYZ const whole = b - a;
  double const length = whole.length();
  int const extension = settings->getExtension(), jitter = settings->getJitter();
  bool const plain = !settings->getEnableSketchyLines() || !(whole.dot(whole) > 0);

  // The numbers follow from the line alone, on every machine and thread: it looks the same in each redraw.
  gfx::SmallRandom generator((1u << 30) + unsigned(gfx::truncToInt(p0[0])));  // it takes the seeds 0 and 1 for the same
  auto const random = [&generator] { return generator.next() / 32767.0; };

  if (!plain && extension > 0) {
    double const overshoot = (0.8 + 0.2 * random()) * std::min(10.0, length) * (extension / 100.0);
    XYZ const beyond = overshoot * (1 / length * whole);
    a = a - beyond;
    b = b + beyond;
  }
  if (plain || jitter <= 0) {
    append(points, a);
    append(points, b);
    return;
  }

  Jitter const& style =
      *std::find_if(std::begin(jitters), std::end(jitters), [jitter](Jitter const& j) { return jitter <= j.upTo; });
  constexpr int maxSegments = 100000;  // bounds lines that are endless by mistake
  int const segments =
      int(std::min<std::int64_t>(std::int64_t(style.segments) * (gfx::truncToInt(length) / 20 + 1), maxSegments));
  double const amplitude = amplitudeOf(jitter) * std::min(20.0, (b - a).length());
  XYZ const step = 1.0 / segments * (b - a);
  for (int stroke = 0; stroke < style.strokes; ++stroke) {
    append(points, a);
    for (int k = 1; k < segments; ++k) {
      XYZ p = a + double(k) * step;
      for (int i = 0; i < 3; ++i) p[i] += 2 * random() * amplitude - amplitude;
      append(points, p);
      append(points, p);
    }
    append(points, b);
  }
}
