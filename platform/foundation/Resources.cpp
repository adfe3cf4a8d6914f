#include "platform/foundation/Resources.h"

char const* gfx::findResourceText(std::uint32_t id) {
  switch (id) {
#define RESOURCE_TEXT(number, text) case number: return text;
#include "platform/foundation/ResourceTexts.def"
#undef RESOURCE_TEXT
  }
  return nullptr;
}
