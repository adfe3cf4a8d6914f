/*
 * Supplies the triangles a face is drawn with and keeps them in its view specific data.
 * updateCachedFacets returns kept facets if they serve the request; otherwise it finds out whether
 * the face depends on the level of detail, has facets made and stores the result, failures
 * included. getTessInfo turns a level of detail into the tolerances that the application's facet()
 * receives. The other getters make no facets, and invalidateFacets discards what is kept, so that
 * a failed face gets another try.
 */
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GEdgeViewSpecificData.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GFaceViewSpecificData.h"
#include "GNodes/Tree/ViewSpecificDataScope.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/geometry/XYZ.h"
#include "platform/numerics/Numbers.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <numbers>
#include <optional>

// How faces get their facets: from the cache, from their corners when they have three or four, else from the
// application.

std::atomic<int> g_dbgGFaceCount, g_dbgTriangleCount, g_dbgPerSurfGFaces[10], g_dbgPerSurfTriangles[10];

// When the debug mode turns this off, getTessInfo doesn't ask faces whether they are concave.
bool betterTesselationOfConcaveSurfaces() { return !DebugModes::OldTesselationOfConcaveSurfaces.isOn(); }

namespace {

// What storage a request needs
int findOptions(GLod const& lod) {
  int options = lod.getUseVhlr() && !DebugModes::GfxUseFloatFacetedTopolForVHLR.isOn() ? FTO_DoublePoints : 0;
  FacetValidity const validity = lod.getFacetValidity();
  bool const isForRendering = validity == Facets_UV;
  // Texture coordinates cost storage, so only requests that use them get them; exports get them in
  // double precision.
  if (isForRendering || validity == Facets_UVAllBoundaryPoints ||
      lod.getTextureWrapperType() == TextureWrapping_Parametric)
    options |= lod.getExport() || (isForRendering && DebugModes::UseDoubleUVsForRendering.isOn()) ? FTO_DoubleUVs
                                                                                                  : FTO_FloatUVs;
  return options;
}

// Single precision has steps of 1/16,000 foot there, and more beyond: edges, which have double points, would sink into
// their faces.
bool isFarFromOrigin(GFace const& face) {
  // One point stands for the whole face. (600, 800, 1) is just beyond 1000 and counts as far;
  // (600, 800, 0) is exactly 1000 and doesn't.
  ConstGEdgeIter const first(&face);
  double point[3] = {};
  if (first.isDone()) return false;
  first.data()->getEdgePntAlongFaceLoop(&face, 0, point);
  return vecLength(point) > 1000;
}

// --- Faces with three or four corners

struct Corners {
  // points[i] and uvs[i] are the same corner. There is room for four, so findCorners must check
  // the size before it extends.
  BoundedArr<double[3], 4> points;
  BoundedArr<double[2], 4> uvs;
  bool areEnough() const { return points.size() >= 3; }
};

bool isStraight(GEdge const& edge) { return edge.numEdgePnts() == 2; }

// Of one loop; none when it has more than four edges, a curved one, or, in damaged data, one of other faces.
Corners findCorners(GFace const& face, GEdgeLoop const& loop) {
  // Each edge adds only its end, so every corner comes once and in loop order: edges AB, BC, CD,
  // DA give B, C, D, A. A refusal drops the corners collected so far, and areEnough() then fails.
  Corners corners;
  for (ConstGEdgeIter it(&loop); !it.isDone(); it.increment()) {
    GEdge const& edge = *it.data();
    int const side = edge.whichFace(&face);
    if (side < 0 || !isStraight(edge) || corners.points.size() == 4) return {};
    EdgePnt const& end = edge.getEdgePntAlongFaceLoop(&face, 1, *corners.points.extend());
    std::copy_n(end.uv[side], 2, *corners.uvs.extend());
  }
  return corners;
}

bool isUsable(GEdgeLoop const& loop) { return loop.isEnvelopeSet() && !loop.isEmpty(); }

// Only a plane with straight edges looks the same at all levels of detail. Empty: the face has no proper boundary.
std::optional<LodDependency> findLodDependency(GFace const& face) {
  // Curved surfaces leave before the boundary is looked at, so one without loops isn't refused.
  // LodDependency_None, on the other hand, guarantees a first loop, which makeFacets relies on.
  if (!face.isPlanar()) return LodDependency_PerLod;
  if (!face.getFirstLoop()) return std::nullopt;
  for (GEdgeLoop const* loop = face.getFirstLoop(); loop; loop = loop->getNextLoop())
    if (!isUsable(*loop)) return std::nullopt;
  for (ConstGEdgeIter it(&face); !it.isDone(); it.increment())
    if (it.data()->numEdgePnts() > 2) return LodDependency_PerLod;
  return LodDependency_None;
}

// The corners of the only loop that isn't small on the screen; none when there are more.
Corners findCornersOfBigLoop(GFace const& face, GLod const& lod) {
  double const scale = LODManager::findLocalToPixelScale(lod);
  if (!face.isPlanar() || !lod.skipsSmallLoops() || scale < 1e-9) return {};
  // The limit in model units. With 4 reject pixels and a scale of 8 it is 0.5 * 4 / 8 = 0.25. The
  // test of scale above keeps this from dividing by zero.
  double const smallest = 0.5 * getOptions().gRepRejectPixels / scale;
  GEdgeLoop const* big = nullptr;
  for (GEdgeLoop const* loop = face.getFirstLoop(); loop; loop = loop->getNextLoop()) {
    double width, height;
    if (loop->getEnvelope().getDimensions(&width, &height) != ErrNone) return {};
    // Being small in one direction is enough: a long, thin slit is left out as well.
    if (width <= smallest || height <= smallest) continue;
    // Two big loops mean a hole that has to stay visible, which three or four corners can't
    // describe.
    if (big) return {};
    big = loop;
  }
  return big && isUsable(*big) ? findCorners(face, *big) : Corners();
}

// A quadrangle can be cut along either diagonal. If the first cut folds it, it has a corner that points inwards.
void addPolygon(GFace const& face, Corners const& corners, FacetedTopology& topology) {
  // The face is planar whenever corners were found, so the normal at one corner holds for all
  // facets.
  XYZ normal;
  face.evaluate(corners.uvs[0], nullptr, nullptr, normal.data());
  topology.setNormalsFlag(NF_OneForAll, normal.data(), false);
  topology.addPoints(corners.points, nullptr, false, &corners.uvs);

  // The first cut runs along the diagonal 0-2, the second along 1-3. A triangle has only one
  // facet, and it needs the first cut, whose first entry is 0, 1, 2.
  static constexpr int cuts[2][2][3] = {{{0, 1, 2}, {2, 3, 0}}, {{1, 2, 3}, {3, 0, 1}}};
  int const numFacets = corners.points.size() - 2;
  XYZ normals[2];  // zero for triangles without area
  auto const findNormals = [&](int cut) {
    for (int i = 0; i < numFacets; ++i) {
      int const* const facet = cuts[cut][i];
      double const(*const points[3])[3] = {&corners.points[facet[0]], &corners.points[facet[1]],
                                           &corners.points[facet[2]]};
      FacetedTopology::computeFacetNormal(points, normals[i].data());
    }
  };
  findNormals(0);
  // Example: (0,0), (4,0), (0,4), (1,1). Facet 0, 1, 2 faces up, but 2, 3, 0 faces down, so the
  // other diagonal is taken, and both then face up. For a triangle normals[1] is zero, the product
  // is 0 and the first cut stays.
  int const cut = normals[0].dot(normals[1]) < 0;
  if (cut) findNormals(cut);
  // A facet without area has a zero normal and no say, so the other one decides. Swapping two
  // corners makes the facets wind to match the face's normal.
  bool const isReversed = normals[0].dot(normal) < 0 || normals[1].dot(normal) < 0;
  for (int i = 0; i < numFacets; ++i) {
    int const* const facet = cuts[cut][i];
    int const reversed[3] = {facet[0], facet[2], facet[1]};
    topology.addFacet(isReversed ? reversed : facet, nullptr, nullptr);
  }
}

void countFacets(GFace const& face, int numFacets) {
  ++g_dbgGFaceCount;
  g_dbgTriangleCount += numFacets;
  int const type = face.getSurfaceType();
  // The type is an index into the arrays. A face with an invalid one is still in the totals above.
  if (type < 0 || type >= int(std::size(g_dbgPerSurfGFaces)))
    return dbgWarn(8, "GNodes/GFace", "Invalid surface type for dbgUpdateTriangleCounts.");
  ++g_dbgPerSurfGFaces[type];
  g_dbgPerSurfTriangles[type] += numFacets;
}

// Null: the application couldn't.
Owner<FacetedTopology> makeFacets(GFace const& face, GLod const& lod, LodDependency dependency, double& eps) {
  int const options = findOptions(lod) | (isFarFromOrigin(face) ? FTO_DoublePoints : 0);
  if (!DebugModes::NoFastTesselationOfTrianglesAndQuads.isOn()) {
    // A face that is the same at all levels must keep its holes, so a second loop rules out the
    // shortcut. For others, small loops may be dropped.
    Corners const corners = dependency != LodDependency_None     ? findCornersOfBigLoop(face, lod)
                            : face.getFirstLoop()->getNextLoop() ? Corners()
                                                                 : findCorners(face, *face.getFirstLoop());
    if (corners.areEnough()) {
      // eps keeps the caller's 0, as these triangles lie in the plane itself.
      Owner<FacetedTopology> topology(FacetedTopology::createFacetedTopology(options | FTO_Tiny));
      addPolygon(face, corners, *topology);
      return topology;
    }
  }
  Owner<FacetedTopology> topology(FacetedTopology::createFacetedTopology(options));
  FacetCntrl control;
  face.getTessInfo(lod, control);
  // These facets will serve closer views too, where the small loops can be seen. getTessInfo has
  // just set the flag from the request, so this must come after it.
  if (dependency == LodDependency_None) control.skipsSmallLoops = false;
  if (!face.facet(control, topology) || !topology) return nullptr;
  eps = control.chordalEps;
  return topology;
}

// The same facets serve everybody who needs no more than they have.
bool areReusable(FaceFacets const& facets, GLod const& madeFor, GLod const& request, LodDependency dependency) {
  // The level of detail isn't enough: facets with float points can't serve a request for double
  // ones. If silhouette edges shape the facets, only faces without level dependency are reused.
  return madeFor.servesRequest(request, unsigned(LODManager::getFaceLod(request)), dependency) &&
         (dependency == LodDependency_None || !FacetCntrl::useSilhouetteEdgesForTesselation()) &&
         FacetedTopology::canHold(facets.getFacetedTopology().getOptions(), findOptions(request)) &&
         !FacetCntrl::alwaysRetesselate();
}

GLod orStandard(GLod const* lod) { return lod ? *lod : GLod::ofFacets(); }

}

RefPtr<FaceFacets const> GFace::updateCachedFacets(GLod const* request) const {
  GLod const lod = orStandard(request);
  ViewSpecificDataScope<GFaceViewSpecificData> const data(*this);
  if (!data) {
    dbgWarn(8, "GNodes/GFace", "Could not allocate view specific data.");
    return nullptr;
  }
  LodDependency dependency = data->getFacets().getLodDependency();
  if (FaceFacets const* const present = data->findFacets(lod)) {
    // A recorded failure ends the matter before reuse is considered, so the application isn't
    // asked again.
    if (present->hasFailed()) return nullptr;
    if (areReusable(*present, data->getFacets().getFacetLod(lod), lod, dependency)) return present;
  }

  bool isSound = true;
  // Requests without level of detail skip this, and the dependency stays unknown for a later one
  // to settle. A planar face without a proper boundary is recorded as failed without asking the
  // application.
  if (lod.getUseLod() && dependency == LodDependency_Unknown) {
    auto const found = findLodDependency(*this);
    isSound = found.has_value();
    if (found) data->setLodDependency(dependency = *found);
  }
  Owner<FacetedTopology> topology;
  double eps = 0;
  if (isSound) {
    topology = makeFacets(*this, lod, dependency, eps);
    GNodeViewSpecificDataManager::incNumFacetings();
  }
  bool const hasFailed = !topology;
  if (hasFailed) {
    // An empty topology stands in for the missing one, so that the failure can be stored like any
    // facets.
    topology = FacetedTopology::createFacetedTopology(findOptions(lod) | FTO_Tiny);
    JournalData::fyiComment("Problems during faceting\n");
  } else countFacets(*this, topology->numFacets());

  // If everything is to be made anew, even a failure isn't marked as such, or it would stop the
  // next attempt.
  FacetValidity const validity = FacetCntrl::alwaysRetesselate() ? Facets_None
                                 : hasFailed                     ? Facets_Failed
                                                                 : lod.getFacetValidity();
  // Must agree with makeFacets, which leaves no loops out of faces without level dependency.
  bool const skipsSmallLoops = lod.skipsSmallLoops() && dependency != LodDependency_None;
  RefPtr<FaceFacets const> const facets = new FaceFacets(
      std::move(topology),
      GLod::ofFacets(validity, unsigned(LODManager::getFaceLod(lod)), skipsSmallLoops, lod.getUseLod()), eps);
  data->addFacets(lod, facets);
  return hasFailed ? nullptr : facets;
}

RefPtr<FaceFacets const> GFace::getFacetedTopology(GLod const* lod) const {
  auto const data = ViewSpecificDataScope<GFaceViewSpecificData>::ofPresent(*this);
  return data ? data->findFacets(orStandard(lod)) : nullptr;
}

double GFace::getFacetEps(GLod const* lod) const {
  auto const facets = getFacetedTopology(lod);
  return facets ? facets->getFacetEps() : 0;
}

double GFace::estimateFacetEps(GLod const* lod) const {
  // Facets made from corners have an eps of 0 and count as none here: the answer is then the
  // tolerance that new facets would be given.
  if (double const eps = getFacetEps(lod); eps >= 1e-9) return eps;
  FacetCntrl control;
  getTessInfo(orStandard(lod), control);
  return control.chordalEps;
}

void GFace::invalidateFacets() {
  auto const data = ViewSpecificDataScope<GFaceViewSpecificData>::ofPresent(*this);
  if (data) data->invalidateFacets();
}

void GFace::getTessInfo(GLod const& lod, FacetCntrl& control) const {
  FacetValidity const validity = lod.getFacetValidity();
  bool concave = false;
  if (betterTesselationOfConcaveSurfaces()) concave = isConcave(&concave) != ErrNone || concave;

  control.adjustForForcedSettings();
  // The cases exclude each other: a concave face with texture coordinates gets the quarter once,
  // through factor. Otherwise concavity lowers chordalEps itself, and so also the value that the
  // result is compared with below.
  double factor = 1;
  if (getUseFinerTesselation()) factor = 1.0 / 32;
  else if (validity == Facets_UV || validity == Facets_UVAllBoundaryPoints)
    factor = getSurfaceType() == Surf_Plane ? 1 : 0.25;
  else if (concave) control.chordalEps *= 0.25;
  if (validity != Facets_UV && getSurfaceType() == Surf_Cylinder) control.minAngle = -1;
  if (validity == Facets_UVAllBoundaryPoints) control.bndPtIncr = 1;
  control.faceLod = LODManager::getFaceLod(lod);
  control.usesLod = lod.getUseLod();
  control.skipsSmallLoops = lod.skipsSmallLoops();
  if (!lod.getUseLod()) {
    control.chordalEps *= factor;
    return;
  }

  // Detail that the edges can't follow would be wasted, so the level is limited before the scale
  // is derived from it.
  GLod useful = lod;
  useful.setLod(unsigned(GEdgeViewSpecificData::calcFaceLod(*this, int(lod.getLod()))));
  double const scale = LODManager::findFaceTessEpsFactor(useful);
  if (control.chordalEps > 0) {
    // Going coarser, scale and factor multiply; going finer, the smaller one counts. With
    // chordalEps 0.01 and factor 0.25, scale 4 gives 0.01 and scale 0.5 gives 0.0025. The latter
    // is below the present value and is taken only if betterTesselationOfSmallObjects() holds.
    double const eps =
        std::max(1.0 / 3072, control.chordalEps * (scale > 1 ? scale * factor : std::min(factor, scale)));
    if (betterTesselationOfSmallObjects() || eps > control.chordalEps) control.chordalEps = eps;
  }
  // The height of an arc over its chord grows with the square of the angle, so four times the
  // tolerance allows twice the angle. Angle and size only ever grow here: at scale 4 an angle of
  // 0.2 becomes 0.4, at 0.25 it stays 0.2.
  double const angleScale = gfx::guardedSqrt(scale);
  if (control.angleEps > 0)
    control.angleEps = std::max(control.angleEps, std::min(std::numbers::pi / 2, control.angleEps * angleScale));
  if (control.maxSize > 0) control.maxSize = std::max(control.maxSize, control.maxSize * angleScale);
}
