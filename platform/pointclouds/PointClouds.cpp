/*
 * Filters points by planes and serves clouds from memory. PointCloudInMemory puts a large cloud
 * into a new order once, in its constructor; from then on the points are const and shared. An
 * iterator holds a share of them, a copy of the filter and a position of its own, so several can
 * read one cloud independently.
 */
#include "platform/pointclouds/PointClouds.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>
#include <random>

DEFINE_STORED_CLASS(MultiPlaneFilter) {
  list.base<AObject>();
  list.member("m_planes", &MultiPlaneFilter::m_planes);
}

MultiPlaneFilter::MultiPlaneFilter() = default;

Owner<MultiPlaneFilter> MultiPlaneFilter::createMultiPlaneFilter(Arr<SimplePlane> const& planes) {
  for (SimplePlane const& plane : planes) {
    for (int i = 0; i < 3; ++i)
      if (!std::isfinite(plane.point[i]) || !std::isfinite(plane.normal[i])) return nullptr;
    // With a zero normal, testPoint would compare 0 with 0 and the plane would keep every point.
    if (plane.normal.isZero()) return nullptr;
  }
  Owner<MultiPlaneFilter> filter(new MultiPlaneFilter);
  filter->m_planes = planes;
  return filter;
}

Arr<SimplePlane> const& MultiPlaneFilter::getPlanes() const { return m_planes; }

bool MultiPlaneFilter::testPoint(GColoredPoint const& point) const {
  bool isInside = true;  // no branch for each plane: clouds have millions of points
  for (SimplePlane const& plane : m_planes) {
    // Multiplying the depth by its own size keeps the sign and avoids a square root. A normal of
    // length 2 and a point 1e-9 outside give a depth of -2e-9, so -4e-18 is compared with -1e-18 *
    // 4: just kept.
    double const depth = plane.normal.dot(XYZ(point.x, point.y, point.z) - plane.point);  // times the normal's length
    isInside &= depth * std::abs(depth) >= -1e-18 * plane.normal.dot(plane.normal);  // false when it isn't a number
  }
  return isInside;
}

namespace gfx {
namespace {

class MemoryIterator : public IPointSetIterator {
public:
  MemoryIterator(std::shared_ptr<Arr<GColoredPoint> const> points, MultiPlaneFilter const& filter)
    : m_points(std::move(points)), m_filter(filter) {}

  int readPoints(GColoredPoint* points, int maxCount) override {
    int count = 0;
    // Rejected points are passed over within the same call, so with a positive maxCount a result
    // of 0 means the end of the cloud.
    for (; count < maxCount && m_next < m_points->size(); ++m_next)
      if (m_filter.testPoint((*m_points)[m_next])) points[count++] = (*m_points)[m_next];
    return count;
  }

private:
  std::shared_ptr<Arr<GColoredPoint> const> m_points;
  MultiPlaneFilter m_filter;
  int m_next = 0;
};

}

PointCloudInMemory::PointCloudInMemory(Arr<GColoredPoint> const& points, PointCloudColorEncoding encoding)
  : m_encoding(encoding) {
  // In rounds through the whole cloud, each with one point of every stretch: devices draw points faster when those that
  // follow each other lie close together.
  constexpr int alwaysReadWhole = 8192;
  auto const copy = std::make_shared<Arr<GColoredPoint>>(points);
  if (int const size = points.size(); size > alwaysReadWhole) {
    // Rounded up, so that a round has at most 8192 points: 20000 points give 19999 / 8192 + 1 = 3.
    int const stretch = (size - 1) / alwaysReadWhole + 1;
    Arr<GColoredPoint> shuffled(points);
    std::minstd_rand random;
    for (int i = 0; i < size; i += stretch)
      std::shuffle(shuffled.begin() + i, shuffled.begin() + std::min(i + stretch, size), random);
    int next = 0;
    for (int round = 0; round < stretch; ++round)
      for (int i = round; i < size; i += stretch) (*copy)[next++] = shuffled[i];
  }
  m_points = copy;
}

PointCloudColorEncoding PointCloudInMemory::getColorEncoding() const { return m_encoding; }

Owner<IPointSetIterator> PointCloudInMemory::createPointSetIterator(MultiPlaneFilter const& filter) {
  return Owner<IPointSetIterator>(new MemoryIterator(m_points, filter));
}

}
