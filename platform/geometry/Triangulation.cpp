/*
 * Cuts polygons with holes into triangles with the GLU tessellator, which reports through
 * callbacks. triangulate feeds it the loops one after the other, with point indices as vertex
 * data; the callbacks gather corners, crossings and errors in one Triangulation, whose address
 * travels as polygon data. No winding rule is set, so GLU's default, odd, decides what is inside:
 * a loop within another is a hole whichever way it runs.
 */
#include "platform/foundation/Arr.h"
#include "platform/geometry/Polygon.h"
#include <GL/glu.h>
#include <cmath>
#include <memory>

namespace {

struct Triangulation {
  Arr<double[2]> const& points;
  Arr<gfx::Crossing>* crossings;
  Arr<int[3]> triangles;
  int corner = 0;  // of the next triangle
  bool fails = false;
};

// Null means none to the tessellator.
int asIndex(void* data) { return int(reinterpret_cast<std::intptr_t>(data)) - 1; }
void* asData(int index) { return reinterpret_cast<void*>(std::intptr_t(index) + 1); }

void addCorner(void* index, void* result) {
  auto& r = *static_cast<Triangulation*>(result);
  if (r.corner == 0) r.triangles.extend();
  r.triangles.back()[r.corner] = asIndex(index);
  r.corner = (r.corner + 1) % 3;
}

// The tessellator asks for a new point where edges meet. Where loops only touch it is one of their own.
void meet(double at[3], void* neighbors[4], float weights[4], void** index, void* result) {
  auto& r = *static_cast<Triangulation*>(result);
  gfx::Crossing crossing{};
  for (int i = 0; i < 4 && neighbors[i]; ++i) {
    int const neighbor = asIndex(neighbors[i]);
    // Indices from points.size() up are earlier crossings, which have no entry in points.
    if (neighbor < r.points.size() && r.points[neighbor][0] == at[0] && r.points[neighbor][1] == at[1]) {
      *index = neighbors[i];
      return;
    }
    crossing.points[i] = neighbor;
    crossing.shares[i] = weights[i];
  }
  *index = neighbors[0];
  if (!r.crossings) {
    r.fails = true;
    return;
  }
  *index = asData(r.points.size() + r.crossings->size());
  // Appended after its index is taken from size(): with 8 points the first crossing is 8, the
  // second 9.
  r.crossings->append(crossing);
}

void fail(GLenum, void* result) { static_cast<Triangulation*>(result)->fails = true; }
void keepTrianglesPlain(GLboolean) {}  // else they come as fans and strips

template<class F> void setCallback(GLUtesselator* tess, GLenum which, F* callback) {
  gluTessCallback(tess, which, reinterpret_cast<_GLUfuncptr>(callback));
}

}

namespace gfx {

Arr<int[3]> triangulate(Arr<int> const& loopSizes, Arr<double[2]> const& points, Arr<Crossing>* crossings) {
  // Before the check below, so that an early return leaves no old crossings behind.
  if (crossings) crossings->clear();
  for (double const(&point)[2] : points)
    if (!std::isfinite(point[0]) || !std::isfinite(point[1])) return {};  // the tessellator doesn't survive it
  Triangulation result{points, crossings, {}};
  std::unique_ptr<GLUtesselator, void (*)(GLUtesselator*)> const tess(gluNewTess(), gluDeleteTess);
  setCallback(tess.get(), GLU_TESS_VERTEX_DATA, addCorner);
  setCallback(tess.get(), GLU_TESS_COMBINE_DATA, meet);
  setCallback(tess.get(), GLU_TESS_ERROR_DATA, fail);
  setCallback(tess.get(), GLU_TESS_EDGE_FLAG, keepTrianglesPlain);
  // Fixes the plane as XY, seen from above; without it GLU would work out a normal from the
  // points.
  gluTessNormal(tess.get(), 0, 0, 1);

  gluTessBeginPolygon(tess.get(), &result);
  int first = 0;
  for (int size : loopSizes) {
    gluTessBeginContour(tess.get());
    for (int i = first; i < first + size; ++i) {
      double at[3] = {points[i][0], points[i][1], 0};
      gluTessVertex(tess.get(), at, asData(i));
    }
    gluTessEndContour(tess.get());
    first += size;
  }
  gluTessEndPolygon(tess.get());
  if (result.fails) return {};

  // The tessellator's triangles run counterclockwise whatever the loops do. If the first loop runs
  // clockwise, two corners of each are swapped to follow it.
  Arr<double[2]> outer(points);
  outer.resize(loopSizes.empty() ? 0 : loopSizes[0]);
  if (isPolygonClockwise(outer))
    for (int(&triangle)[3] : result.triangles) std::swap(triangle[1], triangle[2]);
  return std::move(result.triangles);
}

}
