#pragma once
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/foundation/RefPtr.h"

class FaceFacets;
class GFace;
class GFacetedTopology;
class GLod;
class GPolyMesh;
class GTextureWrapper;

// Finds UVs for meshes that have none. This one looks at the mesh from the side on which it is largest.
class GUVCalculator {
public:
  virtual ~GUVCalculator() = default;
  // True: there is a pair for each point now
  virtual bool calculateFloatUVs(GFacetedTopology const& mesh, Arr<float[2]>& uvs) const;
  virtual bool calculateUVs(GFacetedTopology const& mesh, Arr<double[2]>& uvs) const;
};

// A mesh as it is handed to GOutput::drawPolymesh, whoever owns the triangles. Made on the stack for one draw and used
// by one thread. Adds texture coordinates: the mesh's own or calculated ones, made at the first question.
class GFacetedTopology {
public:
  virtual ~GFacetedTopology() = default;
  virtual bool isTwoSided() const = 0;
  virtual bool isValid() const = 0;                 // false: there is nothing to draw
  virtual double getFacetEps() const { return 0; }  // how far the triangles may lie from the surface; 0: not known
  virtual FacetedTopology const& getFacetedTopology() const = 0;
  GTextureWrapper const* getTextureWrapper() const { return m_textureWrapper; }  // may be null

  int numFacets() const { return getFacetedTopology().numFacets(); }
  int const* getFacet(int i, int* facet) const { return getFacetedTopology().getFacet(i, facet); }
  Arr<int[3]>* getFacets(Arr<int[3]>& facets) const;
  bool hasEdgeVisFlags() const { return getFacetedTopology().hasEdgeVisFlags(); }
  char getEdgeVisFlags(int facet) const { return getFacetedTopology().getEdgeVisFlags(facet); }

  int numPoints() const { return getFacetedTopology().numPoints(); }
  double const* getPointDouble(int i, double (&point)[3]) const { return getFacetedTopology().getPoint(i, point); }
  float const* getPointFloat(int i, float (&point)[3]) const { return getFacetedTopology().getPoint(i, point); }
  Arr<double[3]>* getPointsDouble(Arr<double[3]>& points) const;
  Arr<float[3]>* getPointsFloat(Arr<float[3]>& points) const;
  bool computeOutline(double (*box)[3]) const { return getFacetedTopology().computeOutline(box); }

  NormalsFlag getNormalsFlag() const { return getFacetedTopology().getNormalsFlag(); }
  Arr<double[3]>* getNormalsDouble(Arr<double[3]>& normals) const;
  Arr<float[3]>* getNormalsFloat(Arr<float[3]>& normals) const;
  double const* getCommonNormalDouble(double (&normal)[3]) const {
    return getFacetedTopology().getCommonNormal(normal);
  }
  float const* getCommonNormalFloat(float (&normal)[3]) const { return getFacetedTopology().getCommonNormal(normal); }

  // One pair a point, or none
  bool hasUVs() const { return m_uvCalculator || getFacetedTopology().hasUVs(); }
  int numUVs() const { return hasUVs() ? numPoints() : 0; }
  Arr<double[2]> const* getUVsDouble() const;
  Arr<float[2]> const* getUVsFloat() const;

  bool isPerFacetColor() const;
  bool isPerFacetThreeColors() const;
  bool isPerPointColor() const;
  bool isFalseColor() const;  // any colours of its own

  // Three of each for one facet; every output may be null. Without UVs they are 0, with a warning; without colours of
  // its own these stay as they were.
  void getFacetDataDouble(int facet, int* indices, double (*points)[3], double (*normals)[3], double (*uvs)[2]) const;
  void getFacetDataFloat(int facet, int* indices, float (*points)[3], float (*normals)[3], float (*uvs)[2]) const;
  void getFacetDataFloat(int facet, int* indices, float (*points)[3], float (*normals)[3], float (*uvs)[2],
                         COLORREF* colors) const;

  void dump(ADumpContext& out) const { getFacetedTopology().dump(out); }

protected:
  // Both are borrowed and may be null.
  GFacetedTopology(GTextureWrapper const* textureWrapper, GUVCalculator const* uvCalculator)
    : m_textureWrapper(textureWrapper), m_uvCalculator(uvCalculator) {}
  GFacetedTopology(GFacetedTopology const&) = default;
private:
  GTextureWrapper const* m_textureWrapper;
  GUVCalculator const* m_uvCalculator;
  mutable Arr<float[2]> m_floatUVs;
  mutable Arr<double[2]> m_uvs;
};

// A mesh by itself, borrowed.
class GFacetedTopologyRaw : public GFacetedTopology {
public:
  GFacetedTopologyRaw(FacetedTopology const* topology, bool twoSided, GTextureWrapper const* textureWrapper,
                      GUVCalculator const* uvCalculator);  // topology must not be null
  bool isTwoSided() const override { return m_isTwoSided; }
  bool isValid() const override { return m_topology; }
  FacetedTopology const& getFacetedTopology() const override { return *m_topology; }
private:
  FacetedTopology const* m_topology;
  bool m_isTwoSided;
};

// The triangles of a mesh node.
class GFacetedTopologyPolymesh : public GFacetedTopologyRaw {
public:
  GFacetedTopologyPolymesh(GPolyMesh const* mesh, bool twoSided, GTextureWrapper const* textureWrapper,
                           GUVCalculator const* uvCalculator);  // the mesh must not be null
};

// The facets of a face, made if need be and held as long as this lives.
class GFacetedTopologyFace : public GFacetedTopology {
public:
  GFacetedTopologyFace(GFace const* face, GLod const& lod, GTextureWrapper const* textureWrapper,
                       GUVCalculator const* uvCalculator);  // the face must not be null
  GFacetedTopologyFace(GFacetedTopologyFace const&) = default;
  ~GFacetedTopologyFace() override;
  bool isTwoSided() const override;
  bool isValid() const override { return bool(m_facets); }
  double getFacetEps() const override;
  FacetedTopology const& getFacetedTopology() const override;  // an empty one when it isn't valid
private:
  GFace const* m_face;
  RefPtr<FaceFacets const> m_facets;
};
