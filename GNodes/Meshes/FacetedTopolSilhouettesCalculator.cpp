/*
 * Groups the triangle sides of a mesh by edge and finds for a view which edges are boundary or
 * silhouettes. The constructor first does what doesn't depend on the view: findEdges fills
 * m_sides, ordered by the lower point of each side, and m_firstSides tells where a point's sides
 * begin. setView then gives each facet a type from its normal, and can be called again for another
 * view. Single queries take a point and an index among its sides, while FacetedTopolEdgeIterator
 * walks through m_sides.
 */
#include "GNodes/Meshes/FacetedTopolSilhouettesCalculator.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

static constexpr char sourceFile[] = "GNodes/FacetedTopolSilhouettes";

XYZ gfx::MeshViewpoint::findDirection(XYZ const& point) const {
  // A parallel direction isn't made a unit vector, so its length scales the slopes that setView
  // compares with the tolerance.
  if (projection != Projection_Perspective) return eyeOrDirection;
  XYZ direction = eyeOrDirection - point;
  // The square overflows even for some finite distances: 1e200 gives infinity, which is reported.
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
  // setView needs the normals and the crowded edges that findEdges makes.
  findEdges();
  setView(projection, eyeOrDirection);
}

// --- The edges

// Facets of fine scans are so small that their cross product seems to be nothing. One that is too thin has no unit
// normal.
static XYZ findNormal(double const* p0, double const* p1, double const* p2) {
  XYZ const a = XYZ(p1) - XYZ(p0), b = XYZ(p2) - XYZ(p0), cross = a.cross(b);
  XYZ normal;
  bool const isFound = cross.unit(&normal) == ErrNone || vecCrossUnit(a.data(), b.data(), normal.data()) == ErrNone;
  return isFound ? normal : cross;
}

// Damaged files name points that don't exist. findEdges marks such facets.
static bool isValid(int const (&facet)[3]) { return facet[0] >= 0; }

void FacetedTopolSilhouettesCalculator::findNormals(Arr<int[3]> const& facets) {
  Arr<double[3]> points;
  m_topology->getPoints(points);
  m_normals.resize(facets.size());
  for (int i = 0; i < facets.size(); ++i) {
    int const(&facet)[3] = facets.data()[i];
    if (!isValid(facet)) continue;
    XYZ const normal = findNormal(points.data()[facet[0]], points.data()[facet[1]], points.data()[facet[2]]);
    for (int k = 0; k < 3; ++k) m_normals.data()[i][k] = float(normal[k]);
  }
}

void FacetedTopolSilhouettesCalculator::findEdges() {
  Arr<int[3]> facets;
  m_topology->getFacets(facets);
  int const numPoints = m_topology->numPoints();
  // Counts sides at their lower points, then sums up to the end of each point's room. Facets 0, 1,
  // 2 and 0, 2, 3 give the counts 4, 1, 1, 0, 0 and the sums 4, 5, 6, 6, 6. Filling backwards
  // turns these into the beginnings 0, 4, 5, 6, 6. The extra last entry is the total and closes
  // the last room.
  m_firstSides.resize(numPoints + 1);
  bool isComplete = true;
  for (int i = 0; i < facets.size(); ++i) {
    int(&facet)[3] = facets.data()[i];
    // As unsigned, a negative index becomes huge, so one comparison covers both ends of the range.
    if (i >= maxFacets || std::any_of(facet, facet + 3, [&](int p) { return unsigned(p) >= unsigned(numPoints); })) {
      facet[0] = -1;
      isComplete = false;
    }
    for (int k = 0; k < 3 && isValid(facet); ++k) ++m_firstSides.data()[std::min(facet[k], facet[(k + 1) % 3])];
  }
  if (!isComplete) dbgWarn(8, sourceFile, "Invalid facets have no edges.");
  std::partial_sum(m_firstSides.begin(), m_firstSides.end(), m_firstSides.begin());
  findNormals(facets);  // before there are sides: they take the room of the points that it reads

  // Each side goes straight to its lower point, whose room fills from the end.
  Arr<char> const* const visFlags = m_topology->hasEdgeVisFlags() ? m_topology->getEdgeVisFlags() : nullptr;
  m_sides.resize(m_firstSides.data()[numPoints]);
  for (int i = 0; i < facets.size(); ++i) {
    int const(&facet)[3] = facets.data()[i];
    for (int k = 0; k < 3 && isValid(facet); ++k) {
      int const start = facet[k], end = facet[(k + 1) % 3];
      // Bit k of a facet's flags belongs to the side from corner k to the next: flags of 5 show
      // sides 0 and 2 and hide side 1.
      m_sides.data()[--m_firstSides.data()[std::min(start, end)]] = {
          .facet = unsigned(i),
          .corner = unsigned(k),
          .isReversed = start >= end,
          .isVisible = !visFlags || (visFlags->data()[i] >> k & 1),
          .isNextSame = false};
    }
  }

  // The few that meet there are sorted by the other point: then those of an edge lie together.
  Arr<std::pair<int, Side>> met;
  for (int v = 0; v < numPoints; ++v) {
    int const first = m_firstSides.data()[v], count = m_firstSides.data()[v + 1] - first;
    Side* const sides = m_sides.data() + first;
    met.resize(count);
    for (int i = 0; i < count; ++i) met.data()[i] = {findHigherEnd(sides[i], facets.data()[sides[i].facet]), sides[i]};
    std::sort(met.begin(), met.end(), [](auto const& a, auto const& b) {
      return a.first < b.first || (a.first == b.first && a.second.facet < b.second.facet);
    });
    int numBefore = 0;  // sides of the same edge
    for (int i = 0; i < count; ++i) {
      bool const isNextSame = i + 1 < count && met.data()[i + 1].first == met.data()[i].first;
      sides[i] = met.data()[i].second;
      sides[i].isNextSame = isNextSame;
      // Notes the first side of an edge that has more than two, and only once. With sides at 4, 5
      // and 6, numBefore is 1 at 5, so 4 is appended; further sides find it at 2 or more.
      if (isNextSame && numBefore == 1) m_crowded.append(first + i - 1);
      numBefore = isNextSame ? numBefore + 1 : 0;
    }
  }
}

// --- The view

void FacetedTopolSilhouettesCalculator::setView(ProjectionMethodType projection, double const* eyeOrDirection) {
  m_viewpoint = {projection, XYZ(eyeOrDirection)};
  m_types.resize(m_normals.size());
  XYZ toViewer = m_viewpoint.eyeOrDirection;
  for (int i = 0; i < m_types.size(); ++i) {
    if (projection == Projection_Perspective) {  // one by one: for each new eye, copies of all would cost more
      // Any point in the plane of a facet gives the slope the same sign, so its first corner will
      // do.
      int facet[3] = {};
      double corner[3] = {};
      m_topology->getPoint(*m_topology->getFacet(i, facet), corner);
      toViewer = m_viewpoint.findDirection(XYZ(corner));
    }
    float const(&normal)[3] = m_normals.data()[i];
    double const slope = toViewer.x * normal[0] + toViewer.y * normal[1] + toViewer.z * normal[2];
    // With a tolerance of 0.01, slopes of 0.02, 0.005 and -0.02 make front, edge-on and back.
    m_types.data()[i] = slope > m_tolerance ? Triangle_Front : slope < -m_tolerance ? Triangle_Back : Triangle_EdgeOn;
  }

  // Sides are paired two by two, so where more than two meet, sorting by type decides for this
  // view which ones pair up. Of three, the last stays single and counts as boundary.
  for (int const first : m_crowded) {
    int end = first + 1;
    while (m_sides[end - 1].isNextSame) ++end;
    std::sort(m_sides.data() + first, m_sides.data() + end, [this](Side const& a, Side const& b) {
      return std::pair(typeOf(a), a.facet) < std::pair(typeOf(b), b.facet);
    });
    // The flags moved along with the sides. Without this, the next call would find the wrong end
    // of the group.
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
  // Answers as if the pair were sorted by type: its first place gets the lower type, its second
  // the higher. If side 7 has a lower type than its partner 6, asking for 6 gives 7 and the
  // reverse. Crowded edges are already sorted.
  Side const& asked = m_sides[side];
  if (asked.isNextSame && typeOf(m_sides[side + 1]) < typeOf(asked)) return m_sides[side + 1];
  if (side > 0 && m_sides[side - 1].isNextSame && typeOf(asked) < typeOf(m_sides[side - 1])) return m_sides[side - 1];
  return asked;
}

void FacetedTopolSilhouettesCalculator::getFacetNormal(int side, double* normal) const {
  double points[3][3] = {};
  m_topology->getFacetData(int(getSideByType(side).facet), nullptr, points, nullptr, nullptr, nullptr);
  XYZ const result = findNormal(points[0], points[1], points[2]);
  std::copy_n(result.data(), 3, normal);
}

int FacetedTopolSilhouettesCalculator::getOtherPoint(int side) const {
  int facet[3] = {};
  m_topology->getFacet(int(m_sides[side].facet), facet);
  return findHigherEnd(m_sides[side], facet);
}

void FacetedTopolSilhouettesCalculator::getPoint(int point, double* out) const {
  double result[3] = {};
  std::copy_n(m_topology->getPoint(point, result), 3, out);
}

void FacetedTopolSilhouettesCalculator::getEdge(int v, int j, double* p0, double* p1, double* normal) const {
  // j counts the sides whose lower point is v, so it must be less than m_firstSides[v + 1] -
  // m_firstSides[v].
  int const side = m_firstSides[v] + j;
  if (p0) getPoint(v, p0);
  if (p1) getPoint(getOtherPoint(side), p1);
  if (normal) getFacetNormal(side, normal);
}

bool FacetedTopolSilhouettesCalculator::isEdgeSilhouette(int v, int j, bool* isPair) const {
  bool isVisible;
  return isEdgeBoundaryOrSilhouette(v, j, isPair, &isVisible) && *isPair;
}
bool FacetedTopolSilhouettesCalculator::isEdgeBoundaryOrSilhouette(int v, int j, bool* isPair, bool* isVisible) const {
  // j must be the first side of a pair, so callers go on by 2 after one: the second has no next
  // and would pass for boundary.
  int const side = m_firstSides[v] + j;
  *isPair = m_sides[side].isNextSame;
  *isVisible = m_sides[side].isVisible || (*isPair && m_sides[side + 1].isVisible);
  return !*isPair || isSilhouette(m_sides[side], m_sides[side + 1]);
}

int FacetedTopolSilhouettesCalculator::getMemorySize() const {
  return int(sizeof(*this) + m_firstSides.memorySize() + m_sides.memorySize() + m_crowded.memorySize() +
             m_normals.memorySize() + m_types.memorySize());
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
  // The edge at m_side is tested first, so whoever advances must step past it before the call. A
  // pair is taken if its being a silhouette equals wantsSilhouettes: false selects the pairs that
  // are not.
  bool const wantsSilhouettes = m_wantsSilhouettes, wantsBoundary = m_wantsBoundary;
  while (side < end &&
         (side->isNextSame ? calculator.isSilhouette(side[0], side[1]) != wantsSilhouettes : !wantsBoundary))
    side += side->isNextSame ? 2 : 1;
  m_side = int(side - calculator.m_sides.data());
  // At the end, the search for m_lowPoint would run past m_firstSides. Before that, it can go on
  // from the last point, because m_side only grows.
  if (isDone()) return;
  m_isPair = side->isNextSame;
  bool const showsAll = wantsSilhouettes && !wantsBoundary;
  m_isVisible = showsAll || side->isVisible || (m_isPair && side[1].isVisible);
  while (calculator.m_firstSides.data()[m_lowPoint + 1] <= m_side) ++m_lowPoint;
}

bool FacetedTopolEdgeIterator::getData(int* lowVertex, int* highVertex, double* normal) const {
  // A hidden edge also returns false, so only isDone tells it from the end, where the outputs stay
  // as they were.
  if (isDone()) return false;
  if (lowVertex) *lowVertex = m_lowPoint;
  if (highVertex) *highVertex = m_calculator->getOtherPoint(m_side);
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
