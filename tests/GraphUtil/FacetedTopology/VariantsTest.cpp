#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "gensrc/DebugModes.h"
#include "tests/support/HostTest.h"

using VariantsTest = HostTest;

// The options that make a difference, as the storage answers them.
static int expected(int options) {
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
  for (int const options : {512, -1}) {
    Owner<FacetedTopology> const mesh(FacetedTopology::createFacetedTopology(options));
    EXPECT_EQ(mesh->getOptions(), 105);
    EXPECT_NE(host.takeReports().find("Invalid options in FacetedTopology::createFacetedTopology."), std::string::npos);
  }
}
