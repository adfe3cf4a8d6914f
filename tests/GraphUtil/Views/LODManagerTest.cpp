/*
 * Pins down the numbers LODManager derives from a level of detail: the scale a level stands for,
 * the level that suits a view, and the tolerances and edge increments that follow. Levels run from
 * 0 to 15, with 8 as the standard one. The last test switches on a debug mode and shows that finer
 * levels then fall back to 8.
 */
#include "GNodes/Faces/GLod.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"

namespace {

using Levels = HostTest;
GLod level(int lod, bool useLod = true, bool useVhlr = false) {
  return GLod().setLod(lod).setUseLod(useLod).setUseVhlr(useVhlr);
}
constexpr double standardTol = 0.005233832795;

}

TEST_F(Levels, StandForScales) {
  EXPECT_NEAR(LODManager::findLocalToPixelScale(level(0)), 32.0 / 165, 1e-12);
  EXPECT_NEAR(LODManager::findLocalToPixelScale(level(15)), 12288, 1e-6);
  // The first and last rows lie outside the scales of levels 0 and 15, about 0.19 and 12288, and
  // are held at those ends.
  struct {
    double pixelsPerFoot;
    int resolution, lod;
  } const cases[] = {{0.01, 96, 0}, {12, 96, 6}, {12, 600, 6}, {12, 1200, 5}, {1e6, 96, 15}};
  for (auto const& test : cases)
    EXPECT_EQ(LODManager::findLod(TestView(test.pixelsPerFoot), test.resolution), test.lod) << test.pixelsPerFoot;
  TestView distant(12);
  distant.setTesselationScale(0.5);
  EXPECT_EQ(LODManager::findLod(distant, 96), 5);
}

TEST_F(Levels, GiveTolerances) {
  TestView const view(12);
  // With levels off, the tolerance is one pixel of the view, 1/12 foot; without a view, the
  // level's own scale is used after all.
  EXPECT_NEAR(LODManager::findCurveTessEps(level(0, false), &view), 1 / 12.0, 1e-12);
  EXPECT_NEAR(LODManager::findCurveTessEps(level(0), &view), 165 / 32.0, 1e-9);
  EXPECT_NEAR(LODManager::findCurveTessEps(level(0, false), nullptr), 165 / 32.0, 1e-9);
  EXPECT_NEAR(LODManager::findSilhEdgeTessEps(level(0)), 2.578125, 1e-12);
  EXPECT_NEAR(LODManager::findSilhEdgeTessEps(level(0, true, true)), standardTol, 1e-12);
  EXPECT_NEAR(LODManager::getFaceTessEpsPixels(), 0.9951279563819795, 1e-12);
  // The long factor is 24 times the pixel tolerance above, divided here by the scale of level 0,
  // 32/165.
  EXPECT_NEAR(LODManager::findFaceTessEpsFactor(level(0)), 23.883070953167508 * 165 / 32, 1e-9);
  EXPECT_EQ(LODManager::findFaceTessEpsFactor(level(0, false)), 1);
  EXPECT_LT(LODManager::findFaceTessEpsFactor(level(15)), 1);
  EXPECT_EQ(LODManager::findEdgeLodOffset(0), 0);
  EXPECT_EQ(LODManager::findEdgeLodOffset(standardTol), 0);
  EXPECT_EQ(LODManager::findEdgeLodOffset(standardTol * 5), 2);
}

TEST_F(Levels, ThinOutAndRefineEdges) {
  // Indexed by level: above 1 below the standard level, 1 at level 8, negative beyond it. Zero
  // does not occur.
  int const increments[] = {22, 16, 11, 8, 5, 4, 3, 2, 1, -1, -2, -3, -4, -6, -8, -12};
  for (int lod = 0; lod < 16; ++lod) EXPECT_EQ(LODManager::findEdgeTessIncr(level(lod)), increments[lod]) << lod;
  EXPECT_EQ(LODManager::findEdgeTessIncr(level(15, false)), 1);
  EXPECT_EQ(LODManager::getDefaultEdgeLodMax(), 11);
  EXPECT_EQ(LODManager::findEdgeLodMax(0), 9);
  EXPECT_EQ(LODManager::findEdgeLodMax(3), 15);
}

TEST_F(Levels, EndAtTheStandardLevelOnDemand) {
  EXPECT_EQ(LODManager::getDefaultFaceLod(), 8);
  EXPECT_EQ(LODManager::getEdgeLod(level(12)), 12);
  EXPECT_EQ(LODManager::getFaceLod(level(12, false)), 8);
  // Has to come after the checks above, which need the finer levels.
  DebugModes::DontUseBetterTesselationOfSmallObjects.set(true);
  EXPECT_EQ(LODManager::getEdgeLod(level(12)), 8);
  EXPECT_EQ(LODManager::getFaceLod(level(3)), 3);
  EXPECT_EQ(LODManager::findEdgeTessIncr(level(15)), 1);
  EXPECT_EQ(LODManager::findFaceTessEpsFactor(level(15)), 1);
}
