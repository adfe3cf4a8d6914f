/*
 * Tests the mesh as a node: its defaults, the numbers by which a pick names an edge, a vertex or a
 * triangle, copying, storing and reading. For old documents, oldMesh stores an empty mesh and
 * rewrites its record into the old layout, which readObject then has to upgrade. Complaints are
 * collected by the host and compared as text or counted where they matter.
 */
#include "GNodes/Meshes/FacetedTopol.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include "tests/support/TestMeshes.h"

namespace {

using MeshNodeTest = HostTest;

std::vector<XYZ> const square = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
Facets const twoFacets = {{0, 1, 2}, {0, 2, 3}};

}

TEST_F(MeshNodeTest, IsEmptyAtFirst) {
  GPolyMesh mesh;
  EXPECT_EQ(mesh.getFacetedTopology().numPoints() + mesh.getFacetedTopology().numFacets(), 0);
  EXPECT_FALSE(mesh.isEdge(0) || mesh.isVertex(0) || mesh.isTriangle(0));
  EXPECT_FALSE(mesh.getMaterialID().isValid() || mesh.getInteriorGStyleID().isValid());
  mesh.transform(Trf(XYZ(1, 2, 3)));

  // Three bits are left of the number, read as signed: 7 is binary 111 and comes back as -1, 9 is
  // 1001 and comes back as 1. The first value is the default, so nothing is set for it.
  int const given[] = {2, 7, 9, -4}, expected[] = {2, -1, 1, -4};
  for (int i = 0; i < 4; ++i) {
    if (i > 0) mesh.setWhatCanBeRef(given[i]);
    EXPECT_EQ(mesh.whatCanBeRef(), expected[i]);
  }
  EXPECT_FALSE(mesh.getDoNotPrehighlight());
}

TEST_F(MeshNodeTest, PicksNameItsParts) {
  GPolyMesh mesh;
  addTo(mesh, square, twoFacets);
  std::string kinds;
  // The numbers run on: three edges a facet come first, 0 to 5, then the four points, 6 to 9, then
  // the facets, 10 and 11. -1 and 12 are just outside.
  for (int ref = -1; ref < 13; ++ref)
    kinds += mesh.isEdge(ref) ? 'e' : mesh.isVertex(ref) ? 'v' : mesh.isTriangle(ref) ? 't' : '-';
  EXPECT_EQ(kinds, "-eeeeeevvvvtt-");
  XYZ p0, p1;
  // Edge 5 is the third one of facet 1, (0, 2, 3), and so runs from point 3 back to point 0.
  // Vertex 8 is point 8 - 6 = 2.
  mesh.getEdge(5, p0.data(), p1.data());
  EXPECT_TRUE(isNear(p0, square[3]) && isNear(p1, square[0]));
  mesh.getVertex(8, p0.data());
  EXPECT_TRUE(isNear(p0, square[2]));
  // 6 is a vertex and 5 is an edge, so both calls are refused: p0 still holds point 2, and there
  // are two reports.
  mesh.getEdge(6, p0.data(), p1.data());
  mesh.getVertex(5, p0.data());
  EXPECT_TRUE(isNear(p0, square[2]));
  std::string const reports = host.takeReports();
  EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), 2) << reports;
  GPolyMesh damaged;
  // Edges 1 and 2 lead to point 7, which doesn't exist; edge 0 runs between two valid points.
  addTo(damaged, square, {{0, 1, 7}});
  EXPECT_TRUE(damaged.isEdge(0));
  EXPECT_FALSE(damaged.isEdge(1) || damaged.isEdge(2));
  EXPECT_NE(dumped(mesh, 1).find("\n  1 facet=(0, 2, 3)\n"), std::string::npos);
  EXPECT_NE(dumped(mesh, 2).find("\n  3 point=(0, 1, 0)\n"), std::string::npos);
}

TEST_F(MeshNodeTest, CopiesHaveEverything) {
  GPolyMesh mesh;
  mesh.getFacetedTopologyForWrite(FTO_FloatUVs | FTO_Colors | FTO_EdgeVisFlags);
  addTo(mesh, square, twoFacets, {1, 2});
  mesh.getFacetedTopologyForWrite(0).setColorsFlag(CF_OneImmPerFacet);
  mesh.getFacetedTopologyForWrite(0).setColor(1, COLORREF(0x123456));
  mesh.setTag(5);
  mesh.setMaterialID(ElementId(6));
  mesh.setInteriorGStyleID(ElementId(7));
  mesh.setAllowSolidFillPatternOverride(true);
  mesh.setDoUseEdgeVisibilityData(true);

  for (bool const isWhole : {false, true}) {  // with the node's record
    Owner<GPolyMesh> const copy = isWhole ? copyObject(&mesh) : mesh.copy();
    EXPECT_EQ(copy->getTag(), isWhole ? 5 : -1);
    EXPECT_TRUE(copy->getFacetedTopology().equals(mesh.getFacetedTopology()));
    EXPECT_TRUE(copy->getFacetedTopology().hasUVs());
    EXPECT_EQ(copy->getFacetedTopology().getColor(1, nullptr), COLORREF(0x123456));
    EXPECT_EQ(copy->getMaterialID(), ElementId(6));
    EXPECT_EQ(copy->getInteriorGStyleID(), ElementId(7));
    EXPECT_TRUE(copy->getAllowSolidFillPatternOverride() && copy->getDoUseEdgeVisibilityData());
  }

  GPolyMesh plain;
  addTo(plain, square, twoFacets);
  mesh.copy()->assign(plain);  // no complaint about flags that nobody sets

  Owner<GPolyMesh> read;
  EXPECT_EQ(gfx::readObject(gfx::storeObject(mesh), &read), ErrNone);
  EXPECT_TRUE(gfx::sameMembers(*read, mesh));
  EXPECT_EQ(read->getFacetedTopology().getEdgeVisFlags(1), 2);
}

// --- Old documents

namespace {

// A mesh as version 1 of its triangles was stored
gfx::StoredData oldMesh(std::vector<XYZ> const& points, Facets const& facets, std::vector<XYZ> const& normals) {
  gfx::StoredData data = gfx::storeObject(GPolyMesh());
  gfx::StoredPart& mesh = data.part("GPolyMesh");
  mesh.version = 3;
  mesh.remove("m_pFacetedTopology");
  mesh.remove("m_materialID");
  mesh.set("m_renderStyleId", ElementId(7));
  mesh.set("m_whatCanBeRef", 3);
  // This has to come before the next line, which looks up the part that it adds.
  mesh.set("m_facetedTopol", FacetedTopol());
  gfx::StoredPart& old = data.part("FacetedTopol");
  old.version = 1;
  for (char const* name : {"pointsArr", "normVecsArr", "m_normalsFlag", "m_theNewCommonNormal", "m_edgeVisFlags"})
    old.remove(name);
  auto const toArr = [](std::vector<XYZ> const& vectors) {
    Arr<double[3]> result;
    for (XYZ const& v : vectors) std::copy_n(v.data(), 3, *result.extend());
    return result;
  };
  Arr<Facet> corners;
  for (auto const& facet : facets) std::copy_n(facet.data(), 3, corners.extend()->vertices);
  old.set("points", toArr(points));
  old.set("normVecs", toArr(normals));
  old.set("facets", corners);
  return data;
}

}

TEST_F(MeshNodeTest, ReadsMeshesOfOldDocuments) {
  XYZ const up(0, 0, 1), down(0, 0, -1), right(1, 0, 0);
  char const invalid[] = "8 GNodes/GPolyMesh: FacetedTopol upgrade found invalid data.\n";
  std::vector<XYZ> const triangle = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
  struct {
    char const* name;
    std::vector<XYZ> points;
    Facets facets;
    std::vector<XYZ> normals;
    // Version 1 has no flag, so it follows from the number of normals: a single one is for all, as
    // many as points are one a point, and otherwise there is one a facet.
    NormalsFlag flag;
    // Surplus normals are dropped, and missing ones are calculated from the facets. With three
    // points and three facets, three normals could mean either. Down, up, up are those of the
    // facets in another order, so they are sorted to up, down, up; down, up, right has one that no
    // facet has, and stays with the points.
    std::vector<XYZ> expected;
    std::string reports;
  } const cases[] = {
      {"one normal", triangle, {{0, 1, 2}}, {2 * up}, NF_OneForAll, {}, ""},
      {"one a point", triangle, {{0, 1, 2}}, {up, right, up}, NF_OnePerPoint, {up, right, up}, ""},
      {"too many", triangle, {{0, 1, 2}}, {right, up}, NF_OnePerFacet, {right}, ""},
      {"too few", triangle, {{0, 1, 2}, {0, 2, 1}}, {}, NF_OnePerFacet, {up, down}, ""},
      {"facets in another order",
       triangle,
       {{0, 1, 2}, {0, 2, 1}, {0, 1, 2}},
       {down, up, up},
       NF_OnePerFacet,
       {up, down, up},
       ""},
      {"as many facets as points",
       triangle,
       {{0, 1, 2}, {0, 2, 1}, {0, 1, 2}},
       {down, up, right},
       NF_OnePerPoint,
       {down, up, right},
       ""},
      {"no points", {}, {{0, 1, 2}}, {up}, NF_OneForAll, {}, invalid + std::string(invalid)},
      {"a point that doesn't exist", triangle, {{0, 1, 65536 + 2}}, {up}, NF_OneForAll, {}, invalid},
  };
  for (auto const& test : cases) {
    Owner<GPolyMesh> mesh;
    ASSERT_EQ(gfx::readObject(oldMesh(test.points, test.facets, test.normals), &mesh), ErrNone) << test.name;
    EXPECT_EQ(mesh->getMaterialID(), ElementId(7));
    EXPECT_EQ(mesh->whatCanBeRef(), 3);
    FacetedTopology const& topology = mesh->getFacetedTopology();
    EXPECT_EQ(topology.numPoints(), int(test.points.size()));
    EXPECT_EQ(topology.numFacets(), int(test.facets.size()));
    EXPECT_EQ(topology.getNormalsFlag(), test.flag) << test.name;
    ASSERT_EQ(topology.numNormals(), int(test.expected.size())) << test.name;
    for (int i = 0; i < topology.numNormals(); ++i) {
      XYZ normal;
      topology.getNormal(i, *gfx::toArrays(&normal));
      EXPECT_TRUE(isNear(normal, test.expected[std::size_t(i)], 1e-6)) << test.name;
    }
    // point[1] tells whether the third corner was found: it becomes 1 for the point (0, 1, 0) and
    // stays -1 otherwise. So 65536 + 2 must not turn into 2, as it would if cut to 16 bits.
    double point[3] = {-1, -1, -1};
    int facet[3] = {0, 1, 2};
    topology.getFacet(0, facet);
    topology.getPoint(facet[2], point);
    EXPECT_EQ(point[1], test.reports.empty() ? 1 : -1) << test.name;
    EXPECT_EQ(host.takeReports(), test.reports) << test.name;
  }
}

TEST_F(MeshNodeTest, KeepsWhatOldDocumentsHadBesideTheTriangles) {
  // 0.1 has no exact float, so finding it again further down shows that the doubles were kept.
  std::vector<XYZ> const points = {{0.1, 0, 0}, {1, 0, 0}, {0, 1, 0}};
  gfx::StoredData data = oldMesh(points, {{0, 1, 2}}, {{0, 0, 1}});
  // In old documents the flags belong to the mesh itself; they have to move over to its triangles.
  Arr<char> const visFlags = {5};
  data.part("GPolyMesh").set("m_edgeVisFlags", visFlags);
  Owner<GPolyMesh> mesh;
  ASSERT_EQ(gfx::readObject(data, &mesh), ErrNone);
  EXPECT_EQ(mesh->getFacetedTopology().getEdgeVisFlags(0), 5);

  Arr<double[3]> const* exact = nullptr;
  ASSERT_TRUE(FacetedTopolDoubleToFloatUpgrade::lookupArray(mesh.get(), &exact));
  EXPECT_EQ((*exact)[0][0], 0.1);
  // The exact points belong to one mesh, and are kept only until the next document load begins.
  GPolyMesh const other;
  EXPECT_FALSE(FacetedTopolDoubleToFloatUpgrade::lookupArray(&other, &exact));
  gfx::beginDocumentLoad();
  EXPECT_FALSE(FacetedTopolDoubleToFloatUpgrade::lookupArray(mesh.get(), &exact));
}
