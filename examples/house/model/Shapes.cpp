/*
 * Turns the flat shapes of the house into curves of a group. Each curve is built at z = 0 in the
 * shape's own coordinates, then moved to its place, given its style and attached.
 */
#include "examples/house/model/Shapes.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include <numbers>

static void add(GGroup& group, GCurve* curve, Trf const& place, ElementId style) {
  curve->transform(place, nullptr);
  curve->setGStyleId(style);
  group.attachSubNode(curve, -1);
}

static void addLine(GGroup& group, double x0, double y0, double x1, double y1, Trf const& place, ElementId style) {
  XYZ const ends[2] = {{x0, y0, 0}, {x1, y1, 0}};
  add(group, new GLine(ends, -1), place, style);
}

void draw(GGroup& group, std::span<Shape const> shapes, Trf const& place, ElementId style) {
  for (auto const& [kind, a, b, c, d, radius] : shapes) {
    switch (kind) {
    case Shape::Line: addLine(group, a, b, c, d, place, style); break;
    case Shape::Box:
      // Four separate lines, each starting where the last one ended, so the outline closes at (a,
      // b).
      addLine(group, a, b, c, b, place, style);
      addLine(group, c, b, c, d, place, style);
      addLine(group, c, d, a, d, place, style);
      addLine(group, a, d, a, b, place, style);
      break;
    case Shape::Arc: {
      // Angles count from the x axis towards y, and degrees become radians: 0 to 90 gives 0 to pi
      // / 2, a circle 0 to 2 pi.
      XYZ const axes[2] = {{1, 0, 0}, {0, 1, 0}};
      double const range[2] = {c * std::numbers::pi / 180, d * std::numbers::pi / 180};
      add(group, new GArc(XYZ(a, b, 0), radius, axes, range, -1), place, style);
      break;
    }
    }
  }
}
