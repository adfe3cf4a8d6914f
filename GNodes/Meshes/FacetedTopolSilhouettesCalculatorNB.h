#pragma once
#include "GNodes/Meshes/FacetedTopolSilhouettesCalculator.h"

class FacetedTopolSilhouetteEdgeIteratorNB;

// Finds the silhouettes of a smooth mesh. They don't follow its edges but run through the facets, where the normals
// between their points turn away from the viewer.
class FacetedTopolSilhouettesCalculatorNB {
public:
  // The mesh is borrowed. It must have more than one common normal
  explicit FacetedTopolSilhouettesCalculatorNB(FacetedTopology const* topology);
  void findSilhouettes(FacetedTopolSilhouetteEdgeIteratorNB const& it,
                       Arr<double[3]>* segments) const;  // appends pairs
  // d: the cosine between the normal and the direction towards the viewer
  TriangleType findTriType(FacetedTopolSilhouetteEdgeIteratorNB const& it, double const* point, double const* normal,
                           double* d) const;
private:
  FacetedTopology const* m_topology;
};

// The silhouettes in one view, segment by segment.
class FacetedTopolSilhouetteEdgeIteratorNB {
public:
  FacetedTopolSilhouetteEdgeIteratorNB(FacetedTopolSilhouettesCalculatorNB const* calculator,
                                       ProjectionMethodType projection, double const* eyeOrDirection);
  bool isDone() const { return m_index >= m_ends.size(); }
  void increment() { m_index += 2; }
  void getData(double* p0, double* p1) const;
  void getViewDirThruPointInLocalCoords(double const* point, double* direction) const;
private:
  gfx::MeshViewpoint m_viewpoint;
  Arr<double[3]> m_ends;
  int m_index = 0;
};
