#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

class Drawer;
class GTraversal;

// Makes the application's traversals. Called by several threads at once, each with a drawer of its own.
class GTraversalFactory {
public:
  CLASS_ALLOCATION;
  virtual ~GTraversalFactory() = default;
  virtual RefPtr<GTraversal> createTraversal(Drawer* drawer, SiftLayer sift) = 0;
};
