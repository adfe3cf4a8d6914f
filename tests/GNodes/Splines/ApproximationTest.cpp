/*
 * Fits Hermite splines to functions given as lambdas and checks the curve, or the error and
 * report, that comes out. Function wraps a lambda as a helper: approximateFcn starts from its
 * parameters and asks evaluateFcn for points and derivatives, which can be made to fail above a
 * chosen parameter. OffsetCircle supplies a base curve with two derivatives instead, from which
 * the helper computes the offset. Thinning the parameters and recording singular ones are tested
 * on the helpers alone, without fitting a spline.
 */
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/SplineApproximatorHelper.h"
#include "tests/GNodes/Splines/SplineTest.h"
#include <cmath>
#include <functional>
#include <numbers>

namespace {

using std::numbers::pi;

class Function : public SplineApproximatorHelper {
public:
  Function(Arr<double> params, std::function<XYZ(double)> f) : m_f(std::move(f)) { setInitParams(std::move(params)); }
  Err evaluateFcn(double t, double* pnt, double* deriv) override {
    ++numCalls;
    // On failure neither output is written.
    if (t > failsAbove) return failure;
    constexpr double step = 1e-5;
    if (pnt) std::copy_n(m_f(t).data(), 3, pnt);
    // The derivative is a central difference, so f is also called up to 1e-5 outside the
    // parameters and must be defined there.
    if (deriv) std::copy_n((0.5 / step * (m_f(t + step) - m_f(t - step))).data(), 3, deriv);
    return ErrNone;
  }
  int numCalls = 0;
  double failsAbove = 1e30;
  Err failure = ErrNone;
private:
  std::function<XYZ(double)> m_f;
};

XYZ onCircle(double t) { return {std::cos(t), std::sin(t), 0}; }

TEST_F(SplineTest, SplinesFollowFunctions) {
  double const tol = TessEpsCntrl().getVertexEps();
  struct {
    char const* what;
    Arr<double> params;
    std::function<XYZ(double)> f;
    bool periodic;
    int mostNodes;
  } const cases[] = {
      {"straight line", {0, 9}, [](double t) { return XYZ(t, 2 * t, 3 * t); }, false, 2},
      {"wave", {0, 5, 20}, [](double t) { return XYZ(t, std::sin(t), std::cos(2 * t)); }, false, 400},
      {"circle", {0, 2, 4, 2 * pi}, onCircle, true, 100},
      {"circle from its ends", {0, 2 * pi}, onCircle, true, 100},
      {"sharp bend", {-1, 1}, [](double t) { return XYZ(t, std::sqrt(t * t + 1e-4), 0); }, false, 200},
  };
  // The limit on nodes catches needless refinement: the straight line must stay with the two
  // parameters it is given. The sharp bend has a radius of only 0.01 at 0, so nodes have to gather
  // there.
  for (auto const& c : cases) {
    Function function(c.params, c.f);
    GHermiteSpline spline(-1);
    Err evalErr;
    ASSERT_EQ(spline.approximateFcn(function, &evalErr), ErrNone) << c.what;
    // Nobody tells the spline to be periodic; that has to be found from the function meeting
    // itself at both ends.
    EXPECT_TRUE(spline.isPeriodic() == c.periodic && spline.isValid() && spline.isBound()) << c.what;
    EXPECT_LE(spline.getNumParams(), c.mostNodes) << c.what;
    for (int i = 0; i <= 1000; ++i) {
      double const t = std::lerp(c.params[0], c.params.back(), i / 1000.);
      XYZ pnt;
      spline.evaluate(false, t, pnt.data(), nullptr, nullptr, nullptr);
      ASSERT_TRUE(isNear(pnt, c.f(t), tol)) << c.what << " at " << t;
    }
  }
}

TEST_F(SplineTest, FunctionsThatCantBeFollowedAreRefused) {
  auto const jumps = [](double t) { return XYZ(t, t < 0.4 ? 0 : 1, 0); };
  struct {
    char const* what;
    Arr<double> params;
    std::function<XYZ(double)> f;
    Err failure;  // of the function, above 0.9
    Err err;
    char const* reports;
  } const cases[] = {
      {"one parameter", {0}, onCircle, ErrNone, ErrFailed, ""},
      {"no range",
       {0, 1e-10},
       onCircle,
       ErrNone,
       ErrInvalidInput,
       "5 GNodes/GHermiteSpline: Degenerate parameter range for Hermite spline.\n"},
      {"a point", {0, 1}, [](double) { return XYZ(); }, ErrNone, ErrDegenerate, ""},
      {"a jump",
       {0, 1},
       jumps,
       ErrNone,
       ErrFailed,
       "5 GNodes/GHermiteSpline: GHermiteSpline::approximateFcn failed to converge with desired accuracy.\n"},
      {"no value", {0, 1}, onCircle, ErrNotProvided, ErrFailed, ""},
      {"a degenerate value", {0, 1}, onCircle, ErrDegenerate, ErrDegenerate, ""},
  };
  for (auto const& c : cases) {
    Function function(c.params, c.f);
    function.setEvalErr(ErrNotProvided);  // from an earlier use
    if (c.failure) function.failsAbove = 0.9;
    function.failure = c.failure;
    // Starts as a value that no case expects, so it must be set even when the input is refused
    // before the function is called.
    Err evalErr = -1;
    // ErrDegenerate from the function is passed on, while ErrNotProvided turns into ErrFailed. In
    // both cases evalErr has the function's own error.
    EXPECT_EQ(GHermiteSpline(-1).approximateFcn(function, &evalErr), c.err) << c.what;
    EXPECT_EQ(evalErr, c.failure) << c.what;
    EXPECT_EQ(host.takeReports(), c.reports) << c.what;
  }
}

TEST_F(SplineTest, ParametersAreThinnedWhereTheBendIsEven) {
  // Returns how many of n parameters survive thinning. The points of the unit circle serve as
  // tangents, each turned by step from the one before. The three arrays must shrink together, so
  // each tangent left is compared with its parameter, and both ends must remain.
  auto const countLeft = [](int n, double step, std::function<double(int)> curvature) {
    Arr<double> params, curvatures;
    Arr<double[3]> tangents;
    for (int i = 0; i < n; ++i) {
      params.append(i * step);
      curvatures.append(curvature(i));
      std::copy_n(onCircle(i * step).data(), 3, *tangents.extend(1));
    }
    Function function(params, onCircle);
    function.reduceInitParamSet(tangents, curvatures);
    Arr<double> const& left = function.getInitParams();
    EXPECT_TRUE(left.size() == curvatures.size() && left.size() == tangents.size());
    EXPECT_TRUE(left[0] == 0 && left.back() == (n - 1) * step);
    for (int i = 0; i < left.size(); ++i) EXPECT_TRUE(isNear(XYZ(tangents[i]), onCircle(left[i])));
    return left.size();
  };
  auto const even = [](int) { return 1.0; };
  // Four parameters are too few to thin, even with an even bend.
  EXPECT_EQ(countLeft(4, 0.1, even), 4);
  EXPECT_EQ(countLeft(9, pi / 2, even), 9);                   // turns too far from one to the next
  EXPECT_EQ(countLeft(9, 0.01, [](int) { return 0.0; }), 9);  // straight
  // The curvature alternates between 1 and 2, so no stretch bends evenly.
  EXPECT_EQ(countLeft(9, 0.01, [](int i) { return i % 2 + 1.0; }), 9);
  int const left = countLeft(101, 0.02, even);
  // The 101 parameters turn by 2 radians in all, so far fewer are enough.
  EXPECT_TRUE(left >= 3 && left < 30) << left;
}

// A circle of radius 1 offset inwards beyond its centre
class OffsetCircle : public OffsetApproximatorHelper {
public:
  explicit OffsetCircle(double dist) { defaultInit(dist, nullptr); }
  void evaluateFcnWSecondDer(double t, double* pnt, double* d1, double* d2) override {
    if (pnt) std::copy_n(onCircle(t).data(), 3, pnt);
    // A quarter turn further on is the derivative of the circle, and half a turn on, the negative,
    // is the second.
    if (d1) std::copy_n(onCircle(t + pi / 2).data(), 3, d1);
    if (d2) std::copy_n((-onCircle(t)).data(), 3, d2);
  }
};

TEST_F(SplineTest, OffsetsKnowWhereTheyTurnBack) {
  XYZ pnt, deriv;
  OffsetCircle outside(0.5), inside(-1.5);
  EXPECT_EQ(outside.evaluateFcn(1, pnt.data(), deriv.data()), ErrNone);
  // The offset of 0.5 gives a circle of radius 1 + 0.5 = 1.5, and its derivative grows by the same
  // factor.
  EXPECT_TRUE(isNear(pnt, 1.5 * onCircle(1)) && isNear(deriv, 1.5 * onCircle(1 + pi / 2)));
  EXPECT_FALSE(outside.hasSingularPoints());
  // With -1.5 the factor is -0.5, so the derivative points backwards at each of the 600
  // parameters. The list of singular ones stops at 500.
  for (int i = 0; i < 600; ++i) inside.evaluateFcn(i, pnt.data(), deriv.data());
  EXPECT_TRUE(inside.hasSingularPoints() && inside.getSingularParams().size() == 500);
  EXPECT_EQ(outside.setTangencyTolFactor(6), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GHermiteSpline: Invalid input for SplineApproximatorHelper::setTangencyTolFactor.\n");
}

}
