#pragma once
#include "platform/gdi/Spans.h"
#include <new>
#include <pixman.h>
#include <span>

// What is behind a CRgn
namespace gfx {

// A set of pixels as rectangles, sorted by rows
class PixelSet {
public:
  PixelSet() { pixman_region32_init(&m_region); }
  explicit PixelSet(CRect const& rect);  // without area: empty
  explicit PixelSet(Runs const& runs);
  PixelSet(PixelSet const& other) : PixelSet() { *this = other; }
  PixelSet& operator=(PixelSet const& other) {
    needMemory(pixman_region32_copy(&m_region, &other.m_region));
    return *this;
  }
  ~PixelSet() { pixman_region32_fini(&m_region); }

  void combine(PixelSet const& other, RegionMode mode);
  CRect getBox() const;
  std::span<pixman_box32_t const> getRects() const;

private:
  static void needMemory(bool wasThere) {  // without it, pixman leaves an empty region
    if (!wasThere) throw std::bad_alloc();
  }
  pixman_region32_t m_region;
};

// Polygons keep their points: a region that is filled is mapped first and painted then, and most are only filled. All
// others are pixels.
struct Region {
  PixelSet getPixels(CRect const& box) const;  // those inside the box
  PixelSet getPixels() const;

  std::vector<CPoint> points;
  std::vector<int> counts;  // of each polygon. Empty: the region is its pixels
  PolyFillMode mode = WINDING;
  PixelSet pixels;
};

}
