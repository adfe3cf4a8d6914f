#pragma once
#include "platform/foundation/Arr.h"

class GEdge;

// Where a point of a face's boundary polygon comes from
struct TriInputEdgeSegOnFace {
  // The surface is degenerate here, as at the pole of a sphere: two edges meet in space, but not in (u, v). Points in
  // between close the gap. Along it u (isoCoord 0) or v (1) has one value.
  bool isSingular = false;
  int side = 0;  // of the edge on which the face lies
  GEdge const* edge = nullptr;
  int isoCoord = 0;
  double isoValue = 0;
  int edgeSegIdx = -1;  // counts the points of an edge, or of a gap
};

// For a triangulation that wants to know more than the points.
class TriInputBndInfo {
public:
  Arr<TriInputEdgeSegOnFace> m_triInputEdgeSegsOnFace;  // one a point
  bool m_hasSingularPoints = false;
};
