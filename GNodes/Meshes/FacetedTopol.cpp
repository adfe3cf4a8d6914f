/*
 * Turns the triangle meshes of old documents into a FacetedTopology. Members of older versions are
 * rounded to float arrays, and inferNormalsFlag works out what version 1 normals belong to;
 * release then hands the arrays on. Points that came in double precision also go into one map
 * behind a mutex, keyed by the address of their holder. movePoints must be called before the old
 * object dies, since its destructor drops the entry.
 */
#include "GNodes/Meshes/FacetedTopol.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/ObjectStore.h"
#include <algorithm>
#include <map>
#include <mutex>

DEFINE_STORED_CLASS(Facet) {
  list.version(2);
  list.member("vertices", &Facet::vertices);
}

static void round(double const (&from)[3], float (&to)[3]) { std::copy_n(from, 3, to); }
static void round(Arr<double[3]> const& from, Arr<float[3]>& to) {
  to.resize(from.size());
  for (int i = 0; i < from.size(); ++i) round(from[i], to[i]);
}

DEFINE_STORED_CLASS(FacetedTopol) {
  list.version(3);
  list.member("m_theNewCommonNormal", &FacetedTopol::m_theNewCommonNormal);
  list.member("m_normalsFlag", &FacetedTopol::m_normalsFlag);
  list.member("pointsArr", &FacetedTopol::pointsArr);
  list.member("normVecsArr", &FacetedTopol::normVecsArr);
  list.member("facets", &FacetedTopol::facets);
  list.member("m_edgeVisFlags", &FacetedTopol::m_edgeVisFlags);
  list.removed<Arr<double[3]>>("points", [](FacetedTopol& mesh, Arr<double[3]> const& points) {
    round(points, mesh.pointsArr);
    FacetedTopolDoubleToFloatUpgrade::keepPoints(&mesh, points);
  });
  list.removed<Arr<double[3]>>(
      "normVecs", [](FacetedTopol& mesh, Arr<double[3]> const& normals) { round(normals, mesh.normVecsArr); });
  list.removed<double[3]>("m_theCommonNormal", [](FacetedTopol& mesh, double const(&normal)[3]) {
    round(normal, mesh.m_theNewCommonNormal);
  });
  list.upgrade(1, &FacetedTopol::inferNormalsFlag);
}

static void reportInvalidData() { dbgWarn(8, "GNodes/GPolyMesh", "FacetedTopol upgrade found invalid data."); }

// Once movePoints has given the entry to a mesh, nothing is left under this key and the points
// survive.
FacetedTopol::~FacetedTopol() { FacetedTopolDoubleToFloatUpgrade::forgetPoints(this); }

FacetedTopology* FacetedTopol::release() {
  Arr<int[3]> corners;
  corners.resize(facets.size());
  bool isValid = true;
  for (int i = 0; i < facets.size(); ++i)
    for (int k = 0; k < 3; ++k) {
      int const corner = facets[i].vertices[k];
      bool const exists = corner >= 0 && corner < pointsArr.size();
      isValid &= exists;
      corners[i][k] = exists ? corner : -1;  // a short index could name another point
    }
  // Bad corners don't stop the conversion: the mesh is made with -1 in their place.
  if (!isValid) reportInvalidData();
  return FacetedTopology::createFromArrays(corners, pointsArr, m_normalsFlag, m_theNewCommonNormal, normVecsArr,
                                           m_edgeVisFlags);
}

// --- Version 1 didn't say what its normals belong to

void FacetedTopol::inferNormalsFlag() {
  // Goes by the counts: one normal serves the whole mesh, as many as points belong to points, and
  // the rest is treated as normals of facets. A tetrahedron has 4 points and 4 facets, so 4
  // normals fit both, and areNormalsOfFacets decides by direction.
  int const numNormals = normVecsArr.size(), numPoints = pointsArr.size(), numFacets = facets.size();
  if (numPoints == 0) {
    if (numFacets == 0 && numNormals == 0) return;
    if (numFacets > 0) reportInvalidData();
  }
  if (numNormals == 1) {
    m_normalsFlag = NF_OneForAll;
    vecUnit(normVecsArr[0], m_theNewCommonNormal);
    normVecsArr.clear();
  } else if (numNormals == numPoints && (numNormals != numFacets || !areNormalsOfFacets())) {
    m_normalsFlag = NF_OnePerPoint;
  } else {
    m_normalsFlag = NF_OnePerFacet;
    makeNormalsOfFacets();
  }
  bool const isValid = m_normalsFlag == NF_OneForAll     ? !vecIsNull(m_theNewCommonNormal)
                       : m_normalsFlag == NF_OnePerPoint ? normVecsArr.size() == numPoints
                                                         : normVecsArr.size() == numFacets;
  if (!isValid) reportInvalidData();
}

Err FacetedTopol::computeNormal(Facet const& facet, float* normal) const {
  float const(*corners[3])[3];
  for (int k = 0; k < 3; ++k) {
    int const corner = facet.vertices[k];
    if (corner < 0 || corner >= pointsArr.size()) return ErrInvalidInput;
    corners[k] = &pointsArr[corner];
  }
  return FacetedTopology::computeFacetNormal(corners, normal);
}

// There are as many normals as facets. They may stand in another order; afterwards they don't.
bool FacetedTopol::areNormalsOfFacets() {
  // Works on a copy, because normVecsArr must keep its order if the answer is no: the normals then
  // count as those of points.
  Arr<float[3]> normals = normVecsArr;
  for (int i = 0; i < facets.size(); ++i) {
    float normal[3];
    if (computeNormal(facets[i], normal) != ErrNone) return false;
    // Places before i are taken, so a stored normal serves one facet. If facets 0, 1, 2 have
    // normals A, B, C, stored as B, C, A, the first swap gives A, C, B and the second A, B, C.
    float(*const place)[3] = std::find_if(normals.begin() + i, normals.end(),
                                          [&](float const(&stored)[3]) { return vecAlmostEqual(normal, stored); });
    if (place == normals.end()) return false;
    if (place != normals.begin() + i) std::swap(*place, normals[i]);
  }
  normVecsArr.swap(normals);
  return true;
}

void FacetedTopol::makeNormalsOfFacets() {
  // Too few normals can't be matched to facets, so all are computed anew, even the stored ones.
  // Otherwise resize just cuts off the surplus: of 14 normals for 12 facets the first 12 stay.
  bool const isShort = normVecsArr.size() < facets.size();
  normVecsArr.resize(facets.size());
  for (int i = 0; isShort && i < facets.size(); ++i)
    if (computeNormal(facets[i], normVecsArr[i]) != ErrNone) return reportInvalidData();
}

// --- Points in double precision

namespace {

struct OldPoints {
  std::mutex mutex;
  std::map<void const*, Arr<double[3]>> byHolder;
};
OldPoints& oldPoints() {
  static OldPoints& points = *new OldPoints;  // for ever: meshes may go after static objects
  return points;
}

[[maybe_unused]] bool const s_isRegistered =
    (RegisterPreDocLoadCallback(&FacetedTopolDoubleToFloatUpgrade::clearMap), true);

}

bool FacetedTopolDoubleToFloatUpgrade::lookupArray(GPolyMesh const* mesh, Arr<double[3]> const** points) {
  // The lock covers only the search. *points leads into the map itself, whose nodes stay put when
  // others come or go, so it holds until this mesh's entry is erased or overwritten.
  std::scoped_lock const lock(oldPoints().mutex);
  auto const place = oldPoints().byHolder.find(mesh);
  if (place == oldPoints().byHolder.end()) return false;
  *points = &place->second;
  return true;
}
void FacetedTopolDoubleToFloatUpgrade::clearMap() {
  std::scoped_lock const lock(oldPoints().mutex);
  oldPoints().byHolder.clear();
}
void FacetedTopolDoubleToFloatUpgrade::keepPoints(FacetedTopol const* holder, Arr<double[3]> const& points) {
  std::scoped_lock const lock(oldPoints().mutex);
  oldPoints().byHolder[holder] = points;
}
void FacetedTopolDoubleToFloatUpgrade::movePoints(FacetedTopol const* from, GPolyMesh const* to) {
  std::scoped_lock const lock(oldPoints().mutex);
  auto points = oldPoints().byHolder.extract(from);
  if (!points) return;
  points.key() = to;
  // insert would leave an existing entry of the mesh in place. The node itself moves with its new
  // key, so the points aren't copied.
  oldPoints().byHolder.erase(to);
  oldPoints().byHolder.insert(std::move(points));
}
void FacetedTopolDoubleToFloatUpgrade::forgetPoints(void const* holder) {
  std::scoped_lock const lock(oldPoints().mutex);
  oldPoints().byHolder.erase(holder);
}
