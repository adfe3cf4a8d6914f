/*
 * Holds an overlay's pixels and reports their bytes to the display manager. The base class counts
 * the memory and makes the overlay invalid on release; the GDI picture puts a raster image under
 * that. It calls the base steps just when pixels really come or go, so that each amount added is
 * taken off once.
 */
#include "GraphUtil/Display/GOverlayImage.h"
#include "GraphUtil/Display/GOverlay.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/RasterImage.h"
#include "platform/threads/MessageLoop.h"
#include <algorithm>
#include <limits>

GOverlayImage::GOverlayImage(GOverlay* overlay, int width, int height)
  : m_overlay(overlay), m_width(width), m_height(height) {
  if (!overlay) dbgCrash("GraphUtil/GOverlayImage");
}

bool GOverlayImage::isForced() const { return m_overlay && m_overlay->getForce(); }
GDisplayManager* GOverlayImage::getDisplayManager() const {
  return m_overlay ? m_overlay->getDisplayManager() : nullptr;
}
void GOverlayImage::updateLastUseTime() { m_lastUseTime = GetTickCount(); }

void GOverlayImage::allocate() {
  m_countedBytes = isForced() ? 0 : getMemorySize();
  GDisplayManager::changeMemorySize(getMemoryType(), m_countedBytes);
}
void GOverlayImage::release() {
  // The exchange sets the count to 0, so a second release takes off nothing: after 8294400 bytes
  // for 1920 x 1080, the first call passes -8294400 and the next 0.
  GDisplayManager::changeMemorySize(getMemoryType(), -std::exchange(m_countedBytes, 0));
  if (m_overlay) m_overlay->invalidate();  // its pixels are gone
}

GOverlayImageGdi::GOverlayImageGdi(GOverlay* overlay, int width, int height) : GOverlayImage(overlay, width, height) {}
GOverlayImageGdi::~GOverlayImageGdi() = default;

int GOverlayImageGdi::getMemorySize() const {
  // Multiplied in 64 bits and then capped: 30000 x 30000 x 4 is 3600000000, more than an int
  // holds.
  return int(std::min<std::int64_t>(std::int64_t(getWidth()) * getHeight() * 4, std::numeric_limits<int>::max()));
}

bool GOverlayImageGdi::onChangeSize(int width, int height) {
  if (width == getWidth() && height == getHeight()) return false;
  // The old pixels have the old size, and new ones wait for the next allocate. If there were none,
  // release does nothing, and it is the true result that makes updateImageSize invalidate the
  // overlay.
  release();
  setWidth(width);
  setHeight(height);
  return true;
}

void GOverlayImageGdi::allocate() {
  if (isAllocated()) return;
  Owner<ARasterImage> image(new ARasterImage(getWidth(), getHeight()));
  // Checked before anything is counted or kept, so after a failure the picture is simply still
  // unallocated and a later call can try again.
  if (!image->getValid()) return dbgWarn(8, "GraphUtil/GOverlayImageGdi", "There is no memory for an overlay.");
  GOverlayImage::allocate();
  m_image = std::move(image);
}
void GOverlayImageGdi::release() {
  if (!isAllocated()) return;
  GOverlayImage::release();
  m_image = nullptr;
}

void GOverlayImageGdi::clean(GContext*, CRect const& rect, COLORREF color) {
  if (isAllocated()) m_image->clean(rect, true, color);
}
void GOverlayImageGdi::combineWithScreen(CRect const&, GRasterOperation) const {
  dbgWarn(8, "GraphUtil/GOverlayImageGdi", "Combine with screen operarion is not supported for this object.");
}
void GOverlayImageGdi::combineWithImage(ARasterImage* target, CRect const& rect, GRasterOperation) const {
  if (target && isAllocated()) target->combine(*m_image, rect);
}
void GOverlayImageGdi::dump(AString const& fileName) const {
  if (isAllocated()) m_image->save(fileName);
}
