/*
 * Hands wrong input to meshes and checks the report, the returned value and what is left of the
 * mesh. Most tests start from the same cube of 12 facets and 9 points, make a mistake and take its
 * report at once, because the check wants exactly one. Some mistakes are refused and leave the
 * mesh as it was, while others are reported and carried out with zeros for what is missing. The
 * last tests turn to the sanity check and to coordinates that are not numbers.
 */
#include "gensrc/DebugModes.h"
#include "platform/geometry/Vec.h"
#include "tests/GraphUtil/FacetedTopology/PlainMesh.h"
#include "tests/support/HostTest.h"
#include <limits>

// What callers can do wrong is reported and harms nothing.

namespace {

constexpr int everything = FTO_EdgeVisFlags | FTO_FloatUVs | FTO_Colors;

}

class MistakesTest : public HostTest {
protected:
  // one report that has this text
  void expectReport(char const* text) {
    std::string const reports = host.takeReports();
    EXPECT_NE(reports.find(text), std::string::npos) << reports;
    EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), 1) << reports;
  }
  void expectAssertion() { expectReport("Assertion failed: line "); }
};

TEST_F(MistakesTest, WrongIndicesReadAndChangeNothing) {
  // Normals belong to points in one round and to facets in the other, so the index is checked
  // against both counts.
  for (NormalsFlag const normals : {NF_OnePerPoint, NF_OnePerFacet}) {
    PlainMesh plain = cube();
    plain.normals = normals;
    plain.colors = CF_OneImmPerFacet;
    Owner<FacetedTopology> const mesh = build(plain, everything);
    // 12 is the first index past the facets and is past the 9 points too. The extreme integers
    // would overflow if the index were multiplied before it is checked.
    for (int const i : {-1, 12, INT_MAX, INT_MIN}) {
      // Values to recognize: a read that fails has to leave 7, 8 and 9 as they are.
      int facet[3] = {7, 8, 9};
      double v[3] = {7, 8, 9}, uv[2] = {7, 8};
      float f[3] = {7, 8, 9};
      EXPECT_EQ(mesh->getFacet(i, facet)[2], 9);
      EXPECT_EQ(mesh->getPoint(i, v)[2], 9);
      EXPECT_EQ(mesh->getPoint(i, f)[2], 9);
      EXPECT_EQ(mesh->getNormal(i, v)[2], 9);
      EXPECT_EQ(mesh->getUV(i, uv)[1], 8);
      EXPECT_EQ(mesh->getEdgeVisFlags(i), 0);
      EXPECT_EQ(mesh->getColor(i, nullptr), 0u);
      int const corners[3] = {0, 1, i};
      EXPECT_NE(mesh->computeFacetNormal(corners, v), ErrNone);
      // Unlike the reads above, this one does write: the normal becomes zero along with the error.
      EXPECT_TRUE(vecIsNull(v));

      mesh->deleteFacet(i);
      // Exactly one report is allowed here, so the reads above must have been silent.
      expectAssertion();
      mesh->changeFacet(i, facet, v, "");
      expectAssertion();
      EXPECT_EQ(mesh->changePoint(i, v, v, false, uv), ErrInvalidInput);
      expectAssertion();
      mesh->setColor(i, COLORREF(1));
      expectAssertion();
    }
    expectSame(*mesh, plain);
  }
}

TEST_F(MistakesTest, MissingDataIsZero) {
  Owner<FacetedTopology> const mesh = build(cube(), everything);
  double const point[3] = {1, 2, 3};
  // Without corners there is no facet to add: -1 comes back and the count stays at 12.
  EXPECT_EQ(mesh->addFacet(nullptr, nullptr, nullptr), -1);
  expectAssertion();
  // The mesh keeps coordinates, but none are given. The point is added all the same, behind the
  // cube's points 0 to 8.
  EXPECT_EQ(mesh->addPoint(point, point, false, nullptr, 2), 9);
  expectAssertion();
  double const uv[2] = {1, 2};
  EXPECT_EQ(mesh->addPoint(point, nullptr, true, uv, 2), 10);
  expectAssertion();
  // An empty list without normals; whatever is reported is thrown away, so that it does not count
  // for the next check.
  mesh->addPoints({}, nullptr, false, nullptr);
  host.takeReports();
  Arr<double[3]> two;
  two.resize(2);
  Arr<double[2]> uvs;
  uvs.resize(2);
  mesh->addPoints(two, nullptr, false, &uvs);
  expectAssertion();
  double v[3];
  // Point 12 is the second of the two just added without normals.
  EXPECT_TRUE(vecIsNull(mesh->getNormal(12, v)));
  mesh->extendPoints(-1, 1);
  expectAssertion();
  mesh->extendFacets(-1, 1);
  expectAssertion();
  // 9 points of the cube, two single ones and two from the list. The coordinates have kept step
  // with them, and the negative sizes have changed nothing.
  EXPECT_EQ(mesh->numPoints(), 13);
  EXPECT_EQ(mesh->numUVs(), 13);
  EXPECT_EQ(mesh->numFacets(), 12);
}

TEST_F(MistakesTest, ANormalWithoutLengthIsRefused) {
  Owner<FacetedTopology> const mesh = build(cube(), 0);
  double const none[3] = {0, 0, 0};
  // The flag asks for unit length, which a zero vector cannot be brought to. The old normal stays,
  // though the point is moved.
  EXPECT_EQ(mesh->changePoint(2, none, none, true, nullptr), ErrInvalidInput);
  expectReport("Invalid input for FacetedTopology::changePoint");
  double v[3];
  EXPECT_TRUE(isNear(XYZ(mesh->getPoint(2, v)), XYZ(none)));  // all else is done
  EXPECT_TRUE(isNear(XYZ(mesh->getNormal(2, v)), {0, 0, 1}));
  // Without that flag the zero normal is taken as it is and no error is returned.
  EXPECT_EQ(mesh->changePoint(2, nullptr, none, false, nullptr), ErrNone);
  EXPECT_TRUE(isNear(XYZ(mesh->getNormal(2, v)), {}));
}

TEST_F(MistakesTest, TheColorsFlagSaysWhichCallsAreRight) {
  Owner<FacetedTopology> const mesh = build(cube(), FTO_Colors);
  // Makes the source of a colour visible: reference 5 becomes 105, and a reference that was not
  // set, -1, becomes 99.
  auto const resolve = [](ColorId color) { return COLORREF(color.asInteger() + 100); };
  for (int flag = CF_OneRefPerFacet; flag <= CF_ByMaterial; ++flag) {
    SCOPED_TRACE(flag);
    mesh->setColorsFlag(ColorsFlag(flag));
    bool const isReference = flag <= CF_OneRefPerPoint, isCorner = flag == CF_ThreeImmPerFacet;
    // Although the round before has set colours, none are left here: changing the flag starts
    // afresh.
    EXPECT_EQ(mesh->getColor(2, resolve), isReference ? 99u : 0u);  // none was set: -1, or black
    // A call that does not fit the flag gives one report, and one that fits gives none.
    auto const expectRight = [&](bool isRight) {
      if (!isRight) expectReport("Wrong color flag for the call");
      EXPECT_EQ(host.takeReports(), "");
    };
    mesh->setColor(2, ColorId(5));
    expectRight(isReference);
    // With three colours per facet this sets all corners. The next call then changes corner 1
    // alone, which is why the reads below find 7 there and 6 at corner 2.
    mesh->setColor(2, COLORREF(6));
    expectRight(!isReference && flag != CF_ByMaterial);
    mesh->setColor(2, 1, 7);
    expectRight(isCorner);
    // One colour for the whole facet cannot be read where each corner has its own; the answer is
    // 0.
    EXPECT_EQ(mesh->getColor(2, resolve), isReference ? 105u : isCorner || flag == CF_ByMaterial ? 0u : 6u);
    EXPECT_EQ(mesh->getColor(2, nullptr), isReference || isCorner || flag == CF_ByMaterial ? 0u : 6u);
    EXPECT_EQ(mesh->getColor(2, 1), isCorner ? 7u : 0u);
    EXPECT_EQ(mesh->getColor(2, 2), isCorner ? 6u : 0u);
  }
  // 6 is past the last flag. The call is reported and the flag stays as it was.
  mesh->setColorsFlag(ColorsFlag(6));
  expectAssertion();
  EXPECT_EQ(mesh->getColorsFlag(), CF_ByMaterial);
}

TEST_F(MistakesTest, AMeshHasNoRoomForWhatWasNotAskedFor) {
  Owner<FacetedTopology> const mesh = build(cube(), 0);
  Arr<double[2]> uvs;
  double uv[2] = {1, 2};
  // Kept as separate calls, so that each one has to give its own single report and hand back
  // nothing.
  std::function<void()> const calls[] = {
      [&] { EXPECT_EQ(std::as_const(*mesh).getEdgeVisFlags(), nullptr); },
      [&] { EXPECT_EQ(mesh->getEdgeVisFlags(0), 0); },
      [&] { EXPECT_FALSE(mesh->initEdgeVisFlags(1)); },
      [&] { EXPECT_FALSE(mesh->clearEdgeVisFlags()); },
      [&] { mesh->getUVs(uvs); },
      [&] { EXPECT_EQ(mesh->getUV(0, uv)[1], 2); },
      [&] { EXPECT_FALSE(mesh->initUVs()); },
      [&] { EXPECT_FALSE(mesh->clearUVs()); },
      [&] { mesh->setColorsFlag(CF_OneImmPerFacet); },
      [&] { mesh->setColor(0, COLORREF(1)); },
      [&] { EXPECT_EQ(mesh->getColor(0, nullptr), 0u); },
  };
  for (auto const& call : calls) {
    call();
    expectReport("Access to unsupported data in FacetedTopology");
  }
  EXPECT_EQ(mesh->getColorsFlag(), CF_ByMaterial);
  EXPECT_EQ(mesh->numUVs() + mesh->numEdgeVisFlags(), 0);
}

TEST_F(MistakesTest, MeshesThatDoNotFitAreNotMerged) {
  PlainMesh facetNormals = cube();
  facetNormals.normals = NF_OnePerFacet;
  Owner<FacetedTopology> const plain = build(cube(), 0), withUVs = build(cube(), FTO_FloatUVs);
  // Refused as a whole: the points without coordinates are not added either, as the comparison at
  // the end shows.
  withUVs->merge(*plain, nullptr);
  expectReport("Inconsistent UVs in FacetedTopologyImpl::merge()");
  plain->merge(*build(facetNormals, 0), nullptr);
  expectReport("Inconsistent normals flags in FacetedTopologyImpl::merge()");
  expectSame(*plain, cube());
  expectSame(*withUVs, cube());
}

// Short meshes name their points with 16 bits.
TEST_F(MistakesTest, BigMeshesDoNotGoIntoShortOnes) {
  // The limit lies between these two: 65534 points are accepted and 65535 are not.
  for (int const numPoints : {65534, 65535}) {
    bool const fits = numPoints == 65534;
    Owner<FacetedTopology> const big(FacetedTopology::createFacetedTopology(FTO_Big));
    // Names the last point, so an index that lost bits on the way would be noticed.
    int const facet[3] = {numPoints - 1, 1, 2};
    big->extendPoints(numPoints, 1);
    big->addFacet(facet, nullptr, nullptr);
    Owner<FacetedTopology> const shorter = build(cube(), 0), swapped = build(cube(), 0), merged = build({}, 0);
    shorter->assign(*big);
    if (!fits) expectReport("Too many points in FacetedTopologyImpl::assign()");
    EXPECT_EQ(shorter->equals(*big), fits);
    merged->merge(*big, nullptr);
    if (!fits) expectReport("Too many points in FacetedTopologyImpl::merge()");
    // Comes last because a swap that succeeds changes the big mesh, which the calls before still
    // need.
    swapped->swap(*big);
    if (!fits) expectReport("Too many points in FacetedTopologyImpl::swap()");
    for (FacetedTopology const* mesh : {shorter.get(), swapped.get(), merged.get()}) {
      // Zeros are what remains if a refused mesh has no facet 0, as the merged one, which started
      // empty.
      int read[3] = {};
      mesh->getFacet(0, read);
      EXPECT_EQ(read[0] == numPoints - 1, fits);
    }
  }
  // a caller who goes on all the same is told
  Owner<FacetedTopology> const full(FacetedTopology::createFacetedTopology(0));
  full->extendPoints(65534, 1);
  double const point[3] = {1, 2, 3};
  // This is one point too many for a short mesh. It is reported, but added at the next index.
  EXPECT_EQ(full->addPoint(point, point, false, nullptr, 2), 65534);
  expectAssertion();
  int const facet[3] = {70000, 1, 2};
  int read[3];
  // The corner keeps its lower 16 bits: 70000 - 65536 = 4464.
  EXPECT_EQ(full->getFacet(full->addFacet(facet, nullptr, nullptr), read)[0], 4464);
}

TEST_F(MistakesTest, AMeshOutOfStepSaysSoAtItsEnd) {
  Owner<FacetedTopology> mesh = build(cube(), everything);
  mesh->clearUVs();
  mesh->clearEdgeVisFlags();
  EXPECT_FALSE(mesh->hasUVs() || mesh->hasEdgeVisFlags());
  // The mesh now wants one normal per facet but has none for its 12 facets.
  mesh->setNormalsFlag(NF_OnePerFacet, nullptr, false);
  expectAssertion();
  // Counts that do not match are found even by the shallow check.
  EXPECT_NE(mesh->checkSanity(false), ErrNone);
  // Destroying the mesh is what sets off the reports read next.
  mesh = nullptr;
  std::string const reports = host.takeReports();
  std::size_t place = 0;
  for (char const* data : {"UVs", "edge visibility flags", "normals"}) {
    // Each search starts where the last one ended, so the reports have to come in this order.
    place = reports.find("Misused " + std::string(data) + " in FacetedTopology", place);
    EXPECT_NE(place, std::string::npos) << reports;
  }
}

// The arrangement of the normals changes, not the normals.
TEST_F(MistakesTest, NormalsWaitBehindACommonOne) {
  Owner<FacetedTopology> mesh = build(cube(), 0);
  double const up[3] = {0, 0, 2};
  double normal[3];
  mesh->setNormalsFlag(NF_OneForAll, up, true);
  // The normals of the points are out of sight but not lost. Each point now answers with the
  // common one, brought from length 2 to 1.
  EXPECT_EQ(mesh->numNormals(), 0);
  EXPECT_TRUE(isNear(XYZ(mesh->getNormal(4, normal)), {0, 0, 1}));
  // Without a new vector the call is reported and the common normal from before stays.
  mesh->setNormalsFlag(NF_OneForAll, nullptr, true);
  expectAssertion();
  EXPECT_TRUE(isNear(XYZ(mesh->getCommonNormal(normal)), {0, 0, 1}));
  // Going back needs no new normals: those of the cube appear again unchanged.
  mesh->setNormalsFlag(NF_OnePerPoint, nullptr, false);
  expectSame(*mesh, cube());
  // This time the mesh ends while the common normal is in force, and that is reported once.
  mesh->setNormalsFlag(NF_OneForAll, up, false);
  mesh = nullptr;
  expectReport("Misused normals in FacetedTopology");
}

TEST_F(MistakesTest, SanityIsAboutIndicesAndNormals) {
  // Each case builds a cube with the given normals, spoils one thing and names the result of the
  // shallow and of the deep check. Most damage needs the deep check, which goes through facets and
  // normals one by one.
  struct {
    char const* name;
    NormalsFlag normals;
    void (*spoil)(FacetedTopology& mesh);
    Err shallow, deep;
  } const cases[] = {
      {"a cube", NF_OnePerPoint, [](FacetedTopology&) {}, ErrNone, ErrNone},
      {"a cube with normals of its facets", NF_OnePerFacet, [](FacetedTopology&) {}, ErrNone, ErrNone},
      {"no such point", NF_OnePerPoint,
       [](FacetedTopology& mesh) {
         // The cube's points end at 8, so 9 is the first index that does not exist.
         int const facet[3] = {0, 1, 9};
         mesh.addFacet(facet, nullptr, nullptr);
       },
       ErrNone, ErrFailed},
      {"a negative index", NF_OneForAll,
       [](FacetedTopology& mesh) {
         int const facet[3] = {0, 1, -1};
         mesh.changeFacet(0, facet, nullptr, nullptr);
       },
       ErrNone, ErrFailed},
      {"a facet without size", NF_OnePerFacet,
       [](FacetedTopology& mesh) {
         // Two corners are the same point, so the facet has no area and no normal can be
         // calculated from it.
         int const facet[3] = {0, 1, 1};
         mesh.addFacet(facet, nullptr, nullptr);
       },
       ErrNone, ErrDegenerate},
      {"another normal", NF_OnePerFacet,
       [](FacetedTopology& mesh) {
         // Its length is 1, as 0.36 + 0.64 = 1, so it is wrong just because it does not fit the
         // facet.
         double const normal[3] = {0, 0.6, 0.8};
         mesh.changeFacet(3, nullptr, normal, nullptr);
       },
       ErrNone, ErrFailed},
      {"a null normal", NF_OnePerPoint,
       [](FacetedTopology& mesh) {
         double const normal[3] = {};
         mesh.changePoint(3, nullptr, normal, false, nullptr);
       },
       ErrNone, ErrFailed},
      {"a normal that is no number", NF_OnePerPoint,
       [](FacetedTopology& mesh) {
         // Comparisons with such a value come out false, so a test for a wrong length must be
         // written so that it does not let it through.
         double const normal[3] = {0, 0, std::numeric_limits<double>::quiet_NaN()};
         mesh.changePoint(3, nullptr, normal, false, nullptr);
       },
       ErrNone, ErrFailed},
      {"no common normal", NF_OneForAll,
       [](FacetedTopology& mesh) {
         // The one case that the shallow check finds too, since there is a single normal to look
         // at.
         double const normal[3] = {};
         mesh.setNormalsFlag(NF_OneForAll, normal, false);
       },
       ErrFailed, ErrFailed},
  };
  for (auto const& test : cases) {
    PlainMesh plain = cube();
    plain.normals = test.normals;
    Owner<FacetedTopology> const mesh = build(plain, FTO_Big);
    test.spoil(*mesh);
    EXPECT_EQ(mesh->checkSanity(false), test.shallow) << test.name;
    EXPECT_EQ(mesh->checkSanity(true), test.deep) << test.name;
  }
}

TEST_F(MistakesTest, NumbersThatAreNoneStayWhereTheyAre) {
  double const nan = std::numeric_limits<double>::quiet_NaN();
  // Each coordinate counts by itself: 7 widens the box in y, while x and z keep the range of the
  // other points.
  double const point[3] = {nan, 7, nan}, normal[3] = {0, 0, 1};
  for (int const options : {0, 2, 4}) {
    Owner<FacetedTopology> const mesh = build(cube(), options), none = build({}, options);
    double box[2][3];
    mesh->addPoint(point, normal, true, nullptr, 2);
    ASSERT_TRUE(mesh->computeOutline(box));
    EXPECT_TRUE(isBox(Outline(XYZ(box[0]), XYZ(box[1])), {0, 0, 0}, {5, 7, 5}));
    // Points that no facet uses go. The cube has one of these as well, which is why the box
    // shrinks from 5 to 2 in x and z too.
    mesh->removeUnusedData();  // drops it
    ASSERT_TRUE(mesh->computeOutline(box));
    EXPECT_TRUE(isBox(Outline(XYZ(box[0]), XYZ(box[1])), {0, 0, 0}, {2, 2, 2}));
    // An empty mesh has no outline, and the call says so instead of giving a box.
    EXPECT_FALSE(none->computeOutline(box));
  }
}
