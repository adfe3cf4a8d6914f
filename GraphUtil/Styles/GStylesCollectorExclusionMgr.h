#pragma once
#include "platform/objects/AObject.h"

class GNode;

// Lets the application leave parts of a tree out when it asks for styles.
class GStylesCollectorExclusionMgr : public AObject {
public:
  DECLARE_RUNTIME_CLASS(GStylesCollectorExclusionMgr);
  virtual bool isIncluded(GNode const& node) const = 0;  // false leaves out the node and everything below it
};
