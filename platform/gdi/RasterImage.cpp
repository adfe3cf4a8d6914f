/*
 * Loads, saves, changes and draws images whose words hold transparency in the top byte, 0 being
 * opaque. Files hold alpha there instead, so load and save flip it on the way. Changes to a
 * rectangle are cut to the bitmap, derived images are converted copies, and drawing goes through
 * CDC::StretchBlt. Loading and turning fill a separate bitmap and swap it in at the end, so a
 * failure leaves the image as it was.
 */
#include "platform/gdi/RasterImage.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/ImageFile.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <utility>

using gfx::isOpaque;

namespace {

// The key is a word 0x00RRGGBB, so the COLORREF 0x808000 is 0x008080 here. The other value is both
// a fully transparent black and a mask that inverts the top byte: T ^ 255 is 255 - T.
constexpr std::uint32_t keyColor = 0x008080, clear = 0xFF000000;

CRect getWhole(CBitmap const& bitmap) { return {0, 0, bitmap.width, bitmap.height}; }

CRect cut(CRect const& rect, CBitmap const& bitmap) {
  CRect common;
  common.IntersectRect(rect, getWhole(bitmap));
  return common;
}

// A second image made of this one's pixels, or null when there are none
template<class Convert> Owner<ARasterImage> convertImage(CBitmap const& bitmap, Convert convert) {
  if (bitmap.width == 0) return nullptr;
  Owner<ARasterImage> image(new ARasterImage);
  *image->getBitmap() = bitmap;
  image->getBitmap()->forEachPixel(getWhole(bitmap), [&](std::uint32_t& word) { word = convert(word); });
  return image;
}

}

bool ARasterImage::load(AString const& path) {
  CBitmap file, words;
  if (!gfx::loadImageFile(path, &file)) return false;
  if (file.bitsPerPixel == 32) {
    file.forEachPixel(getWhole(file), [](std::uint32_t& word) { word ^= clear; });
    std::swap(m_bitmap, file);
    return true;
  }
  // Pixels without alpha are widened to 32 bits, since other methods read the rows as whole words.
  if (!words.CreateDIBSection(file.width, file.height, 32)) return false;
  for (int y = 0; y < file.height; ++y) {
    auto* to = reinterpret_cast<std::uint32_t*>(words.row(y));
    for (int x = 0; x < file.width; ++x) to[x] = file.pixel(x, y);
  }
  std::swap(m_bitmap, words);
  return true;
}

bool ARasterImage::save(AString const& path) const {
  CBitmap file = m_bitmap;
  file.forEachPixel(getWhole(file), [](std::uint32_t& word) { word ^= clear; });
  return gfx::saveImageFile(file, path, gfx::ImageFormat::Png);
}

Owner<ARasterImage> ARasterImage::selectToDC(CDC* dc) {
  Owner<ARasterImage> before(new ARasterImage);
  // The earlier bitmap is kept in the returned object, so restoreBitmapInDC must be called on that
  // one, not on this image.
  before->m_selectedBefore = dc->SelectObject(&m_bitmap);
  return before;
}

void ARasterImage::restoreBitmapInDC(CDC* dc) { dc->SelectObject(std::exchange(m_selectedBefore, nullptr)); }

void ARasterImage::clean(CRect const& rect, bool transparent, COLORREF color) {
  // A COLORREF has red in its lowest byte, a word has it in the third: 0x0000FF becomes 0xFF0000,
  // or 0xFFFF0000 when transparent.
  std::uint32_t const newWord = gfx::swapRedAndBlue(color) | (transparent ? clear : 0);
  m_bitmap.forEachPixel(cut(rect, m_bitmap), [=](std::uint32_t& word) { word = newWord; });
}

void ARasterImage::invertTransparency(CRect const& rect) {
  m_bitmap.forEachPixel(cut(rect, m_bitmap), [](std::uint32_t& word) { word ^= clear; });
}

void ARasterImage::combine(ARasterImage const& source, CRect const& rect) {
  // Cut to both bitmaps, as the same x and y are used in the rows of both.
  CRect const common = cut(cut(rect, source.m_bitmap), m_bitmap);
  for (int y = common.top; y < common.bottom; ++y) {
    auto const* from = reinterpret_cast<std::uint32_t const*>(source.m_bitmap.row(y));
    auto* to = reinterpret_cast<std::uint32_t*>(m_bitmap.row(y));
    for (int x = common.left; x < common.right; ++x)
      if (isOpaque(from[x])) to[x] = from[x];
  }
}

bool ARasterImage::getTransparent() const {
  auto const* words = reinterpret_cast<std::uint32_t const*>(m_bitmap.bits.data());
  // Without pixels all_of is true, so the answer is false.
  return !std::all_of(words, words + m_bitmap.bits.size() / 4, isOpaque);
}

bool ARasterImage::rotate90(bool clockwise) {
  CBitmap turned;
  if (!getValid() || !turned.CreateDIBSection(getHeight(), getWidth(), 32)) return false;
  // With an image 3 wide and 2 high, the first target pixel comes from (0, 1) when turning
  // clockwise, which is the start of the last row, and otherwise from (2, 0), the end of the first
  // row.
  for (int y = 0; y < turned.height; ++y) {
    auto* to = reinterpret_cast<std::uint32_t*>(turned.row(y));
    for (int x = 0; x < turned.width; ++x)
      to[x] = clockwise ? m_bitmap.pixel(y, getHeight() - 1 - x) : m_bitmap.pixel(getWidth() - 1 - y, x);
  }
  std::swap(m_bitmap, turned);
  return true;
}

Owner<ARasterImage> ARasterImage::createTransparentImage(COLORREF keyReplacement, COLORREF orValue) const {
  std::uint32_t const replacement = gfx::swapRedAndBlue(keyReplacement), added = gfx::swapRedAndBlue(orValue);
  // The whole word is compared, so a pixel of the key colour is replaced only if its top byte is
  // 0.
  return convertImage(m_bitmap, [=](std::uint32_t word) { return word == keyColor ? replacement : word | added; });
}

Owner<ARasterImage> ARasterImage::createMaskImage() const {
  // Under SRCAND, white keeps the target and 0 blackens it. An image from createTransparentImage2,
  // added with SRCPAINT, then fills just the blackened pixels, as it is 0 elsewhere.
  return convertImage(m_bitmap, [](std::uint32_t word) { return isOpaque(word) ? 0 : 0xFFFFFFFF; });
}

Owner<ARasterImage> ARasterImage::createTransparentImage2(int alpha) const {
  // With alpha 100, 155 is left, and a channel of 200 becomes 200 * 155 / 255 = 121, rounded down.
  std::uint32_t const left = 255 - std::clamp(alpha, 0, 255);
  auto const fade = [=](std::uint32_t word, int shift) { return (word >> shift & 0xFF) * left / 255 << shift; };
  return convertImage(m_bitmap, [=](std::uint32_t word) {
    return isOpaque(word) ? fade(word, 16) | fade(word, 8) | fade(word, 0) : 0;
  });
}

void ARasterImage::bitBlit(CDC* dc, int x, int y, int cx, int cy, PictureOp operation) const {
  if (getValid()) dc->StretchBlt(x, y, cx, cy, m_bitmap, getWhole(m_bitmap), operation);
}

void ARasterImage::draw(CDC* dc, CRect const& destination, CRect const& source) const {
  if (!getValid()) return;
  auto const [left, right] = std::minmax({destination.left, destination.right});
  auto const [low, high] = std::minmax({destination.top, destination.bottom});
  // A destination of (0, 0, 100, 50) becomes x 0, y 50, cx 100, cy -50, which puts the first row
  // of the part at the larger y. The + 1 is there because a CRect leaves out its right and bottom,
  // while the source includes them. The differences are doubles because they may exceed an int.
  dc->StretchBlt(left, high, gfx::truncToInt(double(right) - left), gfx::truncToInt(double(low) - high), m_bitmap,
                 {source.left, source.bottom, source.right + 1, source.top + 1}, SRCMIX);
}
