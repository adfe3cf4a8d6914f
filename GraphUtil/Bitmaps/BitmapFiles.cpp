/*
 * Reads and writes image files. Reading leaves the format to loadImageFile; writing chooses it
 * from the name's extension, looked up in a small table without regard to case.
 */
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/ImageFile.h"
#include "platform/services/Files.h"

namespace {

constexpr struct {
  char const* extension;
  gfx::ImageFormat format;
} formats[] = {
    {".bmp", gfx::ImageFormat::Bmp},  {".jpg", gfx::ImageFormat::Jpeg}, {".jpeg", gfx::ImageFormat::Jpeg},
    {".tif", gfx::ImageFormat::Tiff}, {".png", gfx::ImageFormat::Png},  {".gif", gfx::ImageFormat::Gif},
};

gfx::ImageFormat getFormat(AString const& extension) {
  for (auto const& row : formats)
    if (extension.compareNoCase(row.extension) == 0) return row.format;
  // An unknown or missing extension doesn't stop the saving: the file is written as PNG under the
  // name given.
  dbgWarn(5, "GraphUtil/DisplayUtil", "Couldn't get image format");
  return gfx::ImageFormat::Png;
}

}

namespace DisplayUtil {

bool loadBitmap(CBitmap* bitmap, AString const& path) { return bitmap && gfx::loadImageFile(path, bitmap); }

bool saveBitmap(CBitmap const* bitmap, AString const& path) {
  AString extension;
  FileUtil::Split(path, nullptr, nullptr, &extension);
  // Refused before the lookup, which would otherwise fall back to PNG and write that under a .tga
  // name.
  if (extension.compareNoCase(".tga") == 0) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "Obsolete Targa case");
    return false;
  }
  gfx::ImageFormat const format = getFormat(extension);
  return bitmap && gfx::saveImageFile(*bitmap, path, format);
}

}
