/*
 * Serves drawing code with the data of one mesh, which a subclass supplies through
 * getFacetedTopology(), and adds UVs that suit the texture. Points, facets and normals are fetched
 * afresh at each call, while UVs are kept after the first, doubles and floats apart. So the mesh
 * has to stay as it is while one of these objects is in use. Queries for a single facet take their
 * UVs from that same store. The subclasses differ in who owns the triangles: a borrowed mesh, or
 * facets that a face has cached.
 */
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GNodes/Faces/FacetCache.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/Materials/GTextureWrapper.h"
#include "platform/diagnostics/Diagnostics.h"
#include <algorithm>

// --- Calculated UVs ---

template<class Real> static bool projectFlat(GFacetedTopology const& mesh, Arr<Real[2]>& uvs) {
  // Takes the two axes that span the largest side of the bounding box. A box of 4 by 1 by 3 has
  // sides of 4 (xy), 3 (yz) and 12 (xz), so u is x and v is z; in a tie the earlier of these wins.
  double box[2][3];
  if (mesh.computeOutline(box)) {
    double const x = box[1][0] - box[0][0], y = box[1][1] - box[0][1], z = box[1][2] - box[0][2];
    int u = 1, v = 0;
    double largest = x * y;
    if (y * z > largest) {
      v = 2;
      largest = y * z;
    }
    if (x * z > largest) {
      u = 0;
      v = 2;
    }
    Arr<double[3]> points;
    mesh.getPointsDouble(points);
    uvs.resize(points.size());
    for (int i = 0; i < points.size(); ++i) {
      // Distances from the low corner in units of the mesh, not scaled to 0..1.
      uvs[i][0] = Real(points[i][u] - box[0][u]);
      uvs[i][1] = Real(points[i][v] - box[0][v]);
    }
  }
  // A mesh without points has no outline, and `uvs` stays as it came in.
  return uvs.size() == mesh.numPoints();
}
bool GUVCalculator::calculateFloatUVs(GFacetedTopology const& mesh, Arr<float[2]>& uvs) const {
  return projectFlat(mesh, uvs);
}
bool GUVCalculator::calculateUVs(GFacetedTopology const& mesh, Arr<double[2]>& uvs) const {
  return projectFlat(mesh, uvs);
}

// --- Drawn meshes ---

Arr<int[3]>* GFacetedTopology::getFacets(Arr<int[3]>& facets) const {
  // This and the next four fill the caller's array and return its address, so the answer is never
  // null.
  getFacetedTopology().getFacets(facets);
  return &facets;
}
Arr<double[3]>* GFacetedTopology::getPointsDouble(Arr<double[3]>& points) const {
  getFacetedTopology().getPoints(points);
  return &points;
}
Arr<float[3]>* GFacetedTopology::getPointsFloat(Arr<float[3]>& points) const {
  getFacetedTopology().getPoints(points);
  return &points;
}
Arr<double[3]>* GFacetedTopology::getNormalsDouble(Arr<double[3]>& normals) const {
  getFacetedTopology().getNormals(normals);
  return &normals;
}
Arr<float[3]>* GFacetedTopology::getNormalsFloat(Arr<float[3]>& normals) const {
  getFacetedTopology().getNormals(normals);
  return &normals;
}

Arr<double[2]> const* GFacetedTopology::getUVsDouble() const {
  // The size tells whether the pairs were made already: the array starts empty. With neither own
  // UVs nor a calculator it stays so, and the caller gets an empty array rather than null.
  if (m_uvs.size() == numPoints()) return &m_uvs;
  if (getFacetedTopology().hasUVs()) getFacetedTopology().getUVs(m_uvs);
  else if (m_uvCalculator) m_uvCalculator->calculateUVs(*this, m_uvs);
  else return &m_uvs;
  // Done in place; the size check above keeps later calls from transforming the pairs again.
  if (m_textureWrapper) m_textureWrapper->transformUVs(&m_uvs, &m_uvs);
  return &m_uvs;
}
Arr<float[2]> const* GFacetedTopology::getUVsFloat() const {
  if (m_floatUVs.size() == numPoints()) return &m_floatUVs;
  if (getFacetedTopology().hasUVs()) getFacetedTopology().getUVs(m_floatUVs);
  else if (m_uvCalculator) m_uvCalculator->calculateFloatUVs(*this, m_floatUVs);
  else return &m_floatUVs;
  if (m_textureWrapper) m_textureWrapper->transformFloatUVs(&m_floatUVs, &m_floatUVs);
  return &m_floatUVs;
}

bool GFacetedTopology::isPerFacetColor() const {
  ColorsFlag const flag = getFacetedTopology().getColorsFlag();
  return flag == CF_OneRefPerFacet || flag == CF_OneImmPerFacet;
}
bool GFacetedTopology::isPerFacetThreeColors() const {
  return getFacetedTopology().getColorsFlag() == CF_ThreeImmPerFacet;
}
bool GFacetedTopology::isPerPointColor() const {
  ColorsFlag const flag = getFacetedTopology().getColorsFlag();
  return flag == CF_OneRefPerPoint || flag == CF_OneImmPerPoint;
}
bool GFacetedTopology::isFalseColor() const { return getFacetedTopology().getColorsFlag() != CF_ByMaterial; }

// line: where the report comes from
template<class Real>
static void copyFacetUVs(Arr<Real[2]> const& all, FacetedTopology const& mesh, int facet, int line, Real (*uvs)[2]) {
  // If the facet doesn't exist and getFacet writes nothing, the -1 fails the range check below and
  // the UVs become 0.
  int corners[3] = {-1, -1, -1};
  mesh.getFacet(facet, corners);
  if (all.size() != mesh.numPoints()) dbgWarn(8, {"GraphUtil/GFacetedTopology", line}, "No UVs for this facet");
  for (int k = 0; k < 3; ++k) {
    bool const hasUV = all.size() == mesh.numPoints() && unsigned(corners[k]) < unsigned(all.size());
    for (int i = 0; i < 2; ++i) uvs[k][i] = hasUV ? all[corners[k]][i] : 0;
  }
}

void GFacetedTopology::getFacetDataDouble(int facet, int* indices, double (*points)[3], double (*normals)[3],
                                          double (*uvs)[2]) const {
  FacetedTopology const& mesh = getFacetedTopology();
  // The mesh isn't asked for UVs: its own lack the texture wrapper's transformation, so they come
  // from getUVsDouble().
  mesh.getFacetData(facet, indices, points, normals, nullptr, nullptr);
  if (uvs) copyFacetUVs(*getUVsDouble(), mesh, facet, 81, uvs);
}
void GFacetedTopology::getFacetDataFloat(int facet, int* indices, float (*points)[3], float (*normals)[3],
                                         float (*uvs)[2]) const {
  FacetedTopology const& mesh = getFacetedTopology();
  mesh.getFacetData(facet, indices, points, normals, nullptr, nullptr);
  if (uvs) copyFacetUVs(*getUVsFloat(), mesh, facet, 120, uvs);
}
void GFacetedTopology::getFacetDataFloat(int facet, int* indices, float (*points)[3], float (*normals)[3],
                                         float (*uvs)[2], COLORREF* colors) const {
  getFacetDataFloat(facet, indices, points, normals, uvs);
  if (!colors || !isFalseColor()) return;
  FacetedTopology const& mesh = getFacetedTopology();
  int corners[3] = {-1, -1, -1};
  mesh.getFacet(facet, corners);
  // One colour per facet goes to all three corners. With colours per point the index is that of
  // the corner's point, not the facet's.
  for (int k = 0; k < 3; ++k)
    colors[k] = isPerFacetThreeColors() ? mesh.getColor(facet, k)
                                        : mesh.getColor(isPerPointColor() ? corners[k] : facet, nullptr);
}

GFacetedTopologyRaw::GFacetedTopologyRaw(FacetedTopology const* topology, bool twoSided,
                                         GTextureWrapper const* textureWrapper, GUVCalculator const* uvCalculator)
  : GFacetedTopology(textureWrapper, uvCalculator), m_topology(topology), m_isTwoSided(twoSided) {
  if (!topology) dbgCrash({"GraphUtil/GFacetedTopology", 235});
}

GFacetedTopologyPolymesh::GFacetedTopologyPolymesh(GPolyMesh const* mesh, bool twoSided,
                                                   GTextureWrapper const* textureWrapper,
                                                   GUVCalculator const* uvCalculator)
  : GFacetedTopologyRaw(mesh ? &mesh->getFacetedTopology() : nullptr, twoSided, textureWrapper, uvCalculator) {}
GFacetedTopologyFace::GFacetedTopologyFace(GFace const* face, GLod const& lod, GTextureWrapper const* textureWrapper,
                                           GUVCalculator const* uvCalculator)
  : GFacetedTopology(textureWrapper, uvCalculator), m_face(face) {
  // Without facets from the face m_facets stays null: isValid() is false and an empty mesh is
  // served.
  if (face) m_facets = face->updateCachedFacets(&lod);
  else dbgCrash({"GraphUtil/GFacetedTopology", 168});
}
// Out of line because the header only declares FaceFacets, and releasing m_facets needs the whole
// type.
GFacetedTopologyFace::~GFacetedTopologyFace() = default;
bool GFacetedTopologyFace::isTwoSided() const { return m_face && m_face->isTwoSidedForGraphics(); }
double GFacetedTopologyFace::getFacetEps() const { return m_facets ? m_facets->getFacetEps() : 0; }
FacetedTopology const& GFacetedTopologyFace::getFacetedTopology() const {
  // Made at the first need and shared by all invalid objects, so that there is a mesh to refer to.
  static FacetedTopology const* const empty = FacetedTopology::createFacetedTopology(0);
  return m_facets ? m_facets->getFacetedTopology() : *empty;
}
