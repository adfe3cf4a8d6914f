#pragma once
#include "GNodes/Tree/GGroup.h"
#include "platform/geometry/Trf.h"
#include <span>

// Everything in the house is made of these, in feet.
struct Shape {
  enum Kind { Line, Box, Arc } kind;
  double a, b, c, d;  // Line, Box: from (a, b) to (c, d). Arc: centre (a, b), from c to d degrees, counter-clockwise
  double radius = 0;
};
constexpr Shape line(double x0, double y0, double x1, double y1) { return {Shape::Line, x0, y0, x1, y1}; }
constexpr Shape box(double x0, double y0, double x1, double y1) { return {Shape::Box, x0, y0, x1, y1}; }
constexpr Shape arc(double x, double y, double radius, double from, double to) {
  return {Shape::Arc, x, y, from, to, radius};
}
constexpr Shape circle(double x, double y, double radius) { return arc(x, y, radius, 0, 360); }

// Adds them to an element as lines and arcs, moved to their place and drawn in the style.
void draw(GGroup& group, std::span<Shape const> shapes, Trf const& place, ElementId style);
