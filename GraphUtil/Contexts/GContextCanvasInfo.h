#pragma once
#include "GraphUtil/Contexts/RecordField.h"
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/RefPtr.h"
#include "platform/gdi/Rect.h"

class MFCView;
class Selection;
struct Outline2d;

// The window or page that is drawn into. Large pages are drawn in tiles. Rectangles are in pixels, y down. Held by
// RefPtr.
class GContextCanvasInfo {
public:
  CLASS_ALLOCATION;
  GContextCanvasInfo() : GContextCanvasInfo(nullptr, 0, 0, CRect()) {}
  GContextCanvasInfo(MFCView* view, int width, int height, CRect const& clip)
    : m_view(view), m_viewClipRect(clip), m_viewRect{0, 0, width, height}, m_tileRect(m_viewRect) {}
  virtual ~GContextCanvasInfo() = default;  // copies start without a document name; assigned records keep theirs
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  MFCView* getMFCView() const { return m_view; }
  CRect const& getViewRect() const { return m_viewRect; }
  void setViewRect(int width, int height) { m_viewRect = {0, 0, width, height}; }
  int getViewWidth() const { return m_viewRect.Width(); }
  int getViewHeight() const { return m_viewRect.Height(); }
  CRect const& getViewClipRect() const { return m_viewClipRect; }
  void setViewClipRect(CRect const& rect) { m_viewClipRect.IntersectRect(rect, m_viewRect); }
  CRect const& getTileRect() const { return m_tileRect; }
  void setTileRect(int width, int height) { m_tileRect = {0, 0, width, height}; }
  int getTileWidth() const { return m_tileRect.Width(); }
  int getTileHeight() const { return m_tileRect.Height(); }
  int getNumTilesX() const { return m_numTilesX; }
  int getNumTilesY() const { return m_numTilesY; }
  void setNumTiles(int x, int y) {
    m_numTilesX = x;
    m_numTilesY = y;
  }

  // On the page, where y points up
  void getPageClipRect(CRect* rect) const;
  void getPageClipRect(Outline2d* rect) const;
  void getPageViewRect(Outline2d* rect) const;

  RECORD_FIELD(int, CrTileX, 0)  // the tile that is drawn now
  RECORD_FIELD(int, CrTileY, 0)
  RECORD_FIELD(COLORREF, BkColor, 0)
  RECORD_FIELD(PrintMode, PrintMode, PrintMode_Screen)
  RECORD_FIELD(bool, TilingZBuffer, false)
  RECORD_FIELD(bool, TilingGdi, false)
  RECORD_FIELD(bool, Vhlr, false)  // vector hidden lines
  RECORD_FIELD(bool, Temporary, false)
  RECORD_FIELD(bool, Prehilited, false)
  RECORD_FIELD(ElementId, DrawingId, {})
  RECORD_FIELD(float, PrintLineScale, 1)
  bool getTiling(GraphicsAPIType api) const { return api == API_ZBuffer ? getTilingZBuffer() : getTilingGdi(); }
  AString const& getDocName() const { return m_docName; }
  void setDocName(AString const& name) { m_docName = name; }

  // What is highlighted and pre-highlighted, or null. The record keeps copies that the application makes; without its
  // higher module, none.
  Selection* getSelection(HiliteType type) const;
  void setSelection(Selection const* hilited, Selection const* prehilited);

  // Neighbouring tiles of a print overlap, by a part of their size. The application may change it.
  static double s_printTileOverlapPercentage;
  static double getPrintTileOverlapFactor() { return s_printTileOverlapPercentage / 100; }
  static double getPrintTileOverlappedSizeFactor() { return 1 + 2 * getPrintTileOverlapFactor(); }

private:
  class SelectionCopy {
  public:
    SelectionCopy() = default;
    explicit SelectionCopy(Selection const* selection);
    SelectionCopy(SelectionCopy const& other) : SelectionCopy(other.m_selection) {}
    SelectionCopy(SelectionCopy&& other) : m_selection(std::exchange(other.m_selection, nullptr)) {}
    SelectionCopy& operator=(SelectionCopy other) {
      std::swap(m_selection, other.m_selection);
      return *this;
    }
    ~SelectionCopy();
    Selection* get() const { return m_selection; }
  private:
    Selection* m_selection = nullptr;
  };

  mutable ThreadSafeReferenceCount m_refCount;
  MFCView* m_view;
  CRect m_viewClipRect, m_viewRect, m_tileRect;
  int m_numTilesX = 1, m_numTilesY = 1;
  SelectionCopy m_hilited, m_prehilited;
  gfx::NotCopied<AString> m_docName;
};
