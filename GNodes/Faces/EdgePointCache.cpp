/*
 * Computes points between the stored points of an edge and keeps them for later requests.
 * refine(m) has to succeed before getUV or getXYZ is called with the same m. It interpolates
 * missing places with Hermite weights, lets the edge refine them and merges them with the kept
 * ones. A planar side stores nothing: its (u, v) are projected from the point in space that the
 * other side gives.
 */
#include "GNodes/Faces/EdgePointCache.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeViewSpecificData.h"
#include "GNodes/Faces/GFace.h"
#include "gensrc/DebugModes.h"
#include "platform/numerics/SplineMath.h"
#include <algorithm>
#include <array>
#include <bit>

static HermiteWeights computeWeights(double t) {
  double value[4], derivative[4];
  evalHermitePolynomials(t, value, derivative);
  // Brings the weights into the order that sum expects, with each tangent right after its value.
  for (double* weights : {value, derivative}) std::swap(weights[1], weights[2]);
  HermiteWeights result;
  std::copy_n(value, 4, result.value);
  std::copy_n(derivative, 4, result.derivative);
  return result;
}

HermiteWeights HermiteWeights::at(int j, int m) {
  constexpr int n = 24;
  static std::array<HermiteWeights, n> const table = [] {
    std::array<HermiteWeights, n> weights;
    for (int i = 0; i < n; ++i) weights[std::size_t(i)] = computeWeights(double(i) / n);
    return weights;
  }();
  // Step 3 of 8 is entry 3 * 24 / 8 = 9. An m that doesn't divide 24, such as 5, is computed each
  // time.
  return n % m == 0 ? table[std::size_t(j * n / m)] : computeWeights(double(j) / m);
}

EdgePointCache::EdgePointCache(GEdge const& edge) {
  m_isPlanar[0] = edge.getFace(0)->isPlanar();
  // With two planar faces side 1 counts as not planar, because one side has to keep the points.
  m_isPlanar[1] = !m_isPlanar[0] && edge.getFace(1)->isPlanar();
}

std::uint32_t EdgePointCache::placesOf(int m) {
  std::uint32_t places = 0;
  // For m = 4 this sets bits 6, 12 and 18. Bit 0 stays clear, as the edge's own points stand
  // there.
  for (int j = 1; j < m; ++j) places |= 1u << (j * numPlaces / m);
  return places;
}

Err EdgePointCache::refine(GEdge const& edge, GEdgeViewSpecificData& data, int m) {
  std::uint32_t const places = m_places | placesOf(m);
  if (places == m_places) return ErrNone;
  int const numSegments = edge.numEdgePnts() - 1, first = keptSide();
  Arr<double[2]> points[2];
  for (int side : {0, 1})
    if (!m_isPlanar[side]) points[side].reserve(numSegments * std::popcount(places));

  int numTaken = 0;  // of the points that are there already
  for (int seg = 0; seg < numSegments; ++seg)
    for (int place = 1; place < numPlaces; ++place) {
      if (!(places >> place & 1)) continue;
      bool const isKept = m_places >> place & 1;
      double uv[2][2], duv[2];
      if (!isKept) {
        HermiteWeights const weights = HermiteWeights::at(place, numPlaces);
        for (int side : {0, 1})
          for (int coord : {0, 1}) {
            if (m_isPlanar[side]) continue;
            // Each edge point has two coefficients, so a segment's four begin at 2 * seg and the
            // last two serve the next segment as well.
            double const* const coefficients = &data.getHermiteCoefficients(side, coord)[2 * seg];
            uv[side][coord] = HermiteWeights::sum(weights.value, coefficients);
            if (side == first) duv[coord] = HermiteWeights::sum(weights.derivative, coefficients);
          }
        // A separate loop, because the projection needs the finished (u, v) of the other side,
        // whichever side is planar.
        for (int side : {0, 1})
          if (m_isPlanar[side]) {
            double xyz[3] = {};
            edge.getFace(1 - side)->evaluate(uv[1 - side], xyz, nullptr, nullptr);
            edge.getFace(side)->projectPoint(xyz, uv[side]);
          }
        Err const err =
            edge.evalRefinedEdgePointForGraphics(uv[0], uv[1], first == 0 ? duv : nullptr, first == 1 ? duv : nullptr);
        // The members are still untouched here, so after a failure the cache serves what it served
        // before.
        if (err != ErrNone) return err;
      }
      // Old and new points are merged in the order of segment and place. The kept ones lie in that
      // same order, so a running count finds the next.
      for (int side : {0, 1})
        if (!m_isPlanar[side]) points[side].append(isKept ? m_points[side][numTaken] : uv[side]);
      numTaken += isKept;
    }
  for (int side : {0, 1}) m_points[side].swap(points[side]);
  m_places = places;
  return ErrNone;
}

double const* EdgePointCache::getKeptUV(GEdge const& edge, int side, int m, int k) const {
  // With m = 4 and k = 6, seg is 1 and place is 2 * 24 / 4 = 12. If places 6, 12 and 18 are kept,
  // one comes before it, and the index is 1 * 3 + 1 = 4.
  int const seg = k / m, place = k % m * numPlaces / m;
  if (place == 0) return edge.getEdgePnt(seg).uv[side];
  int const numBefore = std::popcount(m_places & ((1u << place) - 1));
  return m_points[side][seg * std::popcount(m_places) + numBefore];
}

void EdgePointCache::getXYZ(GEdge const& edge, int m, int k, double xyz[3]) const {
  int const side = keptSide();
  edge.getFace(side)->evaluate(getKeptUV(edge, side, m, k), xyz, nullptr, nullptr);
}

void EdgePointCache::getUV(GEdge const& edge, int side, int m, int k, double uv[2]) const {
  if (!m_isPlanar[side]) {
    std::copy_n(getKeptUV(edge, side, m, k), 2, uv);
    return;
  }
  double xyz[3] = {};
  getXYZ(edge, m, k, xyz);
  edge.getFace(side)->projectPoint(xyz, uv);
}

int EdgePointCache::getMemorySize() const {
  bool const isExact = DebugModes::RealArrSizesInGEdgeViewSpecificData.isOn();
  std::size_t size = sizeof(*this);
  for (auto const& points : m_points)
    size += isExact ? points.memorySize() : std::size_t(points.size()) * sizeof(points[0]);
  return int(size);
}
