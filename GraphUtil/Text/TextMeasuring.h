#pragma once
#include "GraphUtil/Text/TextAlign.h"
#include "GraphUtil/Text/UniformTextFragment.h"
#include "platform/foundation/Arr.h"

class CDC;
class CFont;
struct LOGFONTW;

// Measures texts with device fonts, and says where their pieces stand.
// Sheet lengths become model lengths when they are divided by the view scale, and device units when they are multiplied
// by the sheet-to-device factor. Fonts that are selected on the way are put back, unless the function says otherwise.

// The sizes of a text in the model, of its first and last line on the sheet. Each may be null.
//   fragments given     they stay as they are; a line begins where one has the new-line bit
//   lineWidth not 0     the fragments, or without any the text, are wrapped at it; the lines replace the fragments
//   neither             it is one line, and the first and last line aren't written
void computeSizes(AString const& text, AString const& face, double textSize, double viewScale, double lineWidth,
                  double tabSize, double* width, double* lineHeight, double* descent, double* ascent,
                  double* multiLineHeight, double* multiLineMaxWidth, double* leading,
                  Arr<UniformTextFragment>* fragments, bool fragmentsGiven, bool bold, bool italic, bool underline,
                  double widthScale, bool breakLongWords, double* firstLineWidth = nullptr,
                  double* lastLineWidth = nullptr);

bool allowedTextWidthScale(double scale, double* minimum = nullptr, double* maximum = nullptr);  // from 0.1 to 10

// Replaces the selected font by one of other width. previous is what was selected before it. False: nothing to do.
bool createAndSelectCondensedOrExpandedFont(CFont* previous, LOGFONTW* description, CFont* font, CDC* dc,
                                            double widthScale);

// Selects the font of a fragment, if it isn't that of the whole text. Answers the font to select again, or null.
// heightDifference: how far down sub- and superscripts move. With the mode UseTaBaseline it needs the height above the
// baseline.
CFont* createFragmentFont(UniformTextFragment const& fragment, CDC* dc, LOGFONTW* description, int* heightDifference,
                          double widthScale, int* heightAboveBaseline);

// Measures fragments as they are, and writes the widths on the sheet into extentsOut, which may be the same array.
void computeTrueBoxAndLinesWidths(CDC* dc, Arr<UniformTextFragment> const& fragments, int tabWidth,
                                  double sheetToDevice, double widthScale, int* widest,
                                  Arr<UniformTextFragment>* extentsOut, double* firstLineWidth = nullptr,
                                  double* lastLineWidth = nullptr);

// By how much the text must be stretched to become as wide as wanted; 1 when it has no width
double getAdjustmentRatio(CDC* dc, Arr<UniformTextFragment> const& fragments, double wantedWidth, double sheetToDevice,
                          double multiplier, int tabWidth, double widthScale);

// --- For drawing. In device units

// An advance for each character, so that the fragment becomes as wide as it was measured, or else by that factor wider.
bool computeScaledCharWidths(CDC* dc, UniformTextFragment const& fragment, Arr<int>* widths, double factor,
                             double sheetToDevice);
// Where a fragment begins in its line
int getFragmentOffset(Arr<UniformTextFragment> const& fragments, int index, int previousOffset, int tabWidth,
                      double sheetToDevice);
int getPageLineWidth(Arr<UniformTextFragment> const& fragments, int firstOfLine, int tabWidth, double sheetToDevice);
// Answers the alignment for CDC::SetTextAlign, and where in the box a line is then drawn.
int getJustifyTextAlignAndOffset(TextAlign justify, double width, bool rightToLeft, double scale, int* offset);
