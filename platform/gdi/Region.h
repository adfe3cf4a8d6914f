#pragma once
#include "platform/gdi/Rect.h"
#include <memory>

enum PolyFillMode : int { ALTERNATE = 1, WINDING = 2 };
enum RegionMode : int { RGN_AND = 1, RGN_OR = 2, RGN_DIFF = 4 };

namespace gfx {
struct Device;
struct Region;
}

// A set of pixels, or no region at all. The two differ: "no region" as a clip region means no clipping, an empty one
// that nothing is visible.
class CRgn {
public:
  CRgn();                            // no region
  explicit CRgn(CRect const& rect);  // corners in any order; without area: an empty region
  // counts[k] points for polygon k; fewer than 3 enclose nothing
  CRgn(CPoint const* points, int const* counts, int polygons, PolyFillMode mode);
  CRgn(CRgn const& other);
  CRgn(CRgn&& other) noexcept;
  CRgn& operator=(CRgn other) noexcept;
  ~CRgn();

  explicit operator bool() const { return m_region != nullptr; }

  // Common part, union, or this without the other. False, and no region, when one of the two is none.
  bool CombineRgn(CRgn const& other, RegionMode mode);
  bool isEmpty() const;     // also without a region
  CRect GetRgnBox() const;  // smallest rectangle around it; all 0 when empty

private:
  friend class CDC;
  friend struct gfx::Device;
  std::unique_ptr<gfx::Region> m_region;
};
