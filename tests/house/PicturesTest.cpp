/*
 * Runs the house example in a folder of its own and compares the pictures it leaves there with
 * stored ones of the same names. Pixels count as different only beyond a tolerance, and up to 100
 * such pixels a picture are accepted.
 */
#include "platform/foundation/AString.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/ImageFile.h"
#include "tests/support/HostTest.h"
#include <cstdlib>
#include <filesystem>

// Pixels that look different. Other versions of drivers and fonts change some a little.
static int countDifferent(CBitmap const& a, CBitmap const& b) {
  // Pictures of unequal size count as different in every pixel of the first one, and no pixel is
  // read outside the smaller.
  if (a.width != b.width || a.height != b.height) return a.width * a.height;
  int numDifferent = 0;
  for (int y = 0; y < a.height; ++y)
    for (int x = 0; x < a.width; ++x) {
      auto const differs = [&](int shift) {
        // One channel that is off by more than 30 is enough: 100 against 130 passes, 100 against
        // 131 counts.
        return std::abs(int(a.pixel(x, y) >> shift & 0xFF) - int(b.pixel(x, y) >> shift & 0xFF)) > 30;
      };
      numDifferent += differs(0) || differs(8) || differs(16);
    }
  return numDifferent;
}

class PicturesTest : public HostTest {};

TEST_F(PicturesTest, TheExampleDrawsThoseInItsFolder) {
  std::filesystem::path const drawn = DRAWN_PICTURES;
  std::filesystem::create_directories(drawn);
  std::string const run =
      "cd \"" + drawn.string() + "\" && ASAN_OPTIONS=detect_leaks=0 \"" HOUSE_PROGRAM "\" > house.txt";
  ASSERT_EQ(std::system(run.c_str()), 0);  // the address sanitizer would find leaks of fontconfig
  int numPictures = 0;
  for (auto const& stored : std::filesystem::directory_iterator(STORED_PICTURES)) {
    if (stored.path().extension() != ".png") continue;
    ++numPictures;
    std::filesystem::path const file = drawn / stored.path().filename();
    CBitmap before, now;
    ASSERT_TRUE(gfx::loadImageFile(stored.path().c_str(), &before) && gfx::loadImageFile(file.c_str(), &now)) << file;
    EXPECT_LE(countDifferent(before, now), 100) << "Is it to look so? Then copy " << file << " to " << stored.path();
  }
  // Without this, a folder with no stored pictures would pass.
  EXPECT_GT(numPictures, 0);
}
