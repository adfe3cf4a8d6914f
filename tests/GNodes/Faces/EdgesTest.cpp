/*
 * Tests single edges: which faces lie on their sides, how their points are turned and moved, the
 * cubic curve through them, and its envelope. Each edge point holds one (u, v) for either side,
 * and the loop of the face on side 1 runs against the edge. Box edges serve where neighbours
 * matter, and FreeEdge where only the points do. Wrong sides and missing points must be refused
 * with a report, and edges stored in the old layout must still be read.
 */
#include "GNodes/Faces/GEdgeUtil.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/geometry/TrfUV.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Faces/Bodies.h"

namespace {

using Edges = HostTest;

// An edge without a body: its (u, v) is the same on both sides.
class FreeEdge : public BodyEdge {
public:
  explicit FreeEdge(std::vector<UV> const& points, GFace* face0 = nullptr, GFace* face1 = nullptr)
    : BodyEdge(int(points.size())) {
    for (int i = 0; i < numEdgePnts(); ++i)
      for (auto& uv : getEdgePntForWrite(i).uv) std::copy_n(points[std::size_t(i)].data(), 2, uv);
    // Faces may be null here, which leaves the edge without a neighbour on that side.
    setFace(0, face0);
    setFace(1, face1);
  }
  using GEdge::computeSegmentEnvelope;
  using GEdge::hermiteCoefficients;
};

std::vector<double> firstCoordinates(GEdge const& edge) {
  std::vector<double> result;
  for (int i = 0; i < edge.numEdgePnts(); ++i) result.push_back(edge.getEdgePnt(i).uv[0][0]);
  return result;
}

}

TEST_F(Edges, KnowTheirSidesAndTheirDirection) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  GFace& top = face(*box, 0);
  for (ConstGEdgeIter it(&top); !it.isDone(); it.increment()) {
    GEdge const& edge = *it.data();
    GFace const* const side = edge.getOtherFace(&top);
    // The bottom doesn't touch this edge, so there is no face opposite to it.
    EXPECT_TRUE(edge.whichFace(&top) == 0 && edge.whichFace(side) == 1 && edge.getOtherFace(&face(*box, 1)) == nullptr);
    EXPECT_TRUE(!edge.isFlippedOnFace(&top) && edge.isFlippedOnFace(side));
    EXPECT_TRUE(edge.isActive() && edge.isPreferredFace(&top) && !edge.isPreferredFace(side));
    double onTop[3], onSide[3], start[3], end[3];
    edge.getEdgePntAlongFaceLoop(&top, 0, onTop);
    // Along the side's loop the edge runs backwards, so its end 1 there is the start of the edge
    // and meets end 0 on the top.
    edge.getEdgePntAlongFaceLoop(side, 1, onSide);
    edge.getEndsXyz(start, end);
    EXPECT_TRUE(isNear(XYZ(onTop), XYZ(onSide)) && isNear(XYZ(onTop), XYZ(start)));
    EXPECT_NEAR(edge.approxLength(nullptr), 1, 1e-12);
    EXPECT_TRUE(isLinearEdge(&edge) && getEdgeTargetType(&edge) == GTargetType::EDGE);
    EXPECT_FALSE(edge.needReverseToOrientConventionally());  // the top has the smaller tag
  }
  GEdge const& first = edge(top, 0);
  top.setInactive(true);
  // One inactive face is enough to make the edge inactive, though the side next to it is still
  // active.
  EXPECT_TRUE(!first.isActive() && !first.isPreferredFace(&top));
  EXPECT_EQ(first.getFace(-1), nullptr);
  Arr<double[2]> uvs;
  first.appendPnts2(&uvs, false, 8, first.whichFace(&face(*box, 1)), false);
  // The bottom isn't on this edge, so the index found for it is refused and both neighbours stay.
  const_cast<GEdge&>(first).setFace(first.whichFace(&face(*box, 1)), nullptr);
  EXPECT_TRUE(uvs.empty() && first.whichFace(&top) == 0);
  // Both calls run, since the first returns false, and each leaves its own report. The text below
  // lists them in the order of the calls.
  EXPECT_FALSE(first.isPreferredFace(nullptr) || first.isPreferredFace(&face(*box, 1)));
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GEdge: Invalid GFace index (-1) on GEdge. Most probably GEdge does not have any GFace.\n"
            "5 GNodes/GEdge: Invalid input for GEdge::appendPnts2.\n5 GNodes/GEdge: Invalid input for GEdge::setFace.\n"
            "8 GNodes/GEdge: NULL pFace passed in\n8 GNodes/GEdge: Edge does not belong to this pFace\n");
}

TEST_F(Edges, CanBeTurnedRound) {
  FreeEdge edge({{1, 5}, {2, 6}, {3, 7}, {5, 9}});
  // Makes the two sides differ in one point, so that swapSides shows in the coordinates.
  edge.getEdgePntForWrite(0).uv[1][0] = 40;
  edge.reverseParametrization();
  EXPECT_EQ(firstCoordinates(edge), (std::vector<double>{5, 3, 2, 1}));
  EXPECT_TRUE(edge.flipped());
  edge.swapSides();
  // Point 0 has become point 3 by the reversal, and now has 40 on side 0 and its former 1 on side
  // 1. Reversing and swapping each change the flag, so together they restore it.
  EXPECT_TRUE(!edge.flipped() && edge.getEdgePnt(3).uv[0][0] == 40 && edge.getEdgePnt(3).uv[1][0] == 1);
  TrfUV shift;
  UV const origin{10, 0};
  shift.setVectors({1, 0}, {0, 1}, &origin);
  EXPECT_EQ(edge.transformEdgePnts(0, &shift), ErrNone);
  // Side 0 held 5, 3, 2 and 40 after the swap, and each gets 10 more.
  EXPECT_EQ(firstCoordinates(edge), (std::vector<double>{15, 13, 12, 50}));
  EXPECT_EQ(edge.transformEdgePnts(2, &shift), ErrInvalidInput);
  edge.flip();
  edge.unsetEdgePntsAndNeighbors();
  EXPECT_TRUE(edge.numEdgePnts() == 0 && !edge.flipped());
}

TEST_F(Edges, RunInCubicsBetweenTheirPoints) {
  FreeEdge const line({{1, 2}, {4, 8}}), curve({{0, 0}, {1, 1}, {2, 1}, {3, 0}});
  EdgePnt point, d1, d2;
  ASSERT_EQ(line.evalUV(0.25, &point, &d1, &d2), ErrNone);
  // A quarter of the way from 1 to 4 is 1.75. The derivative is by the parameter of the whole
  // edge, here 8 - 2 = 6, and a straight line has no second one.
  EXPECT_TRUE(point.uv[1][0] == 1.75 && d1.uv[0][1] == 6 && d2.uv[0][0] == 0);
  ASSERT_EQ(curve.evalUV(1, &point, &d1, nullptr), ErrNone);
  EXPECT_NEAR(point.uv[0][0], 3, 1e-15);
  // The end tangent comes from the last three points, (3 * 0 - 4 * 1 + 1) / 2 = -1.5 for one
  // segment. The parameter covers three segments, so it becomes -4.5.
  EXPECT_NEAR(d1.uv[0][1], 3 * (3 * 0 - 4 * 1 + 1) / 2.0, 1e-12);  // as many segments as end tangents
  ASSERT_EQ(curve.evalUV(0.5, &point), ErrNone);
  // Between two points of height 1 with tangents 0.5 and -0.5 the cubic rises by (0.5 + 0.5) / 8.
  EXPECT_NEAR(point.uv[0][1], 1.125, 1e-15);

  // On side 1 the face's loop runs the other way.
  double uv[2], duv[2], d2uv[2];
  ASSERT_EQ(curve.evalUVAlongFaceLoop(0.2, 1, uv, duv, d2uv), ErrNone);
  curve.evalUV(0.8, &point, &d1, &d2);
  // 0.2 along the loop is 0.8 along the edge. Running backwards changes the sign of the first
  // derivative but not of the second.
  EXPECT_TRUE(uv[0] == point.uv[1][0] && duv[1] == -d1.uv[1][1] && d2uv[1] == d2.uv[1][1]);

  EXPECT_EQ(FreeEdge({{0, 0}, {1, 1}}).evalUVAlongFaceLoop(0, 2, uv, duv, d2uv), ErrInvalidInput);
  BodyEdge empty;
  EXPECT_EQ(empty.evalUV(0, &point), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GEdge: Invalid input for GEdge::evalUVAlongFaceLoop.\n8 GNodes/GEdge: Corrupt geometry in "
            "GEdge::evalUV.\n");
}

TEST_F(Edges, HaveExactEnvelopes) {
  PlaneFace plane;
  struct {
    std::vector<UV> points;
    UV lower, upper;
    // Unevenly spaced points still make a line if they lie in one, as in the second row.
    bool isLine;
  } const cases[] = {{{{1, 2}, {4, 8}}, {1, 2}, {4, 8}, true},
                     {{{1, 2}, {2, 4}, {4, 8}}, {1, 2}, {4, 8}, true},
                     {{{0, 0}, {1, 1}, {2, 1}, {3, 0}}, {0, 0}, {3, 1.125}, false}};  // highest between two points
  for (auto const& c : cases) {
    FreeEdge const edge(c.points, &plane);
    Envelope envelope;
    edge.calculateEnvelope(0, &envelope);
    EXPECT_NEAR(envelope.lower()[0], c.lower.u, 1e-12);
    EXPECT_NEAR(envelope.lower()[1], c.lower.v, 1e-12);
    EXPECT_NEAR(envelope.upper()[0], c.upper.u, 1e-12);
    EXPECT_NEAR(envelope.upper()[1], c.upper.v, 1e-12);
    EXPECT_EQ(edge.lineOnFace(0), c.isLine);
    // There is no face on side 1, so no line on it either.
    EXPECT_FALSE(edge.lineOnFace(1));
  }
}

TEST_F(Edges, OfAPointAreDegenerate) {
  PlaneFace plane;
  CylinderFace thin({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 1e-6, 0);
  // The first is too short even in (u, v). The ring spans 2 in angle, but at radius 1e-6 that is
  // only 2e-6 in space. The last is 2e-9 long, enough to count in the face but far below the
  // tolerance in space.
  FreeEdge const point({{1, 1}, {1, 1 + 5e-10}}, &plane), ring({{0, 1}, {1, 1}, {2, 1}}, &thin),
      line({{1, 1}, {1, 1 + 2e-9}}, &plane);
  EXPECT_TRUE(edgeIsDegenInFace(&point, &plane) && edgeIsDegenerate(&point, TessEpsCntrl()));
  EXPECT_TRUE(!edgeIsDegenInFace(&ring, &thin) && edgeIsDegenerate(&ring, TessEpsCntrl()));
  EXPECT_TRUE(!edgeIsDegenInFace(&line, &plane) && edgeIsDegenerate(&line, TessEpsCntrl()));
}

TEST_F(Edges, AreCoveredByFacesSeenFromTheSide) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  double const up[3] = {0, 0, 1}, slanted[3] = {0, 0.6, 0.8};
  GFace const &top = face(*box, 0), &bottom = face(*box, 1), &front = face(*box, 2);
  struct {
    GEdge const& edge;
    double const* dir;
    // Tells that the edge runs in the viewing direction, as the upright edge of the front does
    // when seen from above.
    bool isCovered, alongDir;
  } const cases[] = {{edge(top, 0), up, false, false},    // it is the outline of the top
                     {edge(bottom, 0), up, true, false},  // the top's edge lies before it
                     {edge(front, 1), up, true, true},    // seen end on
                     {edge(top, 0), slanted, false, false}};
  for (auto const& c : cases) {
    // Starts as true, so the rows that expect false show that the call writes it.
    bool alongDir = true;
    EXPECT_EQ(c.edge.isCoveredByFace(c.dir, &alongDir, false, true), c.isCovered);
    EXPECT_EQ(alongDir, c.alongDir);
  }
}

TEST_F(Edges, OldOnesKeptAllPointsInARow) {
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  for (int count : {0, 1, 2, 5}) {
    gfx::StoredData old = gfx::storeObject(*box);
    gfx::StoredPart& part = old.part("GEdge");
    // Takes away the members of the present layout, so that reading has to build them from
    // m_edgePnts and m_flipped.
    for (char const* name : {"m_interiorEdgePnts", "m_firstAndLastEdgePnts", "m_flags"}) part.remove(name);
    Arr<EdgePnt> points;
    for (int i = 0; i < count; ++i) points.extend()->uv[0][0] = i + 1;
    part.set("m_edgePnts", points);
    // Also marks the edge: the other edges of a box aren't flipped, so this one can be found again
    // after reading.
    part.set("m_flipped", true);
    Owner<Body> read;
    ASSERT_EQ(gfx::readObject(old, &read), ErrNone);
    GEdge const* changed = nullptr;
    for (ConstGFaceIter faces(read.get(), false, false); !faces.isDone(); faces.increment())
      for (ConstGEdgeIter it(faces.data()); !it.isDone(); it.increment())
        if (it.data()->flipped()) changed = it.data();
    ASSERT_TRUE(changed);
    std::vector<double> const all{1, 2, 3, 4, 5};
    // A single point makes no edge and is dropped with a report. None at all is accepted silently,
    // and from two on all are kept in order.
    EXPECT_EQ(firstCoordinates(*changed), std::vector<double>(all.begin(), all.begin() + (count < 2 ? 0 : count)));
    EXPECT_EQ(host.takeReports(),
              count == 1 ? "8 GNodes/GEdge: Edge with only one EdgePnt encountered during upgrade.\n" : "");
  }
}
