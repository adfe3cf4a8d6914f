/*
 * Measures solids, edges, meshes and faces by handing their points to the accumulators. A face
 * contributes the points along its edges, then, where it may bulge, the interior points that lie
 * farthest along the axes, and last the regions nested in it. Its points are given as surface
 * parameters, which addSurfacePoint evaluates on the face. Whatever belongs to a solid, mesh or
 * face has to be drawn between its preTraverse and postTraverse.
 */
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "platform/diagnostics/Diagnostics.h"

static constexpr char sourceFile[] = "GraphUtil/GOutliner";

void GOutliner::addGBRep(GBRep const& brep) {
  OutlineStorage const saved = preTraverse(brep);
  traverseSubnodesOf(brep);
  postTraverse(saved, &brep);
}

void GOutliner::addGEdge(GEdge const& edge) {
  // An edge may have a face on one side only, so the points are read from the first side that has
  // one.
  int const side = edge.getFace(0) ? 0 : 1;
  if (!edge.getFace(side)) return dbgWarn(8, sourceFile, "Edge has no faces!");
  if (edge.numEdgePnts() < 2) return dbgWarn(8, sourceFile, "Edge has no EdgePnts!");
  for (int i = 0; i < edge.numEdgePnts(); ++i) {
    XYZ point;
    edge.getEdgePntXyz(i, point.data(), side);
    addPoint(edge, point);
  }
}

void GOutliner::addGPolyMesh(GPolyMesh const& mesh) {
  GFacetedTopologyPolymesh const facets(&mesh, false, nullptr, nullptr);
  OutlineStorage const saved = preTraverse(mesh);
  for (GOutlinerAccumulator* const accumulator : accumulators()) accumulator->drawPolymesh(&facets);
  postTraverse(saved, &mesh);
}

// --- Faces

void GOutliner::addGFace(GFace const& face) {
  if (!face.isActive()) return;
  OutlineStorage const saved = preTraverse(face);
  for (ConstGEdgeIter it(&face); !it.isDone(); it.increment()) {
    GEdge const& edge = *it.data();
    int const side = edge.whichFace(&face);
    // A negative side must not reach uv[side] below. Only this edge is passed over; the rest of
    // the ring still counts.
    if (side < 0 || edge.numEdgePnts() < 2) {  // a damaged ring ends at an edge of other faces
      dbgWarn(8, sourceFile, side < 0 ? "Edge does not belong to this face!" : "Edge has no EdgePnts!");
      continue;
    }
    for (int i = 0; i < edge.numEdgePnts(); ++i) addSurfacePoint(face, edge.getEdgePnt(i).uv[side]);
  }
  addGFaceInterior(face);
  postTraverse(saved, &face);
}

void GOutliner::addSurfacePoint(GFace const& face, double const* uv) const {
  XYZ point;
  if (face.evaluate(uv, point.data(), nullptr, nullptr) != ErrNone) return;
  for (GOutlinerAccumulator* const accumulator : accumulators()) accumulator->drawPoint(point.data());
}

void GOutliner::addGFaceInterior(GFace const& face) {
  bool mayBulge = false;
  if (face.mayHaveConvexities(&mayBulge) != ErrNone) {
    mayBulge = false;
    dbgWarn(8, sourceFile, "GFace::mayHaveConvexities failed; outline of face may be too small.");
  }
  // A flat face stays within the box of its edges, but a dome doesn't: with its rim at z 0 and its
  // top at z 5, the edges alone give no height.
  if (mayBulge) {
    Arr<double[3]> axes;
    for (int i = 0; i < 3; ++i) axes.extend()[0][i] = 1;
    Arr<Arr<double[2]>> minima, maxima;
    Err const result = face.findInteriorExtremaInDirection(axes, &minima, &maxima);
    // One list for each of the three axes is expected; any other count is handled like a failure
    // and leads to the silhouettes.
    if (result == ErrNone && minima.size() == 3 && maxima.size() == 3) {
      for (auto const* const lists : {&minima, &maxima})
        for (auto const& uvs : *lists)
          for (auto const& uv : uvs) addSurfacePoint(face, uv);
    } else {
      dbgWarn(8, sourceFile, "Invalid output from findInteriorExtremaInDirection.");
      // Silhouettes seen along x reach as far as the face does in y and z, those along y in x and z.
      for (int i = 0; i < 2; ++i) {
        OwnerArr<GPolyLine> curves;
        face.computeSilhouettes(SilhouetteViewInfo(axes[i], Projection_Parallel, false, false, false, 2), &curves,
                                nullptr, nullptr, nullptr, nullptr);
        for (Owner<GPolyLine> const& curve : curves)
          for (GOutlinerAccumulator* const accumulator : accumulators())
            accumulator->drawPolyline(curve->getCoord(), GOutput::g_params, GOutput::g_params, false);
      }
    }
  }
  // Regions are walked before addGFace calls postTraverse, so their extent is part of the face's
  // box.
  for (ConstGFaceRegionIter it(&face); !it.isDone(); it.increment())
    if (it.data()) traverse(*it.data());
}
