/*
 * Looks up texts by number in a switch whose cases come from ResourceTexts.def, so a number listed
 * twice doesn't compile.
 */
#include "platform/foundation/Resources.h"
#include "platform/foundation/AString.h"

char const* gfx::findResourceText(std::uint32_t id) {
  switch (id) {
#define RESOURCE_TEXT(number, text) case number: return text;
#include "platform/foundation/ResourceTexts.def"
#undef RESOURCE_TEXT
  }
  return nullptr;
}

bool AString::loadString(ResourceId const& id) {
  char const* text = gfx::findResourceText(id.id);
  // An unknown number leaves the string as it was.
  if (text) *this = AString(text);
  return text;
}
