#pragma once
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Picking/ElemPick.h"

namespace gfx {

// The way that a pick describes through the graphics of its element, and how far a visitor has come along it. Tags
// count as they do when a pick is built: nodes without one are passed over, and below an instance or link the next tag
// is that of another element.
struct PickWay {
  ElemPick const* step;
  int position = -1;         // the next of its tags; -1: its element comes next
  bool isAtBoundary = true;  // between two elements

  int numTags() const { return position < 0 ? 0 : step->tagDepth() - position; }  // left in this step
  bool leadsTo(GNode const& node) const {
    if (isAtBoundary) return position < 0 && step->getLocalOrForeignElemId().asInteger() == node.getTag();
    return numTags() > 0 && step->getTag(position) == node.getTag();
  }
  void pass() {  // the node that it leads to
    ++position;
    isAtBoundary = false;
  }
  // False: the way doesn't go on there, but at other nodes of this element
  bool enterInstance() {
    isAtBoundary = true;
    return position < 0;
  }
  bool completeStep() {  // once it has no tags left
    if (numTags() > 0) return false;
    ++step;
    position = -1;
    return true;
  }
};

}
