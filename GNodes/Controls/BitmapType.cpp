/*
 * Turns a bitmap type into its resource id by indexing a table, and a number from old files into a
 * type through a generated switch. Both directions warn about an unknown value and fall back to
 * None.
 */
#include "GNodes/Controls/BitmapType.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Resources.h"

namespace {

// The type itself is the index here. The empty first row stands for None, and the other rows come
// from the same list as the enum, so both keep one order.
constexpr ResourceId resources[] = {
    {"", 0},
#define BITMAP_TYPE(name, id) {#name, id},
#include "GNodes/Controls/BitmapTypes.def"
#undef BITMAP_TYPE
};

}

ResourceId BitmapType::getIdFromType(Enum type) {
  // As unsigned, a negative type becomes a huge number, so one comparison covers both ends of the
  // table.
  if (unsigned(type) < BitmapType_MAX) return resources[type];
  dbgWarn(8, "GNodes/BitmapType", "Unknown bitmap id %d", type);
  return resources[None];
}

BitmapType::Enum BitmapType::getTypeFromId(unsigned int legacyId) {
  switch (legacyId) {
#define OLD_BITMAP_ID(id, type) \
  case id:                      \
    return type;
#include "GNodes/Controls/OldBitmapIds.def"
#undef OLD_BITMAP_ID
  }
  dbgWarn(8, "GNodes/BitmapType", "Unknown bitmap id %d", int(legacyId));
  return None;
}
