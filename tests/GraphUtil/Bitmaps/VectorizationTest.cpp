/*
 * Draws a small bitmap with transparent pixels into a device context and checks both the number of
 * recorded device calls and the pixels that arrive. The fixture paints the source and a white
 * target and keeps the target selected in the DC. Drawing runs empties the source, so a test that
 * draws them again has to paint both bitmaps anew.
 */
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Contexts/GContext.h"
#include "platform/gdi/DeviceCallRecord.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/HostTest.h"

namespace {

constexpr VectorizationType rectangles{402};
constexpr COLORREF red = 0x0000FF, blue = 0xFF0000;

// Five pixels: three red ones and a blue one in the top row, a red one below, all else transparent
struct Vectorization : HostTest {
  Vectorization() : source(6, 3), target(40, 20) {
    source.clean({0, 0, 6, 3}, true, 0);
    source.clean({1, 0, 4, 1}, false, red);
    source.clean({4, 0, 5, 1}, false, blue);
    source.clean({5, 2, 6, 3}, false, red);
    target.clean({0, 0, 40, 20}, false, 0xFFFFFF);
    DisplayUtil::prepareOutputDCToDraw(&dc);
    selected = target.selectToDC(&dc);
  }
  // The body runs before the members are destroyed, so the DC and the target both still exist when
  // the old bitmap goes back.
  ~Vectorization() override { selected->restoreBitmapInDC(&dc); }
  std::size_t draw(VectorizationType type) {
    gfx::DeviceCallRecord record;
    DisplayUtil::vectorizeTransparentBitmap(&dc, source.getBitmap(), {1, 0, 6, 3}, {10, 4, 20, 10}, type);
    return record.take().size();
  }
  // Five by three source pixels fill ten by six, so each becomes a 2 x 2 block: the blue one at x
  // = 4 starts at 10 + (4 - 1) * 2 = 16. COLORREF has red in its low byte, pixel() has it in the
  // third, so red reads as 0xFF0000.
  void expectPicture() {
    CBitmap const& pixels = *target.getBitmap();
    EXPECT_TRUE(pixels.pixel(10, 4) == 0xFF0000 && pixels.pixel(15, 5) == 0xFF0000 && pixels.pixel(16, 4) == 0x0000FF);
    EXPECT_TRUE(pixels.pixel(9, 4) == 0xFFFFFF && pixels.pixel(10, 6) == 0xFFFFFF && pixels.pixel(18, 5) == 0xFFFFFF);
    EXPECT_TRUE(pixels.pixel(18, 8) == 0xFF0000 && pixels.pixel(19, 9) == 0xFF0000);
  }
  ARasterImage source, target;
  CDC dc;
  Owner<ARasterImage> selected;
};

}

TEST_F(Vectorization, DrawsRunsAndUsesThemUp) {
  for (auto const& [type, numCalls] : {std::pair(rectangles, 3u), {Vectorize_Strips, 2u}}) {
    EXPECT_EQ(draw(type), numCalls);
    expectPicture();
    EXPECT_TRUE(DisplayUtil::isBitmapEmpty(source.getBitmap(), {0, 0, 6, 3}));
    EXPECT_EQ(source.getBitmap()->pixel(1, 0), 0xFF000000);
    // The first draw took the runs out of the source, so there is nothing left to call the device
    // for.
    EXPECT_EQ(draw(type), 0u);
    source.clean({1, 0, 4, 1}, false, red);
    source.clean({4, 0, 5, 1}, false, blue);
    source.clean({5, 2, 6, 3}, false, red);
    target.clean({0, 0, 40, 20}, false, 0xFFFFFF);
  }
}

TEST_F(Vectorization, DrawsAllAsOneImageOrNothing) {
  EXPECT_EQ(draw(Vectorize_OneImage), 1u);
  EXPECT_EQ(target.getBitmap()->pixel(12, 7), 0u);  // transparent pixels in their colour
  EXPECT_TRUE(source.getTransparent());
  EXPECT_EQ(draw(Vectorize_Polygons), 0u);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/DisplayUtil: Polygonal vectorization is not supported now.\n");
}
