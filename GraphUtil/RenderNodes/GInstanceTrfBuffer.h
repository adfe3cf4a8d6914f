#pragma once

// Transforms of one symbol's instances, for hardware instancing. The application's back end has them.
class GInstanceTrfBuffer {
public:
  virtual ~GInstanceTrfBuffer() = default;
  virtual bool isDrawn(bool withPicks) const = 0;         // true: leave the instance out, its symbol was drawn for all
  virtual void setDrawn(bool withPicks, bool drawn) = 0;  // after the symbol was replayed
  // 12 doubles: 3x3 by rows, then the translation. Of the instance that emulation draws
  virtual double const* getInstanceTrf() const = 0;
};
