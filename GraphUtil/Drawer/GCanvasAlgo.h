#pragma once
#include "GraphUtil/Contexts/GContextCanvasInfo.h"

class Canvas;
class GDisplayManager;
class GOverlayManager;

// How one window or printed sheet is drawn: its size, the part that is visible, and the tiles that a large sheet is
// drawn in. Used as it is or derived from. Held by RefPtr; it must outlive the draw.
class GCanvasAlgo {
public:
  CLASS_ALLOCATION;
  // All are borrowed. Only the canvas must be there. clip: the visible part
  GCanvasAlgo(Canvas* canvas, GDisplayManager* display, GOverlayManager* overlays, MFCView* view, int width, int height,
              CRect const& clip, GCanvasAlgoType type);
  virtual ~GCanvasAlgo() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  GContextCanvasInfo const& getCanvasInfo() const { return *m_canvasInfo; }  // shared with the contexts
  GContextCanvasInfo* getCanvasInfoFW() { return m_canvasInfo.get(); }
  Canvas* getCanvas() const { return m_canvas; }
  GDisplayManager* getDisplayManager() const { return m_displayManager; }  // these two may be null
  GOverlayManager* getOverlayManager() const { return m_overlayManager; }
  GCanvasAlgoType getCanvasAlgoType() const { return m_canvasAlgoType; }
  bool getUseOldSelection() const { return m_useOldSelection; }
  void setUseOldSelection(bool on) { m_useOldSelection = on; }

  // From the record
  int getViewWidth() const { return m_canvasInfo->getViewWidth(); }
  int getViewHeight() const { return m_canvasInfo->getViewHeight(); }
  CRect const& getViewClipRect() const { return m_canvasInfo->getViewClipRect(); }
  int getTileWidth() const { return m_canvasInfo->getTileWidth(); }
  int getTileHeight() const { return m_canvasInfo->getTileHeight(); }
  int getNumTilesX() const { return m_canvasInfo->getNumTilesX(); }
  int getNumTilesY() const { return m_canvasInfo->getNumTilesY(); }
  bool getVhlr() const { return m_canvasInfo->getVhlr(); }
  void setVhlr(bool on) { m_canvasInfo->setVhlr(on); }

  // Where a tile lies in the view (rows count from below), and which part of its picture belongs there: the pictures of
  // neighbouring tiles overlap.
  static void mapTileToView(int viewWidth, int viewHeight, int tilesX, int tilesY, int column, int row, int tileWidth,
                            int tileHeight, CRect* viewPart, CRect* tilePart);

protected:
  void setCanvasAlgoType(GCanvasAlgoType type) { m_canvasAlgoType = type; }
  void setViewRect(int width, int height) { m_canvasInfo->setViewRect(width, height); }
  void setViewClipRect(CRect const& rect) { m_canvasInfo->setViewClipRect(rect); }
  void setTileRect(int width, int height) { m_canvasInfo->setTileRect(width, height); }
  void setNumTiles(int x, int y) { m_canvasInfo->setNumTiles(x, y); }

private:
  mutable ThreadSafeReferenceCount m_refCount;
  RefPtr<GContextCanvasInfo> m_canvasInfo;
  Canvas* m_canvas;
  GDisplayManager* m_displayManager;
  GOverlayManager* m_overlayManager;
  GCanvasAlgoType m_canvasAlgoType;
  bool m_useOldSelection = false;
};
