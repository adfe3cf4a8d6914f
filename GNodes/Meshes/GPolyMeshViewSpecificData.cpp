/*
 * Finds the lines of a mesh for a view and keeps them for the next draw. A request is turned into
 * a key; if nothing fitting is stored under it, the calculator is turned to the viewpoint,
 * findOutline collects boundary and silhouettes, and the result is stored. Internal edges are
 * added to the same result later, when first asked for. One calculator serves all views, so it
 * must be set to the right viewpoint before edges are read from it.
 */
#include "GNodes/Meshes/GPolyMeshViewSpecificData.h"
#include "GNodes/Meshes/BoundaryLines.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>
#include <limits>

using EdgeIterator = FacetedTopolBoundaryOrSilhouetteEdgeIterator;

int GPolyMeshSilhouetteInfo::getMemorySize() const {
  std::size_t size = sizeof(*this) + internalEdges.memorySize();
  for (auto const* const lists : {&boundary, &silhouettes, &silhouetteNormals}) {
    size += lists->memorySize();
    for (auto const& list : *lists) size += list.memorySize();
  }
  return int(size);
}

GPolyMeshViewSpecificData::GPolyMeshViewSpecificData(GPolyMesh const& mesh) : GNodeViewSpecificData(&mesh) {
  updateMemorySize();
}

// Has to run after each change of the calculator or the lines, since getMemorySize only returns
// the stored number.
void GPolyMeshViewSpecificData::updateMemorySize() {
  std::int64_t size = sizeof(*this);
  // The calculator lies inside this object, so its own size is in sizeof(*this) already and is
  // taken off here.
  if (m_calculator) size += m_calculator->getMemorySize() - std::int64_t(sizeof(*m_calculator));
  for (auto const& [key, lines] : m_lines)
    size += std::int64_t(sizeof(key) + sizeof(lines)) + lines.info->getMemorySize();
  m_memorySize = int(std::min<std::int64_t>(size, std::numeric_limits<int>::max()));
}

bool GPolyMeshViewSpecificData::isConnected() const {
  return static_cast<GPolyMesh const&>(*getGNode()).getUseConnectedBoundaries() &&
         !DebugModes::DontConnectPolymeshBoundariesAndSilhouettes.isOn();
}

GPolyMeshViewSpecificData::Key GPolyMeshViewSpecificData::findKey(GView const& view, XYZ const& direction,
                                                                  Arr<double> const* linePattern) const {
  Key key{};
  int* place = key.data();
  // Rounds down, not towards zero, so that all steps are equally wide: 0.00005 gives 0 and
  // -0.00005 gives -1. Truncating would put both into one step.
  auto const add = [&](double value) { *place++ = gfx::truncToInt(std::floor(10000 * value)); };
  for (int i = 0; i < 3; ++i) add(direction[i]);
  // Only joined lines are arranged for a pattern. For others the direction is enough, the rest
  // stays 0, and turning the mesh in the model doesn't cost a new search.
  if (!isConnected() || !linePattern || linePattern->size() < 2) return key;
  add(gfx::findPatternLength(linePattern));
  for (auto const& row : view.getLocalToGlobalTrf().m)
    for (double const value : row) add(value);
  return key;
}

RefPtr<GPolyMeshSilhouetteInfo const> GPolyMeshViewSpecificData::getSilhouetteInfo(GView const& view,
                                                                                   Arr<double> const* linePattern,
                                                                                   bool withInternalEdges) {
  ProjectionMethodType const projection = view.getProjectionMethodType();
  bool const isPerspective = projection == Projection_Perspective;
  XYZ eyeOrDirection;
  view.getViewDirOrLocalEyePos(eyeOrDirection.data());
  Key const key = isPerspective ? Key() : findKey(view, eyeOrDirection, linePattern);
  if (view.isSeenFromBehind()) eyeOrDirection = -eyeOrDirection;

  FacetedTopology const& mesh = static_cast<GPolyMesh const&>(*getGNode()).getFacetedTopology();
  // Compares the counts alone. Changes that keep them must go through getFacetedTopologyForWrite,
  // which drops this whole object.
  if (m_calculator && !m_calculator->hasSizeOf(mesh)) {  // somebody who still held the mesh has changed it
    m_calculator.reset();
    m_lines.clear();
  }
  // Only complete lines are kept: memory may run out before.
  Lines* lines = m_lines.find(key);
  // The key doesn't tell perspective views apart, so the eye itself is compared.
  bool const isNew = !lines || (isPerspective && !almostEqual(lines->eyeOrDirection, eyeOrDirection));
  if (isNew) {
    lookFrom(projection, eyeOrDirection);
    Lines found{eyeOrDirection, findOutline(view, linePattern)};
    // Replaces only the reference: whoever still draws the previous lines holds their own.
    if (lines) *lines = std::move(found);
    else lines = &m_lines.add(key, std::move(found));
    GNodeViewSpecificDataManager::incNumPolymeshSilhouetteCalculations();
    updateMemorySize();
  }
  if (withInternalEdges && !lines->info->m_hasInternalEdges) {
    if (!isNew) lookFrom(projection, lines->eyeOrDirection);  // meanwhile it may have looked from elsewhere
    findInternalEdges(*lines->info);
    updateMemorySize();
  }
  return lines->info.get();
}

// The first call builds the calculator, which is the slow part; later ones only turn it. The
// tolerance is the one that smooth meshes use as well.
void GPolyMeshViewSpecificData::lookFrom(ProjectionMethodType projection, XYZ const& eyeOrDirection) {
  auto const& mesh = static_cast<GPolyMesh const&>(*getGNode());
  if (m_calculator) m_calculator->setView(projection, eyeOrDirection.data());
  else m_calculator.emplace(&mesh.getFacetedTopology(), projection, eyeOrDirection.data(), 3e-5f);
}

static void append(double const (&ends)[2][3], Arr<double[3]>& segments) {
  // Both points lie one after the other in memory, so six numbers are copied at once.
  std::copy_n(ends[0], 6, *segments.extend(2));
}

RefPtr<GPolyMeshSilhouetteInfo> GPolyMeshViewSpecificData::findOutline(GView const& view,
                                                                       Arr<double> const* linePattern) const {
  RefPtr<GPolyMeshSilhouetteInfo> const found(new GPolyMeshSilhouetteInfo);
  GPolyMeshSilhouetteInfo& info = *found;
  info.isConnected = isConnected();
  if (!info.isConnected) {
    // Just one list in each, to which all segments go. The normals get one entry for each
    // silhouette segment, so segment i has normal i.
    Arr<double[3]>&boundary = *info.boundary.extend(), &silhouettes = *info.silhouettes.extend(),
    &normals = *info.silhouetteNormals.extend();
    for (EdgeIterator it(&*m_calculator, false); !it.isDone(); it.increment()) {
      double ends[2][3];
      if (it.isPair()) {
        it.getData(ends[0], ends[1], *normals.extend());
        append(ends, silhouettes);
      } else if (it.getData(ends[0], ends[1], nullptr)) append(ends, boundary);
    }
    return found;
  }

  gfx::EdgeChains boundary, silhouettes;
  // Here edges are collected by the numbers of their points, which lets join find neighbours; it
  // takes the mesh along.
  for (EdgeIterator it(&*m_calculator, false); !it.isDone(); it.increment()) {
    gfx::EdgeChains::Edge edge;
    bool const isVisible = it.getData(&edge.ends[0], &edge.ends[1], it.isPair() ? edge.normal : nullptr);
    if (it.isPair()) silhouettes.add(edge);
    else if (isVisible) boundary.add(edge);
  }
  FacetedTopology const& mesh = static_cast<GPolyMesh const&>(*getGNode()).getFacetedTopology();
  silhouettes.join(mesh, &info.silhouettes, &info.silhouetteNormals);
  boundary.join(mesh, &info.boundary, nullptr);
  // Perspective lines must not depend on the pattern, because neither their key nor the comparison
  // of the eye would notice another one.
  if (view.getProjectionMethodType() == Projection_Parallel)
    gfx::arrangeForLinePattern(view, linePattern, info.boundary);
  return found;
}

// The calculator must look from where the outline in info was found.
void GPolyMeshViewSpecificData::findInternalEdges(GPolyMeshSilhouetteInfo& info) const {
  Arr<double[3]> edges;
  for (EdgeIterator it(&*m_calculator, true); !it.isDone(); it.increment()) {
    double ends[2][3];
    if (it.getData(ends[0], ends[1], nullptr)) append(ends, edges);
  }
  // Filled in and marked only when complete. If memory runs out before, info is unchanged and the
  // next request tries again.
  info.internalEdges.swap(edges);
  info.m_hasInternalEdges = true;
}
