#pragma once
#include <cstdint>

struct ResourceId {               // rows of constant tables, and values
  char const* name = "";          // a literal
  std::uint32_t id = 0xFFFFFFFF;  // the empty one
};

class ARasterImage;

struct ResourceSelector {
  // Size and depth of a built-in image; any pointer may be null. False and zeros for the empty id. 16 x 16 x 32 when
  // there is no file for it.
  static bool getOriginalBitmapInfo(ResourceId const& id, int* width, int* height, int* bitsPerPixel = nullptr);
  // False when there is no readable file; the image is then not valid.
  static bool loadImage(ResourceId const& id, ARasterImage* image);
};

namespace gfx {

// Text for the user, UTF-8, found by number. Null when there is none. AString::loadString copies it and leaves the
// string alone for null.
char const* findResourceText(std::uint32_t id);

}
