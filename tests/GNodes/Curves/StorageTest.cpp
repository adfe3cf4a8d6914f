// Curves stored and read back, also from the layouts of older releases.
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Curves/CurveTest.h"

namespace {

// Sends the data through its byte form before the object is built, so both layers of storage are
// tested. The result belongs to the caller.
template<class T> Owner<T> reread(gfx::StoredData const& data) {
  gfx::StoredData again;
  EXPECT_EQ(gfx::fromBytes(gfx::toBytes(data), &again), ErrNone);
  Owner<T> object;
  EXPECT_EQ(gfx::readObject(again, &object), ErrNone);
  return object;
}

TEST_F(CurveTest, EveryKindComesBackFromStorage) {
  double const p[3] = {1, 2, 3}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0}, points[2][3] = {{0, 0, 0}, {1, 2, 3}};
  GArc arc = makeArc(2, 1, 3, {4, 5, 6});
  arc.setFilled(true);
  // A chain with one curve of each of four kinds, so that nested objects pass through storage too.
  // The chain owns its members, hence the copies.
  GPolyCurve chain;
  chain.setFilled(true);
  chain.curves().append(Owner<GCurve>(new GLine(points, 8)));
  chain.curves().append(Owner<GCurve>(new GArc(arc)));
  chain.curves().append(Owner<GCurve>(GEllipse(p, 3, 1, x, y, 0, 1).copy()));
  chain.curves().append(GCylindricalHelix::create(XYZ(p), XYZ(x), XYZ(y), 2, -1, 0, 9));
  GCurveDisplayOffset offset;
  offset.acquireGCurve(new GLine(points, 3));
  offset.acquireCurveNormalData(new LinearInterpolationOfNormals({0, 1}, {XYZ(0, 0, 1), XYZ(0, 1, 0)}));
  GPolyLine polyline;
  polyline.setCoord(2, points);
  polyline.setFilled(true);
  polyline.setColor(0xFF);

  for (GNode const* node : std::initializer_list<GNode const*>{&arc, &chain, &offset, &polyline}) {
    gfx::StoredData const data = gfx::storeObject(*node);
    Owner<GNode> const back = reread<GNode>(data);
    ASSERT_TRUE(back);
    // Comparing the stored forms covers whatever is stored without a comparison for each class.
    EXPECT_EQ(gfx::storeObject(*back), data);
  }
  // The color isn't part of the stored data: 0xFF was set above, and noColor comes back.
  EXPECT_EQ(reread<GPolyLine>(gfx::storeObject(polyline))->getColor(), GPolyLine::noColor);
}

TEST_F(CurveTest, OldLinesHadTheirLengthInTheDirection) {
  double const points[2][3] = {{1, 1, 1}, {4, 5, 1}};
  // An old layout is made from a current one by setting back the version and rewriting the fields.
  // part refers into old, so later changes through it count for the second reading too.
  gfx::StoredData old = gfx::storeObject(GLine(points, -1));
  gfx::StoredPart& part = old.part("GLine");
  part.version = 3;
  // The direction has length 5 and the bounds 1 and 2 count in such lengths: 1 leads from (1, 1,
  // 1) to (4, 5, 1), 2 to (7, 9, 1). With a unit direction the bounds have to become 5 and 10.
  part.set("m_dirVec", XYZ(3, 4, 0));
  double const ends[2] = {1, 2};
  old.part("GCurve").set("m_endParams", ends);
  // So old that the record beside it doesn't know yet whether the curve is bounded
  old.part("GInfo").version = 4;
  old.part("GCurve").set("m_bounded", true);

  Owner<GLine> const line = reread<GLine>(old);
  ASSERT_TRUE(line);
  EXPECT_TRUE(line->isBound() && line->isValid());
  EXPECT_TRUE(isNear(line->getEndXYZ(0), {4, 5, 1}));
  EXPECT_TRUE(isNear(line->getEndXYZ(1), {7, 9, 1}));
  EXPECT_EQ(line->getEndParam(1), 10);

  // A direction of zero length can't be scaled to unit length; the line gets the z axis instead.
  part.set("m_dirVec", XYZ());
  old.part("GCurve").set("m_bounded", false);
  Owner<GLine> const point = reread<GLine>(old);
  EXPECT_TRUE(!point->isBound() && XYZ(point->getDirVec()) == XYZ(0, 0, 1));
  point->flipWithOrigin();  // the bounds that it had in the file mean nothing
  EXPECT_TRUE(XYZ(point->getOrigin()) == XYZ(1, 1, 1));
}

TEST_F(CurveTest, DamagedCurvesAreHarmless) {
  double const nan = std::numeric_limits<double>::quiet_NaN();
  gfx::StoredData data = gfx::storeObject(makeArc(2, 0, 1));
  data.part("GArc").set("m_radius", -3.0);
  Owner<GArc> arc = reread<GArc>(data);
  EXPECT_FALSE(arc->isValid());
  // The damaged arc keeps its bad state and says so, but a copy starts with radius 0 and a report.
  EXPECT_EQ(arc->copy()->getRadius(), 0);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GArc: Negative radius for GArc.\n");

  double const ends[2] = {nan, nan};
  data.part("GArc").set("m_radius", nan);
  data.part("GCurve").set("m_endParams", ends);
  arc = reread<GArc>(data);
  EXPECT_FALSE(arc->isValid());
  Arr<double[3]> pnts;
  // With NaN in radius and bounds a point count can't be computed, yet the call must return with a
  // small polyline.
  arc->evaluateTessPnts(100, &pnts, nullptr);
  EXPECT_EQ(pnts.size(), 3);
  // Only has to return; neither the length nor the reports are looked at.
  arc->exactLengthSlowlyComputed();
  host.takeReports();
}

}
