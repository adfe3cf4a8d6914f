#pragma once

class GLod;
class GView;

// Levels of detail. A level stands for a scale, in pixels a foot of the model, and grows with it: from 0 (32/165) to 15
// (12288). Tessellations take their tolerances from it, so that a curve or face is computed for few scales and kept.
// Without GLod::getUseLod a middle level holds for all scales.
class LODManager {
public:
  static constexpr int getMinLod() { return 0; }
  static constexpr int getMinCurveLod() { return 0; }
  static constexpr int getMinEdgeLod() { return 0; }
  static constexpr int getMinFaceLod() { return 0; }
  static constexpr int getMinSilhEdgeLod() { return 0; }
  static constexpr int getMaxLod() { return 15; }
  static constexpr int getMaxCurveLod() { return 15; }
  static constexpr int getMaxSilhEdgeLod() { return 15; }
  static int getMaxEdgeLod();
  static int getMaxFaceLod();
  static int getDefaultEdgeLod();
  static int getDefaultFaceLod();
  static int getDefaultEdgeLodMax();

  // Of a request
  static int getCurveLod(GLod const& lod);
  static int getSilhEdgeLod(GLod const& lod);
  static int getEdgeLod(GLod const& lod);
  static int getFaceLod(GLod const& lod);

  static int findLod(GView const& view, int resolution);  // resolution: of the device, in dots an inch
  static double findLocalToPixelScale(GLod const& lod);

  // How far a tessellation may be off, in pixels
  static constexpr double getCurveTessEpsPixels() { return 1; }
  static constexpr double getEdgeTessEpsPixels() { return 0.5; }
  static constexpr double getSilhEdgeTessEpsPixels() { return 0.5; }
  static double getFaceTessEpsPixels();
  // The same in feet. For curves one pixel of the view when the level doesn't count; view may be null
  static double findCurveTessEps(GLod const& lod, GView const* view);
  static double findSilhEdgeTessEps(GLod const& lod);
  static double findFaceTessEpsFactor(GLod const& lod);  // by which the tolerance of a face is multiplied

  // Which of an edge's stored points are used: 1 all, n every n-th, -n all, with n - 1 points more between two of them.
  static int findEdgeTessIncr(GLod const& lod);
  static int findEdgeTessIncr(int lod);
  static int findEdgeLodMax(double angle);  // highest useful level of an edge that turns by so much between two points
  // How many levels lie between the standard tolerance and this one
  static int findEdgeLodOffset(double tolerance);

  static int getFacetCacheSize();  // levels that a curved face keeps
  static void setFacetCacheSize(int size);
};

// Small objects that are looked at closely get finer tessellations than the middle level's.
bool betterTesselationOfSmallObjects();
