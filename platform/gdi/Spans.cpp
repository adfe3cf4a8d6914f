/*
 * Turns wide lines, polygons and ovals into runs of pixels and does set arithmetic on lists of
 * runs. What adds a figure appends to the list, so runs may overlap there until merge sorts and
 * joins them. subtract relies on that order in both lists, keepBorder on one run for each row from
 * the top down. These two build their result in a buffer of the thread and swap it in, which
 * reuses the memory.
 */
#include "platform/gdi/Spans.h"
#include "platform/gdi/Areas.h"
#include <cmath>
#include <tuple>

namespace gfx {
namespace {

// The columns from ... to of rows that are alike, as far as they lie in the box
[[gnu::always_inline]] inline void addRows(Runs& runs, int row, int end, double from, double to, CRect const& box) {
  WholeNumbers const columns(from, to, box.left, box.right);
  if (columns.begin < columns.end)
    for (; row < end; ++row) runs.push_back({row, columns.begin, columns.end});
}

}

void merge(Runs& runs) {
  if (runs.empty()) return;
  std::sort(runs.begin(), runs.end(),
            [](Run const& a, Run const& b) { return std::tie(a.row, a.left) < std::tie(b.row, b.left); });
  // The run that still grows. It stays at or behind the one being read, so joining works in place.
  // Runs that touch become one: 2 to 5 and 5 to 7 give 2 to 7.
  std::size_t last = 0;
  for (Run const& run : runs)
    if (run.row == runs[last].row && run.left <= runs[last].right)
      runs[last].right = std::max(runs[last].right, run.right);
    else runs[++last] = run;
  runs.resize(last + 1);
}

void subtract(Runs& runs, Runs const& what) {
  thread_local Runs rest;
  rest.clear();
  auto hole = what.begin();
  for (Run run : runs) {
    auto const isBefore = [&] { return std::tie(hole->row, hole->right) <= std::tie(run.row, run.left); };
    while (hole != what.end() && isBefore()) ++hole;
    // hole stays while cut walks on, since one hole may reach into the next run too. From 0 to 10,
    // the holes 3 to 5 and 8 to 12 leave 0 to 3 and 5 to 8; left is then 10, so nothing follows.
    for (auto cut = hole; cut != what.end() && cut->row == run.row && cut->left < run.right; ++cut) {
      if (run.left < cut->left) rest.push_back({run.row, run.left, cut->left});
      run.left = std::min(cut->right, run.right);
    }
    if (run.left < run.right) rest.push_back(run);
  }
  runs.swap(rest);
}

void addArea(Runs& runs, CPoint const* points, int const* counts, int polygons, PolyFillMode mode, CRect const& box) {
  forEachRunInside(points, counts, polygons, mode, box, [&](int row, int left, int right) {
    runs.push_back({row, left, right});
  });
}

void keepBorder(Runs& runs) {
  thread_local Runs border;
  border.clear();
  for (std::size_t i = 0; i < runs.size(); ++i) {
    Run const& run = runs[i];
    bool const isFirst = i == 0, isLast = i + 1 == runs.size();
    // From left to right lie the pixels with neighbours on all four sides. A run 0 to 10 under 2
    // to 8 and over 0 to 10 has 2 to 8 inside and keeps 0 to 2 and 8 to 10. The first and last
    // rows get left == right and stay whole.
    int const left = isFirst || isLast ? run.right : std::max({run.left + 1, runs[i - 1].left, runs[i + 1].left});
    int const right = isFirst || isLast ? run.right : std::min({run.right - 1, runs[i - 1].right, runs[i + 1].right});
    if (left >= right) {
      border.push_back(run);
      continue;
    }
    border.push_back({run.row, run.left, left});
    border.push_back({run.row, right, run.right});
  }
  runs.swap(border);
}

void addWideLine(Runs& runs, Point from, Point to, int width, CRect const& box) {
  // The middles of pixels are whole numbers. An upright line of width 2 at x = 5 would take in 4,
  // 5 and 6; moved to 4.5 it reaches from 3.5 to 5.5 and takes 4 and 5.
  if (width % 2 == 0) {
    from.x -= 0.5;
    from.y -= 0.5;
    to.x -= 0.5;
    to.y -= 0.5;
  }
  if (from.y > to.y) std::swap(from, to);
  double const radius = width / 2., dx = to.x - from.x, dy = to.y - from.y;
  WholeNumbers const rows(from.y - radius, to.y + radius, box.top, box.bottom);
  // Half of what the disc around an end has of a row. Rounding may leave it nothing of the outermost ones.
  auto const getHalf = [&](double y) {
    double const square = radius * radius - y * y;
    return square >= 0 ? std::sqrt(square) : -HUGE_VAL;
  };

  if (dx == 0 || dy == 0) {  // most walls are level or upright
    double const left = std::min(from.x, to.x), right = std::max(from.x, to.x);
    WholeNumbers const between(from.y, to.y, box.top, box.bottom);  // the ends: these rows are all alike
    for (int row = rows.begin, next; row < rows.end; row = next) {
      next = row == between.begin && row < between.end ? between.end : row + 1;
      double const half = getHalf(std::max(std::max(from.y - row, row - to.y), 0.));
      addRows(runs, row, next, left - half, right + half, box);
    }
    return;
  }
  // Each side follows the upper disc, then goes straight, then follows the lower disc.
  double const length = std::sqrt(dx * dx + dy * dy), reach = radius * length, turn = radius * dx / length;
  auto const getSide = [&](int row, int side) {
    double const y = row - from.y, rest = row - to.y;
    // For dx = 3, dy = 4 and width 10, turn is 3: the right side leaves the upper disc 3 rows
    // above from, the left side 3 rows below it, both 4 columns away from from.x. The swap above
    // makes dy positive, which this order of the cases needs.
    if (y <= -side * turn) return from.x + side * getHalf(y);
    if (rest >= -side * turn) return to.x + side * getHalf(rest);
    return from.x + (y * dx + side * reach) / dy;
  };
  for (int row = rows.begin; row < rows.end; ++row) addRows(runs, row, row + 1, getSide(row, -1), getSide(row, 1), box);
}

Oval::Oval(CPoint corner, CPoint endOfFirst, CPoint endOfSecond)
  : center{(double(endOfFirst.x) + endOfSecond.x) / 2, (double(endOfFirst.y) + endOfSecond.y) / 2},
    firstMiddle{(double(endOfFirst.x) - corner.x) / 2, (double(endOfFirst.y) - corner.y) / 2},
    secondMiddle{(double(endOfSecond.x) - corner.x) / 2, (double(endOfSecond.y) - corner.y) / 2} {
  // Half a pixel longer. A diameter without length takes its direction from the other.
  auto const lengthen = [](Point diameter, Point other) {
    double length = std::sqrt(diameter.x * diameter.x + diameter.y * diameter.y);
    if (length > 0) return Point{diameter.x * (length + 0.5) / length, diameter.y * (length + 0.5) / length};
    length = std::hypot(other.x, other.y);
    // Perpendicular to the other and half a pixel long, so that a flat oval is still one pixel
    // thick: beside (3, 0) it is (0, 0.5).
    return length > 0 ? Point{-other.y / length / 2, other.x / length / 2} : Point{0, 0};
  };
  first = lengthen(firstMiddle, secondMiddle);
  second = lengthen(secondMiddle, firstMiddle);
  if (first.x == 0 && first.y == 0) {
    first = {0.5, 0};
    second = {0, 0.5};
  }
}

void Oval::addArea(Runs& runs, CRect const& box) const {
  forEachRun(box, [&](int row, int left, int right) { runs.push_back({row, left, right}); });
}

double Oval::angleOf(Point p) const {
  double const x = p.x - center.x, y = p.y - center.y, area = first.x * second.y - first.y * second.x;
  // Solves p - center = first * cosine + second * sine. Dividing by area matters for its sign
  // alone: without it, a negative area would put the angle half a turn off.
  return std::atan2((first.x * y - first.y * x) / area, (x * second.y - y * second.x) / area);
}

Point Oval::at(double angle) const {
  double const cosine = std::cos(angle), sine = std::sin(angle);
  return {center.x + firstMiddle.x * cosine + secondMiddle.x * sine,
          center.y + firstMiddle.y * cosine + secondMiddle.y * sine};
}

}
