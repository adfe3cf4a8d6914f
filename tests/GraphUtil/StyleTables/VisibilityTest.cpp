/*
 * Checks the words of bits that say in which views an element is visible. Words for extrusions and
 * curves can be packed into a FamElemVisibility and unpacked again unchanged, until
 * convertFromOldGeom() or convertFromOldCurve() turns them into today's bits. A conversion applied
 * to a word of the wrong kind is reported to the host. Other tests read words of older versions
 * and check the flags that tags have for each axis.
 */
#include "GraphUtil/StyleTables/DirFlags.h"
#include "GraphUtil/StyleTables/FamElemVisibility.h"
#include "platform/foundation/AString.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include <limits>

namespace {

class Visibility : public HostTest {};

// What a word of an older version is read as
template<class T> int readAtVersion(int version, int flags) {
  gfx::StoredData data = gfx::storeObject(T(flags));
  data.part(T::s_GetARunTimeClass()->getName()).version = version;
  Owner<T> read;
  // Returns -1 if reading fails, which is why the negative word tested below is -5.
  return gfx::readObject(data, &read) == 0 ? read->asInteger() : -1;
}

}

TEST_F(Visibility, OfFamilyElementsKnowsWhetherItIsDefined) {
  FamElemVisibility undefinedModel(0x3), symbolic(false), model(true);
  EXPECT_TRUE(undefinedModel.isModel());
  EXPECT_FALSE(undefinedModel.isDefModel());
  EXPECT_FALSE(undefinedModel.isDefUndefined());
  EXPECT_EQ(FamElemVisibility().asInteger(), 1);
  EXPECT_EQ(symbolic.asInteger(), 0xE000);
  EXPECT_TRUE(symbolic.isDefSymbolic());
  EXPECT_EQ(model.asInteger(), 0xE03E);
  EXPECT_FALSE(model.isDefSymbolic());
  // Coarse is bit 0x2000 and only-when-cut is bit 0x40, so 0xE03E becomes 0xC07E.
  model.setCoarse(false);
  model.setOnlyWhenCut(true);
  EXPECT_EQ(model.asInteger(), 0xC07E);
  // Only the bits in 0xE000 are taken over. The lowest bit of 0x2001 isn't, and the others of
  // 0xC07E stay, which gives 0x207E.
  model.assignDetailLevel(FamElemVisibility(0x2001));
  EXPECT_EQ(model.asInteger(), 0x207E);
  EXPECT_LT(symbolic, FamElemVisibility(-1));  // compared without sign
  EXPECT_EQ(model.unionWith(symbolic).asInteger(), 0xE07E);
}

TEST_F(Visibility, KeepsAndConvertsTheWordsOfExtrusions) {
  FamElemVisibility family{ExtrusionElemVisibility()};
  EXPECT_EQ(family.asInteger(), 0xE000 | 0x10000 | 0x20000 | 0x40000 | 0x100000 | 0x200000);
  // 125 is 0x7D, the default word of an extrusion, back from its place in the larger word.
  EXPECT_EQ(ExtrusionElemVisibility(family).asInteger(), 125);
  family.convertFromOldGeom();
  EXPECT_EQ(family.asInteger(), 0xE03E);

  // The word is no longer an old one, so a second conversion changes nothing and reports it.
  family.convertFromOldGeom();
  EXPECT_EQ(family.asInteger(), 0xE03E);
  EXPECT_EQ(ExtrusionElemVisibility(family).asInteger(), 0x70);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GeomVisibility: Not OldGeom\n8 GraphUtil/GeomVisibility: Not old\n");
}

TEST_F(Visibility, KeepsAndConvertsTheWordsOfCurves) {
  double const x[3] = {1, 0, 0}, y[3] = {0, -1, 0}, z[3] = {0, 0, 1};
  int const all = 0xE000, planBits = 0xC, sideBits = 0x30;
  // The direction decides what is kept. From 0x77, a curve along x keeps plan and side bits and
  // gives 0xE03E, one along y loses the plan bits and gives 0xE032, and one along z loses the side
  // bits and gives 0xE00E. That y points to -1 makes no difference.
  struct {
    int curve;
    double const* dir;
    int expected;
  } const cases[] = {
      {0x77, x, all | 2 | planBits | sideBits},
      {0x77, y, all | 2 | sideBits},
      {0x77, z, all | 2 | planBits},
      {0x71, x, all | 2 | sideBits},  // only in 3d views
      {0x71, y, all | 2},
      {0x71, z, all | 2},
      {0x76, x, all},  // not in 3d views: symbolic
  };
  for (auto const& c : cases) {
    FamElemVisibility family{CurveVisibility(c.curve)};
    EXPECT_EQ(CurveVisibility(family).asInteger(), c.curve);
    family.convertFromOldCurve(c.dir);
    EXPECT_EQ(family.asInteger(), c.expected) << std::hex << c.curve;
  }
  EXPECT_EQ(CurveVisibility(FamElemVisibility(0x10000 | 0x400000 | 0x2000)).asInteger(), 0x11);
  EXPECT_EQ(host.takeReports(), "");

  EXPECT_EQ(CurveVisibility(FamElemVisibility(0)).asInteger(), 0);
  FamElemVisibility{ExtrusionElemVisibility()}.convertFromOldCurve(x);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/CurveVisibility: bad visibility\n8 GraphUtil/GeomVisibility: Not OldCurve\n");
}

TEST_F(Visibility, ReadsWordsWithoutDetailLevels) {
  // Version 1 has no detail levels, so 0x70 is added to show the element at all of them: 0x3
  // becomes 0x73. From version 2 on the word is taken as it is.
  EXPECT_EQ(readAtVersion<CurveVisibility>(1, 0x3), 0x73);
  EXPECT_EQ(readAtVersion<CurveVisibility>(2, 0x3), 0x3);
  EXPECT_EQ(readAtVersion<ExtrusionElemVisibility>(1, 0xF), 0x7F);
  EXPECT_EQ(readAtVersion<FamElemVisibility>(1, -5), -5);
}

TEST_F(Visibility, OfTagsDependsOnAxes) {
  double const nan = std::numeric_limits<double>::quiet_NaN();
  double const down[3] = {0, 1e-10, -0.5}, odd[3] = {nan, 0, 0};
  // A component counts if it is clearly not zero, whatever its sign: 1e-10 doesn't and -0.5 does.
  // NaN counts as well.
  DirFlags const flags(down);
  EXPECT_TRUE(!flags[0] && !flags[1] && flags[2]);
  EXPECT_TRUE(DirFlags(odd)[0]);

  Owner<GTagDirFlagsPair> read;
  ASSERT_EQ(gfx::readObject(gfx::storeObject(GTagDirFlagsPair(7, flags)), &read), 0);
  EXPECT_EQ(read->m_tag, 7);
  EXPECT_TRUE(read->m_flags[2] && !read->m_flags[0]);
}
