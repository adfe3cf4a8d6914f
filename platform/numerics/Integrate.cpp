/*
 * Integrates a function by refining where the estimate is worst. integratePiece gives a piece its
 * integral and error; integrate adds both up over all pieces and, while the error is above tol,
 * halves the piece with the largest error and evaluates only its two halves anew.
 */
#include "platform/numerics/Integrate.h"
#include <algorithm>
#include <cmath>
#include <vector>

namespace {

struct Piece {
  double a, b, integral = 0, error = 0;
};

// Gauss-Kronrod: the rule with 15 points, and its difference to the one with 7 of them as the error.
void integratePiece(std::function<double(double)> const& f, Piece* piece) {
  struct Point {
    double at, weight15, weight7;
  };
  // For the interval from -1 to 1. The rule is symmetric, so only the points above the middle are
  // listed, and the middle is added apart. weight7 is 0 where the smaller rule has no point; it
  // needs no further calls of f.
  static constexpr Point points[] = {
      {0.991455371120812639206854697526, 0.022935322010529224963732008059, 0},
      {0.949107912342758524526189684048, 0.063092092629978553290700663189, 0.129484966168869693270611432679},
      {0.864864423359769072789712788641, 0.104790010322250183839876322542, 0},
      {0.741531185599394439863864773281, 0.140653259715525918745189590510, 0.279705391489276667901467771424},
      {0.586087235467691130294144838259, 0.169004726639267902826583426599, 0},
      {0.405845151377397166906606412077, 0.190350578064785409913256402421, 0.381830050505118944950369775489},
      {0.207784955007898467600689403773, 0.204432940075298892414161999235, 0}};
  // half is negative when b lies below a, which gives the integral its sign; the error is taken by
  // size.
  double const middle = (piece->a + piece->b) / 2, half = (piece->b - piece->a) / 2;
  double const value = f(middle);
  double sum15 = 0.209482141084727828012999174892 * value, sum7 = 0.417959183673469387755102040816 * value;
  for (Point const& p : points) {
    double const pair = f(middle - half * p.at) + f(middle + half * p.at);
    sum15 += p.weight15 * pair;
    sum7 += p.weight7 * pair;
  }
  piece->integral = half * sum15;
  piece->error = std::abs(half * (sum15 - sum7));
}

}

Err integrate(std::function<double(double)> const& f, double a, double b, double tol, double* result) {
  constexpr std::size_t maxPieces = 200;
  Piece whole{a, b};
  integratePiece(f, &whole);
  if (std::isfinite(whole.integral) && whole.error <= tol) return *result = whole.integral, ErrNone;
  std::vector<Piece> pieces{whole};
  for (;;) {
    double sum = 0, error = 0;
    for (Piece const& piece : pieces) {
      sum += piece.integral;
      error += piece.error;
    }
    bool const finite = std::isfinite(sum) && std::isfinite(error);
    *result = finite ? sum : 0;
    if (finite && error <= tol) return ErrNone;
    // By 200 pieces integratePiece has run 1 + 2 * 199 = 399 times, which is 5985 calls of f.
    if (!finite || pieces.size() == maxPieces) return ErrFailed;

    auto const worst = std::max_element(pieces.begin(), pieces.end(),
                                        [](Piece const& p, Piece const& q) { return p.error < q.error; });
    double const middle = (worst->a + worst->b) / 2;
    Piece upper{middle, worst->b};
    worst->b = middle;
    integratePiece(f, &*worst);
    integratePiece(f, &upper);
    // Last, since growing the vector can invalidate worst.
    pieces.push_back(upper);
  }
}
