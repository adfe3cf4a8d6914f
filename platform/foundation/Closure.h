#pragma once
#include <functional>

namespace crs {

// Arguments first, result last. Lambdas and objects with operator() fit. Taken by const reference; who keeps one keeps
// a COPY, because they arrive as temporaries.
template<class R> using Closure0 = std::function<R()>;
template<class A, class R> using Closure1 = std::function<R(A)>;
template<class A, class B, class R> using Closure2 = std::function<R(A, B)>;

}
