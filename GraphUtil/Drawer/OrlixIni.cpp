/*
 * Keeps a set of highlighting settings in atomics that start with built-in defaults and are
 * overwritten from the profile. useColorsFromOrlixIni drives it: it asks the debug mode and loads
 * when needed, while the getters for colours only read what is there, so callers should ask it
 * first. Threads share the settings through the atomics alone, without a lock.
 */
#include "GraphUtil/Drawer/OrlixIni.h"
#include "gensrc/DebugModes.h"
#include "platform/services/Options.h"
#include <atomic>
#include <cstdio>

namespace {

struct Color {
  char const* section;
  char const* key;
  std::atomic<COLORREF> value;
};
struct Flag {
  char const* section;
  char const* key;
  std::atomic<bool> value;
};

Color linesHilite{"Lines", "HiliteColor", 0xFF8000};
Color trianglesHilite{"Triangles", "HiliteColor", 0xFF8000};
Color trianglesPrehilite{"Triangles", "PrehiliteColor", 0x00FF80};
Color gridControls{"GridControls", "Color", 0x000000};
Color gridControlsPrehilite{"GridControls", "PrehiliteColor", 0x000000};
Flag transparentBackground{"GridControls", "TransparentBackground", true};
Flag prehiliteHilited{"Graphics", "UsePrehilitingForHilited", true};
std::atomic<bool> thickHiliting{false}, isLoaded{false};

// What is missing or unreadable keeps its value.
void load() {
  auto const textOf = [](auto const& setting) {
    return getOptions().getProfileString(setting.section, setting.key, AString()).toUtf8();
  };
  for (Color* color : {&linesHilite, &trianglesHilite, &trianglesPrehilite, &gridControls, &gridControlsPrehilite}) {
    int red, green, blue;
    // Nine characters a number keep it within an int. All three must parse, or the colour stays.
    // The text 255,128,0 gives 0x0080FF, as red is the lowest byte; 256 wraps to 0.
    if (std::sscanf(textOf(*color).c_str(), "%9d,%9d,%9d", &red, &green, &blue) == 3)
      color->value = (red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16;
  }
  for (Flag* flag : {&transparentBackground, &prehiliteHilited}) {
    int number;
    if (std::sscanf(textOf(*flag).c_str(), "%9d", &number) == 1) flag->value = number != 0;
  }
  if (DebugModes::GfxUseThickHiliting.isOn()) thickHiliting = true;
}

}

bool useColorsFromOrlixIni() {
  bool const isWanted = DebugModes::GfxUseColorsFromOrlixIni.isOn();
  if (isWanted && !isLoaded) load();
  // Set after load, so whoever sees it true finds the values read. Going false with the mode makes
  // the next switch-on read the profile again.
  if (isLoaded != isWanted) isLoaded = isWanted;
  return isWanted;
}
COLORREF getLinesHiliteColorFromOrlixIni() { return linesHilite.value; }
COLORREF getTrianglesHiliteColorFromOrlixIni() { return trianglesHilite.value; }
COLORREF getTrianglesPrehiliteColorFromOrlixIni() { return trianglesPrehilite.value; }
COLORREF getGridControlsColorFromOrlixIni() { return gridControls.value; }
COLORREF getGridControlsPrehiliteColorFromOrlixIni() { return gridControlsPrehilite.value; }
bool getGridControlTransparentBackgroundFromOrlixIni() { return transparentBackground.value; }
bool getUsePrehilitingForHilitedFromOrlixIni() {
  // The debug mode overrules the profile, but only towards off.
  return prehiliteHilited.value && !DebugModes::GfxDontPrehiliteHighlighted.isOn();
}
bool getUseThickHilitingFromOrlixIni() { return thickHiliting; }
