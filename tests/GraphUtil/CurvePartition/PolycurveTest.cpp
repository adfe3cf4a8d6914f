/*
 * Divides chains of curves as if they were one curve, including chains with curves that run
 * against the direction of travel. A place is a curve index with a parameter on that curve, so the
 * tests turn places into points or x positions before they compare distances. Equal and
 * proportional pieces come first, then rows with a fixed step, then lengths and steps on intervals
 * that may pass the end and go on at the start. The last tests cover joints, refused input, the
 * place type itself and use from several threads.
 */
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GPolycurvePartition.h"
#include "GraphUtil/CurvePartition/GPolycurveUtils.h"
#include "platform/diagnostics/DumpContext.h"
#include "tests/GraphUtil/CurvePartition/PartitionTest.h"
#include <sstream>
#include <thread>

namespace {

using PolycurveTest = HostTest;
using namespace PartitionPolyCurve;

// Along the x axis, from corner to corner. Every second line runs backwards where that is asked.
struct StraightChain {
  OwnerArr<GCurve> owned;
  // Bare pointers that own nothing: owned has to live as long as these are used.
  Arr<GCurve const*> curves;
  StraightChain(std::vector<double> const& corners, bool alternating) {
    for (std::size_t i = 1; i < corners.size(); ++i) {
      XYZ const start(corners[i - 1], 0, 0), end(corners[i], 0, 0);
      // Corners 0, 4, 5.5 and 10 give three lines, of which the middle one is turned. Its
      // parameter 0 is then at x = 5.5 and not at 4.
      bool const backwards = alternating && i % 2 == 0;
      owned.append(Owner<GCurve>(new GLine(backwards ? makeLine(end, start) : makeLine(start, end))));
    }
    EXPECT_EQ(makePolycurve(owned, curves), 0);
  }
  std::vector<double> positions(Arr<PolycurveParam> const& params) const {
    std::vector<double> all;
    for (PolycurveParam const& param : params) {
      XYZ pnt;
      EXPECT_EQ(evaluateConstituentCurve(curves, param, pnt.data()), 0);
      // Rounded to a millionth, so that whole lists can be compared with ==.
      all.push_back(std::round(pnt.x * 1e6) / 1e6);
    }
    return all;
  }
};

using Positions = std::vector<double>;

}

// An arc, a line that runs backwards, and an ellipse, with corners between them
TEST_F(PolycurveTest, ChainsAreDividedLikeOneCurve) {
  GArc const first = makeArc(2, 0, 3);
  XYZ const end = pointAt(first, 3), corner = end + XYZ(0, -5, 1);
  GLine const line = makeLine(corner, end);
  double const x[3] = {1, 0, 0}, z[3] = {0, 0, 1};
  // The ellipse begins 6 along x from its center, which is exactly the corner where the line
  // before it is left.
  XYZ const center = corner - XYZ(6, 0, 0);
  GEllipse const ellipse(center.data(), 6, 3, x, z, 0, 2);
  Arr<GCurve const*> const curves{&first, &line, &ellipse};
  Arr<double> const dists{1, 1, 3, 1, 2, 0.5, 0.5}, shifts{0.3, 0, 0, 0, 0, 0, -0.2};
  PolycurveParam const part[2] = {{0, 1}, {2, 1.5}};
  for (bool byChords : {false, true})
    for (auto const* range : {static_cast<PolycurveParam const*>(nullptr), part})
      for (auto const* s : {static_cast<Arr<double> const*>(nullptr), &shifts}) {
        SCOPED_TRACE(byChords);
        Arr<PolycurveParam> params;
        ASSERT_EQ(byChords ? partitionPolycurveBy3DDists(curves, dists, &params, range, s, nullptr)
                           : partitionPolycurveByArcLength(curves, dists, &params, range, s),
                  0);
        ASSERT_EQ(params.size(), 8);
        double unit = 0;
        for (int i = 0; i < 7; ++i) {
          PolycurveParam const &a = params[i], &b = params[i + 1];
          double length = 0;
          if (byChords) {
            length = (pointAt(*curves[a.getCurveIdx()], a.getCurveParam()) -
                      pointAt(*curves[b.getCurveIdx()], b.getCurveParam()))
                         .length();
          } else {
            // Adds up the parts on all curves from the start of the piece to its end; curves in
            // between count whole.
            for (int k = a.getCurveIdx(); k <= b.getCurveIdx(); ++k) {
              double ends[2];
              curves[k]->getEndParams(ends);
              bool const forward = k != 1;
              // On the line that runs backwards the piece begins at the larger parameter, so the
              // start replaces the upper end and the stop the lower one. A piece from 2.5 on the
              // arc to 4 on the line is measured from 2.5 to 3 and from 4 to the line's end at
              // about 5.1.
              if (k == a.getCurveIdx()) ends[!forward] = a.getCurveParam();
              if (k == b.getCurveIdx()) ends[forward] = b.getCurveParam();
              length += measure(*curves[k], ends[0], ends[1]);
            }
          }
          // Same rule as for single curves: without its shift, a piece divided by its distance
          // gives one common unit.
          double const thisUnit = (length - (s ? (*s)[i] : 0)) / dists[i];
          if (i == 0) unit = thisUnit;
          EXPECT_NEAR(thisUnit, unit, byChords ? 1e-8 : 1e-5) << "piece " << i;
        }
      }
}

TEST_F(PolycurveTest, ClosedChainsAreDividedAllTheWayRound) {
  GArc const arc = makeArc(2, 0, gfx::fullTurn / 2);
  // The arc arrives at x = -2, so the line is entered at its end and left at its start, where the
  // chain closes.
  GLine const base = makeLine({2, 0, 0}, {-2, 0, 0});  // runs backwards
  Arr<GCurve const*> const curves{&arc, &base};
  for (int n : {2, 3, 7, 100}) {
    Arr<PolycurveParam> params;
    ASSERT_EQ(equipartitionPolycurve(curves, n, &params, nullptr, true), ErrNone);
    ASSERT_EQ(params.size(), n + 1);
    std::vector<XYZ> points;
    for (PolycurveParam const& p : params) points.push_back(pointAt(*curves[p.getCurveIdx()], p.getCurveParam()));
    EXPECT_TRUE(isNear(points[0], points.back()));
    double const chord = (points[1] - points[0]).length();
    // Equal chords alone prove little: with 2 pieces any middle point gives two equal ones, even a
    // point right beside the start. At least half of the average length round the chain is
    // demanded, about 2.57 for n = 2.
    EXPECT_GT(chord, 0.5 * (4 + 2 * arc.getOpeningAngle()) / n);
    for (std::size_t i = 1; i < points.size(); ++i) EXPECT_NEAR((points[i] - points[i - 1]).length(), chord, 1e-9) << n;
  }
}

TEST_F(PolycurveTest, FixedDistancesLeaveTheRestWhereAsked) {
  for (bool alternating : {false, true}) {
    StraightChain const chain({0, 4, 5.5, 10}, alternating);
    struct {
      JustifyType justify;
      bool use3d, oddCount;
      Positions positions;
    } const cases[] = {
        {JustifyStart, false, false, {0, 3, 6, 9}}, {JustifyCenter, false, false, {0.5, 3.5, 6.5, 9.5}},
        {JustifyEnd, false, false, {1, 4, 7, 10}},  {JustifyStart, true, false, {0, 3, 6, 9}},
        {JustifyEnd, true, false, {1, 4, 7, 10}},   {JustifyCenter, true, true, {2, 5, 8}},
    };
    Arr<PolycurveParam> params;
    for (auto const& c : cases) {
      SCOPED_TRACE(std::to_string(c.justify) + (c.use3d ? " straight" : " along"));
      ASSERT_EQ(partitionPolycurveForFixedDistance(chain.curves, 3, nullptr, &params, c.use3d, c.oddCount, c.justify,
                                                   nullptr),
                0);
      EXPECT_EQ(chain.positions(params), c.positions);
    }
    // a range that ends on a curve that may run backwards
    PolycurveParam const range[2] = {{0, 1}, {1, 0.5}};
    double const end = alternating ? 5 : 4.5;
    ASSERT_EQ(partitionPolycurveForFixedDistance(chain.curves, 1, range, &params, false, false, JustifyEnd, nullptr),
              0);
    EXPECT_EQ(chain.positions(params), alternating ? Positions({1, 2, 3, 4, end}) : Positions({1.5, 2.5, 3.5, end}));
  }
}

// Posts along two walls and the round corner between them
TEST_F(PolycurveTest, RowsOfEqualStepsGoRoundCorners) {
  GArc const corner = makeArc(3, 0, 2.5);
  XYZ const start = corner.getEndXYZ(0), end = corner.getEndXYZ(1);
  GLine const first = makeLine(start - XYZ(0, 10, 0), start);
  // Continues the arc along its tangent at the end, so this joint has no corner.
  GLine const last = makeLine(end + 10 * XYZ(-std::sin(2.5), std::cos(2.5), 0), end);  // runs backwards
  Arr<GCurve const*> const curves{&first, &corner, &last};
  auto const at = [&](PolycurveParam const& place) {
    return pointAt(*curves[place.getCurveIdx()], place.getCurveParam());
  };
  Arr<PolycurveParam> row;
  for (double dist = 0.3; dist < 9; dist += 0.1)
    for (JustifyType const justify : {JustifyStart, JustifyCenter, JustifyEnd}) {
      SCOPED_TRACE(std::to_string(dist) + " " + std::to_string(justify));
      ASSERT_EQ(partitionPolycurveForFixedDistance(curves, dist, nullptr, &row, true, true, justify, nullptr), ErrNone);
      ASSERT_GE(row.size(), 3);
      // Steps are straight distances, also where they cut across the arc, so they are compared
      // between points and not along the chain.
      for (int i = 1; i < row.size(); ++i) EXPECT_NEAR((at(row[i]) - at(row[i - 1])).length(), dist, 1e-8);
      // Both gaps are measured to the outer ends of the chain. The last line runs backwards, so
      // its outer end is its start.
      double const gaps[2] = {(at(row[0]) - first.getEndXYZ(0)).length(),
                              (at(row.back()) - last.getEndXYZ(0)).length()};
      if (justify == JustifyCenter) {
        // Centering is only as exact as the vertex tolerance, while the steps themselves must be
        // right to 1e-8.
        EXPECT_NEAR(gaps[0], gaps[1], TessEpsCntrl().getVertexEps());
        EXPECT_EQ(row.size() % 2, 1);
      } else {
        // The comparison serves as an index: 0 is the gap at the start and 1 the gap at the end.
        // The justified side has no gap.
        EXPECT_NEAR(gaps[justify == JustifyEnd], 0, 1e-9);
        // The other side has less than one step left, or another place would have fitted.
        EXPECT_LT(gaps[justify == JustifyStart], dist);
      }
    }
}

// Posts along walls with right angles between them
TEST_F(PolycurveTest, RowsRoundCornersHaveTheUsualNumberOfPlaces) {
  struct {
    std::vector<double> walls;
    double dist;
    bool oddCount;
    int count;
  } const cases[] = {
      {{2, 4, 4}, 2.5, false, 3},     // means of both gaps settle
      {{6, 2, 8, 2}, 3.5, false, 4},  // only a later start makes room for all
      {{8, 2, 2, 9}, 2.75, true, 5},
      {{7, 8, 9}, 4, true, 5},  // just when the sixth falls off the end
  };
  for (auto const& c : cases) {
    OwnerArr<GCurve> walls;
    Arr<GCurve const*> curves;
    // The walls start at the origin, which the check of the first gap relies on.
    XYZ corner, along(1, 0, 0);
    for (double const length : c.walls) {
      XYZ const next = corner + length * along;
      walls.append(Owner<GCurve>(new GLine(makeLine(corner, next))));
      corner = next;
      // A quarter turn to the left: x becomes y, and y becomes minus x. Walls of 2, 4 and 4 run
      // through (2, 0) and (2, 4) to (-2, 4).
      along = XYZ(-along.y, along.x, 0);
    }
    ASSERT_EQ(makePolycurve(walls, curves), 0);
    SCOPED_TRACE(c.dist);
    Arr<PolycurveParam> row;
    ASSERT_EQ(
        partitionPolycurveForFixedDistance(curves, c.dist, nullptr, &row, true, c.oddCount, JustifyCenter, nullptr),
        ErrNone);
    ASSERT_EQ(row.size(), c.count);
    auto const at = [&](PolycurveParam const& place) {
      return pointAt(*curves[place.getCurveIdx()], place.getCurveParam());
    };
    // After the loop, corner is the far end of the last wall, so this compares the gaps at both
    // ends.
    EXPECT_NEAR(at(row[0]).length(), (at(row.back()) - corner).length(), TessEpsCntrl().getVertexEps());
  }
}

TEST_F(PolycurveTest, BillionsOfPlacesAreRefused) {
  // Steps of 0.1 on this length would make a billion places.
  GLine const line = makeLine({}, {1e8, 0, 0});
  Arr<PolycurveParam> params;
  EXPECT_EQ(partitionPolycurveForFixedDistance({&line}, 0.1, nullptr, &params, false, false, JustifyStart, nullptr),
            ErrFailed);
}

TEST_F(PolycurveTest, TakesALengthThatIsAlmostWholeForWhole) {
  // The length is up to 5e-7 short of 100, or slightly above it. Ten whole steps of 10 have eleven
  // places; ten are the least accepted here.
  for (double const missing : {-5e-9, 0.0, 5e-9, 5e-7}) {
    XYZ const ends[2] = {{0, 0, 0}, {100 - missing, 0, 0}};
    GLine const line(ends, -1);
    Arr<PolycurveParam> params;
    EXPECT_EQ(partitionPolycurveForFixedDistance({&line}, 10, nullptr, &params, false, false,
                                                 PartitionPolyCurve::JustifyStart, nullptr),
              ErrNone)
        << missing;
    EXPECT_GE(params.size(), 10) << missing;
  }
}

TEST_F(PolycurveTest, FewestPiecesAndSeveralSteps) {
  for (bool alternating : {false, true}) {
    StraightChain const chain({0, 4, 5.5, 10}, alternating);
    PolycurveParam const start(0, 0), end(2, 4.5);
    Arr<PolycurveParam> params;
    double piece;
    for (bool byChords : {false, true}) {
      // At most 3 per piece on a length of 10 needs 4 pieces of 2.5. The flag after byChords
      // leaves out both ends of the range, so three places remain.
      ASSERT_EQ(
          findMinimalEquipartitionOfPolyCurve(chain.curves, start, end, 3, &params, &piece, byChords, true, nullptr),
          0);
      EXPECT_EQ(chain.positions(params), Positions({2.5, 5, 7.5}));
      EXPECT_NEAR(piece, 2.5, 1e-9);
    }
    auto const findSeveral = [&](double dist, bool forward, int maxCount) {
      return polycurveFindSeveralNextParamsGivenDist(chain.curves, start, {1, 1}, dist, forward, maxCount, params,
                                                     false, false);
    };
    // Parameter 1 on the middle line, counted from x = 4 or back from 5.5.
    double const last = alternating ? 4.5 : 5;  // where the range ends
    // Nine steps are asked for but the third would leave the range, which gives error 83. The two
    // places found before that are kept.
    EXPECT_EQ(findSeveral(2, true, 9), 83);
    EXPECT_EQ(chain.positions(params), Positions({2, 4}));
    // Backwards the steps start from the end of the range, and two of them just fit.
    EXPECT_EQ(findSeveral(2, false, 2), 0);
    EXPECT_EQ(chain.positions(params), Positions({last - 2, last - 4}));
    // Asking for none is no error, and it clears the places of the call before.
    EXPECT_EQ(findSeveral(2, true, 0), 0);
    EXPECT_TRUE(params.empty());

    // What stands at the ends is turned by the curves that were asked for, also on joints.
    double const joint = alternating ? 0 : 1.5;
    for (bool byChords : {false, true}) {
      ASSERT_EQ(findMinimalEquipartitionOfPolyCurve(chain.curves, {0, 4}, {1, joint}, 1, &params, nullptr, byChords,
                                                    false, nullptr),
                0);
      EXPECT_EQ(chain.positions(params), Positions({4, 4.75, 5.5}));
      // Each joint could be named by either of its two curves. The ends must keep the index they
      // were given with, since the direction of the curve there decides how things are turned.
      EXPECT_TRUE(params[0].getCurveIdx() == 0 && params.back().getCurveIdx() == 1);
    }
  }
}

TEST_F(PolycurveTest, IntervalsMayGoRoundClosedChains) {
  // The line is not closed in space. The first flag passed below treats it as closed, so x = 10
  // continues at x = 0.
  StraightChain const chain({0, 4, 5.5, 10}, false);
  double length;
  PolycurveParam place;
  auto const measureBetween = [&](PolycurveParam const& start, PolycurveParam const& end) {
    EXPECT_EQ(getPolycurveLength(chain.owned, false, false, start, end, length, false, nullptr), 0);
    return length;
  };
  EXPECT_NEAR(measureBetween({0, 1}, {2, 0.5}), 5, 1e-9);
  EXPECT_NEAR(measureBetween({2, 0.5}, {0, 1}), 5, 1e-9);
  // From 3 to the end is 7, and 1 more from the start makes 8. Taking the two places in order of
  // their parameters would give 2.
  EXPECT_NEAR(measureBetween({0, 3}, {0, 1}), 8, 1e-9);  // begins and ends on the same curve
  EXPECT_NEAR(measureBetween({0, 4}, {1, 0}), 0, 1e-9);  // both ends of a joint
  EXPECT_NEAR(measureBetween({2, 4.5}, {0, 0}), 0, 1e-9);
  EXPECT_NEAR(measureBetween({2, 4.5}, {1, 0}), 4, 1e-9);
  // 7.5 beyond x = 3 is 10.5, which is 0.5 on the first line again.
  EXPECT_EQ(findNextParamInPolycurveInterval(chain.owned, false, false, {0, 3}, {0, 1}, true, 7.5, place, false), 0);
  EXPECT_EQ(place.getCurveIdx(), 0);
  EXPECT_NEAR(place.getCurveParam(), 0.5, 1e-9);
  // The second flag counts parameters as fractions of their curve, so the interval goes from x = 3
  // round to x = 1. Back from there by 3.25 leads over the start to x = 7.75, half way along the
  // last line.
  EXPECT_EQ(findNextParamInPolycurveInterval(chain.owned, false, true, {0, 0.75}, {0, 0.25}, false, 3.25, place, false),
            0);
  EXPECT_EQ(place.getCurveIdx(), 2);
  EXPECT_NEAR(place.getCurveParam(), 0.5, 1e-9);
  // The interval is only 8 long. Nothing is found, and the place is unset instead of keeping its
  // old value.
  EXPECT_EQ(findNextParamInPolycurveInterval(chain.owned, false, false, {0, 3}, {0, 1}, true, 8.5, place, false), 83);
  EXPECT_TRUE(place.isUnset());
  // With the chain declared open, an interval that ends before it begins has no meaning.
  EXPECT_EQ(getPolycurveLength(chain.owned, true, false, {0, 3}, {0, 1}, length, false, nullptr), 5);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GPolycurveUtils: Abused by bad arguments\n");

  StraightChain gap({0, 4, 5.5, 10}, false);  // counts only where the interval leads over it
  gap.owned[1] = nullptr;
  EXPECT_EQ(getPolycurveLength(gap.owned, false, false, {2, 0.5}, {0, 1}, length, false, nullptr), 0);
  EXPECT_NEAR(length, 5, 1e-9);
  EXPECT_EQ(getPolycurveLength(gap.owned, false, false, {0, 1}, {2, 0.5}, length, false, nullptr), 5);
  // x = 3 is reached before the missing curve. The next call starts right at the gap and cannot
  // get past it.
  EXPECT_EQ(findNextParamInPolycurveInterval(gap.owned, false, false, {0, 1}, {2, 1}, true, 2, place, false), 0);
  EXPECT_EQ(findNextParamInPolycurveInterval(gap.owned, false, false, {0, 4}, {2, 1}, true, 2, place, false), 5);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GPolycurveUtils: Missing curve - failing\n"
            "8 GraphUtil/GPolycurveUtils: Polycurve curve array misses some curves\n"
            "8 GraphUtil/GPolycurveUtils: Abused by bad arguments\n");

  int order;
  auto const compare = [&](PolycurveParam const& p, PolycurveParam const& q) {
    return comparePolycurveParamsInsideInterval({2, 0.5}, {0, 0.3}, p, q, order);
  };
  // The interval passes the end of the chain, so a place on curve 2 comes before one on curve 0.
  // Curve 1 lies outside and has no order here.
  EXPECT_EQ(compare({2, 0.7}, {0, 0.2}), 0);
  EXPECT_EQ(order, -1);
  EXPECT_EQ(compare({1, 0}, {0, 0.2}), 5);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GPolycurveUtils: Abused by bad arguments\n");
}

TEST_F(PolycurveTest, PlacesOnJointsAndBesideTheChain) {
  StraightChain const chain({0, 4, 5.5, 10}, false);
  bool equal;
  auto const areEqual = [&](PolycurveParam const& p, PolycurveParam const& q, bool open) {
    EXPECT_EQ(paramsAlmostEqual(chain.curves, open, p, q, equal, true), 0);
    return equal;
  };
  EXPECT_TRUE(areEqual({0, 4}, {1, 0}, true));
  EXPECT_FALSE(areEqual({0, 0}, {1, 1.5}, true));
  // On a closed chain the first and the last place are one joint, on an open one they are two.
  EXPECT_TRUE(areEqual({0, 0}, {2, 4.5}, false));
  EXPECT_FALSE(areEqual({0, 0}, {2, 4.5}, true));
  EXPECT_EQ(paramsAlmostEqual(chain.curves, true, {0, 4}, {1, 0}, equal, false), 87);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GPolycurveUtils: InParamSpace mode is not implemented yet\n");

  PolycurveParam place;
  XYZ closest;
  EXPECT_EQ(invertPointOnPolycurve(&chain.curves, XYZ(4, 0, 0).data(), place, closest.data()), 0);
  // On a joint both curves are equally near, and the earlier one is returned.
  EXPECT_EQ(place.getCurveIdx(), 0);
  // A point beside the chain gives 11, not 0, but the nearest place and point are still filled in.
  EXPECT_EQ(invertPointOnPolycurve(&chain.curves, XYZ(7, 1, 0).data(), place, closest.data()), 11);
  EXPECT_EQ(place.getCurveIdx(), 2);
  EXPECT_TRUE(isNear(closest, {7, 0, 0}));

  GArc const half = makeArc(2, 0, gfx::halfTurn);
  GLine const base = makeLine({-2, 0, 0}, {2, 0, 0});  // through the center of the arc
  Arr<GCurve const*> const window{&half, &base};
  // The origin is 2 away from all points of the arc, so the arc has no single nearest place. The
  // line goes right through it at parameter 2 and must win.
  EXPECT_EQ(invertPointOnPolycurve(&window, XYZ().data(), place, nullptr), 0);
  EXPECT_TRUE(place.getCurveIdx() == 1 && place.getCurveParam() == 2);
}

TEST_F(PolycurveTest, WhatIsNoChainIsRefused) {
  // A gap of 0.1 is too wide for a joint. The input is well formed, so the error is that of a
  // failed division and not the one for bad input.
  GLine const first = makeLine({}, {5, 0, 0}), apart = makeLine({5.1, 0, 0}, {9, 0, 0});
  Arr<GCurve const*> const curves{&first, &apart};
  Arr<PolycurveParam> params;
  EXPECT_EQ(partitionPolycurveBy3DDists(curves, {1, 1}, &params, nullptr, nullptr, nullptr), 1);
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GCurveUtil: Curves do not form a valid polycurve.\n"
            "5 GraphUtil/GCurvePartition: Cannot construct a GenPolyCurve.\n");
  // Begins and ends at the same place, so there is nothing to divide.
  PolycurveParam const range[2] = {{0, 1}, {0, 1}};
  Arr<GCurve const*> const single{&first};
  EXPECT_EQ(partitionPolycurveByArcLength(single, {1, 1}, &params, range, nullptr), 5);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurvePartition: Invalid input for partitionPolycurveByArcLength.\n");
}

TEST_F(PolycurveTest, ParametersAreOrderedCheckedAndPrinted) {
  GLine const line = makeLine({}, {1, 0, 0});
  Arr<GCurve const*> const curves{&line, nullptr};
  PolycurveParam unset;
  EXPECT_TRUE(unset.isUnset());
  // The index decides first; parameters count only on the same curve.
  EXPECT_TRUE(PolycurveParam(2, 0.5) < PolycurveParam(3, -10));
  EXPECT_FALSE(PolycurveParam(2, 0.5) < PolycurveParam(2, 0.5));
  // Half of 1e-9 beyond the end still belongs to the line, twice as much does not.
  EXPECT_TRUE(PolycurveParam(0, 1 + 0.5e-9).isValid(curves));
  EXPECT_FALSE(PolycurveParam(0, -2e-9).isValid(curves));
  EXPECT_FALSE(PolycurveParam(2, 0).isValid(curves));
  // This index is in range, but the entry there is null, which makes the chain itself invalid.
  EXPECT_FALSE(PolycurveParam(1, 0).isValid(curves));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/PolycurveParam: Called for an invalid polycurve\n");
  std::ostringstream text;
  ADumpContext out(text);
  unset.dump(out);
  EXPECT_EQ(text.str(), "PolycurveParam : idx=-1, param=0.000000.");
}

// Equal divisions keep scratch arrays.
TEST_F(PolycurveTest, ThreadsDoNotMeet) {
  std::vector<std::thread> threads;
  std::atomic<int> numWrong = 0;
  for (int n = 2; n < 10; ++n) {
    // n is copied, since the loop changes it while threads run. The counter is shared and
    // therefore atomic.
    threads.emplace_back([n, &numWrong] {
      GLine const line = makeLine({}, {9, 0, 0});
      Arr<GCurve const*> const curves{&line};
      Arr<PolycurveParam> params;
      for (int i = 0; i < 500; ++i) {
        // Odd rounds divide by chords and even ones by length, which on a line must agree. Each
        // thread has its own count, so arrays shared between threads would show up as a wrong size
        // or a wrong first cut.
        bool const ok = !equipartitionPolycurve(curves, n, &params, nullptr, i % 2) && params.size() == n + 1 &&
                        std::abs(params[1].getCurveParam() - 9.0 / n) < 1e-9;
        numWrong += !ok;
      }
    });
  }
  // All threads must end before the counter is read and goes out of scope.
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(numWrong, 0);
}
