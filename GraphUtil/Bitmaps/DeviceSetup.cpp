/*
 * Converts view coordinates to those of a tile, sets the world transform of device contexts and
 * tells screen, preview and print apart. Points and rectangles go through convert one coordinate
 * at a time.
 */
#include "GraphUtil/Bitmaps/BitmapChecks.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "platform/gdi/DeviceContext.h"

namespace {

constexpr XFORM verticalFlip{1, 0, 0, -1, 0, 0};

// Maps linearly and multiplies in 64 bits, so large coordinates don't overflow before the
// division. 50 in a view of 0 to 200 becomes 50 * 100 / 200 + 100 = 125 in a tile of 100 to 200; a
// view without extent gives 0.
int convert(std::int64_t value, std::int64_t from, std::int64_t to, std::int64_t newFrom, std::int64_t newTo) {
  return to == from ? 0 : int((value - from) * (newTo - newFrom) / (to - from) + newFrom);
}

}

namespace DisplayUtil {

int convertViewToTileX(int x, CRect const& view, CRect const& tile) {
  return convert(x, view.left, view.right, tile.left, tile.right);
}

int convertViewToTileY(int y, CRect const& view, CRect const& tile) {
  return convert(y, view.top, view.bottom, tile.top, tile.bottom);
}

void convertViewToTile(CPoint* point, CRect const& view, CRect const& tile) {
  *point = {convertViewToTileX(point->x, view, tile), convertViewToTileY(point->y, view, tile)};
}

void convertViewToTile(CRect* rect, CRect const& view, CRect const& tile) {
  *rect = {convertViewToTileX(rect->left, view, tile), convertViewToTileY(rect->top, view, tile),
           convertViewToTileX(rect->right, view, tile), convertViewToTileY(rect->bottom, view, tile)};
}

void setVertFlipWorldTransform(CDC* dc, bool) { dc->SetWorldTransform(verticalFlip); }

void clearVertFlipWorldTransform(CDC* dc, bool) { dc->SetWorldTransform({}); }

void prepareOutputDCToDraw(CDC* dc) { dc->SetWorldTransform(verticalFlip); }

PrintMode getPrintMode(CDC const* dc) {
  if (!gfx::check(dc != nullptr) || !dc->m_bPrinting) return PrintMode_Screen;
  // The printing flag alone doesn't tell a preview from paper, so the type of the context decides.
  return dynamic_cast<CPreviewDC const*>(dc) ? PrintMode_Preview : PrintMode_Print;
}

}
