/*
 * Walks the nodes of a motif whose tiles matter for a region. init turns the region into bounds
 * for the nodes themselves and picks one of two walks: a single row of nodes, set up by startRun,
 * or parallel lines, searched by findLine. After that, getSeed reads the present node and
 * increment moves on, until isDone. init must come first; reset returns to the node it found.
 */
#include "GraphUtil/TilePatterns/TilePatternMotifIter.h"
#include "GraphUtil/TilePatterns/TilePatternMotif.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using Number = std::int64_t;
// A line's number times m_skew can exceed 64 bits.
__extension__ typedef __int128 Product;

Number floorDivide(Number a, Number b) {  // b > 0
  return a / b - (a % b < 0);
}

// the first number from low on that lies whole steps away from place
Number firstFrom(Number low, Product place, Number step) {
  // The remainder has the sign of low - place, hence the two cases below. With place 5 and step 3,
  // low 7 gives 2 and so 8; low 1 gives -1 and so 2.
  Number const beyond = Number((low - place) % step);
  return beyond > 0 ? low + step - beyond : low - beyond;
}

// u * a + v * b, their greatest common divisor
Number extendedGcd(Number a, Number b, Number* u, Number* v) {
  if (b == 0) {
    *u = a < 0 ? -1 : 1;
    *v = 0;
    return std::abs(a);
  }
  // u and v change places with a and b; the next line then corrects v for the multiple of b that a
  // % b dropped.
  Number const gcd = extendedGcd(b, a % b, v, u);
  *v -= a / b * *u;
  return gcd;
}

}

bool TilePatternMotifIter::init(TilePatternMotif const& motif, int const region[2][2], IterationPurpose purpose) {
  // Every early return thus leaves an iterator that is done.
  m_state = NoNodes;
  if (region[1][0] <= region[0][0] || region[1][1] <= region[0][1]) return false;
  int envelope[2][2];
  motif.getBouEnvelope(envelope);
  Number shifts[2][2];
  for (int i = 0; i < 2; ++i) {
    m_seed[i] = motif.getSeedCoord()[i];
    // For a region from 0 to 10 and a tile reaching from -1 to 1, TilesInside allows nodes from 1
    // to 9, TilesTouching from -1 to 11.
    m_low[i] = Number(region[0][i]) - (purpose == TilesInside     ? envelope[0][i]
                                       : purpose == TilesTouching ? envelope[1][i]
                                                                  : 0);
    m_high[i] = Number(region[1][i]) - (purpose == TilesInside     ? envelope[1][i]
                                        : purpose == TilesTouching ? envelope[0][i]
                                                                   : 0);
    int const(&shift)[2] = motif.getNeighborShift(i);
    Number const sign = shift[0] < 0 ? -1 : 1;
    for (int k = 0; k < 2; ++k) shifts[i][k] = sign * shift[k];
  }
  auto const &a = shifts[0], &b = shifts[1];
  if (purpose == SeedOnly) {
    // With the seed as its own bounds, startRun accepts it wherever it lies.
    std::copy_n(m_seed, 2, m_low);
    std::copy_n(m_seed, 2, m_high);
    return startRun({0, 0});
  }

  Product const area = Product(a[0]) * b[1] - Product(a[1]) * b[0];
  if (area == 0) {  // all nodes lie in a row
    if (a[0] == 0 && a[1] == 0) return startRun(b);
    if (b[0] == 0 && b[1] == 0) return startRun(a);
    if (a[0] == 0) return startRun({0, std::gcd(a[1], b[1])});
    // Parallel shifts combine to their common step: (4,2) and (6,3) give (2,1).
    Number const gcd = std::gcd(a[0], b[0]);
    return startRun({gcd, Number(Product(gcd) * a[1] / a[0])});
  }

  // A shift along an axis gives lines along it; else the lines are upright.
  m_isRun = false;
  m_across = a[1] == 0 || b[1] == 0 ? 1 : 0;
  int const along = 1 - m_across;
  Number u, v;
  m_step[m_across] = extendedGcd(a[m_across], b[m_across], &u, &v);
  m_step[along] = Number((area < 0 ? -area : area) / m_step[m_across]);
  m_skew = Number((Product(u) * a[along] + Product(v) * b[along]) % m_step[along]);
  m_current[m_across] = firstFrom(m_low[m_across], m_seed[m_across], m_step[m_across]);
  m_done = !findLine();
  if (!m_done) m_state = Running;
  std::copy_n(m_current, 2, m_start);
  return true;
}

// Nodes in one row, n steps from the seed
bool TilePatternMotifIter::startRun(Number const (&step)[2]) {
  Number first = 0, last = 0;
  bool isBounded = false;
  m_isRun = m_done = true;
  for (int i = 0; i < 2; ++i) {
    m_step[i] = step[i];
    if (step[i] == 0) {
      if (m_seed[i] < m_low[i] || m_seed[i] > m_high[i]) return false;
      continue;
    }
    Number const size = std::abs(step[i]);
    // How many steps fit on either side of the seed. A negative step swaps the two ends, and the
    // ranges of both axes are then intersected.
    Number from = -floorDivide(m_seed[i] - m_low[i], size), to = floorDivide(m_high[i] - m_seed[i], size);
    if (step[i] < 0) from = -std::exchange(to, -from);
    first = isBounded ? std::max(first, from) : from;
    last = isBounded ? std::min(last, to) : to;
    isBounded = true;
  }
  if (first > last) return false;
  for (int i = 0; i < 2; ++i) m_current[i] = m_start[i] = m_seed[i] + first * step[i];
  m_done = false;
  m_state = Running;
  return true;
}

// Goes on to the first line, from the present one on, that has a node in the region, and to that node.
bool TilePatternMotifIter::findLine() {
  int const along = 1 - m_across;
  for (; m_current[m_across] <= m_high[m_across]; m_current[m_across] += m_step[m_across]) {
    // Counted from the seed, and negative before it, so skipped lines add up correctly in the
    // skew.
    Number const line = (m_current[m_across] - m_seed[m_across]) / m_step[m_across];
    m_current[along] = firstFrom(m_low[along], m_seed[along] + Product(line) * m_skew, m_step[along]);
    if (m_current[along] <= m_high[along]) return true;
  }
  return false;
}

bool TilePatternMotifIter::getSeed(int& x, int& y) const {
  if (isDone()) return false;
  x = int(m_current[0]);
  y = int(m_current[1]);
  return true;
}

void TilePatternMotifIter::increment() {
  if (isDone()) return;
  if (m_isRun) {
    for (int i = 0; i < 2; ++i) {
      m_current[i] += m_step[i];
      m_done |= m_current[i] < m_low[i] || m_current[i] > m_high[i];
    }
    // A step of zero never leaves the bounds, so the lone seed has to end the walk here.
    m_done |= m_step[0] == 0 && m_step[1] == 0;
    return;
  }
  int const along = 1 - m_across;
  m_current[along] += m_step[along];
  if (m_current[along] <= m_high[along]) return;
  // Without this step findLine would find the same line again.
  m_current[m_across] += m_step[m_across];
  m_done = !findLine();
}

void TilePatternMotifIter::reset() {
  // m_state still tells whether init found a node; if not, the walk stays done.
  m_done = m_state != Running;
  std::copy_n(m_start, 2, m_current);
}
