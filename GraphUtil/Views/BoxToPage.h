#pragma once
#include "platform/geometry/Outline.h"
#include <algorithm>

struct Trf;
struct Trf4;

// Finds what an element's box covers of the page in parallel views. GView::localToPage is exact but takes the corners
// through every stage, which is slow for a million elements; this is for those where a hair's breadth doesn't matter.
class BoxToPage {
public:
  static constexpr double error = 1e-4;  // at most, in page units
  struct Range {
    double from, to;
  };

  BoxToPage() = default;  // takes no box
  BoxToPage(Trf const& localToGlobal, Trf4 const& globalToProj, Trf const& projToPage);

  // Boxes aren't empty. False: it is too far away, or the view isn't of that kind.
  bool takes(Outline const& box) const {
    return std::min({box[0].x, box[0].y, box[0].z}) >= -m_reach && std::max({box[1].x, box[1].y, box[1].z}) <= m_reach;
  }
  Range find(int axis, Outline const& box) const {  // 0: x, 1: y
    Row const& row = m_rows[axis];
    double const center = row.center.dot(box[0] + box[1]) + row.origin, halfSize = row.halfSize.dot(box[1] - box[0]);
    return {center - halfSize, center + halfSize};
  }

private:
  struct Row {
    XYZ center, halfSize;  // factors for the sum and the difference of the corners
    double origin = 0;
  };
  Row m_rows[2];
  double m_reach = -1;  // local coordinates beyond it lose too many digits
};
