#pragma once
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "platform/foundation/Arr.h"
#include <atomic>

class EdgePointCache;
class GEdge;
class GFace;

// What an edge needs to be drawn finer than its edge points. Each segment is then divided into m steps: cubics in the
// (u, v) of its faces, which the application may move onto the true edge. All points of the edge are handed out, the
// edge points among them.
class GEdgeViewSpecificData : public GNodeViewSpecificData {
public:
  static GEdgeViewSpecificData* createGEdgeViewSpecificData(GEdge const& edge);
  ~GEdgeViewSpecificData() override;

  // Which points an edge needs at a level of detail: above 1 every n-th edge point, 1 all of them, -m with m steps in
  // each segment. forUV: for the triangles of a face
  static int calcEdgeTessIncr(GEdge const& edge, int lod, bool forUV);
  // The level at which a face is faceted: no higher than its edges have any use for
  static int calcFaceLod(GFace const& face, int lod);

  static void getTessellationPointsUV(GEdge const& edge, int side, int m, Arr<double[2]>& out,
                                      bool reverse);  // appends
  static void getTessellationPointsXYZ(GEdge const& edge, int m, Arr<double[3]>& out);
  // Only of the stretch from t0 to t1, whose ends are evaluated
  static void getTessellationPointsXYZ(GEdge const& edge, int m, double t0, double t1, Arr<double[3]>& out);

  // Two doubles a point: value and tangent. side and coord as in EdgePnt::uv
  Arr<double> const& getHermiteCoefficients(int side, int coord);
  int getMemorySize() const override { return m_memorySize; }

private:
  explicit GEdgeViewSpecificData(GEdge const& edge);
  void analyze();  // at the first question, not when the data is made: that happens under the lock of all view data
  GEdge const& edge() const;
  template<class Write> static void writePoints(GEdge const& edge, int side, int m, Write const& write);
  void updateMemorySize();

  Arr<double> m_hermiteCoeffs[2][2];  // empty until they are needed
  Owner<EdgePointCache> m_pPointCache;
  std::atomic<int> m_memorySize;
  // How many levels the edge is ahead of the standard one, and the level from which on it gets no finer
  signed int m_lodOffset : 5 = 0;
  unsigned int m_lodMax : 4;
  unsigned int m_needsPointCache : 1 = 0;
  unsigned int m_isAnalyzed : 1 = 0;
};
