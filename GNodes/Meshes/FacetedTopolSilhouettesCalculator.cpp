#include "GNodes/Meshes/FacetedTopolSilhouettesCalculator.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/FacetedTopology/MeshArrays.h"
#include "platform/diagnostics/Diagnostics.h"
#include <algorithm>
#include <cmath>
#include <numeric>

static constexpr char sourceFile[] = "GNodes/FacetedTopolSilhouettes";

XYZ gfx::MeshViewpoint::findDirection(XYZ const& point) const {
  if (projection != Projection_Perspective) return eyeOrDirection;
  XYZ direction = eyeOrDirection - point;
  if (!std::isfinite(direction.dot(direction))) reportMathProblem();
  direction.unit(&direction);
  return direction;
}

FacetedTopolSilhouettesCalculator::FacetedTopolSilhouettesCalculator(FacetedTopology const* topology,
                                                                     ProjectionMethodType projection,
                                                                     double const* eyeOrDirection, double tolerance)
  : m_topology(topology), m_tolerance(std::abs(tolerance)) {
  if (!topology) {
    dbgCrash(sourceFile);
    m_topology = &GPolyMesh().getFacetedTopology();  // the empty one
  }
  findEdges();
  setView(projection, eyeOrDirection);
}

// --- The edges

// Puts the sides in the order of the points that pointOf names. Those with the same point keep their order. firsts:
// where those of each point begin, and the end
template<class PointOf>
static void sortSides(int numPoints, PointOf const& pointOf, Arr<int>& sides, Arr<int>& firsts) {
  firsts.clear();
  firsts.resize(numPoints + 1);
  for (int const side : sides) ++firsts.data()[pointOf(side) + 1];
  std::partial_sum(firsts.begin(), firsts.end(), firsts.begin());
  Arr<int> places = firsts, sorted;
  sorted.resize(sides.size());
  for (int const side : sides) sorted.data()[places.data()[pointOf(side)]++] = side;
  sides.swap(sorted);
}

void FacetedTopolSilhouettesCalculator::findEdges() {
  Arr<int[3]> facets;
  Arr<double[3]> points;
  m_topology->getFacets(facets);
  m_topology->getPoints(points);
  auto const exists = [&points](int point) { return unsigned(point) < unsigned(points.size()); };

  m_normals.resize(facets.size());
  Arr<int> sides;  // 3 * facet + corner where it begins
  sides.reserve(3 * std::min(facets.size(), maxFacets));
  bool isComplete = true;
  for (int i = 0; i < facets.size(); ++i) {
    int const(&facet)[3] = facets.data()[i];
    if (i >= maxFacets || !std::all_of(facet, facet + 3, exists)) {
      isComplete = false;
      continue;
    }
    for (int k = 0; k < 3; ++k) sides.append(3 * i + k);
    XYZ const p0(points.data()[facet[0]]), p1(points.data()[facet[1]]), p2(points.data()[facet[2]]);
    XYZ normal;
    (p1 - p0).cross(p2 - p0).unit(&normal);
    for (int k = 0; k < 3; ++k) m_normals.data()[i][k] = float(normal[k]);
  }
  if (!isComplete) dbgWarn(8, sourceFile, "Invalid facets have no edges.");

  // Sorted by one end and then by the other, the sides of an edge lie together.
  auto const start = [&](int side) { return facets.data()[side / 3][side % 3]; };
  auto const end = [&](int side) { return facets.data()[side / 3][(side + 1) % 3]; };
  auto const high = [&](int side) { return std::max(start(side), end(side)); };
  sortSides(points.size(), high, sides, m_firstSides);
  sortSides(
      points.size(), [&](int side) { return std::min(start(side), end(side)); }, sides, m_firstSides);

  Arr<char> const* const visFlags = m_topology->hasEdgeVisFlags() ? m_topology->getEdgeVisFlags() : nullptr;
  m_sides.resize(sides.size());
  for (int i = 0; i < sides.size(); ++i) {
    int const side = sides.data()[i], facet = side / 3;
    m_sides.data()[i].facet = unsigned(facet);
    m_sides.data()[i].isReversed = start(side) >= end(side);
    m_sides.data()[i].isVisible = !visFlags || (visFlags->data()[facet] >> side % 3 & 1);
    sides.data()[i] = high(side);
  }
  m_otherPoints.swap(sides);

  for (int v = 0; v < points.size(); ++v) {
    int const first = m_firstSides.data()[v], last = m_firstSides.data()[v + 1] - 1;
    int numBefore = 0;  // sides of the same edge
    for (int i = first; i < last; ++i) {
      bool const isNextSame = m_otherPoints.data()[i + 1] == m_otherPoints.data()[i];
      m_sides.data()[i].isNextSame = isNextSame;
      if (isNextSame && numBefore == 1) m_crowded.append(i - 1);
      numBefore = isNextSame ? numBefore + 1 : 0;
    }
  }
}

// --- The view

void FacetedTopolSilhouettesCalculator::setView(ProjectionMethodType projection, double const* eyeOrDirection) {
  m_viewpoint = {projection, XYZ(eyeOrDirection)};
  m_types.resize(m_normals.size());
  auto const findType = [this](int facet, XYZ const& toViewer) {
    float const(&normal)[3] = m_normals.data()[facet];
    double const slope = toViewer.x * normal[0] + toViewer.y * normal[1] + toViewer.z * normal[2];
    return slope > m_tolerance ? Triangle_Front : slope < -m_tolerance ? Triangle_Back : Triangle_EdgeOn;
  };
  if (projection != Projection_Perspective) {
    XYZ const toViewer = m_viewpoint.eyeOrDirection;
    for (int i = 0; i < m_types.size(); ++i) m_types.data()[i] = findType(i, toViewer);
  } else {
    Arr<int[3]> facets;
    Arr<double[3]> points;
    m_topology->getFacets(facets);
    m_topology->getPoints(points);
    for (int i = 0; i < std::min(facets.size(), m_types.size()); ++i)
      if (auto const* const corner = gfx::itemAt(points, facets.data()[i][0]))
        m_types.data()[i] = findType(i, m_viewpoint.findDirection(XYZ(*corner)));
  }

  for (int const first : m_crowded) {
    int end = first + 1;
    while (m_sides[end - 1].isNextSame) ++end;
    std::sort(m_sides.data() + first, m_sides.data() + end, [this](Side const& a, Side const& b) {
      return std::pair(typeOf(a), a.facet) < std::pair(typeOf(b), b.facet);
    });
    for (int i = first; i < end; ++i) m_sides[i].isNextSame = i + 1 < end;
  }
}

void FacetedTopolSilhouettesCalculator::getViewDirThruPointInLocalCoords(double const* point, double* direction) const {
  XYZ const result = m_viewpoint.findDirection(XYZ(point));
  std::copy_n(result.data(), 3, direction);
}

// --- Single edges

// Pairs aren't put in order for each view.
FacetedTopolSilhouettesCalculator::Side const& FacetedTopolSilhouettesCalculator::getSideByType(int side) const {
  Side const& asked = m_sides[side];
  if (asked.isNextSame && typeOf(m_sides[side + 1]) < typeOf(asked)) return m_sides[side + 1];
  if (side > 0 && m_sides[side - 1].isNextSame && typeOf(asked) < typeOf(m_sides[side - 1])) return m_sides[side - 1];
  return asked;
}

void FacetedTopolSilhouettesCalculator::getFacetNormal(int side, double* normal) const {
  XYZ points[3], result;
  m_topology->getFacetData(int(getSideByType(side).facet), nullptr, reinterpret_cast<double(*)[3]>(points), nullptr,
                           nullptr, nullptr);
  XYZ const cross = (points[1] - points[0]).cross(points[2] - points[0]);
  if (cross.unit(&result) != ErrNone) result = cross;
  std::copy_n(result.data(), 3, normal);
}

void FacetedTopolSilhouettesCalculator::getPoint(int point, double* out) const {
  double result[3] = {};
  std::copy_n(m_topology->getPoint(point, result), 3, out);
}

void FacetedTopolSilhouettesCalculator::getEdge(int v, int j, double* p0, double* p1, double* normal) const {
  int const side = m_firstSides[v] + j;
  if (p0) getPoint(v, p0);
  if (p1) getPoint(m_otherPoints[side], p1);
  if (normal) getFacetNormal(side, normal);
}

bool FacetedTopolSilhouettesCalculator::isEdgeSilhouette(int v, int j, bool* isPair) const {
  bool isVisible;
  return isEdgeBoundaryOrSilhouette(v, j, isPair, &isVisible) && *isPair;
}
bool FacetedTopolSilhouettesCalculator::isEdgeBoundaryOrSilhouette(int v, int j, bool* isPair, bool* isVisible) const {
  int const side = m_firstSides[v] + j;
  *isPair = m_sides[side].isNextSame;
  *isVisible = m_sides[side].isVisible || (*isPair && m_sides[side + 1].isVisible);
  return !*isPair || isSilhouette(m_sides[side], m_sides[side + 1]);
}

int FacetedTopolSilhouettesCalculator::getMemorySize() const {
  return int(sizeof(*this) + m_firstSides.memorySize() + m_sides.memorySize() + m_otherPoints.memorySize() +
             m_crowded.memorySize() + m_normals.memorySize() + m_types.memorySize());
}

// --- All edges

FacetedTopolEdgeIterator::FacetedTopolEdgeIterator(FacetedTopolSilhouettesCalculator const* calculator,
                                                   bool wantsSilhouettes, bool wantsBoundary)
  : m_calculator(calculator), m_numSides(calculator ? calculator->m_sides.size() : 0),
    m_wantsSilhouettes(wantsSilhouettes), m_wantsBoundary(wantsBoundary) {
  if (calculator) findNext();
  else dbgCrash(sourceFile);
}

void FacetedTopolEdgeIterator::findNext() {
  FacetedTopolSilhouettesCalculator const& calculator = *m_calculator;
  auto const* side = calculator.m_sides.data() + m_side;
  auto const* const end = calculator.m_sides.data() + m_numSides;
  bool const wantsSilhouettes = m_wantsSilhouettes, wantsBoundary = m_wantsBoundary;
  while (side < end &&
         (side->isNextSame ? calculator.isSilhouette(side[0], side[1]) != wantsSilhouettes : !wantsBoundary))
    side += side->isNextSame ? 2 : 1;
  m_side = int(side - calculator.m_sides.data());
  if (isDone()) return;
  m_isPair = side->isNextSame;
  bool const showsAll = wantsSilhouettes && !wantsBoundary;
  m_isVisible = showsAll || side->isVisible || (m_isPair && side[1].isVisible);
  while (calculator.m_firstSides.data()[m_lowPoint + 1] <= m_side) ++m_lowPoint;
}

bool FacetedTopolEdgeIterator::getData(int* lowVertex, int* highVertex, double* normal) const {
  if (isDone()) return false;
  if (lowVertex) *lowVertex = m_lowPoint;
  if (highVertex) *highVertex = m_calculator->m_otherPoints[m_side];
  if (normal) m_calculator->getFacetNormal(m_side, normal);
  return m_isVisible;
}
bool FacetedTopolEdgeIterator::getData(double* p0, double* p1, double* normal) const {
  int high;
  if (isDone()) return false;
  getData(nullptr, &high, normal);
  if (p0) m_calculator->getPoint(m_lowPoint, p0);
  if (p1) m_calculator->getPoint(high, p1);
  return m_isVisible;
}
