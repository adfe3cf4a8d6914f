#pragma once
#include "GraphUtil/TilePatterns/TilePattern.h"

class TilePatternMotif;

// Tiles on a rectangular grid: several motifs, each repeated over the plane.
// Whoever changes the motifs of a built-in pattern makes it the user's own.
class Rect2DTilePattern : public TilePattern {
public:
  DECLARE_RUNTIME_CLASS(Rect2DTilePattern);

  // Further patterns, to develop with: of one motif, and of several
  enum DevPatternTypes_Single : int {
    Empty,
    LeftGhost,
    LeftGhostRefined,
    Worm,
    WormRefined,
    LeftTetris,
    LeftTetrisRefined,
    RightPara,
    Angle,
    DancingBags,
    Zu,
    ZuRefined,
    Holes,
    SparseSquares3_2,
    SparseSquares2,
    Rose0,
    Rose1,
    RoseAlt,
    SnowFlake4,
    SnowFlake4Alt,
    SnowFlake6,
    SnowFlake6A,
    FoldedSingle,
    FoldedRotatedSingle,
    TriangleStepSplitSingle,
    Gem2_5
  };
  enum DevPatternTypes_Multi : int {
    Stars,
    Gem3,
    Folded,
    FoldedRefined,
    FoldedRotated,
    TriangleStepSplit,
    Bathroom,
    BathroomAlt,
    Gears23,
    Gears57,
    Gears57u,
    Cubes,
    CubesV,
    CubesDrunken,
    CubesSkewed,
    Hoods,
    HoodsRefined
  };

  Rect2DTilePattern();
  explicit Rect2DTilePattern(AString const& name);             // with one empty motif
  explicit Rect2DTilePattern(Rect2DTilePattern const* other);  // null: as without argument
  Rect2DTilePattern(Rect2DTilePattern const& other);
  explicit Rect2DTilePattern(PatternTypes type);
  explicit Rect2DTilePattern(DevPatternTypes_Single type);
  explicit Rect2DTilePattern(DevPatternTypes_Multi type);
  Rect2DTilePattern& operator=(Rect2DTilePattern const& other);
  ~Rect2DTilePattern() override;

  void dump(ADumpContext& out) const override;
  int getTilesPerSeedNode() const override { return m_tiles.size(); }
  TilePatternDefinitionEnum getTilePatternDefinitionEnum() const override { return Rect2D; }
  Owner<TilePattern> copy() const override;  // of a pattern without motifs: with an empty one
  bool synchWith(TilePattern const* other) override;
  bool isRegular() const override { return true; }
  bool isEqual(TilePattern const* other) const override;

  int getMotifQua() const { return m_tiles.size(); }
  TilePatternMotif const* getTileMotif(int index) const;  // null: none
  TilePatternMotif* getTileMotifForWrite(int index);
  // These take the motif over, unless they answer false: there is no such index. It may be null.
  bool addMotif(int index, Owner<TilePatternMotif>& motif);  // at the end, for -1 and for any present index
  bool replaceMotif(int index, Owner<TilePatternMotif>& motif);
  bool removeMotif(int index);
  void setAsDefault();  // what the user starts a new pattern from

  // Whether the sides of tiles get a corner at every point of the grid that they touch
  bool shouldExtendBoundaries() const { return m_shouldExtendBoundaries; }
  bool checkPatternsOverlap() const { return true; }
  void getMaxTileSize(int& maxWidth, int& maxHeight) const;  // of all tiles, in all their rotations

private:
  bool m_shouldExtendBoundaries = true;
  OwnerArr<TilePatternMotif> m_tiles;
};
