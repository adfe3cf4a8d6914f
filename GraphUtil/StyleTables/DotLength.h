#pragma once

class AUnits;

double getDotLength(AUnits const* units);  // of a dot in line patterns, on the sheet
