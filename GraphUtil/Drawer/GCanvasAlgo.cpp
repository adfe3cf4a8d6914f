/*
 * Keeps the size, clip and tile data of one drawing target in a record shared with its contexts,
 * and works out where each tile of a large sheet belongs.
 */
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "platform/diagnostics/Diagnostics.h"

GCanvasAlgo::GCanvasAlgo(Canvas* canvas, GDisplayManager* display, GOverlayManager* overlays, MFCView* view, int width,
                         int height, CRect const& clip, GCanvasAlgoType type)
  : m_canvasInfo(new GContextCanvasInfo(view, width, height, clip)), m_canvas(canvas), m_displayManager(display),
    m_overlayManager(overlays), m_canvasAlgoType(type) {
  if (!canvas) dbgCrash("GraphUtil/GCanvasAlgo");
}

void GCanvasAlgo::mapTileToView(int viewWidth, int viewHeight, int tilesX, int tilesY, int column, int row,
                                int tileWidth, int tileHeight, CRect* viewPart, CRect* tilePart) {
  if (!viewPart || !tilePart) return dbgCrash("GraphUtil/GCanvasAlgo");
  // The picture of a tile is this many tiles wide and high. Were it 1.25 with an overlap of 0.125,
  // margin would be 0.1, and a picture 500 wide would give 50 to 450.
  double const size = GContextCanvasInfo::getPrintTileOverlappedSizeFactor();    // of the picture, in tiles
  double const margin = GContextCanvasInfo::getPrintTileOverlapFactor() / size;  // in pictures
  int const left = int(tileWidth * margin), top = int(tileHeight * margin);
  *tilePart = {left, top, left + int(tileWidth / size), top + int(tileHeight / size)};

  // Neighbours compute their common border from the same index, so rounding leaves neither gap nor
  // overlap: a height of 1000 in 3 rows puts row 0 at 667 to 1000 and row 1 at 333 to 667. A count
  // of zero gives an empty part.
  auto const border = [](int length, int index, int count) {
    return count > 0 ? int(double(length) * index / count + 0.5) : 0;
  };
  *viewPart = {border(viewWidth, column, tilesX), border(viewHeight, tilesY - row - 1, tilesY),
               border(viewWidth, column + 1, tilesX), border(viewHeight, tilesY - row, tilesY)};
}
