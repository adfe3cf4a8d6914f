#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Closure.h"

class GCurve;
class GFilterTestData;
class GGroup;
class GNode;
struct Trf;

// What a filter answers for a node. Any other number: it is left out with all that is below it.
enum ParseForGNodes : int { Parse_Take = 0, Parse_Descend = 1, Parse_TakeAndDescend = 2 };

// Adds the nodes below root that the filter takes, from the top down, through symbols too. nodes, and what stands after
// the filter, may be null:
//   data         leaves out what the view's filters hide
//   trfs         from each node's frame to that of root, or on through start
//   instanceIds  the tag of the innermost instance that has one, else -1
void parseForGNodes(GNode const* root, Arr<GNode const*>* nodes, crs::Closure1<GNode const*, int> const& filter,
                    GFilterTestData const* data = nullptr, Arr<Trf>* trfs = nullptr, Arr<int>* instanceIds = nullptr,
                    Trf const* start = nullptr);
void parseForGNodes(GNode* root, Arr<GNode*>* nodes, crs::Closure1<GNode const*, int> const& filter,
                    GFilterTestData const* data = nullptr, Arr<Trf>* trfs = nullptr, Arr<int>* instanceIds = nullptr,
                    Trf const* start = nullptr);

// Adds the curves in the groups below root, but those that are only for snapping: with their way to the frame of root,
// or on through start, and the group that each stands in. All but root may be null.
void parseForGRepCurvesToAdjust(GNode* root, Arr<GCurve*>* curves, Arr<Trf>* trfs, Arr<GGroup*>* groups,
                                Trf const* start = nullptr);
