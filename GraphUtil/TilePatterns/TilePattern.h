#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"
#include "platform/services/Resources.h"

// How a surface is covered with tiles. The application keeps its patterns and lays the tiles.
class TilePattern : public AObject {
public:
  DECLARE_RUNTIME_CLASS(TilePattern);
  CLASS_ALLOCATION;

  // The built-in patterns. Bent triangles have a corner in the middle of one side. Checkerboards leave every other
  // place free.
  enum PatternTypes : int {
    None,
    Rectangle,
    TriangleBent,
    Rhomboid,
    Hexagon,
    HalfStep,
    ThirdStep,
    TriangleCheckerboardBent,
    RectangleCheckerboard,
    RhomboidCheckerboard,
    TriangleStepBent,
    Arrows,
    Zigzag,
    Octagon,
    OctagonRotate,
    TriangleFlat,
    TriangleCheckerboardFlat
  };
  static constexpr int numPatternTypes = TriangleCheckerboardFlat + 1;
  // Of each of them: its name, previews of 32, 64 and 128 pixels, and tiles of 32 and 64, which none has
  static ResourceId const PatternResources[numPatternTypes][6];

  enum TilePatternDefinitionEnum : int { Generic = 0, Rect2D = 1 };  // the kind of class

  void dump(ADumpContext& out) const override;
  virtual int getTilesPerSeedNode() const = 0;
  virtual TilePatternDefinitionEnum getTilePatternDefinitionEnum() const { return Generic; }
  virtual Owner<TilePattern> copy() const = 0;
  virtual bool synchWith(TilePattern const* other) = 0;  // false: other is of another kind, and this is the default now
  virtual bool isRegular() const { return false; }
  virtual bool isEqual(TilePattern const* other) const;  // built-in patterns by their number, others by name

  // Built-in patterns are named in the user's language, whatever name they are given.
  AString getName() const;
  void setName(AString const& name) { m_name = name; }
  void rename(AString const& name) { m_name = name; }
  int getPatternId() const { return m_orlixPatternId; }  // a PatternTypes value; -1: a pattern of the user's
  PatternTypes getTilePatternType() const { return PatternTypes(m_orlixPatternId); }

  // For null, patterns of the user's, and where there is no picture: the empty id
  static bool isNoPattern(TilePattern const* pattern);
  static ResourceId get32xPatternBitmapResourceId(TilePattern const* pattern) { return getResource(pattern, 1); }
  static ResourceId get64xPatternBitmapResourceId(TilePattern const* pattern) { return getResource(pattern, 2); }
  static ResourceId get128xPatternBitmapResourceId(TilePattern const* pattern) { return getResource(pattern, 3); }
  static ResourceId get32xTileBitmapResourceId(TilePattern const* pattern) { return getResource(pattern, 4); }
  static ResourceId get64xTileBitmapResourceId(TilePattern const* pattern) { return getResource(pattern, 5); }

protected:
  void setPatternId(int id) { m_orlixPatternId = id; }
private:
  static ResourceId getResource(TilePattern const* pattern, int column);
  std::int32_t m_orlixPatternId = -1;
  AString m_name;
};
