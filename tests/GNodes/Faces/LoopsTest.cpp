/*
 * Checks the loops of edges that bound a face: area, place of a point, containment, envelope,
 * points for triangulation and iteration over their edges. Polygons given in (u, v) are extruded
 * to bodies and read back from face 0, cylinders supply curved edges. The last test breaks the
 * links between edges and checks that iteration still ends.
 */
#include "GNodes/Faces/TriInputBndInfo.h"
#include "tests/GNodes/Faces/Bodies.h"

namespace {

using Loops = HostTest;

// The loops of a plane face in (u, v)
struct Polygon {
  explicit Polygon(std::vector<std::vector<UV>> const& loops) : body(extrude(loops, Trf(), 1)) {}
  // Loop 0 is the outline and the holes follow, so i must be less than the number of loops. The
  // result belongs to the body and lives as long as the Polygon.
  GEdgeLoop const& loop(int i = 0) const {
    GEdgeLoop const* loop = face(*body, 0).getFirstLoop();
    for (; i > 0; --i) loop = loop->getNextLoop();
    return *loop;
  }
  Owner<Body> body;
};

bool isInside(GEdgeLoop const& loop, UV const& p) { return loop.pntInsidePolygon(p.data(), nullptr, nullptr, nullptr); }

}

TEST_F(Loops, AreasAndPoints) {
  Polygon const square({unitSquare, hole(0.25, 0.25, 0.75, 0.75)});
  EXPECT_NEAR(square.loop(0).signedAreaOfPolygonWRTCoordSys(), 1, 1e-15);
  // A hole runs the other way round, so its area of 0.5 * 0.5 counts as negative.
  EXPECT_NEAR(square.loop(1).signedAreaOfPolygonWRTCoordSys(), -0.25, 1e-15);
  struct {
    UV point;
    // 0 is outside, 1 inside and 2 on the boundary within the tolerance. Only the outline is
    // asked, so the middle of the hole counts as inside.
    int place;
  } const cases[] = {{{0.5, 0.5}, 1}, {{1.5, 0.5}, 0}, {{0.5, 0}, 2}, {{1, 1}, 2},
                     {{-1, 0}, 0},    {{-1, 1}, 0},    {{2, 0}, 0}};
  for (auto const& c : cases) EXPECT_EQ(square.loop().classifyPnt(c.point.data(), 1e-9), c.place) << c.point.u;
  // level with corners, which may count twice or not at all
  Polygon const diamond({{{0, -1}, {1, 0}, {0, 1}, {-1, 0}}});
  EXPECT_TRUE(isInside(diamond.loop(), {0.5, 0}) && !isInside(diamond.loop(), {2, 0}) &&
              !isInside(diamond.loop(), {2, 1}));
  double first[2];
  diamond.loop().getFirstPnt(first);
  EXPECT_TRUE(first[0] == 0 && first[1] == -1);
}

TEST_F(Loops, TellHowMuchRoomThereIsRoundAPoint) {
  Polygon const square({unitSquare}), slanted({{{0, 0}, {4, -1}, {5, 3}, {1, 4}}});
  // The box goes in as the largest one wanted and comes back cut down to what is free round the
  // point: here from -1..2 to the unit square.
  double box[2][2] = {{-1, -1}, {2, 2}};
  double const middle[2] = {0.5, 0.5};
  EXPECT_TRUE(square.loop().pntInsidePolygon(middle, box, nullptr, nullptr));
  EXPECT_TRUE(box[0][0] == 0 && box[0][1] == 0 && box[1][0] == 1 && box[1][1] == 1);

  // Nothing of the polygon may be left in the box, and the point must.
  for (UV const p : {UV(2.5, 1.5), UV(0.5, 0.5), UV(4.5, 2), UV(1, 3), UV(-1, 2), UV(5, 0)}) {
    double free[2][2] = {{-3, -3}, {8, 8}};
    bool const isIn = slanted.loop().pntInsidePolygon(p.data(), free, nullptr, nullptr);
    EXPECT_EQ(isIn, isInside(slanted.loop(), p));
    for (int c : {0, 1}) EXPECT_TRUE(free[0][c] <= p[c] && p[c] <= free[1][c]);
    // A box shrunk to the point itself would pass the other checks, so it must have some area.
    EXPECT_GT((free[1][0] - free[0][0]) * (free[1][1] - free[0][1]), 0.01);
    // Samples the box in steps of 0.07 just inside its sides; each sample must lie on the same
    // side of the polygon as p.
    for (double s = 0.01; s < 1; s += 0.07)
      for (double t = 0.01; t < 1; t += 0.07)
        EXPECT_EQ(isInside(slanted.loop(),
                           {free[0][0] + s * (free[1][0] - free[0][0]), free[0][1] + t * (free[1][1] - free[0][1])}),
                  isIn)
            << p.u;
  }
}

TEST_F(Loops, ContainEachOther) {
  Polygon const nested({rectangle(0, 0, 4, 4), hole(1, 1, 2, 2)}), twice({unitSquare, hole(0, 0, 1, 1)});
  bool contains;
  EXPECT_TRUE(nested.loop(0).containsLoop(&nested.loop(1), 0, &contains) == ErrNone && contains);
  EXPECT_TRUE(nested.loop(1).containsLoop(&nested.loop(0), 0, &contains) == ErrNone && !contains);
  // A loop is not compared with itself, while two loops with the same outline, as in twice, are
  // undecided and contains is false.
  EXPECT_EQ(nested.loop(0).containsLoop(&nested.loop(0), 0, &contains), ErrNotAvailable);
  EXPECT_TRUE(twice.loop(0).containsLoop(&twice.loop(1), 0, &contains) == ErrUndecided && !contains);
}

TEST_F(Loops, KnowTheirEnvelopes) {
  Owner<Body> const body = cylinder(Trf(), 2, 5, 0.75);
  // A loop made by hand for the face, on which no envelope was set; asking for it fails and leaves
  // the result unset.
  BodyLoop loop(&face(*body, 0));
  Envelope envelope;
  EXPECT_EQ(loop.getEnvelope(&envelope), ErrFailed);
  EXPECT_FALSE(envelope.isSet());
  GEdgeLoop const& shell = *face(*body, 0).getFirstLoop();
  ASSERT_EQ(shell.getEnvelope(&envelope), ErrNone);
  EXPECT_NEAR(envelope.upper()[0], pi, 1e-12);
  // The largest v is 5 + 2 * 0.75; the largest u is pi as the face goes halfway round.
  EXPECT_NEAR(envelope.upper()[1], 6.5, 1e-12);
  loop.calculateEnvelope(&envelope);  // it has no edges: they are the next loop's, of which there is none
  EXPECT_FALSE(envelope.isSet());
}

TEST_F(Loops, GiveEachPointOnceForTriangulation) {
  Polygon const square({unitSquare});
  Owner<Body> const round = cylinder(Trf(), 0.5, 5);
  struct {
    GEdgeLoop const& loop;
    // At level 8 a half circle gives 12 points. The side has two of them and two straight edges
    // with one point each, 26 in all; the top has only the two arcs. At level 0 an arc gives 2, so
    // 2 * 2 + 2 = 6.
    int lod, numPoints;
  } const cases[] = {{square.loop(), 8, 4},
                     {*face(*round, 0).getFirstLoop(), 8, 26},
                     {*face(*round, 2).getFirstLoop(), 8, 24},
                     {*face(*round, 0).getFirstLoop(), 0, 6}};
  for (auto const& c : cases) {
    Arr<double[2]> points;
    TriInputBndInfo info;
    EXPECT_EQ(c.loop.appendPnts2(&points, c.lod, false, &info), c.numPoints);
    ASSERT_EQ(points.size(), c.numPoints);
    // Each point comes with the edge segment that starts the triangulation's boundary there, so
    // both arrays must have the same length.
    ASSERT_EQ(info.m_triInputEdgeSegsOnFace.size(), c.numPoints);
    EXPECT_FALSE(info.m_hasSingularPoints);
    TriInputEdgeSegOnFace const& last = info.m_triInputEdgeSegsOnFace.back();
    EXPECT_EQ(last.edge->whichFace(c.loop.getFace()), last.side);
  }
}

TEST_F(Loops, DamagedRingsComeToAnEnd) {
  Owner<Body> const box = extrude({unitSquare, hole(0.25, 0.25, 0.5, 0.5)}, Trf(), 1);
  GFace& top = face(*box, 0);
  auto const edges = all(GEdgeIter(&top));
  ASSERT_EQ(edges.size(), 8u);
  EXPECT_EQ(all(GEdgeIter(top.getFirstLoop())).size(), 4u);
  // Given an edge, the constructor goes once round its loop from there and leaves out the hole.
  // init() below stops where the loop ends instead of going on to its first edges.
  EXPECT_EQ(all(GEdgeIter(edges[2], &top)), (std::vector<GEdge*>{edges[2], edges[3], edges[0], edges[1]}));
  GEdgeIter rest;
  rest.init(edges[2], &top);
  EXPECT_EQ(all(rest), (std::vector<GEdge*>{edges[2], edges[3]}));

  BodyEdge& second = static_cast<BodyEdge&>(*edges[1]);
  second.setNext(0, edges[1]);  // to itself
  // Following the links alone would stay on edge 1 forever. The exact number of steps is left
  // open; it only has to stay below twice the eight edges.
  EXPECT_LT(all(GEdgeIter(&top)).size(), 16u);
  EXPECT_EQ(all(GEdgeIter(&top)).back(), edges[7]);  // the hole is still found
  EXPECT_LT(all(GEdgeIter(edges[0], &top)).size(), 16u);
  second.setNext(0, nullptr);
  // The outline now ends after edges 0 and 1; the four of the hole follow.
  EXPECT_EQ(all(GEdgeIter(&top)).size(), 6u);
  second.setNext(0, edges[0]);
  Arr<double[2]> points;
  EXPECT_LT(top.getFirstLoop()->appendPnts2(&points, 8, false, nullptr), 16);
  second.setNext(0, const_cast<GEdge*>(&edge(face(*box, 1), 0)));  // of another face
  // An edge that does not belong to the face makes the whole loop give no points, not just those
  // up to it.
  EXPECT_EQ(top.getFirstLoop()->appendPnts2(&points, 8, false, nullptr), 0);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GEdge: Topological inconsistency.\n");
}
