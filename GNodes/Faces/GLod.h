#pragma once
#include "platform/foundation/Bits.h"

enum FacetValidity : std::int32_t {  // what facets are wanted, or were made for
  Facets_None = 0,
  Facets_Lod = 1,                  // for a level of detail
  Facets_UV = 2,                   // for rendering, with UV coordinates
  Facets_UVAllBoundaryPoints = 4,  // with UV coordinates, and every point of the boundary
  Facets_Failed = 5,               // couldn't be made: nobody tries again until the face changes
};

enum GTextureWrappingType : std::int32_t { TextureWrapping_None = 0, TextureWrapping_Parametric = 1 };
enum GLodDrawType : std::int32_t { LodDraw_Lines = 0, LodDraw_Region = 1, LodDraw_Mesh = 2 };
// How a face keeps its facets
enum LodDependency : std::int32_t { LodDependency_Unknown = 0, LodDependency_PerLod = 1, LodDependency_None = 2 };

// How finely something is drawn and for whom: one word that goes with every request for facets. Caches keep the word
// that their facets were made for.
class GLod {
public:
  GLod() = default;
  GLod(GLodDrawType drawType, FacetValidity validity, bool useSizeRejection, bool useVhlr, bool useLod,
       unsigned int lod, GTextureWrappingType wrapping, bool exported, bool clip, bool skipSmallLoops);
  // The word of cached facets, and of a request that comes without one.
  static GLod ofFacets(FacetValidity validity = Facets_Lod, unsigned int faceLod = 0, bool skipSmallLoops = false,
                       bool useLod = false);

  FacetValidity getFacetValidity() const { return FacetValidity(get(0, 8)); }
  GTextureWrappingType getTextureWrapperType() const { return GTextureWrappingType(get(8, 8)); }
  GLodDrawType getDrawType() const { return GLodDrawType(get(16, 4)); }
  unsigned int getLod() const { return get(20, 4); }  // 0 to 15, coarse to fine
  bool getUseSizeRejection() const { return get(24, 1); }
  // Vector hidden lines: points in double precision; also caps the silhouettes' tolerance
  bool getUseVhlr() const { return get(25, 1); }
  bool getUseLod() const { return get(26, 1); }  // the level is in force
  bool getExport() const { return get(27, 1); }  // UV coordinates in double precision, and no small loop is skipped
  bool getClip() const { return get(28, 1); }
  bool getSkipSmallLoops() const { return get(29, 1); }  // loops of a few pixels may be left out
  // Whether they really are
  bool skipsSmallLoops() const { return getUseLod() && getSkipSmallLoops() && !getExport(); }

  // Too large values lose their upper bits.
  GLod& setFacetValidity(FacetValidity validity) { return set(0, 8, validity); }
  GLod& setTextureWrapperType(GTextureWrappingType type) { return set(8, 8, type); }
  GLod& setDrawType(GLodDrawType type) { return set(16, 4, type); }
  GLod& setLod(unsigned int lod) { return set(20, 4, lod); }
  GLod& setUseSizeRejection(bool on) { return set(24, 1, on); }
  GLod& setUseVhlr(bool on) { return set(25, 1, on); }
  GLod& setUseLod(bool on) { return set(26, 1, on); }
  GLod& setExport(bool on) { return set(27, 1, on); }
  GLod& setClip(bool on) { return set(28, 1, on); }
  GLod& setSkipSmallLoops(bool on) { return set(29, 1, on); }

  std::uint32_t getWord() const { return m_word; }
  bool operator==(GLod const&) const = default;

  // Whether facets that were made for this word will do. faceLod: the face level of detail of the requested word.
  bool servesRequest(GLod const& requested, unsigned int faceLod, LodDependency dependency) const;

  static bool forceLodSettings();  // for debugging: the settings below take the place of what views ask for
  void adjustForForcedLodSettings();

private:
  std::uint32_t get(int first, int width) const { return gfx::getBits(m_word, first, width); }
  GLod& set(int first, int width, std::uint32_t value) {
    gfx::setBits(m_word, first, width, value);
    return *this;
  }
  std::uint32_t m_word = 0x11000001;  // facets for a level of detail, with size rejection and clipping
};
static_assert(sizeof(GLod) == 4);

// Written by debugging tools only. The first turns the others on; each of them counts unless it is negative.
extern std::int32_t g_dbgForceLodSettings, g_dbgLodFacetValidity, g_dbgUseLod, g_dbgLodScale;
