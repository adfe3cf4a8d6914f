#pragma once
#include "platform/gdi/Region.h"
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <span>
#include <vector>

// Which pixels belong to a figure. All coordinates are pixels; what lies outside the box that is passed may be left
// out.
namespace gfx {

struct Run {  // pixels side by side; right lies outside
  int row, left, right;
};
using Runs = std::vector<Run>;

void merge(Runs& runs);                       // sorted by rows and columns, each pixel once
void subtract(Runs& runs, Runs const& what);  // both merged

// Positions along slanted lines are fixed-point numbers, and still exact. A position that is neither whole nor a half
// differs from it by more than twice the margin, and the error of a slope, times the number of steps, stays below the
// margin.
struct NearNumbers {  // for coordinates of up to 17 bits
  using Number = std::int64_t;
  static constexpr int fraction = 40;
  static constexpr Number one = Number(1) << fraction, margin = one >> 20;
  static bool suffice(CPoint const& p) { return p.x + 0x20000u < 0x40000 && p.y + 0x20000u < 0x40000; }
  // Exact enough, and faster than whole numbers
  static Number getSlope(std::int64_t across, std::int64_t along) {
    return Number(double(across * one) / double(along));
  }
};
struct FarNumbers {  // for all
  using Number = __int128;
  static constexpr int fraction = 80;
  static constexpr Number one = Number(1) << fraction, margin = one >> 40;
  static Number getSlope(std::int64_t across, std::int64_t along) { return across * one / along; }
};

// The points inside, by rows, no pixel twice. Left and top edges belong to the area, right and bottom ones don't.
void addArea(Runs& runs, CPoint const* points, int const* counts, int polygons, PolyFillMode mode, CRect const& box);

// The whole numbers between two others, these included, as far as they are at least low and below high
struct WholeNumbers {
  WholeNumbers(double from, double to, double low, double high)
    : begin(roundUp(std::max(std::min(from, high), low))),
      end(roundDown(std::max(std::min(to, high - 1), low - 1)) + 1) {}
  int begin, end;  // end lies outside
private:
  // For numbers that fit into an int. std::floor and std::ceil would be calls.
  static int roundDown(double x) {
    int const whole = int(x);
    return whole - (whole > x);
  }
  static int roundUp(double x) {
    int const whole = int(x);
    return whole + (whole < x);
  }
};

// Leaves the pixels with a neighbour outside. For figures that have one run in each row.
void keepBorder(Runs& runs);

struct Point {
  double x, y;
};

// All pixels within half the width of the line. The line of an even width lies half a pixel up and left.
void addWideLine(Runs& runs, Point from, Point to, int width, CRect const& box);

// An ellipse in any position. Angles run from the first half diameter to the second.
struct Oval {
  // Sides of the parallelogram around it; the pixels on them belong to it
  Oval(CPoint corner, CPoint endOfFirst, CPoint endOfSecond);
  // Calls use(row, left, right) for the pixels inside, from the top row down
  template<class Use> void forEachRun(CRect const& box, Use const& use) const;
  void addArea(Runs& runs, CRect const& box) const;
  double angleOf(Point p) const;
  Point at(double angle) const;  // on the line through the middles of the outermost pixels

  Point center, first, second;      // half diameters, up to the outer sides of the outermost pixels
  Point firstMiddle, secondMiddle;  // up to their middles
};

template<class Use> void Oval::forEachRun(CRect const& box, Use const& use) const {
  double const a = first.y * first.y + second.y * second.y, b = first.x * first.y + second.x * second.y;
  double const area = std::abs(first.x * second.y - first.y * second.x), height = std::sqrt(a);
  if (a == 0) return;
  // Copies: as far as the compiler sees, use could change the originals.
  Point const middle = center;
  double const low = box.left, high = box.right;
  WholeNumbers const rows(middle.y - height, middle.y + height, box.top, box.bottom);
  for (int row = rows.begin; row < rows.end; ++row) {
    double const y = row - middle.y, half = area * std::sqrt(std::max(a - y * y, 0.));
    WholeNumbers const columns(middle.x + (b * y - half) / a, middle.x + (b * y + half) / a, low, high);
    if (columns.begin < columns.end) use(row, columns.begin, columns.end);
  }
}

// One pixel for each step along the longer axis, the nearest to the line. Of two equally near the one with the smaller
// number.
template<class Numbers> class ThinLine {
public:
  static constexpr int fraction = Numbers::fraction;

  ThinLine(CPoint from, CPoint to) {
    std::int64_t const dx = std::int64_t(to.x) - from.x, dy = std::int64_t(to.y) - from.y;
    isSteep = std::abs(dy) > std::abs(dx);
    startAlong = isSteep ? from.y : from.x;
    start = (isSteep ? from.x : from.y) * Numbers::one + Numbers::one / 2 - Numbers::margin;
    std::int64_t const along = isSteep ? dy : dx, across = isSteep ? dx : dy;
    direction = along < 0 ? -1 : 1;
    steps = std::abs(along);
    slope = across ? Numbers::getSlope(across, steps) : 0;
  }

  // Narrows a range of steps to those inside the box
  void clip(CRect const& box, std::int64_t& begin, std::int64_t& end) const {
    std::int64_t const low = isSteep ? box.top : box.left, high = isSteep ? box.bottom : box.right;
    begin = std::max(begin, direction > 0 ? low - startAlong : startAlong - high + 1);
    end = std::min(end, direction > 0 ? high - startAlong : startAlong - low + 1);
    if (begin >= end) return;
    // Seen from the side where the line begins, it comes into the box and leaves it again.
    std::int64_t const sideLow = isSteep ? box.left : box.top, sideHigh = isSteep ? box.right : box.bottom;
    auto const isBefore = [&](std::int64_t step) {
      return slope < 0 ? getAcross(step) >= sideHigh : getAcross(step) < sideLow;
    };
    auto const isBehind = [&](std::int64_t step) {
      return slope < 0 ? getAcross(step) < sideLow : getAcross(step) >= sideHigh;
    };
    if (isBefore(begin)) begin = findFirst(begin, end, [&](std::int64_t step) { return !isBefore(step); });
    if (begin < end && isBehind(end - 1)) end = findFirst(begin, end, isBehind);
  }

  std::int64_t getAlong(std::int64_t step) const { return startAlong + direction * step; }
  std::int64_t getAcross(std::int64_t step) const { return std::int64_t((start + step * slope) >> Numbers::fraction); }

  bool isSteep;   // along is y, across is x
  int direction;  // along the longer axis
  std::int64_t startAlong;
  std::int64_t steps;                     // as many pixels: the last one stays out
  typename Numbers::Number start, slope;  // across

private:
  template<class Condition> static std::int64_t findFirst(std::int64_t begin, std::int64_t end, Condition condition) {
    while (begin < end) {
      std::int64_t const middle = begin + (end - begin) / 2;
      if (condition(middle)) end = middle;
      else begin = middle + 1;
    }
    return begin;
  }
};

template<class Use> [[gnu::always_inline]] inline void withThinLine(CPoint from, CPoint to, Use const& use) {
  if (NearNumbers::suffice(from) && NearNumbers::suffice(to)) use(ThinLine<NearNumbers>(from, to));
  else use(ThinLine<FarNumbers>(from, to));
}

template<class Numbers> void addSteps(Runs& runs, ThinLine<Numbers> const& line, std::int64_t begin, std::int64_t end) {
  for (; begin < end; ++begin) {
    int const along = int(line.getAlong(begin)), across = int(line.getAcross(begin));
    int const row = line.isSteep ? along : across, column = line.isSteep ? across : along;
    if (!runs.empty() && runs.back().row == row && runs.back().right == column) ++runs.back().right;
    else runs.push_back({row, column, column + 1});
  }
}

// Keeps the pixels of which keep(column, row) is true
template<class Keep> void filter(Runs& runs, Keep keep) {
  thread_local Runs kept;  // the two exchange their memory: no figure allocates any
  kept.clear();
  for (Run const& run : runs)
    for (int x = run.left; x < run.right; ++x)
      if (keep(x, run.row)) {
        if (!kept.empty() && kept.back().row == run.row && kept.back().right == x) ++kept.back().right;
        else kept.push_back({run.row, x, x + 1});
      }
  runs.swap(kept);
}

}
