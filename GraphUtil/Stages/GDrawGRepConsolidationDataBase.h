#pragma once

// For stages that draw several records as one recording. The library's own stages have none.
class GDrawGRepConsolidationDataBase {
public:
  virtual ~GDrawGRepConsolidationDataBase() = default;
  virtual bool isComplete() = 0;  // false: the group isn't finished, what is recorded now is drawn once and not reused
  // Whether a record of the group was transparent
  virtual bool isTransparent() = 0;
  // Called while the group isn't finished
  virtual void setTransparent(bool value) = 0;
};
