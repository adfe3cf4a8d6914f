/*
 * Draws mesh nodes: triangles go to the output as one mesh, and boundary, silhouettes and inner
 * edges as lines. The mesh finds the lines for the current view; silhouettes are then copied,
 * pushed towards the viewer and, for instances, transformed. A debug mode decides whether the
 * boundary command draws the silhouettes too or leaves them to their own command. Copies of points
 * go through the shared array of gfx::primitiveArrays(), so its content doesn't last from one line
 * to the next.
 */
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Meshes/GPolyMeshViewSpecificData.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"

// Mesh nodes: their triangles, and the lines that the mesh finds for the view.

// --- Triangles

void gfx::getPrimitives(GPolymeshRenderNode const& node, GRenderOutput* output) {
  auto const wrapper = wrapTexture(output);
  GUVCalculator const calculator;
  GFacetedTopologyPolymesh const mesh(&node.getPolyMesh(), true, wrapper ? &*wrapper : nullptr,
                                      wrapper ? &calculator : nullptr);
  if (mesh.isValid()) output->output()->drawPolymesh(&mesh);
}

void GTrimmedPolymeshRenderNode::getTrimmedXYZ(GOutput* output) const { output->drawRegion(m_numPoints, m_xyzs); }

void gfx::getPrimitives(GTrimmedPolymeshRenderNode const& node, GRenderOutput* output) {
  // Trimmed triangles exist just as a region; other draw types get a warning and no output.
  if (output->getGeomContext()->getLod().getDrawType() == LodDraw_Region) node.getTrimmedXYZ(output->output());
  else dbgWarn(8, "GraphUtil/GRenderNode", "Just region type of output is implemented.");
}

// --- Lines

namespace {

void drawLine(GOutput* output, Arr<double[3]> const& points, bool isConnected) {
  if (isConnected && points.size() > 1)
    output->drawPolyline(points, GOutput::getDefParams(), GOutput::getDefParams(), false);
  // Unconnected points are pairs, one line for each: 5 points give 2 lines, and the last point is
  // dropped. A single connected point draws nothing.
  for (int i = 0; !isConnected && i + 1 < points.size(); i += 2)
    output->drawLine(points[i], points[i + 1], GOutput::getDefParams());
}

// Points that have to be moved are copied: the mesh keeps its lines for the next draw.
void drawLine(GOutput* output, Arr<double[3]> const& points, bool isConnected, double const* instanceTrf) {
  // Without a transform the points are used in place and not copied.
  if (!instanceTrf) return drawLine(output, points, isConnected);
  Arr<double[3]>& moved = gfx::primitiveArrays().points;
  moved = points;
  gfx::transformPoints(instanceTrf, moved);
  drawLine(output, moved, isConnected);
}

// How far a silhouette is moved towards the viewer, so that the mesh doesn't hide it: the farther, the flatter its
// facet is seen.
double findPush(double const* normal, XYZ const& toViewer, double tolerance) {
  // With unit vectors this is 1 for a facet that faces the viewer and 0 for one seen edge-on.
  double const slope = std::abs(toViewer.dot(XYZ(normal)));
  // With a tolerance of 0.01, a slope of 0.5 gives 0, 0.1 gives 0.1, and 0.04 or less gives 0.25.
  // The cap joins on without a jump, as 0.01 / 0.04 is 0.25, and it keeps a slope of 0 out of the
  // division.
  return slope >= 0.5 ? 0 : slope <= 4 * tolerance ? 0.25 : tolerance / slope;
}

void pushTowardsViewer(GView const& view, double tolerance, Arr<double[3]> const& normals, bool isConnected,
                       Arr<double[3]>& points) {
  double pushBefore = 0;
  for (int i = 0; i < points.size(); ++i) {
    // A connected line has one segment fewer than points, so its last point reuses the last
    // normal: 4 points take the normals 0, 1, 2, 2. Unconnected ones share a normal by pairs: 0,
    // 0, 1, 1.
    int const segment = isConnected ? std::min(i, normals.size() - 1) : i / 2;
    XYZ toViewer;
    view.getViewDirThruPointInLocalCoords(points[i], toViewer.data());
    if (view.isSeenFromBehind()) toViewer = -toViewer;
    double const push = findPush(normals[segment], toViewer, tolerance);
    // An inner point of a connected line belongs to two segments and takes the larger of their
    // pushes, so that neither sinks into the mesh.
    XYZ const pushed = XYZ(points[i]) + (isConnected ? std::max(push, pushBefore) : push) * toViewer;
    std::copy_n(pushed.data(), 3, points[i]);
    pushBefore = push;
  }
}

// The boundary is kept for the dashes that it is drawn with. So all commands ask for those.
auto findLines(GPolyMesh const& mesh, GRenderOutput* output, bool withInternalEdges = false) {
  GLinePatternRenderNode const& pattern = output->getLinePatternNode();
  bool const hasPattern =
      pattern.getLinePatternId().isValid() && !DebugModes::EmulatePolymeshSilhouettesInstancing.isOn();
  // Dereferences the view, so callers have to test for one first.
  return mesh.getSilhouetteInfo(*output->getGView(), hasPattern ? &pattern.getLinePatternSegments() : nullptr,
                                withInternalEdges);
}

void drawSilhouettes(GPolyMeshSilhouetteInfo const& info, double const* instanceTrf, GRenderOutput* output) {
  bool const areMoved = !(output->getAuxOperations() & AuxOperation_UnmovedLines);
  double const tolerance = LODManager::findSilhEdgeTessEps(output->getGeomContext()->getLod());
  Arr<double[3]>& points = gfx::primitiveArrays().points;
  for (int i = 0; i < info.silhouettes.size(); ++i) {
    // A copy, because the steps below change the points and the mesh's own lines must stay as they
    // are.
    points = info.silhouettes[i];
    if (areMoved)
      pushTowardsViewer(*output->getGView(), tolerance, info.silhouetteNormals[i], info.isConnected, points);
    // Comes after the push: normals and view directions are in the mesh's coordinates, and the
    // normals aren't transformed along with the points.
    if (instanceTrf) gfx::transformPoints(instanceTrf, points);
    drawLine(output->output(), points, info.isConnected);
  }
}

}

void gfx::getPrimitives(GPolymeshSilhouettesRenderNode const& node, GRenderOutput* output) {
  GPolyMesh const& mesh = node.getPolyMesh();
  if (mesh.getDoNotDisplayBoundaryAndSilhouets() || !output->getGView()) return;
  drawSilhouettes(*findLines(mesh, output), gfx::findInstanceTrf(*output->getGeomContext()), output);
}

// Together with the silhouettes, unless these have a command of their own.
void gfx::getPrimitives(GPolymeshBoundaryRenderNode const& node, GRenderOutput* output) {
  GPolyMesh const& mesh = node.getPolyMesh();
  if (mesh.getDoNotDisplayBoundaryAndSilhouets() || !output->getGView()) return;
  bool const emulatesInstances = DebugModes::EmulatePolymeshSilhouettesInstancing.isOn();
  auto const info = findLines(mesh, output);
  // In the debug mode the boundary is moved to its instance here, and the silhouettes are left to
  // GPolymeshSilhouettesRenderNode. Otherwise nothing is transformed, and both are drawn from the
  // same info.
  double const* const instanceTrf = emulatesInstances ? gfx::findInstanceTrf(*output->getGeomContext()) : nullptr;
  for (auto const& line : info->boundary) drawLine(output->output(), line, info->isConnected, instanceTrf);
  if (!emulatesInstances) drawSilhouettes(*info, nullptr, output);
}

void gfx::getPrimitives(GPolymeshInternalEdgesRenderNode const& node, GRenderOutput* output) {
  GPolyMesh const& mesh = node.getPolyMesh();
  // Fetched before the test for a view, because the edges taken from the facets below need it too
  // and are drawn even without a view.
  double const* const instanceTrf = gfx::findInstanceTrf(*output->getGeomContext());
  if (!mesh.getDoNotDisplayBoundaryAndSilhouets() && output->getGView())
    drawLine(output->output(), findLines(mesh, output, true)->internalEdges, false, instanceTrf);

  FacetedTopology const& topology = mesh.getFacetedTopology();
  // A second source of edges: visibility flags stored with the facets, used if the mesh asks for
  // them and has them.
  if (!mesh.getDoUseEdgeVisibilityData() || !topology.hasEdgeVisFlags()) return;
  Arr<double[3]>& corners = primitiveArrays().points;
  int const numPoints = topology.numPoints();
  for (int i = topology.numFacets() - 1; i >= 0; --i) {
    char const visFlags = topology.getEdgeVisFlags(i);
    // The low three bits stand for the three edges of the facet; without any of them, its data
    // needn't be fetched.
    if (!(visFlags & 7)) continue;
    int facet[3] = {-1, -1, -1};
    corners.clear();
    topology.getFacetData(i, facet, corners.extend(3), nullptr, nullptr, nullptr);
    if (instanceTrf) gfx::transformPoints(instanceTrf, corners);
    // The cast covers both ends of the range: -1 becomes a huge number and fails like an index
    // that is too large.
    auto const exists = [&](int corner) { return unsigned(facet[corner]) < unsigned(numPoints); };  // not if damaged
    // Bit k is the edge from corner k to the next one, and corner 2 leads back to 0. Flags of 5
    // draw the edges 0-1 and 2-0.
    for (int k = 0; k < 3; ++k)
      if (int const next = (k + 1) % 3; visFlags >> k & 1 && exists(k) && exists(next))
        output->output()->drawLine(corners[k], corners[next], GOutput::getDefParams());
  }
}

// Serves the three trimmed line commands, which are different classes with the same two getters.
// Their segments are drawn as stored, with no push and no instance transform.
template<class Segment> static void drawSegment(Segment const& node, GRenderOutput* output) {
  output->output()->drawLine(node.getPoint1().data(), node.getPoint2().data(), GOutput::getDefParams());
}
void gfx::getPrimitives(GTrimmedPolymeshSilhouettesRenderNode const& node, GRenderOutput* output) {
  drawSegment(node, output);
}
void gfx::getPrimitives(GTrimmedPolymeshBoundaryRenderNode const& node, GRenderOutput* output) {
  drawSegment(node, output);
}
void gfx::getPrimitives(GTrimmedPolymeshInternalEdgesRenderNode const& node, GRenderOutput* output) {
  drawSegment(node, output);
}
