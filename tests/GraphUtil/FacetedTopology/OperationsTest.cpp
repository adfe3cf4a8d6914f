/*
 * Runs a table of operations on a FacetedTopology, does the same by hand to a PlainMesh and
 * compares the two. A run starts from a fresh cube() and the mesh that build() makes of it,
 * because operations change both and several of them address the cube's 9 points and 12 facets by
 * number. An entry must leave the plain mesh in the very order the real one should have, since
 * expectSame() compares indices and not just shapes.
 */
#include "gensrc/DebugModes.h"
#include "platform/geometry/TrfUV.h"
#include "tests/GraphUtil/FacetedTopology/PlainMesh.h"
#include "tests/support/HostTest.h"

// Each operation on every kind of mesh, beside the same operation on a plain one.

namespace {

struct Operation {
  char const* name;
  void (*run)(FacetedTopology& mesh, PlainMesh& plain);
};

// Takes x to 3 - x, so (2, 0, 0) lands on (1, 0, 0). The cube's common normal (0, 0, 1) has no x
// and stays as it is.
Trf mirror() { return Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {3, 0, 0}); }

Operation const operations[] = {
    {"assigned to itself, and swapped with itself",
     [](FacetedTopology& mesh, PlainMesh&) {
       mesh.assign(mesh);
       mesh.swap(mesh);
     }},
    {"the same facets at once",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       Arr<int[3]> facets;
       Arr<char> visFlags;
       mesh.getFacets(facets);
       for (PlainMesh::Facet const& facet : plain.facets) visFlags.append(facet.visFlags);
       mesh.addFacets(facets, nullptr, &visFlags);
       for (std::size_t i = 0; i < 12; ++i)
         plain.facets.push_back({plain.facets[i].corners, plain.facets[i].visFlags, {}, {}});
     }},
    {"more points at once, with a normal each",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       Arr<double[3]> points, normals;
       Arr<double[2]> uvs;
       for (int i = 0; i < 5; ++i) {
         points.append({7.0 + i, 8, 9});
         // The true given to addPoints has normals brought to length 1, so (0, 0, 4) is expected
         // back as (0, 0, 1).
         normals.append({0, 0, 4});
         uvs.append({i * 0.5, 1});
         plain.points.push_back({{7.0 + i, 8, 9}, {0, 0, 1}, {i * 0.5, 1}, 0, {}});
       }
       mesh.addPoints(points, &normals, true, &uvs);
     }},
    {"more points at once, with the same normal",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       Arr<double[3]> points;
       Arr<double[2]> uvs;
       points.append({7, 8, 9});
       uvs.append({1, 1});
       double const normal[3] = {0, 4, 0};
       mesh.addPoints(points, normal, true, &uvs);
       plain.points.push_back({{7, 8, 9}, {0, 1, 0}, {1, 1}, 0, {}});
     }},
    {"room for more",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       double offset[3] = {};
       if (mesh.getPointOffset()) {  // new points lie at the offset
         Arr<double[3]> points;
         // Stored points shift along with the offset, so their places are read first and written
         // back afterwards. With build()'s offset (1, 2, 4), point 0 would otherwise read as (-1,
         // -2, -4) once the offset is zero.
         mesh.getPoints(points);
         mesh.setPointOffset(offset);
         for (int i = 0; i < points.size(); ++i) mesh.changePoint(i, points[i], nullptr, false, nullptr);
       }
       mesh.extendPoints(2, 1);
       plain.points.resize(plain.points.size() + 2);
       double const point[3] = {1, 1, 1}, normal[3] = {0, 0, 2}, uv[2] = {3, 4};
       EXPECT_EQ(mesh.changePoint(10, point, normal, true, uv), ErrNone);
       plain.points[10] = {{1, 1, 1}, {0, 0, 1}, {3, 4}, 0, {}};
       mesh.extendFacets(1, 1);
       int const facet[3] = {0, 1, 3};
       char const visFlags = 5;
       mesh.changeFacet(12, facet, nullptr, &visFlags);
       plain.facets.push_back({{0, 1, 3}, 5, {}, {}});
     }},
    {"a facet turned over",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       int const facet[3] = {3, 2, 0};
       mesh.changeFacet(0, facet, nullptr, nullptr);
       plain.facets[0].corners = {3, 2, 0};
     }},
    {"the first, a middle and the last facet deleted",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       for (int const i : {0, 4, 9}) {
         mesh.deleteFacet(i);
         // The last facet fills the gap: 11 moves to 0, then 10 moves to 4. By then 9 is itself
         // the last of ten and is simply dropped.
         plain.facets[std::size_t(i)] = plain.facets.back();
         plain.facets.pop_back();
       }
     }},
    {"moved into a mirror",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       mesh.transform(mirror());
       for (PlainMesh::Point& point : plain.points) {
         point.at = mirror().transformPoint(point.at);
         point.normal = mirror().transformVector(point.normal);
       }
       for (PlainMesh::Facet& facet : plain.facets) {
         // A mirror turns a facet inside out, so two corners change places to keep its normal
         // pointing outwards. That exchanges two edges as well, and their flags follow through a
         // lookup indexed by the old flags, which must lie in 0 to 7 as cube() makes them.
         std::swap(facet.corners[0], facet.corners[1]);
         facet.visFlags = "\0\1\4\5\2\3\6\7"[int(facet.visFlags)];
         // Only in this mode do the entries belong to corners. With CF_OneImmPerFacet, colors[0]
         // is the colour of the whole facet, and a swap would put 3 * i + 1 in place of 3 * i.
         if (plain.colors == CF_ThreeImmPerFacet) std::swap(facet.colors[0], facet.colors[1]);
       }
     }},
    {"textures moved",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       if (!mesh.hasUVs()) return;
       TrfUV trf;
       UV const origin(1, 0);
       // The axes change places and the origin adds 1 to u, so (u, v) becomes (v + 1, u): (0.25,
       // -0.5) goes to (0.5, 0.25).
       trf.setVectors({0, 1}, {1, 0}, &origin);
       mesh.transformUVs(trf);
       for (PlainMesh::Point& point : plain.points) point.uv = {point.uv.v + 1, point.uv.u};
     }},
    {"without the unused point",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       mesh.deleteFacet(11);
       mesh.deleteFacet(10);
       plain.facets.resize(10);
       mesh.removeUnusedData();
       std::vector<PlainMesh::Point> points;
       std::vector<int> newIndex(9, -1);
       // Points are numbered anew in the order they are met from the last corner of the last facet
       // backwards, as removeUnusedData does it. Facet 9 is {0, 6, 2}: point 2 becomes 0, 6
       // becomes 1 and 0 becomes 2, which gives {2, 1, 0}. No facet leads to point 8, so it drops
       // out.
       for (std::size_t i = 10; i-- > 0;)
         for (std::size_t k = 3; k-- > 0;) {
           int& corner = plain.facets[i].corners[k];
           int& index = newIndex[std::size_t(corner)];
           if (index < 0) {
             index = int(points.size());
             points.push_back(plain.points[std::size_t(corner)]);
           }
           corner = index;
         }
       plain.points = points;
       EXPECT_EQ(points.size(), 8u);
     }},
    {"merged with itself, sharing a point",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       crs::Map<int, int> map;
       map[0] = 0;
       mesh.merge(mesh, &map);
       // Point 0 is appended again as point 9 although the map shares it, but no facet uses that
       // copy: facet 0, {0, 2, 3}, comes back as facet 12, {0, 11, 12}. The copies have no
       // colours.
       for (std::size_t i = 0; i < 9; ++i) {
         PlainMesh::Point point = plain.points[i];
         point.color = 0;
         point.ref = {};
         plain.points.push_back(point);
       }
       for (std::size_t i = 0; i < 12; ++i) {
         PlainMesh::Facet facet{plain.facets[i].corners, plain.facets[i].visFlags, {}, {}};
         for (int& corner : facet.corners) corner = corner == 0 ? 0 : corner + 9;
         plain.facets.push_back(facet);
       }
     }},
    {"cleared",
     [](FacetedTopology& mesh, PlainMesh& plain) {
       mesh.clear();
       plain.points.clear();
       plain.facets.clear();
       EXPECT_EQ(mesh.getColorsFlag(), CF_ByMaterial);
     }},
};

}

using OperationsTest = HostTest;

TEST_F(OperationsTest, EveryMeshDoesAsAPlainOne) {
  for (Operation const& operation : operations)
    for (int options = 0; options < 256; ++options)
      for (int normals = NF_OnePerPoint; normals <= NF_OnePerFacet; ++normals)
        for (int colors = CF_OneRefPerFacet; colors <= CF_ByMaterial; ++colors) {
          if (!(options & FTO_Colors) && colors != CF_ByMaterial) continue;
          SCOPED_TRACE(std::string(operation.name) + ", options " + std::to_string(options) + ", normals " +
                       std::to_string(normals) + ", colours " + std::to_string(colors));
          PlainMesh plain = cube();
          plain.normals = NormalsFlag(normals);
          plain.colors = ColorsFlag(colors);
          Owner<FacetedTopology> const mesh = build(plain, options);
          EXPECT_EQ(mesh->getColorsFlag(), colors);
          operation.run(*mesh, plain);
          expectSame(*mesh, plain);
          EXPECT_EQ(mesh->hasUVs(), (options & (FTO_FloatUVs | FTO_DoubleUVs)) != 0);
          EXPECT_EQ(mesh->hasEdgeVisFlags(), (options & FTO_EdgeVisFlags) != 0);
          // An ASSERT inside expectSame() leaves only that function, so this is what stops the
          // loops at the first combination that fails.
          ASSERT_FALSE(HasFailure());
        }
}
