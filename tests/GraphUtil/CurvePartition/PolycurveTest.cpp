#include "GraphUtil/CurvePartition/GPolycurvePartition.h"
#include "GraphUtil/CurvePartition/GPolycurveUtils.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GraphUtil/CurvePartition/PartitionTest.h"
#include <sstream>

namespace {

using PolycurveTest = HostTest;
using namespace PartitionPolyCurve;

// Along the x axis, from corner to corner. Every second line runs backwards where that is asked.
struct StraightChain {
  OwnerArr<GCurve> owned;
  Arr<GCurve const*> curves;
  StraightChain(std::vector<double> const& corners, bool alternating) {
    for (std::size_t i = 1; i < corners.size(); ++i) {
      XYZ const start(corners[i - 1], 0, 0), end(corners[i], 0, 0);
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
      all.push_back(std::round(pnt.x * 1e6) / 1e6);
    }
    return all;
  }
};

using Positions = std::vector<double>;

}

// An S of two arcs, a line and an ellipse that starts with a corner; some run backwards.
TEST_F(PolycurveTest, ChainsAreDividedLikeOneCurve) {
  GArc const first = makeArc(2, 0, 3), second = makeArc(2, -1, 0, {4, 0, 0});
  (void)second;
  XYZ const end = pointAt(first, 3), corner = end + XYZ(0, -5, 1);
  GLine const line = makeLine(corner, end);
  double const x[3] = {1, 0, 0}, z[3] = {0, 0, 1};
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
            for (int k = a.getCurveIdx(); k <= b.getCurveIdx(); ++k) {
              double ends[2];
              curves[k]->getEndParams(ends);
              bool const forward = k != 1;
              if (k == a.getCurveIdx()) ends[!forward] = a.getCurveParam();
              if (k == b.getCurveIdx()) ends[forward] = b.getCurveParam();
              length += measure(*curves[k], ends[0], ends[1]);
            }
          }
          double const thisUnit = (length - (s ? (*s)[i] : 0)) / dists[i];
          if (i == 0) unit = thisUnit;
          EXPECT_NEAR(thisUnit, unit, byChords ? 1e-8 : 1e-5) << "piece " << i;
        }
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
      ASSERT_EQ(
          partitionPolycurveForFixedDistance(chain.curves, 3, nullptr, &params, c.use3d, c.oddCount, c.justify, nullptr),
          0);
      EXPECT_EQ(chain.positions(params), c.positions);
    }
    // a range that ends on a curve that may run backwards
    PolycurveParam const range[2] = {{0, 1}, {1, 0.5}};
    double const end = alternating ? 5 : 4.5;
    ASSERT_EQ(partitionPolycurveForFixedDistance(chain.curves, 1, range, &params, false, false, JustifyEnd, nullptr), 0);
    EXPECT_EQ(chain.positions(params), alternating ? Positions({1, 2, 3, 4, end}) : Positions({1.5, 2.5, 3.5, end}));
  }
}
