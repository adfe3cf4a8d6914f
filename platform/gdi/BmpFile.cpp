/*
 * Reads BMP files into a CBitmap and writes a CBitmap as such a file. readBmp has readHeader bring
 * the header variants to one Header, weighs the picture's size against the bytes at hand, and only
 * then allocates. Run lengths are expanded to one byte a pixel first, so a single loop turns
 * palette indices and masked colours into pixel words.
 */
#include "platform/gdi/BmpFile.h"
#include "platform/gdi/Bitmap.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <iterator>

namespace gfx {
namespace {

enum Compression : std::uint32_t { Uncompressed = 0, RunLengths8 = 1, RunLengths4 = 2, Masks = 3 };

// Numbers in the file, lowest byte first
template<class T> T get(std::span<std::uint8_t const> bytes, std::size_t at) {
  // Stays 0 when the number would reach past the end, so callers read without checking. Comparing
  // at with the size first keeps the subtraction from wrapping.
  T value{};
  if (at <= bytes.size() && sizeof(T) <= bytes.size() - at) std::memcpy(&value, bytes.data() + at, sizeof(T));
  return value;
}

// The bits of one colour in a pixel
struct Channel {
  // A mask of 0 gets shift 0: countr_zero would give 32, and shifting by that is undefined.
  explicit Channel(std::uint32_t mask) : mask(mask), shift(mask ? std::countr_zero(mask) : 0), highest(mask >> shift) {}
  std::uint32_t read(std::uint32_t pixel) const {
    std::uint32_t const value = (pixel & mask) >> shift;
    // Stretches to 0..255, rounded: 16 of 31 gives (4080 + 15) / 31 = 132. An absent channel,
    // highest 0, must not reach the division; 64 bits hold the product for wide masks.
    return highest == 255 || highest == 0 ? value : std::uint32_t((value * 255ull + highest / 2) / highest);
  }
  std::uint32_t mask;
  int shift;
  std::uint32_t highest;
};

struct Header {
  int width = 0, height = 0, bits = 0;
  bool topRowFirst = false;
  std::uint32_t compression = Uncompressed;
  std::uint32_t masks[4] = {};      // red, green, blue, alpha
  std::uint32_t palette[256] = {};  // 0x00RRGGBB
};

bool readHeader(std::span<std::uint8_t const> file, Header& header) {
  std::size_t const start = 14, size = get<std::uint32_t>(file, start);
  std::size_t paletteAt = start + size;
  std::uint32_t colors = 0;
  bool const old = size == 12;  // of the first version, with shorter numbers
  if (old) {
    header.width = get<std::uint16_t>(file, start + 4);
    header.height = get<std::uint16_t>(file, start + 6);
    header.bits = get<std::uint16_t>(file, start + 10);
  } else if (size >= 40) {
    auto const info = get<BITMAPINFO>(file, start);
    header.width = info.biWidth;
    header.topRowFirst = info.biHeight < 0;
    // Negated as unsigned because -2^31 has no positive int; it comes out negative again, and
    // readBmp refuses it as a height below 1.
    header.height = header.topRowFirst ? int(0u - std::uint32_t(info.biHeight)) : info.biHeight;
    header.bits = info.biBitCount;
    header.compression = info.biCompression;
    colors = get<std::uint32_t>(file, start + 32);
  } else {
    return false;
  }

  if (header.bits <= 8) {
    if (colors == 0 || colors > 256) colors = 1u << header.bits;
    for (std::uint32_t i = 0; i < colors; ++i)
      header.palette[i] = get<std::uint32_t>(file, paletteAt + i * (old ? 3 : 4)) & 0xFFFFFF;
  } else if (header.compression == Masks) {
    // The masks follow the first 40 bytes; the fourth counts only when the header itself reaches
    // 56, else those bytes belong to what comes next.
    bool const hasAlpha = size >= 56;
    for (int i = 0; i < (hasAlpha ? 4 : 3); ++i) header.masks[i] = get<std::uint32_t>(file, start + 40 + i * 4);
    header.compression = Uncompressed;
  } else {
    std::uint32_t const five[] = {0x7C00, 0x3E0, 0x1F}, eight[] = {0xFF0000, 0xFF00, 0xFF};
    std::copy_n(header.bits == 16 ? five : eight, 3, header.masks);
  }
  return true;
}

// One byte a pixel, rows padded to 4 bytes. Empty for damaged data.
std::vector<std::uint8_t> expandRunLengths(std::span<std::uint8_t const> data, Header const& header) {
  int const bytesPerRow = (header.width + 3) / 4 * 4;
  std::vector<std::uint8_t> pixels(std::size_t(bytesPerRow) * header.height);
  bool const halves = header.compression == RunLengths4;
  std::size_t at = 0;
  int x = 0, y = 0;
  auto const put = [&](std::uint8_t byte, int i) {
    if (x >= header.width || y >= header.height) return false;
    // The half depends on the place in the run, not in the row: three pixels of 0x5A are 5, 10, 5.
    pixels[std::size_t(y) * bytesPerRow + x++] = !halves ? byte : i % 2 ? byte & 15 : byte >> 4;
    return true;
  };
  while (data.size() - at >= 2) {
    int const count = data[at], value = data[at + 1];
    at += 2;
    if (count > 0) {
      for (int i = 0; i < count; ++i)
        if (!put(std::uint8_t(value), i)) return {};
    } else if (value == 0) {  // end of the row
      x = 0;
      ++y;
    } else if (value == 1) {  // end of the picture
      return pixels;
    } else if (value == 2) {  // a jump
      if (data.size() - at < 2) return {};
      // Stopping at the border lets a jump end there; only a pixel put there fails. Skipped pixels
      // keep index 0.
      x = std::min(x + data[at], header.width);
      y = std::min(y + data[at + 1], header.height);
      at += 2;
    } else {  // so many pixels as they are, filled up to 16 bits
      // Five pixels of 4 bits take 3 bytes and are padded to 4.
      std::size_t const bytes = halves ? (value + 1) / 2 : value, padded = (bytes + 1) / 2 * 2;
      if (data.size() - at < padded) return {};
      for (int i = 0; i < value; ++i)
        if (!put(data[at + (halves ? i / 2 : i)], i)) return {};
      at += padded;
    }
  }
  return {};
}

}

// Whether so many bytes can account for the picture: 2^24 pixels, such as 4096 x 4096, pass in any
// case, more need bytes to match. In double the product can't overflow.
bool canFill(double width, double height, std::size_t bytes, int mostPixelsPerByte) {
  constexpr double harmless = 1 << 24;
  return width * height <= harmless + double(bytes) * mostPixelsPerByte;
}

// Up to CreateDIBSection a false leaves *bitmap as it was; from there on it is changed, even when
// the run lengths prove damaged.
bool readBmp(std::span<std::uint8_t const> file, CBitmap* bitmap) {
  Header header;
  std::size_t const pixelsAt = get<std::uint32_t>(file, 10);
  if (!readHeader(file, header) || pixelsAt >= file.size()) return false;
  std::span<std::uint8_t const> data = file.subspan(pixelsAt);

  int bits = header.bits;
  constexpr int depths[] = {1, 4, 8, 16, 24, 32};
  if (std::find(std::begin(depths), std::end(depths), bits) == std::end(depths) || header.width < 1 ||
      header.height < 1)
    return false;
  bool const runLengths = header.compression == (bits == 8 ? RunLengths8 : RunLengths4) && (bits == 8 || bits == 4);
  if (!runLengths && header.compression != Uncompressed) return false;
  // Needs 64 bits: the widest row has 2^33 - 4 bytes, and times the greatest height that still
  // stays below 2^64.
  std::uint64_t const bytesPerRow = (std::uint64_t(header.width) * bits + 31) / 32 * 4;
  // a run of 255 pixels takes two bytes
  if (runLengths ? !canFill(header.width, header.height, data.size(), 128) : bytesPerRow * header.height > data.size())
    return false;
  if (!bitmap->CreateDIBSection(header.width, header.height, header.masks[3] ? 32 : 24)) return false;

  std::vector<std::uint8_t> expanded;
  std::uint64_t sourceBytesPerRow = bytesPerRow;
  if (runLengths) {
    expanded = expandRunLengths(data, header);
    if (expanded.empty()) return false;
    data = expanded;
    bits = 8;
    sourceBytesPerRow = expanded.size() / header.height;
  }

  Channel const red(header.masks[0]), green(header.masks[1]), blue(header.masks[2]), alpha(header.masks[3]);
  int const bytesPerPixel = bitmap->bitsPerPixel / 8;
  for (int y = 0; y < header.height; ++y) {
    std::uint8_t const* const from = data.data() + sourceBytesPerRow * y;
    // row counts from the top, so the first row of a bottom-first file goes to the last.
    std::uint8_t* to = bitmap->row(header.topRowFirst ? y : header.height - 1 - y);
    for (int x = 0; x < header.width; ++x, to += bytesPerPixel) {
      std::uint32_t word = 0;
      if (bits <= 8) {
        // With 4 bits, x = 3 starts at bit 12: byte 1, bit 4, shifted by 8 - 4 - 4 = 0, the low
        // half.
        int const bit = x * bits % 8;
        word = header.palette[from[std::size_t(x) * bits / 8] >> (8 - bits - bit) & ((1 << bits) - 1)];
      } else {
        std::memcpy(&word, from + std::size_t(x) * bits / 8, bits / 8);
        word = alpha.read(word) << 24 | red.read(word) << 16 | green.read(word) << 8 | blue.read(word);
      }
      std::memcpy(to, &word, bytesPerPixel);
    }
  }
  return true;
}

// The pixels go out as they lie in memory, since CBitmap already keeps its rows bottom first and
// padded to 4 bytes, as the format wants.
std::vector<std::uint8_t> writeBmp(CBitmap const& bitmap) {
  // Only the longer header can say that there is an alpha channel.
  bool const alpha = bitmap.bitsPerPixel == 32;
  std::uint32_t const headerSize = alpha ? 108 : 40, pixelsAt = 14 + headerSize;
  std::vector<std::uint8_t> file(pixelsAt);
  auto const put = [&](std::size_t at, auto value) { std::memcpy(file.data() + at, &value, sizeof value); };
  put(0, std::uint16_t('B' | 'M' << 8));
  put(2, std::uint32_t(pixelsAt + bitmap.bits.size()));
  put(10, pixelsAt);
  put(14, BITMAPINFO{.biSize = headerSize,
                     .biWidth = bitmap.width,
                     .biHeight = bitmap.height,
                     .biBitCount = std::uint16_t(bitmap.bitsPerPixel),
                     .biCompression = alpha ? Masks : Uncompressed,
                     .biSizeImage = std::uint32_t(bitmap.bits.size())});
  if (alpha) {
    // 54 is 14 + 40, where readHeader looks for the masks.
    put(54, std::array<std::uint32_t, 5>{0xFF0000, 0xFF00, 0xFF, 0xFF000000, 0x73524742});  // the last one says sRGB
  }
  file.insert(file.end(), bitmap.bits.begin(), bitmap.bits.end());
  return file;
}

}
