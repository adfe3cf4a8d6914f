/*
 * Walks a tree of graphics nodes and gathers the box of what is visible, separately for each
 * accumulator. The action map leads from a node's kind to its handler. Nodes without contents add
 * points and boxes through forEachTaker; for nodes with contents, preTraverse sets the boxes so
 * far aside and postTraverse merges the contents into them. Nested outliners share the
 * accumulators of the one that started the walk, which alone deletes them. The two static
 * functions run a whole walk and read accumulator 0.
 */
#include "GraphUtil/Outlines/GOutliner.h"
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GText.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GRep.h"
#include "gensrc/DebugModes.h"
#include <algorithm>
#include <memory>
#include <utility>

// With constinit the map exists before any dynamic initialisation, so statics elsewhere can use
// it. A new handler must be added here to be found by node kind. addGFaceInterior isn't in the
// list: a GFace leads to addGFace.
constinit GVisitorActionMap const GOutliner::_m_actionMap([](GVisitorActionMap& map) {
  // GOutlinerCurves.cpp
  map.add<&GOutliner::addGArc>();
  map.add<&GOutliner::addGCurve>();
  map.add<&GOutliner::addGCurveDisplayOffset>();
  map.add<&GOutliner::addGCylindricalHelix>();
  map.add<&GOutliner::addGHermiteSpline>();
  map.add<&GOutliner::addGLine>();
  map.add<&GOutliner::addGNurbSpline>();
  map.add<&GOutliner::addGPoint>();
  map.add<&GOutliner::addGPolyCurve>();
  map.add<&GOutliner::addGPolyLine>();

  // GOutlinerPlaced.cpp
  map.add<&GOutliner::addGArray>();
  map.add<&GOutliner::addGBiFlipControl>();
  map.add<&GOutliner::addGBitmap>();
  map.add<&GOutliner::addGComponentRef>();
  map.add<&GOutliner::addGDirectContext3D>();
  map.add<&GOutliner::addGFilter>();
  map.add<&GOutliner::addGFlipControl>();
  map.add<&GOutliner::addGGroup>();
  map.add<&GOutliner::addGImage>();
  map.add<&GOutliner::addGInstance>();
  map.add<&GOutliner::addGKvoLink>();
  map.add<&GOutliner::addGNode>();
  map.add<&GOutliner::addGPointCloud>();
  map.add<&GOutliner::addGRichText>();
  map.add<&GOutliner::addGScreenPlacer>();
  map.add<&GOutliner::addGText>();
  map.add<&GOutliner::addGViewportBox>();
  map.add<&GOutliner::addGViewportLabel>();

  // GOutlinerFaces.cpp
  map.add<&GOutliner::addGBRep>();
  map.add<&GOutliner::addGEdge>();
  map.add<&GOutliner::addGFace>();
  map.add<&GOutliner::addGPolyMesh>();
});

bool GOutliner::computeOutline(GNode const* node, DBView const* view, Outline* out,
                               GOutlinerExclusionMgr const* exclusions, bool* ignoreBBox) {
  GOutliner outliner(view, exclusions);
  if (node) outliner.traverse(*node);
  // Written before the test for an empty box, so it holds for a false answer too.
  if (ignoreBBox) *ignoreBBox = outliner.ignoreBBoxBecauseOfScreenGraphics(0);
  Outline const& box = outliner.getOutline(0);
  if (!box.isNonEmpty()) return false;
  if (out) *out = box;
  return true;
}

void GOutliner::computeAndSetBBox(GRep* graphics, DBView const* view, GOutlinerExclusionMgr const* exclusions) {
  // Large nodes get their rough boxes unless the debug mode is on. The box of the graphics is
  // stored either way, even an empty one.
  GOutliner outliner(view, exclusions, !DebugModes::TurnOffOutlineSelectionSpeedUp.isOn());
  outliner.traverse(*graphics);
  graphics->setBBox(gfx::toArrays(&outliner.getOutline(0)[0]));
  graphics->setIgnoreBBoxBecauseOfScreenGraphics(outliner.ignoreBBoxBecauseOfScreenGraphics(0));
}

GOutliner::GOutliner(DBView const* view, GOutlinerExclusionMgr const* exclusions, bool storesBoxes)
  : GOutliner(new GOutlinerAccumulator(view)) {
  // The delegated constructor has already put the new accumulator at index 0.
  m_accumulators[0]->setExclusionMgr(exclusions);
  m_storesBoxes = storesBoxes;
}

// Null is warned about and leaves no accumulator; isExcluded is then true for every node.
GOutliner::GOutliner(GOutlinerAccumulator* accumulator) { addAccumulator(accumulator); }

// Copies the pointers, not the accumulators, so what is measured below the node lands in the same
// boxes.
GOutliner::GOutliner(GOutliner const& parent, GNode const& node)
  : GVisitorOf(parent, node), m_numAccumulators(parent.m_numAccumulators), m_storesBoxes(parent.m_storesBoxes) {
  std::ranges::copy(parent.m_accumulators, m_accumulators);
  if (m_storesBoxes) const_cast<GNode&>(node).clearBBoxInControlId();  // it may get none this time
}

GOutliner::~GOutliner() {
  // Nested outliners hold the same pointers; deleting there too would free them twice, and while
  // the walk still needs them.
  if (isOriginal()) std::ranges::for_each(accumulators(), std::default_delete<GOutlinerAccumulator>());
}

int GOutliner::addAccumulator(GOutlinerAccumulator* accumulator) {
  if (!accumulator || m_numAccumulators == maxAccumulators) {
    dbgWarn(8, "GraphUtil/GOutliner", "Invalid accumulator index");
    return -1;
  }
  // The first gets index 0 and the fifth 4; a sixth is refused above.
  m_accumulators[m_numAccumulators] = accumulator;
  return m_numAccumulators++;
}

GOutlinerAccumulator const* GOutliner::getAccumulator(int i) const {
  if (i >= 0 && i < m_numAccumulators) return m_accumulators[i];
  dbgWarn(8, "GraphUtil/GOutliner", "Invalid accumulator index");
  return nullptr;
}

Outline const& GOutliner::getOutline(int i) const { return const_cast<GOutliner*>(this)->accruedOutline(i); }

Outline& GOutliner::accruedOutline(int i) {
  if (GOutlinerAccumulator* const accumulator = getAccumulatorForWrite(i)) return accumulator->m_outline;
  // One for each thread, so that wrong indices on two threads don't share a box. What the
  // reference shows lasts until the next wrong index, which empties it.
  static thread_local Outline none;
  none.makeEmpty();  // somebody may have written into it
  return none;
}

void GOutliner::resetOutline(Outline const* outline, int i) {
  GOutlinerAccumulator* const accumulator = getAccumulatorForWrite(i);
  if (!accumulator) return;
  accumulator->m_outline = outline ? *outline : Outline();
  accumulator->setIgnoreBBoxBecauseOfScreenGraphics(false);
}

void GOutliner::setTraverseVisTypes(std::uint32_t mask, int i) {
  if (GOutlinerAccumulator* const accumulator = getAccumulatorForWrite(i)) accumulator->setTraverseVisTypes(mask);
}

void GOutliner::setGFilterTestData(GFilterTestData* data, int i) {
  if (GOutlinerAccumulator* const accumulator = getAccumulatorForWrite(i)) accumulator->setGFilterTestData(data);
}

bool GOutliner::ignoreBBoxBecauseOfScreenGraphics(int i) const {
  GOutlinerAccumulator const* const accumulator = getAccumulator(i);
  return accumulator && accumulator->ignoreBBoxBecauseOfScreenGraphics();
}

void GOutliner::setIgnoreBBoxBecauseOfScreenGraphics(bool on, int i) {
  if (GOutlinerAccumulator* const accumulator = getAccumulatorForWrite(i))
    accumulator->setIgnoreBBoxBecauseOfScreenGraphics(on);
}

DBView const* GOutliner::getDBView() const {
  GOutlinerAccumulator const* const accumulator = getAccumulator(0);
  return accumulator ? accumulator->getDBView() : nullptr;
}

// Asks all of them: a node that one of two accumulators wants must still be visited. The other is
// left out later, by preTraverse or forEachTaker.
bool GOutliner::isExcluded(GNode const& node) const {
  return std::ranges::all_of(accumulators(),
                             [&](GOutlinerAccumulator const* accumulator) { return accumulator->isExcluded(node); });
}

// Compares addresses to let only accumulator 0 through. The others may have other views and
// exclusions, and their boxes would replace its box in the node.
void GOutliner::storeBox(GOutlinerAccumulator const& accumulator, GNode const& node, Outline const& box) const {
  // the node itself doesn't change
  if (m_storesBoxes && &accumulator == m_accumulators[0]) const_cast<GNode&>(node).setBoundingBoxIfPossible(box);
}

void GOutliner::addPoint(GNode const& node, XYZ const& point) const {
  forEachTaker(node, [&](GOutlinerAccumulator& accumulator) { accumulator.drawPoint(point.data()); });
}

void GOutliner::addBox(GNode const& node, Outline const& box, bool isLarge) const {
  forEachTaker(node, [&](GOutlinerAccumulator& accumulator) {
    accumulator.drawOutline(box);
    if (isLarge) storeBox(accumulator, node, box);
  });
}

// The flag isn't part of OutlineStorage, so once set deep in the tree it outlasts each
// postTraverse and reaches the caller.
void GOutliner::ignoreBoxBecauseOf(GNode const& node) const {
  forEachTaker(node, [](GOutlinerAccumulator& accumulator) { accumulator.setIgnoreBBoxBecauseOfScreenGraphics(true); });
}

// Pair each call with one postTraverse that gets the result, and add no accumulator in between:
// wasSuspended has no value for indices that weren't in use.
GOutliner::OutlineStorage GOutliner::preTraverse(GNode const& node, unsigned sitOut) {
  OutlineStorage saved;
  for (int i = 0; i < m_numAccumulators; ++i) {
    GOutlinerAccumulator& accumulator = *m_accumulators[i];
    saved.outline[i] = std::exchange(accumulator.m_outline, Outline());
    saved.wasSuspended[i] = accumulator.isSuspended();
    // >> binds tighter than &, so this tests bit i: sitOut 2 suspends accumulator 1 and leaves 0
    // to its exclusions.
    accumulator.setSuspended(sitOut >> i & 1 || accumulator.isExcluded(node));
    accumulator.pushInside();
  }
  return saved;
}

void GOutliner::postTraverse(OutlineStorage const& saved, GNode const* largeNode) {
  for (int i = 0; i < m_numAccumulators; ++i) {
    GOutlinerAccumulator& accumulator = *m_accumulators[i];
    accumulator.popInside();
    // Say that on one axis 0 to 10 was saved and the contents reach from 8 to 12. The outline goes
    // back to 0 to 10 here, and drawOutline widens it to 0 to 12. A large node gets 8 to 12, its
    // own part.
    Outline const contents = std::exchange(accumulator.m_outline, saved.outline[i]);
    // Tests the state that preTraverse set for this node, so the outer state may come back only
    // after it. Contents of a suspended accumulator are dropped.
    if (!accumulator.isSuspended()) {
      accumulator.drawOutline(contents);
      if (largeNode) storeBox(accumulator, *largeNode, contents);
    }
    accumulator.setSuspended(saved.wasSuspended[i]);
  }
}
