/*
 * Checks the size and hotspot of bitmaps under different screen scales and alignments, and the way
 * from a type number to its resource. Both tests run a table through one loop.
 */
#include "GNodes/Controls/GBitmap.h"
#include "gensrc/DebugModes.h"
#include "platform/services/Options.h"
#include "platform/services/Resources.h"
#include "tests/support/HostTest.h"

using Bitmap = HostTest;

// Rotate grows with the scale: 16 * 125 / 100 = 20. Alignment 0 puts the hotspot in the middle,
// unrounded (7 / 2 = 3.5), 1 | 8 at x 0 and full height, 2 | 4 at full width and y 0.
TEST_F(Bitmap, IsAlignedAndScaledWithTheScreen) {
  struct {
    BitmapType::Enum type;
    unsigned alignment;
    int scale;
    bool oldSizes;
    double size[2], hotspot[2];
  } const cases[] = {
      {BitmapType::Bitmap_Graphics_Rotate, 0, 100, false, {16, 16}, {8, 8}},
      {BitmapType::Bitmap_Graphics_Rotate, 0, 125, false, {20, 20}, {10, 10}},
      {BitmapType::Bitmap_Graphics_Rotate, 1 | 8, 125, true, {20, 20}, {0, 20}},
      {BitmapType::Bitmap_Graphics_Drag, 2 | 4, 200, true, {11, 10}, {11, 0}},
      {BitmapType::Bitmap_Graphics_FilledSquare, 0, 200, true, {7, 7}, {3.5, 3.5}},
  };
  for (auto const& c : cases) {
    getOptionsForWrite().displayScalePercent = c.scale;
    DebugModes::GfxUseOldColntolBitmapSize.set(c.oldSizes);
    GBitmap const bitmap(c.type, c.alignment);
    double size[2], hotspot[2];
    bitmap.getSize(size);
    bitmap.getHotspot(hotspot);
    for (int i = 0; i < 2; ++i)
      EXPECT_TRUE(size[i] == c.size[i] && hotspot[i] == c.hotspot[i]) << c.type << " " << c.scale;
  }
}

TEST_F(Bitmap, TypesHaveResources) {
  struct {
    int type;
    char const* name;
    std::uint32_t id;
  } const cases[] = {{0, "", 0},
                     {26, "Bitmap_Graphics_Drag", 126},
                     {102, "Bitmap_Graphics_Warning", 200},
                     {151, "Bitmap_Graphics_Connector", 580},
                     {152, "", 0},
                     {-1, "", 0}};
  for (auto const& c : cases) {
    ResourceId const id = BitmapType::getIdFromType(BitmapType::Enum(c.type));
    EXPECT_STREQ(id.name, c.name);
    EXPECT_EQ(id.id, c.id);
  }
  // Type 0 gives the same empty resource as 152 and -1, but only those two are reported. The exact
  // text also shows that 0 stays silent.
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/BitmapType: Unknown bitmap id 152\n8 GNodes/BitmapType: Unknown bitmap id -1\n");
}
