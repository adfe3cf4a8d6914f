/*
 * Clips points, lines, polylines and polygons against a set of half-spaces, and sorts boxes into
 * outside, cut or untouched. The planes lie in one flat array, a point on the plane followed by
 * its normal, which points to the side that is kept; depth measures along that normal, and the
 * clip methods build on its sign. The planes form a stack of levels: push and pop bracket a nested
 * coordinate system, and queries use the innermost level.
 */
#pragma once
#include "GraphUtil/Views/ClipInterface.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/SimplePlane.h"
#include <algorithm>
#include <cmath>

// Keeps what lies on the inner side of all its planes. Meshes stay whole.
class ClipPlanes : public ClipInterface {
public:
  explicit ClipPlanes(Arr<double[3]> const& planes) : m_levels{planes} {}
  // Two planes for each axis, facing each other: for x, one through low with normal (1, 0, 0) and
  // one through high with (-1, 0, 0).
  static Arr<double[3]> box(XYZ const& low, XYZ const& high) {
    Arr<double[3]> planes;
    for (int axis = 0; axis < 3; ++axis)
      for (int side : {1, -1}) {
        XYZ normal;
        normal[axis] = side;
        std::copy_n((side > 0 ? low : high).data(), 3, *planes.extend());
        std::copy_n(normal.data(), 3, *planes.extend());
      }
    return planes;
  }

  Owner<ClipInterface> clone() const override { return Owner<ClipInterface>(new ClipPlanes(*this)); }

  NodeClipStatus clipPoint(double const p[3]) const override {
    // The tolerance keeps points that rounding has put just outside a plane; findInside has none.
    for (int i = 0; i < numPlanes(); ++i)
      if (depth(i, XYZ(p)) < -1e-9) return Clip_Outside;
    return Clip_Untouched;
  }

  // On Clip_Outside nothing is written; otherwise each output that isn't null gets an entry, even
  // if the line is untouched. With range {10, 20} and the inside from 0.25 to 1, ranges gets
  // {12.5, 20}.
  NodeClipStatus clipLine(double const p0[3], double const p1[3], double const* range, Arr<double[3]>* starts,
                          Arr<double[3]>* ends, Arr<double[2]>* ranges) const override {
    double from, to;
    if (!findInside(XYZ(p0), XYZ(p1), &from, &to)) return Clip_Outside;
    double const* params = range ? range : unit;
    double const inside[2] = {std::lerp(params[0], params[1], from), std::lerp(params[0], params[1], to)};
    if (starts) append(at(p0, p1, from), starts);
    if (ends) append(at(p0, p1, to), ends);
    if (ranges) std::copy_n(inside, 2, *ranges->extend());
    return from == 0 && to == 1 ? Clip_Untouched : Clip_Cut;
  }

  NodeClipStatus clipPolyline(Arr<double[3]> const& points, double const* range, Arr<Arr<double[3]>>* pieces,
                              Arr<double[2]>* ranges, Arr<double[2]>* shares) const override {
    // Half-spaces meet in a convex region, so a polyline with all its points inside can't leave it
    // in between. No piece is written then.
    if (std::all_of(points.begin(), points.end(), [&](auto& p) { return clipPoint(p) != Clip_Outside; }))
      return Clip_Untouched;
    double const* params = range ? range : unit;
    bool goesOn = false, found = false;
    for (int i = 0; i + 1 < points.size(); ++i) {
      double from, to;
      bool const isInside = findInside(XYZ(points[i]), XYZ(points[i + 1]), &from, &to);
      found |= isInside;
      if (isInside && pieces && ranges && shares) {
        // Each segment has an equal share, whatever its length: with 3 points, the middle of the
        // second segment is (1 + 0.5) / 2 = 0.75.
        double const first = (i + from) / (points.size() - 1), last = (i + to) / (points.size() - 1);
        // The last piece is lengthened only if the previous segment was inside up to its end and
        // this one is from its start; otherwise a new piece begins.
        if (!goesOn || from > 0) {
          append(at(points[i], points[i + 1], from), pieces->extend());
          (*shares->extend())[0] = first;
          (*ranges->extend())[0] = std::lerp(params[0], params[1], first);
        }
        append(at(points[i], points[i + 1], to), &pieces->back());
        shares->back()[1] = last;
        ranges->back()[1] = std::lerp(params[0], params[1], last);
      }
      goesOn = isInside && to == 1;
    }
    return found ? Clip_Cut : Clip_Outside;
  }

  // Cuts by one plane after the other, each working on what the last one left. clipped is written
  // only on Clip_Cut, and a concave polygon that falls apart still comes out as one loop.
  NodeClipStatus clipPolygon(Arr<double[3]> const& points, Arr<double[3]>* clipped) const override {
    Arr<double[3]> left = points;
    for (int plane = 0; plane < numPlanes(); ++plane) {
      Arr<double[3]> const before = std::move(left);
      for (int i = 0; i < before.size(); ++i) {
        double const *a = before[i], *b = before[(i + 1) % before.size()];
        double const depthA = depth(plane, XYZ(a)), depthB = depth(plane, XYZ(b));
        if (depthA >= 0) append(XYZ(a), &left);
        // An edge that changes sides adds its crossing point: depths 1 and -3 put it at 1 / (1 +
        // 3) = 0.25 of the way from a to b.
        if ((depthA < 0) != (depthB < 0)) append(at(a, b, depthA / (depthA - depthB)), &left);
      }
    }
    if (left.empty()) return Clip_Outside;
    if (left == points) return Clip_Untouched;
    if (clipped) *clipped = left;
    return Clip_Cut;
  }

  NodeClipStatus clipPolymesh(FacetedTopology const&, Owner<FacetedTopology>*) const override { return Clip_Untouched; }

  NodeClipStatus checkNodeBox(Outline const& box) const override {
    bool isCut = false;
    for (int i = 0; i < numPlanes(); ++i) {
      int const side = bboxPositionWithRespectToPlane(box, getClipPlanes()[2 * i], getClipPlanes()[2 * i + 1]);
      if (side < 0) return Clip_Outside;
      isCut |= side == 0;
    }
    return isCut ? Clip_Cut : Clip_Untouched;
  }

  void setClipPlanes(Arr<double[3]> const& planes) override { m_levels.back() = planes; }
  Arr<double[3]> const& getClipPlanes() const override { return m_levels.back(); }
  // Starts from the model's planes, not from those of the level around it, so modelToLocal must
  // lead all the way from the model.
  void pushClipPlanes(Trf const& modelToLocal) override {
    m_levels.append(Arr<double[3]>(m_levels[0]));
    transformClipPlanes(modelToLocal);
  }
  void transformClipPlanes(Trf const& trf) override {
    for (int i = 0; i < numPlanes(); ++i) reinterpret_cast<SimplePlane&>(m_levels.back()[2 * i]).transform(trf);
  }
  // The model's own level stays, whatever the number of calls, so that getClipPlanes has something
  // to return.
  void popClipPlanes() override {
    if (m_levels.size() > 1) m_levels.removeLast();
  }

private:
  static constexpr double unit[2] = {0, 1};
  // Returns the ends themselves for 0 and 1, without rounding, so an uncut end equals the given
  // point.
  static XYZ at(double const* a, double const* b, double t) {
    return t == 0 ? XYZ(a) : t == 1 ? XYZ(b) : (1 - t) * XYZ(a) + t * XYZ(b);
  }
  static void append(XYZ const& p, Arr<double[3]>* points) { std::copy_n(p.data(), 3, *points->extend()); }

  int numPlanes() const { return getClipPlanes().size() / 2; }
  double depth(int plane, XYZ const& p) const {
    return (p - XYZ(getClipPlanes()[2 * plane])).dot(XYZ(getClipPlanes()[2 * plane + 1]));
  }
  // Narrows the stretch from 0 to 1 plane by plane: depths -1 and 3 raise from to 0.25, depths 3
  // and -1 lower to to 0.75. If from ends up beyond to, the line passes a corner of the region
  // without entering it.
  bool findInside(XYZ const& p0, XYZ const& p1, double* from, double* to) const {
    *from = 0;
    *to = 1;
    for (int i = 0; i < numPlanes(); ++i) {
      double const depth0 = depth(i, p0), depth1 = depth(i, p1);
      if (depth0 < 0 && depth1 < 0) return false;
      if (depth0 < 0) *from = std::max(*from, depth0 / (depth0 - depth1));
      if (depth1 < 0) *to = std::min(*to, depth0 / (depth0 - depth1));
    }
    return *from <= *to;
  }

  Arr<Arr<double[3]>> m_levels;  // the model's planes, then those of each nested level
};
