#include "GraphUtil/Views/BoxToPage.h"
#include "platform/geometry/Trf4.h"
#include <cmath>

namespace {

struct Factors {  // coordinate = axes * point + origin
  double axes[3], origin;
};

// All three stages at once. sign: what becomes of each number before it counts
template<class Sign>
Factors concatRow(int row, Trf const& localToGlobal, Trf4 const& globalToProj, Trf const& projToPage, Sign sign) {
  Factors out = {{}, sign(projToPage.t[row])};
  for (int i = 0; i < 3; ++i) out.axes[i] = sign(projToPage.m[row][i]);
  auto const append = [&](auto const& matrix, auto const& translation) {
    Factors const last = out;
    for (int i = 0; i < 3; ++i) {
      out.axes[i] = 0;
      for (int j = 0; j < 3; ++j) out.axes[i] += last.axes[j] * sign(matrix[j][i]);
      out.origin += last.axes[i] * sign(translation(i));
    }
  };
  append(globalToProj.m, [&](int i) { return globalToProj.m[i][3]; });
  append(localToGlobal.m, [&](int i) { return localToGlobal.t[i]; });
  return out;
}

}

BoxToPage::BoxToPage(Trf const& localToGlobal, Trf4 const& globalToProj, Trf const& projToPage) {
  constexpr double farthest = 1e10;  // page units; so far away the stages round by less than a third of the error
  if (!globalToProj.isAffine()) return;
  double reach = HUGE_VAL;
  for (int row : {0, 1}) {
    Factors const center = concatRow(row, localToGlobal, globalToProj, projToPage, [](double x) { return x; }),
                  // each stage puts a box around the turned one, so that it grows
        size = concatRow(row, localToGlobal, globalToProj, projToPage, [](double x) { return std::abs(x); });
    m_rows[row] = {0.5 * XYZ(center.axes), 0.5 * XYZ(size.axes), center.origin};
    reach = std::min(reach, (farthest - size.origin) / (size.axes[0] + size.axes[1] + size.axes[2]));
  }
  m_reach = reach;
}
