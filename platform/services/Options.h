#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/ColorRef.h"
#include <map>
#include <string>

enum HardwareMode : int { HardwareMode_Software = 0, HardwareMode_Hardware = 1 };

struct Options {
  // Colours, 0x00BBGGRR
  COLORREF hiliteColor = 0xFF6600;
  COLORREF preHiliteColor = 0xFFB066;  // also for controls under the cursor
  COLORREF alarmHiliteColor = 0x0080FF;
  COLORREF controlColor = 0xCC6600;

  // Size tests of element graphics, in pixels; 0 switches a test off. The second value holds while the user manipulates
  // the view.
  int gRepBoxPixels = 3, gRepBoxPixelsManip = 8;      // both extents smaller: drawn as a box
  int gRepPointPixels = 2, gRepPointPixelsManip = 4;  // both smaller: drawn as a point
  // Both smaller: not drawn. Half of it is the limit for small loops of a face
  int gRepRejectPixels = 1, gRepRejectPixelsManip = 4;
  int gRepDropFacesPixels = 1, gRepDropFacesPixelsManip = 4;  // second largest dimension smaller: drawn without faces
  int gRepLinePixels = 0, gRepLinePixelsManip = 2;            // second largest dimension smaller: drawn as a line
  // Second largest dimension smaller: not drawn
  int gRepRejectDepthPixels = 0, gRepRejectDepthPixelsManip = 0;

  int facetCacheSize = 4;  // levels of detail that a curved face keeps; below 1: all
  HardwareMode useGraphicsHardware = HardwareMode_Software;
  bool useGraphicsHardwarePersistent = false;  // the user's stored wish
  bool parallelSilhouettesProcessing = true;
  int poolWorkers = -1;           // most workers for tasks; -1: as many as there are, 0: callers do all work themselves
  int displayScalePercent = 100;  // display scaling
  // Size of text that keeps its size on the screen
  double tempDimTextFontSizeInPoints = 8;
  AString iesFilePath;         // folder of light profiles
  AString activeDocumentPath;  // shown by texts that name the file; empty: none is open

  // The user's profile: "Graphics/UseGpuOcclusionCulling" -> "1". The application fills it at start and saves it at the
  // end.
  std::map<std::string, std::string> profile;
  // The default also for text that is no number
  int getProfileInt(char const* section, char const* key, int defaultValue) const;
  AString getProfileString(char const* section, char const* key, AString const& defaultValue) const;
  // Each call is a log entry of kind Profile: "Graphics/UseGpuOcclusionCulling=0"
  void writeProfileInt(char const* section, char const* key, int value);
};

Options const& getOptions();    // any thread
Options& getOptionsForWrite();  // main thread, while nothing is drawn
