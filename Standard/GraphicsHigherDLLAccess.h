#pragma once
#include "platform/foundation/Arr.h"

class DBView;
class GNode;
class Selection;

// What this library asks of a higher library of the application, which registers one object. Without it every node is
// visible, styles decide the size of pens, we test polygons ourselves, and no selection is kept.
class DLLAccess_HaldorFoundation {
public:
  static DLLAccess_HaldorFoundation* getInstance();  // null unless an application or test made one; nothing is loaded
  virtual ~DLLAccess_HaldorFoundation();             // unregisters

  // Asked for every node of a style search or bounding box with a view
  virtual bool isNodeVisible(GNode const& node, DBView const* view) = 0;
  virtual bool polygonsOverlap(Arr<double[2]> const& a, Arr<double[2]> const& b) = 0;  // tiles of a pattern
  // For perspective views. True: the style says whether a pen is screen-sized; false: every pen is
  virtual bool usesStylePenSizing(DBView const* view) = 0;
  // Null for null. The canvas record keeps copies, never the caller's object
  virtual Selection* copySelection(Selection const* selection) = 0;
  virtual void freeSelection(Selection* copy) = 0;

protected:
  DLLAccess_HaldorFoundation();  // registers; a second object warns (severity 10) and stays unregistered
  // A copy registers nothing
  DLLAccess_HaldorFoundation(DLLAccess_HaldorFoundation const&) {}
  DLLAccess_HaldorFoundation& operator=(DLLAccess_HaldorFoundation const&) = default;
};

// Whether the node is visible, as the application says. view null: no particular one, all is visible
namespace gfx {
bool isNodeVisible(GNode const& node, DBView const* view);
}
