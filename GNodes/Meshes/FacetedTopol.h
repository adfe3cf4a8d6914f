#pragma once
#include "GraphUtil/FacetedTopology/FacetedTopology.h"

class GPolyMesh;

// The triangles of a mesh as old documents hold them. Nothing else uses these two: GPolyMesh makes a FacetedTopology of
// what it reads.
struct Facet {
  DECLARE_VALUE_CLASS(Facet);
  int vertices[3] = {};
};

class FacetedTopol {
public:
  DECLARE_VALUE_CLASS(FacetedTopol);
  FacetedTopol() = default;
  FacetedTopol(FacetedTopol const&) = delete;
  ~FacetedTopol();
  FacetedTopology* release();  // a new mesh, which takes over the arrays

private:
  void inferNormalsFlag();
  bool areNormalsOfFacets();
  void makeNormalsOfFacets();
  Err computeNormal(Facet const& facet, float* normal) const;

  float m_theNewCommonNormal[3] = {};
  int m_normalsFlag = NF_OnePerPoint;
  Arr<float[3]> pointsArr, normVecsArr;
  Arr<Facet> facets;
  Arr<char> m_edgeVisFlags;
};

// The oldest documents have points in double precision. They are kept beside the meshes until the next document is
// read, for applications that need them.
namespace FacetedTopolDoubleToFloatUpgrade {

bool lookupArray(GPolyMesh const* mesh, Arr<double[3]> const** points);  // false: there are none, *points stays
void clearMap();

// For those who read meshes. The holder is the old object first, then the mesh.
void keepPoints(FacetedTopol const* holder, Arr<double[3]> const& points);
void movePoints(FacetedTopol const* from, GPolyMesh const* to);
void forgetPoints(void const* holder);

}
