#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Owner.h"
#include "platform/gdi/Bitmap.h"

class AString;
class CDC;
enum VectorizationType : std::int32_t;
template<class T> class Arr;

// What to leave in the second bitmap of a comparison
// Other numbers leave it as it was
enum CompareBitmapsMode : std::int32_t { CompareBitmaps_Xor = 301, CompareBitmaps_Mask = 302 };

struct BitmapDiff {  // a connected region of pixels that aren't black, in a picture of differences
  std::int32_t pixels = 0;
  std::int32_t left = 0, top = 0, right = 0, bottom = 0;  // all four belong to it
};

// Bitmaps of 24 or 32 bits and the device contexts that draw them. Rectangles count rows from the top.
// What doesn't fit together is reported as a failed assertion, and nothing is changed.
namespace DisplayUtil {

// Creation and copying

// Null for a size below 1. When memory is short, the view data of all nodes is freed first; if that doesn't help, the
// bitmap has no pixels.
Owner<CBitmap> createBitmap(int width, int height, int bitsPerPixel);
// Answers the pixels. Outputs may be null
std::uint8_t const* getBitmapInfo(CBitmap const* bitmap, int* width, int* height, BITMAPINFO* info);
Owner<CBitmap> duplicateBitmap(CBitmap const* bitmap);
// Both bitmaps have one depth, both rectangles one size
void copyBitmap(CBitmap* to, CRect const& toRect, CBitmap const* from, CRect const& fromRect);
// Fills all of `to` with what stands on the rectangle's lower left corner
void copyBitmap32to24(CBitmap const* from, CBitmap* to, CRect const& rect);
// The bottom row comes first, the top byte is alpha; Xor: all opaque
void copyBitmapToRawData(CBitmap const* bitmap, CRect const& rect, std::uint32_t* data, GRasterOperation operation);
void copyRawDataToBitmap(CBitmap* bitmap, CRect const& rect, std::uint32_t const* data);    // the words as they are
void updateBitmap32(CBitmap* bitmap, CRect const& rect, std::uint32_t word, bool replace);  // or else or-ed
void cleanBitmap32(CBitmap* bitmap, CRect const& rect, bool transparent, COLORREF color);
void cleanBitmap32Transparent(CBitmap* bitmap, CRect const& rect);  // keeps the colours
// Copy: opaque pixels only
void combineBitmaps(CBitmap* to, CBitmap const* from, CRect const& rect, GRasterOperation operation);
bool cropBitmap(CBitmap* bitmap, CRect const& rect);
// keepAspect: as large as fits, in the middle. markImage: the picture itself becomes transparent, what is beside it
// doesn't.
Owner<CBitmap> resizeBitmap(CBitmap const* bitmap, int width, int height, bool keepAspect, bool markImage);

// Transparency and grey levels

// Makes one of 32 bits. Pixels of the key colour of icons become the first value, the second is or-ed to all others.
Owner<CBitmap> makeTransparentBitmap(CBitmap const* bitmap, COLORREF keyReplacement, COLORREF orValue);
// Turns grey levels into a colour: the darker, the more transparent. Black and transparent pixels stay.
void prepareTranspBitmap(CBitmap* bitmap, CRect const& rect, COLORREF color, std::uint32_t addedTransparency);
void invertBitmapTransparency(CBitmap* bitmap, CRect const& rect);  // makes all of it transparent, whatever it was
bool isBitmapEmpty(CBitmap const* bitmap, CRect const& rect);       // no pixel is opaque
std::uint8_t convertColorToMonochrome(COLORREF color);
void convertToMonochrome(CBitmap* bitmap);  // 24 bits only
// Draws what is opaque, run by run, so that the device gets nothing else: runs of one colour as rectangles, or runs of
// any colours as small images (Vectorize_Strips). What was drawn becomes transparent. Vectorize_OneImage draws the
// whole rectangle. The destination counts rows from the top, on a device that is flipped.
void vectorizeTransparentBitmap(CDC* dc, CBitmap* bitmap, CRect const& source, CRect const& destination,
                                VectorizationType type);

// Comparison

// Equal when at most `ratio` of the bytes differ by more than the tolerance; without tolerance rows are counted
// instead.
bool compareBitmaps(CBitmap const* first, CBitmap* second, CompareBitmapsMode mode, int tolerance, double ratio);
bool compareBitmaps(AString const& firstPath, AString const& secondPath, bool exclusiveOr, int tolerance,
                    AString* message);
bool makeBitmapsComparable(CBitmap* first, CBitmap* second);  // cuts both to their common size
// Appends them, sorts all by size and answers their number
int findDiffs(CBitmap const* differences, Arr<BitmapDiff>* diffs);
// The next cell of 50 x 50 pixels that holds a difference, column by column. x and y lie in the cell to start after.
bool findNextDiff(CBitmap const* differences, int x, int y, int* cellX, int* cellY, bool reverse);

// Image files. The name's extension decides how to write one

bool loadBitmap(CBitmap* bitmap, AString const& path);
bool saveBitmap(CBitmap const* bitmap, AString const& path);

// Device contexts and tiles

int convertViewToTileX(int x, CRect const& view, CRect const& tile);
int convertViewToTileY(int y, CRect const& view, CRect const& tile);
void convertViewToTile(CPoint* point, CRect const& view, CRect const& tile);
void convertViewToTile(CRect* rect, CRect const& view, CRect const& tile);
// Drawing code counts y upwards. A context has one device, so the flag changes nothing.
void setVertFlipWorldTransform(CDC* dc, bool alsoAttribute);
void clearVertFlipWorldTransform(CDC* dc, bool alsoAttribute);
void prepareOutputDCToDraw(CDC* dc);
PrintMode getPrintMode(CDC const* dc);

// What the graphics hardware can do (Display/HardwareChecks.cpp). Each call makes a display manager and asks it.

bool canInitGraphics();                           // the extension for hardware can be loaded
bool canUseHardware(int* flags, void** details);  // both may be null
bool canUseMSAA();                                // this and the next: also true without any extension
bool canUseGpuOcclusionCulling();
bool getCMUIDevice(void** device);
bool getDeviceSafeDX(void** device);

}

// The comparison of files for callers with plain strings. The message gets at most size - 1 characters and a 0.
bool compareBitmaps(char16_t const* firstPath, char16_t const* secondPath, bool exclusiveOr, int tolerance,
                    char16_t** message, int size);
