/*
 * Brings a window's overlays up to date and puts them on the screen. validateRect clips to the
 * window, draws the invalid part of the overlays from the lowest up, and has presentArea combine
 * them; validateDynamicOverlays draws the dynamic ones anew over pictures that are already there.
 * Both hold a Validation, whose flag keeps a nested call from drawing and whose end releases the
 * pictures. A drawing can be interrupted, or the list can change during it, so the loop finds its
 * place again and unfinished rectangles become invalid.
 */
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Display/GOverlayImage.h"
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/DeviceContext.h"
#include <algorithm>

// Lets go of the pictures at the end, also when a drawing throws.
struct GOverlayManager::Validation {
  explicit Validation(GOverlayManager& overlays) : overlays(overlays) { overlays.m_isValidating = true; }
  ~Validation() {
    // The flag drops last: until the pictures are released, a call to validateRect still counts as
    // nested.
    overlays.releaseOverlays();
    overlays.m_isValidating = false;
  }
  GOverlayManager& overlays;
};

GOverlayManager::GOverlayManager(GDisplayManager* display, CRect const& rect, CWnd* window, AmbrelInterface* widgets)
  : m_displayManager(display), m_outputWnd(window), m_rect(rect), m_widgets(widgets) {
  if (!display || !window) dbgCrash("GraphUtil/GOverlayManager");
}

GOverlayManager::~GOverlayManager() {
  removeOverlays();  // while there is still a manager to ask
  if (m_displayManager) m_displayManager->unregisterOverlayManager(this);
}

// The overlays

GOverlay* GOverlayManager::getOverlay(ElementId id) const {
  // Searched from the top, so of two overlays with the same id the upper one is found.
  // removeOverlay goes the same way and removes just that one.
  for (int i = m_overlays.size() - 1; i >= 0; --i)
    if (m_overlays[i]->getOverlayId() == id) return m_overlays[i].get();
  return nullptr;
}
void GOverlayManager::removeOverlay(ElementId id) {
  for (int i = m_overlays.size() - 1; i >= 0; --i)
    if (m_overlays[i]->getOverlayId() == id) return m_overlays.remove(i);
}
int GOverlayManager::genNewOverlayId() {
  // Steps over ids that are in use: after 4, with 5 taken, it returns 6.
  do ++m_lastOverlayId;
  while (getOverlay(ElementId(m_lastOverlayId)));
  return m_lastOverlayId;
}
void GOverlayManager::releaseOverlays() {
  for (Owner<GOverlay>& overlay : m_overlays) overlay->releaseOverlayImage();
}

// What is valid

void GOverlayManager::invalidate() {
  for (Owner<GOverlay>& overlay : m_overlays) overlay->invalidate();
}
void GOverlayManager::invalidateRect(CRect const& rect) {
  CRect inWindow;
  // Also keeps an empty rectangle from going on to the overlays, which would take it to mean all
  // of their picture.
  if (!findEffectiveRect(rect, &inWindow)) return;
  for (Owner<GOverlay>& overlay : m_overlays) overlay->invalidateRect(inWindow);
}
void GOverlayManager::setFrame(COLORREF color, int size) {
  // Setting the same frame again must not cost a redraw of all overlays.
  if (color == m_frameColor && size == m_frameSize) return;
  m_frameColor = color;
  m_frameSize = size;
  invalidate();
}
bool GOverlayManager::findEffectiveRect(CRect const& rect, CRect* effective) const {
  return effective->IntersectRect(m_rect, rect);
}
void GOverlayManager::getUpdateRects(CRect const& rect, Arr<CRect>& rects) const {
  for (Owner<GOverlay> const& overlay : m_overlays) {
    if (overlay->getDynamic()) continue;
    CRect invalid;
    // The result isn't needed: for a valid overlay the rectangle stays empty and is appended all
    // the same, so the entries keep the order of the overlays.
    overlay->getInvalidRect(rect, &invalid);
    rects.append(invalid);
  }
}

// Drawing

GRenderResults GOverlayManager::validateRect(GOverlayDrawer* drawer, CRect const& rect, bool exceptHardware) {
  CRect area;
  if (!m_displayManager || !m_displayManager->canValidateOverlays() || !findEffectiveRect(rect, &area)) return GRR_GoOn;
  if (m_isValidating) {
    Arr<CRect> invalid;
    getUpdateRects(area, invalid);
    // An overlay that draws straight to the screen reports the whole area each time, so with one
    // that isn't dynamic nothing is shown from here.
    if (std::all_of(invalid.begin(), invalid.end(), [](CRect const& r) { return r.IsRectEmpty(); }))
      presentArea(area, drawer);
    return GRR_GoOn;
  }
  setOverlayDrawer(drawer);
  // Lives to the end of the method, so the pictures are still held when presentArea combines them.
  Validation const validation(*this);
  bool const showsUpdates = DebugModes::DisplayClipRect.isOn();
  Arr<CRect> updates;
  // Collected before the drawing, which makes these rectangles valid.
  if (showsUpdates) getUpdateRects(area, updates);
  validateRectScreenCache(drawer, area, exceptHardware);
  presentArea(area, drawer);
  if (showsUpdates) {
    // Drawn after presentArea, which would otherwise paint over the frames.
    CClientDC window(m_outputWnd);
    drawUpdateRects(&window, updates);
  }
  return GRR_GoOn;
}

// While an overlay is drawn, the other thread may have a turn in which it adds and removes others.
template<class Draw> void GOverlayManager::drawEach(Draw const& draw) {
  for (int i = 0; i < m_overlays.size() && !GProgressiveDisplay::getDrawInterrupted(); ++i) {
    GOverlay* const overlay = m_overlays[i].get();
    // Afterwards the pointer is just compared, to find the overlay's place again. New overlays are
    // appended, so the place can only move down: if two below index 3 were removed, the search
    // stops at 1 and the loop goes on with 2.
    draw(*overlay);
    while (i >= 0 && (i >= m_overlays.size() || m_overlays[i].get() != overlay)) --i;
  }
}

void GOverlayManager::validateRectScreenCache(GOverlayDrawer* drawer, CRect const& area, bool exceptHardware) {
  drawEach([&](GOverlay& overlay) {
    // Dynamic overlays that keep a picture are drawn here too; only those that are dynamic and
    // draw straight to the screen are left out.
    if (!overlay.getDynamic() || !overlay.getUseDirectScreen()) validateOverlay(overlay, drawer, area, exceptHardware);
  });
}
void GOverlayManager::validateRectNoScreenCache(GOverlayDrawer* drawer, CRect const& area) {
  drawEach([&](GOverlay& overlay) {
    if (!overlay.getDynamic()) validateOverlay(overlay, drawer, area, false);
  });
}

void GOverlayManager::validateOverlay(GOverlay& overlay, GOverlayDrawer* drawer, CRect const& area,
                                      bool exceptHardware) {
  // The size comes before the allocation, so that new pixels get the window's present size. A
  // change of size also makes the overlay invalid, which getInvalidRect below then sees.
  overlay.updateImageSize();
  overlay.allocOverlayImage();
  CRect invalid;
  if (overlay.getInvalidRect(area, &invalid)) drawOverlay(overlay, drawer, invalid, false, exceptHardware);
}

// What becomes invalid while it is drawn stays so. The rectangle is cleaned first, with all that was valid in it: so
// all of it is invalid when its picture isn't completed.
void GOverlayManager::drawOverlay(GOverlay& overlay, GOverlayDrawer* drawer, CRect const& rect, bool isDynamic,
                                  bool exceptHardware) {
  // With exceptHardware the next call records nothing for a hardware overlay, so this is what
  // leaves the rectangle invalid even if it was valid before.
  overlay.invalidateRect(rect);
  overlay.validateRect(rect, exceptHardware);
  struct Attempt {
    GOverlay& overlay;
    CRect const& rect;
    bool isComplete = false;
    // Runs on an exception as well; isComplete is then still false.
    ~Attempt() {
      if (!isComplete) overlay.invalidateRect(rect);
    }
  } attempt{overlay, rect};
  // The interruption is asked for after draw, which can return true although it was cut short.
  attempt.isComplete =
      overlay.draw(drawer, rect, nullptr, m_outputWnd, isDynamic) && !GProgressiveDisplay::getDrawInterrupted();
}

GRenderResults GOverlayManager::validateDynamicOverlays(GOverlayDrawer* drawer) {
  if (!m_displayManager || !m_displayManager->canValidateOverlays()) return GRR_GoOn;
  if (GProgressiveDisplay::isDrawingInBackgroundThread() || m_isValidating) return GRR_GoOn;
  setOverlayDrawer(drawer);
  Validation const validation(*this);
  for (Owner<GOverlay>& overlay : m_overlays) {
    if (overlay->getUseDirectScreen()) continue;
    overlay->updateImageSize();
    // Read after updateImageSize, because a change of size releases the picture.
    bool const isAllocated = overlay->getOverlayImage() && overlay->getOverlayImage()->isAllocated();
    // its picture comes with validateRect, and must come first
    if (!isAllocated && !overlay->getDynamic()) return GRR_GoOn;
    overlay->allocOverlayImage();
  }
  drawEach([&](GOverlay& overlay) {
    if (!overlay.getDynamic() || overlay.getUseDirectScreen()) return;
    // The list may have grown since the loop above, so an overlay added during a drawing gets its
    // picture here.
    overlay.allocOverlayImage();
    // Takes the whole window, whatever is still valid: dynamic overlays are drawn anew each time.
    drawOverlay(overlay, drawer, m_rect, true, false);
  });
  presentArea(m_rect, drawer);
  return GRR_GoOn;
}

void GOverlayManager::drawUpdateRects(CDC* dc, Arr<CRect> const& rects) {
  constexpr COLORREF colors[] = {0x808080, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080, 0x008080, 0xFFFFFF,
                                 0xE0E0E0, 0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};
  for (int i = 0; i < rects.size(); ++i) {
    if (rects[i] == CRect()) continue;
    // The frames grow outwards, by 3 for the first entry and 6 for the second, so equal rectangles
    // don't cover each other. Empty entries count too, which keeps a colour with its place in the
    // list; the 17th entry has the first colour again.
    int const margin = 3 * (i + 1);
    dc->FrameRect({rects[i].left - margin, rects[i].top - margin, rects[i].right + margin, rects[i].bottom + margin},
                  colors[i % 16]);
  }
}
