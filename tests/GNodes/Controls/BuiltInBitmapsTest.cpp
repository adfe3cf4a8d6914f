/*
 * Loads every bitmap of the type list and compares the image with what is known of it beforehand,
 * so that an entry without a usable image fails under its own name.
 */
#include "platform/gdi/RasterImage.h"
#include "platform/services/Resources.h"
#include "tests/support/HostTest.h"
#include <set>

namespace {

constexpr ResourceId bitmaps[] = {
#define BITMAP_TYPE(name, id) {#name, id},
#include "GNodes/Controls/BitmapTypes.def"
#undef BITMAP_TYPE
};

using BuiltInBitmaps = HostTest;

TEST_F(BuiltInBitmaps, AreInstalled) {
  std::set<std::uint32_t> ids;
  int withTransparency = 0;
  for (ResourceId const& bitmap : bitmaps) {
    SCOPED_TRACE(bitmap.name);
    EXPECT_TRUE(ids.insert(bitmap.id).second);
    int width, height, bits;
    EXPECT_TRUE(ResourceSelector::getOriginalBitmapInfo(bitmap, &width, &height, &bits));
    ARasterImage image;
    // Ends the whole test on failure, since the checks below need a loaded image.
    ASSERT_TRUE(ResourceSelector::loadImage(bitmap, &image));
    EXPECT_TRUE(width == image.getWidth() && height == image.getHeight());
    EXPECT_EQ(image.getTransparent(), bits == 32);  // others have the key colour
    withTransparency += bits == 32;
  }
  EXPECT_EQ(ids.size(), 151u);
  // Otherwise the transparency check could pass without a single 32-bit bitmap.
  EXPECT_GT(withTransparency, 0);
}

}
