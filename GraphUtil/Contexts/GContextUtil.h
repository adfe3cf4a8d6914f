#pragma once

struct CPoint;
struct CRect;
struct Outline2d;
template<class T> class Arr;

// What the contexts share in drawing to a page.
class GContextUtil {
public:
  // Clipping keeps devices from receiving coordinates far outside what they can draw. Polygons are closed, their first point isn't repeated.

  // Cuts the segment to the box. A moved end lies at z = 0. False when nothing lies in the box; the ends may have moved all the same.
  static bool clippedLine(Outline2d const& box, double* p0, double* p1);
  // The part inside the rectangle, whose corners come in any order, after it grew by margin on every side. False when nothing is left.
  static bool clipPolygon(CRect const& rect, Arr<CPoint> const& in, Arr<CPoint>* out, int margin);
  static bool clipPolygonDouble(Outline2d const& box, Arr<double[3]> const& in, Arr<double[3]>* out, double margin);   // an empty box leaves out as it is

  // A point of the plane of all p with normal . p + d = 0: on the axis that the normal, of any length, follows most.
  static void getPointOnPlane(double const* normal, double d, double* point);
};
