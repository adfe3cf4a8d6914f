#pragma once
#include "GraphUtil/Display/AmbrelInterface.h"
#include "GraphUtil/Display/GOverlay.h"
#include "platform/foundation/Arr.h"

class CDC;

// The overlays of one window, from the lowest on. validateRect brings them up to date and shows them. While the drawing
// thread is in the middle of that, the main thread may do everything here but remove the overlay that is being drawn,
// or delete the manager: it aborts the drawing first.
class GOverlayManager {
public:
  // rect: the window's. display and window are borrowed and must not be null; widgets may be
  GOverlayManager(GDisplayManager* display, CRect const& rect, CWnd* window, AmbrelInterface* widgets);
  GOverlayManager(GOverlayManager const&) = delete;
  virtual ~GOverlayManager();  // takes it from the display manager's list

  // Draws what isn't valid in the rectangle, and shows it. exceptHardware: hardware pictures stay invalid. Called in
  // the middle of another validation it draws nothing, and shows the rectangle only if all of it is valid
  virtual GRenderResults validateRect(GOverlayDrawer* drawer, CRect const& rect, bool exceptHardware);
  virtual GRenderResults validateDynamicOverlays(GOverlayDrawer* drawer);
  // Combines the overlays on the screen: all of them are up to date there
  virtual void presentArea(CRect const& area, GOverlayDrawer* drawer) = 0;
  virtual void incrementalDisplay(GContext* context) {}  // show what a running draw has so far

  // A new overlay above the others, and its id
  virtual GOverlay* addModelStaticOverlay(GraphicsAPIType api, ElementId* id) { return nullptr; }
  virtual void addDepthDependency(GOverlay* from, GOverlay* to) {}
  int getNumOverlays() const { return m_overlays.size(); }
  GOverlay* getOverlay(ElementId id) const;  // null: there is none
  void removeOverlay(ElementId id);
  void removeOverlays() { m_overlays.clear(); }

  void invalidate();
  void invalidateRect(CRect const& rect);
  // What has to be drawn in the rectangle, for each overlay that isn't dynamic; all 0: nothing
  void getUpdateRects(CRect const& rect, Arr<CRect>& rects) const;

  // The frame round the window
  COLORREF getFrameColor() const { return m_frameColor; }
  int getFrameSize() const { return m_frameSize; }
  void setFrame(COLORREF color, int size);
  AString const& getFrameText() const { return m_frameText; }
  void setFrameText(AString const& text) { m_frameText = text; }

  CRect const& getRect() const { return m_rect; }
  int getWidth() const { return m_rect.Width(); }
  int getHeight() const { return m_rect.Height(); }
  void onChangeSize(int width, int height) { m_rect = {0, 0, width, height}; }  // overlays follow when they are drawn
  GDisplayManager* getDisplayManager() const { return m_displayManager; }
  CWnd* getOutputWnd() const { return m_outputWnd; }
  GOverlayDrawer* getOverlayDrawer() const { return m_overlayDrawer; }  // of the last validation, or null

protected:
  GOverlayManager() = default;  // of no window
  void addOverlay(Owner<GOverlay> overlay) { m_overlays.append(std::move(overlay)); }
  GOverlay* getOverlayAt(int index) const { return m_overlays[index].get(); }
  int genNewOverlayId();
  void setOverlayDrawer(GOverlayDrawer* drawer) { m_overlayDrawer = drawer; }
  AmbrelInterface* getWidgets() const { return m_widgets.get(); }
  bool findEffectiveRect(CRect const& rect, CRect* effective) const;  // the part in the window; false: none
  void releaseOverlays();
  virtual void validateRectScreenCache(GOverlayDrawer* drawer, CRect const& area, bool exceptHardware);
  void validateRectNoScreenCache(GOverlayDrawer* drawer, CRect const& area);
  void drawUpdateRects(CDC* dc, Arr<CRect> const& rects);

private:
  struct Validation;
  template<class Draw> void drawEach(Draw const& draw);
  void validateOverlay(GOverlay& overlay, GOverlayDrawer* drawer, CRect const& area, bool exceptHardware);
  void drawOverlay(GOverlay& overlay, GOverlayDrawer* drawer, CRect const& rect, bool isDynamic, bool exceptHardware);

  OwnerArr<GOverlay> m_overlays;
  COLORREF m_frameColor = gfx::noColor;
  int m_frameSize = 0;
  AString m_frameText;
  GDisplayManager* m_displayManager = nullptr;
  GOverlayDrawer* m_overlayDrawer = nullptr;
  CWnd* m_outputWnd = nullptr;
  int m_lastOverlayId = 0;
  bool m_isValidating = false;
  CRect m_rect;
  RefPtr<AmbrelInterface> m_widgets;
};
