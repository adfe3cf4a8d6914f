/*
 * Copies, exchanges, compares, merges, compacts, checks and prints whole meshes, using calls that
 * the storage layers answer for their own arrays. Copying and exchanging go through points,
 * facets, normals, edge flags, UVs and colours in turn, and each kind may take the direct or the
 * slow way by itself. Requests that cannot be met are refused before anything is changed, mostly
 * with a warning and without a result for the caller. The last part answers calls for data the
 * mesh lacks with a warning and a neutral value.
 */
#include "GraphUtil/FacetedTopology/FacetedTopologyImpl.h"
#include "GraphUtil/FacetedTopology/MeshArrays.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/TrfUV.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

// What is done with whole meshes. Between two of them each datum is first offered to the hook for the same storage;
// when that declines, it crosses as an array of doubles.

namespace {

constexpr char const* source = "GraphUtil/FacetedTopology";

// The facets of this mesh would name other points in one with shorter indices.
bool hasTooManyPoints(FacetedTopology const& mesh, FacetedTopology const& receiver) {
  int const limit = receiver.maxNumPoints();
  return (mesh.getOptions() & FTO_Big) && limit != 0 && mesh.numPoints() > limit;
}

// Asks for a finite vector that is not null; its length is not checked, so it need not be a unit
// vector.
template<class Real> bool isNormal(Real const* v) {
  return !vecIsNull(v) && std::all_of(v, v + 3, [](Real value) { return std::isfinite(value); });
}

XYZ offsetOf(FacetedTopology const& mesh) { return mesh.getPointOffset() ? XYZ(mesh.getPointOffset()) : XYZ(); }

// Each output may be null and is then skipped. UVs and flags that the mesh lacks leave the
// caller's buffers as they were, so callers who need defined values must preset them.
template<class Real> void copyFacetData(FacetedTopology const& mesh, int facet, int* indices, Real (*points)[3],
                                        Real (*normals)[3], Real (*uvs)[2], char* visFlags) {
  // Starts as no point at all, so that corners left unwritten do not name point 0.
  int corners[3] = {-1, -1, -1};
  mesh.getFacet(facet, corners);
  if (indices) std::copy_n(corners, 3, indices);
  if (points)
    for (int k = 0; k < 3; ++k) mesh.getPoint(corners[k], points[k]);
  if (normals) {
    // The flag decides what a normal is looked up by: the corner's point, nothing, or the facet.
    // In the last two cases the three corners get the same vector, and an unknown flag gives
    // zeros.
    NormalsFlag const flag = mesh.getNormalsFlag();
    for (int k = 0; k < 3; ++k) {
      if (flag == NF_OnePerPoint) mesh.getNormal(corners[k], normals[k]);
      else if (flag == NF_OneForAll) mesh.getCommonNormal(normals[k]);
      else if (flag == NF_OnePerFacet) mesh.getNormal(facet, normals[k]);
      else vecZero(normals[k]);
    }
  }
  if (uvs && mesh.hasUVs())
    for (int k = 0; k < 3; ++k) mesh.getUV(corners[k], uvs[k]);
  if (visFlags && mesh.hasEdgeVisFlags()) *visFlags = mesh.getEdgeVisFlags(facet);
}

}

void FacetedTopologyImpl::clear() {
  internalClearPoints();
  internalClearFacets();
  internalClearNormals();
  internalClearEdgeVisFlags();
  internalClearUVs();
  internalClearColors();
}

// The mesh keeps its own kind of storage and takes over the contents. The slow ways for points,
// facets and normals read into local arrays before clearing anything of their own.
void FacetedTopologyImpl::assign(FacetedTopology const& other) {
  if (hasTooManyPoints(other, *this)) return dbgWarn(8, source, "Too many points in FacetedTopologyImpl::assign()");

  if (!internalCopyPoints(&other)) {
    // A mesh with an offset takes the other's, or a default one if the other has none. It is set
    // while there are no points, before the new ones are appended.
    XYZ offset = getPointOffset() ? offsetOf(other) : XYZ();
    Arr<double[3]> points;
    other.getPoints(points);
    internalClearPoints();
    setPointOffset(*gfx::toArrays(&offset));
    internalAppendPoints(points);
  }
  if (!internalCopyFacets(&other)) {
    Arr<int[3]> facets;
    other.getFacets(facets);
    internalClearFacets();
    internalAppendFacets(facets);
  }
  if (!internalCopyNormals(&other)) {
    Arr<double[3]> normals;
    double common[3] = {};
    other.getNormals(normals);
    other.getCommonNormal(common);
    internalClearNormals();
    internalAppendNormals(&normals, false);
    // The flag is set after the array is filled, together with the common normal, which getNormals
    // does not deliver.
    setNormalsFlag(other.getNormalsFlag(), common, false);
  }
  if (!internalCopyEdgeVisFlags(&other)) {
    internalClearEdgeVisFlags();
    if (other.hasEdgeVisFlags()) internalAppendEdgeVisFlagsArr(*other.getEdgeVisFlags());
  }
  if (!internalCopyUVs(&other)) {
    Arr<double[2]> uvs;
    // Asking a mesh without UVs would cause a warning, so the array stays empty then and the own
    // UVs are just cleared.
    if (other.hasUVs()) other.getUVs(uvs);
    internalClearUVs();
    internalAppendUVs(uvs);
  }
  if (!internalCopyColors(&other)) {
    internalClearColors();
    // CF_ByMaterial is not passed on: a mesh without colours would answer setColorsFlag with a
    // warning although nothing is missing.
    if (other.getColorsFlag() != CF_ByMaterial) setColorsFlag(other.getColorsFlag());
  }
}

// Contents change places while both objects keep their storage. A mesh that is not a
// FacetedTopologyImpl is left alone silently, and the limit on points is tested in both directions
// because each mesh receives.
void FacetedTopologyImpl::swap(FacetedTopology& otherMesh) {
  auto* const other = dynamic_cast<FacetedTopologyImpl*>(&otherMesh);
  if (!other) return;
  if (hasTooManyPoints(*this, *other) || hasTooManyPoints(*other, *this))
    return dbgWarn(8, source, "Too many points in FacetedTopologyImpl::swap()");
  FacetedTopologyImpl* const meshes[2] = {this, other};
  // Noted before any data moves, so that the later steps do not depend on what the earlier ones
  // did.
  bool const hadFlags[2] = {hasEdgeVisFlags(), other->hasEdgeVisFlags()};
  bool const hadUVs[2] = {hasUVs(), other->hasUVs()};

  if (!internalSwapPoints(other)) {
    XYZ offsets[2];
    Arr<double[3]> points[2];
    for (int i = 0; i < 2; ++i) {
      // What mesh i holds goes into slot 1 - i, so afterwards slot i is what mesh i must receive.
      // With i = 0, the points of this mesh land in points[1] and end up in the other. Reading and
      // writing need separate loops: clearing one mesh at once would lose data not yet read.
      offsets[1 - i] = offsetOf(*meshes[i]);
      meshes[i]->getPoints(points[1 - i]);
    }
    for (int i = 0; i < 2; ++i) {
      meshes[i]->internalClearPoints();
      meshes[i]->setPointOffset(*gfx::toArrays(&offsets[i]));
      meshes[i]->internalAppendPoints(points[i]);
    }
  }
  if (!internalSwapFacets(other)) {
    Arr<int[3]> facets[2];
    for (int i = 0; i < 2; ++i) meshes[i]->getFacets(facets[1 - i]);
    for (int i = 0; i < 2; ++i) {
      meshes[i]->internalClearFacets();
      meshes[i]->internalAppendFacets(facets[i]);
    }
  }
  if (!internalSwapNormals(other)) {
    Arr<double[3]> normals[2];
    double common[2][3] = {};
    // Already crossed over, and taken before setNormalsFlag changes either mesh.
    NormalsFlag const flags[2] = {other->getNormalsFlag(), getNormalsFlag()};
    for (int i = 0; i < 2; ++i) {
      meshes[i]->getNormals(normals[1 - i]);
      meshes[i]->getCommonNormal(common[1 - i]);
    }
    for (int i = 0; i < 2; ++i) {
      meshes[i]->internalClearNormals();
      meshes[i]->internalAppendNormals(&normals[i], false);
      meshes[i]->setNormalsFlag(flags[i], common[i], false);
    }
  }
  if (!internalSwapEdgeVisFlags(other)) {
    Arr<char> visFlags[2];
    // Arrays are exchanged instead of copied. A mesh without flags is passed over in both loops,
    // so nothing is asked of it that would cause a warning; its partner then ends with an empty
    // array.
    for (int i = 0; i < 2; ++i)
      if (hadFlags[i]) meshes[i]->getEdgeVisFlags()->swap(visFlags[1 - i]);
    for (int i = 0; i < 2; ++i)
      if (hadFlags[i]) meshes[i]->getEdgeVisFlags()->swap(visFlags[i]);
  }
  if (!internalSwapUVs(other)) {
    Arr<double[2]> uvs[2];
    for (int i = 0; i < 2; ++i)
      if (hadUVs[i]) meshes[i]->getUVs(uvs[1 - i]);
    for (int i = 0; i < 2; ++i) {
      meshes[i]->internalClearUVs();
      meshes[i]->internalAppendUVs(uvs[i]);
    }
  }
  if (!internalSwapColors(other)) {
    // Crossed over like the normals flags: flags[0] is what this mesh receives.
    ColorsFlag const flags[2] = {other->getColorsFlag(), getColorsFlag()};
    for (int i = 0; i < 2; ++i) {
      meshes[i]->internalClearColors();
      if (flags[i] != CF_ByMaterial) meshes[i]->setColorsFlag(flags[i]);
    }
  }
}

bool FacetedTopologyImpl::canHold(FacetedTopology const& other) const {
  // Decided from the options alone; the number of points plays no part.
  return canHold(getOptions(), other.getOptions());
}

// Points and facets must agree in number and order. Edge flags, UVs and colours are compared just
// when both meshes have them, so a mesh without flags can equal two meshes whose flags differ from
// each other.
bool FacetedTopologyImpl::equals(FacetedTopology const& otherMesh) const {
  auto const* const other = dynamic_cast<FacetedTopologyImpl const*>(&otherMesh);
  if (!other || getNormalsFlag() != other->getNormalsFlag() || numPoints() != other->numPoints() ||
      numFacets() != other->numFacets())
    return false;
  if (getNormalsFlag() == NF_OneForAll) {
    float normal[3] = {}, otherNormal[3] = {};
    getCommonNormal(normal);
    other->getCommonNormal(otherNormal);
    // Written with a negation so that a NaN counts as different. A component may be off by 0.00002
    // but not by 0.00004.
    for (int k = 0; k < 3; ++k)
      if (!(std::abs(normal[k] - otherNormal[k]) < 3e-5f)) return false;
  }

  bool otherStorage = false;
  // A hook has three answers: true for equal, false for different, and false with otherStorage set
  // when it cannot compare the two. Just the last leads to the slow comparison.
  if (!internalEqualPoints(other, &otherStorage)) {
    if (!otherStorage) return false;
    Arr<double[3]> points, otherPoints;
    getPoints(points);
    other->getPoints(otherPoints);
    // The coarser of the two storages sets the tolerance, since its rounding may account for the
    // difference.
    double const tolerance = std::max(internalPointTolerance(), other->internalPointTolerance());
    if (!gfx::equalItems(points, otherPoints, tolerance)) return false;
  }
  if (!internalEqualFacets(other, &otherStorage)) {
    if (!otherStorage) return false;
    Arr<int[3]> facets, otherFacets;
    getFacets(facets);
    other->getFacets(otherFacets);
    // Indices are compared exactly: the same triangle starting at another corner counts as
    // different.
    if (facets != otherFacets) return false;
  }
  // No flag is passed here, so false is final and there is no second comparison through doubles.
  if (!internalEqualNormals(other, nullptr)) return false;
  if (hasEdgeVisFlags() && other->hasEdgeVisFlags() && !internalEqualEdgeVisFlags(other, nullptr)) return false;
  if (hasUVs() && other->hasUVs() && !internalEqualUVs(other, &otherStorage)) {
    if (!otherStorage) return false;
    Arr<double[2]> uvs, otherUVs;
    getUVs(uvs);
    other->getUVs(otherUVs);
    if (!gfx::equalItems(uvs, otherUVs, std::max(internalUVTolerance(), other->internalUVTolerance()))) return false;
  }
  return getColorsFlag() == CF_ByMaterial || other->getColorsFlag() == CF_ByMaterial ||
         internalEqualColors(other, nullptr);
}

// UVs and colours have no step here; texture coordinates have transformUVs for themselves.
void FacetedTopologyImpl::transform(Trf const& trf) {
  internalTransformPoints(trf);
  internalTransformNormals(trf);
  internalTransformFacets(trf);
  internalTransformEdgeVisFlags(trf);
}

void FacetedTopologyImpl::getFacetData(int facet, int* indices, double (*points)[3], double (*normals)[3],
                                       double (*uvs)[2], char* visFlags) const {
  copyFacetData(*this, facet, indices, points, normals, uvs, visFlags);
}
void FacetedTopologyImpl::getFacetData(int facet, int* indices, float (*points)[3], float (*normals)[3],
                                       float (*uvs)[2], char* visFlags) const {
  copyFacetData(*this, facet, indices, points, normals, uvs, visFlags);
}

// Appends the other mesh. Extra UVs of the other are dropped, but missing ones are refused, and so
// are facet normals where this mesh needs one per point. The optional map leads from point indices
// of the other mesh to indices that are used here as they stand, without a check.
void FacetedTopologyImpl::merge(FacetedTopology const& other, crs::Map<int, int>* pointMap) {
  NormalsFlag const flag = getNormalsFlag(), otherFlag = other.getNormalsFlag();
  if (hasUVs() && !other.hasUVs()) return dbgWarn(8, source, "Inconsistent UVs in FacetedTopologyImpl::merge()");
  if (flag == NF_OnePerPoint && otherFlag == NF_OnePerFacet)
    return dbgWarn(8, source, "Inconsistent normals flags in FacetedTopologyImpl::merge()");
  int const base = numPoints(), added = other.numPoints(), limit = maxNumPoints();
  // Comparing with the remaining room avoids adding two counts, which might overflow. With a limit
  // of 100 and 60 points here, 40 more fit and 41 are refused.
  if (limit != 0 && added > limit - base) return dbgWarn(8, source, "Too many points in FacetedTopologyImpl::merge()");

  // All is read first: the other mesh may be this one.
  Arr<double[3]> points, normals;
  Arr<double[2]> uvs;
  Arr<int[3]> facets;
  Arr<char> visFlags;
  double common[3] = {};
  other.getPoints(points);
  other.getNormals(normals);
  other.getCommonNormal(common);
  other.getFacets(facets);
  if (hasUVs()) other.getUVs(uvs);
  bool const hasFlags = other.hasEdgeVisFlags();
  // A copy, because the pointer may lead to this mesh's own array, which grows below.
  if (hasFlags) visFlags = *other.getEdgeVisFlags();

  for (auto& facet : facets)
    for (int& corner : facet) {
      // With 10 points here and 4 added, corner 2 becomes 12 and corner 4 becomes -1. If the map
      // sends 2 to 7, the corner becomes 7, yet point 2 is still added and may remain unused.
      int const* const mapped = pointMap ? pointMap->get(corner) : nullptr;
      // what was no point there becomes none here
      corner = mapped ? *mapped : unsigned(corner) < unsigned(added) ? corner + base : -1;
    }

  // One common normal has to serve for each added point here, so the vector is passed in place of
  // an array. Points go in before facets because the shifted corners refer to them.
  if (flag == NF_OnePerPoint && otherFlag == NF_OneForAll) addPoints(points, common, false, &uvs);
  else addPoints(points, &normals, false, &uvs);
  // Facet normals can be taken over just when both meshes have them; otherwise addFacets is given
  // none.
  bool const haveFacetNormals = flag == NF_OnePerFacet && otherFlag == NF_OnePerFacet;
  addFacets(facets, haveFacetNormals ? &normals : nullptr, hasFlags ? &visFlags : nullptr);
}

// Renumbers the points in the order in which facets are found to use them, going from the last
// facet to the first and from corner 2 to 0. For facets (0,2,5) and (2,5,7), used becomes 7, 5, 2,
// 0 and the facets become (3,2,1) and (2,1,0). Facets keep their number and order.
void FacetedTopologyImpl::removeUnusedData() {
  Arr<int[3]> facets;
  getFacets(facets);
  Arr<int> newIndex, used;
  newIndex.resize(numPoints());
  std::fill(newIndex.begin(), newIndex.end(), -1);
  // Negative corners turn into huge unsigned values, so one comparison covers both ends of the
  // range.
  auto const isPoint = [&](int corner) { return unsigned(corner) < unsigned(newIndex.size()); };

  for (int i = facets.size() - 1; i >= 0; --i) {
    auto& facet = facets.data()[i];
    // The corners index newIndex below, so a facet that names something else than a point must not
    // get there.
    if (!std::all_of(facet, facet + 3, isPoint)) continue;
    for (int k = 2; k >= 0; --k) {
      int& index = newIndex.data()[facet[k]];
      if (index < 0) {
        index = used.size();
        used.append(facet[k]);
      }
      facet[k] = index;
    }
  }
  // Entry i of used is the old index of new point i, so this order has to match the numbers just
  // written into the facets.
  internalPickPoints(used);
  internalClearFacets();
  internalAppendFacets(facets);
}

// The quick check looks at the number of normals, or at the common normal itself; an unknown flag
// fails. The deep one also reads each facet and normal. ErrDegenerate can come up just with one
// normal per facet.
Err FacetedTopologyImpl::checkSanity(bool deep) const {
  NormalsFlag const flag = getNormalsFlag();
  double common[3] = {};
  bool const isRight = flag == NF_OnePerPoint   ? numNormals() == numPoints()
                       : flag == NF_OnePerFacet ? numNormals() == numFacets()
                                                : flag == NF_OneForAll && isNormal(getCommonNormal(common));
  if (!isRight) return ErrFailed;
  if (!deep) return ErrNone;

  Arr<int[3]> facets;
  Arr<float[3]> normals, computed;
  getFacets(facets);
  getNormals(normals);
  if (flag == NF_OnePerFacet) internalAppendFacetNormals(facets, computed);
  unsigned const count = unsigned(numPoints());
  // Runs backwards, so with several faulty facets the one with the highest index decides which
  // error is returned.
  for (int i = facets.size() - 1; i >= 0; --i) {
    for (int const corner : facets.data()[i])
      if (unsigned(corner) >= count) return ErrFailed;
    if (flag != NF_OnePerFacet) continue;
    // A facet without area has no direction to compare with, so it is told apart from a wrong
    // normal.
    if (vecIsNull(computed.data()[i])) return ErrDegenerate;
    if (!vecAlmostEqual(computed.data()[i], normals.data()[i])) return ErrFailed;
  }
  // Point normals cannot be derived from a single facet, so they are merely tested for being
  // usable.
  if (flag == NF_OnePerPoint)
    for (auto const& normal : normals)
      if (!isNormal(normal)) return ErrFailed;
  return ErrNone;
}

void FacetedTopologyImpl::dump(ADumpContext& out) const {
  static constexpr char const* normalsFlags[] = {"NF_OnePerPoint", "NF_OneForAll", "NF_OnePerFacet"};
  static constexpr char const* colorsFlags[] = {"CF_OneRefPerFacet",   "CF_OneRefPerPoint", "CF_OneImmPerFacet",
                                                "CF_ThreeImmPerFacet", "CF_OneImmPerPoint", "CF_ByMaterial"};
  int const options = getOptions();
  NormalsFlag const flag = getNormalsFlag();
  // Shared buffer: printVector prints whatever was read into it last, so each read must come right
  // before its print.
  double v[3] = {};
  auto const indent = out.addIndent(3);
  out.printf("FacetedTopology = %p: %s, %s, %s", static_cast<void const*>(this),
             options & FTO_Big ? "FTO_Big" : "FTO_Small",
             options & FTO_DoublePoints   ? "FTO_DoublePoints"
             : options & FTO_OffsetPoints ? "FTO_OffsetPoints"
                                          : "FTO_FloatPoints",
             unsigned(flag) < std::size(normalsFlags) ? normalsFlags[flag] : "?");
  if (options & FTO_EdgeVisFlags) out.printf(", FTO_EdgeVisFlags");
  if (options & FTO_DoubleUVs) out.printf(", FTO_DoubleUVs");
  if (options & FTO_FloatUVs) out.printf(", FTO_FloatUVs");
  if (options & FTO_Colors) out.printf(", FTO_Colors, %s", colorsFlags[getColorsFlag()]);
  out.printf("\n");
  auto const printVector = [&](char const* name) {
    out.printf("%s = (%.10lg, %.10lg, %.10lg)", name, v[0], v[1], v[2]);
  };
  if (flag == NF_OneForAll) {
    getCommonNormal(v);
    printVector("Normal");
    out.printf("\n");
  }

  out.printf("%d points:\n", numPoints());
  {
    // Lives in a block of its own so that this indent ends before the heading of the facets.
    auto const inner = out.addIndent(3);
    for (int i = 0; i < numPoints(); ++i) {
      getPoint(i, v);
      out.printf("Point[%d]", i);
      // The empty name leaves " = (...)", which completes the line to "Point[3] = (1, 2, 3)".
      printVector("");
      if (hasUVs()) {
        double uv[2] = {};
        getUV(i, uv);
        out.printf(", uv = (%.10lg, %.10lg)", uv[0], uv[1]);
      }
      if (flag == NF_OnePerPoint) {
        getNormal(i, v);
        printVector(", normal");
      }
      out.printf("\n");
    }
  }
  out.printf("%d facets:\n", numFacets());
  auto const inner = out.addIndent(3);
  for (int i = 0; i < numFacets(); ++i) {
    int facet[3];
    getFacet(i, facet);
    out.printf("Facet[%d] = (%d, %d, %d)", i, facet[0], facet[1], facet[2]);
    if (flag == NF_OnePerFacet) {
      getNormal(i, v);
      printVector(", normal");
    }
    if (hasEdgeVisFlags()) out.printf(", visFlags = %d", getEdgeVisFlags(i));
    out.printf("\n");
  }
}

// --- Calls about data that the mesh has no room for ---

void gfx::reportUnsupportedData() { dbgWarn(8, source, "Access to unsupported data in FacetedTopology"); }
// The message goes through "%s" so that a percent sign in it is not taken for a format.
void gfx::reportMisusedData(char const* message) { dbgWarn(5, {source, 42}, "%s", message); }

// The result type follows the argument, hence the casts such as char(0) and COLORREF(0) in the
// calls below.
template<class T> static T unsupported(T answer) {
  gfx::reportUnsupportedData();
  return answer;
}

// The pointer is null here, so ask hasEdgeVisFlags() before using it, as swap() and merge() do.
Arr<char> const* FacetedTopologyImpl::getEdgeVisFlags() const { return unsupported(nullptr); }
Arr<char>* FacetedTopologyImpl::getEdgeVisFlags() { return unsupported(nullptr); }
char FacetedTopologyImpl::getEdgeVisFlags(int) const { return unsupported(char(0)); }
bool FacetedTopologyImpl::initEdgeVisFlags(char) { return unsupported(false); }
bool FacetedTopologyImpl::clearEdgeVisFlags() { return unsupported(false); }
// The caller's array is not emptied, so old contents in it would remain.
void FacetedTopologyImpl::getUVs(Arr<double[2]>&) const { gfx::reportUnsupportedData(); }
void FacetedTopologyImpl::getUVs(Arr<float[2]>&) const { gfx::reportUnsupportedData(); }
// Hands back the caller's own buffer unwritten; dump() presets its buffer to zero for this call.
FacetedTopology::Doubles2 FacetedTopologyImpl::getUV(int, double (&uv)[2]) const {
  gfx::reportUnsupportedData();
  return uv;
}
FacetedTopology::Floats2 FacetedTopologyImpl::getUV(int, float (&uv)[2]) const {
  gfx::reportUnsupportedData();
  return uv;
}
bool FacetedTopologyImpl::initUVs() { return unsupported(false); }
bool FacetedTopologyImpl::clearUVs() { return unsupported(false); }
void FacetedTopologyImpl::transformUVs(TrfUV const&) { gfx::reportUnsupportedData(); }
// The colour setters drop their values and return nothing, so the warning is the one sign that a
// colour was lost.
void FacetedTopologyImpl::setColorsFlag(ColorsFlag) { gfx::reportUnsupportedData(); }
void FacetedTopologyImpl::setColor(int, int, COLORREF) { gfx::reportUnsupportedData(); }
void FacetedTopologyImpl::setColor(int, COLORREF) { gfx::reportUnsupportedData(); }
void FacetedTopologyImpl::setColor(int, ColorId) { gfx::reportUnsupportedData(); }
COLORREF FacetedTopologyImpl::getColor(int, int) const { return unsupported(COLORREF(0)); }
COLORREF FacetedTopologyImpl::getColor(int, COLORREF (*)(ColorId)) const { return unsupported(COLORREF(0)); }
