/*
 * Keeps one loop of a face and answers for its envelope, its area, and whether points or another
 * loop lie in it. The area and the point tests here see the loop as a polygon through the edge
 * points, whose sides forEachSide hands to a visitor in loop order. While pntInsidePolygon counts
 * crossings, it can also cut a box round the point through FreeBox, side by side.
 * calculateEnvelope follows the curves instead, and leaves the stored envelope alone.
 */
#include "GNodes/Faces/GEdgeLoop.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>

DEFINE_STORED_CLASS(GEdgeLoop) {
  list.base<GEdgeBase>();
  list.version(2);
  list.member("m_nextLoop", &GEdgeLoop::m_nextLoop, gfx::Mark::NextInChain);
  list.reference("m_pFace", &GEdgeLoop::m_pFace, gfx::Mark::Inside);
  list.reference("m_next", &GEdgeLoop::m_next, gfx::Mark::Inside);
  list.reference("m_prev", &GEdgeLoop::m_prev, gfx::Mark::Inside);
  list.member("m_Envelope", &GEdgeLoop::m_Envelope);
  list.member("m_open", &GEdgeLoop::m_open);
  list.removed<Owner<Envelope>>("m_pEnvelope", [](GEdgeLoop& loop, Owner<Envelope>& envelope) {
    if (envelope && envelope->isSet()) loop.m_Envelope = *envelope;
  });
}

GEdgeLoop::GEdgeLoop(GFace* face, bool open) : m_pFace(face), m_open(open) {}
GEdgeLoop::GEdgeLoop(GEdgeLoop const& other, GFace* face) : GEdgeBase(other), m_pFace(face), m_open(other.m_open) {}

// A face may have any number of loops, so the chain is taken apart without recursion.
GEdgeLoop::~GEdgeLoop() {
  for (Owner<GEdgeLoop> loop = std::move(m_nextLoop); loop;) {
    // Assigning to loop destroys the old one. Its m_nextLoop has to be empty by then, or the
    // destructors would nest after all.
    Owner<GEdgeLoop> next = std::move(loop->m_nextLoop);
    loop = std::move(next);
  }
}

GEdge* GEdgeLoop::getFirstEdge() {
  if (m_next && !m_next->isLoop()) return static_cast<GEdge*>(m_next);
  dbgCrash("GNodes/GEdge");
  return nullptr;
}

void GEdgeLoop::invalidateFacets() {
  if (m_pFace) m_pFace->freeViewSpecificData();
}

// The envelope

Err GEdgeLoop::getEnvelope(Envelope* env) const {
  if (!env) {
    dbgWarn(5, "GNodes/GEdge", "Invalid input for GEdgeLoop::getEnvelope.");
    return ErrInvalidInput;
  }
  *env = m_Envelope;
  return isEnvelopeSet() ? ErrNone : ErrFailed;
}

void GEdgeLoop::unsetEnvelope() {
  unsetChainsWithEnvelopes();
  m_Envelope.unset();
}

void GEdgeLoop::calculateEnvelope(Envelope* env) const {
  if (!env) return;
  env->unset();
  if (!m_pFace) return dbgWarn(8, "GNodes/GEdge", "GEdgeLoop has no face.");
  for (ConstGEdgeIter it(this); !it.isDone(); it.increment()) {
    int const side = it.data()->whichFace(m_pFace);
    Envelope ofEdge;
    if (side < 0) dbgWarn(5, "GNodes/GEdge", "Internal error in GEdgeLoop::calculateEnvelope.");
    else it.data()->calculateEnvelope(side, &ofEdge);
    env->updateEnvelopeForEnv(ofEdge);
  }
}

// The polygon

void GEdgeLoop::getFirstPnt(double uv[2]) const {
  GEdge const* const edge = getFirstEdge();
  int const side = edge && m_pFace ? edge->whichFace(m_pFace) : -1;
  if (side < 0) return dbgWarn(8, "GNodes/GEdge", "Invalid GEdgeLoop.");
  std::copy_n(edge->getEdgePnt(0).uv[side], 2, uv);
}

// Calls visit(a, b, edge) for each side of the polygon, the closing one included. Where edges join, a and b are the
// same. False when there is no polygon.
template<class Visit> bool GEdgeLoop::forEachSide(Visit const& visit) const {
  ConstGEdgeIter it(this);
  if (it.isDone()) {
    dbgWarn(8, "GNodes/GEdge", "Invalid number of the GEdgeLoop points [0].");
    return false;
  }
  while (!it.isDone() && it.data()->numEdgePnts() < 2) it.increment();
  if (it.isDone()) {
    dbgWarn(8, "GNodes/GEdge", "Invalid number of the GEdgeLoop points [1].");
    return false;
  }
  double const *first = nullptr, *previous = nullptr;
  GEdge const* last = nullptr;
  for (; !it.isDone(); it.increment()) {
    int const side = it.data()->whichFace(m_pFace);
    if (side < 0) break;  // the ring is broken here
    last = it.data();
    bool const isFlipped = last->isFlippedOnFace(side);
    for (int i = 0, n = last->numEdgePnts(); i < n; ++i) {
      // A flipped edge of 4 points is read as 3, 2, 1, 0, so the sides keep running along the
      // loop.
      double const* const point = last->getEdgePnt(isFlipped ? n - 1 - i : i).uv[side];
      if (previous) visit(previous, point, *last);
      else first = point;
      previous = point;
    }
  }
  if (previous) visit(previous, first, *last);
  return previous != nullptr;
}

namespace {

// A rectangle round the point q that is cut down until no side of a polygon runs through it.
class FreeBox {
public:
  // The caller's box is cut in place, box[0] being the lower corner and box[1] the upper. A
  // FreeBox holds no state of its own, so cuts add up over several objects on one box.
  FreeBox(double (*box)[2], double const q[2], double const (*metric)[2])
    : m_lo(box[0]), m_hi(box[1]), m_q(q), m_metric(metric) {}

  void cutAtVertex(double const p[2]) {
    for (int c : {0, 1})
      if (p[c] < m_lo[c] + tol || p[c] > m_hi[c] - tol) return;
    double cost[2];
    for (int c : {0, 1}) {
      double const extent = m_hi[c] - m_lo[c];
      double const removed = p[c] >= m_q[c] ? m_hi[c] - p[c] : p[c] - m_lo[c];
      // The cut that loses less area wins. In a box 0..10 by 0..4 with q = (5, 2), the vertex (8,
      // 3) costs 2 * 4 = 8 in u and 1 * 10 = 10 in v, so the upper u becomes 8.
      cost[c] = extent < tol ? gfx::noValue : std::min(removed, extent) * (m_hi[1 - c] - m_lo[1 - c]);
    }
    if (std::min(cost[0], cost[1]) >= gfx::noValue) return;
    int const c = cost[0] <= cost[1] ? 0 : 1;
    (p[c] >= m_q[c] ? m_hi : m_lo)[c] = p[c];
  }

  // offset: to keep from the side; 0 for none
  void cutAtSide(double const a[2], double const b[2], double offset) {
    // The order matters: the slanted case counts on a side that is parallel to no axis and not
    // wholly beyond one border.
    if (!cutAtLevelSide(a, b) && !cutAtSideOutside(a, b, offset)) cutAtSlantedSide(a, b, offset);
  }

private:
  static constexpr double tol = gfx::zeroTol;

  // These two answer whether they were the right ones for the side.
  bool cutAtLevelSide(double const a[2], double const b[2]) {
    int const c = std::abs(a[0] - b[0]) <= tol ? 0 : 1;
    if (std::abs(a[c] - b[c]) > tol) return false;
    double const middle = (m_lo[1 - c] + m_hi[1 - c]) / 2;
    // A side with both ends in the same half of the box either misses it or ends inside it, and
    // such an end is left to cutAtVertex.
    if (std::abs(m_lo[c] - m_hi[c]) < tol || (a[1 - c] < middle) == (b[1 - c] < middle)) return true;
    // When q is within tol of the side, both cuts can apply and the box shrinks to no width here.
    if (a[c] + tol > m_q[c] && a[c] < m_hi[c]) m_hi[c] = a[c];
    if (m_q[c] > a[c] - tol && a[c] > m_lo[c]) m_lo[c] = a[c];
    return true;
  }

  int whereIs(double const a[2], double const b[2], int c) const {  // -1 below the box, 1 above it
    return std::max(a[c], b[c]) < m_lo[c] + tol ? -1 : std::min(a[c], b[c]) > m_hi[c] - tol ? 1 : 0;
  }

  bool cutAtSideOutside(double const a[2], double const b[2], double offset) {
    int const c = whereIs(a, b, 0) ? 0 : 1, where = whereIs(a, b, c);
    if (!where) return false;
    if (offset == 0) return true;
    double x = offset * offset;
    // The metric holds squared scales: an offset of 0.2 with an entry of 4 gives x = 0.01, thus
    // 0.1 in this coordinate.
    if (m_metric && std::abs(m_metric[c][c]) > 1e-18) x /= m_metric[c][c];
    double const gap = (where < 0 ? m_lo : m_hi)[c] - a[c];
    if (gap * gap > x || whereIs(a, b, 1 - c)) return true;
    double const inwards = gfx::guardedSqrt(x + tol);
    // The border stops at q, so that the box doesn't lose it.
    if (where < 0) m_lo[c] = std::min(m_lo[c] + inwards, m_q[c]);
    else m_hi[c] = std::max(m_hi[c] - inwards, m_q[c]);
    return true;
  }

  // Cuts where the side meets the diagonal through q that it crosses more steeply.
  void cutAtSlantedSide(double const a[2], double const b[2], double offset) {
    double const d[2] = {b[0] - a[0], b[1] - a[1]};
    // The choice of s makes den the larger of the two possible values. For q = (1, 1) and the side
    // from (0, 4) to (4, 0), s is 1, den -8 and t 0.5, so p = (2, 2). A box 0..3 both ways then
    // becomes 0..2, its corner touching the side.
    double const s = std::abs(d[0] + d[1]) <= std::abs(d[1] - d[0]) ? 1 : -1;
    double const den = d[1] - s * d[0];
    if (std::abs(den) < tol) return;
    double const t = (m_q[1] - s * m_q[0] - (a[1] - s * a[0])) / den;
    double p[2] = {a[0] + t * d[0], a[1] + t * d[1]};
    if (!clip(p, a, d)) return;

    if (offset != 0) {  // back towards q
      double const w[2] = {p[0] - m_q[0], p[1] - m_q[1]};
      // An offset of 0.5 at a distance of 2 moves p a quarter of the way. The limit of 1 keeps it
      // from passing q.
      double const part = std::min(offset / gfx::guardedSqrt(vecDot2d(w, w, m_metric) + tol), 1.0);
      for (int c : {0, 1}) p[c] -= part * w[c];
    }

    // Settled before the first cut, which moves a border and would otherwise change the answer for
    // the other coordinate. A p on a border cuts only across the other direction.
    bool inside[2], onBorder[2];
    for (int c : {0, 1}) {
      inside[c] = m_lo[c] + tol < p[c] && p[c] < m_hi[c] - tol;
      onBorder[c] = std::abs(p[c] - m_lo[c]) <= tol || std::abs(p[c] - m_hi[c]) <= tol;
    }
    if (inside[0] && (inside[1] || onBorder[1])) {
      if (p[0] < m_q[0] + tol) m_lo[0] = p[0];
      if (p[0] > m_q[0] - tol) m_hi[0] = p[0];
    }
    if (inside[1] && (inside[0] || onBorder[0])) (p[1] < m_q[1] + tol ? m_lo : m_hi)[1] = p[1];
  }

  // Moves p along the side a + t d to the border of the box. False: the side passes the box by.
  bool clip(double p[2], double const a[2], double const d[2]) const {
    bool isOut[2];
    for (int c : {0, 1}) isOut[c] = p[c] < m_lo[c] + tol || p[c] > m_hi[c] + tol;
    if (isOut[0] && isOut[1]) return false;
    for (int c : {0, 1}) {
      if (!isOut[c] || std::abs(d[c]) < tol) continue;
      double const bound = p[c] < m_lo[c] + tol ? m_lo[c] : m_hi[c];
      // From a = (0, 1) with d = (8, 2), an upper bound of 4 in u gives t = 0.5 and p = (4, 2). A
      // t outside 0 to 1 means that the side ends before the border.
      double const t = (bound - a[c]) / d[c];
      if (t < -tol || t > 1 + tol) return false;
      p[c] = bound;
      p[1 - c] = a[1 - c] + t * d[1 - c];
      if (p[1 - c] >= m_hi[1 - c] || p[1 - c] <= m_lo[1 - c]) return false;
    }
    return true;
  }

  double* const m_lo;
  double* const m_hi;
  double const* const m_q;
  double const (*const m_metric)[2];
};

}

bool GEdgeLoop::pntInsidePolygon(double const pnt[2], double (*box)[2], double const* offset,
                                 double const (*metric)[2]) const {
  // Each crossing of the ray toggles the answer. The ends of a counted side are on different sides
  // of the ray, so the division never meets a[1] == b[1], and the empty sides where edges join
  // don't count. For pnt (3, 1), the side from (0, 0) to (2, 2) is crossed at u = 1 and counts.
  bool inside = false, isFirst = true;
  forEachSide([&](double const* a, double const* b, GEdge const& edge) {
    // a ray towards smaller u; a point level with it counts as above
    if ((a[1] >= pnt[1]) == (pnt[1] > b[1]) && pnt[0] > a[0] + (pnt[1] - a[1]) * (a[0] - b[0]) / (a[1] - b[1]))
      inside = !inside;
    if (!box) return;
    FreeBox free(box, pnt, metric);
    // Later sides begin where the one before ended, so only the very first a needs a cut. Vertices
    // go before the side because cutAtSide leaves ends inside the box to them.
    if (std::exchange(isFirst, false)) free.cutAtVertex(a);
    free.cutAtVertex(b);
    // An edge of two points is straight, so the polygon is its curve there; other edges may bulge
    // away from it and keep the offset.
    free.cutAtSide(a, b, offset && edge.numEdgePnts() != 2 ? *offset : 0);
  });
  return inside;
}

bool GEdgeLoop::pntOnPolygon(double const pnt[2], double tol) const {
  bool isOn = false;
  forEachSide([&](double const* a, double const* b, GEdge const&) {
    if (isOn) return;
    // Also limits the overrun at the ends, as tol below is a share of the side's length: on a side
    // 100 long, 0.01 would allow 1 whole unit.
    for (int c : {0, 1})
      if (std::min(a[c], b[c]) > pnt[c] + tol || std::max(a[c], b[c]) < pnt[c] - tol) return;
    double const d[2] = {b[0] - a[0], b[1] - a[1]};
    double t;
    isOn = projectPointToLine2d(a, d, pnt, &t) <= tol && t >= -tol && t <= 1 + tol;
  });
  return isOn;
}

double GEdgeLoop::signedAreaOfPolygonWRTCoordSys() const {
  double area = 0;
  // Sums the trapezoids between each side and the v axis. The unit square run counterclockwise
  // gives 1, clockwise -1; without a polygon the sum stays 0.
  forEachSide([&](double const* a, double const* b, GEdge const&) { area += (b[1] - a[1]) * (b[0] + a[0]) / 2; });
  return area;
}

Err GEdgeLoop::containsLoop(GEdgeLoop const* other, double tol, bool* contains) const {
  if (!other) {
    dbgWarn(5, "GNodes/GEdge", "Invalid input for GEdgeLoop::containsLoop.");
    return ErrInvalidInput;
  }
  if (contains) *contains = false;
  if (other == this) return ErrNotAvailable;
  if (!other->m_pFace) {
    dbgWarn(5, "GNodes/GEdge", "Null face in GEdgeLoop::containsLoop.");
    return ErrInvalidInput;
  }
  for (ConstGEdgeIter it(other); !it.isDone(); it.increment()) {
    int const side = it.data()->whichFace(other->m_pFace);
    if (side < 0) return ErrFailed;
    for (int i = 0, n = it.data()->numEdgePnts(); i < n; ++i) {
      // The first point with a clear place decides for the whole loop, so the two loops must not
      // cross. Any place but 0 and 1 passes the question on to the next point. As contains is
      // false after an error too, the caller has to look at the returned Err.
      int const place = classifyPnt(it.data()->getEdgePnt(i).uv[side], std::max(tol, gfx::zeroTol));
      if (place != 0 && place != 1) continue;
      if (contains) *contains = place == 1;
      return ErrNone;
    }
  }
  return ErrUndecided;
}
