/*
 * Keeps one tile outline on an integer grid, turns it, and checks whether it can be repeated over
 * the plane. isInternalyConsistent runs its checks in an order in which later ones rely on earlier
 * ones, and ends with checkIntersections, which simplifies the outline and tests it against its
 * neighbours on the grid. Coordinates may be any int, as stored patterns can be damaged, so
 * differences are taken in 64 bits and loops over sides and neighbours have limits.
 */
#include "GraphUtil/TilePatterns/TilePatternMotif.h"
#include "GraphUtil/TilePatterns/TilePatternMotifIter.h"
#include "Standard/GraphicsHigherDLLAccess.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Polygon.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <climits>
#include <cmath>
#include <numeric>

DEFINE_STORED_CLASS(TilePatternMotif) {
  list.version(3);
  list.member("m_seed", &TilePatternMotif::m_seed);
  list.member("m_neighShift", &TilePatternMotif::m_neighShift);
  list.member("m_rotations", &TilePatternMotif::m_rotations);
  list.member("m_alt45", &TilePatternMotif::m_alt45);
  list.member("m_boundary", &TilePatternMotif::m_boundary);
  // Tiles weren't turned yet.
  list.upgrade(1, [](TilePatternMotif& motif) {
    // Leaves the tile as it is drawn: rotation 0 is on, without a shift, and the others are off.
    // In each rotation, the first number switches it on and the other two are its shift in x and
    // y.
    for (auto& rotation : motif.m_rotations) std::fill_n(rotation, 3, 0);
    motif.m_rotations[0][0] = 1;
  });
}

// Entries stand at the number of their problem, beginning with NoProblem, so a new problem needs
// its text at the same place.
ResourceId const TilePatternMotif::PatternProblemCodes[GeneralProblem + 1] = {
    {"", 0},
    {"IDS_TILE_PATTERN_NOT_ENOUGH_BORDER_VERTICES", 49225},
    {"IDS_TILE_PATTERN_BOUNDARY_ZERO_SEGMENTS", 49228},
    {"IDS_TILE_PATTERN_BOUNDARY_OVERLAP_ADJ_SEGMENTS", 49227},
    {"IDS_TILE_PATTERN_BOUNDARY_NOT_CCW", 49229},
    {"IDS_TILE_PATTERN_ZERO_NEIGH_SHIFTS", 49218},
    {"IDS_TILE_PATTERN_DEPENDENT_NEIGH", 49219},
    {"IDS_TILE_PATTERM_BOUNDARY_SELF_INTER", 49220},
    {"IDS_TILE_PATTERN_BOUNDARY_NEIGH_INTER", 49221},
    {"IDS_TILE_PATTERN_ALL_ROTATIONS_OFF", 53558},
    {"IDS_TILE_PATTERN_GENERAL_PROBLEM", 49365}};

namespace {

// Enough for any pattern. Damaged ones may have sides that are billions long.
constexpr std::int64_t maxSteps = 100000;
// Short neighbour shifts under a huge tile would give a nearly endless number of neighbours.
// Beyond this many, checkIntersections gives up and answers false.
constexpr int maxNeighbours = 100000;

int checkedRotation(int index) {
  if (index >= 0 && index < 8) return index;
  dbgWarn(8, "GraphUtil/MeshParquet", "Bad argument");
  return 0;
}

// A point turned about the origin: x and y of the result as sums of x and y
struct Turn {
  int xx, xy, yx, yy;
};
// Both tables keep points on the integer grid. At 45 degrees a shear takes (3, 2) to (3, 5), which
// keeps the tile's area. The true rotation takes it to (1, 5), which is longer by the root of 2
// and doubles the area.
constexpr Turn shears[4] = {{1, 0, 0, 1}, {1, 0, 1, 1}, {0, -1, 1, 0}, {-1, -1, 1, 0}};       // 0 to 135 degrees
constexpr Turn rotations[4] = {{1, 0, 0, 1}, {1, -1, 1, 1}, {0, -1, 1, 0}, {-1, -1, 1, -1}};  // 4 to 7: the opposite

// Keeps the low 32 bits, so a coordinate too large for an int wraps round: 2147483648 becomes
// -2147483648.
int wrap(std::int64_t number) { return int(std::uint32_t(number)); }

// How one side of an outline goes on after another
struct Side {
  std::int64_t x, y;
  Side(int const (&from)[2], int const (&to)[2]) : x(std::int64_t(to[0]) - from[0]), y(std::int64_t(to[1]) - from[1]) {}
  bool hasLength() const { return x != 0 || y != 0; }
};
enum class Course { StraightOn, Back, Turns };
// Parallel sides have a cross product of 0, and the sign of the dot product then tells their
// direction. (2, 0) followed by (3, 0) goes straight on; followed by (-1, 0) it goes back. A side
// without length comes out as Back, so callers that want to tell it apart ask hasLength first.
Course courseOf(Side const& a, Side const& b) {
  __extension__ typedef __int128 Product;  // of two numbers of 33 bits
  if (Product(a.x) * b.y != Product(a.y) * b.x) return Course::Turns;
  return Product(a.x) * b.x + Product(a.y) * b.y > 0 ? Course::StraightOn : Course::Back;
}

TilePatternMotif::PatternProblem checkBorderSegments(Arr<double[2]> const& points) {
  int const count = points.size();
  auto const side = [&](int from, int to) {
    return UV(points[to][0] - points[from][0], points[to][1] - points[from][1]);
  };
  // Lengths are checked for the whole outline first, because a side without length has no
  // direction to compare below. Both sides compared there start at point i: pointing the same way
  // means that the outline folds back on itself, while a point in the middle of a straight side is
  // allowed.
  for (int i = 0; i < count; ++i) {
    UV const next = side(i, (i + 1) % count);
    if (std::abs(next.u) < gfx::zeroTol && std::abs(next.v) < gfx::zeroTol)
      return TilePatternMotif::BoundaryZeroSegments;
  }
  for (int i = 0; i < count; ++i)
    if (vecsAreParallel2d(side(i, (i + count - 1) % count).data(), side(i, (i + 1) % count).data()) == 1)
      return TilePatternMotif::BoundaryOverlapAdjSegments;
  return TilePatternMotif::NoProblem;
}

// The application's own test is used when there is an application, and the library's otherwise.
bool polygonsOverlap(Arr<double[2]> const& a, Arr<double[2]> const& b) {
  DLLAccess_HaldorFoundation* const application = DLLAccess_HaldorFoundation::getInstance();
  return application ? application->polygonsOverlap(a, b) : gfx::polygonsOverlap(a, b);
}

}

// A wrong index gives rotation 0 after a warning, so the reference is valid in any case. Through
// the writing variant below, the caller then changes rotation 0.
int const (&TilePatternMotif::getRotationInfo(int index) const)[3] { return m_rotations[checkedRotation(index)]; }
int (&TilePatternMotif::getRotationInfoFW(int index))[3] { return m_rotations[checkedRotation(index)]; }

bool TilePatternMotif::setBoundaryPoint(int index, int x, int y) {
  // Both calls check the same index, so a point is set as a whole or not at all.
  return setBoundaryCoord(index, false, x) && setBoundaryCoord(index, true, y);
}
bool TilePatternMotif::setBoundaryCoord(int index, bool isY, int value) {
  if (index < 0 || index >= m_boundary.size()) return false;
  m_boundary[index][isY] = value;
  return true;
}

void TilePatternMotif::getBouEnvelope(int envelope[2][2]) const {
  for (int i = 0; i < 2; ++i) {
    // Starts from the first point, since starting from 0 would pull the origin into the envelope.
    // An empty outline gives zeros.
    envelope[0][i] = envelope[1][i] = m_boundary.empty() ? 0 : m_boundary[0][i];
    for (auto const& point : m_boundary) {
      envelope[0][i] = std::min(envelope[0][i], point[i]);
      envelope[1][i] = std::max(envelope[1][i], point[i]);
    }
  }
}

// Outlines are compared point by point, so the same shape that starts at another corner is not
// equal.
bool TilePatternMotif::isEqual(TilePatternMotif const& other) const {
  return m_alt45 == other.m_alt45 && std::equal(m_seed, m_seed + 2, other.m_seed) &&
         std::equal(*m_neighShift, *m_neighShift + 4, *other.m_neighShift) &&
         std::equal(*m_rotations, *m_rotations + 24, *other.m_rotations) && m_boundary == other.m_boundary;
}

void TilePatternMotif::synchWith(TilePatternMotif const* other) { *this = other ? *other : TilePatternMotif(); }

// Writes a motif whose outline is already turned and shifted. For the point (3, 2), rotation 5
// with the shift (10, 0) and no m_alt45, the shear gives (3, 5), the opposite side (-3, -5) and
// the shift (7, -5).
void TilePatternMotif::setAsRotated(TilePatternMotif& out, int index) const {
  if (index < 1 || index > 7) {
    dbgWarn(8, "GraphUtil/MeshParquet", "Strange parameters. Resetting them");
    index = 0;
  }
  Turn const* const turns = m_alt45 ? rotations : shears;
  Turn const& turn = turns[index % 4];
  std::int64_t const side = index < 4 ? 1 : -1;
  // Working on a copy lets out be this very motif: the shifts below are still read from the
  // unchanged m_rotations.
  TilePatternMotif turned(*this);
  for (auto& rotation : turned.m_rotations) std::fill_n(rotation, 3, 0);
  // The turn is now part of the outline, so only rotation 0 without a shift may stay on, or it
  // would be applied twice.
  turned.m_rotations[0][0] = 1;
  for (auto& point : turned.m_boundary) {
    std::int64_t const x = point[0], y = point[1];
    point[0] = wrap(side * (turn.xx * x + turn.xy * y) + m_rotations[index][1]);
    point[1] = wrap(side * (turn.yx * x + turn.yy * y) + m_rotations[index][2]);
  }
  out = std::move(turned);
}

TilePatternMotif::PatternProblem TilePatternMotif::isInternalyConsistent() const {
  if (m_boundary.size() < 3) return NotEnoughBorderVertices;
  Arr<double[2]> points;
  makeVec2dPolyFromInt(m_boundary, &points);
  if (PatternProblem const problem = checkBorderSegments(points)) return problem;
  if (isPolygonClockwise(points)) return BoundaryNotCcw;

  double shifts[2][2];
  for (int i = 0; i < 2; ++i) std::copy_n(m_neighShift[i], 2, shifts[i]);
  if (vecIsNull2d(shifts[0]) || vecIsNull2d(shifts[1])) return ZeroNeighShifts;
  // Shifts such as (2, 0) and (4, 0) lie on one line and can't cover the plane.
  if (vecsAreParallel2d(shifts[0], shifts[1]) != 0) return DependentNeigh;

  bool selfIntersects;
  // selfIntersects is set at the very start of the call, before it can return. If the check stops
  // for another reason, such as too many neighbours, the answer is BoundaryNeighInter.
  if (!checkIntersections(&selfIntersects, nullptr)) return selfIntersects ? BoundarySelfInter : BoundaryNeighInter;
  bool const isPlaced =
      std::any_of(m_rotations, m_rotations + 8, [](auto const& rotation) { return rotation[0] != 0; });
  return isPlaced ? NoProblem : AllRotationsOff;
}

// True only if the outline doesn't cross itself and overlaps no neighbour. The outputs tell the
// two failures apart; both stay false when the outline can't be shrunk or there are too many
// neighbours.
bool TilePatternMotif::checkIntersections(bool* selfIntersects, bool* neighbourOverlap) const {
  if (selfIntersects) *selfIntersects = false;
  if (neighbourOverlap) *neighbourOverlap = false;
  Arr<int[2]> corners;
  if (!simplifyBorder(m_boundary, corners)) {
    dbgWarn(8, "GraphUtil/MeshParquet", "Shold not be the case");
    corners = m_boundary;
  }
  Arr<double[2]> outline, shrunk, neighbour;
  makeVec2dPolyFromInt(corners, &outline);
  if (polygonSelfIntersects(outline)) {
    if (selfIntersects) *selfIntersects = true;
    return false;
  }
  // Neighbours may touch.
  if (!offsetPolygon(outline, 0.01, &shrunk)) return false;

  int envelope[2][2], region[2][2];
  getBouEnvelope(envelope);
  // A neighbour that is shifted by more than the tile's size can't reach it. A tile 3 wide with
  // its seed at 0 needs only seeds from -3 to 3 in x. The limits keep the region within int.
  for (int i = 0; i < 2; ++i) {
    std::int64_t const size = std::int64_t(envelope[1][i]) - envelope[0][i];
    region[0][i] = int(std::max<std::int64_t>(m_seed[i] - size, INT_MIN));
    region[1][i] = int(std::min<std::int64_t>(m_seed[i] + size, INT_MAX));
  }
  TilePatternMotifIter nodes;
  int node[2], count = 0;
  for (nodes.init(*this, region, TilePatternMotifIter::NodesInside); nodes.getSeed(node[0], node[1]);
       nodes.increment()) {
    // The tile itself is among the nodes and would overlap itself.
    if (node[0] == m_seed[0] && node[1] == m_seed[1]) continue;
    if (++count > maxNeighbours) return false;
    // Starts afresh from the unshifted outline for each node; otherwise the shifts would add up.
    neighbour = shrunk;
    for (auto& point : neighbour)
      for (int i = 0; i < 2; ++i) point[i] += double(node[i]) - m_seed[i];
    if (!polygonsOverlap(neighbour, shrunk)) continue;
    if (neighbourOverlap) *neighbourOverlap = true;
    return false;
  }
  return true;
}

// Drops points in the middle of straight sides, and answers false, leaving out as it was, when a
// side has no length or runs back over the one before. Fewer than four points are copied
// unchecked, and true then means just that there are three.
bool TilePatternMotif::simplifyBorder(Arr<int[2]> const& in, Arr<int[2]>& out) {
  if (in.size() < 4) {
    out = in;
    return in.size() == 3;
  }
  Arr<int[2]> corners;
  Side const first(in[0], in[1]);
  if (!first.hasLength()) return false;
  corners.append(in[0]);
  corners.append(in[1]);
  for (int i = 2; i < in.size(); ++i) {
    int const last = corners.size() - 1;
    Side const next(corners[last], in[i]);
    if (!next.hasLength()) return false;
    Course const course = courseOf({corners[last - 1], corners[last]}, next);
    if (course == Course::Back) return false;
    // The new point takes the place of the last corner and so lengthens its side: after (0, 0) and
    // (2, 0), the point (4, 0) leaves (0, 0) and (4, 0).
    if (course == Course::StraightOn) corners.removeLast();
    corners.append(in[i]);
  }

  // The outline closes: there may be corners on a straight side at its end and at its beginning.
  int const last = corners.size() - 1;
  if (last < 2) return false;
  Side const before(corners[last - 1], corners[last]);
  Course const atLast = courseOf(before, {corners[last], corners[0]});
  if (atLast == Course::Back) return false;
  if (atLast == Course::StraightOn) corners.removeLast();
  if (corners.size() < 3) return false;
  Course const atFirst = atLast == Course::StraightOn ? courseOf(before, first) : Course::Turns;
  if (atFirst == Course::Back) return false;
  if (atFirst == Course::StraightOn) corners.remove(0);
  out.swap(corners);
  return true;
}

// Puts a point at each grid place that a side passes through, and tells whether a side was split.
// Points without a side between them are merged. The result is built apart, so in and out may be
// the same array.
bool TilePatternMotif::extendBoundary(Arr<int[2]> const& in, Arr<int[2]>& out) {
  Arr<int[2]> points;
  bool isSplit = false;
  for (int i = 0; i < in.size(); ++i) {
    Side const side(in[i], in[(i + 1) % in.size()]);
    if (!side.hasLength()) {
      dbgWarn(8, "GraphUtil/MeshParquet", "Boundary with zero length segment");
      continue;
    }
    // The greatest common divisor is the number of grid steps: from (0, 0) to (4, 2) it is 2,
    // which gives (0, 0) and (2, 1). The end point is added by the next side. Sides with more than
    // maxSteps stay whole.
    std::int64_t steps = std::gcd(side.x, side.y);
    if (steps > maxSteps) steps = 1;
    isSplit |= steps > 1;
    for (std::int64_t k = 0; k < steps; ++k) {
      int* const point = *points.extend();
      point[0] = int(in[i][0] + side.x / steps * k);
      point[1] = int(in[i][1] + side.y / steps * k);
    }
  }
  out.swap(points);
  return isSplit;
}

void TilePatternMotif::dump(ADumpContext& out) const {
  out.printf("TilePatternMotif...\n");
  auto const indent = out.addIndent(3);
  out.printf("m_alt45=%d m_seed=<%d %d>, m_neighShift=<%d %d> and <%d %d>\n", m_alt45, m_seed[0], m_seed[1],
             m_neighShift[0][0], m_neighShift[0][1], m_neighShift[1][0], m_neighShift[1][1]);
  out.printf("m_boundary with %d elements\n", m_boundary.size());
  for (int i = 0; i < m_boundary.size(); ++i)
    out.printf("%s%d)=<%d %d>  ", i == 0 ? "   " : "", i, m_boundary[i][0], m_boundary[i][1]);
  if (!m_boundary.empty()) out.printf("\n");
  out.printf("rotations...\n");
  bool isPlaced = false;
  // Lists the active rotations from 7 down to 0, and notes whether there was one for the line
  // after the loop.
  for (int i = 7; i >= 0; --i) {
    if (!m_rotations[i][0]) continue;
    out.printf("   %d) with shifts %d and %d\n", i, m_rotations[i][1], m_rotations[i][2]);
    isPlaced = true;
  }
  if (!isPlaced) out.printf("   no active rotations\n");
}
