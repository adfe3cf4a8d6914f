/*
 * Checks tile patterns by sampling their geometry and by editing them. A pattern holds motifs, and
 * a motif holds a boundary on an integer grid, two neighbour shifts and the rotations in use. The
 * coverage tests turn these into polygons through a node iterator and count how many lie over
 * random points. The other tests compare validity, names, equality, sizes, fallbacks for unknown
 * numbers and the text dump. Constructors that get an unknown number leave a report with the host,
 * so a test that provokes one has to take it.
 */
#include "GraphUtil/TilePatterns/TilePatternMotif.h"
#include "GraphUtil/TilePatterns/TilePatternMotifIter.h"
#include "platform/geometry/Polygon.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include <climits>
#include <cmath>
#include <random>

using Pattern = Rect2DTilePattern;

class TilePatterns : public HostTest {
protected:
  // How many tiles of the pattern lie at the point
  static int countTiles(Pattern const& pattern, UV const& point) {
    // Goes through each motif and those of its eight rotations that are switched on. For each it
    // asks the iterator for the seed nodes whose tiles touch the grid cell around the point, then
    // tests the real outline at each such node. A point such as (3.7, 2.2) gives the cell from (3,
    // 2) to (4, 3).
    int count = 0;
    for (int i = 0; i < pattern.getMotifQua(); ++i)
      for (int rotation = 0; rotation < 8; ++rotation) {
        TilePatternMotif const& motif = *pattern.getTileMotif(i);
        if (!motif.getRotationInfo(rotation)[0]) continue;
        TilePatternMotif tile = motif;
        // The turned tile is written into a separate object, as the motif itself is still needed
        // for the rotations that follow. Rotation 0 uses the plain copy.
        if (rotation > 0) motif.setAsRotated(tile, rotation);
        int const x = int(std::floor(point.u)), y = int(std::floor(point.v)), around[2][2] = {{x, y}, {x + 1, y + 1}};
        TilePatternMotifIter nodes;
        int node[2];
        for (nodes.init(tile, around, TilePatternMotifIter::TilesTouching); nodes.getSeed(node[0], node[1]);
             nodes.increment()) {
          Arr<UV> corners;
          // Boundary corners are relative to the seed node, so the node is added to bring them to
          // the place of this tile.
          for (auto const& corner : tile.getBoundary()) corners.append(UV(corner[0] + node[0], corner[1] + node[1]));
          count += pntInsidePolygon(point.data(), corners);
        }
      }
    return count;
  }

  // The covered share in percent
  static double coverage(Pattern const& pattern) {
    // The fixed seed gives each pattern the same points, run after run, so a failure can be
    // repeated.
    std::minstd_rand random(1);
    std::uniform_real_distribution<> place(0, 840);  // whole periods of all patterns
    int covered = 0;
    constexpr int tries = 1500;
    for (int i = 0; i < tries; ++i) {
      UV const point(place(random), place(random));
      int const count = countTiles(pattern, point);
      // Two tiles over one point would be an overlap. Without this check an overlap could make up
      // for a gap in the sum.
      EXPECT_LE(count, 1) << pattern.getName().toUtf8();
      covered += count;
    }
    return 100.0 * covered / tries;
  }
};

TEST_F(TilePatterns, CoverThePlane) {
  // Indexed by pattern type, so the 17 entries must keep the order of the enum, and a new type
  // needs an entry here. A full pattern gets no tolerance: a single missed point of 1500 gives
  // 99.93 and fails. For the others the sampling error counts: at a share of 50 the standard
  // deviation is about 1.3, so 4 is some three deviations.
  double const builtIn[] = {0, 100, 100, 100, 100, 100, 100, 50, 50, 50, 100, 100, 100, 78, 88, 100, 50};
  for (int i = 0; i < TilePattern::numPatternTypes; ++i)
    EXPECT_NEAR(coverage(Pattern(TilePattern::PatternTypes(i))), builtIn[i], builtIn[i] == 100 ? 0 : 4) << i;
  // Again indexed by type, with 26 entries for the numbers 0 to Gem2_5.
  double const single[] = {0,  100, 100, 100, 100, 100, 100, 100, 100, 100, 100, 100, 50,
                           17, 25,  67,  44,  67,  22,  25,  38,  40,  100, 100, 100, 67};
  for (int i = 0; i <= Pattern::Gem2_5; ++i)
    EXPECT_NEAR(coverage(Pattern(Pattern::DevPatternTypes_Single(i))), single[i], single[i] == 100 ? 0 : 4) << i;
  // Together with the overlap check in coverage, 100 means that each sampled point lies in exactly
  // one tile.
  for (int i = 0; i <= Pattern::HoodsRefined; ++i)
    EXPECT_EQ(coverage(Pattern(Pattern::DevPatternTypes_Multi(i))), 100) << i;
}

TEST_F(TilePatterns, EveryMotifIsValid) {
  // A motif without a boundary is a legal state here, but it has to say that it lacks vertices.
  // Any other answer than NoProblem is an error for the rest.
  auto const check = [](Pattern const& pattern) {
    for (int i = 0; i < pattern.getMotifQua(); ++i)
      EXPECT_EQ(pattern.getTileMotif(i)->isInternalyConsistent(), pattern.getTileMotif(i)->getBoundary().empty()
                                                                      ? TilePatternMotif::NotEnoughBorderVertices
                                                                      : TilePatternMotif::NoProblem)
          << pattern.getName().toUtf8() << i;
  };
  for (int i = 0; i < TilePattern::numPatternTypes; ++i) check(Pattern(TilePattern::PatternTypes(i)));
  for (int i = 0; i <= Pattern::Gem2_5; ++i) check(Pattern(Pattern::DevPatternTypes_Single(i)));
  for (int i = 0; i <= Pattern::HoodsRefined; ++i) check(Pattern(Pattern::DevPatternTypes_Multi(i)));
  // "- R.": the same outline with a corner at every point of the grid
  for (int i : {Pattern::LeftGhost, Pattern::Worm, Pattern::LeftTetris, Pattern::Zu}) {
    // Relies on the refined variant following its plain one directly in the enum.
    Pattern const plain{Pattern::DevPatternTypes_Single(i)}, refined{Pattern::DevPatternTypes_Single(i + 1)};
    Arr<int[2]> extended;
    EXPECT_TRUE(TilePatternMotif::extendBoundary(plain.getTileMotif(0)->getBoundary(), extended));
    EXPECT_TRUE(extended == refined.getTileMotif(0)->getBoundary());
  }
}

TEST_F(TilePatterns, ChangedOnesAreTheUsers) {
  Pattern pattern(TilePattern::Hexagon);
  // A built-in pattern keeps its own name, and the new one stays out of sight until the pattern is
  // changed. Even the refused addMotif below is enough for that: afterwards the name is "honey".
  pattern.setName("honey");
  EXPECT_EQ(pattern.getName(), "Hexagon");
  EXPECT_TRUE(pattern.isEqual(std::make_unique<Pattern>(TilePattern::Hexagon).get()));
  Owner<TilePatternMotif> motif(new TilePatternMotif);
  EXPECT_FALSE(pattern.addMotif(1, motif));
  EXPECT_EQ(pattern.getName(), "honey");
  EXPECT_TRUE(pattern.addMotif(0, motif));
  // A successful add takes the motif over and leaves the owner empty, while the refused one before
  // it left the motif in place for this second try.
  EXPECT_FALSE(motif);
  EXPECT_EQ(pattern.getMotifQua(), 2);
  Pattern const copy(pattern);
  EXPECT_TRUE(copy.isEqual(&pattern));
  // The copy has motifs of its own, so writing to the original makes the two differ.
  pattern.getTileMotifForWrite(1)->setAlt45(true);
  EXPECT_FALSE(copy.isEqual(&pattern));
  EXPECT_TRUE(pattern.removeMotif(0) && pattern.removeMotif(0));
  // With no motif left, each of these calls has to fail. The chain goes on to the next call just
  // because the one before it returned false or null.
  EXPECT_FALSE(pattern.removeMotif(0) || pattern.replaceMotif(0, motif) || pattern.getTileMotifForWrite(0));
  EXPECT_EQ(pattern.copy()->getTilesPerSeedNode(), 1);  // an empty motif
  EXPECT_FALSE(pattern.synchWith(nullptr));
  EXPECT_EQ(pattern.getName(), "New pattern");

  int width, height;
  Pattern(TilePattern::Zigzag).getMaxTileSize(width, height);
  EXPECT_EQ(width, 2);
  EXPECT_EQ(height, 3);
  Pattern const flat(TilePattern::TriangleFlat);
  EXPECT_FALSE(flat.shouldExtendBoundaries());
  EXPECT_TRUE(flat.copy()->isEqual(&flat));
  EXPECT_TRUE(TilePattern::isNoPattern(nullptr));
  EXPECT_EQ(TilePattern::get64xPatternBitmapResourceId(&copy).id, 0xFFFFFFFFu);
  Pattern const octagon(TilePattern::OctagonRotate);
  EXPECT_EQ(TilePattern::get128xPatternBitmapResourceId(&octagon).id, 544u);
  EXPECT_EQ(TilePattern::get32xTileBitmapResourceId(&octagon).id, 0xFFFFFFFFu);
}

TEST_F(TilePatterns, HaveRoomForTurnedTiles) {
  Pattern pattern("tiles");
  TilePatternMotif& motif = *pattern.getTileMotifForWrite(0);
  int size[2], box[2][2];
  motif.setBoundarySize(4);
  // Sets the corners (0, 0), (5, 0), (5, 3) and (0, 3), a rectangle with unequal sides, so that
  // mixing up width and height shows.
  for (int i = 0; i < 4; ++i) motif.setBoundaryPoint(i, i == 1 || i == 2 ? 5 : 0, i < 2 ? 0 : 3);
  // With all rotations off, the size below comes from the single turn that the loop switches on
  // and then off again.
  for (int i = 0; i < 8; ++i) motif.getRotationInfoFW(i)[0] = false;
  for (bool const isAlt45 : {false, true})
    for (int turn = 1; turn < 8; ++turn) {
      motif.setAlt45(isAlt45);
      motif.getRotationInfoFW(turn)[0] = true;
      pattern.getMaxTileSize(size[0], size[1]);
      motif.getRotationInfoFW(turn)[0] = false;
      TilePatternMotif turned;
      // The expected size is the envelope of the tile turned on its own, so getMaxTileSize has to
      // agree with setAsRotated for each turn, with and without alt45.
      motif.setAsRotated(turned, turn);
      turned.getBouEnvelope(box);
      for (int i = 0; i < 2; ++i) EXPECT_EQ(size[i], box[1][i] - box[0][i]) << turn << isAlt45;
    }
  // The extent of this boundary doesn't fit into an int. The width has to stop at INT_MAX instead
  // of wrapping round to a small or negative number.
  motif.setBoundaryPoint(1, INT_MAX, INT_MIN);
  motif.getRotationInfoFW(1)[0] = true;
  pattern.getMaxTileSize(size[0], size[1]);
  EXPECT_EQ(size[0], INT_MAX);
}

TEST_F(TilePatterns, UnknownNumbers) {
  // Each of the three constructors leaves one report and falls back to a usable pattern. The
  // reports are taken before the direct calls below, so that theirs are compared alone.
  EXPECT_EQ(Pattern(TilePattern::PatternTypes(17)).getPatternId(), TilePattern::Rectangle);
  EXPECT_EQ(Pattern(Pattern::DevPatternTypes_Single(-1)).getName(), "Dancing Bags");
  EXPECT_EQ(Pattern(Pattern::DevPatternTypes_Multi(17)).getMotifQua(), 17);
  std::string const wrong = "8 GraphUtil/MeshParquet: Wrong, wrong parameter\n";
  EXPECT_EQ(host.takeReports(), wrong + wrong + wrong);
  Owner<TilePatternMotif> motif;
  OwnerArr<TilePatternMotif> motifs;
  AString name;
  // The same unknown number may end differently here: -1 gives "Box-box-box", though the
  // constructor above turned it into "Dancing Bags". The three calls leave two reports between
  // them, so at least one falls back silently.
  TilePatternMotif::getMotifForPattern(Pattern::DevPatternTypes_Single(-1), motif, name);
  EXPECT_EQ(name, "Box-box-box");
  TilePatternMotif::getMotifForPattern(Pattern::DevPatternTypes_Single(26), motif, name);
  EXPECT_EQ(name, "Dancing Bags");
  TilePatternMotif::getMotifsForPattern(Pattern::DevPatternTypes_Multi(-1), motifs, name);
  EXPECT_TRUE(motifs.empty());
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/MeshParquet: Wrong arguments\n8 GraphUtil/MeshParquet: Something is off\n");
}

TEST_F(TilePatterns, Dumped) {
  // The text is compared to the letter, including the blanks after the last corner and the order
  // of the rotations. Its numbers also explain the full coverage of type 15: the triangle has base
  // 2 and height 1, so area 1, and the shifts (1, 1) and (2, 0) span a cell of area 2, which the
  // two rotations fill.
  EXPECT_EQ(dumped(Pattern(TilePattern::TriangleFlat)),
            "TilePattern:  name=<Triangle (flat)> id=15, meshType=1 regular=1\n"
            "   Rect2DTilePattern with 1 tiles. Boundaries are 0 extended\n"
            "      tile 0/1 ===\n"
            "         TilePatternMotif...\n"
            "            m_alt45=0 m_seed=<0 0>, m_neighShift=<1 1> and <2 0>\n"
            "            m_boundary with 3 elements\n"
            "               0)=<0 0>  1)=<1 1>  2)=<-1 1>  \n"
            "            rotations...\n"
            "               4) with shifts 0 and 2\n"
            "               0) with shifts 0 and 0\n");
}
