/*
 * Turns image files into bitmaps and bitmaps into image files, through libpng, TurboJPEG, libtiff
 * and giflib, with BMP left to readBmp and writeBmp. Loading goes by the first bytes of the file,
 * not by its extension, and fills a local bitmap that replaces the caller's only after success.
 * The four library decoders pass the header's size and the file's length to canFill before they
 * make room for pixels. Bitmaps hold blue, green, red and perhaps alpha, with the bottom row
 * first, so the code for each library has to state or convert both orders. Failures come back as
 * false.
 */
#include "platform/gdi/ImageFile.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/BmpFile.h"
#include "platform/services/Files.h"
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gif_lib.h>
#include <memory>
#include <png.h>
#include <span>
#include <tiffio.h>
#include <turbojpeg.h>
#include <unordered_map>
#include <utility>

namespace gfx {
namespace {

using Bytes = std::span<std::uint8_t const>;

// Pixels that a byte can stand for at best: one colour all over
constexpr int pngRate = 8300, jpegRate = 512, tiffRate = 22000, gifRate = 2800;

// Makes a stateless unique_ptr deleter from a library's free function. unique_ptr does not call it
// for null, so a failed open needs no special case.
template<auto free> struct Closer {
  void operator()(auto* object) const { free(object); }
};

// PNG

// The library makes room for a chunk before it looks whether there is so much. That of the pixels, the last one that
// matters, it reads in pieces.
bool hasWholeChunks(Bytes file) {
  // Needs at least 8 bytes, the signature, or the subtraction would wrap around; loadPng checks
  // that first. The 12 bytes are a chunk's length, type and checksum.
  for (std::size_t at = 8; file.size() - at >= 12;) {
    std::size_t const length = std::size_t(file[at]) << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
    // Asked before the length is checked, so a file cut off within its pixels passes here and is
    // left to the library.
    if (std::memcmp(&file[at + 4], "IDAT", 4) == 0) return true;
    // Subtracting on this side cannot overflow, whatever the length says. In a file of 100 bytes a
    // chunk at 33 may hold up to 100 - 33 - 12 = 55 bytes. This also keeps at from passing the
    // end.
    if (length > file.size() - at - 12) return false;
    at += 12 + length;
  }
  return false;
}

// Reads in libpng's two steps: the first fills in size and format from the header, the second
// converts to the format chosen in between.
bool loadPng(Bytes file, CBitmap& bitmap) {
  if (file.size() < 8 || !hasWholeChunks(file)) return false;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  bool loaded = false;
  if (png_image_begin_read_from_memory(&image, file.data(), file.size())) {
    bool const alpha = image.format & PNG_FORMAT_FLAG_ALPHA;
    image.format = alpha ? PNG_FORMAT_BGRA : PNG_FORMAT_BGR;
    // 16-bit files that say nothing about their gamma count as sRGB. The library would otherwise
    // take them as linear and change their brightness.
    image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    // The order matters: size check, then memory, then pixels. The negative stride tells the
    // library that the bottom row comes first in memory.
    loaded = canFill(image.width, image.height, file.size(), pngRate) &&
             bitmap.CreateDIBSection(int(image.width), int(image.height), alpha ? 32 : 24) &&
             png_image_finish_read(&image, nullptr, bitmap.bits.data(), -bitmap.bytesPerRow, nullptr);
  }
  // Needed when the size check or the bitmap fails after a successful start; where the library has
  // already cleaned up, it does nothing.
  png_image_free(&image);
  return loaded;
}

// Alpha is kept for 32 bits. The zero after the path means that the samples are not 16-bit ones to
// be reduced.
bool savePng(CBitmap const& bitmap, char const* path) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = bitmap.width;
  image.height = bitmap.height;
  image.format = bitmap.bitsPerPixel == 32 ? PNG_FORMAT_BGRA : PNG_FORMAT_BGR;
  return png_image_write_to_file(&image, path, false, bitmap.bits.data(), -bitmap.bytesPerRow, nullptr);
}

// JPEG

using JpegCoder = std::unique_ptr<void, Closer<tjDestroy>>;

bool loadJpeg(Bytes file, CBitmap& bitmap) {
  JpegCoder const decoder(tjInitDecompress());
  int width, height, sampling, colors;
  if (!decoder ||
      tjDecompressHeader3(decoder.get(), file.data(), file.size(), &width, &height, &sampling, &colors) != 0)
    return false;
  // Stopping on warnings makes a truncated or damaged file fail instead of yielding a partly grey
  // picture. The scan limit ends progressive files that would take very long to decode.
  auto const decode = [&](CBitmap& target, TJPF format) {
    return tjDecompress2(decoder.get(), file.data(), file.size(), target.bits.data(), width, target.bytesPerRow, height,
                         format, TJFLAG_BOTTOMUP | TJFLAG_STOPONWARNING | TJFLAG_LIMITSCANS) == 0;
  };
  if (!canFill(width, height, file.size(), jpegRate) || !bitmap.CreateDIBSection(width, height, 24)) return false;
  // TurboJPEG does not convert CMYK to RGB, so those files take the longer way below. The others
  // are decoded straight into the result.
  if (colors != TJCS_CMYK && colors != TJCS_YCCK) return decode(bitmap, TJPF_BGR);

  // For printing: the four inks, inverted
  CBitmap inks;
  if (!inks.CreateDIBSection(width, height, 32) || !decode(inks, TJPF_CMYK)) return false;
  // Since the inks are inverted, 255 means no ink, and a colour is its ink times black. Cyan 200,
  // magenta 100, yellow 50 and black 128 give blue 50 * 128 / 255 = 25, green 50 and red 100.
  for (int y = 0; y < height; ++y) {
    std::uint8_t const* from = inks.row(y);
    std::uint8_t* to = bitmap.row(y);
    for (int x = 0; x < width; ++x, from += 4, to += 3)
      for (int i = 0; i < 3; ++i) to[i] = std::uint8_t(from[2 - i] * from[3] / 255);
  }
  return true;
}

// JPEG has no alpha, so the fourth byte of 32-bit pixels is skipped. TJSAMP_444 keeps the colours
// at full resolution.
bool saveJpeg(CBitmap const& bitmap, AString const& path) {
  JpegCoder const encoder(tjInitCompress());
  // Null makes the library allocate the buffer itself, which is why it must go back through
  // tjFree.
  unsigned char* data = nullptr;
  unsigned long size = 0;
  int const quality = 90;
  bool const encoded = encoder && tjCompress2(encoder.get(), bitmap.bits.data(), bitmap.width, bitmap.bytesPerRow,
                                              bitmap.height, bitmap.bitsPerPixel == 32 ? TJPF_BGRX : TJPF_BGR, &data,
                                              &size, TJSAMP_444, quality, TJFLAG_BOTTOMUP) == 0;
  // Takes the buffer only now, because the encoder sets the pointer. It is freed even if encoding
  // failed halfway.
  std::unique_ptr<unsigned char, Closer<tjFree>> const owner(data);
  return encoded && FileUtil::memoryToFile(path, data, size);
}

// TIFF

using Tiff = std::unique_ptr<TIFF, Closer<TIFFClose>>;

Tiff openTiff(char const* path, char const* mode) {
  // Returning 1 says that the message is dealt with, so the library does not pass it on to its
  // global handlers.
  auto const beQuiet = [](TIFF*, void*, char const*, char const*, va_list) { return 1; };
  std::unique_ptr<TIFFOpenOptions, Closer<TIFFOpenOptionsFree>> const options(TIFFOpenOptionsAlloc());
  TIFFOpenOptionsSetErrorHandlerExtR(options.get(), beQuiet, nullptr);
  TIFFOpenOptionsSetWarningHandlerExtR(options.get(), beQuiet, nullptr);
  return Tiff(TIFFOpenExt(path, mode, options.get()));
}

// Only for tags whose value has 16 bits: the library writes through the pointer by the tag's own
// type, and a wider one would overrun value.
std::uint16_t getNumber(TIFF* tiff, std::uint32_t tag) {
  std::uint16_t value = 0;
  TIFFGetFieldDefaulted(tiff, tag, &value);
  return value;
}

// Four bytes a pixel, as saveTiff writes them
bool hasPlainRows(TIFF* tiff) {
  // Together these make a scanline exactly four bytes times the width, the length of a 32-bit row.
  // Otherwise TIFFReadScanline could write past the row, or deliver one colour plane only.
  return !TIFFIsTiled(tiff) && getNumber(tiff, TIFFTAG_BITSPERSAMPLE) == 8 &&
         getNumber(tiff, TIFFTAG_SAMPLESPERPIXEL) == 4 &&
         getNumber(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG &&
         getNumber(tiff, TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_RGB &&
         getNumber(tiff, TIFFTAG_ORIENTATION) == ORIENTATION_TOPLEFT;
}

bool loadTiff(char const* path, CBitmap& bitmap) {
  Tiff const tiff = openTiff(path, "r");
  std::uint32_t width = 0, height = 0;
  if (!tiff || !TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width) ||
      !TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height))
    return false;
  std::uint16_t extras = 0;
  std::uint16_t const* kinds = nullptr;
  TIFFGetFieldDefaulted(tiff.get(), TIFFTAG_EXTRASAMPLES, &extras, &kinds);
  // Only the first extra sample counts. kinds belongs to the library and must not be freed.
  int const alpha = extras > 0 && kinds ? kinds[0] : EXTRASAMPLE_UNSPECIFIED;

  std::uint32_t const pieces = TIFFIsTiled(tiff.get()) ? TIFFNumberOfTiles(tiff.get()) : TIFFNumberOfStrips(tiff.get());
  for (std::uint32_t i = 0; i < pieces; ++i)
    if (TIFFGetStrileByteCount(tiff.get(), i) == 0) return false;  // a damaged size asks for more than there is
  CBitmap words;
  std::error_code error;
  std::uintmax_t const size = std::filesystem::file_size(path, error);
  if (error || !canFill(width, height, size, tiffRate) || !words.CreateDIBSection(int(width), int(height), 32))
    return false;
  // Red 200 with alpha 128 would come back as about 100 from the conversion. Reading the rows raw
  // keeps the 200 that saveTiff wrote.
  if (alpha == EXTRASAMPLE_UNASSALPHA && hasPlainRows(tiff.get())) {
    // The library's own conversion multiplies the colours by alpha.
    for (std::uint32_t y = 0; y < height; ++y)
      if (TIFFReadScanline(tiff.get(), words.row(int(y)), y) != 1) return false;
  } else if (!TIFFReadRGBAImageOriented(tiff.get(), width, height, reinterpret_cast<std::uint32_t*>(words.bits.data()),
                                        ORIENTATION_BOTLEFT, true)) {
    return false;
  }
  // Both ways of reading leave red in the lowest byte, where the bitmap has blue. Opaque red 200
  // goes from 0xFF0000C8 to 0xFFC80000.
  words.forEachPixel({0, 0, words.width, words.height}, [](std::uint32_t& word) { word = swapRedAndBlue(word); });
  if (alpha != EXTRASAMPLE_UNSPECIFIED) {
    std::swap(bitmap, words);
    return true;
  }
  // Without a declared alpha the fourth byte means nothing, so the result gets 24 bits.
  if (!bitmap.CreateDIBSection(words.width, words.height, 24)) return false;
  for (int y = 0; y < words.height; ++y)
    for (int x = 0; x < words.width; ++x) std::memcpy(bitmap.row(y) + 3 * x, words.row(y) + 4 * x, 3);
  return true;
}

bool saveTiff(CBitmap const& bitmap, char const* path) {
  Tiff const tiff = openTiff(path, "w");
  if (!tiff) return false;
  // 3 or 4, as saveImageFile lets only 24 and 32 bits through.
  int const samples = bitmap.bitsPerPixel / 8;
  TIFFSetField(tiff.get(), TIFFTAG_IMAGEWIDTH, std::uint32_t(bitmap.width));
  TIFFSetField(tiff.get(), TIFFTAG_IMAGELENGTH, std::uint32_t(bitmap.height));
  TIFFSetField(tiff.get(), TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(tiff.get(), TIFFTAG_SAMPLESPERPIXEL, samples);
  TIFFSetField(tiff.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
  TIFFSetField(tiff.get(), TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
  TIFFSetField(tiff.get(), TIFFTAG_COMPRESSION, COMPRESSION_LZW);
  // The library works out the strip size from the tags set so far, so this has to follow them.
  TIFFSetField(tiff.get(), TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff.get(), 0));
  std::uint16_t const alpha = EXTRASAMPLE_UNASSALPHA;
  // Declares that the colours are not multiplied by alpha. loadTiff relies on this to choose its
  // raw reading.
  if (samples == 4) TIFFSetField(tiff.get(), TIFFTAG_EXTRASAMPLES, 1, &alpha);
  // A copy, because the bitmap is const and red and blue must change places. Padding at the end of
  // a row is copied too, but the library takes only the pixels.
  std::vector<std::uint8_t> row(bitmap.bytesPerRow);
  for (int y = 0; y < bitmap.height; ++y) {
    std::memcpy(row.data(), bitmap.row(y), row.size());
    for (int x = 0; x < bitmap.width; ++x) std::swap(row[x * samples], row[x * samples + 2]);
    if (TIFFWriteScanline(tiff.get(), row.data(), y) != 1) return false;
  }
  // Writes what is still buffered, and the directory. It is done here because TIFFClose returns no
  // result.
  return TIFFFlush(tiff.get());
}

// GIF

bool loadGif(Bytes file, CBitmap& bitmap) {
  // The unread part of the file, which the callback shortens through UserData. Declared before gif
  // so that it outlives it; file stays whole for the size check.
  Bytes rest = file;
  auto const read = [](GifFileType* gif, GifByteType* to, int count) {
    auto& from = *static_cast<Bytes*>(gif->UserData);
    std::size_t const available = std::min<std::size_t>(count, from.size());
    std::copy_n(from.begin(), available, to);
    from = from.subspan(available);
    return int(available);
  };
  auto const close = [](GifFileType* gif) { DGifCloseFile(gif, nullptr); };
  std::unique_ptr<GifFileType, decltype(close)> const gif(DGifOpen(&rest, read, nullptr));
  if (!gif) return false;

  int clear = NO_TRANSPARENT_COLOR;
  // Skips ahead to the first picture; later ones are not read. Extensions on the way may name the
  // transparent index, and the last one to do so wins.
  for (GifRecordType record = UNDEFINED_RECORD_TYPE; record != IMAGE_DESC_RECORD_TYPE;) {
    if (DGifGetRecordType(gif.get(), &record) == GIF_ERROR || record == TERMINATE_RECORD_TYPE) return false;
    if (record != EXTENSION_RECORD_TYPE) continue;
    int code;
    GifByteType* block;
    if (DGifGetExtension(gif.get(), &code, &block) == GIF_ERROR) return false;
    // block becomes null after the extension's last block. Its first byte is the length, the data
    // follow.
    while (block) {
      GraphicsControlBlock control;
      if (code == GRAPHICS_EXT_FUNC_CODE && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
        clear = control.TransparentColor;
      if (DGifGetExtensionNext(gif.get(), &block) == GIF_ERROR) return false;
    }
  }
  if (DGifGetImageDesc(gif.get()) == GIF_ERROR) return false;
  GifImageDesc const& picture = gif->Image;
  // The picture's own palette goes before the one shared by the whole file.
  ColorMapObject const* const palette = picture.ColorMap ? picture.ColorMap : gif->SColorMap;
  bool const alpha = clear != NO_TRANSPARENT_COLOR;
  if (!palette || !canFill(picture.Width, picture.Height, file.size(), gifRate) ||
      !bitmap.CreateDIBSection(picture.Width, picture.Height, alpha ? 32 : 24))
    return false;

  std::vector<GifByteType> indices(bitmap.width);
  auto const readRow = [&](int y) {
    if (DGifGetLine(gif.get(), indices.data(), bitmap.width) == GIF_ERROR) return false;
    std::uint8_t* to = bitmap.row(y);
    for (int const index : indices) {
      // The compressed data can hold indices that a short palette lacks, such as 5 with 4 colours.
      if (index >= palette->ColorCount) return false;
      GifColorType const& color = palette->Colors[index];
      *to++ = color.Blue;
      *to++ = color.Green;
      *to++ = color.Red;
      if (alpha) *to++ = index == clear ? 0 : 255;
    }
    return true;
  };
  struct Pass {
    int first, step;
  };
  // Rows have to be decoded in the order of the file, since the compressed data run on from row to
  // row. Interlaced with a height of 10, that is 0, 8, then 4, then 2, 6, then 1, 3, 5, 7, 9.
  constexpr Pass inOrder[] = {{0, 1}}, interlaced[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
  for (Pass const& pass : picture.Interlace ? std::span<Pass const>(interlaced) : inOrder)
    for (int y = pass.first; y < bitmap.height; y += pass.step)
      if (!readRow(y)) return false;
  return true;
}

// Up to 256 colours are kept exactly. Beyond that, colours are cut to 3 bits of red, 3 of green
// and 2 of blue.
struct Palette {
  explicit Palette(CBitmap const& bitmap) {
    for (int y = 0; y < bitmap.height; ++y)
      for (int x = 0; x < bitmap.width; ++x) {
        // A new colour gets the number of colours before it as its index; a known one keeps its
        // own. Alpha is masked off, so it neither splits colours nor reaches the file.
        indices.try_emplace(bitmap.pixel(x, y) & 0xFFFFFF, int(indices.size()));
        // At the 257th colour the map is left incomplete, which does no harm as find no longer
        // looks into it.
        if (indices.size() > 256) return;
      }
  }
  bool isExact() const { return indices.size() <= 256; }
  GifByteType find(std::uint32_t color) const {
    // An exact lookup needs a colour of the same bitmap with alpha masked off; for others there is
    // no entry to read. Otherwise 0xFF8040 gives 7 << 5 | 4 << 2 | 1 = 241.
    return GifByteType(isExact() ? indices.find(color)->second
                                 : (color >> 21 & 7) << 5 | (color >> 13 & 7) << 2 | (color >> 6 & 3));
  }
  std::unordered_map<std::uint32_t, int> indices;
};

bool saveGif(CBitmap const& bitmap, AString const& path) {
  // GIF stores width and height in 16 bits.
  if (bitmap.width > 0xFFFF || bitmap.height > 0xFFFF) return false;
  Palette const palette(bitmap);
  std::unique_ptr<ColorMapObject, Closer<GifFreeMapObject>> const colors(GifMakeMapObject(256, nullptr));
  if (!colors) return false;
  if (palette.isExact()) {
    for (auto const& [color, index] : palette.indices)
      colors->Colors[index] = {GifByteType(color >> 16), GifByteType(color >> 8), GifByteType(color)};
  } else {
    // Must undo the bit layout of Palette::find. Entry 241 becomes red 255, green 4 * 255 / 7 =
    // 145 and blue 85.
    for (int i = 0; i < 256; ++i)
      colors->Colors[i] = {GifByteType((i >> 5) * 255 / 7), GifByteType((i >> 2 & 7) * 255 / 7),
                           GifByteType((i & 3) * 85)};
  }

  std::vector<GifByteType> file;
  auto const append = [](GifFileType* gif, GifByteType const* bytes, int count) {
    auto& to = *static_cast<std::vector<GifByteType>*>(gif->UserData);
    to.insert(to.end(), bytes, bytes + count);
    return count;
  };
  // A plain pointer, because the result of closing matters: that step writes the end of the file.
  GifFileType* const gif = EGifOpen(&file, append, nullptr);
  if (!gif) return false;
  bool written = EGifPutScreenDesc(gif, bitmap.width, bitmap.height, 8, 0, colors.get()) == GIF_OK &&
                 EGifPutImageDesc(gif, 0, 0, bitmap.width, bitmap.height, false, nullptr) == GIF_OK;
  std::vector<GifByteType> row(bitmap.width);
  for (int y = 0; written && y < bitmap.height; ++y) {
    for (int x = 0; x < bitmap.width; ++x) row[x] = palette.find(bitmap.pixel(x, y) & 0xFFFFFF);
    written = EGifPutLine(gif, row.data(), bitmap.width) == GIF_OK;
  }
  // Closing comes first so that it happens even after a failed row. Only a complete file in memory
  // goes to disk.
  return EGifCloseFile(gif, nullptr) == GIF_OK && written && FileUtil::memoryToFile(path, file.data(), file.size());
}

// Empty if the size cannot be had or is above 0x7FFFFFFF. The result of reading is not checked:
// bytes that could not be read stay 0.
std::vector<std::uint8_t> readFile(char const* path) {
  std::error_code error;
  auto const size = std::filesystem::file_size(path, error);
  if (error || size > 0x7FFFFFFF) return {};
  std::vector<std::uint8_t> bytes(size);
  std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(bytes.data()), std::streamsize(size));
  return bytes;
}

bool load(char const* path, CBitmap& bitmap) {
  // Zeros stand in for what a file of under four bytes lacks, so the comparisons below remain
  // valid.
  char start[4] = {};
  std::ifstream(path, std::ios::binary).read(start, sizeof start);
  std::string_view const magic(start, sizeof start);
  if (magic == "\x89PNG") return loadPng(readFile(path), bitmap);
  if (magic == "GIF8") return loadGif(readFile(path), bitmap);
  if (magic.starts_with("\xFF\xD8")) return loadJpeg(readFile(path), bitmap);
  if (magic.starts_with("BM")) return readBmp(readFile(path), &bitmap);
  // The two byte orders of TIFF. This loader gets the path, not the bytes, as libtiff opens the
  // file itself.
  if (magic.starts_with("II") || magic.starts_with("MM")) return loadTiff(path, bitmap);
  return false;
}

// Paths may come from other systems.
AString withSlashes(AString path) {
  path.replace(u'\\', u'/');
  return path;
}

}

bool loadImageFile(AString const& path, CBitmap* bitmap) {
  // Decoders may fail after they have created or partly filled their bitmap, so the caller's stays
  // untouched until the swap.
  CBitmap loaded;
  if (!FileUtil::fileExists(path) || !load(withSlashes(path).toUtf8().c_str(), loaded)) return false;
  std::swap(*bitmap, loaded);
  return true;
}

bool saveImageFile(CBitmap const& bitmap, AString const& path, ImageFormat format) {
  if (bitmap.bitsPerPixel != 24 && bitmap.bitsPerPixel != 32) return false;
  switch (format) {
  // PNG and TIFF are written by their libraries under a name that replaceFile supplies; the other
  // formats are complete in memory before they are stored.
  case ImageFormat::Png: return FileUtil::replaceFile(path, [&](char const* name) { return savePng(bitmap, name); });
  case ImageFormat::Jpeg: return saveJpeg(bitmap, path);
  case ImageFormat::Tiff: return FileUtil::replaceFile(path, [&](char const* name) { return saveTiff(bitmap, name); });
  case ImageFormat::Gif: return saveGif(bitmap, path);
  case ImageFormat::Bmp: {
    auto const file = writeBmp(bitmap);
    return FileUtil::memoryToFile(path, file.data(), file.size());
  }
  }
  return false;
}

}
