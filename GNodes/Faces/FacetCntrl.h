#pragma once
#include "GNodes/Faces/FaceFacetingTriangleTester.h"
#include "platform/foundation/Err.h"

// For developers: force the settings of all tessellations. They begin with the values of a new FacetCntrl.
extern double g_dbgTriangleChordalEps, g_dbgTriangleAngleEps, g_dbgTriangleMinAngle, g_dbgTriangleMaxSize;
extern int g_dbgTriangleBndPtIncr, g_dbgTriangulationType;
extern int g_dbgAlwaysRetesselate;  // not 0: facets are never used again
extern bool g_dbgUseSilhouetteEdgesForTesselation;

// How finely a face is to be faceted, in feet and radians.
struct FacetCntrl {
  static constexpr double standardChordalEps = 1.0 / 24;
  static constexpr double standardAngleEps = 0.34906585039886556;  // 20 degrees
  static constexpr double standardMinAngle = 0.13962634015954623;  // 8 degrees
  static constexpr int standardBndPtIncr = 2;

  FacetCntrl() = default;
  FacetCntrl(FacetCntrl const& other) { *this = other; }
  FacetCntrl& operator=(FacetCntrl const& other);  // a tester stays when the other record has none

  double chordalEps = standardChordalEps;  // largest distance of a triangle from the surface
  double angleEps = standardAngleEps;      // largest turn from triangle to triangle
  double minAngle = standardMinAngle;      // in a triangle. Negative: no limit
  double maxSize = 0;                      // of a triangle; 0: no limit
  int bndPtIncr = standardBndPtIncr;       // every how many points of the boundary are used
  int faceLod = 0;                         // level of detail, 0 to 15
  bool usesLod = false;                    // else the middle level holds
  int maxNumNewPoints = 20000;             // that may be added inside the face
  bool skipsSmallLoops = false;

  void adjustForForcedSettings();  // the first five
  int getTriangulationType() const { return g_dbgTriangulationType; }
  static bool alwaysRetesselate() { return g_dbgAlwaysRetesselate != 0; }
  static bool useSilhouetteEdgesForTesselation() { return g_dbgUseSilhouetteEdgesForTesselation; }
  bool increaseMaxNumNewPoints(int n);  // false: it was as large already

  Err setTriangleTester(Owner<FaceFacetingTriangleTester>& tester);  // takes it over
  void unsetTriangleTester() { m_triangleTester = nullptr; }
  FaceFacetingTriangleTester const* getTriangleTester() const { return m_triangleTester.get(); }  // null: none
private:
  Owner<FaceFacetingTriangleTester> m_triangleTester;
};
