/*
 * Keeps a mesh as plain vectors and serves as the expected result for the FacetedTopology tests.
 * cube() makes the usual content, build() turns a plain mesh into a real one with given options,
 * and expectSame() reads the real one back and compares. Tests change both sides in step between
 * these two calls. Values the real mesh has no room for stay in the plain one and are skipped in
 * the comparison.
 */
#pragma once
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/geometry/Trf.h"
#include "tests/support/Near.h"
#include <array>
#include <vector>

// What a mesh should hold, kept as simply as possible.
struct PlainMesh {
  struct Point {
    XYZ at, normal;
    UV uv;
    COLORREF color = 0;
    ColorId ref;
  };
  struct Facet {
    std::array<int, 3> corners;
    char visFlags = 0;
    // One entry for each corner with CF_ThreeImmPerFacet; with CF_OneImmPerFacet only the first
    // one counts. Colours by reference are kept apart in ref.
    COLORREF colors[3] = {};
    ColorId ref;
  };
  std::vector<Point> points;
  std::vector<Facet> facets;
  NormalsFlag normals = NF_OnePerPoint;
  ColorsFlag colors = CF_ByMaterial;
  XYZ commonNormal;

  XYZ facetNormal(Facet const& facet) const {
    // The order of the corners decides the side. Facet 0 of the cube, {0, 2, 3}, has the edges (0,
    // 2, 0) and (2, 2, 0), whose cross product (0, 0, -4) becomes (0, 0, -1), pointing out of the
    // cube. A facet without area has length 0 here and no usable normal.
    XYZ const a = at(facet, 0), b = at(facet, 1), c = at(facet, 2), normal = (b - a).cross(c - a);
    return 1 / normal.length() * normal;
  }
  XYZ at(Facet const& facet, int corner) const { return points[std::size_t(facet.corners[std::size_t(corner)])].at; }
};

// A cube of side 2 with a point that belongs to nothing. All numbers fit into floats.
inline PlainMesh cube() {
  PlainMesh mesh;
  for (int i = 0; i < 9; ++i) {
    // The bits of i choose the corner, x first: 3 gives (2, 2, 0). Point 8 lies outside and no
    // facet refers to it.
    XYZ const at = i == 8 ? XYZ(5, 5, 5) : XYZ(i & 1 ? 2 : 0, i & 2 ? 2 : 0, i & 4 ? 2 : 0);
    XYZ normal;
    // A unit vector along one axis, unrelated to the cube's shape, so that normals of points and
    // of facets can be told apart.
    normal[i % 3] = 1;
    // Multiples of a quarter and a half are exact in floats, which lets expectSame() compare UVs
    // without a tolerance.
    mesh.points.push_back({at, normal, UV(i * 0.25, i * -0.5), COLORREF(0x10000 + i), ColorId(i)});
  }
  int const sides[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
  for (auto const& s : sides)
    for (auto const& corners : {std::array{s[0], s[1], s[2]}, std::array{s[0], s[2], s[3]}}) {
      int const i = int(mesh.facets.size());
      // A side gives two facets with the same first corner: the first side makes {0, 2, 3} and {0,
      // 3, 1}. Tests rely on this order and on the flags staying within 0 to 7. Facet 5 gets the
      // colours 15, 16 and 17.
      mesh.facets.push_back(
          {corners, char(i % 8), {COLORREF(3 * i), COLORREF(3 * i + 1), COLORREF(3 * i + 2)}, ColorId(i)});
    }
  mesh.commonNormal = XYZ(0, 0, 1);
  return mesh;
}

inline void addColors(FacetedTopology& mesh, PlainMesh const& plain) {
  if (!(mesh.getOptions() & FTO_Colors)) return;
  // The mode comes first, since it decides whether facets, corners or points take the colours set
  // below. With CF_ByMaterial nothing more is set.
  mesh.setColorsFlag(plain.colors);
  for (int i = 0; i < mesh.numFacets(); ++i) {
    PlainMesh::Facet const& facet = plain.facets[std::size_t(i)];
    if (plain.colors == CF_OneRefPerFacet) mesh.setColor(i, facet.ref);
    if (plain.colors == CF_OneImmPerFacet) mesh.setColor(i, facet.colors[0]);
    if (plain.colors == CF_ThreeImmPerFacet)
      for (int corner = 0; corner < 3; ++corner) mesh.setColor(i, corner, facet.colors[corner]);
  }
  for (int i = 0; i < mesh.numPoints(); ++i) {
    PlainMesh::Point const& point = plain.points[std::size_t(i)];
    if (plain.colors == CF_OneRefPerPoint) mesh.setColor(i, point.ref);
    if (plain.colors == CF_OneImmPerPoint) mesh.setColor(i, point.color);
  }
}

// The mesh with these options, made point by point and facet by facet.
inline Owner<FacetedTopology> build(PlainMesh const& plain, int options) {
  Owner<FacetedTopology> mesh(FacetedTopology::createFacetedTopology(options));
  double offset[3] = {1, 2, 4};
  // Has to come before the points are added, because a later change of the offset would move them.
  // A null offset means that this storage has none.
  if (mesh->getPointOffset()) mesh->setPointOffset(offset);
  mesh->setNormalsFlag(plain.normals, plain.commonNormal.data(), false);
  for (PlainMesh::Point const& point : plain.points) {
    double const at[3] = {point.at.x, point.at.y, point.at.z};
    mesh->addPoint(at, point.normal.data(), false, point.uv.data(), 2);
  }
  for (PlainMesh::Facet const& facet : plain.facets) mesh->addFacet(facet.corners.data(), nullptr, &facet.visFlags);
  // Colours come last: addColors() goes by the numbers of points and facets the mesh has by then.
  addColors(*mesh, plain);
  return mesh;
}

// Asks for everything, one by one and in arrays. Of flags, UVs and colours only what the mesh has now.
inline void expectSame(FacetedTopology const& mesh, PlainMesh const& plain) {
  // These must stop the function, as the loops below use the mesh's counts to index the plain
  // vectors. A caller that should stop too has to ask HasFailure().
  ASSERT_EQ(mesh.numPoints(), int(plain.points.size()));
  ASSERT_EQ(mesh.numFacets(), int(plain.facets.size()));
  ASSERT_EQ(mesh.getNormalsFlag(), plain.normals);
  EXPECT_EQ(mesh.checkSanity(false), ErrNone);
  Arr<double[3]> points;
  Arr<float[3]> floatNormals;
  Arr<int[3]> facets;
  mesh.getPoints(points);
  mesh.getNormals(floatNormals);
  mesh.getFacets(facets);

  for (int i = 0; i < mesh.numPoints(); ++i) {
    PlainMesh::Point const& point = plain.points[std::size_t(i)];
    float at[3];
    double v[3];
    mesh.getPoint(i, at);
    EXPECT_TRUE(isNear({at[0], at[1], at[2]}, point.at, 1e-6)) << "point " << i;
    EXPECT_TRUE(isNear(XYZ(points[i]), point.at, 1e-6)) << "point " << i;
    if (plain.normals == NF_OnePerPoint) {
      EXPECT_TRUE(isNear(XYZ(mesh.getNormal(i, v)), point.normal, 1e-6)) << "point " << i;
    }
    if (mesh.hasUVs()) {
      double uv[2];
      mesh.getUV(i, uv);
      EXPECT_EQ(UV(uv[0], uv[1]), point.uv) << "point " << i;
    }
    // Takes the number of the reference itself as the colour, so a reference can be checked
    // without a table of colours.
    auto const resolve = [](ColorId color) { return COLORREF(color.asInteger()); };
    if (mesh.getColorsFlag() == CF_OneRefPerPoint) {
      EXPECT_EQ(mesh.getColor(i, resolve), COLORREF(point.ref.asInteger()));
    }
    if (mesh.getColorsFlag() == CF_OneImmPerPoint) { EXPECT_EQ(mesh.getColor(i, nullptr), point.color); }
  }

  for (int i = 0; i < mesh.numFacets(); ++i) {
    PlainMesh::Facet const& facet = plain.facets[std::size_t(i)];
    int indices[3];
    double corners[3][3], normals[3][3];
    char visFlags = 0;
    mesh.getFacetData(i, indices, corners, normals, nullptr, &visFlags);
    for (int k = 0; k < 3; ++k) {
      EXPECT_EQ(indices[k], facet.corners[std::size_t(k)]) << "facet " << i;
      EXPECT_EQ(facets[i][k], facet.corners[std::size_t(k)]) << "facet " << i;
      EXPECT_TRUE(isNear(XYZ(corners[k]), plain.at(facet, k), 1e-6)) << "facet " << i;
      // getFacetData gives a normal for each corner in every mode, so the one expected is picked
      // by mode: the common one, one computed from the corners, or that of the corner's point.
      XYZ const normal = plain.normals == NF_OneForAll     ? plain.commonNormal
                         : plain.normals == NF_OnePerFacet ? plain.facetNormal(facet)
                                                           : plain.points[std::size_t(indices[k])].normal;
      EXPECT_TRUE(isNear(XYZ(normals[k]), normal, 1e-6)) << "facet " << i;
      if (mesh.getColorsFlag() == CF_ThreeImmPerFacet) { EXPECT_EQ(mesh.getColor(i, k), facet.colors[k]); }
    }
    if (mesh.hasEdgeVisFlags()) { EXPECT_EQ(visFlags, facet.visFlags) << "facet " << i; }
    auto const resolve = [](ColorId color) { return COLORREF(color.asInteger()); };
    if (mesh.getColorsFlag() == CF_OneRefPerFacet) {
      EXPECT_EQ(mesh.getColor(i, resolve), COLORREF(facet.ref.asInteger()));
    }
    if (mesh.getColorsFlag() == CF_OneImmPerFacet) { EXPECT_EQ(mesh.getColor(i, nullptr), facet.colors[0]); }
  }
}
