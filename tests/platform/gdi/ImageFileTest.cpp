/*
 * Sends pictures through saving and loading, and feeds the loader files that are damaged,
 * oversized or written in other ways. The fixture has a temporary folder per test: save() returns
 * the bytes of a written file, a test may alter them, and load() writes them back and decodes
 * them. Two rules run through the checks: a failed load leaves the target bitmap as it was, and a
 * failed save leaves the old file and nothing beside it. The random engine starts from its fixed
 * default seed, so pictures and damage repeat from run to run.
 */
#include "platform/foundation/AString.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/ImageFile.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/HostTest.h"
#include <climits>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <random>
#include <sys/resource.h>

using gfx::ImageFormat;

namespace {

// SaysWhenItCannotWrite keeps one result per entry and indexes it by int(format), so the values of
// these enumerators must stay below the array's length.
constexpr ImageFormat formats[] = {ImageFormat::Bmp, ImageFormat::Jpeg, ImageFormat::Tiff, ImageFormat::Png,
                                   ImageFormat::Gif};

class ImageFile : public HostTest {
protected:
  // mkdtemp() replaces the six X in place, so it needs the string's own buffer, and later paths
  // use the finished name.
  ImageFile() { mkdtemp(folder.data()); }
  ~ImageFile() override { std::filesystem::remove_all(folder); }

  bool load(std::string const& bytes, CBitmap* bitmap) {
    std::filesystem::remove(folder + "/file");  // writing over a file waits for the disk
    // The temporary stream closes at the end of this statement, so the bytes are in the file
    // before the loader opens it.
    std::ofstream(folder + "/file", std::ios::binary) << bytes;
    return gfx::loadImageFile((folder + "/file").c_str(), bitmap);
  }
  std::string save(CBitmap const& bitmap, ImageFormat format) {
    EXPECT_TRUE(gfx::saveImageFile(bitmap, (folder + "/saved").c_str(), format));
    std::ifstream file(folder + "/saved", std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  std::string folder = testing::TempDir() + "graphics-XXXXXX";
  std::mt19937 random;
};

// Random bits where the mask has some
CBitmap makePicture(int width, int height, int bitsPerPixel, std::mt19937& random, std::uint32_t mask = 0xFFFFFFFF) {
  // The shift below binds tighter than the &, so byte i of a pixel is masked by byte i of the
  // mask. 0xFFC0C0C0 leaves two bits in each colour byte, which makes 4 * 4 * 4 = 64 colours at
  // most.
  CBitmap bitmap;
  EXPECT_TRUE(bitmap.CreateDIBSection(width, height, bitsPerPixel));
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      for (int i = 0; i < bitsPerPixel / 8; ++i)
        bitmap.row(y)[x * bitsPerPixel / 8 + i] = std::uint8_t(random() & mask >> 8 * i);
  return bitmap;
}

bool isSame(CBitmap const& a, CBitmap const& b) {
  return a.width == b.width && a.height == b.height && a.bitsPerPixel == b.bitsPerPixel && a.bits == b.bits;
}

int getLargestDifference(CBitmap const& a, CBitmap const& b) {
  // Two bytes can't differ by 256, so a wrong size fails each limit used here. The top byte is
  // left out below, which allows comparing 24 with 32 bits.
  if (a.width != b.width || a.height != b.height) return 256;
  int largest = 0;
  for (int y = 0; y < a.height; ++y)
    for (int x = 0; x < a.width; ++x)
      for (int shift = 0; shift < 24; shift += 8)
        largest = std::max(largest, std::abs(int(a.pixel(x, y) >> shift & 255) - int(b.pixel(x, y) >> shift & 255)));
  return largest;
}

TEST_F(ImageFile, KeepsPixels) {
  // Odd widths test the padding of rows: 3 pixels of 24 bits are 9 bytes, but take 12 in a BMP.
  for (int const bits : {24, 32})
    for (CPoint const size : {CPoint{1, 1}, {3, 5}, {17, 9}, {640, 3}, {2, 300}}) {
      CBitmap const picture = makePicture(size.x, size.y, bits, random);
      for (ImageFormat const format : {ImageFormat::Png, ImageFormat::Tiff, ImageFormat::Bmp}) {
        CBitmap loaded;
        ASSERT_TRUE(load(save(picture, format), &loaded));
        EXPECT_TRUE(isSame(picture, loaded)) << int(format) << ", " << bits << " bits, " << size.x << " x " << size.y;
      }
      // GIF has 256 colours, and drops the top byte
      CBitmap loaded;
      CBitmap const few = makePicture(size.x, size.y, bits, random, 0xFFC0C0C0);
      ASSERT_TRUE(load(save(few, ImageFormat::Gif), &loaded));
      EXPECT_EQ(loaded.bitsPerPixel, 24);
      EXPECT_EQ(getLargestDifference(few, loaded), 0);
      ASSERT_TRUE(load(save(picture, ImageFormat::Gif), &loaded));
      EXPECT_LE(getLargestDifference(picture, loaded), 64);
    }
}

TEST_F(ImageFile, KeepsTheLookOfPhotos) {
  for (int const bits : {24, 32}) {
    CBitmap photo, loaded;
    photo.CreateDIBSection(50, 40, bits);
    for (int y = 0; y < 40; ++y)
      for (int x = 0; x < 50; ++x) {
        std::uint8_t* const pixel = photo.row(y) + x * bits / 8;
        // JPEG keeps smooth ramps closely, unlike noise. The largest values are 245, 234 and 215,
        // so no byte wraps round and makes a hard edge.
        pixel[0] = std::uint8_t(5 * x);
        pixel[1] = std::uint8_t(6 * y);
        pixel[2] = std::uint8_t(2 * x + 3 * y);
      }
    ASSERT_TRUE(load(save(photo, ImageFormat::Jpeg), &loaded));
    EXPECT_EQ(loaded.bitsPerPixel, 24);
    EXPECT_LT(getLargestDifference(photo, loaded), 10);
  }
}

TEST_F(ImageFile, RefusesDamagedFiles) {
  for (ImageFormat const format : formats)
    for (int const bits : {24, 32}) {
      SCOPED_TRACE(testing::Message() << int(format) << ", " << bits << " bits");
      CBitmap const picture = makePicture(40, 30, bits, random, 0xFFC0C0C0);
      CBitmap const before = makePicture(2, 2, 32, random);
      CBitmap bitmap = before;
      std::string const file = save(picture, format);
      // Keeps size() - 20 below from wrapping round, and leaves room behind the first 150 bytes
      // that half of the changes aim at.
      ASSERT_GT(file.size(), 500u);

      // Cut off; the last few bytes only say that the file ends
      for (std::size_t length = 0; length < file.size() - 20; length += length < 200 ? 1 : 37) {
        EXPECT_FALSE(load(file.substr(0, length), &bitmap)) << length;
        EXPECT_TRUE(isSame(bitmap, before)) << length;
      }
      // Changed: whatever loads is a picture
      for (int i = 0; i < 500; ++i) {
        // One to four bytes change. Odd rounds stay within the first 150 bytes, where the headers
        // are; even rounds hit the whole file.
        std::string changed = file;
        for (int n = i % 4; n >= 0; --n)
          changed[random() % (i % 2 ? std::min<std::size_t>(file.size(), 150) : file.size())] = char(random());
        bitmap = before;
        if (load(changed, &bitmap)) EXPECT_EQ(bitmap.bits.size(), std::size_t(bitmap.bytesPerRow) * bitmap.height);
        else EXPECT_TRUE(isSame(bitmap, before));
      }
    }
}

// So small files can't hold so much, whatever their headers say. Nothing is allocated for them.
TEST_F(ImageFile, RefusesSizesThatTheFileCannotFill) {
  using namespace std::string_literals;
  auto const number = [](std::uint32_t value, int bytes) {
    return std::string(reinterpret_cast<char const*>(&value), std::size_t(bytes));
  };
  // 54 bytes of headers claim 2,000,000 x 256 pixels in run lengths, and the 2 bytes of data end
  // the picture at once.
  std::string const bmp = "BM" + number(56, 4) + number(0, 4) + number(54, 4) + number(40, 4) + number(2000000, 4) +
                          number(256, 4) + number(1, 2) + number(8, 2) + number(1, 4) + std::string(20, 0) + "\0\1"s;
  auto const tag = [&](int id, int type, std::uint32_t value) {
    return number(std::uint32_t(id), 2) + number(std::uint32_t(type), 2) + number(1, 4) + number(value, 4);
  };
  auto const tiff = [&](std::uint32_t compression, std::string const& strip) {
    // The strip starts at 122: 8 bytes of header, 2 for the count, 9 tags of 12 and 4 for the next
    // directory. Adding a tag changes both the 9 and the 122. Two bytes then stand for 20,000 x
    // 20,000 pixels.
    return "II*\0"s + number(8, 4) + number(9, 2) + tag(256, 4, 20000) + tag(257, 4, 20000) + tag(258, 3, 1) +
           tag(259, 3, compression) + tag(262, 3, 0) + tag(273, 4, 122) + tag(277, 3, 1) + tag(278, 4, 20000) +
           tag(279, 4, 2) + number(0, 4) + strip;
  };
  std::string png = save(makePicture(4, 4, 24, random), ImageFormat::Png);
  // The signature takes 8 bytes and the header chunk 25, so the next chunk starts at 33. This one
  // claims 0x50000000 bytes, about 1.3 GB, in a tiny file.
  png.insert(33, "\x50\0\0\0tEXt"s);  // after the header
  std::string jpeg = save(makePicture(200, 200, 24, random), ImageFormat::Jpeg);
  std::size_t const frame = jpeg.find("\xFF\xC0");
  ASSERT_NE(frame, std::string::npos);
  // Two bytes of length and one of precision follow the marker, so height and width start at 5.
  // The data still describes 200 x 200.
  jpeg.replace(frame + 5, 4, "\x5D\xC0\x5D\xC0");  // 24,000 x 24,000

  rusage before{}, after{};
  getrusage(RUSAGE_SELF, &before);
  CBitmap bitmap;
  for (std::string const& file : {bmp, tiff(4, "\xFF\xFF"), tiff(5, "\0\0"s), png, jpeg})
    EXPECT_FALSE(load(file, &bitmap)) << file.substr(0, 4);
  getrusage(RUSAGE_SELF, &after);
  EXPECT_LT(after.ru_maxrss - before.ru_maxrss, 100'000) << "kilobytes";
}

TEST_F(ImageFile, RefusesWhatIsNoImage) {
  CBitmap bitmap;
  EXPECT_FALSE(load("", &bitmap));
  EXPECT_FALSE(load("Just a text", &bitmap));
  EXPECT_FALSE(gfx::loadImageFile(folder.c_str(), &bitmap));
  EXPECT_FALSE(gfx::loadImageFile((folder + "/missing").c_str(), &bitmap));
  EXPECT_FALSE(gfx::loadImageFile("", &bitmap));
}

TEST_F(ImageFile, SaysWhenItCannotWrite) {
  CBitmap const picture = makePicture(200, 200, 24, random);
  for (ImageFormat const format : formats) {
    EXPECT_FALSE(gfx::saveImageFile(picture, (folder + "/missing/file").c_str(), format)) << int(format);
    EXPECT_FALSE(gfx::saveImageFile(CBitmap(), (folder + "/empty").c_str(), format)) << int(format);
  }
  // A disk that is full after some bytes. The old picture stays, and nothing else
  std::ofstream(folder + "/picture") << "old";
  // Crossing the limit raises SIGXFSZ, which would end the process. When it is ignored, the write
  // fails with an error instead.
  auto const before = std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  rlimit const small{5000, limit.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  // Results are checked after the limit is lifted, because a failure message written to a file
  // could run into it too.
  bool saved[std::size(formats)];
  for (ImageFormat const format : formats)
    saved[int(format)] = gfx::saveImageFile(picture, (folder + "/picture").c_str(), format);
  setrlimit(RLIMIT_FSIZE, &limit);
  std::signal(SIGXFSZ, before);
  for (ImageFormat const format : formats) EXPECT_FALSE(saved[int(format)]) << int(format);
  EXPECT_EQ(std::filesystem::file_size(folder + "/picture"), 3u);
  // The one entry is the old picture, so neither a temporary file nor one for the empty bitmaps is
  // left.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
}

// Bitmap files as other programs write them

template<class... Numbers> std::string asBytes(Numbers... numbers) {
  return (std::string(reinterpret_cast<char const*>(&numbers), sizeof numbers) + ...);
}

std::string makeBmp(int width, int height, int bits, int compression, std::string const& colors,
                    std::string const& pixels) {
  // Up to 8 bits, colors is a palette of 4-byte entries whose count goes into the header. For 16
  // bits it can hold the three masks, and the count stays 0. Either way the pixels follow it, at
  // 54 + colors.size().
  std::string const header = asBytes(40, width, height, std::int16_t(1), std::int16_t(bits), compression, 0, 0, 0,
                                     bits <= 8 ? int(colors.size() / 4) : 0, 0);
  return "BM" + asBytes(int(54 + colors.size() + pixels.size()), 0, int(54 + colors.size())) + header + colors + pixels;
}

TEST_F(ImageFile, ReadsAllKindsOfBmp) {
  std::string const colors = asBytes(0x0000FF, 0x00FF00, 0xFF0000, 0xFFFFFF);  // blue, green, red, white
  // The rows store one picture in different ways. Unless the height is negative, the bottom row
  // comes first: indexes 0, 1, 2, then 3, 2, 1 for the top. Four bits pack them as 01 20 and 32
  // 10, with zeros filling each row to four bytes. In run lengths, 0 3 announces three literal
  // pixels, 1 3 paints index 3 once, 0 0 ends a row and 0 1 the picture. The old header has 3-byte
  // colours, so its pixels start at 14 + 12 + 12 = 38.
  struct {
    char const* name;
    std::string file;
  } const rows[] = {
      {"4 bits", makeBmp(3, 2, 4, 0, colors, {'\x01', '\x20', 0, 0, '\x32', '\x10', 0, 0})},
      {"8 bits", makeBmp(3, 2, 8, 0, colors, {0, 1, 2, 0, 3, 2, 1, 0})},
      {"8 bits, top row first", makeBmp(3, -2, 8, 0, colors, {3, 2, 1, 0, 0, 1, 2, 0})},
      {"run lengths", makeBmp(3, 2, 8, 1, colors, {0, 3, 0, 1, 2, 0, 0, 0, 1, 3, 1, 2, 1, 1, 0, 1})},
      {"run lengths, 4 bits", makeBmp(3, 2, 4, 2, colors, {2, '\x01', 1, '\x20', 0, 0, 0, 3, '\x32', '\x10', 0, 1})},
      {"16 bits", makeBmp(3, 2, 16, 0, "", asBytes(0x03E0001F, 0x00007C00, 0x7C007FFF, 0x000003E0))},
      {"16 bits with masks",
       makeBmp(3, 2, 16, 3, asBytes(0xF800, 0x07E0, 0x001F), asBytes(0x07E0001F, 0x0000F800, 0xF800FFFF, 0x000007E0))},
      {"32 bits without alpha",
       makeBmp(3, 2, 32, 0, "", asBytes(0x0000FF, 0x00FF00, 0xFF0000, 0x7FFFFFFF, 0xFF0000, 0x00FF00))},
      {"old header", "BM" + asBytes(0, 0, 38, 12, std::int16_t(3), std::int16_t(2), std::int16_t(1), std::int16_t(4)) +
                         std::string("\xFF\0\0\0\xFF\0\0\0\xFF\xFF\xFF\xFF", 12) +
                         std::string("\x01\x20\0\0\x32\x10\0\0", 8)},
  };
  for (auto const& row : rows) {
    SCOPED_TRACE(row.name);
    CBitmap bitmap;
    ASSERT_TRUE(load(row.file, &bitmap));
    EXPECT_EQ(bitmap.bitsPerPixel, 24);
    std::uint32_t const expected[2][3] = {{0xFFFFFF, 0xFF0000, 0x00FF00}, {0x0000FF, 0x00FF00, 0xFF0000}};
    for (int y = 0; y < 2; ++y)
      for (int x = 0; x < 3; ++x) EXPECT_EQ(bitmap.pixel(x, y), expected[y][x]) << x << ", " << y;
  }
  CBitmap bitmap;
  // The highest bit is the leftmost pixel: 0x81 sets pixels 0 and 7, and 0x80 sets pixel 8.
  ASSERT_TRUE(load(makeBmp(9, 1, 1, 0, asBytes(0x123456, 0xABCDEF), {'\x81', '\x80', 0, 0}), &bitmap));
  for (int x = 0; x < 9; ++x) EXPECT_EQ(bitmap.pixel(x, 0), x % 8 == 0 || x == 7 ? 0xABCDEFu : 0x123456u) << x;

  EXPECT_FALSE(load(makeBmp(3, 2, 8, 1, colors, {4, 0, 0, 1}), &bitmap));  // a run past the row's end
  EXPECT_FALSE(load(makeBmp(3, 1 << 30, 8, 1, colors, {3, 0, 0, 1}), &bitmap));
  std::string jumps;  // down to row 2^31, and a pixel there
  // 8,421,505 jumps of 255 rows add up to 2,147,483,775. That is past INT_MAX, so a row number in
  // an int would overflow before the last pixel is placed.
  for (int i = 0; i <= INT_MAX / 255; ++i) jumps.append("\0\2\0\xFF", 4);
  EXPECT_FALSE(load(makeBmp(3, 2, 8, 1, colors, jumps + std::string("\1\1\0\1", 4)), &bitmap));
  // A negative height means top row first, but the smallest int can't be negated to get the number
  // of rows.
  EXPECT_FALSE(load(makeBmp(3, -0x7FFFFFFF - 1, 24, 0, "", std::string(100, 'x')), &bitmap));
}

TEST_F(ImageFile, ReadsClearPixelsOfGif) {
  // Interlaced. Rows red, green (clear), blue, white; the last column white
  unsigned char const file[] = {'G',  'I', 'F', '8',  '9',  'a',  4,    0,    4,    0,    0x91, 0,    0,    0xFF,
                                0,    0,   0,   0xFF, 0,    0,    0,    0xFF, 0xFF, 0xFF, 0xFF, 0x21, 0xF9, 4,
                                1,    0,   0,   1,    0,    0x2C, 0,    0,    0,    0,    4,    0,    4,    0,
                                0x40, 2,   7,   0x84, 0x27, 0x39, 0xC1, 0xE3, 0x5E, 0,    0,    0x3B};
  CBitmap bitmap;
  ASSERT_TRUE(load(std::string(std::begin(file), std::end(file)), &bitmap));
  EXPECT_EQ(bitmap.bitsPerPixel, 32);
  // Clear pixels have alpha 0 but keep their green, and the others get 0xFF. Interlacing stores
  // four rows in the order 0, 2, 1, 3, so a decoder that ignored it would swap green and blue.
  std::uint32_t const rows[] = {0xFFFF0000, 0x0000FF00, 0xFF0000FF, 0xFFFFFFFF};
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x) EXPECT_EQ(bitmap.pixel(x, y), x < 3 ? rows[y] : 0xFFFFFFFF) << x << ", " << y;
}

TEST_F(ImageFile, CarriesTransparencyOfRasterImages) {
  ARasterImage image(7, 5), loaded;
  // The flag follows the top byte: 0x00 throughout counts as no alpha, while 0x80 and even the
  // opaque 0xFF count as transparent.
  for (std::uint32_t const word : {0x00123456u, 0xFF654321u, 0x80ABCDEFu}) {
    image.getBitmap()->forEachPixel({0, 0, 7, 5}, [=](std::uint32_t& pixel) { pixel = word; });
    ASSERT_TRUE(image.save((folder + "/image.png").c_str()));
    ASSERT_TRUE(loaded.load((folder + "/image.png").c_str()));
    EXPECT_TRUE(isSame(*image.getBitmap(), *loaded.getBitmap()));
    EXPECT_EQ(loaded.getTransparent(), word >= 0x1000000);
  }
  // Without alpha all of it is opaque
  ASSERT_TRUE(gfx::saveImageFile(makePicture(7, 5, 24, random), (folder + "/plain.png").c_str(), ImageFormat::Png));
  ASSERT_TRUE(loaded.load((folder + "/plain.png").c_str()));
  // The loop left loaded transparent, so this also shows that loading clears the flag.
  EXPECT_FALSE(loaded.getTransparent());
  EXPECT_FALSE(loaded.load((folder + "/missing.png").c_str()));
  EXPECT_EQ(loaded.getWidth(), 7);
  EXPECT_FALSE(ARasterImage().save((folder + "/none.png").c_str()));
}

}
