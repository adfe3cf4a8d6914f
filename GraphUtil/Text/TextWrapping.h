#pragma once
#include "GraphUtil/Text/UniformTextFragment.h"
#include "platform/foundation/Arr.h"

class CDC;

// Breaks texts into lines, as wide as the device's font makes them. Lines end at blanks and new lines, which are
// dropped there, and between the letters of Chinese and Japanese.

// U+FFA0 is a blank at which no line ends. Wrapped fragments have an ordinary blank in its place.
inline constexpr char16_t nonBreakingBlank = 0xFFA0;

struct CharacterRange {  // of a fragment in the combined text
  int first, last;
};
// The right edge of every character, measured from the start of the text. A text or fragments; new lines among them
// stand as "\n" in the combined text.
void getCharCoords(CDC* dc, AString const* text, Arr<UniformTextFragment> const* fragments,
                   Arr<CharacterRange>* charUTFArrIndex, Arr<int>* coordinates, AString* combined, int* count);

// Breaks a text, or fragments, into lines of at most maxWidth. Widths in device units; outputs may be null.
void computeWrapping(CDC* dc, AString const* text, Arr<UniformTextFragment> const* fragments, int maxWidth,
                     double deviceToSheet, Arr<UniformTextFragment>* out, int* widest, int* firstLineWidth,
                     int* lastLineWidth, bool breakLongWords);
