#pragma once
#include "platform/foundation/ColorRef.h"

struct XYZ;

// Colours in other forms. H is a hue in degrees, all else lies between 0 and 1. Hues between blue and red may come out
// negative: -30 for 330.
namespace ColorUtil {

XYZ convertAColorToHSL(COLORREF color);
XYZ convertAColorToHSV(COLORREF color);
XYZ convertAColorToXYZ(COLORREF color);  // red, green, blue
COLORREF convertHSLToAColor(XYZ const& hsl);
COLORREF convertHSVToAColor(XYZ const& hsv);
COLORREF convertXYZToAColor(XYZ const& rgb);

COLORREF interpolateColors(COLORREF a, COLORREF b, double t);  // a at 0, b at 1

}

// The user's colours for what is highlighted, about to be, wrong, or a control
COLORREF crsGetHiliteColor();
COLORREF crsGetPreHiliteColor();
COLORREF crsGetControlHiliteColor();  // a control under the cursor
COLORREF crsGetAlarmHiliteColor();
COLORREF crsGetControlColor(bool isGrey);
