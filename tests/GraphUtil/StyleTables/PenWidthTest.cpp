/*
 * Checks which width a pen gets for a kind of object and a scale. The fixture gives pen 3 a width
 * for each of two scales, one for perspective views and one for drafting, so the width that comes
 * back tells which entry was chosen. getLineWidth() takes the nearest scale, while getModelPen()
 * and setModelPen() need one that was added before. The last test covers PenInfo, the older form
 * in which a pen carries its own list of scales.
 */
#include "GraphUtil/StyleTables/PenInfo.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"
#include <cmath>

namespace {

class PenWidthTest : public HostTest {
protected:
  PenWidthTest() {
    // The width equals the inverted scale, so an answer of 48 means that the set for 1/48 was
    // used.
    for (int invertedScale : {96, 48}) {
      table.addScale(1.0 / invertedScale);
      table.setModelPen(3, 1.0 / invertedScale, invertedScale);
    }
    table.setPerspectiveModelPen(3, 1);
    table.setDraftPen(3, 2);
  }
  std::string widths(std::initializer_list<double> scales) const {
    std::string text;
    for (double scale : scales) text += std::to_string(int(table.getLineWidth(ObjType_Model, 3, scale, false))) + " ";
    return text;
  }
  PenWidthTable table;
};

}

TEST_F(PenWidthTest, TakesTheNearestScale) {
  EXPECT_EQ(widths({1 / 10.0, 1 / 48.0, 1 / 72.0, 1 / 73.0, 1 / 200.0}), "48 48 48 96 96 ");  // 72 is as far from both
  // Zero and 1e-300 count as very small scales and get 96. Infinity, negative scales and NaN end
  // up at 48.
  EXPECT_EQ(widths({1, 5, INFINITY, 0, 1e-300, -1 / 96.0, NAN}), "48 48 48 96 96 48 48 ");    // anything, but something
  EXPECT_DOUBLE_EQ(table.getClosestModelScale(1 / 72.0), 1 / 48.0);
  EXPECT_EQ(PenWidthTable().getClosestModelScale(1 / 72.0), 1);
  EXPECT_EQ(PenWidthTable().getLineWidth(ObjType_Model, 3, 1 / 72.0, false), 0);
}

TEST_F(PenWidthTest, DependsOnTheKindOfObject) {
  // The last argument asks for the perspective width, which matters for model objects; drafting
  // keeps its 2.
  EXPECT_EQ(table.getLineWidth(ObjType_Model, 3, 1 / 48.0, true), 1);
  EXPECT_EQ(table.getLineWidth(ObjType_Drafting, 3, 1 / 48.0, true), 2);
  EXPECT_EQ(table.getLineWidth(ObjType_Any, 3, 1 / 48.0, false), 0);
  for (ObjectType type : {ObjType_Drafting, ObjType_Model}) EXPECT_EQ(table.getLineWidth(type, 0, 1 / 48.0, false), 0);
  EXPECT_EQ(gfx::countAllocations([&] {
              table.getLineWidth(ObjType_Model, 3, 1 / 72.0, false);
              table.getModelPen(3, 1 / 48.0);
            }),
            0u);
}

TEST_F(PenWidthTest, KeepsOneSetForEachScale) {
  // Scales are told apart by their inverse, rounded to a whole number: 95.6 and 96.4 give 96, but
  // 96.6 gives 97. Adding a scale that is already there must not reset its pens.
  table.addScale(1 / 95.6);  // these are 96
  table.addScale(1 / 96.4);
  EXPECT_EQ(table.getModelPen(3, 1 / 96.0), 96);
  table.addScale(1 / 96.6);
  Arr<double> scales{1, 2, 3, 4};
  table.getPenScales(&scales);
  EXPECT_EQ(scales, (Arr<double>{1 / 48.0, 1 / 96.0, 1 / 97.0}));
  // The inverse 0.2 rounds to 0, and so does that of 8, which is why the width set for 8 belongs
  // to this entry. Its scale is listed as 1/0, infinity.
  table.addScale(5);  // all above 2 are one
  table.setModelPen(3, 8, 7);
  table.addScale(1);
  table.getPenScales(&scales);
  EXPECT_EQ(scales, (Arr<double>{INFINITY, 1, 1 / 48.0, 1 / 96.0, 1 / 97.0}));
  EXPECT_EQ(table.getModelPen(3, scales[0]), 7);
  EXPECT_EQ(table.getModelPen(3, 1), 0);
  EXPECT_EQ(widths({5, 1}), "7 0 ");
  table.clearModelPens();
  table.getPenScales(&scales);
  EXPECT_TRUE(scales.empty());
}

TEST_F(PenWidthTest, ReportsPensAndScalesThatArentThere) {
  PenWidthTable before;
  before.assign(table);
  table.setDraftPen(17, 5);
  table.setModelPen(-1, 1 / 48.0, 5);
  EXPECT_EQ(table.getLineWidth(ObjType_Drafting, 17, 1, false), 0);
  EXPECT_EQ(table.getPerspectiveModelPen(0), 0);
  std::string const badPen = "Assertion failed: line 56 of GraphUtil/PenWidthTable\n";
  EXPECT_EQ(host.takeReports(), badPen + badPen + badPen + badPen);
  // There is no nearest match here: 1/50 is not 1/48, so reading gives 0, writing does nothing,
  // and each has its own report.
  EXPECT_EQ(table.getModelPen(3, 1 / 50.0), 0);
  table.setModelPen(3, 1 / 50.0, 5);
  EXPECT_EQ(
      host.takeReports(),
      "Assertion failed: line 208 of GraphUtil/PenWidthTable\nAssertion failed: line 215 of GraphUtil/PenWidthTable\n");
  EXPECT_TRUE(table.isEqual(&before));
}

TEST_F(PenWidthTest, ComparesAllButPerspectivePens) {
  PenWidthTable other;
  other.assign(table);
  other.setPerspectiveModelPen(3, 9);
  EXPECT_TRUE(table.isEqual(&other));
  other.setModelPen(3, 1 / 48.0, 9);
  EXPECT_FALSE(table.isEqual(&other));
  other.assign(table);
  other.setDraftPen(3, 9);
  EXPECT_FALSE(table.isEqual(&other));
  other.assign(table);
  // An added scale makes a difference even while its pens are all 0.
  other.addScale(1);
  EXPECT_FALSE(table.isEqual(&other));
}

TEST_F(PenWidthTest, OfOldModelsIsAListOfScales) {
  PenInfo pen;
  EXPECT_EQ(pen.getModelWidth(0.5), -1);
  pen.setModelWidth(0.5, 2);
  pen.setModelWidth(0.25, 1);
  pen.setModelWidth(0.5, 3);  // behind the first one
  double width = 0;
  EXPECT_EQ(pen.getModelWidthExact(0.5, &width), ErrNone);
  EXPECT_EQ(width, 2);
  EXPECT_EQ(pen.setModelWidthExact(0.25, 4), ErrNone);
  EXPECT_EQ(pen.getModelWidthExact(0.3, &width), ErrNotListed);
  EXPECT_EQ(pen.setModelWidthExact(0.3, 4), ErrNotListed);
  // The failed lookup has left the variable alone.
  EXPECT_EQ(width, 2);
  // Distance is measured on the scales, not on their inverses. 0.375 lies 0.125 from both 0.25 and
  // 0.5 and takes the smaller one, though by inverse, 2.67 against 4 and 2, it would be nearer to
  // 0.5.
  double const scales[] = {0.1, 0.375, 0.4, 0.5}, expected[] = {4, 4, 2, 2};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(pen.getModelWidth(scales[i]), expected[i]) << scales[i];
}
