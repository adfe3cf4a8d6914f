#include "GraphUtil/Contexts/GContextUtil.h"
#include "platform/foundation/Vec.h"
#include <algorithm>

void GContextUtil::getPointOnPlane(double const* normal, double d, double* point) {
  int const axis = vecMaxCompIdx(normal);
  double const distance = -d / normal[axis];
  std::fill_n(point, 3, 0.0);
  point[axis] = distance;
}
