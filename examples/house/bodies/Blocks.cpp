#include "examples/house/bodies/Blocks.h"
#include "examples/house/bodies/BodyFace.h"
#include <algorithm>
#include <array>
#include <map>
#include <set>

// The sides of all blocks and gaps divide space into cells, each of them full or empty. Faces lie where the two meet.

namespace {

using Corner = std::array<int, 3>;  // of cells, counted along each axis
using Loop = std::vector<Corner>;

class Cells {
public:
  Cells(std::span<Block const> blocks, std::span<Block const> gaps) : m_blocks(blocks), m_gaps(gaps) {
    for (int axis = 0; axis < 3; ++axis) {
      std::set<double> sides;
      for (std::span<Block const> const some : {blocks, gaps})
        for (Block const& block : some) sides.insert({block.low[axis], block.high[axis]});
      m_sides[axis].assign(sides.begin(), sides.end());
    }
  }
  int size(int axis) const { return int(m_sides[axis].size()) - 1; }
  XYZ at(Corner const& c) const { return {m_sides[0][c[0]], m_sides[1][c[1]], m_sides[2][c[2]]}; }
  bool isFull(Corner const& cell) const {
    XYZ middle;
    for (int axis = 0; axis < 3; ++axis) {
      if (cell[axis] < 0 || cell[axis] >= size(axis)) return false;
      middle[axis] = (m_sides[axis][cell[axis]] + m_sides[axis][cell[axis] + 1]) / 2;
    }
    auto const holdsMiddle = [&](Block const& block) { return block.contains(middle); };
    return std::ranges::any_of(m_blocks, holdsMiddle) && std::ranges::none_of(m_gaps, holdsMiddle);
  }

private:
  std::span<Block const> m_blocks, m_gaps;
  std::vector<double> m_sides[3];
};

// The faces across one axis. u and v are the other two, so that u x v shows outwards.
struct Direction {
  int axis, u, v;
  bool isUpper;  // the face is the upper side of the body
};

// The sides of cells that belong to a face, and the loops round them
class FaceFinder {
public:
  FaceFinder(Cells const& cells, Direction const& direction, int level)
    : m_cells(cells), m_direction(direction), m_level(level) {
    for (int u = 0; u < cells.size(direction.u); ++u)
      for (int v = 0; v < cells.size(direction.v); ++v)
        if (isSide(u, v)) m_sides.insert({u, v});
  }

  // The loops of the next face, the outer one first; none: there are no more
  std::vector<Loop> next() {
    if (m_sides.empty()) return {};
    std::set<UvCorner> face;
    spread(*m_sides.begin(), &face);
    // A step along the border for each side of a cell that has no neighbour, with the face on the left
    std::map<UvCorner, std::vector<UvCorner>> steps;
    for (auto const& [u, v] : face) {
      if (!face.contains({u, v - 1})) steps[{u, v}].push_back({u + 1, v});
      if (!face.contains({u + 1, v})) steps[{u + 1, v}].push_back({u + 1, v + 1});
      if (!face.contains({u, v + 1})) steps[{u + 1, v + 1}].push_back({u, v + 1});
      if (!face.contains({u - 1, v})) steps[{u, v + 1}].push_back({u, v});
    }
    std::vector<Loop> loops;
    while (!steps.empty()) {  // the first corner left is the lowest, and so the first of all is the outer loop's
      Loop& loop = loops.emplace_back();
      UvCorner const start = steps.begin()->first;
      UvCorner at = start, before = start;
      do {
        std::vector<UvCorner>& ways = steps[at];
        // where two loops touch, each keeps to its left
        auto const way = std::ranges::max_element(ways, {}, [&](UvCorner const& to) {
          return (at.first - before.first) * (to.second - at.second) -
                 (at.second - before.second) * (to.first - at.first);
        });
        before = at;
        at = *way;
        ways.erase(way);
        if (ways.empty()) steps.erase(before);
        loop.push_back(toCorner(before));
      } while (at != start);
    }
    return loops;
  }

private:
  using UvCorner = std::pair<int, int>;
  Corner toCorner(UvCorner const& uv) const {
    Corner corner;
    corner[m_direction.axis] = m_level;
    corner[m_direction.u] = uv.first;
    corner[m_direction.v] = uv.second;
    return corner;
  }
  bool isSide(int u, int v) const {
    Corner above = toCorner({u, v}), below = above;
    --below[m_direction.axis];
    return m_cells.isFull(m_direction.isUpper ? below : above) && !m_cells.isFull(m_direction.isUpper ? above : below);
  }
  void spread(UvCorner const& from, std::set<UvCorner>* face) {
    std::vector<UvCorner> open{from};
    while (!open.empty()) {
      UvCorner const side = open.back();
      open.pop_back();
      if (!m_sides.erase(side)) continue;
      face->insert(side);
      auto const [u, v] = side;
      open.insert(open.end(), {{u - 1, v}, {u + 1, v}, {u, v - 1}, {u, v + 1}});
    }
  }

  Cells const& m_cells;
  Direction m_direction;
  int m_level;
  std::set<UvCorner> m_sides;
};

bool isStraight(Corner const& a, Corner const& b, Corner const& c) {
  return (a[0] != b[0]) == (b[0] != c[0]) && (a[1] != b[1]) == (b[1] != c[1]) && (a[2] != b[2]) == (b[2] != c[2]);
}

}

Owner<Body> join(std::span<Block const> blocks, std::span<Block const> gaps, Trf const& place) {
  constexpr Direction directions[] = {{0, 1, 2, true},  {0, 2, 1, false}, {1, 2, 0, true},
                                      {1, 0, 2, false}, {2, 0, 1, true},  {2, 1, 0, false}};
  Cells const cells(blocks, gaps);
  struct Found {
    Direction direction;
    std::vector<Loop> loops;
  };
  std::vector<Found> found;
  for (Direction const& direction : directions)
    for (int level = 0; level <= cells.size(direction.axis); ++level) {
      FaceFinder finder(cells, direction, level);
      for (std::vector<Loop> loops = finder.next(); !loops.empty(); loops = finder.next())
        found.push_back({direction, std::move(loops)});
    }

  // Edges end where any face has a corner.
  std::set<Corner> corners;
  for (Found const& face : found)
    for (Loop const& loop : face.loops)
      for (std::size_t i = 0, n = loop.size(); i < n; ++i)
        if (!isStraight(loop[(i + n - 1) % n], loop[i], loop[(i + 1) % n])) corners.insert(loop[i]);

  Body::Edges edges;
  // By their ends: edges that only one face has so far. Where blocks touch in an edge, it is there twice.
  std::multimap<std::pair<Corner, Corner>, int> open;
  std::vector<Body::FacePlan> faces;
  for (Found& face : found) {
    XYZ axes[2];
    axes[0][face.direction.u] = axes[1][face.direction.v] = 1;
    Body::FacePlan plan{new PlaneFace(place.transformPoint(cells.at(face.loops[0][0])), place.transformVector(axes[0]),
                                      place.transformVector(axes[1])),
                        {}};
    for (Loop& loop : face.loops) {
      std::erase_if(loop, [&](Corner const& corner) { return !corners.contains(corner); });
      std::vector<int>& run = plan.loops.emplace_back();
      for (std::size_t i = 0; i < loop.size(); ++i) {
        Corner const &from = loop[i], &to = loop[(i + 1) % loop.size()];
        if (auto const back = open.find({to, from}); back != open.end()) {
          run.push_back(~back->second);
          open.erase(back);
          continue;
        }
        open.insert({{from, to}, int(edges.size())});
        run.push_back(int(edges.size()));
        edges.push_back({place.transformPoint(cells.at(from)), place.transformPoint(cells.at(to))});
      }
    }
    faces.push_back(std::move(plan));
  }
  return Owner<Body>(new Body(edges, faces));
}
