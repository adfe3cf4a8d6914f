/*
 * Checks how option words choose the storage of a FacetedTopology and what that storage can do:
 * which options remain, what it can hold, how much memory it takes, how many points and facets it
 * allows and how exact its points are. Further tests cover a mesh without storage, taking over
 * arrays and the text of a dump. Debug modes are switches shared by the whole program, so the
 * tests that widen meshes with them turn them off again at the end.
 */
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/FacetedTopology/PlainMesh.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"

using VariantsTest = HostTest;

// The options that make a difference, as the storage answers them.
static int expected(int options) {
  // Where two options exclude each other the wider one wins: FTO_Big | FTO_Tiny leaves FTO_Big.
  // FTO_Recreate is a request to upgradeFacetedTopology and does not stay with the mesh.
  if (options & FTO_DoublePoints) options &= ~FTO_OffsetPoints;
  if (options & FTO_DoubleUVs) options &= ~FTO_FloatUVs;
  if (options & FTO_Big) options &= ~FTO_Tiny;
  return options & ~FTO_Recreate;
}

TEST_F(VariantsTest, EveryOptionWordHasItsStorage) {
  for (int options = 0; options < 512; ++options) {
    Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(options));
    ASSERT_EQ(mesh->getOptions(), expected(options));
    ASSERT_EQ(mesh->numPoints() + mesh->numFacets() + mesh->numNormals(), 0);
  }
}

TEST_F(VariantsTest, InvalidOptionsGiveTheWidestBigMesh) {
  // 512 is the first word beyond those tried above, and -1 has every bit set. Both still give a
  // usable mesh, along with a report.
  for (int const options : {512, -1}) {
    Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(options));
    EXPECT_EQ(mesh->getOptions(), 105);
    EXPECT_NE(host.takeReports().find("Invalid options in FacetedTopology::createFacetedTopology."), std::string::npos);
  }
}

TEST_F(VariantsTest, DebugModesWidenEveryNewMesh) {
  struct {
    std::vector<DebugModes::DebugMode*> modes;
    int asked, given;
  } const cases[] = {
      {{&DebugModes::AlwaysUseBigFacetedTopology}, 128, 1},
      {{&DebugModes::NeverUseTinyFacetedTopology}, 136, 8},
      {{&DebugModes::AlwaysUseFacetedTopologyWithDoubleUVs}, 16, 32},
      {{&DebugModes::AlwaysUseFacetedTopologyWithDoubleUVs}, 0, 0},
      {{&DebugModes::AlwaysUseFacetedTopologyWithOffsetPoints}, 0, 2},
      {{&DebugModes::AlwaysUseFacetedTopologyWithOffsetPoints, &DebugModes::AlwaysUseFacetedTopologyWithDoublePoints},
       0,
       4},
  };
  for (auto const& [modes, asked, given] : cases) {
    // The modes outlive the mesh, so the checks up to the reset are EXPECTs. An ASSERT would
    // return early and leave them on for later tests.
    for (DebugModes::DebugMode* mode : modes) mode->set(true);
    Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(asked));
    EXPECT_EQ(mesh->getOptions(), given);
    Owner<FacetedTopology> upgraded;
    FacetedTopology::upgradeFacetedTopology(upgraded, asked);
    EXPECT_EQ(upgraded->getOptions(), given);
    for (DebugModes::DebugMode* mode : modes) mode->set(false);
  }
}

TEST_F(VariantsTest, AHolderHasRoomForAllThatIsHeld) {
  // The holder's options come first, then those of what is held. Room may be left over, as in {8,
  // 0}, but not missing, as in {0, 8}. Double storage holds the narrower kind, as in {4, 2} and
  // {32, 16}, and not the other way round.
  int const yes[][2] = {{0, 0}, {4, 2}, {32, 16}, {8, 0}, {0, 128}, {0, 256}, {0, 1}, {128, 129}};
  int const no[][2] = {{128, 1}, {2, 4}, {4, 6}, {16, 32}, {32, 48}, {0, 8}, {0, 64}};
  for (auto const& pair : yes) EXPECT_TRUE(FacetedTopology::canHold(pair[0], pair[1])) << pair[0] << " " << pair[1];
  for (auto const& pair : no) EXPECT_FALSE(FacetedTopology::canHold(pair[0], pair[1])) << pair[0] << " " << pair[1];
}

TEST_F(VariantsTest, MeshesAreAsSmallAsTheirOptionsAllow) {
  PlainMesh plain = cube();
  // Bytes for the cube's 9 points and 12 facets. A point takes 24 as two float triples, place and
  // normal; a double place makes that 36 and double UVs make it 40. A facet takes three indices of
  // 2 bytes, or of 4 in a big mesh, and one more byte for edge flags. The first case is 216 + 72 =
  // 288.
  for (auto const& [options, bytes] : {std::pair(0, 9 * 24 + 12 * 6),
                                       {FTO_Big, 9 * 24 + 12 * 12},
                                       {FTO_DoublePoints | FTO_EdgeVisFlags, 9 * 36 + 12 * 7},
                                       {FTO_Tiny | FTO_DoubleUVs, 9 * 40 + 12 * 6}})
    EXPECT_EQ(build(plain, options)->getMemorySize(false), bytes) << options;

  // A tiny mesh of up to 4 points and 2 facets needs no other memory.
  Owner<FacetedTopology> const tiny(FacetedTopology::createFacetedTopology(FTO_Tiny)),
      heap(FacetedTopology::createFacetedTopology(0));
  DebugModes::RealArrSizesInFacetedTopology.set(true);
  EXPECT_EQ(heap->getMemorySize(false), 0);
  EXPECT_EQ(tiny->getMemorySize(false), 160);
  EXPECT_GT(tiny->getMemorySize(true), 160 + heap->getMemorySize(true));
  // Fills the built-in room exactly, so the size stays at 160. The fifth point further down is the
  // first that needs memory elsewhere.
  tiny->extendPoints(4, 2);
  tiny->extendFacets(2, 2);
  EXPECT_EQ(tiny->getMemorySize(false), 160);
  tiny->extendPoints(1, 2);
  EXPECT_GT(tiny->getMemorySize(false), 160);
}

TEST_F(VariantsTest, LimitsFollowWhatIsCounted) {
  // Small and tiny meshes stop at 65534 points because of their short indices, while the number of
  // facets is bound only by int. Three colours per facet are counted one by one, which leaves
  // INT_MAX / 3 = 715827882 facets.
  struct {
    int options;
    ColorsFlag colors;
    int numPoints, numFacets;
  } const cases[] = {{0, CF_ByMaterial, 65534, INT_MAX},
                     {FTO_Tiny | FTO_EdgeVisFlags, CF_ByMaterial, 65534, INT_MAX},
                     {FTO_Big | FTO_DoubleUVs, CF_ByMaterial, INT_MAX, INT_MAX},
                     {FTO_Colors, CF_OneImmPerPoint, 65534, INT_MAX},
                     {FTO_Colors, CF_ThreeImmPerFacet, 65534, INT_MAX / 3}};
  for (auto const& test : cases) {
    Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(test.options));
    if (test.options & FTO_Colors) mesh->setColorsFlag(test.colors);
    EXPECT_EQ(mesh->maxNumPoints(), test.numPoints);
    EXPECT_EQ(mesh->maxNumFacets(), test.numFacets);
  }
}

// What a file may hold that names only the interface
TEST_F(VariantsTest, AMeshWithoutStorageIsEmptyAndHasRoomForNothing) {
  Owner<FacetedTopology> const none(static_cast<FacetedTopology*>(FacetedTopology::createObject())),
      mesh = build(cube(), 0);
  // Filled beforehand to show that getFacet leaves the array alone when there is no facet to give.
  int facet[3] = {7, 8, 9};
  double point[3] = {};
  EXPECT_EQ(none->getOptions() + none->numPoints() + none->getMemorySize(false), 0);
  EXPECT_EQ(none->getFacet(0, facet)[2], 9);
  EXPECT_EQ(none->setPointOffset(point), ErrFailed);
  EXPECT_EQ(none->getColorsFlag(), CF_ByMaterial);
  EXPECT_FALSE(none->equals(*mesh) || mesh->equals(*none) || none->canHold(*mesh));
  // Swapping with a mesh without storage changes nothing, whereas assigning from one empties the
  // target.
  mesh->swap(*none);
  expectSame(*mesh, cube());
  mesh->assign(*none);
  expectSame(*mesh, PlainMesh());
}

TEST_F(VariantsTest, ArraysAreTakenOver) {
  // The two sizes lie on either side of the step to FTO_Big. Likewise, two flags match the two
  // facets and are kept, while a single one does not match and is dropped.
  for (int const numPoints : {65533, 65534})
    for (int const numFlags : {1, 2})
      for (bool const withDoubles : {false, true}) {
        DebugModes::AlwaysUseFacetedTopologyWithDoublePoints.set(withDoubles);
        Arr<int[3]> facets;
        Arr<float[3]> points, normals;
        Arr<char> visFlags;
        facets.append({0, 1, 2});
        // Refers to the last point, so the highest index has to survive the choice of storage. As
        // point i has x = i, reading that corner back must give numPoints - 1.
        facets.append({2, 1, numPoints - 1});
        points.resize(numPoints);
        normals.resize(numPoints);
        for (int i = 0; i < numPoints; ++i) points[i][0] = float(i);
        visFlags.resize(numFlags);
        float const common[3] = {0, 0, 1};
        void const* const storage = points.data();
        Owner<FacetedTopology> const mesh(
            FacetedTopology::createFromArrays(facets, points, NF_OnePerPoint, common, normals, visFlags));
        EXPECT_EQ(mesh->getOptions(), (numPoints == 65534 ? FTO_Big : 0) | (numFlags == 2 ? FTO_EdgeVisFlags : 0) |
                                          (withDoubles ? FTO_DoublePoints : 0));
        EXPECT_EQ(mesh->checkSanity(false), ErrNone);
        int facet[3];
        double point[3];
        EXPECT_EQ(mesh->getPoint(mesh->getFacet(1, facet)[2], point)[0], numPoints - 1);
        // Float points are taken over with their memory, which leaves the caller's array without
        // it. Double points have to be converted, so then the array keeps its memory.
        EXPECT_EQ(points.data() == storage, withDoubles);
      }
  DebugModes::AlwaysUseFacetedTopologyWithDoublePoints.set(false);
}

TEST_F(VariantsTest, OffsetPointsAreExactFarFromTheOrigin) {
  double const point[3] = {1000000.3, 0, 0}, normal[3] = {0, 0, 1};
  double offset[3] = {1000000, 0, 0}, moved[3] = {1000001, 0, 0}, read[3];
  Owner<FacetedTopology> const floats(FacetedTopology::createFacetedTopology(0)),
      offsets(FacetedTopology::createFacetedTopology(FTO_OffsetPoints));
  EXPECT_EQ(floats->setPointOffset(offset), ErrFailed);
  EXPECT_EQ(offsets->setPointOffset(offset), ErrNone);
  floats->addPoint(point, normal, false, nullptr, 2);
  offsets->addPoint(point, normal, false, nullptr, 2);
  // Near a million, floats are 0.0625 apart, so 1000000.3 becomes 1000000.3125. With the offset
  // taken off only 0.3 is stored, where the rounding error stays below 2e-8.
  EXPECT_EQ(floats->getPoint(0, read)[0], 1000000.3125);
  EXPECT_NEAR(offsets->getPoint(0, read)[0], 1000000.3, 2e-8);
  offsets->transform(Trf(XYZ(5, 0, 0)));
  EXPECT_NEAR(offsets->getPoint(0, read)[0], 1000005.3, 2e-8);
  // Moving the mesh moves the offset and not the small stored remainder, so no precision is lost.
  EXPECT_EQ(offsets->getPointOffset()[0], 1000005);
  // A new offset does not keep the points in place: the stored 0.3 now counts from 1000001, which
  // shifts the point by -4.
  offsets->setPointOffset(moved);
  EXPECT_NEAR(offsets->getPoint(0, read)[0], 1000001.3, 2e-8);
}

TEST_F(VariantsTest, ADumpTellsEverything) {
  PlainMesh plain;
  plain.points = {{{0, 0, 0}, {0, 0, 1}, {0, 0}, 0, {}},
                  {{1, 0, 0}, {0, 0, 1}, {1, 0}, 0, {}},
                  {{0, 1.5, 0}, {0, 0, 1}, {0, 1}, 0, {}}};
  plain.facets = {{{0, 1, 2}, 5, {}, {}}};
  auto const dump = [&](int options) {
    std::string const text = dumped(*build(plain, options));
    // The address differs from run to run and cannot be compared, so the text is taken from the
    // first colon on.
    return text.substr(text.find(':'));  // the address comes first
  };
  EXPECT_EQ(dump(FTO_EdgeVisFlags | FTO_FloatUVs | FTO_Colors),
            ": FTO_Small, FTO_FloatPoints, NF_OnePerPoint, FTO_EdgeVisFlags, FTO_FloatUVs, FTO_Colors, CF_ByMaterial\n"
            "   3 points:\n"
            "      Point[0] = (0, 0, 0), uv = (0, 0), normal = (0, 0, 1)\n"
            "      Point[1] = (1, 0, 0), uv = (1, 0), normal = (0, 0, 1)\n"
            "      Point[2] = (0, 1.5, 0), uv = (0, 1), normal = (0, 0, 1)\n"
            "   1 facets:\n"
            "      Facet[0] = (0, 1, 2), visFlags = 5\n");
  plain.normals = NF_OneForAll;
  plain.commonNormal = XYZ(0, 0, 1);
  // The only facet uses points 1 and 2, so it has to go together with them.
  plain.points.resize(1);
  plain.facets.clear();
  // A common normal is printed once before the points and not beside them, and parts the mesh has
  // no room for are left out.
  EXPECT_EQ(dump(FTO_Big | FTO_DoublePoints),
            ": FTO_Big, FTO_DoublePoints, NF_OneForAll\n   Normal = (0, 0, 1)\n   1 points:\n"
            "      Point[0] = (0, 0, 0)\n   0 facets:\n");
}
