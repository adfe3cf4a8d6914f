/*
 * Keeps a triangle mesh together with its drawing settings, reads its older stored forms, and
 * hands out its parts by number and its lines by view. The lines come from view-specific data that
 * is made on demand and borrows the mesh, so whatever changes the triangles or how lines are
 * joined drops that data first. The getters for silhouettes, boundary and internal edges all go
 * through getSilhouetteInfo and differ only in which list they pick and whether they copy it.
 */
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Meshes/FacetedTopol.h"
#include "GNodes/Meshes/GPolyMeshViewSpecificData.h"
#include "GNodes/Tree/ViewSpecificDataScope.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

static constexpr char sourceFile[] = "GNodes/GPolyMesh";

template<> struct gfx::StoredAs<gfx::MeshOwner> : gfx::StoredAs<Owner<FacetedTopology>> {
  // Makes a new mesh with the options of the source before assigning, so that there is room for
  // everything the source holds. A null source leaves null.
  static void copy(MeshOwner const& from, MeshOwner& to, Copying&, Mark) {
    to = nullptr;
    if (!from) return;
    FacetedTopology::upgradeFacetedTopology(to, from->getOptions());
    to->assign(*from);
  }
};

DEFINE_STORED_CLASS(GPolyMesh) {
  list.base<GNode>();
  list.version(8);
  list.member("m_interiorGStyleID", &GPolyMesh::m_interiorGStyleID);
  list.member("m_materialID", &GPolyMesh::m_materialID);
  list.member("m_polyMeshFlags", &GPolyMesh::m_polyMeshFlags);
  list.member("m_pFacetedTopology", &GPolyMesh::m_pFacetedTopology);
  list.member("m_allowSolidFillPatternOverride", &GPolyMesh::m_allowSolidFillPatternOverride);
  list.removed<ElementId>("m_renderStyleId", [](GPolyMesh& mesh, ElementId id) { mesh.m_materialID = id; });
  list.removed<int>("m_whatCanBeRef", &GPolyMesh::setWhatCanBeRef);
  list.removed<FacetedTopol>("m_facetedTopol", &GPolyMesh::takeOldTopology);
  list.removed<Arr<char>>("m_edgeVisFlags", &GPolyMesh::takeOldEdgeVisFlags);  // of that topology
}

// Takes the mesh itself out of the old object, then has the points that are kept for that object
// moved over to this one. The destructor has them forgotten again.
void GPolyMesh::takeOldTopology(FacetedTopol& old) {
  m_pFacetedTopology = old.release();
  FacetedTopolDoubleToFloatUpgrade::movePoints(&old, this);
}

void GPolyMesh::takeOldEdgeVisFlags(Arr<char> const& flags) {
  // Flags count only if there is one for each facet, so the topology must have been taken over
  // before. Otherwise the mesh stays as it is.
  if (flags.empty() || flags.size() != getFacetedTopology().numFacets()) return;
  *getFacetedTopologyForWrite(FTO_EdgeVisFlags).getEdgeVisFlags() = flags;
}

// --- The mesh as a whole

GPolyMesh::GPolyMesh() = default;
// The view data goes first, while the mesh that its calculator points to still exists.
GPolyMesh::~GPolyMesh() {
  internalFreeViewSpecificData();
  FacetedTopolDoubleToFloatUpgrade::forgetPoints(this);
}

Owner<GPolyMesh> GPolyMesh::copy() const {
  Owner<GPolyMesh> result(new GPolyMesh);
  result->assign(*this);
  return result;
}

void GPolyMesh::assign(GPolyMesh const& other) {
  // Needed for more than speed: the mesh is recreated below, and here that would be the source
  // itself.
  if (&other == this) return;
  FacetedTopology const& source = other.getFacetedTopology();
  // This also drops the lines found for views, so the flags copied below, which decide whether
  // lines are joined, can't meet old ones.
  getFacetedTopologyForWrite(source.getOptions() | FTO_Recreate).assign(source);  // with room for nothing else
  m_materialID = other.m_materialID;
  m_interiorGStyleID = other.m_interiorGStyleID;
  m_allowSolidFillPatternOverride = other.m_allowSolidFillPatternOverride;
  m_polyMeshFlags = other.m_polyMeshFlags;
}

FacetedTopology const& GPolyMesh::getFacetedTopology() const {
  // One empty mesh, made at the first call, shared by all nodes without their own and never
  // deleted. That way callers needn't check for null.
  static FacetedTopology const* const none = FacetedTopology::createFacetedTopology(0);
  return m_pFacetedTopology ? *m_pFacetedTopology : *none;
}

FacetedTopology& GPolyMesh::getFacetedTopologyForWrite(int options) {
  // Before the upgrade, because the calculator in the view data holds a pointer to the mesh, which
  // may be replaced.
  freeViewSpecificData();
  FacetedTopology::upgradeFacetedTopology(m_pFacetedTopology, options);
  return *m_pFacetedTopology;
}

void GPolyMesh::transform(Trf const& trf) {
  freeViewSpecificData();
  if (m_pFacetedTopology) m_pFacetedTopology->transform(trf);
}

void GPolyMesh::setUseConnectedBoundaries(bool on) {
  // Cached lines are either polylines or loose segments, and their key doesn't say which. Without
  // this, a view that was drawn before would get them in the old form.
  freeViewSpecificData();
  gfx::setBits(m_polyMeshFlags, 29, 1, on);
}

int GPolyMesh::whatCanBeRef() const {
  // Reads the three bits as a signed number: setWhatCanBeRef(-1) stores 7, and 7 - 8 gives -1
  // again. 0 to 3 stay as they are.
  int const bits = int(gfx::getBits(m_polyMeshFlags, 0, 3));
  return bits < 4 ? bits : bits - 8;
}

void GPolyMesh::dump(ADumpContext& out) const {
  GNode::dump(out);
  auto const indent = out.addIndent(2);
  FacetedTopology const& mesh = getFacetedTopology();
  if (out.getVerbosity() >= 2)
    for (int i = 0; i < mesh.numPoints(); ++i) {
      double p[3] = {};
      mesh.getPoint(i, p);
      out.printf("%d point=(%.12g, %.12g, %.12g)\n", i, p[0], p[1], p[2]);
    }
  else if (out.getVerbosity() == 1)
    for (int i = 0; i < mesh.numFacets(); ++i) {
      int facet[3] = {};
      mesh.getFacet(i, facet);
      out.printf("%d facet=(%d, %d, %d)\n", i, facet[0], facet[1], facet[2]);
    }
}

// --- Its parts

// Numbers of a large mesh may reach beyond what an int holds.
static bool isBetween(std::int64_t first, int ref, std::int64_t count) { return ref >= first && ref < first + count; }

// With 2 facets and 4 points, 0 to 5 are edges, 6 to 9 points and 10 and 11 facets. Edge 5 is then
// side 2 of facet 1, from its last corner back to its first.
bool GPolyMesh::isEdge(int ref) const {
  FacetedTopology const& mesh = getFacetedTopology();
  if (!isBetween(0, ref, 3 * std::int64_t(mesh.numFacets()))) return false;
  // Starts with -1, which is no point, so that a corner that isn't filled in makes the answer
  // false.
  int facet[3] = {-1, -1, -1};
  mesh.getFacet(ref / 3, facet);
  return isBetween(0, facet[ref % 3], mesh.numPoints()) && isBetween(0, facet[(ref % 3 + 1) % 3], mesh.numPoints());
}
bool GPolyMesh::isVertex(int ref) const {
  FacetedTopology const& mesh = getFacetedTopology();
  return isBetween(3 * std::int64_t(mesh.numFacets()), ref, mesh.numPoints());
}
bool GPolyMesh::isTriangle(int ref) const {
  FacetedTopology const& mesh = getFacetedTopology();
  return isBetween(3 * std::int64_t(mesh.numFacets()) + mesh.numPoints(), ref, mesh.numFacets());
}

void GPolyMesh::getEdge(int ref, double* p0, double* p1) const {
  if (!isEdge(ref)) return dbgCrash(sourceFile);
  double points[3][3] = {};
  getFacetedTopology().getFacetData(ref / 3, nullptr, points, nullptr, nullptr, nullptr);
  std::copy_n(points[ref % 3], 3, p0);
  std::copy_n(points[(ref % 3 + 1) % 3], 3, p1);
}
void GPolyMesh::getVertex(int ref, double* p) const {
  if (!isVertex(ref)) return dbgCrash(sourceFile);
  FacetedTopology const& mesh = getFacetedTopology();
  double point[3] = {};
  // The product fits an int here: isVertex has shown that it isn't greater than ref.
  std::copy_n(mesh.getPoint(ref - 3 * mesh.numFacets(), point), 3, p);
}

// --- Its lines in a view

GNodeViewSpecificData* GPolyMesh::getViewSpecificData() const { return m_pViewSpecificData.get(); }
// Const like the drawing that needs it; the member is mutable. Older data is released first.
void GPolyMesh::internalAllocViewSpecificData() const {
  internalFreeViewSpecificData();
  m_pViewSpecificData = new GPolyMeshViewSpecificData(*this);
}
void GPolyMesh::internalFreeViewSpecificData() const {
  freeViewSpecificData(m_pViewSpecificData.get());
  m_pViewSpecificData = nullptr;
}

RefPtr<GPolyMeshSilhouetteInfo const> GPolyMesh::getSilhouetteInfo(GView const& view, Arr<double> const* linePattern,
                                                                   bool withInternalEdges) const {
  // The scope provides the data for this call alone. The reference that is returned keeps the
  // lines alive after it, even when the data is freed.
  ViewSpecificDataScope<GPolyMeshViewSpecificData> const data(*this);
  return data->getSilhouetteInfo(view, linePattern, withInternalEdges);
}

void GPolyMesh::getSilhouettes(GView const* view, Arr<Arr<double[3]>>* lines, Arr<Arr<double[3]>>* normals) const {
  auto const info = getSilhouetteInfo(*view);
  *lines = info->silhouettes;
  if (normals) *normals = info->silhouetteNormals;
}
void GPolyMesh::getBoundary(GView const* view, Arr<Arr<double[3]>>* lines) const {
  *lines = getSilhouetteInfo(*view)->boundary;
}
void GPolyMesh::getInternalEdges(GView const* view, Arr<double[3]>* edges) const {
  *edges = getSilhouetteInfo(*view, nullptr, true)->internalEdges;
}

void GPolyMesh::getSilhouettes(GView const* view, Arr<Arr<double[3]>> const** lines,
                               Arr<Arr<double[3]>> const** normals) const {
  // This reference ends with the function. From then on the lists live only through the one that
  // the view data keeps, so changing the mesh ends them, too.
  auto const info = getSilhouetteInfo(*view);
  if (lines) *lines = &info->silhouettes;
  if (normals) *normals = &info->silhouetteNormals;
}
void GPolyMesh::getBoundary(GView const* view, Arr<Arr<double[3]>> const** lines) const {
  *lines = &getSilhouetteInfo(*view)->boundary;
}
void GPolyMesh::getBoundary(GView const* view, Arr<Arr<double[3]>> const** lines,
                            Arr<double> const& linePattern) const {
  *lines = &getSilhouetteInfo(*view, &linePattern)->boundary;
}
void GPolyMesh::getInternalEdges(GView const* view, Arr<double[3]> const** edges) const {
  *edges = &getSilhouetteInfo(*view, nullptr, true)->internalEdges;
}
