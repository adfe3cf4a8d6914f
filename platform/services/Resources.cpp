/*
 * Finds built-in images by name and user texts by number. Both image functions go through
 * findImage, which reads a PNG file from the installed folder the first time and then answers from
 * a cache. Texts are compiled in as a switch.
 */
#include "platform/services/Resources.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/ImageFile.h"
#include "platform/gdi/RasterImage.h"
#include "platform/services/Files.h"
#include <map>
#include <mutex>
#include <string>
#include <string_view>

namespace {

// The number alone decides; an id with a name but the default number is empty too.
bool isEmpty(ResourceId const& id) { return id.id == ResourceId().id; }

struct BuiltInImage {
  CBitmap pixels;  // 32 bits, whatever the file has
  int bitsPerPixel;
};

// The same few images are drawn over and over, so each file is read once. Null: there is none, or it can't be read.
BuiltInImage const* findImage(ResourceId const& id) {
  static std::mutex mutex;
  static auto& images = *new std::map<std::string, BuiltInImage, std::less<>>;
  std::scoped_lock const lock(mutex);
  // std::less<> lets the map compare with a string_view, so a hit builds no std::string.
  auto const known = images.find(std::string_view(id.name));
  if (known != images.end()) return &known->second;
  AString const path = AutoName::installedDirectory() + AString::format("bitmaps/%s.png", id.name);
  CBitmap file;
  ARasterImage image;
  // A failure isn't remembered, so the next call tries the file again. The first load serves only
  // for the depth stored in the file.
  if (!gfx::loadImageFile(path, &file) || !image.load(path)) return nullptr;
  // Nodes of a std::map don't move and nothing is erased, so the pointer stays valid after the
  // lock is released.
  return &images.emplace(id.name, BuiltInImage{std::move(*image.getBitmap()), file.bitsPerPixel}).first->second;
}

}

bool ResourceSelector::getOriginalBitmapInfo(ResourceId const& id, int* width, int* height, int* bitsPerPixel) {
  BuiltInImage const* const image = isEmpty(id) ? nullptr : findImage(id);
  int const sizeWithout = isEmpty(id) ? 0 : 16;
  if (width) *width = image ? image->pixels.width : sizeWithout;
  if (height) *height = image ? image->pixels.height : sizeWithout;
  // 2 * 16 gives the 32 bits of an image without a file, and 2 * 0 the zero of the empty id.
  if (bitsPerPixel) *bitsPerPixel = image ? image->bitsPerPixel : 2 * sizeWithout;
  return !isEmpty(id);
}

bool ResourceSelector::loadImage(ResourceId const& id, ARasterImage* image) {
  BuiltInImage const* const found = isEmpty(id) ? nullptr : findImage(id);
  *image->getBitmap() = found ? found->pixels : CBitmap();
  return found;
}

char const* gfx::findResourceText(std::uint32_t id) {
  switch (id) {
// Turns each row of the included list into a case, so a number used twice doesn't compile.
#define RESOURCE_TEXT(number, text) \
  case number:                      \
    return text;
#include "platform/services/ResourceTexts.def"
#undef RESOURCE_TEXT
  }
  return nullptr;
}

bool AString::loadString(ResourceId const& id) {
  char const* text = gfx::findResourceText(id.id);
  if (text) *this = AString(text);
  return text;
}
