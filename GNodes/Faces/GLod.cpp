/*
 * Puts the word together, decides whether cached facets serve a request, and lets debugging
 * settings replace parts of a word.
 */
#include "GNodes/Faces/GLod.h"

std::int32_t g_dbgForceLodSettings, g_dbgLodFacetValidity, g_dbgUseLod, g_dbgLodScale;

GLod::GLod(GLodDrawType drawType, FacetValidity validity, bool useSizeRejection, bool useVhlr, bool useLod,
           unsigned int lod, GTextureWrappingType wrapping, bool exported, bool clip, bool skipSmallLoops)
  : m_word(0) {
  // The word starts from 0 and not from the default, whose set bits would otherwise stay in places
  // that no setter writes.
  setDrawType(drawType)
      .setFacetValidity(validity)
      .setUseSizeRejection(useSizeRejection)
      .setUseVhlr(useVhlr)
      .setUseLod(useLod)
      .setLod(lod);
  setTextureWrapperType(wrapping).setExport(exported).setClip(clip).setSkipSmallLoops(skipSmallLoops);
}

GLod GLod::ofFacets(FacetValidity validity, unsigned int faceLod, bool skipSmallLoops, bool useLod) {
  return {LodDraw_Mesh, validity, true, false, useLod, faceLod, TextureWrapping_None, false, true, skipSmallLoops};
}

bool GLod::servesRequest(GLod const& requested, unsigned int faceLod, LodDependency dependency) const {
  // Facets_Failed passes too, so a failure is also an answer for every level.
  if (dependency == LodDependency_None && getFacetValidity() != Facets_None) return true;
  return getFacetValidity() == requested.getFacetValidity() && getLod() == faceLod &&
         getSkipSmallLoops() == requested.skipsSmallLoops();
}

bool GLod::forceLodSettings() { return g_dbgForceLodSettings != 0; }

void GLod::adjustForForcedLodSettings() {
  if (!forceLodSettings()) return;
  // These globals start at 0, which counts as a setting: turning on the first alone forces
  // Facets_None, no level in force and level 0.
  if (g_dbgLodFacetValidity >= 0) setFacetValidity(FacetValidity(g_dbgLodFacetValidity));
  if (g_dbgUseLod >= 0) setUseLod(g_dbgUseLod != 0);
  if (g_dbgLodScale >= 0) setLod(unsigned(g_dbgLodScale));
}
