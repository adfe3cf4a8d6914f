/*
 * Fills motifs from constant tables of tiles. The constructor and the two catalogue functions turn
 * a pattern number into one row or a group of rows, replace or refuse numbers outside the table,
 * and let Tile::copyTo write each row into a motif. The built-in and the single tiles are indexed
 * by the enum value, so the order of their rows is part of the lookup. Patterns of several tiles
 * are found by counting the rows that have a name. The tables are the only shared state, and
 * nothing changes them.
 */
#include "GraphUtil/TilePatterns/TilePatternMotif.h"
#include "platform/diagnostics/Diagnostics.h"
#include <initializer_list>

// The motifs of the built-in patterns and of the patterns to develop with.

namespace {

// A list that carries its own length, with fixed room so that whole tables can be constants. Only
// the first count values belong to the list.
struct Numbers {
  // The tables are evaluated while compiling, so a 57th number would write past values and stop
  // the build. The second tile of Gears 57u has 28 corners and fills all 56 places. The cast gives
  // no such help: numbers have to lie between -128 and 127 to be kept as they are.
  constexpr Numbers(std::initializer_list<int> list) {
    for (int value : list) values[count++] = static_cast<signed char>(value);
  }
  int count = 0;
  signed char values[56] = {};
};

// What is turned and where it then lies, in threes: as is and at the seed node
constexpr Numbers plain{0, 0, 0};

// One table row. The outline is relative to the node: in Bathroom (2) the octagon has its seed at
// (0,1), so its edge from (0,0) to (1,0) comes to lie from (0,1) to (1,1), on the side of the
// square whose seed is (0,0).
struct Tile {
  int shifts[2][2];   // to the neighbours
  Numbers outline;    // x, y of the corners
  Numbers rotations;  // see plain
  bool alt45;
  int seed[2];
  // Lets a row write a shift or the seed as {x, y}; the constructor couldn't take an array by
  // value.
  struct Point {
    int x, y;
  };
  // A row may stop after its outline: the tile is then not turned, not alt45, and has its seed at
  // (0,0). A row with another seed must spell out the two arguments before it, hence the plain,
  // false in the tables.
  constexpr Tile(Point a, Point b, Numbers const& corners, Numbers const& turned = plain, bool isAlt45 = false,
                 Point start = {0, 0})
    : shifts{{a.x, a.y}, {b.x, b.y}}, outline(corners), rotations(turned), alt45(isAlt45), seed{start.x, start.y} {}

  // Overwrites every field of the motif, so one that held another pattern before keeps nothing of
  // it. The motif must exist.
  void copyTo(TilePatternMotif* motif) const {
    motif->getSeedCoordForWrite()[0] = seed[0];
    motif->getSeedCoordForWrite()[1] = seed[1];
    for (int i = 0; i < 2; ++i)
      for (int k = 0; k < 2; ++k) motif->getNeighborShiftForWrite(i)[k] = shifts[i][k];
    motif->setAlt45(alt45);
    // Below, only the listed rotations are set, so the others must be cleared first. Otherwise a
    // motif that held Rose_0, with all eight, and now becomes Holes would keep seven turned
    // copies.
    for (int i = 0; i < 8; ++i)
      for (int& number : motif->getRotationInfoFW(i)) number = 0;
    // For TriangleBent, {0,0,0, 4,0,2} switches on rotation 0 in place and rotation 4, the half
    // turn, moved by (0,2). The corner (1,1) is turned to (-1,-1) and moved to (-1,1), so both
    // copies share the side from (-1,1) to (1,1). The list must consist of whole threes that start
    // with 0 to 7.
    for (int i = 0; i < rotations.count; i += 3) {
      int(&rotation)[3] = motif->getRotationInfoFW(rotations.values[i]);
      rotation[0] = 1;
      rotation[1] = rotations.values[i + 1];
      rotation[2] = rotations.values[i + 2];
    }
    // The size has to be set before the corners, since setBoundaryPoint refuses an index outside
    // the boundary and its answer isn't used here. An empty outline leaves the motif without
    // corners.
    motif->setBoundarySize(outline.count / 2);
    for (int i = 0; i < outline.count; i += 2) motif->setBoundaryPoint(i / 2, outline.values[i], outline.values[i + 1]);
  }
};

struct NamedTile {
  char const* name;
  Tile tile;
};
constexpr char const* more = nullptr;  // of the pattern above

// clang-format off
constexpr Tile builtInTiles[] = {
  {{0, 0}, {0, 0}, {}},  // None
  {{1, 0}, {0, 1}, {0,0, 1,0, 1,1, 0,1}},  // Rectangle
  {{1, 1}, {2, 0}, {0,0, 1,1, 0,1, -1,1}, {0,0,0, 4,0,2}},  // TriangleBent
  {{2, 0}, {1, 1}, {1,1, 2,0, 3,1, 2,2}},  // Rhomboid
  {{0, 2}, {2, 1}, {1,0, 2,0, 3,1, 2,2, 1,2, 0,1}},  // Hexagon
  {{2, 0}, {1, 1}, {1,0, 2,0, 3,0, 3,1, 2,1, 1,1}},  // HalfStep
  {{3, 0}, {1, 1}, {0,1, 1,1, 2,1, 3,1, 3,2, 2,2, 1,2, 0,2}},  // ThirdStep
  {{2, 0}, {1, 1}, {0,0, 1,1, 0,1, -1,1}},  // TriangleCheckerboardBent
  {{2, 0}, {1, 1}, {0,0, 1,0, 1,1, 0,1}},  // RectangleCheckerboard
  {{2, 0}, {0, 2}, {2,0, 3,1, 2,2, 1,1}},  // RhomboidCheckerboard
  {{2, 0}, {0, 1}, {0,0, 1,0, 2,0, 1,1}, {0,0,0, 4,1,1}},  // TriangleStepBent
  {{0, 2}, {3, -1}, {0,1, 1,0, 2,1, 3,0, 4,1, 3,2, 2,3, 1,2}},  // Arrows
  {{1, 0}, {0, 2}, {1,0, 2,0, 1,1, 0,1}, {0,0,0, 1,0,0}},  // Zigzag
  {{3, 0}, {0, 3}, {1,0, 2,0, 3,1, 3,2, 2,3, 1,3, 0,2, 0,1}},  // Octagon
  {{4, 0}, {2, 2}, {0,0, 1,0, 2,1, 2,2, 1,3, 0,3, -1,2, -1,1}},  // OctagonRotate
  {{1, 1}, {2, 0}, {0,0, 1,1, -1,1}, {0,0,0, 4,0,2}},  // TriangleFlat
  {{2, 0}, {1, 1}, {0,0, 1,1, -1,1}},  // TriangleCheckerboardFlat
};

// The enum value is the index, so a new row must stand where its value does. Rows marked "- R."
// repeat the outline before them with extra corners where it passes grid points: Left Ghost - R.
// adds (1,4) on the edge from (2,4) to (0,4).
constexpr NamedTile singleTiles[] = {
  {"Empty", {{1, 0}, {0, 1}, {}}},
  {"Left Ghost", {{2, 1}, {3, -3}, {2,3, 2,4, 0,4, 0,2, 3,0, 3,1, 5,1}}},
  {"Left Ghost - R.", {{2, 1}, {3, -3}, {2,3, 2,4, 1,4, 0,4, 0,3, 0,2, 3,0, 3,1, 4,1, 5,1}}},
  {"Worm (right&down)", {{-1, 1}, {4, 3}, {0,0, 3,0, 3,2, 5,2, 5,3, 2,3, 2,1, 0,1}}},
  {"Worm (right&down) - R.", {{-1, 1}, {4, 3}, {0,0, 1,0, 2,0, 3,0, 3,1, 3,2, 4,2, 5,2, 5,3, 4,3, 3,3, 2,3, 2,2, 2,1, 1,1, 0,1}}},
  {"Left Tetris", {{4, 0}, {1, 2}, {0,2, 1,2, 1,1, 2,0, 3,0, 3,1, 5,1, 5,2, 3,2, 2,3, 0,3}}},
  {"Left Tetris - R.", {{4, 0}, {1, 2}, {0,2, 1,2, 1,1, 2,0, 3,0, 3,1, 4,1, 5,1, 5,2, 4,2, 3,2, 2,3, 1,3, 0,3}}},
  {"Right Para", {{1, 0}, {0, 1}, {0,0, 1,0, 2,1, 1,1}}},
  {"Angle", {{1, 0}, {0, 1}, {0,0, 1,0, 0,1, -1,1}}},
  {"Dancing Bags", {{2, 0}, {0, 3}, {0,0, 2,-1, 1,1, 2,2, 0,3, 0,2, -1,1, 0,-1}}},
  {"Zu", {{2, 0}, {0, 4}, {1,0, 2,2, 1,2, 1,3, 0,4, -2,4, -1,3, -1,2, 0,2, -1,0}}},
  {"Zu - R.", {{2, 0}, {0, 4}, {1,0, 2,2, 1,2, 1,3, 0,4, -1,4, -2,4, -1,3, -1,2, 0,2, -1,0, 0,0}}},
  {"Holes", {{3, 1}, {0, 3}, {0,0, 1,0, 3,1, 1,3}}},
  {"Sparse Squares (3-2)", {{3, 0}, {0, 2}, {0,0, 1,0, 1,1, 0,1}}},
  {"Sparse Squares (2)", {{2, 0}, {0, 2}, {0,0, 1,0, 1,1, 0,1}}},
  {"Rose_0", {{3, 0}, {1, 2}, {0,0, 1,0, 1,1}, {0,0,0, 1,0,0, 2,0,0, 3,0,0, 4,0,0, 5,0,0, 6,0,0, 7,0,0}}},
  {"Rose_1", {{3, 0}, {2, 3}, {0,0, 1,0, 1,1}, {0,0,0, 1,0,0, 2,0,0, 3,0,0, 4,0,0, 5,0,0, 6,0,0, 7,0,0}}},
  {"Rose Alt", {{3, 0}, {3, 3}, {0,0, 1,0, 1,1}, {0,0,0, 1,0,0, 2,0,0, 3,0,0, 4,0,0, 5,0,0, 6,0,0, 7,0,0}, true}},
  {"SnowFlake4", {{6, 0}, {3, 3}, {0,0, 2,-1, 1,0, 2,1}, {0,0,0, 2,0,0, 4,0,0, 6,0,0}}},
  {"SnowFlake4 Alt", {{4, 0}, {0, 4}, {0,0, 2,-1, 1,0, 2,1}, {0,0,0, 2,0,0, 4,0,0, 6,0,0}}},
  {"SnowFlake 6", {{4, 0}, {0, 4}, {0,0, 2,-1, 1,0, 2,1}, {0,0,0, 1,0,0, 2,0,0, 4,0,0, 5,0,0, 6,0,0}}},
  {"SnowFlake 6A", {{6, 2}, {2, 4}, {0,0, 2,-1, 1,0, 2,1}, {1,0,0, 3,0,0, 5,0,0, 7,0,0}, true}},
  {"Folded (1)", {{2, 0}, {0, 2}, {0,0, 1,-1, 1,1}, {0,0,0, 2,0,0, 4,0,0, 6,0,0}}},
  {"Folded Rotated (1)", {{2, 0}, {1, 1}, {0,0, 1,0, 0,1}, {0,0,0, 2,0,0, 4,0,0, 6,0,0}}},
  {"Triangle_step Split (1)", {{2, 0}, {0, 1}, {0,0, 1,0, 0,1}, {0,0,0, 2,0,0, 4,1,1, 6,-1,1}}},
  {"Gem 2.5 (1)", {{6, 0}, {3, 3}, {0,0, 1,-1, 3,0, 1,1}, {0,0,0, 2,0,0, 4,0,0, 6,0,0}}},
};
// Stands apart from the table because it answers for negative types, which can't be an index.
constexpr NamedTile squareTile{"Box-box-box", {{1, 0}, {0, 1}, {0,0, 1,0, 1,1, 0,1}}};

// A named row starts a pattern and the rows with more continue it, so tiles of one pattern must
// stay together and the named rows must follow the order of the enum. Each tile has its own
// shifts: in Gears 57 (2) one repeats after 5 and the other after 7 along x.
constexpr NamedTile severalTiles[] = {
  {"Stars (17)", {{8, 0}, {0, 8}, {0,0, 1,3, 0,4, -1,3}}},
  {more, {{8, 0}, {0, 8}, {0,0, 3,-1, 4,0, 3,1}}},
  {more, {{8, 0}, {0, 8}, {0,0, -1,-3, 0,-4, 1,-3}}},
  {more, {{8, 0}, {0, 8}, {0,0, -3,1, -4,0, -3,-1}}},
  {more, {{8, 0}, {0, 8}, {0,0, 3,2, 3,3, 2,3}}},
  {more, {{8, 0}, {0, 8}, {0,0, 2,-3, 3,-3, 3,-2}}},
  {more, {{8, 0}, {0, 8}, {0,0, -2,3, -3,3, -3,2}}},
  {more, {{8, 0}, {0, 8}, {0,0, -3,-2, -3,-3, -2,-3}}},
  {more, {{8, 0}, {0, 8}, {0,0, 3,1, 4,0, 3,3, 3,2}}},
  {more, {{8, 0}, {0, 8}, {0,0, 2,3, 3,3, 0,4, 1,3}}},
  {more, {{8, 0}, {0, 8}, {0,0, -2,-3, -3,-3, 0,-4, -1,-3}}},
  {more, {{8, 0}, {0, 8}, {0,0, -3,-1, -4,0, -3,-3, -3,-2}}},
  {more, {{8, 0}, {0, 8}, {0,0, 3,-2, 3,-3, 4,0, 3,-1}}},
  {more, {{8, 0}, {0, 8}, {0,0, -1,3, 0,4, -3,3, -2,3}}},
  {more, {{8, 0}, {0, 8}, {0,0, 1,-3, 0,-4, 3,-3, 2,-3}}},
  {more, {{8, 0}, {0, 8}, {0,0, -3,2, -3,3, -4,0, -3,1}}},
  {more, {{8, 0}, {0, 8}, {3,3, 4,0, 5,3, 8,4, 5,5, 4,8, 3,5, 0,4}}},
  {"Gem3 (6)", {{3, 3}, {3, -3}, {0,0, 1,1, 0,3, -1,1}}},
  {more, {{3, 3}, {3, -3}, {0,0, 1,-1, 3,0, 1,1}}},
  {more, {{3, 3}, {3, -3}, {0,0, -1,-1, 0,-3, 1,-1}}},
  {more, {{3, 3}, {3, -3}, {0,0, -1,1, -3,0, -1,-1}}},
  {more, {{3, 3}, {3, -3}, {1,1, 3,0, 2,2, 0,3}}},
  {more, {{3, 3}, {3, -3}, {3,0, 5,1, 6,3, 4,2}}},
  {"Folded (4)", {{2, 0}, {0, 2}, {0,0, 2,0, 1,1}}},
  {more, {{2, 0}, {0, 2}, {0,0, 1,1, 0,2}}},
  {more, {{2, 0}, {0, 2}, {1,1, 2,2, 0,2}}},
  {more, {{2, 0}, {0, 2}, {1,1, 2,0, 2,2}}},
  {"Folded_R (4)", {{2, 0}, {0, 2}, {0,0, 1,0, 2,0, 1,1}}},
  {more, {{2, 0}, {0, 2}, {0,0, 1,1, 0,2, 0,1}}},
  {more, {{2, 0}, {0, 2}, {1,1, 2,2, 1,2, 0,2}}},
  {more, {{2, 0}, {0, 2}, {1,1, 2,0, 2,1, 2,2}}},
  {"Folded Rotated (4)", {{2, 0}, {1, 1}, {0,0, 1,1, 0,1}}},
  {more, {{2, 0}, {1, 1}, {0,0, 1,0, 1,1}}},
  {more, {{2, 0}, {1, 1}, {1,0, 2,0, 1,1}}},
  {more, {{2, 0}, {1, 1}, {1,0, 1,1, 0,1}, plain, false, {1, 0}}},
  {"Triangle_step split (4)", {{2, 0}, {0, 1}, {0,0, 1,1, 0,1}}},
  {more, {{2, 0}, {0, 1}, {0,0, 1,0, 1,1}}},
  {more, {{2, 0}, {0, 1}, {1,0, 2,0, 1,1}}},
  {more, {{2, 0}, {0, 1}, {1,0, 1,1, 0,1}, plain, false, {1, 0}}},
  {"Bathroom (2)", {{2, 2}, {4, 0}, {0,0, 1,0, 1,1, 0,1}}},
  {more, {{4, 0}, {2, 2}, {0,0, 1,0, 2,1, 2,2, 1,3, 0,3, -1,2, -1,1}, plain, false, {0, 1}}},
  {"Bathroom Alt (2)", {{3, 0}, {0, 3}, {1,0, 2,0, 3,1, 3,2, 2,3, 1,3, 0,2, 0,1}}},
  {more, {{0, 3}, {3, 0}, {1,0, 0,1, -1,0, 0,-1}}},
  {"Gears 23", {{4, 0}, {2, 3}, {0,0, 4,0, 4,1, 3,1, 3,2, 2,2, 2,1, 1,1, 1,2, 0,2}}},
  {more, {{2, 3}, {6, 0}, {0,0, 1,0, 1,1, 2,1, 2,0, 3,0, 3,1, 4,1, 4,0, 5,0, 5,1, 6,1, 6,2, 0,2}, plain, false, {1, 1}}},
  {"Gears 57 (2)", {{5, 0}, {0, 3}, {0,0, 5,0, 5,1, 4,2, 4,1, 3,2, 3,1, 2,2, 2,1, 1,2, 1,1, 0,2}}},
  {more, {{7, 0}, {0, 3}, {7,2, 0,2, 0,1, 1,0, 1,1, 2,0, 2,1, 3,0, 3,1, 4,0, 4,1, 5,0, 5,1, 6,0, 6,1, 7,0}, plain, false, {0, 1}}},
  {"Gears 57u (2)", {{5, 0}, {0, 4}, {0,0, 1,-1, 1,0, 2,-1, 2,0, 3,-1, 3,0, 4,-1, 4,0, 5,-1, 5,1, 4,2, 4,1, 3,2, 3,1, 2,2, 2,1, 1,2, 1,1, 0,2}}},
  {more, {{7, 0}, {0, 4}, {0,0, 1,-1, 1,0, 2,-1, 2,0, 3,-1, 3,0, 4,-1, 4,0, 5,-1, 5,0, 6,-1, 6,0, 7,-1, 7,1, 6,2, 6,1, 5,2, 5,1, 4,2, 4,1, 3,2, 3,1, 2,2, 2,1, 1,2, 1,1, 0,2}, plain, false, {1, 2}}},
  {"Cubes (3)", {{0, 2}, {2, 1}, {0,0, 1,-1, 2,0, 1,1}, plain, false, {0, 1}}},
  {more, {{0, 2}, {2, 1}, {0,0, 1,0, 2,1, 1,1}, plain, false, {1, 0}}},
  {more, {{0, 2}, {2, 1}, {0,0, 1,-1, 2,-1, 1,0}, plain, false, {1, 0}}},
  {"Cubes V (3)", {{0, 4}, {1, 2}, {0,0, 1,-1, 2,0, 1,1}, plain, false, {0, 1}}},
  {more, {{2, 0}, {1, 2}, {0,0, 1,1, 1,2, 0,1}, plain, false, {0, 1}}},
  {more, {{0, 4}, {1, 2}, {0,0, 0,1, -1,2, -1,1}, plain, false, {2, 1}}},
  {"Cubes Drunken (3)", {{0, 4}, {1, 2}, {0,0, 1,-1, 2,0, 2,1}, plain, false, {0, 1}}},
  {more, {{2, 0}, {1, 2}, {0,0, 2,1, 1,2}, plain, false, {0, 1}}},
  {more, {{0, 4}, {1, 2}, {0,0, 1,2, 0,1}, plain, false, {2, 1}}},
  {"Cubes Skewed (3)", {{0, 4}, {1, 2}, {1,0, 1,-1, 3,0, 3,1}, plain, false, {0, 1}}},
  {more, {{2, 0}, {1, 2}, {0,0, 2,1, 3,2, 1,1}, plain, false, {1, 1}}},
  {more, {{0, 4}, {1, 2}, {0,0, 1,1, 1,2, 0,1}, plain, false, {3, 1}}},
  {"Hoods (2)", {{2, 0}, {0, 3}, {0,0, 1,1, 2,0, 3,4, 1,2}}},
  {more, {{2, 0}, {0, 3}, {0,0, 1,2, 2,3, 1,4}}},
  {"Hoods R (2)", {{2, 0}, {0, 3}, {0,0, 1,1, 2,0, 3,4, 2,3, 1,2}}},
  {more, {{2, 0}, {0, 3}, {0,0, 1,2, 2,3, 1,4}}},
};
// clang-format on

static_assert(std::size(builtInTiles) == TilePattern::numPatternTypes);
// Keeps every index up to Gem2_5 inside the table. It compares only the number of rows, not their
// order.
static_assert(std::size(singleTiles) == Rect2DTilePattern::Gem2_5 + 1);

}

TilePatternMotif::TilePatternMotif(TilePattern::PatternTypes type) {
  // The count itself is accepted as a type and means Rectangle. Other values outside the enum end
  // at None, which has zero shifts and no outline, so the index below is always valid.
  if (type == TilePattern::numPatternTypes) type = TilePattern::Rectangle;
  bool const isKnown = type >= 0 && type < TilePattern::numPatternTypes;
  builtInTiles[isKnown ? type : TilePattern::None].copyTo(this);
}

void TilePatternMotif::getMotifForPattern(Rect2DTilePattern::DevPatternTypes_Single type,
                                          Owner<TilePatternMotif>& motif, AString& name) {
  // A type past the end is replaced, so the caller still gets a usable motif and a name. Negative
  // ones pass without a warning and get the square below.
  if (type > Rect2DTilePattern::Gem2_5) {
    dbgWarn(8, "GraphUtil/MeshParquet", "Wrong arguments");
    type = Rect2DTilePattern::DancingBags;
  }
  NamedTile const& found = type < 0 ? squareTile : singleTiles[type];
  // An existing motif is filled in place, so pointers to it stay valid and see the new pattern.
  if (!motif) motif = new TilePatternMotif;
  found.tile.copyTo(motif.get());
  name = found.name;
}

void TilePatternMotif::getMotifsForPattern(Rect2DTilePattern::DevPatternTypes_Multi type,
                                           OwnerArr<TilePatternMotif>& motifs, AString& name) {
  if (type > Rect2DTilePattern::HoodsRefined) {
    dbgWarn(8, "GraphUtil/MeshParquet", "Wrong arguments");
    type = Rect2DTilePattern::Stars;
  }
  // Leaves before motifs and name are touched, so the caller keeps what was there.
  if (type < 0) {
    dbgWarn(8, "GraphUtil/MeshParquet", "Something is off");
    return;
  }
  motifs.clear();
  // Counts named rows, starting at -1 so that the first name makes it 0. For type 2 it stays 0
  // through the 17 rows of Stars, is 1 for the six of Gem3 and becomes 2 at Folded (4), whose four
  // rows are then copied.
  int pattern = -1;
  for (NamedTile const& row : severalTiles) {
    if (row.name) ++pattern;
    if (pattern != type) continue;
    // Later rows of the pattern have a null name, which must not replace the one found.
    if (row.name) name = row.name;
    motifs.append(Owner(new TilePatternMotif));
    row.tile.copyTo(motifs.back().get());
  }
}
