#pragma once

// The caller's progress bar for long computations. Pointers to it may be null. Called on the computing thread only.
class AProgressCtrl {
public:
  virtual ~AProgressCtrl() = default;
  virtual void setRange(int from, int to) = 0;
  // Sets *cancelled when the user wants to stop; the computation then answers Err 42. Null: nobody asks
  virtual void setPosition(int position, bool* cancelled) = 0;
};
