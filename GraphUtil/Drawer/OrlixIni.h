#pragma once
#include "platform/foundation/ColorRef.h"

// Colours for highlighting and controls from the user's profile instead of the usual ones. For debugging: only while
// the debug mode GfxUseColorsFromOrlixIni is on. It is then that useColorsFromOrlixIni reads the profile, once; the
// others answer what was read last, or their defaults. Any thread.
bool useColorsFromOrlixIni();
COLORREF getLinesHiliteColorFromOrlixIni();
COLORREF getTrianglesHiliteColorFromOrlixIni();
COLORREF getTrianglesPrehiliteColorFromOrlixIni();
COLORREF getGridControlsColorFromOrlixIni();
COLORREF getGridControlsPrehiliteColorFromOrlixIni();
bool getGridControlTransparentBackgroundFromOrlixIni();
bool getUsePrehilitingForHilitedFromOrlixIni();  // what is highlighted already may be pre-highlighted, too
bool getUseThickHilitingFromOrlixIni();
