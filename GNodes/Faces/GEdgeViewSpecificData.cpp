/*
 * Decides how finely an edge is divided at a level of detail and computes points between its own.
 * calcEdgeTessIncr answers with a step: above 1 points may be left out, below -1 each segment is
 * split into that many parts. The results of analyze(), which does its work once per object, steer
 * both the levels and the source of the points, so it has to run before they are read. writePoints
 * chooses that source, the point cache or cubics through the edge points, and the
 * getTessellationPoints functions only say where the points go.
 */
#include "GNodes/Faces/GEdgeViewSpecificData.h"
#include "GNodes/Faces/EdgePointCache.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Tree/ViewSpecificDataScope.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/HermitePiece.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

using Scope = ViewSpecificDataScope<GEdgeViewSpecificData>;

// Two points have nothing between them to refine.
static bool isCurved(GEdge const& edge) { return edge.numEdgePnts() > 2; }

GEdgeViewSpecificData* GEdgeViewSpecificData::createGEdgeViewSpecificData(GEdge const& edge) {
  return new GEdgeViewSpecificData(edge);
}

// m_lodMax keeps this starting value if analyze() finds no face to measure on.
GEdgeViewSpecificData::GEdgeViewSpecificData(GEdge const& edge)
  : GNodeViewSpecificData(&edge), m_lodMax(unsigned(LODManager::getMaxEdgeLod())) {
  if (!isCurved(edge))
    dbgWarn(8, "GNodes/GEdgeViewSpecificData",
            "GEdgeViewSpecificDataImpl::GEdgeViewSpecificDataImpl() called for a two-point edge");
  updateMemorySize();
}

GEdgeViewSpecificData::~GEdgeViewSpecificData() = default;

GEdge const& GEdgeViewSpecificData::edge() const { return static_cast<GEdge const&>(*getGNode()); }

// The size is a stored sum, so this must run again after the cache or the coefficients have grown;
// writePoints does it last.
void GEdgeViewSpecificData::updateMemorySize() {
  bool const isExact = DebugModes::RealArrSizesInGEdgeViewSpecificData.isOn();
  std::size_t size = sizeof(*this) + (m_pPointCache ? std::size_t(m_pPointCache->getMemorySize()) : 0);
  for (auto const& side : m_hermiteCoeffs)
    for (Arr<double> const& coeffs : side)
      size += isExact ? coeffs.memorySize() : std::size_t(coeffs.size()) * sizeof(double);
  m_memorySize = int(size);
}

// How strongly the polyline through the edge points bends tells how fine the edge has to be at which level.
void GEdgeViewSpecificData::analyze() {
  if (m_isAnalyzed) return;
  // Set before the work, so that an edge without faces isn't tried again either.
  m_isAnalyzed = 1;
  int const n = edge().numEdgePnts();
  GFace const* const faces[2] = {edge().getFace(0), edge().getFace(1)};
  int const evaluated = faces[0] ? 0 : 1;
  if (!faces[evaluated]) return;

  bool isStraight[2];  // in the (u, v) of the face
  for (int side : {0, 1}) {
    double const *const first = edge().getEdgePnt(0).uv[side], *const last = edge().getEdgePnt(n - 1).uv[side];
    double dir[2] = {last[0] - first[0], last[1] - first[1]};
    vecUnit2d(dir, dir);
    isStraight[side] = faces[side] != nullptr;
    for (int i = 1; i < n && isStraight[side]; ++i) {
      double const* const uv = edge().getEdgePnt(i).uv[side];
      // The cross product with the unit vector dir is the distance from the line between the ends.
      // From (0, 0) to (3, 4), dir is (0.6, 0.8), and the point (1, 1) is 0.2 off, so the edge
      // isn't straight.
      isStraight[side] = std::abs((uv[0] - first[0]) * dir[1] - (uv[1] - first[1]) * dir[0]) < gfx::zeroTol;
    }
  }

  double maxDeviation2 = 0, minCos = 1;
  XYZ points[3];  // the last three, by turns
  for (int i = 0; i < n; ++i) {
    XYZ& point = points[i % 3];
    faces[evaluated]->evaluate(edge().getEdgePnt(i).uv[evaluated], point.data(), nullptr, nullptr);
    if (i < 2) continue;
    XYZ const &middle = points[(i - 1) % 3], &first = points[(i - 2) % 3];
    XYZ const before = middle - first, after = point - middle, chord = point - first;
    // Squared distance of the middle point from the chord: (0, 0), (1, 1), (2, 0) give a cross
    // product of length 2 and a chord of length 2, hence 1. Coinciding ends are skipped, as they
    // would divide by zero.
    if (double const length2 = chord.dot(chord); length2 > 1e-18) {
      XYZ const across = before.cross(chord);
      maxDeviation2 = std::max(maxDeviation2, across.dot(across) / length2);
    }
    if (double const lengths2 = after.dot(after) * before.dot(before); lengths2 > 1e-36)
      minCos = std::min(minCos, after.dot(before) / std::sqrt(lengths2));
  }
  // The deviation was measured across two segments. On a smooth curve, one segment of half that
  // length deviates about a quarter as much.
  m_lodOffset = LODManager::findEdgeLodOffset(gfx::guardedSqrt(maxDeviation2) / 4);
  m_lodMax = unsigned(LODManager::findEdgeLodMax(gfx::guardedAcos(minCos)));

  // A cubic on one face is exact where the other one is a plane: its points follow. Otherwise the faces would disagree.
  if (!faces[0] || !faces[1]) return;
  // A circle that ends a cylinder is straight in the cylinder's (u, v) and curved only in the
  // plane's, so it needs no cache. An edge curved on both sides does, one straight on both
  // doesn't.
  if (isStraight[0] != isStraight[1]) m_needsPointCache = !faces[isStraight[0] ? 1 : 0]->isPlanar();
  else m_needsPointCache = !isStraight[0];
}

// Levels

int GEdgeViewSpecificData::calcEdgeTessIncr(GEdge const& edge, int lod, bool forUV) {
  // Leaving here also keeps two-point edges from getting a data object, about which the
  // constructor would warn.
  if (!isCurved(edge)) return 1;
  if (betterTesselationOfSmallObjects() && lod > LODManager::getDefaultEdgeLod()) {
    Scope const data(edge);
    data->analyze();
    // The upper limit is applied last and wins: lod = 6 with an offset of 2 and m_lodMax = 7 gives
    // 7, not 8.
    int const ownLod = std::min(std::max(lod + data->m_lodOffset, LODManager::getMinEdgeLod()), int(data->m_lodMax));
    return std::min(LODManager::findEdgeTessIncr(ownLod), 1);
  }
  int const incr = LODManager::findEdgeTessIncr(lod);
  if (forUV && incr < 2 && DebugModes::DontUseSeparateTesselationAtLOD8.isOn()) return 2;
  return std::max(incr, 1);
}

int GEdgeViewSpecificData::calcFaceLod(GFace const& face, int lod) {
  int useful = LODManager::getDefaultFaceLod();
  if (!betterTesselationOfSmallObjects() || lod <= useful) return lod;
  for (ConstGEdgeIter it(&face); !it.isDone(); it.increment())
    if (isCurved(*it.data())) {
      Scope const data(*it.data());
      data->analyze();
      // From this level on, calcEdgeTessIncr is held at the edge's m_lodMax: with m_lodMax = 7 and
      // an offset of 2, levels above 5 change nothing. The most demanding edge decides for the
      // face.
      useful = std::max(useful, int(data->m_lodMax) - data->m_lodOffset);
    }
  return std::min(useful, lod);
}

// Points

Arr<double> const& GEdgeViewSpecificData::getHermiteCoefficients(int side, int coord) {
  Arr<double>& result = m_hermiteCoeffs[side][coord];
  if (result.empty()) {
    int const n = edge().numEdgePnts();
    auto const value = [&](int i) { return edge().getEdgePnt(i).uv[side][coord]; };
    // Value and tangent alternate, so the cubic of segment i reads four numbers in a row from
    // index 2 * i. The arrays are filled once and then left alone, as InterpolatedPoints holds
    // pointers into them.
    result.resize(2 * n);
    for (int i = 0; i < n; ++i) {
      result[2 * i] = value(i);
      result[2 * i + 1] = gfx::hermiteTangent(i, n, value);
    }
  }
  return result;
}

namespace {

// Points between the edge points as the cubics have them. Those of a plane follow from the other face.
class InterpolatedPoints {
public:
  InterpolatedPoints(GEdgeViewSpecificData& data, GEdge const& edge, int side, int m) : m_edge(edge), m_m(m) {
    GFace const *const asked = edge.getFace(side), *const other = edge.getFace(1 - side);
    // Also covers a missing face on the asked side, which is why the xyz functions can simply ask
    // for side 0.
    bool const useOther = other && (!asked || asked->isPlanar());
    m_side = useOther ? 1 - side : side;
    m_face = useOther ? other : asked;
    m_projectedTo = useOther ? asked : nullptr;
    for (int coord : {0, 1}) m_coefficients[coord] = data.getHermiteCoefficients(m_side, coord).data();
  }
  void getUV(int k, double uv[2]) const {
    // Edge points are copied unchanged, so refined and unrefined points agree there. With m = 3, k
    // = 6 is edge point 2, and k = 7 lies a third into the segment after it.
    if (k % m_m == 0) {
      std::copy_n(m_edge.getEdgePnt(k / m_m).uv[m_projectedTo ? 1 - m_side : m_side], 2, uv);
      return;
    }
    getOwnUV(k, uv);
    if (!m_projectedTo) return;
    double xyz[3] = {};
    m_face->evaluate(uv, xyz, nullptr, nullptr);
    // uv held the other face's coordinates until here and is overwritten with those on the plane.
    m_projectedTo->projectPoint(xyz, uv);
  }
  void getXYZ(int k, double xyz[3]) const {
    double uv[2];
    getOwnUV(k, uv);
    if (m_face) m_face->evaluate(uv, xyz, nullptr, nullptr);
  }
  void getXYZAt(double t, double xyz[3]) const {
    EdgePnt point;
    m_edge.evalUV(t, &point);
    if (m_face) m_face->evaluate(point.uv[m_side], xyz, nullptr, nullptr);
  }
private:
  void getOwnUV(int k, double uv[2]) const {
    if (k % m_m == 0) {
      std::copy_n(m_edge.getEdgePnt(k / m_m).uv[m_side], 2, uv);
      return;
    }
    HermiteWeights const weights = HermiteWeights::at(k % m_m, m_m);
    // The last k is a multiple of m_m and was handled above, so there is always a next edge point
    // whose value and tangent can be read.
    for (int coord : {0, 1}) uv[coord] = HermiteWeights::sum(weights.value, m_coefficients[coord] + k / m_m * 2);
  }
  GEdge const& m_edge;
  int m_m, m_side;
  GFace const* m_face;
  GFace const* m_projectedTo;  // null: the points are wanted as they are
  double const* m_coefficients[2];
};

// The same from the cache
struct KeptPoints {
  EdgePointCache const& cache;
  GEdge const& edge;
  int side, m;
  void getUV(int k, double uv[2]) const { cache.getUV(edge, side, m, k, uv); }
  void getXYZ(int k, double xyz[3]) const { cache.getXYZ(edge, m, k, xyz); }
  void getXYZAt(double t, double xyz[3]) const { edge.evalXyz(t, xyz); }
};

// 5 edge points and m = 3 give 4 * 3 + 1 = 13.
int countPoints(GEdge const& edge, int m) { return std::max(edge.numEdgePnts() - 1, 0) * m + 1; }

}

// Hands the points to write: those from the cache, if the edge needs one and the application can move its points. After
// a failure it is never asked again.
template<class Write> void GEdgeViewSpecificData::writePoints(GEdge const& edge, int side, int m, Write const& write) {
  Scope const scope(edge);
  GEdgeViewSpecificData& data = *scope;
  data.analyze();
  if (data.m_needsPointCache && EdgePointCache::canServe(m)) {
    if (!data.m_pPointCache) data.m_pPointCache = new EdgePointCache(edge);
    // The flag also records failure: once it is false, the cache is dropped and the cubics below
    // take over for good.
    data.m_needsPointCache = data.m_pPointCache->refine(edge, data, m) == ErrNone;
    if (data.m_needsPointCache) write(KeptPoints{*data.m_pPointCache, edge, side, m});
    else data.m_pPointCache = nullptr;
  }
  // A cache that is still held has already written if it can serve m, so write is called exactly
  // once.
  if (!data.m_pPointCache || !EdgePointCache::canServe(m)) write(InterpolatedPoints(data, edge, side, m));
  data.updateMemorySize();
}

void GEdgeViewSpecificData::getTessellationPointsUV(GEdge const& edge, int side, int m, Arr<double[2]>& out,
                                                    bool reverse) {
  int const count = countPoints(edge, m);
  double(*const to)[2] = out.extend(count);
  writePoints(edge, side, m, [&](auto const& points) {
    for (int k = 0; k < count; ++k) points.getUV(k, to[reverse ? count - 1 - k : k]);
  });
}

void GEdgeViewSpecificData::getTessellationPointsXYZ(GEdge const& edge, int m, Arr<double[3]>& out) {
  out.clear();
  out.resize(countPoints(edge, m));
  writePoints(edge, 0, m, [&](auto const& points) {
    for (int k = 0; k < out.size(); ++k) points.getXYZ(k, out[k]);
  });
}

void GEdgeViewSpecificData::getTessellationPointsXYZ(GEdge const& edge, int m, double t0, double t1,
                                                     Arr<double[3]>& out) {
  int const count = countPoints(edge, m);
  double const h = 1.0 / std::max(count - 1, 1);
  // With 13 points, t0 = 0.2 and t1 = 0.6 lie at 2.4 and 7.2, so first = 3 and last = 8: points 3
  // to 7 go between the two ends, 7 in all. The clamps keep last from falling below first.
  int const first = std::clamp(gfx::truncToInt(t0 / h) + 1, 0, count);
  int const last = std::clamp(gfx::truncToInt(t1 / h) + 1, first, count);
  out.clear();
  out.resize(last - first + 2);
  writePoints(edge, 0, m, [&](auto const& points) {
    points.getXYZAt(t0, out[0]);
    for (int k = first; k < last; ++k) points.getXYZ(k, out[k - first + 1]);
    points.getXYZAt(t1, out.back());
  });
}
