/*
 * Checks repeating tiles: which lattice nodes fall into a region, how outlines are simplified and
 * extended, which defects are found, how tiles turn and how they come back from storage. The
 * fixture builds motifs from plain lists of numbers and prints point lists as text, so that
 * expectations can be read as coordinates. Damaged motifs go through some of the same functions at
 * the end.
 */
#include "GraphUtil/TilePatterns/TilePatternMotif.h"
#include "GraphUtil/TilePatterns/TilePatternMotifIter.h"
#include "platform/geometry/Polygon.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HostTest.h"
#include <climits>
#include <sstream>

class Motifs : public HostTest {
protected:
  static TilePatternMotif motif(Arr<int[2]> const& outline, int const (&shifts)[2][2]) {
    TilePatternMotif motif;
    motif.setBoundary(outline);
    for (int i = 0; i < 2; ++i)
      for (int k = 0; k < 2; ++k) motif.getNeighborShiftForWrite(i)[k] = shifts[i][k];
    // Without a rotation switched on the motif would be found inconsistent, see AllRotationsOff
    // below.
    motif.getRotationInfoFW(0)[0] = 1;
    return motif;
  }
  static Arr<int[2]> outline(std::initializer_list<int> numbers) {
    Arr<int[2]> points;
    for (int const* p = numbers.begin(); p < numbers.end(); p += 2) std::copy_n(p, 2, *points.extend());
    return points;
  }
  static std::string toText(Arr<int[2]> const& points) {
    std::string text;
    for (auto const& point : points)
      text += (text.empty() ? "" : " ") + std::to_string(point[0]) + "," + std::to_string(point[1]);
    return text;
  }
  static std::string nodesOf(TilePatternMotif const& motif, int const (&region)[2][2],
                             TilePatternMotifIter::IterationPurpose purpose = TilePatternMotifIter::NodesInside) {
    TilePatternMotifIter nodes;
    EXPECT_TRUE(nodes.isDone());
    if (!nodes.init(motif, region, purpose)) return "refused";
    Arr<int[2]> found;
    int x, y;
    // The limit of 100 ends the loop if the iterator should fail to finish.
    for (; nodes.getSeed(x, y) && found.size() < 100; nodes.increment()) {
      int const node[2] = {x, y};
      found.append(node);
    }
    nodes.reset();
    EXPECT_EQ(nodes.getSeed(x, y), !found.empty());
    EXPECT_TRUE(found.empty() || found[0][0] == x);
    return toText(found);
  }
  Arr<int[2]> const square = outline({0, 0, 1, 0, 1, 1, 0, 1});
};

TEST_F(Motifs, NodesOfARegion) {
  TilePatternMotif const tile = motif(square, {{1, 0}, {0, 1}});
  // Nodes on the region's border count. For a tile to be inside, its whole square must fit, which
  // leaves (0,0) and (1,0); touching also takes tiles that only share an edge or a corner, hence
  // the ring beginning at -1.
  int const region[2][2] = {{0, 0}, {2, 1}};
  EXPECT_EQ(nodesOf(tile, region), "0,0 1,0 2,0 0,1 1,1 2,1");
  EXPECT_EQ(nodesOf(tile, region, TilePatternMotifIter::TilesInside), "0,0 1,0");
  EXPECT_EQ(nodesOf(tile, region, TilePatternMotifIter::TilesTouching),
            "-1,-1 0,-1 1,-1 2,-1 -1,0 0,0 1,0 2,0 -1,1 0,1 1,1 2,1");
  EXPECT_EQ(nodesOf(tile, region, TilePatternMotifIter::SeedOnly), "0,0");
  EXPECT_EQ(nodesOf(tile, {{0, 0}, {0, 5}}, TilePatternMotifIter::SeedOnly), "refused");

  // Parallel shifts make a single row with the greatest common divisor as step: (4, 6) and (6, 9)
  // give multiples of (2, 3).
  struct {
    int shifts[2][2], region[2][2];
    char const* nodes;
  } const cases[] = {
      {{{2, 0}, {1, 1}}, {{0, 0}, {3, 2}}, "0,0 2,0 1,1 3,1 0,2 2,2"},  // rows
      {{{1, 1}, {0, 3}}, {{0, 0}, {2, 3}}, "0,0 0,3 1,1 2,2"},          // columns
      {{{-1, 1}, {4, 3}}, {{0, 0}, {3, 7}}, "0,0 0,7 1,6 2,5 3,4"},     // neither
      {{{2, 2}, {4, -2}}, {{1, 0}, {4, 4}}, "2,2 4,4"},                 // every other column is empty
      {{{2, 0}, {4, 0}}, {{-3, -1}, {3, 1}}, "-2,0 0,0 2,0"},           // one row
      {{{2, 0}, {4, 0}}, {{-3, 1}, {3, 2}}, "refused"},
      {{{0, 0}, {3, -2}}, {{-4, -4}, {4, 4}}, "-3,2 0,0 3,-2"},
      {{{4, 6}, {6, 9}}, {{-2, -3}, {5, 5}}, "-2,-3 0,0 2,3"},
      {{{0, 4}, {0, -6}}, {{-1, 1}, {1, 7}}, "0,2 0,4 0,6"},
      {{{0, 0}, {0, 0}}, {{0, 0}, {1, 1}}, "0,0"},
      {{{0, 0}, {0, 0}}, {{1, 0}, {2, 1}}, "refused"},
      {{{9, 0}, {0, 9}}, {{1, 1}, {8, 8}}, ""},  // between the nodes
  };
  // Independent shifts without a node in the region give an empty result, parallel or zero ones
  // are refused.
  for (auto const& one : cases) EXPECT_EQ(nodesOf(motif(square, one.shifts), one.region), one.nodes);
}

TEST_F(Motifs, BordersGetAndLoseCornersOnStraightSides) {
  Arr<int[2]> out;
  EXPECT_TRUE(TilePatternMotif::simplifyBorder(outline({0, 0, 1, 0, 2, 0, 2, 1, 0, 1}), out));
  EXPECT_EQ(toText(out), "0,0 2,0 2,1 0,1");
  // (2,0) and (1,0) lie on the side from (0,0) to (4,0), across the end of the list, so the result
  // has to start at another corner.
  EXPECT_TRUE(TilePatternMotif::simplifyBorder(outline({2, 0, 4, 0, 4, 4, 0, 0, 1, 0}), out));  // begins on a side
  EXPECT_EQ(toText(out), "4,0 4,4 0,0");
  EXPECT_FALSE(TilePatternMotif::simplifyBorder(outline({0, 0, 2, 0, 1, 0, 1, 1}), out));
  EXPECT_FALSE(TilePatternMotif::simplifyBorder(outline({0, 0, 1, 0}), out));

  EXPECT_TRUE(TilePatternMotif::extendBoundary(outline({0, 0, 2, 0, 2, 2, 0, 2}), out));
  EXPECT_EQ(toText(out), "0,0 1,0 2,0 2,1 2,2 1,2 0,2 0,1");
  // False means that no corner was added, but out is filled all the same.
  EXPECT_FALSE(TilePatternMotif::extendBoundary(square, out));
  EXPECT_EQ(toText(out), "0,0 1,0 1,1 0,1");
  // A side gets one corner less than the greatest common divisor of its steps: (6, 4) has 2, hence
  // only (3,2), and (0, 5) has 5, hence four.
  EXPECT_TRUE(TilePatternMotif::extendBoundary(outline({0, 0, 6, 4, 6, 4, 0, 5}), out));
  EXPECT_EQ(toText(out), "0,0 3,2 6,4 0,5 0,4 0,3 0,2 0,1");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/MeshParquet: Boundary with zero length segment\n");
  EXPECT_FALSE(TilePatternMotif::extendBoundary(outline({INT_MIN, 0, INT_MAX, 0, 0, 1}), out));  // billions of corners
}

TEST_F(Motifs, ProblemsAreFoundInTheirOrder) {
  using M = TilePatternMotif;
  int const ones[2][2] = {{1, 0}, {0, 1}};
  // The first problem found is returned, so each motif has to pass the checks before the one it is
  // meant for. A zero shift, for example, would also be a dependent one.
  EXPECT_EQ(motif(outline({0, 0, 1, 0}), ones).isInternalyConsistent(), M::NotEnoughBorderVertices);
  EXPECT_EQ(motif(outline({0, 0, 1, 0, 1, 1, 0, 0}), ones).isInternalyConsistent(), M::BoundaryZeroSegments);
  EXPECT_EQ(motif(outline({0, 0, 2, 0, 1, 0, 1, 1}), ones).isInternalyConsistent(), M::BoundaryOverlapAdjSegments);
  EXPECT_EQ(motif(outline({0, 0, 0, 1, 1, 1, 1, 0}), ones).isInternalyConsistent(), M::BoundaryNotCcw);
  EXPECT_EQ(motif(square, {{1, 0}, {0, 0}}).isInternalyConsistent(), M::ZeroNeighShifts);
  EXPECT_EQ(motif(square, {{1, 1}, {2, 2}}).isInternalyConsistent(), M::DependentNeigh);
  // The side from (1,3) down to (1,-1) crosses the first one at (1,0). Shifts of 9 keep the
  // neighbours out of it.
  EXPECT_EQ(motif(outline({0, 0, 4, 0, 4, 3, 1, 3, 1, -1, 0, -1}), {{9, 0}, {0, 9}}).isInternalyConsistent(),
            M::BoundarySelfInter);
  EXPECT_EQ(motif(outline({0, 0, 2, 0, 2, 1, 0, 1}), ones).isInternalyConsistent(), M::BoundaryNeighInter);
  // a column as wide as its neighbours are apart overlaps only the one above
  EXPECT_EQ(motif(outline({0, 0, 1, 0, 1, 5, 0, 5}), {{1, 0}, {0, 3}}).isInternalyConsistent(), M::BoundaryNeighInter);
  TilePatternMotif tile = motif(square, ones);
  EXPECT_EQ(tile.isInternalyConsistent(), M::NoProblem);
  tile.getRotationInfoFW(0)[0] = 0;
  EXPECT_EQ(tile.isInternalyConsistent(), M::AllRotationsOff);
}

TEST_F(Motifs, TurnedTiles) {
  TilePatternMotif tile = motif(outline({0, 0, 2, 0, 2, 1}), {{3, 0}, {0, 3}}), turned;
  tile.getRotationInfoFW(6)[1] = 10;
  // Entry i - 1 holds i eighths of a turn. Quarter turns are the same in both tables, but for i =
  // 1 the corner (2,1) goes to (2,3) when sheared and to (1,3) when rotated. The sixth outline is
  // moved by the 10 set above.
  char const *const sheared[] = {"0,0 2,2 2,3",     "0,0 0,2 -1,2",     "0,0 -2,2 -3,2", "0,0 -2,0 -2,-1",
                                 "0,0 -2,-2 -2,-3", "10,0 10,-2 11,-2", "0,0 2,-2 3,-2"},
                    *const rotated[] = {"0,0 2,2 1,3",     "0,0 0,2 -1,2",     "0,0 -2,2 -3,1", "0,0 -2,0 -2,-1",
                                        "0,0 -2,-2 -1,-3", "10,0 10,-2 11,-2", "0,0 2,-2 3,-1"};
  for (bool alt45 : {false, true})
    for (int i = 1; i < 8; ++i) {
      tile.setAlt45(alt45);
      tile.setAsRotated(turned, i);
      EXPECT_EQ(toText(turned.getBoundary()), (alt45 ? rotated : sheared)[i - 1]) << i << alt45;
    }
  EXPECT_EQ(turned.getRotationInfo(0)[0], 1);
  EXPECT_EQ(turned.getNeighborShift(1)[1], 3);
  // 0 is no turn: the call reports and gives the outline as it is. Index 8 below likewise falls
  // back to 0.
  tile.setAsRotated(turned, 0);
  EXPECT_EQ(toText(turned.getBoundary()), "0,0 2,0 2,1");
  EXPECT_EQ(&tile.getRotationInfo(8), &tile.getRotationInfo(0));
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/MeshParquet: Strange parameters. Resetting them\n"
            "8 GraphUtil/MeshParquet: Bad argument\n");
}

// Damaged and old files
TEST_F(Motifs, ReadFromFiles) {
  TilePatternMotif tile = motif(square, {{1, 0}, {0, 1}});
  tile.getRotationInfoFW(3)[0] = 5;
  gfx::StoredData data = gfx::storeObject(tile);
  data.part("TilePatternMotif").version = 1;
  Owner<TilePatternMotif> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_FALSE(read->isEqual(tile));
  // Version 1 doesn't bring back rotation 3, so the motifs are equal only once it is cleared.
  tile.getRotationInfoFW(3)[0] = 0;
  EXPECT_TRUE(read->isEqual(tile));

  EXPECT_GT(useDamaged(
                tile,
                [](TilePatternMotif& damaged) {
                  // Results don't matter here; with broken numbers the calls only have to return.
                  // The last one also uses the same motif as source and target.
                  damaged.isInternalyConsistent();
                  Arr<int[2]> out;
                  TilePatternMotif::extendBoundary(damaged.getBoundary(), out);
                  damaged.setAsRotated(damaged, 3);
                },
                1000),
            100);
}
