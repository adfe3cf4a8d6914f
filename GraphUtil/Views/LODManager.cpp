/*
 * Turns scales into levels, and levels into tolerances and steps, by means of one table that
 * levels() builds at its first use and that stays constant afterwards. findLod makes a level of a
 * view's scale; the functions that take a GLod read a level from it and look up what belongs to
 * it. Neighbouring levels differ in scale by a factor of about 2.09, the fifteenth root of 63360.
 * A debug mode keeps edges and faces from getting finer than the standard.
 */
#include "GraphUtil/Views/LODManager.h"
#include "GNodes/Faces/GLod.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int maxLod = LODManager::getMaxLod();
constexpr double coarsestScale = 32.0 / 165, rangeOfScales = 63360;  // pixels a foot; the finest over the coarsest

struct Levels {
  double const logOfRatio = std::log(rangeOfScales) / maxLod;  // of the scales of two neighbours
  double const standardTol = TessEpsCntrl().getTessTol();      // feet
  // Needs the two members above, which are initialized first because they are declared first.
  int const standardLod = findLod(0.5 / standardTol);          // where half a pixel is the standard tolerance
  double const standardFaceScale = 0.5 / (4 * standardTol);
  double scales[maxLod + 1];
  int edgeIncrements[maxLod + 1];
  int edgeLodMax;

  Levels() {
    for (int lod = 0; lod <= maxLod; ++lod) {
      scales[lod] = coarsestScale * std::exp(logOfRatio * lod);
      // a chord's error grows with the square of its length
      double const points = gfx::guardedSqrt(0.5 / scales[lod] / standardTol);
      // Never 0: 2.3 gives 3, every third point; 0.4 gives -3, two more points between neighbours;
      // 0.9 gives -1, which like 1 means all points.
      edgeIncrements[lod] = points >= 1 ? int(points + 0.75) : -int(1 / points + 0.75);
    }
    // Searches edgeIncrements, so it has to wait until the loop has filled them.
    edgeLodMax = findEdgeLodMax(TessEpsCntrl().getTessAngleTol());
  }
  int findLod(double scale) const {
    // Rounds to the nearest level by logarithm: 96 pixels a foot lie 8.4 steps above the coarsest
    // scale and give level 8. The tiny addend keeps the logarithm finite for scale 0, which ends
    // at level 0.
    return std::clamp(gfx::truncToInt(std::floor(std::log((scale + 1e-9) / coarsestScale) / logOfRatio + 0.5)), 0,
                      maxLod);
  }
  int findEdgeLodMax(double angle) const {
    // The angle is in radians. One of 20 degrees gives 3 parts, and the result is one above the
    // highest level that divides no finer than that.
    int const usefulParts = gfx::truncToInt(std::floor(angle * 180 / std::numbers::pi / 5 - 0.25));
    for (int lod = maxLod - 1; lod >= 0; --lod)
      if (edgeIncrements[lod] >= -usefulParts) return lod + 1;
    return maxLod;
  }
};

Levels const& levels() {
  static Levels const result;
  return result;
}

}

bool betterTesselationOfSmallObjects() { return !DebugModes::DontUseBetterTesselationOfSmallObjects.isOn(); }

int LODManager::getDefaultEdgeLod() { return levels().standardLod; }
int LODManager::getDefaultFaceLod() { return levels().standardLod; }
int LODManager::getDefaultEdgeLodMax() { return levels().edgeLodMax; }
int LODManager::getMaxEdgeLod() { return betterTesselationOfSmallObjects() ? maxLod : getDefaultEdgeLod(); }
int LODManager::getMaxFaceLod() { return betterTesselationOfSmallObjects() ? maxLod : getDefaultFaceLod(); }

int LODManager::getCurveLod(GLod const& lod) { return int(lod.getLod()); }
int LODManager::getSilhEdgeLod(GLod const& lod) { return int(lod.getLod()); }
int LODManager::getEdgeLod(GLod const& lod) {
  return lod.getUseLod() ? std::min(int(lod.getLod()), getMaxEdgeLod()) : getDefaultEdgeLod();
}
int LODManager::getFaceLod(GLod const& lod) {
  return lod.getUseLod() ? std::min(int(lod.getLod()), getMaxFaceLod()) : getDefaultFaceLod();
}

int LODManager::findLod(GView const& view, int resolution) {
  // nobody sees more than 600 dots an inch
  return levels().findLod(view.getLocalToPixelScale() * (resolution > 600 ? 600.0 / resolution : 1));
}

// The level isn't clamped here, so it must lie between 0 and 15.
double LODManager::findLocalToPixelScale(GLod const& lod) { return levels().scales[lod.getLod()]; }

double LODManager::getFaceTessEpsPixels() { return levels().standardFaceScale / 24; }

double LODManager::findCurveTessEps(GLod const& lod, GView const* view) {
  return !lod.getUseLod() && view ? view->getPixelSizeInLocal() : getCurveTessEpsPixels() / findLocalToPixelScale(lod);
}

double LODManager::findSilhEdgeTessEps(GLod const& lod) {
  double const eps = getSilhEdgeTessEpsPixels() / findLocalToPixelScale(lod);
  return lod.getUseVhlr() ? std::min(eps, levels().standardTol) : eps;
}

double LODManager::findFaceTessEpsFactor(GLod const& lod) {
  if (!lod.getUseLod()) return 1;
  // Below 1 for levels finer than the standard face scale: at eight times that scale the tolerance
  // shrinks to an eighth.
  double const factor = levels().standardFaceScale / findLocalToPixelScale(lod);
  return betterTesselationOfSmallObjects() ? factor : std::max(factor, 1.0);
}

int LODManager::findEdgeTessIncr(int lod) { return levels().edgeIncrements[std::clamp(lod, 0, maxLod)]; }

int LODManager::findEdgeTessIncr(GLod const& lod) {
  if (!lod.getUseLod()) return 1;
  int const increment = findEdgeTessIncr(int(lod.getLod()));
  return betterTesselationOfSmallObjects() ? increment : std::max(increment, 1);
}

int LODManager::findEdgeLodMax(double angle) { return levels().findEdgeLodMax(angle); }

int LODManager::findEdgeLodOffset(double tolerance) {
  if (std::abs(tolerance) <= gfx::zeroTol) return 0;
  // Positive for coarser tolerances: four times the standard one gives 2, a quarter of it gives
  // -2.
  return gfx::truncToInt(std::floor(std::log(tolerance / levels().standardTol) / levels().logOfRatio + 0.75));
}

int LODManager::getFacetCacheSize() { return getOptions().facetCacheSize; }
void LODManager::setFacetCacheSize(int size) { getOptionsForWrite().facetCacheSize = size; }
