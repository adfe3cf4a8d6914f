/*
 * Checks the equation solvers, integration and spline helpers against answers known in closed
 * form, or against a second method where random input has none. Coefficients run from the constant
 * term upwards. Many output variables start with a marker such as 77 or -1, so that a test can
 * tell a cleared result from one left alone. Two solvers call back into small structs defined
 * inside the tests, whose callbacks also simulate a cancelled calculation. Tolerances differ from
 * test to test because repeated roots lose digits that simple ones keep.
 */
#include "platform/foundation/Arr.h"
#include "platform/numerics/Integrate.h"
#include "platform/numerics/NewtonSolver.h"
#include "platform/numerics/Roots.h"
#include "platform/numerics/SplineMath.h"
#include "tests/platform/geometry/Values.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <random>
#include <vector>

TEST(Quadratics, GiveTheirRealRoots) {
  struct {
    double c[3];
    std::vector<double> roots;
  } const cases[] = {{{-1, 2, 0}, {0.5}},
                     {{-1, 2, 1e-17}, {-2e17, 0.5}},
                     {{-1, 2, -1e-320}, {0.5}},
                     {{0.09, -0.6, 1}, {0.3}},
                     {{5, 0, 0}, {}},
                     {{1, 0, 1}, {}},
                     {{-4, 0, 1}, {-2, 2}},
                     {{0, 3, 1}, {-3, 0}},
                     {{0, 0, 2}, {0}},
                     {{notANumber, 1, 1}, {}},
                     {{1, 1e8, 1}, {-1e8, -1e-8}}};
  for (auto const& c : cases) {
    // Two slots are enough because a double root is returned once. The tiny leading coefficients
    // test the switch to a linear equation: 1e-17 still has its second root at -2e17, while that
    // of -1e-320 would overflow and is dropped. In the last row the textbook formula would lose
    // -1e-8 to cancellation.
    double roots[2];
    ASSERT_EQ(quadraticEqnRoots(c.c, roots), int(c.roots.size())) << c.c[0] << " " << c.c[1] << " " << c.c[2];
    for (std::size_t i = 0; i < c.roots.size(); ++i) EXPECT_NEAR(roots[i], c.roots[i], 4e-16 * std::abs(c.roots[i]));
  }
}

TEST(Quadratics, KeepDoubleRoots) {
  std::minstd_rand random(2);
  std::uniform_real_distribution<double> any(-10, 10);
  for (int i = 0; i < 100000; ++i) {
    // These are the coefficients of a * (x - r)^2. Rounding can push the discriminant slightly off
    // zero to either side, and the solver must still see one root rather than two or none.
    double const a = any(random), r = any(random), c[3] = {a * r * r, -2 * a * r, a};
    double roots[2];
    ASSERT_EQ(quadraticEqnRoots(c, roots), 1);
    ASSERT_NEAR(roots[0], r, 1e-14);
  }
}

TEST(Polynomials, GiveAllTheirRoots) {
  struct {
    int degree;
    std::vector<double> c;
    Err result;
    std::vector<double> real, imaginary;
  } const cases[] = {{4, {-1, 0, 5, 0, 0}, 0, {-0.447213595499958, 0.447213595499958}, {0, 0}},
                     {4, {36, -60, 37, -10, 1}, 0, {2, 2, 3, 3}, {0, 0, 0, 0}},
                     {3, {-1, 3, -3, 1}, 0, {1, 1, 1}, {0, 0, 0}},
                     {2, {5, -4, 1}, 0, {2, 2}, {-1, 1}},
                     {5, {0, 0, -8, 0, 2, 0}, 0, {-2, 0, 0, 2}, {0, 0, 0, 0}},
                     {8,
                      {-1, 0, 0, 0, 0, 0, 0, 0, 1},
                      0,
                      {-1, -std::sqrt(0.5), -std::sqrt(0.5), 0, 0, std::sqrt(0.5), std::sqrt(0.5), 1},
                      {0, -std::sqrt(0.5), std::sqrt(0.5), -1, 1, -std::sqrt(0.5), std::sqrt(0.5), 0}},
                     {3, {7, 0, 0, 0}, 0, {}, {}},
                     {2, {0, 0, 0}, ErrNothingToSolve, {}, {}},
                     {9, std::vector<double>(10, 1), ErrInvalidInput, {}, {}},
                     {1, {infinite, 1}, ErrInvalidInput, {}, {}}};
  for (auto const& c : cases) {
    double roots[8][2];
    // The count is written on failure too, as 0. Leading zero coefficients lower the degree, so
    // 5x^2 - 1 passed as degree 4 gives two roots, and roots at zero are counted as often as they
    // occur.
    int n = -1;
    EXPECT_EQ(polyEqnRoots(c.degree, c.c.data(), roots, &n), c.result);
    ASSERT_EQ(n, int(c.real.size())) << "degree " << c.degree;
    for (int i = 0; i < n; ++i) {
      // An error of 1e-16 in a coefficient moves a triple root by about its cube root, some 5e-6,
      // and a double root by about 1e-8. The rows list roots by real part, then by imaginary part.
      EXPECT_NEAR(roots[i][0], c.real[i], c.degree == 3 ? 1e-5 : 1e-7);
      // For a real root the tolerance is zero, so its imaginary part has to be exactly 0.
      EXPECT_NEAR(roots[i][1], c.imaginary[i], 1e-12 * std::abs(c.imaginary[i])) << "degree " << c.degree;
    }
  }
}

TEST(Polynomials, KeepDoubleRootsOfQuartics) {
  std::minstd_rand random(3);
  std::uniform_real_distribution<double> any(-3, 3);
  for (int i = 0; i < 20000; ++i) {
    // s stays at least 0.02 away from r. The discriminant p * p - 4 * q is at most -0.4, so the
    // second factor has no real roots in the odd rounds.
    double const r = any(random), s = r + std::copysign(0.02 + std::abs(any(random)), any(random)), p = any(random),
                 q = p * p / 4 + 0.1 + std::abs(any(random));
    // (x - r)^2 (x - s) (x + s + 7), or with a pair of complex roots
    double const other[3] = {i % 2 ? q : -s * (s + 7), i % 2 ? p : 7, 1}, twice[3] = {r * r, -2 * r, 1};
    double c[5] = {}, roots[4][2];
    // Multiplies the two quadratics: the product of terms a and b belongs to the power a + b.
    for (int a = 0; a < 3; ++a)
      for (int b = 0; b < 3; ++b) c[a + b] += other[a] * twice[b];
    int n;
    ASSERT_EQ(polyEqnRoots(4, c, roots, &n), ErrNone);
    int const found =
        int(std::count_if(roots, roots + n, [r](double const* z) { return z[1] == 0 && std::abs(z[0] - r) < 1e-5; }));
    // More than two is possible, since the fourth root -s - 7 may fall close to r.
    ASSERT_GE(found, 2) << "double root " << r << ", others " << other[0] << " " << other[1];
  }
}

TEST(Trigonometry, SolvesLinearEquations) {
  struct {
    double a, b, c;
    std::vector<double> roots;
  } const cases[] = {{1, 0, 0, {-pi / 2, pi / 2}},   {0, 1, 0, {0, pi}}, {1, 0, 1, {pi}},
                     {3, 4, -5, {std::atan2(4, 3)}}, {1, 1, 3, {}},      {0, 0, 0, {}}};
  for (auto const& c : cases) {
    Arr<double> roots;
    // The equation is a * cos(x) + b * sin(x) + c = 0, and the return value tells whether any root
    // was found. With all three zero each angle would do, and the answer is false with an empty
    // list.
    EXPECT_EQ(linearTrigonometricEqnRoots(c.a, c.b, c.c, &roots), !c.roots.empty());
    ASSERT_EQ(roots.size(), int(c.roots.size())) << c.a << " " << c.b << " " << c.c;
    // The order of the roots isn't part of the contract, but their range is: cos(x) = -1 gives pi,
    // not -pi.
    std::sort(roots.begin(), roots.end());
    for (int i = 0; i < roots.size(); ++i) EXPECT_NEAR(roots[i], c.roots[i], 1e-15);
  }
}

TEST(BracketedRoots, AreExact) {
  struct Function : BracketedRoot {
    std::function<double(double)> f;
    int calls = 0;
    explicit Function(std::function<double(double)> f) : f(std::move(f)) {}
    Err evaluateFunction(double t, double* value) override {
      *value = f(t);
      // Caps the work: a solve that needs more than 300 evaluations comes back as cancelled and
      // fails its row.
      return ++calls > 300 ? ErrCancelled : ErrNone;
    }
  };
  struct {
    std::function<double(double)> f;
    double a, b, root;
    Err result;
  } const cases[] = {{[](double t) { return std::cos(t) - t; }, 0, 1, 0.7390851332151607, 0},
                     {[](double t) { return t * t - 2; }, 5, 0, std::sqrt(2), 0},
                     {[](double t) { return std::pow(t - 0.25, 9); }, -3, 1, 0.25, 0},
                     {[](double t) { return t < 1.0 / 3 ? -1e-9 : 1e9; }, 0, 1, 1.0 / 3, 0},
                     {[](double t) { return t * (t - 1); }, 0, 1, 0, 0},
                     {[](double t) { return t * t + 1; }, -1, 1, 77, ErrFailed},
                     {[](double t) { return std::log(t); }, -1, 2, 77, ErrFailed},
                     {[](double t) { return t == 0.5 ? notANumber : t - 0.4; }, 0, 1, 0.4, 0}};
  for (auto const& c : cases) {
    Function function(c.f);
    double root = 77;
    // The bracket may be given in either order, and a root at an end is accepted. A jump across
    // zero counts as a root, as at 1/3. Equal signs or NaN at an end fail and leave the 77 in
    // place, while NaN at 0.5 inside the bracket has to be stepped around.
    EXPECT_EQ(function.solve(c.a, c.b, &root), c.result);
    // The ninth power is so flat near 0.25 that its row, known by its start of -3, gets an extra
    // 0.01.
    EXPECT_NEAR(root, c.root, 4e-16 * std::max(1.0, std::abs(c.root)) + (c.a == -3 ? 0.01 : 0));
  }
  Function cancelled([](double t) { return t; });
  // The next evaluation is number 301, so the very first call cancels. The error has to come
  // through unchanged and the root stay untouched.
  cancelled.calls = 300;
  double root = 77;
  EXPECT_EQ(cancelled.solve(-1, 2, &root), ErrCancelled);
  EXPECT_EQ(root, 77);
}

static Matrix matrix(std::vector<std::vector<double>> const& rows) {
  // The first row sets the width, so there must be at least one row and none may be longer than
  // the first.
  Matrix m(int(rows.size()), int(rows[0].size()));
  for (int r = 0; r < m.numRows(); ++r) std::copy(rows[r].begin(), rows[r].end(), m[r]);
  return m;
}

TEST(LeastSquares, SolveEveryShape) {
  struct {
    Matrix A;
    Arr<double> b, x;
    int rank;
  } const cases[] = {{matrix({{2, 1}, {1, 3}}), {5, 10}, {1, 3}, 2},
                     {matrix({{1, 1}}), {4}, {2, 2}, 1},  // the shortest of many
                     {matrix({{1}, {1}, {1}}), {1, 2, 6}, {3}, 1},
                     {matrix({{1, 1}, {1, 1}}), {2, 4}, {1.5, 1.5}, 1},
                     {matrix({{0, 0}}), {4}, {0, 0}, 0}};
  for (auto const& c : cases) {
    Arr<double> x;
    int rank = -1;
    // Overdetermined systems get the least squares answer, such as the mean 3 of 1, 2 and 6. Rank
    // deficient ones get the shortest solution: x + y = 3 becomes (1.5, 1.5).
    ASSERT_EQ(lsqCompleteQR(c.A, c.b, &x, &rank), ErrNone);
    EXPECT_EQ(rank, c.rank);
    ASSERT_EQ(x.size(), c.x.size());
    for (int i = 0; i < x.size(); ++i) EXPECT_NEAR(x[i], c.x[i], 1e-14);
  }
  Arr<double> x;
  EXPECT_EQ(lsqCompleteQR(matrix({{1, 1}}), {1, 2}, &x, nullptr), ErrInvalidInput);
  EXPECT_EQ(lsqCompleteQR(matrix({{1, infinite}}), {1}, &x, nullptr), ErrFailed);
  EXPECT_EQ(lsqCompleteQR(Matrix(), {}, &x, nullptr), ErrNone);
  Matrix m(1, 2);
  // A refused resize keeps the old shape.
  EXPECT_EQ(m.resize(-1, 2), ErrInvalidInput);
  EXPECT_EQ(m.numRows(), 1);
}

TEST(LeastSquares, SplitSpaceIntoRangeAndComplement) {
  Matrix const A = matrix({{1, 2}, {1, 2}, {0, 0}});
  Matrix Q;
  int rank = -1;
  ASSERT_EQ(rangeAndComplement(A, &Q, &rank), ErrNone);
  EXPECT_EQ(rank, 1);
  ASSERT_EQ(Q.numRows(), 3);
  // The first column of Q spans the range, here along (1, 1, 0), but its sign is free.
  EXPECT_NEAR(std::abs(Q[0][0]), std::sqrt(0.5), 1e-15);
  for (int i = 0; i < 3; ++i) {
    // Summing over the rows shows that the columns of Q are orthonormal.
    for (int j = 0; j < 3; ++j) EXPECT_NEAR(Q[0][i] * Q[0][j] + Q[1][i] * Q[1][j] + Q[2][i] * Q[2][j], i == j, 1e-15);
    // The complement is perpendicular to (1, 1, 0), so its first two entries cancel, while in the
    // range column they are equal.
    EXPECT_NEAR(Q[0][i] + Q[1][i], i > 0 ? 0 : 2 * Q[0][0], 1e-15);
  }
  // A matrix without columns has an empty range, and the complement fills all of Q.
  EXPECT_EQ(rangeAndComplement(Matrix(2, 0), &Q, &rank), ErrNone);
  EXPECT_EQ(rank, 0);
  EXPECT_EQ(Q[1][1], 1);
  EXPECT_EQ(rangeAndComplement(matrix({{notANumber}}), &Q, &rank), ErrFailed);
}

TEST(TridiagonalSystems, CloseACurve) {
  double const s = 1 / std::sqrt(2), t = 1.06066017177982;
  Arr<double[3]> rhs;
  rhs.resize(5);
  double const points[6][2] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {1, 0}, {0, 1}};
  // Row 0 isn't set here, so its right side has to be zero from resize.
  for (int i = 1; i < 5; ++i)
    for (int k = 0; k < 2; ++k) rhs[i][k] = 1.5 * (points[i + 1][k] - points[i - 1][k]);
  // Row 0 says that the first unknown equals the last, which closes the curve. Row 1 then reads 4
  // * s * x = -3, because its neighbours cancel, and gives x = -t.
  ASSERT_TRUE(solve3DiagoLin({1, 4 * s, 4 * s, 4 * s, 4 * s}, {0, s, s, s, s}, {-1, s, s, s, s}, false, rhs));
  XYZ const tangents[5] = {{0, t, 0}, {-t, 0, 0}, {0, -t, 0}, {t, 0, 0}, {0, t, 0}};
  for (int i = 0; i < 5; ++i) EXPECT_TRUE(isNear(XYZ(rhs[i]), tangents[i], 1e-14));
}

TEST(TridiagonalSystems, AgreeWithADenseSolver) {
  std::minstd_rand random(4);
  std::uniform_real_distribution<double> any(-1, 1);
  for (int round = 0; round < 2000; ++round) {
    bool const open = round % 2;
    // A closed system needs at least three unknowns, an open one only one.
    int const n = (open ? 1 : 3) + int(random() % 8);
    Arr<double> diag, upper, lower;
    Arr<double[3]> rhs;
    Matrix A(n, n);
    for (int i = 0; i < n; ++i) {
      // The diagonal lies between 2 and 4 and the two others add up to at most 2, so the systems
      // can be solved without meeting a zero pivot.
      diag.append(3 + any(random));
      upper.append(any(random));
      lower.append(any(random));
      for (double& value : *rhs.extend()) value = any(random);
      A[i][i] = diag[i];
      if (i > 0) A[i][i - 1] += lower[i];
      if (i < n - 1) A[i][i + 1] += upper[i];
    }
    if (!open) {
      // In a closed system the first lower entry wraps to the last column, and the last upper
      // entry to column 1, because unknown 0 stands for the same point as the last. With n = 3
      // that cell already holds a lower entry, hence the addition.
      A[0][n - 1] += lower[0];
      A[n - 1][1] += upper[n - 1];
    }
    // The solver overwrites its right side with the solution, so it works on a copy and the dense
    // solver gets the original.
    Arr<double[3]> x(rhs);
    ASSERT_TRUE(solve3DiagoLin(diag, upper, lower, open, x));
    for (int k = 0; k < 3; ++k) {
      Arr<double> side, dense;
      for (auto const& row : rhs) side.append(row[k]);
      ASSERT_EQ(lsqCompleteQR(A, side, &dense, nullptr), ErrNone);
      for (int i = 0; i < n; ++i) ASSERT_NEAR(x[i][k], dense[i], 1e-14) << "row " << i << " of " << n;
    }
  }
}

TEST(TridiagonalSystems, RefuseWhatTheyCantSolve) {
  Arr<double[3]> rhs;
  rhs.resize(2);
  rhs[0][0] = 7;
  EXPECT_FALSE(solve3DiagoLin({1, 1}, {1, 0}, {0, 1}, true, rhs));  // dependent rows
  EXPECT_FALSE(solve3DiagoLin({1, 1, 1}, {0, 0}, {0, 0}, true, rhs));
  // Two unknowns are too few for a closed system. None of the refusals may touch the right side,
  // which the last check confirms.
  EXPECT_FALSE(solve3DiagoLin({1, 1}, {0, 0}, {0, 0}, false, rhs));
  EXPECT_EQ(rhs[0][0], 7);
}

TEST(Newton, SolvesEquations) {
  struct Equations : NewtonSolver {  // the circle of radius 5 and, with two equations, the line x = 3
    using NewtonSolver::NewtonSolver;
    Err failure = ErrNone;
    Err evaluateEquations(Arr<double> const& v, Arr<double>* values, Matrix* jacobian, double* scale) override {
      (*values)[0] = v[0] * v[0] + v[1] * v[1] - 25;
      (*jacobian)[0][0] = 2 * v[0];
      (*jacobian)[0][1] = 2 * v[1];
      // The derivative of the second equation by v[1] isn't written, so the matrix has to arrive
      // filled with zeros.
      if (getNumEqs() > 1) {
        (*values)[1] = v[0] - 3;
        (*jacobian)[1][0] = 1;
      }
      *scale = 25;
      return failure;
    }
  } both(2, 2, 20), circle(1, 2, 20), hasty(2, 2, 2);
  Arr<double> v{1, 9};
  // Start and result may be the same array.
  EXPECT_EQ(both.solve(v, &v), ErrNone);
  EXPECT_NEAR(v[0], 3, 1e-15);
  EXPECT_NEAR(v[1], 4, 1e-15);

  v = {6, 8};
  // One equation for two unknowns leaves the step open, and the shortest one runs along the
  // gradient: (6, 8) goes to (3.75, 5), still on the ray through (3, 4).
  EXPECT_EQ(circle.solve(v, &v), ErrNone);  // the shortest way leads to the centre
  EXPECT_NEAR(v[0], 3, 1e-14);
  EXPECT_NEAR(v[1], 4, 1e-14);

  Arr<double> const start{1, 9}, flat{1, 0}, shortStart{1}, broken{notANumber, 0};
  EXPECT_EQ(hasty.solve(start, &v), ErrNoConvergence);
  // At (1, 0) both rows of the matrix point along x, so there is no unique step.
  EXPECT_EQ(both.solve(flat, &v), ErrDegenerate);
  EXPECT_EQ(both.solve(shortStart, &v), ErrInvalidInput);
  EXPECT_EQ(both.solve(broken, &v), ErrFailed);
  both.failure = ErrCancelled;
  EXPECT_EQ(both.solve(start, &v), ErrCancelled);
  // The failed solves above all wrote to v, or would have: it must still hold the last good
  // solution.
  EXPECT_NEAR(v[1], 4, 1e-14);

  double const a[3] = {1, -7, 2}, b[3] = {3, 0, 4}, deriv[3] = {0, 3, 4};
  EXPECT_EQ(NewtonSolver::maxScaledCoordinateOfVectors(a, b, 3), 7);
  // The largest absolute coordinate, 7, is multiplied by the length 5 of the third vector.
  EXPECT_EQ(NewtonSolver::maxScaledCoordinateOfVectors(a, b, 3, deriv), 35);
}

TEST(Integrals, ReachTheirTolerance) {
  int calls = 0;
  auto const ellipse = [&](double t) {
    ++calls;
    return std::sqrt(9 * std::pow(std::sin(t), 2) + std::pow(std::cos(t), 2));
  };
  double result;
  EXPECT_EQ(integrate(ellipse, 0, 2 * pi, 1e-10, &result), ErrNone);
  EXPECT_NEAR(result, 13.3648932205553, 1e-12);
  // Guards the cost as well as the result: a change that needs many more evaluations fails here.
  EXPECT_LE(calls, 350);
  // Swapped limits turn the sign, and half the range gives half the length.
  EXPECT_EQ(integrate(ellipse, pi, 0, 1e-10, &result), ErrNone);
  EXPECT_NEAR(result, -13.3648932205553 / 2, 1e-12);

  EXPECT_EQ(integrate([](double t) { return std::abs(t - 0.3); }, 0, 1, 1e-10, &result), ErrNone);
  EXPECT_NEAR(result, 0.29, 1e-10);
  // not asked at the ends
  EXPECT_EQ(integrate([](double t) { return 1 / std::sqrt(t); }, 0, 1, 1e-6, &result), ErrNone);
  EXPECT_NEAR(result, 2, 1e-6);
  // Almost 16000 oscillations can't be resolved to this tolerance, and the integral across a pole
  // doesn't exist. Both must end in an error instead of a plausible number, and the pole also
  // clears the result.
  EXPECT_EQ(integrate([](double t) { return std::sin(1e5 * t); }, 0, 1, 1e-12, &result), ErrFailed);
  EXPECT_EQ(integrate([](double t) { return 1 / (t - 0.5); }, 0, 1, 1, &result), ErrFailed);
  EXPECT_EQ(result, 0);
}

TEST(Splines, WeighHermiteEnds) {
  double h[4], d1[4], d2[4], d3[4];
  evalHermitePolynomials(0.25, h);
  // The order is the weights of the start and end values, then those of the start and end
  // tangents. At 0.25 all four are exact in binary, so they can be compared without tolerance.
  EXPECT_EQ(std::vector<double>(h, h + 4), (std::vector<double>{0.84375, 0.15625, 0.140625, -0.046875}));

  // Each derivative against the difference of the one before it
  double const u = 1.3, e = 1e-5;
  evalHermitePolynomials(u, h, d1, d2, d3);
  for (int i = 0; i < 4; ++i) {
    double lower[3][4], upper[3][4];
    evalHermitePolynomials(u - e, lower[0], lower[1], lower[2]);
    evalHermitePolynomials(u + e, upper[0], upper[1], upper[2]);
    double const* const derivatives[3] = {d1, d2, d3};
    // Central differences check each derivative without repeating its formula. The parameter 1.3
    // also shows that values outside 0 to 1 aren't clamped.
    for (int k = 0; k < 3; ++k) EXPECT_NEAR(derivatives[k][i], (upper[k][i] - lower[k][i]) / (2 * e), 1e-8);
  }
}

TEST(Splines, JudgeTheirKnots) {
  struct {
    Arr<double> knots;
    int degree, continuity;
    bool valid;
  } const cases[] = {{{0, 0, 0, 0, 1, 1, 1, 1}, 3, 3, true},
                     {{0, 0, 0, 0, 0.5, 1, 1, 1, 1}, 3, 3, false},
                     {{0, 0, 0, 0, 0.5, 1, 1, 1, 1}, 3, 2, true},
                     {{0, 0, 0, 0, 0.5, 0.5 + 1e-10, 1, 1, 1, 1}, 3, 2, false},
                     {{0, 0, 0, 0, 0.5, 0.5, 1, 1, 1, 1}, 3, 1, true},
                     {{0, 0, 0, 0, 0.5, 0.4, 1, 1, 1, 1}, 3, 0, false},
                     {{0, 0, 0, 1, 1, 1, 1}, 3, 0, false},
                     {{}, 0, 0, false},
                     {{0, 1, 2, 3, 4, 5, 6, 7, 8}, 3, 2, true},
                     {{0, 0, notANumber, 1, 1}, 1, 0, false}};
  // An inner knot allows a continuity of the degree minus its multiplicity: 3 - 1 = 2 for a single
  // 0.5 and 1 for a double one. Knots 1e-10 apart are neither equal nor properly separate and are
  // refused. Degree 3 needs at least 8 knots, but the ends needn't be repeated.
  for (auto const& c : cases)
    EXPECT_EQ(NURBSValidation::areKnotsValidForNurbSpline(c.knots, c.degree, c.continuity), c.valid) << &c - cases;
}

TEST(Surfaces, KnowTheirSmallestAndLargestStretch) {
  struct {
    double uu, uv, vv, smallest, largest;
    Err result;
  } const cases[] = {{4, 0, 9, 2, 3, 0},
                     {5, 4, 5, 1, 3, 0},
                     {1, 0, 1e-16, 1e-8, 1, 0},
                     {1, 0, 0, 0, 0, ErrDegenerate},
                     {0, 0, 0, 0, 0, ErrDegenerate},
                     {0.14, 0.42, 1.26, 0, 0, ErrDegenerate},
                     {notANumber, 0, 1, 0, 0, ErrDegenerate}};
  for (auto const& c : cases) {
    double const metric[2][2] = {{c.uu, c.uv}, {c.uv, c.vv}};
    double smallest = 7, largest = 7;
    // The stretches are the square roots of the eigenvalues of the metric: 5, 4, 5 has 1 and 9,
    // giving 1 and 3. In the row with 0.42 the determinant vanishes only up to rounding, and must
    // still count as degenerate. Failures set both outputs to zero.
    EXPECT_EQ(getMinMaxSurfScaleAtPoint(metric, &smallest, &largest), c.result) << &c - cases;
    EXPECT_NEAR(smallest, c.smallest, 1e-15);
    EXPECT_NEAR(largest, c.largest, 1e-15);
  }
}
