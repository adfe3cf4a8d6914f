/*
 * Filters drawing calls through a clip interface and passes what remains to the owner output. The
 * draw methods go by the status the interface returns: what is outside is dropped, what is
 * untouched mostly goes on as the caller gave it, and otherwise the pieces that the interface
 * wrote are drawn. Points, boxes, bitmaps and point clouds are kept or dropped whole, while lines,
 * polylines, filled polygons, regions and meshes can be cut. A substitute interface that cuts
 * nothing serves when none was given.
 */
#include "GraphUtil/Views/GViewModelClipper.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Reused.h"

using gfx::Reused;

namespace {

// Takes the place of a missing clip interface.
class Unclipped : public ClipInterface {
public:
  Owner<ClipInterface> clone() const override { return Owner<ClipInterface>(new Unclipped); }
  NodeClipStatus clipPoint(double const*) const override { return Clip_Untouched; }
  NodeClipStatus clipLine(double const p0[3], double const p1[3], double const* range, Arr<double[3]>* starts,
                          Arr<double[3]>* ends, Arr<double[2]>* ranges) const override {
    // drawLine draws from these lists even when the status is untouched, so the whole line has to
    // be entered as one piece; otherwise it would vanish. A null range becomes the default
    // parameters.
    if (starts) std::copy_n(p0, 3, *starts->extend());
    if (ends) std::copy_n(p1, 3, *ends->extend());
    if (ranges) std::copy_n(range ? range : GOutput::getDefParams(), 2, *ranges->extend());
    return Clip_Untouched;
  }
  NodeClipStatus clipPolyline(Arr<double[3]> const&, double const*, Arr<Arr<double[3]>>*, Arr<double[2]>*,
                              Arr<double[2]>*) const override {
    return Clip_Untouched;
  }
  NodeClipStatus clipPolygon(Arr<double[3]> const&, Arr<double[3]>*) const override { return Clip_Untouched; }
  NodeClipStatus clipPolymesh(FacetedTopology const&, Owner<FacetedTopology>*) const override { return Clip_Untouched; }
  NodeClipStatus checkNodeBox(Outline const&) const override { return Clip_Untouched; }
  void setClipPlanes(Arr<double[3]> const&) override {}
  Arr<double[3]> const& getClipPlanes() const override { return m_noPlanes; }
  void pushClipPlanes(Trf const&) override {}
  void transformClipPlanes(Trf const&) override {}
  void popClipPlanes() override {}
private:
  // Stays empty, since setClipPlanes ignores its input. It is a member because getClipPlanes hands
  // out a reference to it.
  Arr<double[3]> m_noPlanes;
};

// Parallel lists: entry i of each belongs to piece i, so they are emptied together.
struct LinePieces {
  Arr<double[3]> starts, ends;
  Arr<double[2]> ranges;
  void clear() {
    starts.clear();
    ends.clear();
    ranges.clear();
  }
};

struct PolylinePieces {
  Arr<Arr<double[3]>> points;
  Arr<double[2]> ranges, shares;
  void clear() {
    points.clear();
    ranges.clear();
    shares.clear();
  }
};

struct Region {
  Arr<int> loopSizes;
  Arr<double[3]> points, loop, clipped;
  void clear() {
    loopSizes.clear();
    points.clear();
    loop.clear();
    clipped.clear();
  }
};

}

GViewModelClipper::GViewModelClipper(Arr<double[3]> const& planes, ClipInterface* clip)
  : m_frustumPlanes(planes), m_clip(clip) {
  if (m_clip) return;
  dbgCrash("GraphUtil/GView");
  // The draw methods use m_clip without a test, so the replacement has to be in place before the
  // constructor ends.
  m_clip = new Unclipped;
}

// release hands the clone to the other constructor, which makes it this object's own. With a
// shared interface, planes pushed through one clipper would also change the other.
GViewModelClipper::GViewModelClipper(GViewModelClipper const& other)
  : GViewModelClipper(other.m_frustumPlanes, other.m_clip->clone().release()) {}

void GViewModelClipper::drawPoint(double const* p) {
  if (m_clip->clipPoint(p) != Clip_Outside) getOwnerOutput()->drawPoint(p);
}

void GViewModelClipper::drawOutline(Outline const& box) {
  if (m_clip->checkNodeBox(box) != Clip_Outside) getOwnerOutput()->drawOutline(box);
}

void GViewModelClipper::drawBitmap(GContextBitmapDrawInfo const& info) {
  // Only the position counts: when that point is outside, the bitmap is dropped whole, even if its
  // picture would reach in.
  if (m_clip->clipPoint(info.getPosition().data()) != Clip_Outside) getOwnerOutput()->drawBitmap(info);
}

void GViewModelClipper::drawPointCloud(GContextPointCloudDrawInfo const& info) {
  if (m_clip->checkNodeBox(info.outline) != Clip_Outside) getOwnerOutput()->drawPointCloud(info);
}

void GViewModelClipper::drawPolymesh(GFacetedTopology const* mesh) {
  Owner<FacetedTopology> clipped;
  NodeClipStatus const status = m_clip->clipPolymesh(mesh->getFacetedTopology(), &clipped);
  if (status == Clip_Outside) return;
  // The original also goes out when the status speaks of a cut but no mesh was written.
  if (status == Clip_Untouched || !clipped) return getOwnerOutput()->drawPolymesh(mesh);
  GFacetedTopologyRaw const part(clipped.get(), mesh->isTwoSided(), nullptr, nullptr);
  getOwnerOutput()->drawPolymesh(&part);
}

void GViewModelClipper::drawLine(double const* p0, double const* p1, double const* params) {
  Reused<LinePieces> pieces;
  if (m_clip->clipLine(p0, p1, params, &pieces->starts, &pieces->ends, &pieces->ranges) == Clip_Outside) return;
  int const count = pieces->starts.size();
  // The lists are read with the same index, so when their counts differ nothing is drawn.
  if (pieces->ends.size() != count || pieces->ranges.size() != count) return;
  for (int i = 0; i < count; ++i) getOwnerOutput()->drawLine(pieces->starts[i], pieces->ends[i], pieces->ranges[i]);
}

void GViewModelClipper::drawPolyline(Arr<double[3]> const& points, double const* params, double const* range,
                                     bool filled) {
  if (points.size() < 2) return;
  // Two points take the path of a line, even with filled set, and range isn't passed on.
  if (points.size() == 2) return drawLine(points[0], points[1], params);

  if (filled) {
    Reused<Arr<double[3]>> clipped;
    NodeClipStatus const status = m_clip->clipPolygon(points, &*clipped);
    if (status != Clip_Outside)
      getOwnerOutput()->drawPolyline(status == Clip_Untouched ? points : *clipped, nullptr, getDefParams(), true);
    return;
  }

  Reused<PolylinePieces> pieces;
  NodeClipStatus const status = m_clip->clipPolyline(points, params, &pieces->points, &pieces->ranges, &pieces->shares);
  if (status == Clip_Outside) return;
  if (status == Clip_Untouched) return getOwnerOutput()->drawPolyline(points, params, range, false);
  int const count = pieces->points.size();
  if (pieces->ranges.size() != count || pieces->shares.size() != count) return;
  // Each piece takes its entry of ranges as params and its entry of shares as range. Three pieces
  // go out in the order 2, 1, 0.
  for (int i = count - 1; i >= 0; --i)
    getOwnerOutput()->drawPolyline(pieces->points[i], pieces->ranges[i], pieces->shares[i], false);
}

void GViewModelClipper::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  Reused<Region> kept;
  int first = 0;
  for (int const size : loopSizes) {
    if (size <= 0) continue;
    kept->loop.clear();
    kept->clipped.clear();
    std::copy_n(points[first], 3 * size, *kept->loop.extend(size));
    // The loops lie one after another in points. first moves on before the status is looked at, so
    // a dropped loop doesn't shift the next: with sizes 4, 0 and 3 the last loop starts at point
    // 4.
    first += size;
    NodeClipStatus const status = m_clip->clipPolygon(kept->loop, &kept->clipped);
    if (status == Clip_Outside) continue;
    Arr<double[3]> const& loop = status == Clip_Untouched ? kept->loop : kept->clipped;
    // Cutting can change the number of points, so the sizes are counted anew: if a loop of 4 is
    // cut to 5 points and one of 3 is outside, the only size is 5.
    kept->loopSizes.append(loop.size());
    kept->points.append(loop);
  }
  if (!kept->loopSizes.empty()) getOwnerOutput()->drawRegion(kept->loopSizes, kept->points);
}
