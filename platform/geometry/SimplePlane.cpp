#include "platform/geometry/SimplePlane.h"
#include "platform/geometry/Trf.h"
#include <algorithm>
#include <cmath>

void SimplePlane::transform(Trf const& trf) {
  point = trf.transformPoint(point);

  // Cofactors turn a normal correctly under any transform. They shrink with the square of the scale, so they get a fair
  // size before they are made unit.
  XYZ const x = trf.getColumn(0), y = trf.getColumn(1), z = trf.getColumn(2);
  XYZ const turned = normal.x * y.cross(z) + normal.y * z.cross(x) + normal.z * x.cross(y);
  double const size = std::max({std::abs(turned.x), std::abs(turned.y), std::abs(turned.z)});
  double const side = x.cross(y).dot(z) < 0 ? -1 : 1;
  if (size > 0) normal = side / size * turned;
  normal.unit(&normal);
}
