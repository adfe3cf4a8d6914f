#include "platform/numerics/HermitePiece.h"
#include "platform/numerics/Roots.h"
#include <cmath>

namespace gfx {

void HermitePiece::getDerivative(double c[3]) const {
  double const climb = 6 * (end - start);
  c[0] = startTangent;
  c[1] = climb - 4 * startTangent - 2 * endTangent;
  c[2] = 3 * (startTangent + endTangent) - climb;
}

int HermitePiece::findExtremes(double t[2]) const {
  double derivative[3], roots[2];
  getDerivative(derivative);
  int count = 0;
  for (int i = 0, n = quadraticEqnRoots(derivative, roots); i < n; ++i)
    if (std::abs(roots[i] - 0.5) < 0.499999999) t[count++] = roots[i];
  return count;
}

}
