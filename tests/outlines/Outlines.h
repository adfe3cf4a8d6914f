/*
 * Helpers for tests that build small trees of nodes and compare their outlines with expected
 * boxes. The builders return plain pointers, so that calls can be nested into one expression,
 * whose result goes to measure and then to isBox or isEmpty.
 */
#pragma once
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/Outlines/GOutlinerExclusionMgr.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Trf.h"
#include "tests/support/HostTest.h"

using Outlines = HostTest;

// An empty box for what shows nothing
inline Outline measure(GNode const& node) {
  Outline box;
  GOutliner::computeOutline(&node, nullptr, &box);
  return box;
}

inline testing::AssertionResult isBox(Outline const& box, XYZ const& low, XYZ const& high, double tol = 1e-9) {
  // The tolerance is for the distance between corners, not for each coordinate. A NaN fails the
  // comparison too, and the failure prints both corners.
  if ((box[0] - low).length() <= tol && (box[1] - high).length() <= tol) return testing::AssertionSuccess();
  auto result = testing::AssertionFailure();
  for (int i = 0; i < 2; ++i) result << "(" << box[i].x << ", " << box[i].y << ", " << box[i].z << ") ";
  return result;
}
inline testing::AssertionResult isEmpty(Outline const& box) { return isBox(box, Outline()[0], Outline()[1]); }

inline GLine* lineFromTo(XYZ const& from, XYZ const& to) {
  XYZ const ends[2] = {from, to};
  return new GLine(ends, -1);
}

// The node, with others in it
template<class Group> Group* fill(Group* group, std::initializer_list<GNode*> nodes) {
  // Each node goes behind the present last one, which keeps the order of the list.
  for (GNode* node : nodes) group->attachSubNode(node, group->numSubNodes());
  return group;
}

inline GFilter* onlyIn(ViewType type, std::initializer_list<GNode*> nodes) {
  GFilter* const filter = fill(new GFilter, nodes);
  filter->addCondition(GCT_ViewType, GC_Equal, type);
  return filter;
}
