/*
 * Keeps one overlay's picture together with the region of it that is still valid. In draw the
 * image is prepared and cleaned, the drawer paints, and the image is finished, all between the
 * context's begin and end. draw doesn't touch the valid region: the caller marks a rectangle with
 * validateRect and takes it back if the drawing fails. An overlay that draws straight to the
 * screen skips the image steps and counts as wholly invalid.
 */
#include "GraphUtil/Display/GOverlay.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Display/GOverlayImage.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Files.h"
#include <algorithm>
#include <new>

GOverlay::GOverlay(GOverlayManager* manager, GraphicsAPIType api, bool useBitmap, bool useDirectScreen, ElementId id,
                   bool storeZBuffer)
  : m_overlayId(id), m_useBitmap(useBitmap), m_useDirectScreen(useDirectScreen), m_storeZBuffer(storeZBuffer),
    m_apiType(api), m_manager(manager) {
  // The initialisers have already set m_manager, so getWidth and getHeight give the window's size
  // here. Without a manager there is no display to ask, no picture is made, and the check below
  // reports it.
  if (GDisplayManager* const display = getDisplayManager())
    m_image = display->createOverlayImage(this, api, useBitmap, useDirectScreen, getWidth(), getHeight());
  if (!m_image) dbgCrash("GraphUtil/GOverlay", "An overlay without a picture.");
  GDisplayManager::registerOverlayImage(m_image.get());
}

// Unregistered in the body, while the picture still exists: the members are destroyed only after
// it.
GOverlay::~GOverlay() { GDisplayManager::unregisterOverlayImage(m_image.get()); }

GDisplayManager* GOverlay::getDisplayManager() const { return m_manager ? m_manager->getDisplayManager() : nullptr; }
CRect const& GOverlay::getRect() const {
  // Gives the reference something to refer to without a manager; width and height are then 0.
  static CRect const none;
  return m_manager ? m_manager->getRect() : none;
}

// The picture

void GOverlay::allocOverlayImage() {
  if (!m_useDirectScreen) GDisplayManager::allocOverlayImage(m_image.get());
}
void GOverlay::releaseOverlayImage() {
  if (!m_useDirectScreen) GDisplayManager::releaseOverlayImage(m_image.get());
}
void GOverlay::updateImageSize() {
  // A locked picture keeps its old size until a later call. A changed size means that the pixels
  // were given up, so nothing stays valid.
  if (m_image && !m_image->isLocked() && m_image->onChangeSize(getWidth(), getHeight())) invalidate();
}

void GOverlay::dump(int number) const {
  if (!m_image || !m_image->isAllocated()) return;
  // Overlay 3 with number 7 gives a name ending in "_o 3_d0007.png": the id is padded with a
  // space, the number with zeros.
  m_image->dump(AutoName::journalDirectory() +
                AString::format("c%p_o%2d_d%04d.png", static_cast<void*>(m_manager), m_overlayId.asInteger(), number));
}

// Drawing

Owner<GContext> GOverlay::createContext(CWnd* window) {
  GDisplayManager* const display = getDisplayManager();
  return display ? display->createOverlayContext(this, m_apiType, window) : nullptr;
}

bool GOverlay::draw(GOverlayDrawer* drawer, CRect const& rect, GContext* context, CWnd* window, bool) {
  // Declared outside the branch, so that a context made here lives until the method returns. One
  // that was passed in stays the caller's.
  Owner<GContext> ownContext;
  if (!context) {
    ownContext = createContext(window);
    context = ownContext.get();
  }
  if (!context) {
    clean(nullptr, rect, drawer->getOverlayBackgroundColor());  // it hides nothing
    return false;
  }
  context->drawBegin();
  try {
    preDrawImageContent(context, rect);
    clean(context, rect, drawer->getOverlayBackgroundColor());
    drawer->drawOverlayContent(this, context, rect, m_siftLayer);
    postDrawImageContent(context, rect);
  } catch (...) {
    context->drawEnd();  // the caller may draw on with it
    throw;
  }
  context->drawEnd();
  return true;
}

void GOverlay::clean(GContext* context, CRect const& rect, COLORREF color) {
  if (m_useDirectScreen) return;
  if (m_image && m_image->isAllocated()) m_image->clean(context, rect, color);
  else dbgWarn(8, "GraphUtil/GOverlay", "Overlay image is not allocated.");
}
void GOverlay::preDrawImageContent(GContext*, CRect const& rect) {
  if (!m_useDirectScreen && m_image) m_image->preDrawImageContent(rect);
}
void GOverlay::postDrawImageContent(GContext*, CRect const& rect) {
  if (!m_useDirectScreen && m_image) m_image->postDrawImageContent(rect, m_rasterOperation);
}
void GOverlay::combineWithScreen(CRect const& rect) {
  if (m_useDepthFromOverlay) combineWithScreenUsingDepth(rect);
  else if (m_image) m_image->combineWithScreen(rect, m_rasterOperation);
}
// Without an override the other overlay's depth plays no part, and the picture is combined as
// usual.
void GOverlay::combineWithScreenUsingDepth(CRect const& rect) {
  if (m_image) m_image->combineWithScreen(rect, m_rasterOperation);
}
void GOverlay::combineWithImage(ARasterImage* target, CRect const& rect) {
  if (m_image) m_image->combineWithImage(target, rect, m_rasterOperation);
}

// What is valid of it

void GOverlay::combineValidRegion(CRect const& rect, RegionMode mode) {
  // When the regions can't be combined, all becomes invalid: drawing too much is better than
  // showing old pixels as valid.
  if (m_validRegion.CombineRgn(CRgn(rect), mode)) return;
  dbgWarn(8, "GraphUtil/GOverlay", "Invalid result after region's operation.");
  invalidate();
}

void GOverlay::invalidateRect(CRect const& rect) {
  constexpr int mostHoles = 300;  // each makes the region slower
  try {
    if (m_validRegion.isEmpty()) return;
    // Without a picture in memory no part can be valid, so all of it goes. A forced overlay is
    // excepted and loses just the rectangle.
    bool const isGone = !m_force && !(m_image && m_image->isAllocated());
    if (isGone || rect.IsRectEmpty()) return invalidate();
    // The first change after a validation starts the surrounding rectangle afresh; what an earlier
    // series left in it is overwritten.
    if (++m_numChanges == 1) m_changed = rect;
    // Changes at {0, 0, 10, 10} and {50, 50, 60, 60} give {0, 0, 60, 60}.
    m_changed = {std::min(m_changed.left, rect.left), std::min(m_changed.top, rect.top),
                 std::max(m_changed.right, rect.right), std::max(m_changed.bottom, rect.bottom)};
    // Up to the 300th change just the new rectangle is cut out. From the 301st on it is the
    // rectangle round all changes, which swallows the single holes and keeps the region simple, at
    // the price of drawing more.
    combineValidRegion(m_numChanges > mostHoles ? m_changed : rect, RGN_DIFF);
  } catch (std::bad_alloc const&) { invalidate(); }  // needs no memory
}

void GOverlay::validateRect(CRect const& rect, bool exceptHardware) {
  // Returns before anything is recorded, so a hardware overlay is drawn again at the next
  // validation.
  if (exceptHardware && m_apiType == API_ZBuffer && getDisplayManager() && getDisplayManager()->getUseHardware())
    return;
  m_numChanges = 0;
  if (!m_validRegion) m_validRegion = CRgn(rect);
  else combineValidRegion(rect, RGN_OR);
}

bool GOverlay::getInvalidRect(CRect const& rect, CRect* invalid) const {
  if (m_useDirectScreen || m_dynamic || m_validRegion.isEmpty()) {
    *invalid = rect;
    return true;
  }
  // What isn't valid is widened to one rectangle. With {0, 0, 100, 60} valid in {0, 0, 100, 100}
  // the result is {0, 60, 100, 100}; two strips apart from each other also bring in the valid part
  // between them.
  CRgn left(rect);
  left.CombineRgn(m_validRegion, RGN_DIFF);
  // The output isn't written here; getUpdateRects relies on its rectangle staying empty.
  if (left.isEmpty()) return false;
  *invalid = left.GetRgnBox();
  return true;
}
