#pragma once
#include "platform/foundation/Arr.h"

class FacetedTopology;
class GView;

// How the boundary and the silhouettes of a mesh become polylines.
namespace gfx {

// Joins edges where two of them meet. A chain ends where there is no other edge, or more than one.
class EdgeChains {
public:
  struct Edge {
    int ends[2];  // points of the mesh, the lower one first
    double normal[3] = {};
    int neighbors[2] = {-1, -1};  // at the two ends
    bool isUsed = false;
  };
  void add(Edge const& edge);
  // Open chains come first, then closed ones, whose first point is also the last, then single edges. normals: one for
  // each edge; may be null
  void join(FacetedTopology const& mesh, Arr<Arr<double[3]>>* lines, Arr<Arr<double[3]>>* normals);

private:
  void findNeighbors();
  Arr<Edge> m_edges;
};

// Dashes look right along lines that begin at the same end in every view, don't lie on each other, and have no corners.
// Makes such lines of the boundary, for a parallel view. pattern: the lengths of dashes and gaps, or null. Of them,
// only findPatternLength matters.
double findPatternLength(Arr<double> const* pattern);
void arrangeForLinePattern(GView const& view, Arr<double> const* pattern, Arr<Arr<double[3]>>& lines);

}
