/*
 * Records the segments that a hatch emits, their total length and the number of polylines begun,
 * so that tests can compare them as numbers or as text.
 */
#pragma once
#include "GraphUtil/FillPatterns/AbstractGraphicsDrawer.h"
#include <sstream>
#include <vector>

// Collects what hatches draw.
struct HatchLines : AbstractGraphicsDrawer {
  int drawLineSegment(double const* from, double const* to) override {
    segments.push_back({XYZ(from), XYZ(to)});
    length += (segments.back().second - segments.back().first).length();
    return 0;
  }
  void startPolyline(double const* point, int numPoints) override {
    AbstractGraphicsDrawer::startPolyline(point, numPoints);
    ++numPolylines;
  }
  bool reflectUnderlay() const override { return isReflected; }
  // "0.25..0.5 1..1.5": along an axis, rounded
  std::string along(int axis) const {
    std::ostringstream text;
    for (auto const& [from, to] : segments)
      text << (text.tellp() ? " " : "") << rounded(from[axis]) << ".." << rounded(to[axis]);
    return text.str();
  }
  // Rounds to six decimals, so 0.2499999999 prints as 0.25. Adding 0.0 turns a negative zero into
  // a plain one, which would otherwise print as -0.
  static double rounded(double x) { return std::round(x * 1e6) / 1e6 + 0.0; }
  std::vector<std::pair<XYZ, XYZ>> segments;
  double length = 0;
  int numPolylines = 0;
  bool isReflected = false;
};
