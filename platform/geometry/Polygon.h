#pragma once
#include "platform/geometry/XYZ.h"
template<class T> class Arr;
struct Outline2d;

// Closed polygons, the first point not repeated; x to the right, y up.
void makeVec2dPolyFromInt(Arr<int[2]> const& in, Arr<double[2]>* out);
bool isPolygonClockwise(Arr<double[2]> const& polygon);  // false for an area of 0
bool isPolygonClockwise(Arr<UV> const& polygon);
// Even-odd. Lower and left edges are inside, upper and right ones outside
bool pntInsidePolygon(double const* p, Arr<UV> const& polygon);
// Edges that cross or touch. Neighbours may run straight on, but not back
bool polygonSelfIntersects(Arr<double[2]> const& polygon);
// Every edge moved by dist to its left: INWARDS for a counter-clockwise polygon. Corners stay sharp.
// False for an edge without length, or one that turns back.
bool offsetPolygon(Arr<double[2]> const& in, double dist, Arr<double[2]>* out);
// They share at least a point
bool lineSegmentOverlapsBoxIn2D(double const* p0, double const* p1, Outline2d const& box);
namespace gfx {
// Edges cross or touch, or one lies inside the other
bool polygonsOverlap(Arr<double[2]> const& a, Arr<double[2]> const& b);

// Triangles that fill loops: the first loopSizes[0] points are the first loop, and so on. A loop inside another is a
// hole. The triangles consist of indices of points and turn like the first loop. Some may have no area: they keep
// neighbours without cracks. None when a point is nowhere. Where loops cross, what lies inside an odd number of them is
// filled, and needs new points: these are told, and count on from the given ones. Without crossings, there are no
// triangles then.
struct Crossing {  // each point's part in its place, also of former crossings
  int points[4];
  float shares[4];
};
Arr<int[3]> triangulate(Arr<int> const& loopSizes, Arr<double[2]> const& points, Arr<Crossing>* crossings = nullptr);
}
