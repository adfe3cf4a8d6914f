#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Owner.h"
#include <cstdint>

class FacetedTopology;
class Outline;
struct Trf;

enum NodeClipStatus : std::int32_t { Clip_Untouched = 0, Clip_Cut = 1, Clip_Outside = INT32_MIN };

// What of the model a view shows: the application cuts geometry, in the local coordinates that the view is in. Planes
// travel as pairs: a point of the plane, then its unit normal, which points into the part that is kept.
class ClipInterface {
public:
  virtual ~ClipInterface() = default;
  virtual Owner<ClipInterface> clone() const = 0;

  // Every output may be null. Untouched: the caller goes on with what it has; only clipLine fills its outputs then,
  // too. Outside: nothing is drawn.
  virtual NodeClipStatus clipPoint(double const p[3]) const = 0;
  // range: the curve parameters at both ends, or null. Kept pieces in order: starts[i], ends[i], ranges[i]. The three
  // arrays have one length.
  virtual NodeClipStatus clipLine(double const p0[3], double const p1[3], double const* range, Arr<double[3]>* starts,
                                  Arr<double[3]>* ends, Arr<double[2]>* ranges) const = 0;
  // ranges: each piece's own curve parameters; shares: its place in the whole polyline, from 0 to 1.
  virtual NodeClipStatus clipPolyline(Arr<double[3]> const& points, double const* range, Arr<Arr<double[3]>>* pieces,
                                      Arr<double[2]>* ranges, Arr<double[2]>* shares) const = 0;
  // points: a closed polygon. One polygon comes out
  virtual NodeClipStatus clipPolygon(Arr<double[3]> const& points, Arr<double[3]>* clipped) const = 0;
  virtual NodeClipStatus clipPolymesh(FacetedTopology const& mesh, Owner<FacetedTopology>* clipped) const = 0;
  // Only Clip_Outside matters: the element or cloud is skipped
  virtual NodeClipStatus checkNodeBox(Outline const& box) const = 0;

  virtual void setClipPlanes(Arr<double[3]> const& planes) = 0;  // in model coordinates
  virtual Arr<double[3]> const& getClipPlanes() const = 0;       // in the current local coordinates
  // They follow the view into instances and out again.
  // This one keeps the current planes; the new ones are the MODEL planes mapped by it.
  virtual void pushClipPlanes(Trf const& modelToLocal) = 0;
  virtual void transformClipPlanes(Trf const& trf) = 0;  // maps the current planes
  virtual void popClipPlanes() = 0;                      // back to the planes before the matching push
};
