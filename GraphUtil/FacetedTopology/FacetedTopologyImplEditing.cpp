/*
 * Breaks each edit of a mesh into hook calls, one datum at a time, and skips data that the mesh
 * doesn't keep. Whether there are edge flags or UVs is told by comparing array sizes with the
 * number of facets or points, so that is asked before the number changes. Normals take part only
 * when the flag ties them to the kind of item that is edited. The points of a facet must be there
 * before the facet where its normal is to be calculated.
 */
#include "GraphUtil/FacetedTopology/FacetedTopologyImpl.h"
#include "platform/diagnostics/Diagnostics.h"

// Adding, changing and removing facets and points. Each keeps all data of the mesh in step; colours come last, when the
// numbers are the new ones.

namespace {

constexpr char const* source = "GraphUtil/FacetedTopology";
constexpr double zeros[3] = {};

// A call without data that the mesh needs is reported, and goes on with zeros.
double const* orZeros(double const* given) {
  if (!given) dbgCrash(source);
  return given ? given : zeros;
}

}

// A negative index becomes a huge unsigned number (-1 turns into 4294967295), so one comparison
// refuses both ends.
bool FacetedTopologyImpl::isFacet(int i) const {
  bool const exists = unsigned(i) < unsigned(numFacets());
  if (!exists) dbgCrash(source);
  return exists;
}

void FacetedTopologyImpl::checkRoomForPoints(int count) const {
  int const limit = maxNumPoints();
  // Subtracting avoids an overflow of numPoints() + count. With a limit of 65534 and 65000 points,
  // 534 more pass and 535 are reported; the caller goes on either way.
  if (limit != 0 && count > limit - numPoints()) dbgCrash(source);
}

void FacetedTopologyImpl::extendFacets(int count, int growth) {
  if (count < 0) return dbgCrash(source);
  // Asked before the facets grow: with 10 flags and 10 facets extended by 5, a later question
  // would compare 10 with 15 and leave the flags behind.
  if (hasEdgeVisFlags()) internalExtendEdgeVisFlags(count, growth);
  internalExtendFacets(count, growth);
  if (getNormalsFlag() == NF_OnePerFacet) internalExtendNormals(count, growth);
  internalExtendFacetColors(count);
}

void FacetedTopologyImpl::changeFacet(int i, int const* facet, double const* normal, char const* visFlags) {
  if (!isFacet(i)) return;
  if (visFlags && hasEdgeVisFlags()) internalSetEdgeVisFlags(i, *visFlags);
  if (facet) internalSetFacet(i, facet);
  if (getNormalsFlag() != NF_OnePerFacet) return;
  double computed[3] = {};
  // Without a given normal the stored one is replaced, even when only flags were passed. The facet
  // is read back, since `facet` may be null.
  if (!normal) {
    int stored[3];
    computeFacetNormal(getFacet(i, stored), computed);
  }
  internalSetNormal(i, normal ? normal : computed, false);
}

int FacetedTopologyImpl::addFacet(int const* facet, double const* normal, char const* visFlags) {
  if (!facet) {
    dbgCrash(source);
    return -1;
  }
  if (hasEdgeVisFlags()) internalAppendEdgeVisFlags(visFlags ? *visFlags : 0, 2);
  int const index = internalAppendFacet(facet, 2);
  if (getNormalsFlag() == NF_OnePerFacet) {
    double computed[3] = {};
    if (!normal) computeFacetNormal(facet, computed);
    internalAppendNormal(normal ? normal : computed, 2);
  }
  internalAppendFacetColor();
  return index;
}

void FacetedTopologyImpl::addFacets(Arr<int[3]> const& facets, Arr<double[3]> const* normals,
                                    Arr<char> const* visFlags) {
  int const count = facets.size();
  if (hasEdgeVisFlags()) {
    if (visFlags) internalAppendEdgeVisFlagsArr(*visFlags);
    else internalExtendEdgeVisFlags(count, 2);
  }
  internalAppendFacets(facets);
  if (getNormalsFlag() == NF_OnePerFacet) {
    if (normals && normals->size() != count) dbgCrash(source);
    if (normals) internalAppendNormals(normals, false);
    else if (Arr<float[3]>* const own = internalGetFloatNormals()) internalAppendFacetNormals(facets, *own);
  }
  internalExtendFacetColors(count);
}

// The last facet fills the gap, so the order isn't kept: deleting facet 1 of five moves facet 4 to
// place 1. Deleting the last one copies it onto itself first.
void FacetedTopologyImpl::deleteFacet(int i) {
  if (!isFacet(i)) return;
  int const last = numFacets() - 1;
  if (hasEdgeVisFlags()) {
    internalSetEdgeVisFlags(i, getEdgeVisFlags(last));
    internalRemoveLastEdgeVisFlags();
  }
  int facet[3];
  internalSetFacet(i, getFacet(last, facet));
  internalRemoveLastFacet();
  if (getNormalsFlag() == NF_OnePerFacet) {
    double normal[3] = {};
    // `last` still fits here: the facets are one shorter by now, but the normals aren't yet.
    internalSetNormal(i, getNormal(last, normal), false);
    internalRemoveLastNormal();
  }
  internalCopyFacetColor(last, i);
  internalRemoveLastFacetColor();
}

void FacetedTopologyImpl::extendPoints(int count, int growth) {
  if (count < 0) return dbgCrash(source);
  checkRoomForPoints(count);
  internalExtendPoints(count, growth);
  if (getNormalsFlag() == NF_OnePerPoint) internalExtendNormals(count, growth);
  internalExtendUVs(count, growth);
  internalExtendPointColors(count);
}

Err FacetedTopologyImpl::changePoint(int i, double const* point, double const* normal, bool unitise, double const* uv) {
  if (unsigned(i) >= unsigned(numPoints())) {
    dbgCrash(source);
    return ErrInvalidInput;
  }
  if (uv && hasUVs()) internalSetUV(i, uv);
  if (point) internalSetPoint(i, point);
  // Once the index is accepted only a normal reports failure, and by then the UV and the point are
  // already changed.
  return normal && getNormalsFlag() == NF_OnePerPoint ? internalSetNormal(i, normal, unitise) : ErrNone;
}

int FacetedTopologyImpl::addPoint(double const (&point)[3], double const* normal, bool unitise, double const* uv,
                                  int growth) {
  checkRoomForPoints(1);
  if (hasUVs()) internalAppendUV(orZeros(uv), growth);
  int const index = internalAppendPoint(point, growth);
  if (getNormalsFlag() == NF_OnePerPoint) {
    // internalAppendNormal can't unitise, so a single copy stands in for it.
    if (unitise) internalAppendCopiesOfNormal(1, orZeros(normal), true);
    else internalAppendNormal(orZeros(normal), growth);
  }
  internalAppendPointColor();
  return index;
}

// `numPoints` is the number of new points, not the mesh's. Has to run before they are appended, as
// hasUVs() compares sizes.
void FacetedTopologyImpl::appendUVsOfPoints(Arr<double[2]> const* uvs, int numPoints) {
  if (!hasUVs()) return;
  if (!uvs || uvs->size() != numPoints) dbgCrash(source);
  if (uvs) internalAppendUVs(*uvs);
  else internalExtendUVs(numPoints, 2);
}

void FacetedTopologyImpl::addPoints(Arr<double[3]> const& points, Arr<double[3]> const* normals, bool unitise,
                                    Arr<double[2]> const* uvs) {
  int const count = points.size();
  checkRoomForPoints(count);
  appendUVsOfPoints(uvs, count);
  internalAppendPoints(points);
  if (getNormalsFlag() == NF_OnePerPoint) {
    if (!normals || normals->size() != count) dbgCrash(source);
    if (normals) internalAppendNormals(normals, unitise);
    else internalExtendNormals(count, 2);
  }
  internalExtendPointColors(count);
}

void FacetedTopologyImpl::addPoints(Arr<double[3]> const& points, double const (&normal)[3], bool unitise,
                                    Arr<double[2]> const* uvs) {
  int const count = points.size();
  checkRoomForPoints(count);
  appendUVsOfPoints(uvs, count);
  internalAppendPoints(points);
  if (getNormalsFlag() == NF_OnePerPoint) internalAppendCopiesOfNormal(count, normal, unitise);
  internalExtendPointColors(count);
}
