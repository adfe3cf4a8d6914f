#include "platform/gdi/Spans.h"
#include <cmath>
#include <memory_resource>
#include <tuple>

namespace gfx {
namespace {

// The whole numbers from ... to, cut to low ... high - 1, as a run
void addBetween(Runs& runs, int row, double from, double to, CRect const& box) {
  int const left = int(std::ceil(std::clamp<double>(from, box.left, box.right)));
  int const right = int(std::floor(std::clamp<double>(to, box.left - 1., box.right - 1.))) + 1;
  if (left < right) runs.push_back({row, left, right});
}

int firstRow(double y, CRect const& box) { return int(std::ceil(std::clamp<double>(y, box.top, box.bottom))); }
int lastRow(double y, CRect const& box) { return int(std::floor(std::clamp<double>(y, box.top - 1., box.bottom - 1.))); }

// One side of a polygon, on its way down
template<class Numbers> struct Edge {
  Edge(CPoint const& from, CPoint const& to, CRect const& box)
    : top(std::max(std::min(from.y, to.y), box.top)), bottom(std::min(std::max(from.y, to.y), box.bottom)), direction(from.y < to.y ? 1 : -1) {
    if (top >= bottom) return;
    slope = (typename Numbers::Number(to.x) - from.x) * Numbers::one / (std::int64_t(to.y) - from.y);
    x = from.x * Numbers::one + Numbers::one - Numbers::margin + (std::int64_t(top) - from.y) * slope;
  }
  typename Numbers::Number x = 0, slope = 0;     // rounded up: the first column that isn't left of the edge
  int top, bottom, direction;
};

template<class Numbers>
void addAreaOf(Runs& runs, CPoint const* points, int const* counts, int polygons, PolyFillMode mode, CRect const& box) {
  // Small polygons find the memory for their edges here. Edges stay where they are, only pointers are sorted.
  std::byte buffer[2048];
  std::pmr::monotonic_buffer_resource memory(buffer, sizeof buffer);
  std::pmr::vector<Edge<Numbers>> edges(&memory);
  std::pmr::vector<Edge<Numbers>*> byRow(&memory), active(&memory);
  std::size_t count = 0;
  for (int i = 0; i < polygons; ++i) count += std::max(counts[i], 0);
  edges.reserve(count);
  byRow.reserve(count);
  active.reserve(8);
  for (int polygon = 0; polygon < polygons; points += std::max(counts[polygon++], 0))
    for (int i = 0; i < counts[polygon]; ++i) {
      auto& edge = edges.emplace_back(points[i], points[i + 1 < counts[polygon] ? i + 1 : 0], box);
      if (edge.top < edge.bottom) byRow.push_back(&edge);
    }
  std::sort(byRow.begin(), byRow.end(), [](auto* a, auto* b) { return a->top < b->top; });

  auto const toColumn = [&](auto x) { return int(std::clamp<decltype(x)>(x >> Numbers::fraction, box.left, box.right)); };
  int row = 0;
  for (auto next = byRow.begin(); next != byRow.end() || !active.empty();) {
    if (active.empty()) row = (*next)->top;
    for (; next != byRow.end() && (*next)->top == row; ++next) active.push_back(*next);
    int end = next != byRow.end() ? (*next)->top : box.bottom;   // up to here the same edges cross all rows
    for (auto* edge : active) end = std::min(end, edge->bottom);

    if (active.size() == 2) {                    // nearly always
      auto [a, b] = std::tie(active[0]->x, active[1]->x);
      auto const slopeOfA = active[0]->slope, slopeOfB = active[1]->slope;
      for (; row < end; ++row, a += slopeOfA, b += slopeOfB) {
        int const left = toColumn(std::min(a, b)), right = toColumn(std::max(a, b));
        if (left < right) runs.push_back({row, left, right});
      }
    } else for (; row < end; ++row) {
      auto const isFurtherLeft = [](auto* a, auto* b) { return a->x < b->x; };
      if (!std::is_sorted(active.begin(), active.end(), isFurtherLeft)) std::sort(active.begin(), active.end(), isFurtherLeft);
      int inside = 0, left = 0;
      for (auto* edge : active) {
        int const x = toColumn(edge->x);
        if (inside == 0) left = x;
        inside = mode == WINDING ? inside + edge->direction : 1 - inside;
        if (inside == 0 && left < x) runs.push_back({row, left, x});
        edge->x += edge->slope;
      }
    }
    std::erase_if(active, [&](auto* edge) { return edge->bottom == row; });
  }
}

}

void merge(Runs& runs) {
  if (runs.empty()) return;
  std::sort(runs.begin(), runs.end(), [](Run const& a, Run const& b) { return std::tie(a.row, a.left) < std::tie(b.row, b.left); });
  std::size_t last = 0;
  for (Run const& run : runs)
    if (run.row == runs[last].row && run.left <= runs[last].right) runs[last].right = std::max(runs[last].right, run.right);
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
    for (auto cut = hole; cut != what.end() && cut->row == run.row && cut->left < run.right; ++cut) {
      if (run.left < cut->left) rest.push_back({run.row, run.left, cut->left});
      run.left = std::min(cut->right, run.right);
    }
    if (run.left < run.right) rest.push_back(run);
  }
  runs.swap(rest);
}

void addArea(Runs& runs, CPoint const* points, int const* counts, int polygons, PolyFillMode mode, CRect const& box) {
  std::int64_t count = 0;
  for (int i = 0; i < polygons; ++i) count += std::max(counts[i], 0);
  if (std::all_of(points, points + count, NearNumbers::suffice)) addAreaOf<NearNumbers>(runs, points, counts, polygons, mode, box);
  else addAreaOf<FarNumbers>(runs, points, counts, polygons, mode, box);
}

void keepBorder(Runs& runs) {
  thread_local Runs border;
  border.clear();
  for (std::size_t i = 0; i < runs.size(); ++i) {
    Run const& run = runs[i];
    bool const isFirst = i == 0, isLast = i + 1 == runs.size();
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
  if (width % 2 == 0) from.x -= 0.5, from.y -= 0.5, to.x -= 0.5, to.y -= 0.5;
  double const radius = width / 2., dx = to.x - from.x, dy = to.y - from.y, square = dx * dx + dy * dy, reach = radius * std::sqrt(square);
  int const last = lastRow(std::max(from.y, to.y) + radius, box);
  for (int row = firstRow(std::min(from.y, to.y) - radius, box); row <= last; ++row) {
    // A disc at each end and a rectangle between them; what they have of a row lies side by side.
    double left = box.right, right = box.left - 1.;
    auto const add = [&](double newLeft, double newRight) { left = std::min(left, newLeft), right = std::max(right, newRight); };
    for (Point const end : {from, to}) {
      double const y = row - end.y, half = radius * radius - y * y;
      if (half >= 0) add(end.x - std::sqrt(half), end.x + std::sqrt(half));
    }
    double const y = row - from.y;
    double low = -1e300, high = 1e300;
    auto const limit = [&](double factor, double from, double to) {   // from <= x * factor <= to
      if (factor == 0) return from <= 0 && 0 <= to;
      low = std::max(low, (factor > 0 ? from : to) / factor);
      high = std::min(high, (factor > 0 ? to : from) / factor);
      return low <= high;
    };
    if (square > 0 && limit(dx, -y * dy, square - y * dy) && limit(dy, y * dx - reach, y * dx + reach)) add(from.x + low, from.x + high);
    addBetween(runs, row, left, right, box);
  }
}

Oval::Oval(CPoint corner, CPoint endOfFirst, CPoint endOfSecond)
  : centre{(double(endOfFirst.x) + endOfSecond.x) / 2, (double(endOfFirst.y) + endOfSecond.y) / 2},
    firstMiddle{(double(endOfFirst.x) - corner.x) / 2, (double(endOfFirst.y) - corner.y) / 2},
    secondMiddle{(double(endOfSecond.x) - corner.x) / 2, (double(endOfSecond.y) - corner.y) / 2} {
  // Half a pixel longer. A diameter without length takes its direction from the other.
  auto const lengthen = [](Point diameter, Point other) {
    double length = std::hypot(diameter.x, diameter.y);
    if (length > 0) return Point{diameter.x * (length + 0.5) / length, diameter.y * (length + 0.5) / length};
    length = std::hypot(other.x, other.y);
    return length > 0 ? Point{-other.y / length / 2, other.x / length / 2} : Point{0, 0};
  };
  first = lengthen(firstMiddle, secondMiddle);
  second = lengthen(secondMiddle, firstMiddle);
  if (first.x == 0 && first.y == 0) first = {0.5, 0}, second = {0, 0.5};
}

void Oval::addArea(Runs& runs, CRect const& box) const {
  double const a = first.y * first.y + second.y * second.y, b = first.x * first.y + second.x * second.y;
  double const area = std::abs(first.x * second.y - first.y * second.x);
  if (a == 0) return;
  int const last = lastRow(centre.y + std::sqrt(a), box);
  for (int row = firstRow(centre.y - std::sqrt(a), box); row <= last; ++row) {
    double const y = row - centre.y, half = area * std::sqrt(std::max(a - y * y, 0.));
    addBetween(runs, row, centre.x + (b * y - half) / a, centre.x + (b * y + half) / a, box);
  }
}

double Oval::angleOf(Point p) const {
  double const x = p.x - centre.x, y = p.y - centre.y, area = first.x * second.y - first.y * second.x;
  return std::atan2((first.x * y - first.y * x) / area, (x * second.y - y * second.x) / area);
}

Point Oval::at(double angle) const {
  double const cosine = std::cos(angle), sine = std::sin(angle);
  return {centre.x + firstMiddle.x * cosine + secondMiddle.x * sine, centre.y + firstMiddle.y * cosine + secondMiddle.y * sine};
}

}
