/*
 * Keeps regions either as pixman rectangles or as polygon outlines, which become pixels when they
 * are asked for. A Region with empty counts is a pixel set, any other a polygon. CRgn owns one
 * Region or none, and CombineRgn turns both sides into pixels and puts a new pixel set in place of
 * its own. Small polygon regions leave their memory to the next one of the same thread.
 */
#include "platform/gdi/RegionPixels.h"

namespace gfx {

PixelSet::PixelSet(CRect const& rect) : PixelSet() {
  pixman_box32_t const box{rect.left, rect.top, rect.right, rect.bottom};
  if (!rect.IsRectEmpty()) pixman_region32_init_with_extents(&m_region, &box);
}

PixelSet::PixelSet(Runs const& runs) {
  std::vector<pixman_box32_t> boxes;
  boxes.reserve(runs.size());
  for (Run const& run : runs) boxes.push_back({run.left, run.row, run.right, run.row + 1});
  needMemory(pixman_region32_init_rects(&m_region, boxes.data(), int(boxes.size())));
}

void PixelSet::combine(PixelSet const& other, RegionMode mode) {
  auto const operation = mode == RGN_AND  ? pixman_region32_intersect
                         : mode == RGN_OR ? pixman_region32_union
                                          : pixman_region32_subtract;
  needMemory(operation(&m_region, &m_region, &other.m_region));
}

CRect PixelSet::getBox() const {
  pixman_box32_t const& box = *pixman_region32_extents(&m_region);
  // The box pixman keeps for an empty region may still have corners other than 0, so emptiness is
  // tested by the rectangles.
  return getRects().empty() ? CRect() : CRect{box.x1, box.y1, box.x2, box.y2};
}

// The span points into the memory of m_region and holds only until this set changes or is
// destroyed.
std::span<pixman_box32_t const> PixelSet::getRects() const {
  int count = 0;
  pixman_box32_t const* const rects = pixman_region32_rectangles(&m_region, &count);
  return {rects, std::size_t(count)};
}

// No bitmap reaches further, and a polygon needs memory for each of its rows.
constexpr CRect polygonLimits{-(1 << 18), -(1 << 18), 1 << 18, 1 << 18};

PixelSet Region::getPixels(CRect const& box) const {
  if (counts.empty()) {
    PixelSet result(box);
    result.combine(pixels, RGN_AND);
    return result;
  }
  Runs runs;
  CRect cut;
  if (cut.IntersectRect(box, polygonLimits)) addArea(runs, points.data(), counts.data(), int(counts.size()), mode, cut);
  return PixelSet(runs);
}

PixelSet Region::getPixels() const { return counts.empty() ? pixels : getPixels(polygonLimits); }

}

CRgn::CRgn() = default;

CRgn::CRgn(CRect const& rect) : m_region(new gfx::Region) {
  m_region->pixels = gfx::PixelSet(CRect{std::min(rect.left, rect.right), std::min(rect.top, rect.bottom),
                                         std::max(rect.left, rect.right), std::max(rect.top, rect.bottom)});
}

// A view makes and fills one polygon after the other, so the next region takes over the memory of the last.
namespace {

constinit thread_local bool isThreadEnding = false;  // static regions go later than the spare one
struct Spare {
  ~Spare() { isThreadEnding = true; }
  std::unique_ptr<gfx::Region> region;
};
thread_local Spare spare;

std::unique_ptr<gfx::Region> makeRegion() {
  if (isThreadEnding || !spare.region) return std::make_unique<gfx::Region>();
  // Clearing keeps the memory of both vectors. The mode of the last polygon stays, so the caller
  // must set it.
  spare.region->points.clear();
  spare.region->counts.clear();
  return std::move(spare.region);
}

}

CRgn::~CRgn() {
  bool const isPolygon = m_region && !m_region->counts.empty();
  // Larger vectors are freed, so that one big polygon doesn't hold its memory while the thread
  // runs.
  if (isPolygon && !isThreadEnding && m_region->points.capacity() + m_region->counts.capacity() <= 1024)
    spare.region = std::move(m_region);
}

CRgn::CRgn(CPoint const* points, int const* counts, int polygons, PolyFillMode mode) : m_region(makeRegion()) {
  // Polygons with fewer than 3 points are left out, but their points are still stepped over:
  // counts of 4, 2, 3 keep points 0 to 3 and 6 to 8. If none is left, counts stays empty and the
  // region is read as a pixel set.
  for (int i = 0; i < polygons; points += std::max(counts[i++], 0))
    if (counts[i] > 2) {
      m_region->points.insert(m_region->points.end(), points, points + counts[i]);
      m_region->counts.push_back(counts[i]);
    }
  m_region->mode = mode;
}

CRgn::CRgn(CRgn const& other) : m_region(other.m_region ? new gfx::Region(*other.m_region) : nullptr) {}
CRgn::CRgn(CRgn&& other) noexcept = default;

// The copy is made in the parameter, so assigning a region to itself works, and the old Region
// goes when the parameter does.
CRgn& CRgn::operator=(CRgn other) noexcept {
  m_region.swap(other.m_region);
  return *this;
}

bool CRgn::CombineRgn(CRgn const& other, RegionMode mode) {
  if (!m_region || !other.m_region) {
    m_region.reset();
    return false;
  }
  // Large polygons take long: of the second one only the part that matters is looked at.
  gfx::Region const *first = m_region.get(), *second = other.m_region.get();
  // An intersection is the same either way round, so a pixel set goes first and its box limits the
  // work on the polygon.
  if (mode == RGN_AND && second->counts.empty()) std::swap(first, second);
  auto result = std::make_unique<gfx::Region>();
  result->pixels = first->getPixels();
  // A union needs all of the second region. In the other modes its pixels outside the first one's
  // box change nothing. The old region is replaced only after this, so other may be this same
  // object.
  result->pixels.combine(mode == RGN_OR ? second->getPixels() : second->getPixels(result->pixels.getBox()), mode);
  m_region = std::move(result);
  return true;
}

bool CRgn::isEmpty() const { return !m_region || m_region->getPixels().getRects().empty(); }
CRect CRgn::GetRgnBox() const { return m_region ? m_region->getPixels().getBox() : CRect(); }
