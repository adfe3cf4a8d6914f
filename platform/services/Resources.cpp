#include "platform/services/Resources.h"
#include "platform/foundation/AString.h"
#include "platform/gdi/ImageFile.h"
#include "platform/gdi/RasterImage.h"
#include "platform/services/Files.h"

namespace {

bool isEmpty(ResourceId const& id) { return id.id == ResourceId().id; }
AString imageFile(ResourceId const& id) {
  return AutoName::installedDirectory() + AString::format("bitmaps/%s.png", id.name);
}

}

bool ResourceSelector::getOriginalBitmapInfo(ResourceId const& id, int* width, int* height, int* bitsPerPixel) {
  CBitmap image;
  if (!isEmpty(id) && !gfx::loadImageFile(imageFile(id), &image)) {
    image.width = image.height = 16;
    image.bitsPerPixel = 32;
  }
  if (width) *width = image.width;
  if (height) *height = image.height;
  if (bitsPerPixel) *bitsPerPixel = image.bitsPerPixel;
  return !isEmpty(id);
}

bool ResourceSelector::loadImage(ResourceId const& id, ARasterImage* image) {
  if (!isEmpty(id) && image->load(imageFile(id))) return true;
  *image->getBitmap() = CBitmap();
  return false;
}

char const* gfx::findResourceText(std::uint32_t id) {
  switch (id) {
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
