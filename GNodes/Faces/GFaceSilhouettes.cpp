/*
 * Finds the silhouettes of a face for a view and moves their points towards the viewer.
 * GFaceSilhouetteLines gets them from getSilhouetteEdges, which turns a parallel view into a key,
 * looks that up in the view-specific data of the face and computes on a miss. If the result has a
 * pushed curve for each curve, these are drawn. Otherwise getLine moves the points one by one,
 * with a tolerance and a largest distance that the constructor has found once for the whole face.
 */
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GFaceViewSpecificData.h"
#include "GNodes/Tree/ViewSpecificDataScope.h"
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline2d.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>
#include <optional>

// Silhouettes of faces, and how far they are moved towards the viewer, so that the facets don't hide them.

double g_dbgSilhouetteFudge = 1;

GFaceSilhouetteInfo::GFaceSilhouetteInfo() = default;
GFaceSilhouetteInfo::~GFaceSilhouetteInfo() = default;

int GFaceSilhouetteInfo::getMemorySize() const {
  // Goes by the number of elements, not by reserved room. A null line counts with its owner alone.
  std::size_t size = sizeof(*this) + std::size_t(edges.size()) * sizeof(GEdge*) + std::size_t(params.size()) * 8;
  for (OwnerArr<GPolyLine> const* lines : {&curves, &pushedCurves})
    for (Owner<GPolyLine> const& line : *lines)
      size += sizeof(line) + (line ? sizeof(GPolyLine) + std::size_t(line->getCoord().size()) * sizeof(double[3]) : 0);
  for (auto const& uvs : uvCurves) size += sizeof(uvs) + std::size_t(uvs.size()) * sizeof(double[2]);
  return int(size);
}

GFaceSilhouetteKey::GFaceSilhouetteKey(GView const& view, GLod const& lod, bool skipLocallyHidden)
  : scale(lod.getUseLod() ? int(lod.getLod()) : gfx::truncToInt(std::log2(view.getLocalToPixelScale() + 1e-9))),
    usesLod(lod.getUseLod()), usesVhlr(lod.getUseVhlr()), isExported(lod.getExport()),
    skipsLocallyHidden(skipLocallyHidden), isReflected(view.getReflected()) {
  XYZ direction;
  view.getViewDirOrLocalEyePos(direction.data());
  bool const isRotated = DebugModes::EmulateSilhouettesInstancingRotations.isOn();
  // floor makes all steps equally wide. Cutting off the fraction would give the step around 0
  // double width: 0.00005 and -0.00005 get 0 and -1 here, but would both get 0.
  for (int i = 0; i < 3; ++i)
    toViewer[i] = gfx::truncToInt(std::floor(isRotated ? direction[i] * 8192 + 0.5 : direction[i] * 10000));
}

// The way back from the key to a scale: 6 gives 64 pixels. With a level of detail it is the
// tolerance in pixels divided by the tolerance in the model at that level.
double GFaceSilhouetteKey::getLocalToPixelScale() const {
  if (!usesLod) return std::ldexp(1.0, scale);
  return LODManager::getSilhEdgeTessEpsPixels() /
         LODManager::findSilhEdgeTessEps(GLod().setUseLod(true).setLod(unsigned(scale)).setUseVhlr(usesVhlr));
}

// Exact silhouettes, for an export. Empty: not wanted
static std::optional<SilhouetteViewInfo> makeExportView(GView const& view, bool isExported, bool skipLocallyHidden) {
  if (!isExported || DebugModes::DontUseExactSilhouettesOnExport.isOn()) return std::nullopt;
  XYZ eyeOrDirection;
  view.getViewDirOrLocalEyePos(eyeOrDirection.data());
  if (view.isSeenFromBehind() && !DebugModes::DontCachePushedSilhouettes.isOn()) eyeOrDirection = -eyeOrDirection;
  return SilhouetteViewInfo(eyeOrDirection.data(), view.getProjectionMethodType(), skipLocallyHidden, false, true, 2);
}

RefPtr<GFaceSilhouetteInfo const> GFace::getSilhouetteEdges(GView const& view, GLod const& lod,
                                                            bool skipLocallyHidden) const {
  // The result is filled while it still belongs to this function and leaves it as const, because
  // the cache and those who draw may then share it.
  auto const compute = [&](SilhouetteViewInfo const& from) {
    RefPtr<GFaceSilhouetteInfo> const result = new GFaceSilhouetteInfo;
    computeSilhouettes(from, &result->curves, &result->edges, &result->params, &result->uvCurves,
                       &result->pushedCurves);
    GNodeViewSpecificDataManager::incNumSilhouetteCalculations();
    return RefPtr<GFaceSilhouetteInfo const>(result.get());
  };
  auto const exportView = makeExportView(view, lod.getExport(), skipLocallyHidden);

  // With perspective every move of the eye gives new ones.
  if (view.isPerspective() || DebugModes::DisableSilhouetteCaching.isOn())
    return compute(exportView ? *exportView : SilhouetteViewInfo(&view, skipLocallyHidden, true, true, 2));

  GFaceSilhouetteKey const key(view, lod, skipLocallyHidden);
  // Without data the silhouettes are still computed, but they go to the caller alone.
  ViewSpecificDataScope<GFaceViewSpecificData> const data(*this);
  // With forced settings nothing is taken from the cache, yet the new result below still replaces
  // the entry of its key.
  if (data && !GLod::forceLodSettings())
    if (auto const* const present = data->findSilhouettes(key)) return *present;
  // The scale comes from the key and not from the view. So a view at 70 pixels and one at 100 are
  // both computed at 64, and the tolerance doesn't depend on which of them came first.
  auto result = compute(exportView ? *exportView
                                   : SilhouetteViewInfo(&view, key.getLocalToPixelScale(), skipLocallyHidden,
                                                        key.usesVhlr, key.usesLod, key.scale));
  if (data) data->setSilhouettes(key, result);
  return result;
}

// --- Towards the viewer

static XYZ findDirection(GView const& view, double const* point) {
  XYZ direction;
  view.getViewDirThruPointInLocalCoords(point, direction.data());
  return direction;
}

// The limit for a push, and also the answer when the depth of a face can't be found.
static constexpr double largestPush = 10;

// Takes the direction at the reference point for the whole face, with perspective too. A view from
// behind needs no change of sign here: the opposite direction swaps nearest and farthest, and
// their difference stays.
double GFace::calculateMaxPushDist(GView const& view) const {
  XYZ reference;
  if (evaluateAtReferencePoint(reference.data(), nullptr, nullptr) != ErrNone) return largestPush;
  return calculateMaxPushDist(findDirection(view, reference.data()).data());
}

// How deep the face is along the direction, found at the corners of its (u, v) and half-way between them
double GFace::calculateMaxPushDist(double const* direction) const {
  Envelope envelope;
  XYZ reference;
  if (getUVEnvelope(&envelope) != ErrNone || evaluateAtReferencePoint(reference.data(), nullptr, nullptr) != ErrNone)
    return largestPush;
  // The reference point itself counts with depth 0, so the difference can't be negative.
  double nearest = 0, farthest = 0;
  // An even i averages a corner with itself, an odd one with the next corner: 4 gives corner 2, 5
  // the middle between 2 and 3, and 7 the middle between 3 and 0.
  for (int i = 0; i < 8; ++i) {
    UV corner, next;
    envelope.getCorner(i / 2, corner.data());
    envelope.getCorner((i / 2 + i % 2) % 4, next.data());
    UV const uv = 0.5 * (corner + next);
    // Starts at the reference point, so an evaluation that writes nothing adds depth 0.
    XYZ point = reference;
    evaluate(uv.data(), point.data(), nullptr, nullptr);
    double const depth = XYZ(direction).dot(point - reference);
    nearest = std::max(nearest, depth);
    farthest = std::min(farthest, depth);
  }
  // Depths from -3 to 2 give 5; from -8 to 6 they give the limit of 10.
  return std::min(nearest - farthest, largestPush);
}

double GFace::calculatePushPointEps(GLod const& lod) const {
  // Up to the default level the standard tolerance will do, unless the debugging value replaces it
  // by being 0 or more.
  if (!lod.getUseLod() || int(lod.getLod()) <= LODManager::getDefaultFaceLod() || !betterTesselationOfSmallObjects() ||
      DebugModes::DontUseLODDependentSilhouettePush.isOn())
    return g_dbgTriangleChordalEps < 0 ? FacetCntrl::standardChordalEps : g_dbgTriangleChordalEps;
  double const eps = LODManager::findSilhEdgeTessEps(lod);
  // Stays true if isConcave fails, so a face of unknown shape is treated as concave and gets the
  // larger tolerance, with the error of its facets added.
  bool concave = true;
  return isConcave(&concave) == ErrNone && !concave ? eps : eps + estimateFacetEps(&lod);
}

void GFace::pushPointTowardViewSrc(GView const& view, double eps, double maxDist, double const* pnt, double const* uv,
                                   double* out) const {
  // For a view from behind the direction is turned round before the push. Callers of the overload
  // with a direction have to do this themselves.
  XYZ const direction = findDirection(view, pnt);
  pushPointTowardViewSrc((view.isSeenFromBehind() ? -direction : direction).data(), eps, maxDist, pnt, uv, out);
}

// Where the surface bends away with radius r, facets that are off by eps reach sqrt(2 r eps) in front of the
// silhouette.
void GFace::pushPointTowardViewSrc(double const* dir, double eps, double maxDist, double const* pnt, double const* uv,
                                   double* out) const {
  XYZ along;
  // Stays 0 if no silhouette direction is found: the point is then copied to out unmoved.
  double distance = 0;
  if (computeSilhouetteDirection(uv, dir, along.data()) == ErrNone) {
    double curvature = 0;
    if (computeFaceNormalCurvature(uv, along.data(), &curvature) != ErrNone)
      dbgWarn(5, {"GNodes/GFace", 1182}, "GFace::computeFaceNormalCurvature failed in GFace::pushPointTowardViewSrc.");
    // A flat place has no finite radius. It gets 0, which means no push, and so does a curvature
    // still at 0 after the failure above.
    double const radius = std::abs(curvature) < 1e-9 ? 0 : 1 / std::abs(curvature);
    // With curvature 0.5 the radius is 2, and an eps of 0.01 gives sqrt(2 * 2 * 0.01) = 0.2, if
    // maxDist allows that much.
    distance = std::min(g_dbgSilhouetteFudge * gfx::guardedSqrt(2 * radius * eps), maxDist);
  }
  // dir has to be of unit length, or the point moves by another distance than the one limited
  // above.
  XYZ const pushed = XYZ(pnt) + distance * XYZ(dir);
  std::copy_n(pushed.data(), 3, out);
}

GFaceSilhouetteLines::GFaceSilhouetteLines(GFace const& face, GView const& view, GLod const& lod,
                                           bool skipLocallyHidden)
  : GFaceSilhouetteLines(face, view, lod, face.getSilhouetteEdges(view, lod, skipLocallyHidden)) {}

// Keeps references to the face and the view, so both must outlive this object. The silhouettes
// must not be null. size() reads m_silhouettes, which therefore has to be declared before
// m_arePushed.
GFaceSilhouetteLines::GFaceSilhouetteLines(GFace const& face, GView const& view, GLod const& lod,
                                           RefPtr<GFaceSilhouetteInfo const> silhouettes)
  : m_face(face), m_view(view), m_silhouettes(std::move(silhouettes)),
    m_arePushed(!DebugModes::DontCachePushedSilhouettes.isOn() && m_silhouettes->pushedCurves.size() == size()) {
  // In these cases getLine moves no points, and the search for the tolerance and the depth is
  // saved.
  if (m_arePushed || size() == 0 || m_silhouettes->uvCurves.empty()) return;
  m_eps = face.calculatePushPointEps(lod);
  m_maxDist = face.calculateMaxPushDist(view);
}

// The answer refers either to the shared silhouettes or to room, so it holds only as long as both
// do and until room is used for the next line.
Arr<double[3]> const& GFaceSilhouetteLines::getLine(int i, Arr<double[3]>& room) const {
  Arr<double[3]> const& points = m_silhouettes->curves[i]->getCoord();
  // Without (u, v) the curvature can't be found, so such a line is answered as it is.
  if (m_silhouettes->uvCurves.size() <= i) return points;
  if (m_arePushed) return m_silhouettes->pushedCurves[i]->getCoord();
  Arr<double[2]> const& uvs = m_silhouettes->uvCurves[i];
  // The curves are shared, so the points are moved in a copy. If there are fewer (u, v) than
  // points, the rest keep their places.
  room = points;
  for (int j = 0; j < std::min(points.size(), uvs.size()); ++j)
    m_face.pushPointTowardViewSrc(m_view, m_eps, m_maxDist, points[j], uvs[j], room[j]);
  return room;
}

std::array<double, 2> GFaceSilhouetteLines::findRange(int i, int numLines) {
  double const numParts = 2 * numLines - 1;
  return {2 * i / numParts, (2 * i + 1) / numParts};
}
