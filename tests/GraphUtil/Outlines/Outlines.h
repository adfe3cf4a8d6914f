/*
 * Builds small node trees for the outline tests and measures them with GOutliner, so that a test
 * can state its input and expected box in a line or two.
 */
#pragma once
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/Outlines/GOutlinerExclusionMgr.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Trf.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"

using Outlines = HostTest;

// An empty box for what shows nothing
inline Outline measure(GNode const& node) {
  Outline box;
  GOutliner::computeOutline(&node, nullptr, &box);
  return box;
}

// Compares with the corners of a fresh Outline, so a box merely without height doesn't pass.
inline testing::AssertionResult isEmpty(Outline const& box) { return isBox(box, Outline()[0], Outline()[1]); }

inline GLine* lineFromTo(XYZ const& from, XYZ const& to) {
  XYZ const ends[2] = {from, to};
  return new GLine(ends, -1);
}

// The node, with others in it
template<class Group> Group* fill(Group* group, std::initializer_list<GNode*> nodes) {
  // Appends, so that getSubNode() follows the order of the list.
  for (GNode* node : nodes) group->attachSubNode(node, group->numSubNodes());
  return group;
}

inline GFilter* onlyIn(ViewType type, std::initializer_list<GNode*> nodes) {
  GFilter* const filter = fill(new GFilter, nodes);
  filter->addCondition(GCT_ViewType, GC_Equal, type);
  return filter;
}
