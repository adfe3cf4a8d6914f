/*
 * Times lines, polygons and text drawn into a bitmap of 2000 by 2000 pixels through a device
 * context, and the same lines and polygons through cairo where HAS_CAIRO is defined. Figures are
 * made up ahead of the timed loop and handed to a target, Own or Cairo, which the templates take
 * as a parameter and which must offer drawLine, fillPolygon, getPixels and nextRow. After the loop
 * the painted pixels are counted, which shows whether both targets drew about the same.
 */
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Region.h"
#include <benchmark/benchmark.h>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>
#ifdef HAS_CAIRO
#include <cairo.h>
#endif

// What a view spends its time on, beside the same picture drawn by cairo without antialiasing.
namespace {

constexpr int size = 2000;

class Own {
public:
  explicit Own(int lineWidth) : m_pen(lineWidth, 0x0000FF) {
    m_bitmap.CreateDIBSection(size, size, 32);
    m_dc.SelectObject(&m_bitmap);
    m_dc.SelectObject(&m_pen);
  }
  void drawLine(CPoint from, CPoint to) {
    m_dc.MoveTo(from.x, from.y);
    m_dc.LineTo(to.x, to.y);
  }
  // ALTERNATE is the even-odd rule, to which Cairo is set as well. A region is built for each
  // polygon, so that its cost is part of the time.
  void fillPolygon(CPoint const* points, int count) { m_dc.FillRgn(CRgn(points, &count, 1, ALTERNATE), m_brush); }
  std::uint32_t const* getPixels() { return reinterpret_cast<std::uint32_t const*>(m_bitmap.row(0)); }
  // In words of 32 bits. The rows lie bottom-up: row 1 starts 2000 words before row 0, so a reader
  // starts at row(0) and goes down in memory.
  static constexpr int nextRow = -size;
private:
  CBitmap m_bitmap;
  CDC m_dc;
  CPen m_pen;
  CBrush m_brush{0x0000FF};
};

#ifdef HAS_CAIRO
class Cairo {
public:
  explicit Cairo(int lineWidth) {
    cairo_set_antialias(m_context, CAIRO_ANTIALIAS_NONE);
    cairo_set_fill_rule(m_context, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_set_line_width(m_context, lineWidth);
    // A round cap reaches half the width past the end of a line: 2 pixels for the width of 4 in
    // wideLines.
    cairo_set_line_cap(m_context, lineWidth > 1 ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
    cairo_set_source_rgb(m_context, 1, 0, 0);
  }
  ~Cairo() {
    cairo_destroy(m_context);
    cairo_surface_destroy(m_surface);
  }
  void drawLine(CPoint from, CPoint to) {
    addPoint(from);
    addPoint(to);
    cairo_stroke(m_context);
  }
  void fillPolygon(CPoint const* points, int count) {
    std::for_each(points, points + count, [&](CPoint p) { addPoint(p); });
    // Closes the outline by itself and clears the path, so the next figure starts afresh.
    cairo_fill(m_context);
  }
  std::uint32_t const* getPixels() {
    return reinterpret_cast<std::uint32_t const*>(cairo_image_surface_get_data(m_surface));
  }
  // A pixel of RGB24 takes 4 bytes and such rows need no padding, so they follow each other
  // top-down, 2000 words apart.
  static constexpr int nextRow = size;
private:
  // Half a pixel leads to the centre: pixel 10 spans 10 to 11 and is met at 10.5. With no current
  // point, as after a stroke or a fill, cairo_line_to acts as a move, so the first point needs no
  // call of its own.
  void addPoint(CPoint p) { cairo_line_to(m_context, p.x + 0.5, p.y + 0.5); }
  cairo_surface_t* m_surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, size, size);
  // Has to stay below m_surface: members are initialized in the order of declaration, and this one
  // needs the surface.
  cairo_t* m_context = cairo_create(m_surface);
};
#endif

// Lines up to a length in any direction, and polygons of three to six corners up to a radius. Some reach over the
// edges.
struct Figures {
  Figures(int lineCount, int length, int polygonCount, int radius) {
    // A fixed seed, so that both targets get the same figures.
    std::mt19937 random(1);
    auto const pick = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
    auto const pickAround = [&](CPoint p, double angle, double reach) {
      return CPoint{p.x + int(reach * std::cos(angle)), p.y + int(reach * std::sin(angle))};
    };
    for (int i = 0; i < lineCount; ++i) {
      ends.push_back({int(pick(0, size)), int(pick(0, size))});
      ends.push_back(pickAround(ends.back(), pick(0, 2 * std::numbers::pi), pick(1, length)));
    }
    for (int i = 0; i < polygonCount; ++i) {
      counts.push_back(int(pick(3, 7)));
      CPoint const center{int(pick(0, size)), int(pick(0, size))};
      // Each corner keeps to its own sector, so the angles rise around the center. With 4 corners,
      // corner 1 lies between 90 and 171 degrees.
      for (int k = 0; k < counts.back(); ++k)
        corners.push_back(
            pickAround(center, (k + pick(0, 0.9)) * 2 * std::numbers::pi / counts.back(), pick(radius / 2., radius)));
    }
  }
  template<class Target> void draw(Target& target) const {
    for (std::size_t i = 0; i < ends.size(); i += 2) target.drawLine(ends[i], ends[i + 1]);
    // The corners of all polygons lie end to end. With counts of 3 and 5, the second polygon
    // starts at corner 3 and a third one at corner 8.
    CPoint const* polygon = corners.data();
    for (int count : counts) {
      target.fillPolygon(polygon, count);
      polygon += count;
    }
  }
  std::vector<CPoint> ends, corners;
  std::vector<int> counts;
};

template<class Target> void draw(benchmark::State& state, Figures const& figures, int lineWidth = 1) {
  Target target(lineWidth);
  // Nothing is wiped between iterations. Each paints the same figures in the same colour, so the
  // count below does not depend on how many there were.
  for (auto _ : state) figures.draw(target);
  // Part of the bitmap that is painted: the same for both, but for the ends of lines and the edges of polygons
  std::uint32_t const* const pixels = target.getPixels();
  int painted = 0;
  for (int y = 0; y < size; ++y)
    painted += int(std::count_if(pixels + y * Target::nextRow, pixels + y * Target::nextRow + size,
                                 [](std::uint32_t word) { return (word & 0xFFFFFF) != 0; }));
  state.counters["painted"] = double(painted) / size / size;
}

template<class Target> void picture(benchmark::State& state) { draw<Target>(state, {1'000'000, 50, 100'000, 12}); }
template<class Target> void lines(benchmark::State& state) {
  draw<Target>(state, {1'000'000, int(state.range(0)), 0, 0});
}
template<class Target> void wideLines(benchmark::State& state) {
  draw<Target>(state, {100'000, int(state.range(0)), 0, 0}, 4);
}
template<class Target> void polygons(benchmark::State& state) {
  draw<Target>(state, {0, 0, 100'000, int(state.range(0))});
}

void text(benchmark::State& state) {
  CBitmap bitmap;
  bitmap.CreateDIBSection(size, size, 32);
  CDC dc;
  dc.SelectObject(&bitmap);
  dc.SetBkMode(TRANSPARENT);
  int place = 0;
  for (auto _ : state) {
    // Goes 7 rows down for each pixel to the right and wraps at the edges: place 300 gives x = 300
    // and y = 2100 % 2000 = 100.
    dc.ExtTextOutW(place % size, place * 7 % size, u"Hello, World");
    ++place;
  }
}

BENCHMARK(text);
BENCHMARK_TEMPLATE(picture, Own)->Unit(benchmark::kMillisecond);
#ifdef HAS_CAIRO
BENCHMARK_TEMPLATE(picture, Cairo)->Unit(benchmark::kMillisecond);
#endif
BENCHMARK_TEMPLATE(lines, Own)->Arg(10)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
#ifdef HAS_CAIRO
BENCHMARK_TEMPLATE(lines, Cairo)->Arg(10)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
#endif
BENCHMARK_TEMPLATE(wideLines, Own)->Arg(10)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
#ifdef HAS_CAIRO
BENCHMARK_TEMPLATE(wideLines, Cairo)->Arg(10)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);
#endif
BENCHMARK_TEMPLATE(polygons, Own)->Arg(5)->Arg(12)->Arg(50)->Unit(benchmark::kMillisecond);
#ifdef HAS_CAIRO
BENCHMARK_TEMPLATE(polygons, Cairo)->Arg(5)->Arg(12)->Arg(50)->Unit(benchmark::kMillisecond);
#endif

}
