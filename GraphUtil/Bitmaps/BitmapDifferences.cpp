/*
 * Compares bitmaps and finds where they differ. The comparison of files loads both, cuts them to
 * their common size and compares the first with a copy of the second, because compareBitmaps can
 * overwrite its second bitmap with the differences. Such a picture, black where the bitmaps agree,
 * is what findDiffs and findNextDiff search: the one splits it into connected regions, the other
 * walks over a grid of cells. The free function at the end wraps the comparison for plain strings.
 */
#include "GraphUtil/Bitmaps/BitmapChecks.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "platform/diagnostics/Journal.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <vector>

using gfx::check, gfx::hasPixels;

namespace {

bool hasColors(CBitmap const& bitmap) { return bitmap.bitsPerPixel == 24 || bitmap.bitsPerPixel == 32; }

// The top byte is masked out, so a pixel with a difference in transparency alone counts as black.
bool isDifferent(CBitmap const& differences, int x, int y) { return differences.pixel(x, y) & 0xFFFFFF; }

bool holdsDifference(CBitmap const& differences, CRect const& cell) {
  for (int y = cell.top; y < std::min(cell.bottom, differences.height); ++y)
    for (int x = cell.left; x < std::min(cell.right, differences.width); ++x)
      if (isDifferent(differences, x, y)) return true;
  return false;
}

// Takes the region around a pixel out of the picture.
BitmapDiff takeRegion(CBitmap& differences, CPoint start, std::vector<CPoint>& waiting) {
  // A flood fill with a list instead of recursion, so a large region can't exhaust the stack. The
  // list comes from the caller, which lets its memory be reused, and is empty again at the end.
  BitmapDiff region{0, start.x, start.y, start.x, start.y};
  auto const take = [&](CPoint p) {
    if (!isDifferent(differences, p.x, p.y)) return;
    int const bytesPerPixel = differences.bitsPerPixel / 8;
    // Blackening the pixel before it is listed keeps it from being listed twice; otherwise
    // neighbours would add each other for ever.
    std::memset(differences.row(p.y) + std::size_t(p.x) * bytesPerPixel, 0, bytesPerPixel);
    waiting.push_back(p);
  };
  take(start);
  while (!waiting.empty()) {
    CPoint const p = waiting.back();
    waiting.pop_back();
    ++region.pixels;
    region.left = std::min(region.left, p.x);
    region.top = std::min(region.top, p.y);
    region.right = std::max(region.right, p.x);
    region.bottom = std::max(region.bottom, p.y);
    // Diagonal neighbours count as connected. The middle pixel is visited too, but is black by now
    // and passed over.
    for (int y = std::max(p.y - 1, 0); y <= std::min(p.y + 1, differences.height - 1); ++y)
      for (int x = std::max(p.x - 1, 0); x <= std::min(p.x + 1, differences.width - 1); ++x) take({x, y});
  }
  return region;
}

}

namespace DisplayUtil {

bool compareBitmaps(CBitmap const* first, CBitmap* second, CompareBitmapsMode mode, int tolerance, double ratio) {
  if (!hasPixels(first) || !hasPixels(second) || !hasColors(*first) || !hasColors(*second)) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "Bitmaps have illegal format and can not be compared.");
    return false;
  }
  if (first->width != second->width || first->height != second->height || first->bitsPerPixel != second->bitsPerPixel)
    return false;

  int const rowLength = first->width * (first->bitsPerPixel / 8);
  int total = 0, different = 0, largest = 0;  // bytes; without tolerance rows
  for (int y = 0; y < first->height; ++y) {
    std::uint8_t const* const a = first->row(y);
    std::uint8_t* const b = second->row(y);
    if (tolerance == 0) {
      ++total;
      different += std::memcmp(a, b, rowLength) != 0;
    } else {
      total += rowLength;
      for (int i = 0; i < rowLength; ++i) {
        int const difference = std::abs(a[i] - b[i]);
        if (difference <= tolerance) continue;
        ++different;
        largest = std::max(largest, difference);
      }
    }
    // The second bitmap's row is overwritten only after it has been compared. Tolerance plays no
    // part here: small differences stay in the picture even if the comparison passes.
    if (mode == CompareBitmaps_Xor)
      std::transform(a, a + rowLength, b, b, [](int p, int q) { return std::uint8_t(p ^ q); });
    if (mode == CompareBitmaps_Mask)
      std::transform(a, a + rowLength, b, b, [](int p, int q) { return std::uint8_t(p == q ? 0 : 255); });
  }

  if (largest != 0)
    JournalData::fyiComment("Image Comparison Tolerance: Max Difference in the Channels for this Row is: %d", largest);
  // Exactly the ratio still counts as equal: with tolerance 0, 2 differing rows out of 4 give 0.5,
  // which passes at a ratio of 0.5 and fails at 0.4.
  if (!(double(different) / total > ratio)) return true;
  JournalData::fyiComment("Image Comparison Tolerance2: Total Pixels: %d, Different Pixels: %d", total, different);
  return false;
}

bool compareBitmaps(AString const& firstPath, AString const& secondPath, bool exclusiveOr, int tolerance,
                    AString* message) {
  CBitmap first, second;
  Owner<CBitmap> differences;
  // The first failure ends the chain and becomes the message; on success the message isn't
  // touched. Images of different sizes can pass as equal, when the upper left part they have in
  // common agrees.
  char const* fault = nullptr;
  if (!loadBitmap(&first, firstPath)) fault = "Can not read first image file";
  else if (!loadBitmap(&second, secondPath)) fault = "Can not read second image file";
  else if (!makeBitmapsComparable(&first, &second)) fault = "Can not make 2 images comparable";
  else if (differences = duplicateBitmap(&second); !differences) fault = "Can not duplicate second image";
  else if (!compareBitmaps(&first, differences.get(), exclusiveOr ? CompareBitmaps_Xor : CompareBitmaps_Mask, tolerance,
                           0))
    fault = "Images are not equal";
  if (fault && message) *message = fault;
  return !fault;
}

bool makeBitmapsComparable(CBitmap* first, CBitmap* second) {
  if (!hasPixels(first) || !hasPixels(second) || !hasColors(*first) || first->bitsPerPixel != second->bitsPerPixel)
    return false;
  // Images of 100x80 and 90x100 both become 90x80, from the upper left corner. The caller's own
  // bitmaps are cut, and the first stays cut if cropping the second fails.
  CRect const common{0, 0, std::min(first->width, second->width), std::min(first->height, second->height)};
  for (CBitmap* bitmap : {first, second})
    if ((bitmap->width > common.right || bitmap->height > common.bottom) && !cropBitmap(bitmap, common)) return false;
  return true;
}

int findDiffs(CBitmap const* differences, Arr<BitmapDiff>* diffs) {
  if (hasPixels(differences) && !check(hasColors(*differences))) return 0;
  Owner<CBitmap> const rest = hasPixels(differences)
                                  ? createBitmap(differences->width, differences->height, differences->bitsPerPixel)
                                  : nullptr;
  if (!hasPixels(rest.get())) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to find a difference.");
    return 0;
  }
  // Regions are blackened as they are taken, so that the scan meets each one once; this uses up a
  // copy, not the caller's picture.
  rest->bits = differences->bits;
  std::vector<CPoint> waiting;
  for (int y = 0; y < rest->height; ++y)
    for (int x = 0; x < rest->width; ++x)
      if (isDifferent(*rest, x, y)) diffs->append(takeRegion(*rest, {x, y}, waiting));
  // Stable, so regions of equal size stay in the order they were found. Entries the list held
  // before are sorted in and counted as well.
  std::stable_sort(diffs->begin(), diffs->end(),
                   [](BitmapDiff const& a, BitmapDiff const& b) { return a.pixels > b.pixels; });
  return diffs->size();
}

bool findNextDiff(CBitmap const* differences, int x, int y, int* cellX, int* cellY, bool reverse) {
  if (!hasPixels(differences)) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to find a difference.");
    return false;
  }
  if (!check(hasColors(*differences))) return false;
  *cellX = x;
  *cellY = y;
  constexpr int size = 50;
  // Rounded up, so a rest narrower than a cell gets one too: 120 pixels make 3 columns, and
  // holdsDifference cuts the last at the picture's edge.
  int const columns = (differences->width + size - 1) / size, rows = (differences->height + size - 1) / size;
  int const startColumn = std::clamp(x / size, 0, columns - 1), startRow = std::clamp(y / size, 0, rows - 1);

  for (int i = 0; i < columns; ++i) {
    int const column = reverse ? (startColumn - 1 - i + columns) % columns : (startColumn + i) % columns;
    // In the first column the search begins beside the start: down from there, or up and round to the lowest row.
    int const first = i > 0 ? (reverse ? rows - 1 : 0) : reverse ? startRow - 1 + rows : startRow;
    int const count = i > 0 ? rows : reverse ? startRow + 1 : rows - startRow;
    for (int k = 0; k < count; ++k) {
      int const row = (reverse ? first - k : first + k) % rows;
      // The start cell is left out, so a caller that passes the last answer back doesn't get the
      // same cell again.
      if (column == startColumn && row == startRow) continue;
      if (!holdsDifference(*differences, {column * size, row * size, (column + 1) * size, (row + 1) * size})) continue;
      *cellX = column * size;
      *cellY = row * size;
      return true;
    }
  }
  return false;
}

}

bool compareBitmaps(char16_t const* firstPath, char16_t const* secondPath, bool exclusiveOr, int tolerance,
                    char16_t** message, int size) {
  AString text;
  bool const equal = DisplayUtil::compareBitmaps(AString(firstPath ? firstPath : u""),
                                                 AString(secondPath ? secondPath : u""), exclusiveOr, tolerance, &text);
  // copy answers how many characters it wrote, so the 0 lands right behind them: with size 5,
  // "Images are not equal" leaves "Imag". After an equal result the text is empty and just the 0
  // is written.
  if (message && *message && size > 0) (*message)[text.text().copy(*message, size - 1)] = 0;
  return equal;
}
