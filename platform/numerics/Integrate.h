#pragma once
#include "platform/foundation/Err.h"
#include <functional>

// Integral of f from a to b (b may lie below a) to the absolute tolerance tol. f isn't asked at a and b themselves.
// 1 when the tolerance can't be reached; *result is then the best estimate. 1 and 0 when a value isn't finite.
Err integrate(std::function<double(double)> const& f, double a, double b, double tol, double* result);
