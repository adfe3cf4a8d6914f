#pragma once

struct ResourceId;

// The built-in bitmaps: marks of snap points, locks, handles, connectors.
class BitmapType {
public:
  enum Enum : int {
    None = 0,
#define BITMAP_TYPE(name, id) name,
#include "GNodes/Controls/BitmapTypes.def"
#undef BITMAP_TYPE
    BitmapType_MAX
  };
  static ResourceId getIdFromType(Enum type);        // an unknown one is reported and counts as None
  static Enum getTypeFromId(unsigned int legacyId);  // by the number in old files. An unknown one is reported: None
};
