#pragma once
#include "platform/gdi/Spans.h"
#include <utility>

// The filling of polygons, which a view spends much of its time on: nothing is allocated, and the runs go straight to
// the one who asks for them.
namespace gfx {

template<class Numbers> int toColumn(typename Numbers::Number x, CRect const& box) {
  return int(std::clamp<typename Numbers::Number>(x >> Numbers::fraction, box.left, box.right));
}

// One side of a polygon, on its way down
template<class Numbers> struct Edge {
  Edge() {}  // lists of edges are filled later
  Edge(CPoint const& from, CPoint const& to, CRect const& box)
    : top(std::max(std::min(from.y, to.y), box.top)), bottom(std::min(std::max(from.y, to.y), box.bottom)),
      direction(from.y < to.y ? 1 : -1) {
    if (top >= bottom) return;
    slope = Numbers::getSlope(std::int64_t(to.x) - from.x, std::int64_t(to.y) - from.y);
    x = from.x * Numbers::one + Numbers::one - Numbers::margin + (std::int64_t(top) - from.y) * slope;
  }
  typename Numbers::Number x, slope;  // rounded up: the first column that isn't left of the edge
  int top, bottom, direction;
};

// Memory for polygons with many sides. The next one uses it again.
template<class Numbers> auto& getManyEdges() {
  thread_local std::pair<std::vector<Edge<Numbers>>, std::vector<Edge<Numbers>*>> edges;
  return edges;
}

// The rows that the same two edges cross, whichever of them is on the left
template<class Numbers, class Use>
void fillBetween(Edge<Numbers>& one, Edge<Numbers>& other, int row, int end, CRect const& box, Use const& use) {
  auto a = one.x, b = other.x;
  for (auto const slopeOfA = one.slope, slopeOfB = other.slope; row < end; ++row, a += slopeOfA, b += slopeOfB) {
    int const left = toColumn<Numbers>(std::min(a, b), box), right = toColumn<Numbers>(std::max(a, b), box);
    if (left < right) use(row, left, right);
  }
  one.x = a;
  other.x = b;
}

// For outlines that go down once and up once, like all convex ones: two edges cross each row, and the next ones lie
// beside them in the list. At the top the line turns down: there the first edge begins.
template<class Numbers, class Use>
void fillSimple(std::span<Edge<Numbers>> edges, Edge<Numbers>* down, CRect const& box, Use const& use) {
  Edge<Numbers>*const first = edges.data(), *const last = first + edges.size() - 1;
  auto const getPrevious = [&](auto* edge) { return edge == first ? last : edge - 1; };
  Edge<Numbers>* up = getPrevious(down);
  for (int row = down->top; down->direction > 0;) {
    int const end = std::min(down->bottom, up->bottom);
    fillBetween(*down, *up, row, end, box, use);
    row = end;
    if (row == up->bottom) up = getPrevious(up);
    if (row == down->bottom) down = down == last ? first : down + 1;
  }
}

// For all others. Edges stay where they are, only the pointers to them are sorted.
template<class Numbers, class Use>
void fillAny(std::span<Edge<Numbers>*> edges, PolyFillMode mode, CRect const& box, Use const& use) {
  std::sort(edges.begin(), edges.end(), [](auto* a, auto* b) { return a->top < b->top; });
  int row = 0;
  // Those from first to next cross the row, those before are done with
  for (auto first = edges.begin(), next = first; first != edges.end();) {
    if (first == next) row = (*next)->top;
    while (next != edges.end() && (*next)->top == row) ++next;
    int end = next != edges.end() ? (*next)->top : box.bottom;  // up to here the same edges cross all rows
    for (auto edge = first; edge != next; ++edge) end = std::min(end, (*edge)->bottom);

    if (next - first == 2) fillBetween(*first[0], *first[1], row, end, box, use);
    else
      for (; row < end; ++row) {
        auto const isFurtherLeft = [](auto* a, auto* b) { return a->x < b->x; };
        if (!std::is_sorted(first, next, isFurtherLeft)) std::sort(first, next, isFurtherLeft);
        int inside = 0, left = 0;
        for (auto place = first; place != next; ++place) {
          Edge<Numbers>& edge = **place;
          int const x = toColumn<Numbers>(edge.x, box);
          if (inside == 0) left = x;
          inside = mode == WINDING ? inside + edge.direction : 1 - inside;
          if (inside == 0 && left < x) use(row, left, x);
          edge.x += edge.slope;
        }
      }
    row = end;
    for (auto edge = first; edge != next; ++edge)
      if ((*edge)->bottom == row) *edge = *first++;
  }
}

// Calls use(row, left, right) for the points inside, from the top row down, no pixel twice. Left and top edges belong
// to the area, right and bottom ones don't. Nothing outside the box is visited.
template<class Use> void forEachRunInside(CPoint const* points, int const* counts, int polygons, PolyFillMode mode,
                                          CRect const& box, Use const& use) {
  std::size_t count = 0;
  for (int i = 0; i < polygons; ++i) count += std::max(counts[i], 0);

  auto const fillWith = [&]<class Numbers>(Edge<Numbers>* const edges, Edge<Numbers>** const pointers) {
    Edge<Numbers>* last = edges;
    for (int polygon = 0; polygon < polygons; points += std::max(counts[polygon++], 0))
      for (int i = 0; i < counts[polygon]; ++i) {
        *last = Edge<Numbers>(points[i], points[i + 1 < counts[polygon] ? i + 1 : 0], box);
        if (last->top < last->bottom) ++last;
      }
    if (last == edges) return;
    int turns = 0;  // from up to down
    Edge<Numbers>* top = nullptr;
    for (auto *edge = edges, *before = last - 1; edge != last; before = edge++)
      if (before->direction < edge->direction) {
        ++turns;
        top = edge;
      }
    if (polygons == 1 && turns == 1) return fillSimple(std::span(edges, last), top, box, use);
    std::size_t const used = last - edges;
    for (std::size_t i = 0; i < used; ++i) pointers[i] = edges + i;
    fillAny(std::span(pointers, used), mode, box, use);
  };
  auto const fill = [&]<class Numbers>() {
    constexpr std::size_t few = 32;
    if (count <= few) {
      Edge<Numbers> edges[few], *pointers[few];
      return fillWith(edges, pointers);
    }
    auto& [edges, pointers] = getManyEdges<Numbers>();
    if (edges.size() < count) {
      edges.resize(count);
      pointers.resize(count);
    }
    fillWith(edges.data(), pointers.data());
  };
  bool const isNear = std::all_of(points, points + count, [](CPoint const& p) { return NearNumbers::suffice(p); });
  if (isNear) fill.template operator()<NearNumbers>();
  else fill.template operator()<FarNumbers>();
}

}
