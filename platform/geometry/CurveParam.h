#pragma once
#include "platform/foundation/Err.h"
template<class T> class ConstVecAccessor;

enum ParamSide : int { ParamSide_Both = 0, ParamSide_Smaller = 1, ParamSide_Larger = 2 };

class TrfParam {  // how an operation renames a curve's parameters: new = scale * old + offset. Identity at first
public:
  void setToIdentity();
  void setVectors(double scale, double offset);
  void getVectors(double* scale, double* offset) const;
  Err invert();  // 1 and unchanged for a scale of 0
  double transformPoint(double t) const;
private:
  double m_scale = 1, m_offset = 0;
};

// t moved by whole periods into the window of that length round centre. A t inside the CLOSED window, or within 1e-9 of
// it, comes back as it is: both ends of a full turn stay apart. Unchanged also when the period isn't positive or
// something isn't finite.
double putInRange(double t, double center, double period);

// Whether angle t, after adding whole turns, lies in [a0 - tol, a1 + tol]. t may come from any window.
bool angleBetween(double a0, double a1, double t, double tol);

// The span i, 0 <= i <= n - 2, of an ascending list with p(i) <= t <= p(i+1). At a list value (within 1e-9)
// ParamSide_Larger gives the span that begins there, ParamSide_Smaller the one that ends there. ParamSide_Both compares
// exactly and takes the one that begins. t more than 1e-9 beyond the ends: 83, with the first or last span. Splines go
// on with it, chains of curves stop. Fewer than 2 values, or NaN: 5 and span 0.
Err findSpanForParameter(double t, ParamSide side, ConstVecAccessor<double> const& params, int* span);

// Common part of [a0, a1] and [b0, b1]. A contact counts, and so does a gap of up to tol: out is then one value, twice.
bool intersectTwoIntervals(double a0, double a1, double b0, double b1, double tol, double out[2]);
