/*
 * Checks the arithmetic of curve parameters: moving them into a period, comparing angles, finding
 * the span between knots, intersecting intervals and renaming them linearly. Offsets of 5e-10
 * probe the tolerance at the ends. Output variables start with odd values such as 77 or 7, which
 * shows whether a call wrote to them.
 */
#include "platform/foundation/Arr.h"
#include "platform/geometry/CurveParam.h"
#include "tests/platform/geometry/Values.h"
#include <cmath>
#include <vector>

TEST(Parameters, MoveIntoAWindowClosedAtBothEnds) {
  double const T = 6.28318530717958;  // the curves' full turn
  // The window runs from 0 to T, and both ends stay where they are. -5e-10 is close enough to 0 to
  // stay too, while -1 moves up by one turn.
  struct {
    double t, moved;
  } const cases[] = {{0, 0}, {T, T}, {7, 7 - T}, {-1, T - 1}, {-5e-10, -5e-10}, {infinite, infinite}};
  for (auto const& c : cases) EXPECT_EQ(putInRange(c.t, T / 2, T), c.moved) << c.t;
  EXPECT_NEAR(putInRange(3 + 1e6 * T, T / 2, T), 3, 1e-8);
  EXPECT_EQ(putInRange(7, 0, 0), 7);
  EXPECT_TRUE(std::isnan(putInRange(notANumber, 0, 1)));
}

TEST(Parameters, CompareAnglesAfterWholeTurns) {
  // 0.1 plus a turn is 6.38, between 4.7 and 7.8; 1.6 becomes 7.88 and misses the end.
  struct {
    double a0, a1, t;
    bool between;
  } const cases[] = {{4.7, 7.8, 0.1, true},
                     {4.7, 7.8, 3, false},
                     {4.7, 7.8, 4.7 - 5e-10, true},
                     {4.7, 7.8, 1.6, false},
                     {0, 1, 100 * std::acos(-1.0) + 1 + 5e-10, true},
                     {0, 1, -0.1, false},
                     {0, 1, notANumber, false}};
  for (auto const& c : cases) EXPECT_EQ(angleBetween(c.a0, c.a1, c.t, 1e-9), c.between) << c.t;
}

TEST(Parameters, FindTheirSpan) {
  struct List : ConstVecAccessor<double> {
    std::vector<double> values;
    List(std::vector<double> v) : values(std::move(v)) {}
    int numElements() const override { return int(values.size()); }
    double const* getElement(int i) const override { return &values[i]; }
  } const list({0, 1, 2, 5}), single({1}), broken({0, notANumber});

  // The knots 0, 1, 2, 5 bound the spans 0 to 2. Close to a knot, Larger and Smaller treat t as
  // the knot itself and pick the span above or below it; Both goes by the exact value, so 1 -
  // 5e-10 gives 0. Outside the knots the nearest span is returned along with the error.
  struct {
    double t;
    ParamSide side;
    int span;
    Err result;
  } const cases[] = {{1, ParamSide_Larger, 1, 0},
                     {1, ParamSide_Both, 1, 0},
                     {1, ParamSide_Smaller, 0, 0},
                     {1 - 5e-10, ParamSide_Larger, 1, 0},
                     {1 - 5e-10, ParamSide_Both, 0, 0},
                     {1 + 5e-10, ParamSide_Smaller, 0, 0},
                     {3, ParamSide_Smaller, 2, 0},
                     {0, ParamSide_Smaller, 0, 0},
                     {5, ParamSide_Larger, 2, 0},
                     {5, ParamSide_Both, 2, 0},
                     {6, ParamSide_Both, 2, ErrOutOfBounds},
                     {-1, ParamSide_Larger, 0, ErrOutOfBounds},
                     {notANumber, ParamSide_Both, 0, ErrInvalidInput}};
  for (auto const& c : cases) {
    int span = 77;
    EXPECT_EQ(findSpanForParameter(c.t, c.side, list, &span), c.result) << c.t;
    EXPECT_EQ(span, c.span) << c.t << " side " << c.side;
  }
  int span = 77;
  EXPECT_EQ(findSpanForParameter(1, ParamSide_Both, single, &span), ErrInvalidInput);
  EXPECT_EQ(span, 0);
  EXPECT_EQ(findSpanForParameter(1, ParamSide_Both, broken, &span), ErrInvalidInput);
}

TEST(Parameters, FindCommonIntervals) {
  double out[2] = {7, 7};
  EXPECT_FALSE(intersectTwoIntervals(0, 1, 1.1, 2, 0.05, out));
  EXPECT_EQ(out[0], 7);
  EXPECT_TRUE(intersectTwoIntervals(0, 2, 1, 3, 0, out));
  EXPECT_EQ(out[0], 1);
  EXPECT_EQ(out[1], 2);
  EXPECT_TRUE(intersectTwoIntervals(2, 3, 0, 1.9, 0.2, out));
  EXPECT_EQ(out[0], out[1]);
  // The gap from 1.9 to 2 is within the tolerance. One point stands for it, and the check accepts
  // a point anywhere in the gap.
  EXPECT_NEAR(out[0], 1.95, 0.051);
}

TEST(Parameters, AreRenamedAndBack) {
  TrfParam trf;
  trf.setVectors(-2, 3);
  EXPECT_EQ(trf.transformPoint(5), -7);
  EXPECT_EQ(trf.invert(), ErrNone);
  EXPECT_EQ(trf.transformPoint(-7), 5);
  trf.setVectors(0, 3);
  // A factor of 0 has no inverse; the failed call keeps the mapping, which sends 9 to 3.
  EXPECT_EQ(trf.invert(), ErrFailed);
  EXPECT_EQ(trf.transformPoint(9), 3);
}
