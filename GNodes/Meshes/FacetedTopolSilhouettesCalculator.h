#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/geometry/XYZ.h"

// How a facet, or a point of a smooth mesh, is turned. EdgeOn: also a facet without a normal
enum TriangleType : std::uint8_t { Triangle_Front = 0, Triangle_Back = 1, Triangle_EdgeOn = 2 };

namespace gfx {

// From where a mesh is looked at, in its own coordinates: the eye (perspective) or a direction towards the viewer.
struct MeshViewpoint {
  ProjectionMethodType projection = Projection_Parallel;
  XYZ eyeOrDirection;
  XYZ findDirection(XYZ const& point) const;  // from there towards the viewer. Zero: the eye is there
};

}

// Finds the outline of a mesh: its boundary, the edges that only one facet has, and its silhouettes, the edges between
// a facet that faces the viewer and one that doesn't. The iterators below walk over them.
//
// An edge is listed once for each of its facets, at its lower point. Those of one edge lie together, sorted by the type
// of the facet, and every two of them make a pair.
class FacetedTopolSilhouettesCalculator {
public:
  // The mesh is borrowed, and mustn't change. A facet that is turned by less than the tolerance (a cosine) is seen
  // edge-on.
  FacetedTopolSilhouettesCalculator(FacetedTopology const* topology, ProjectionMethodType projection,
                                    double const* eyeOrDirection, double tolerance);
  FacetedTopolSilhouettesCalculator(FacetedTopolSilhouettesCalculator&&) = default;
  // The same mesh from elsewhere: much faster than another calculator
  void setView(ProjectionMethodType projection, double const* eyeOrDirection);

  int getNumPoints() const { return m_firstSides.size() - 1; }
  int getNumRefPoints(int v) const { return m_firstSides[v + 1] - m_firstSides[v]; }  // edges listed at that point
  int getEdgeMaxVertex(int v, int j) const { return getOtherPoint(m_firstSides[v] + j); }
  // The ends of the edge, and the normal of the facet. Each output may be null
  void getEdge(int v, int j, double* p0, double* p1, double* normal) const;
  // isPair: whether the next one is the same edge. Without it, it is no silhouette, but boundary
  bool isEdgeSilhouette(int v, int j, bool* isPair) const;
  bool isEdgeBoundaryOrSilhouette(int v, int j, bool* isPair, bool* isVisible) const;
  void getViewDirThruPointInLocalCoords(double const* point, double* direction) const;
  int getMemorySize() const;
  bool hasSizeOf(FacetedTopology const& mesh) const {
    return mesh.numPoints() == getNumPoints() && mesh.numFacets() == m_normals.size();
  }

private:
  friend class FacetedTopolEdgeIterator;
  struct Side {  // of a facet
    std::uint32_t facet : 27;
    std::uint32_t corner : 2;      // of the facet, where the side begins
    std::uint32_t isReversed : 1;  // the facet goes from the higher point to the lower one
    std::uint32_t isVisible : 1;
    std::uint32_t isNextSame : 1;  // the next side is the same edge, of another facet
  };
  static constexpr int maxFacets = 1 << 27;

  void findEdges();
  void findNormals(Arr<int[3]> const& facets);
  static int findHigherEnd(Side const& side, int const (&facet)[3]) {
    return std::max(facet[side.corner], facet[(side.corner + 1) % 3]);
  }
  TriangleType typeOf(Side const& side) const { return m_types.data()[side.facet]; }
  bool isSilhouette(Side const& a, Side const& b) const {
    TriangleType const type = typeOf(a), other = typeOf(b);
    // Facets side by side go along their edge in opposite directions, unless one of them lies the wrong way round
    return a.isReversed != b.isReversed ? type != other : type == other && type != Triangle_EdgeOn;
  }
  Side const& getSideByType(int side) const;
  int getOtherPoint(int side) const;  // the higher end
  void getPoint(int point, double* out) const;
  void getFacetNormal(int side, double* normal) const;

  FacetedTopology const* m_topology;
  gfx::MeshViewpoint m_viewpoint;
  double m_tolerance;
  Arr<int> m_firstSides;    // of each point, and one more: the end
  Arr<Side> m_sides;        // of all points, one after the other
  Arr<int> m_crowded;       // the first sides of edges with more than two facets
  Arr<float[3]> m_normals;  // of the facets, nearly zero where there is none
  Arr<TriangleType> m_types;
};

// What the two iterators have in common. An edge with more than two facets comes more than once.
//   for (FacetedTopolBoundaryOrSilhouetteEdgeIterator it(&calculator, false); !it.isDone(); it.increment()) ...
class FacetedTopolEdgeIterator {
public:
  bool isDone() const { return m_side >= m_numSides; }
  void increment() {
    m_side += m_isPair ? 2 : 1;
    findNext();
  }
  bool isPair() const { return m_isPair; }  // false: a boundary edge
  // Each output may be null. They answer whether the edge is visible, for silhouettes alone always true; false and
  // nothing else when done.
  bool getData(int* lowVertex, int* highVertex, double* normal) const;
  bool getData(double* p0, double* p1, double* normal) const;
protected:
  FacetedTopolEdgeIterator(FacetedTopolSilhouettesCalculator const* calculator, bool wantsSilhouettes,
                           bool wantsBoundary);
  bool m_isVisible = false;
private:
  void findNext();
  FacetedTopolSilhouettesCalculator const* m_calculator;
  int m_side = 0, m_numSides;
  int m_lowPoint = 0;
  bool m_isPair = false, m_wantsSilhouettes, m_wantsBoundary;
};

// Boundary and silhouettes; complement: all other edges, which lie inside.
class FacetedTopolBoundaryOrSilhouetteEdgeIterator : public FacetedTopolEdgeIterator {
public:
  FacetedTopolBoundaryOrSilhouetteEdgeIterator(FacetedTopolSilhouettesCalculator const* calculator, bool complement)
    : FacetedTopolEdgeIterator(calculator, !complement, !complement) {}
  bool isVisible() const { return m_isVisible; }  // at least one of its facets shows it
};

class FacetedTopolSilhouetteEdgeIterator : public FacetedTopolEdgeIterator {
public:
  explicit FacetedTopolSilhouetteEdgeIterator(FacetedTopolSilhouettesCalculator const* calculator)
    : FacetedTopolEdgeIterator(calculator, true, false) {}
};
