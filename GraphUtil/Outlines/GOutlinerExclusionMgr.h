#pragma once
#include "platform/objects/AObject.h"

class GNode;

// Lets the application leave parts of a tree out when it is measured.
class GOutlinerExclusionMgr : public AObject {
public:
  DECLARE_RUNTIME_CLASS(GOutlinerExclusionMgr);
  virtual bool acceptsNode(GNode const& node) const = 0;  // false leaves out the node and everything below it
};
