/*
 * Holds the developers' global tessellation settings and copies and adjusts the records that
 * control faceting. Chordal and angle tolerance, smallest angle, largest size and boundary
 * increment reach a record when adjustForForcedSettings is called; the other globals are read
 * directly by the record's getters.
 */
#include "GNodes/Faces/FacetCntrl.h"
#include "platform/diagnostics/Diagnostics.h"

constinit double g_dbgTriangleChordalEps = FacetCntrl::standardChordalEps;
constinit double g_dbgTriangleAngleEps = FacetCntrl::standardAngleEps;
constinit double g_dbgTriangleMinAngle = FacetCntrl::standardMinAngle;
constinit double g_dbgTriangleMaxSize = 0;
constinit int g_dbgTriangleBndPtIncr = FacetCntrl::standardBndPtIncr;
constinit int g_dbgTriangulationType = 2;
constinit int g_dbgAlwaysRetesselate = 0;
constinit bool g_dbgUseSilhouetteEdgesForTesselation = false;

FacetCntrl& FacetCntrl::operator=(FacetCntrl const& other) {
  // Otherwise assigning a record to itself would replace its tester with a copy, or lose it if it
  // can't be copied.
  if (&other == this) return *this;
  chordalEps = other.chordalEps;
  angleEps = other.angleEps;
  minAngle = other.minAngle;
  maxSize = other.maxSize;
  bndPtIncr = other.bndPtIncr;
  faceLod = other.faceLod;
  usesLod = other.usesLod;
  maxNumNewPoints = other.maxNumNewPoints;
  skipsSmallLoops = other.skipsSmallLoops;
  if (other.m_triangleTester) {
    // Each record owns its tester, hence the copy. If that comes back empty, the former tester is
    // gone too and only a warning tells of it.
    m_triangleTester = other.m_triangleTester->copy();
    if (!m_triangleTester)
      dbgWarn(8, {"GraphUtil/FacetCntrl", 77},
              "Cannot copy FaceFacetingTriangleTester; face triangulation may not satisfy input requirements.");
  }
  return *this;
}

void FacetCntrl::adjustForForcedSettings() {
  chordalEps = g_dbgTriangleChordalEps;
  angleEps = g_dbgTriangleAngleEps;
  minAngle = g_dbgTriangleMinAngle;
  maxSize = g_dbgTriangleMaxSize;
  bndPtIncr = g_dbgTriangleBndPtIncr;
}

bool FacetCntrl::increaseMaxNumNewPoints(int n) {
  // The limit only grows here; an equal or smaller n changes nothing.
  if (n <= maxNumNewPoints) return false;
  maxNumNewPoints = n;
  return true;
}

Err FacetCntrl::setTriangleTester(Owner<FaceFacetingTriangleTester>& tester) {
  m_triangleTester = std::move(tester);
  return ErrNone;
}
