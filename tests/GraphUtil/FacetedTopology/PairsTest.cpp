/*
 * Moves meshes between storages of different kinds by assigning, swapping, comparing, storing,
 * merging and upgrading, and checks what survives. Points, facets and normals must come through;
 * edge flags, UVs and colours only where both sides have room for them. The expected content comes
 * from cube() and triangle(), which differ in size and values, so leftovers of the old content
 * would show. Reports collected by the host are part of the expected result.
 */
#include "platform/objects/ObjectStore.h"
#include "tests/GraphUtil/FacetedTopology/PlainMesh.h"
#include "tests/support/DamagedData.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"

// Meshes of every kind go into meshes of every other kind, into files and back.

namespace {

// Keeps the option words that a new mesh gives back unchanged, so a kind of storage is listed
// once. Three index sizes, three kinds of points, edge flags or not, three choices for UVs and
// colours or not make 3 * 3 * 2 * 3 * 2 = 108.
std::vector<int> allOptions() {
  std::vector<int> all;
  for (int options = 0; options < 256; ++options) {
    Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(options));
    if (mesh->getOptions() == options) all.push_back(options);
  }
  return all;
}

// The common normal (0, 1, 0) differs from the points' and the facet's own normal (0, 0, 1), so
// taking one for the other does not go unnoticed.
PlainMesh triangle() {
  PlainMesh mesh;
  mesh.points = {{{0, 0, 0}, {0, 0, 1}, {0, 0}, 1, ColorId(4)},
                 {{1, 0, 0}, {0, 0, 1}, {1, 0}, 2, ColorId(5)},
                 {{0, 1, 0}, {0, 0, 1}, {0, 1}, 3, ColorId(6)}};
  mesh.facets = {{{0, 1, 2}, 7, {7, 8, 9}, ColorId(10)}};
  mesh.commonNormal = XYZ(0, 1, 0);
  return mesh;
}

constexpr int anyUVs = FTO_FloatUVs | FTO_DoubleUVs;

// The mesh holds what both it and the source have room for.
void expectPassedOn(FacetedTopology& mesh, int source, PlainMesh const& plain) {
  expectSame(mesh, plain);
  int const both = mesh.getOptions() & source;
  EXPECT_EQ(mesh.hasEdgeVisFlags(), (both & FTO_EdgeVisFlags) != 0);
  // Float and double UVs convert into each other, so any UV bit on either side will do. A plain
  // AND of the options would miss a float source in a double mesh.
  EXPECT_EQ(mesh.hasUVs(), (mesh.getOptions() & anyUVs) && (source & anyUVs));
  EXPECT_EQ(mesh.getColorsFlag(), both & FTO_Colors ? plain.colors : CF_ByMaterial);
}
// Room for edge flags or UVs that the source did not have is still unfilled after an assignment or
// a swap. Call this after the checks, which look at the mesh as it was passed on.
void fillGaps(FacetedTopology& mesh) {  // or it complains at its end
  if (mesh.getOptions() & FTO_EdgeVisFlags) mesh.initEdgeVisFlags(0);
  if (mesh.getOptions() & anyUVs) mesh.initUVs();
}

// By the rules of comparing: everything but points, facets and UVs only within the same storage.
bool areComparable(int a, int b, ColorsFlag colors) {
  if ((a ^ b) & FTO_Tiny) return false;
  // Edge flags that only one side has do not count. When both have them, the low four option bits
  // must agree: FTO_EdgeVisFlags against FTO_EdgeVisFlags | FTO_Big is unequal even with the same
  // content.
  if ((a & b & FTO_EdgeVisFlags) && ((a ^ b) & 15)) return false;
  return !(a & b & FTO_Colors) || colors == CF_ByMaterial || a == b;
}

}

class PairsTest : public HostTest {
protected:
  // The one thing that is said when a mesh without room for colours gets some.
  void expectColorsLost(bool lost) {
    std::string const reports = host.takeReports();
    if (!lost) EXPECT_EQ(reports, "");
    else EXPECT_NE(reports.find("Access to unsupported data in FacetedTopology"), std::string::npos) << reports;
    // The bool counts as 0 or 1 here, so a loss must be reported in exactly one line.
    EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), lost);
  }
};

TEST_F(PairsTest, AnyMeshCanBeAssignedToAndSwappedWithAnyOther) {
  std::vector<int> const all = allOptions();
  ASSERT_EQ(all.size(), 108u);
  int turn = 0;
  for (int const a : all)
    for (int const b : all) {
      SCOPED_TRACE("options " + std::to_string(a) + " and " + std::to_string(b));
      PlainMesh first = cube(), second = triangle();
      // A running number picks the modes, as trying every mix for every pair would multiply the
      // 108 * 108 pairs. Turn 7 gives normals 7 % 3 = 1 and 7 / 3 % 3 = 2, and colours 7 % 6 = 1
      // and 7 / 6 % 6 = 1. The casts need enum values that run from 0 without gaps.
      first.normals = NormalsFlag(++turn % 3);
      second.normals = NormalsFlag(turn / 3 % 3);
      first.colors = a & FTO_Colors ? ColorsFlag(turn % 6) : CF_ByMaterial;
      second.colors = b & FTO_Colors ? ColorsFlag(turn / 6 % 6) : CF_ByMaterial;
      Owner<FacetedTopology> const one = build(first, a), other = build(second, b), copy = build(second, b);

      copy->assign(*one);
      bool const losesColors = first.colors != CF_ByMaterial && !(b & FTO_Colors);
      expectColorsLost(losesColors);
      expectPassedOn(*copy, a, first);
      EXPECT_EQ(copy->equals(*one), areComparable(a, b, first.colors));
      fillGaps(*copy);

      one->swap(*other);
      bool const losesOthers = second.colors != CF_ByMaterial && !(a & FTO_Colors);
      // At most one direction can lose colours, since that takes colours on one side and no room
      // on the other. One report is therefore enough for the whole swap.
      expectColorsLost(losesColors || losesOthers);
      expectPassedOn(*one, b, second);
      expectPassedOn(*other, a, first);
      fillGaps(*one);
      fillGaps(*other);
      ASSERT_FALSE(HasFailure());
    }
}

TEST_F(PairsTest, EqualMeshesMayDifferWithinTheTolerance) {
  struct {
    int options;
    double close, apart;
  } const cases[] = {{FTO_FloatUVs, 2e-5, 4e-5}, {FTO_DoublePoints | FTO_DoubleUVs, 5e-10, 2e-9}};
  for (auto const& [options, close, apart] : cases)
    for (bool const isPoint : {true, false})
      for (double const shift : {close, apart}) {
        PlainMesh moved = triangle();
        if (isPoint) moved.points[1].at.x += shift;
        else moved.points[1].uv.u += shift;
        Owner<FacetedTopology> const a = build(triangle(), options), b = build(moved, options);
        // The exact comparison of doubles is fine: shift is a copy of either close or apart.
        EXPECT_EQ(a->equals(*b), shift == close) << options << " " << shift;
      }
}

TEST_F(PairsTest, StoredMeshesComeBackWithoutUVsAndColors) {
  for (int const options : allOptions())
    for (int normals = NF_OnePerPoint; normals <= NF_OnePerFacet; ++normals) {
      PlainMesh plain = cube();
      plain.normals = NormalsFlag(normals);
      Owner<FacetedTopology> const mesh = build(plain, options);
      Owner<FacetedTopology> read;
      gfx::StoredData data;
      // The span does not own the bytes. It is made within the call, so an array returned by value
      // still lives while fromBytes reads it.
      ASSERT_EQ(gfx::fromBytes(
                    [](Arr<unsigned char> const& bytes) {
                      return std::span(bytes.data(), std::size_t(bytes.size()));
                    }(gfx::toBytes(gfx::storeObject(*mesh))),
                    &data),
                ErrNone);
      ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
      // Only the low four option bits are stored. The bits for UVs, colours and FTO_Tiny are gone
      // in the mesh that is read.
      EXPECT_EQ(read->getOptions(), options & 15);
      expectSame(*read, plain);
      ASSERT_FALSE(HasFailure()) << options;
    }
}

TEST_F(PairsTest, DamagedMeshesDoNoHarm) {
  for (int const options : {0, 10, 13}) {
    PlainMesh plain = cube();
    plain.normals = options == 10 ? NF_OnePerFacet : NF_OnePerPoint;
    int const numRead = useDamaged(*build(plain, options), [](FacetedTopology& mesh) {
      mesh.checkSanity(true);
      dumped(mesh);
      for (int i = 0; i < mesh.numFacets(); ++i) {
        double points[3][3], normals[3][3];
        mesh.getFacetData(i, nullptr, points, normals, nullptr, nullptr);
      }
      Owner<FacetedTopology> const other = build(triangle(), FTO_Big | FTO_EdgeVisFlags | FTO_DoubleUVs | FTO_Colors);
      other->assign(mesh);
      mesh.merge(mesh, nullptr);
      mesh.merge(*other, nullptr);
      mesh.transform(Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}));
      mesh.changeFacet(0, nullptr, nullptr, nullptr);
      mesh.deleteFacet(0);
      mesh.removeUnusedData();
      mesh.swap(*other);
      while (mesh.numFacets() > 0) mesh.deleteFacet(0);
    });
    EXPECT_GT(numRead, 100);
  }
}

TEST_F(PairsTest, AnUpgradeKeepsAllThatWasThere) {
  PlainMesh plain = cube();
  plain.colors = CF_OneImmPerFacet;
  Owner<FacetedTopology> mesh = build(plain, FTO_Colors | FTO_OffsetPoints);
  // A mesh that already has what is asked for must stay the same object, so its address is
  // compared after the first upgrade.
  FacetedTopology const* const before = mesh.get();
  FacetedTopology::upgradeFacetedTopology(mesh, FTO_OffsetPoints);
  EXPECT_EQ(mesh.get(), before);

  FacetedTopology::upgradeFacetedTopology(mesh, FTO_Big | FTO_FloatUVs);
  EXPECT_EQ(mesh->getOptions(), FTO_Colors | FTO_OffsetPoints | FTO_Big | FTO_FloatUVs);
  // The upgrade makes room for UVs but has none to put there. They are filled in below for the
  // same reason as in fillGaps().
  EXPECT_FALSE(mesh->hasUVs());
  expectPassedOn(*mesh, FTO_Colors, plain);
  mesh->initUVs();

  FacetedTopology::upgradeFacetedTopology(mesh, FTO_Recreate);
  EXPECT_EQ(mesh->getOptions(), 0);
  EXPECT_EQ(mesh->numPoints(), 0);
  Owner<FacetedTopology> none;
  FacetedTopology::upgradeFacetedTopology(none, FTO_EdgeVisFlags | FTO_Tiny);
  EXPECT_EQ(none->getOptions(), FTO_EdgeVisFlags | FTO_Tiny);
}
