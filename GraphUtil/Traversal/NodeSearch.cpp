/*
 * Searches trees of graphic nodes, going through instances into their symbols, and collects nodes
 * with the transformation and instance they were found under. NodeSearch does this for a filter of
 * the caller: walk handles the node that is entered, walkSubnodes asks the filter about each child
 * and calls walk again. parseForGRepCurvesToAdjust is a separate recursion for curves in groups.
 * Both stop at too great a depth and at an instance that is reached again inside itself.
 */
#include "GraphUtil/Traversal/NodeSearch.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Trf.h"
#include <optional>

namespace {

// The lists run in parallel: entry i of each belongs to the same node. Any may be null; without
// nodes the others stay untouched too, though the filter is still called.
struct NodeSearch {
  Arr<GNode const*>* nodes;
  crs::Closure1<GNode const*, int> const& filter;
  Arr<Trf>* trfs;
  Arr<int>* instanceIds;

  // data: in the frame of the node, or null
  void walk(GNode const& node, GFilterTestData const* data, Trf const& trf, int instanceId) const {
    auto const* const instance = dynamic_cast<GInstance const*>(&node);
    gfx::WalkLevel const level(instance ? gfx::WalkLevel::Graphics : gfx::WalkLevel::Node);
    if (level.isTooFar()) return;
    auto const* const viewFilter = dynamic_cast<GFilter const*>(&node);
    // A filter node that doesn't suit the view hides everything below it. Without data there is no
    // view to test, and all filter nodes are passed through.
    if (viewFilter && data && !viewFilter->isGoodView(*data)) return;
    if (!instance) return walkSubnodes(node, data, trf, instanceId);

    // One NodeSearch serves the whole recursion, so its address tells this walk from others.
    gfx::WalkedGraphics const graphics(node, this);
    if (graphics.isInsideItself()) return;
    // An instance without a valid tag leaves the number of the one around it.
    if (instance->hasValidTag()) instanceId = instance->getTag();
    // Multiplied out only if somebody wants the result. An instance moved by (0,5,0) inside one
    // moved by (10,0,0) gives its content (10,5,0).
    Trf const placed = trfs ? Trf::concatTrf(trf, instance->getTrf()) : trf;
    if (!data) return walkSubnodes(node, nullptr, placed, instanceId);
    GFilterTestData inside = *data;
    // The test data must be in the frame of the nodes inside, hence the inverse. If there is none,
    // the data go on as they are.
    if (Trf toInside; instance->getTrf().invert(&toInside) == ErrNone) inside.transform(toInside);
    walkSubnodes(node, &inside, placed, instanceId);
  }

  void walkSubnodes(GNode const& node, GFilterTestData const* data, Trf const& trf, int instanceId) const {
    int const count = node.numSubNodes();
    for (int i = 0; i < count; ++i) {
      GNode const* const sub = node.getSubNode(i);
      if (!sub) continue;
      // Taking and descending are separate answers: Parse_Take collects the node but not what is
      // below, Parse_Descend the reverse. Any other answer drops the node with its whole branch.
      int const answer = filter(sub);
      if (nodes && (answer == Parse_Take || answer == Parse_TakeAndDescend)) {
        nodes->append(sub);
        if (trfs) trfs->append(trf);
        if (instanceIds) instanceIds->append(instanceId);
      }
      bool const descends = answer == Parse_Descend || answer == Parse_TakeAndDescend;
      if (descends && sub->numSubNodes() > 0) walk(*sub, data, trf, instanceId);
    }
  }
};

}

void parseForGNodes(GNode const* root, Arr<GNode const*>* nodes, crs::Closure1<GNode const*, int> const& filter,
                    GFilterTestData const* data, Arr<Trf>* trfs, Arr<int>* instanceIds, Trf const* start) {
  // The root itself is never offered to the filter, only what is below it. Nodes outside any
  // tagged instance get the number -1, and without start the walk begins with the identity.
  if (root) NodeSearch{nodes, filter, trfs, instanceIds}.walk(*root, data, start ? *start : Trf(), -1);
}
void parseForGNodes(GNode* root, Arr<GNode*>* nodes, crs::Closure1<GNode const*, int> const& filter,
                    GFilterTestData const* data, Arr<Trf>* trfs, Arr<int>* instanceIds, Trf const* start) {
  Arr<GNode const*> found;
  // The const search can't fill a list of non-const pointers, so it fills found, which is then
  // copied. If nodes is null, found stays empty and the loop below never touches nodes.
  parseForGNodes(const_cast<GNode const*>(root), nodes ? &found : nullptr, filter, data, trfs, instanceIds, start);
  for (GNode const* node : found) nodes->append(const_cast<GNode*>(node));
}

void parseForGRepCurvesToAdjust(GNode* root, Arr<GCurve*>* curves, Arr<Trf>* trfs, Arr<GGroup*>* groups,
                                Trf const* start) {
  if (!root) return dbgWarn(8, "GraphUtil/NodeSearch", "NULL input to function parseForGRepCurvesToAdjust()");
  auto const* const instance = dynamic_cast<GInstance const*>(root);
  gfx::WalkLevel const level(instance ? gfx::WalkLevel::Graphics : gfx::WalkLevel::Node);
  if (level.isTooFar()) return;
  // This recursion has no object of its own whose address could mark the walk, so all its levels
  // share the address of this static.
  static char const walker = 0;
  // Lives to the end of the function, so the mark stays while the instance's content is walked;
  // for other nodes it is never set.
  std::optional<gfx::WalkedGraphics> graphics;
  Trf trf = start ? *start : Trf();
  if (instance) {
    graphics.emplace(*root, &walker);
    if (graphics->isInsideItself()) return;
    trf = Trf::concatTrf(trf, instance->getTrf());
  }
  auto* const group = dynamic_cast<GGroup*>(root);
  int const count = root->numSubNodes();
  for (int i = 0; i < count; ++i) {
    GNode* const sub = root->getSubNode(i);
    if (!sub) continue;
    // A curve counts only as a direct child of a group, and not if it serves for snapping alone. A
    // curve that is passed over is still searched below.
    if (auto* const curve = dynamic_cast<GCurve*>(sub); curve && group && !curve->isSnappingRefOnly()) {
      if (curves) curves->append(curve);
      if (trfs) trfs->append(trf);
      if (groups) groups->append(group);
    }
    if (sub->numSubNodes() > 0) parseForGRepCurvesToAdjust(sub, curves, trfs, groups, &trf);
  }
}
