/*
 * Cuts each facet of a smooth mesh where the cosine between normal and direction to the viewer,
 * interpolated along its sides, passes through zero. The iterator does all the work when it is
 * built: it passes itself to findSilhouettes, which asks it back, through findTriType, for the
 * direction at each corner. The result is a flat list of points, two for each segment.
 */
#include "GNodes/Meshes/FacetedTopolSilhouettesCalculatorNB.h"
#include "GraphUtil/FacetedTopology/MeshArrays.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <algorithm>

static constexpr char sourceFile[] = "GNodes/FacetedTopolSilhouettes";

FacetedTopolSilhouettesCalculatorNB::FacetedTopolSilhouettesCalculatorNB(FacetedTopology const* topology)
  : m_topology(topology) {
  if (!topology || topology->getNormalsFlag() == NF_OneForAll) dbgCrash(sourceFile);
}

TriangleType FacetedTopolSilhouettesCalculatorNB::findTriType(FacetedTopolSilhouetteEdgeIteratorNB const& it,
                                                              double const* point, double const* normal,
                                                              double* d) const {
  double toViewer[3];
  it.getViewDirThruPointInLocalCoords(point, toViewer);
  *d = vecDot(toViewer, normal);
  return *d > 3e-5f ? Triangle_Front : *d < -3e-5f ? Triangle_Back : Triangle_EdgeOn;
}

void FacetedTopolSilhouettesCalculatorNB::findSilhouettes(FacetedTopolSilhouetteEdgeIteratorNB const& it,
                                                          Arr<double[3]>* segments) const {
  // Null was reported by the constructor already; there are no segments then.
  if (!m_topology) return;
  Arr<int[3]> facets;
  Arr<double[3]> points, normals;
  m_topology->getFacets(facets);
  m_topology->getPoints(points);
  m_topology->getNormals(normals);
  bool const isPerFacet = m_topology->getNormalsFlag() == NF_OnePerFacet;

  for (int i = 0; i < facets.size(); ++i) {
    double const(*corners[3])[3] = {};
    double d[3] = {};
    TriangleType types[3] = {};  // all the same where something is missing
    for (int k = 0; k < 3; ++k) {
      corners[k] = gfx::itemAt(points, facets[i][k]);
      double const(*const normal)[3] = gfx::itemAt(normals, isPerFacet ? i : facets[i][k]);
      if (!corners[k] || !normal) {
        // With all three alike no side has a crossing, so corners that are still null are never
        // read.
        std::fill(types, types + 3, Triangle_EdgeOn);
        break;
      }
      types[k] = findTriType(it, *corners[k], *normal, &d[k]);
    }
    int numCrossings = 0;
    XYZ crossings[3];
    for (int k = 0; k < 3; ++k) {
      int const next = (k + 1) % 3;
      if (types[k] == types[next]) continue;
      // How far along the side the cosine is zero: 0.6 and -0.2 give 0.6 / 0.8 = 0.75. An edge-on
      // corner is itself the crossing, hence 0 or 1.
      double const s = types[k] == Triangle_EdgeOn ? 0 : types[next] == Triangle_EdgeOn ? 1 : d[k] / (d[k] - d[next]);
      crossings[numCrossings++] = (1 - s) * XYZ(*corners[k]) + s * XYZ(*corners[next]);
    }
    // One corner that differs from the other two gives two crossings, the ends of a segment.
    if (numCrossings != 2) continue;
    double(*const ends)[3] = segments->extend(2);
    for (int k = 0; k < 2; ++k) std::copy_n(crossings[k].data(), 3, ends[k]);
  }
}

FacetedTopolSilhouetteEdgeIteratorNB::FacetedTopolSilhouetteEdgeIteratorNB(
    FacetedTopolSilhouettesCalculatorNB const* calculator, ProjectionMethodType projection,
    double const* eyeOrDirection)
  : m_viewpoint{projection, XYZ(eyeOrDirection)} {
  // The viewpoint must be set by now, since findSilhouettes calls back into this iterator. Without
  // a calculator the list stays empty and isDone is true at once.
  if (calculator) calculator->findSilhouettes(*this, &m_ends);
  else dbgCrash(sourceFile);
}

void FacetedTopolSilhouetteEdgeIteratorNB::getData(double* p0, double* p1) const {
  std::copy_n(m_ends[m_index], 3, p0);
  std::copy_n(m_ends[m_index + 1], 3, p1);
}
void FacetedTopolSilhouetteEdgeIteratorNB::getViewDirThruPointInLocalCoords(double const* point,
                                                                            double* direction) const {
  XYZ const result = m_viewpoint.findDirection(XYZ(point));
  std::copy_n(result.data(), 3, direction);
}
