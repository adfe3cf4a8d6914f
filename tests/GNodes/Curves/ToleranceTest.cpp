/*
 * Checks the tolerances that TessEpsCntrl gives for each pair of version and type, and what
 * happens to values outside the known ones. A version or type passed in code is checked on
 * construction and replaced by a default with a report. A version read from storage is kept as it
 * is, and there only being above 0 or not decides which tolerances apply.
 */
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include <numbers>

namespace {

using ToleranceTest = HostTest;

TEST_F(ToleranceTest, ValuesGoByTypeAndVersion) {
  double const foot = 0.005233832795, inch = 1 / 192., half = std::numbers::pi / 12;
  struct {
    int version, type;
    double chord, angle, vertex;
  } const cases[] = {
      // clang-format off
    {0, 0, inch, 2 * half, inch / 10},   {0, 1, inch / 12, half, inch / 120}, {0, 2, inch, 2 * half, inch / 200},
    {1, 0, foot, half, foot / 10},       {1, 1, foot / 12, half, foot / 120}, {1, 2, foot, half, foot / 200},
      // clang-format on
  };
  for (auto const& c : cases) {
    TessEpsCntrlVersion const version(c.version);
    TessEpsCntrl const eps(TessEpsCntrlType(c.type), &version);
    EXPECT_DOUBLE_EQ(eps.getTessTol(), c.chord);
    EXPECT_DOUBLE_EQ(eps.getTessAngleTol(), c.angle);
    EXPECT_DOUBLE_EQ(eps.getVertexEps(), c.vertex);
    // The bound itself is already outside, and the sign of a distance doesn't count, so minus half
    // the bound is within.
    EXPECT_TRUE(!eps.isWithinVertexEps(eps.getVertexEps()) && eps.isWithinVertexEps(-eps.getVertexEps() / 2));
  }
}

TEST_F(ToleranceTest, UnknownVersionsAndTypesFallBack) {
  EXPECT_EQ(TessEpsCntrlVersion(2).asInteger(), 1);
  EXPECT_EQ(TessEpsCntrlVersion(-1).asInteger(), 1);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/TessEpsCntrl: Invalid input for TessEpsCntrlVersion.\n"
            "8 GraphUtil/TessEpsCntrl: Invalid input for TessEpsCntrlVersion.\n");
  EXPECT_EQ(TessEpsCntrl(TessEpsCntrlType(3)).getTessTol(), TessEpsCntrl().getTessTol());
  // Only a part is compared, because the report goes on with a line number.
  EXPECT_NE(host.takeReports().find("Unexpected type for TessEpsCntrl. at line"), std::string::npos);

  // Stored versions are taken as they are
  gfx::StoredData data = gfx::storeObject(TessEpsCntrl());
  // 7 gives the chord of version 1, 0.005233832795, while 0 and -3 both give that of version 0,
  // which is 1 / 192.
  for (int version : {7, 0, -3}) {
    data.part("TessEpsCntrl").set("m_TessEpsCntrlVersion", version);
    Owner<TessEpsCntrl> eps;
    ASSERT_EQ(gfx::readObject(data, &eps), ErrNone);
    EXPECT_EQ(eps->getTessTol(), version > 0 ? 0.005233832795 : 0.005208333333333333);
  }
}

}
