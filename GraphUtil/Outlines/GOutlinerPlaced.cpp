/*
 * Measures groups, filters, placed copies and graphics that follow the screen. Containers gather
 * their contents between preTraverse and postTraverse, and adjust the gathered box before the
 * second call. Two scoped helpers support the walk: HeldExtents collects heights that filters
 * drop, for the group around them, and FilterDataInSymbol keeps the filters' test data in a placed
 * frame while its contents are walked. Both undo their change in the destructor, so they have to
 * nest like the containers. Single things pass a box or a point to addBox or addPoint.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Placement/ViewportInfoBase.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Text/GRichText.h"
#include "GNodes/Text/GText.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <utility>

// Heights below a filter that only plans pass mean nothing: the filter drops them from the box, but leaves the lowest
// point with the group around it. When nothing else in the group has a height, that point gives the box one.
class GOutliner::HeldExtents {
public:
  // Each accumulator gets a fresh holder, and the one of the group outside is remembered, so a
  // filter reports to the innermost open group only.
  explicit HeldExtents(GOutliner const& outliner) : m_accumulators(outliner.accumulators()) {
    for (std::size_t i = 0; i < m_accumulators.size(); ++i)
      m_outer[i] = std::exchange(m_accumulators[i]->m_extentHolder, &m_extents[i]);
  }
  ~HeldExtents() {
    for (std::size_t i = 0; i < m_accumulators.size(); ++i) m_accumulators[i]->m_extentHolder = m_outer[i];
  }
  HeldExtents(HeldExtents const&) = delete;

  void fillIn() const {
    for (std::size_t i = 0; i < m_accumulators.size(); ++i) {
      Outline& contents = m_accumulators[i]->m_outline;
      // A lower bound above the upper one means that there is no height. Held heights count only
      // when the contents have none: with lowest points held at 2 and 4 the box gets z from 2 to
      // 4, but if something else in the group reaches from 0 to 3, it stays at 0 to 3.
      if (contents[0].z <= contents[1].z || m_extents[i][0].z > m_extents[i][1].z) continue;
      for (int side = 0; side < 2; ++side) contents[side].z = m_extents[i][side].z;
    }
  }

private:
  std::span<GOutlinerAccumulator* const> const m_accumulators;
  Outline m_extents[maxAccumulators];
  Outline* m_outer[maxAccumulators];
};

// Takes the view direction and cut plane that filters are tested against into a symbol's frame, and puts them back at
// the end.
class GOutliner::FilterDataInSymbol {
public:
  FilterDataInSymbol(GOutliner const& outliner, Trf const& trf) {
    for (GOutlinerAccumulator const* accumulator : outliner.accumulators()) {
      GFilterTestData* const data = accumulator->getGFilterTestData();
      // Several accumulators may point to the same test data; moving it twice would apply the
      // transform twice.
      bool const isShared =
          std::any_of(m_moved, m_moved + m_numMoved, [&](Moved const& moved) { return moved.data == data; });
      Moved& moved = m_moved[m_numMoved];
      if (!data || isShared || !data->getDirection(moved.direction, moved.origin)) continue;
      moved.data = data;
      ++m_numMoved;
      // The transform leads out of the symbol, so its inverse is needed: with a symbol placed at x
      // 10, an origin at x 12 becomes x 2 inside.
      Trf toSymbol;
      trf.invert(&toSymbol);
      data->transform(toSymbol);
    }
  }
  ~FilterDataInSymbol() {
    for (int i = 0; i < m_numMoved; ++i) m_moved[i].data->setViewDir(m_moved[i].direction, m_moved[i].origin);
  }
  FilterDataInSymbol(FilterDataInSymbol const&) = delete;

private:
  struct Moved {
    GFilterTestData* data;
    double direction[3], origin[3];
  };
  Moved m_moved[maxAccumulators];
  int m_numMoved = 0;
};

// --- groups

void GOutliner::addGNode(GNode const& node) {
  OutlineStorage const saved = preTraverse(node);
  traverseSubnodesOf(node);
  postTraverse(saved);
}

void GOutliner::addGGroup(GGroup const& group) {
  OutlineStorage const saved = preTraverse(group);
  HeldExtents const extents(*this);
  traverseSubnodesOf(group);
  extents.fillIn();
  postTraverse(saved, group.numSubNodes() >= largeSize ? &group : nullptr);
}

void GOutliner::addGFilter(GFilter const& filter) {
  unsigned hidden = 0;
  for (int i = 0; i < m_numAccumulators; ++i) {
    GFilterTestData const* const data = m_accumulators[i]->getGFilterTestData();
    // One bit per accumulator, for those that sit out below this filter. An accumulator without
    // test data is never hidden here.
    if (data && !filter.isGoodView(*data)) hidden |= 1u << i;
  }
  OutlineStorage const saved = preTraverse(filter, hidden);
  traverseSubnodesOf(filter);
  if (filter.verticalExtentUndefined(FriendOf<GOutliner>())) {
    for (GOutlinerAccumulator* accumulator : accumulators()) {
      Outline& contents = accumulator->m_outline;
      // The lowest corner has to go to the holder before the height is wiped. With contents from z
      // 2 to 5 the holder gets z 2, and the reversed bounds then leave the outline without a
      // height, so it can't widen the group's.
      if (contents.isNonEmpty() && accumulator->m_extentHolder)
        accumulator->m_extentHolder->addPoint(contents[0].data());
      contents[0].z = gfx::noValue;
      contents[1].z = -gfx::noValue;
    }
  }
  postTraverse(saved, filter.numSubNodes() >= largeSize ? &filter : nullptr);
}

void GOutliner::addGViewportLabel(GViewportLabel const& label) {
  if (!label.showLabel()) return;
  Trf trf;
  label.computeTrf(&trf);
  OutlineStorage const saved = preTraverse(label);
  HeldExtents const extents(*this);
  traverseSubnodesOf(label);
  extents.fillIn();
  for (GOutlinerAccumulator* accumulator : accumulators()) {
    Outline const contents = std::exchange(accumulator->m_outline, Outline());
    if (!contents.isNonEmpty()) continue;
    for (int corner = 0; corner < 2; ++corner)
      accumulator->m_outline.addPoint(trf.transformPoint(contents[corner]).data());
  }
  postTraverse(saved);
}

// --- shared graphics

// Most accumulators take the box that the graphics keep; the walk goes on below only for the others.
void GOutliner::addNestedGRep(GNode const& node, GRep const& graphics, GRepTraversalType type, Trf const& trf) {
  // Bit i stands for accumulator i. Say there are three, 0 and 2 can use the kept box, and 2
  // excludes the node: sitOut is 5 and takeBox is 1. As 5 isn't 7, the walk goes on for
  // accumulator 1.
  unsigned sitOut = 0, takeBox = 0;
  for (int i = 0; i < m_numAccumulators; ++i) {
    if (m_accumulators[i]->needsNestedGRepTraversal(&graphics, type)) continue;
    sitOut |= 1u << i;
    // Has to be asked before preTraverse: isExcluded refuses a suspended accumulator, and those in
    // sitOut take nothing during the walk.
    if (!m_accumulators[i]->isExcluded(node)) takeBox |= 1u << i;
  }
  FilterDataInSymbol const filterData(*this, trf);
  OutlineStorage const saved = preTraverse(node, sitOut);
  if (sitOut != (1u << m_numAccumulators) - 1) {
    if (type == GRepTraversal_Instance) traverseSubnodesOf(node);  // the application may hand over more than the symbol
    else traverse(graphics);
  }
  for (int i = 0; i < m_numAccumulators; ++i) {
    GOutlinerAccumulator& accumulator = *m_accumulators[i];
    if (takeBox >> i & 1) {
      accumulator.setSuspended(false);
      accumulator.proceessNestedGRepWithoutTraversal(&graphics, type, false);
    }
    // The kept box and the walked contents are both in the symbol's frame, so one transform serves
    // either. An empty outline is left alone, as its reversed bounds are no box to transform.
    if (accumulator.m_outline.isNonEmpty()) accumulator.m_outline.transform(trf);
  }
  postTraverse(saved);
}

void GOutliner::addGInstance(GInstance const& instance) {
  GRep const* const symbol = instance.getSymbolGRep(getDBView());
  if (!symbol) return;
  for (GOutlinerAccumulator const* accumulator : accumulators())
    if (accumulator->getDBView() != getDBView())
      dbgWarn(8, "GraphUtil/GOutliner", "GOutliner cant process different views");
  addNestedGRep(instance, *symbol, GRepTraversal_Instance, instance.getTrf());
}

void GOutliner::addGComponentRef(GComponentRef const& ref) {
  GRep const* const component = ref.getComponentGRep(getDBView());
  if (component && !isExcluded(*component)) addNestedGRep(ref, *component, GRepTraversal_Component, Trf::identity());
}

// The box of all copies of a box, each a step from the one before.
static Outline repeat(Outline const& box, Trf const& step, int count) {
  Outline all = box;
  // Copies along a line lie between the first and the last, so two boxes do: five copies of 0 to 1
  // with a step of 3 reach from 0 to 13.
  if (step.isTranslation()) {
    XYZ const way = (count - 1) * step.getTranslation();
    all.addOutline(Outline(box[0] + way, box[1] + way));
    return all;
  }
  Trf trf;
  for (int i = 1; i < count; ++i) {
    gfx::WalkLevel const place(gfx::WalkLevel::Graphics);
    if (place.isTooFar()) break;
    trf = Trf::concatTrf(step, trf);
    // Starts from the first box each time, because turning a copy again would take the box of a
    // box: a unit square turned twice by 45 degrees would grow to 1.41 and then to 2, though a
    // quarter turn leaves it at 1.
    Outline copy = box;
    copy.transform(trf);
    all.addOutline(copy);
  }
  return all;
}

void GOutliner::addGArray(GArray const& array) {
  if (array.numInstances() < 1) return;
  FilterDataInSymbol const filterData(*this, array.getTrf());
  OutlineStorage const saved = preTraverse(array);
  traverseSubnodesOf(array);
  for (GOutlinerAccumulator* accumulator : accumulators()) {
    Outline& contents = accumulator->m_outline;
    if (!contents.isNonEmpty()) continue;
    // The step applies in the array's own frame, so the copies are joined before the array's
    // transform moves them.
    contents = repeat(contents, array.getStepTrf(), array.numInstances());
    contents.transform(array.getTrf());
  }
  postTraverse(saved);
}

void GOutliner::addGKvoLink(GKvoLink const& link) {
  InstInfoBase const* const info = link.getInstanceInfo();
  if (!info) {
    dbgWarn(8, "GraphUtil/GOutliner", "GKvoLink::getInstanceInfo returned null pointer.");
    return;
  }
  Outline box;
  if (!info->computeSourceBBox(&box, ObjType_Any, ViewModelSortType(0))) return;
  box.transform(link.getTrf());
  addBox(link, box);
}

// --- graphics that follow the screen

// A box that contains them in any view, as far as there is one.
static Outline computePlacedOutline(GScreenPlacer const& placer, Outline box) {
  XYZ const position(placer.getPosition());
  bool const isAdaptive = placer.getScaleControl() == ScaleControl_Adaptive;
  double const scale = isAdaptive ? GView::maxAdaptiveScreenScale(placer.getModelSizeForAdaptiveScaling()) * 1200 : 1;

  if (placer.getOrientationControl() == Orientation_Screen) {  // may be turned in any way
    XYZ center;
    if (placer.getPositionControl() == Position_Center) center = position;
    else if (placer.getPositionControl() != Position_Model)
      dbgWarn(8, "GraphUtil/GOutliner", "GOutliner::addGScreenPlacer broken.");
    // However the contents turn, they stay in a ball around the position, and the cube around that
    // ball is the box: a farthest corner 5 away, a scale of 2 and a position at x 100 give x from
    // 90 to 110.
    double const radius = box.maximumDistanceFromPoint(center.data()) * scale;
    XYZ const reach(radius, radius, radius);
    return Outline(position - reach, position + reach);
  }
  if (placer.getOrientationControl() == Orientation_Model) {
    Trf trf;
    placer.partialComputeTrf(position, scale, trf);
    box.transform(trf);
  } else {
    dbgWarn(8, "GraphUtil/GOutliner", "Unsupported placer orientation control.");
  }
  return box;
}

void GOutliner::addGScreenPlacer(GScreenPlacer const& placer) {
  if (!placer.getGNode() || placer.getScaleControl() == ScaleControl_Sheet ||
      placer.getPositionControl() == Position_Sheet) {
    return ignoreBoxBecauseOf(placer);
  }
  OutlineStorage const saved = preTraverse(placer);
  HeldExtents const extents(*this);
  traverse(*placer.getGNode());
  // Heights are filled in before the placing, which measures distances and transforms along all
  // three axes.
  extents.fillIn();
  for (GOutlinerAccumulator* accumulator : accumulators())
    if (accumulator->m_outline.isNonEmpty())
      accumulator->m_outline = computePlacedOutline(placer, accumulator->m_outline);
  postTraverse(saved);
}

// --- single things

void GOutliner::addGViewportBox(GViewportBox const& box) {
  if (!box.getViewportInfo() || !box.getViewportInfo()->hasViewport())
    dbgWarn(8, "GraphUtil/GOutliner", "ViewportBox has no Viewport");
  Outline outline;
  box.computeOutline(&outline);
  addBox(box, outline);
}

void GOutliner::addGImage(GImage const& image) {
  if (!image.hasImageInfo()) return;
  XYZ corners[4];
  image.getImageInfo().getCorners(corners);
  Outline box;
  // All four corners are needed, as an image may stand askew: for a diamond with corners (1,0),
  // (2,1), (1,2) and (0,1), the opposite ones (1,0) and (1,2) give a box without width.
  for (XYZ const& corner : corners) box.addPoint(corner.data());
  addBox(image, box);
}

void GOutliner::addGPointCloud(GPointCloud const& cloud) {
  Outline box;
  if (cloud.getOutline(&box)) addBox(cloud, box);
}

void GOutliner::addGDirectContext3D(GDirectContext3D const& place) {
  Outline box;
  if (place.getOutline(&box)) addBox(place, box);
}

void GOutliner::addGText(GText const& text) {
  double corners[4][3];
  getTextBoundingPoints(text, corners);
  Outline box;
  for (double const* corner : corners) box.addPoint(corner);
  addBox(text, box);
  // From afar it grows out of its box
  TextFixedScreenSize const size = text.getTextFixedScreenSize();
  // The box added above stays in either case. TextSize_ScreenWhenControl counts like model size
  // unless the text is a control; whatever gets past this test is also reported through
  // ignoreBoxBecauseOf.
  if (size == TextSize_Model || (size == TextSize_ScreenWhenControl && !text.isControl())) return;
  ignoreBoxBecauseOf(text);
}

void GOutliner::addGRichText(GRichText const& text) {
  FixedArr<XYZ, 4> corners;
  text.getBBoxVertices(&corners);
  Outline box;
  for (XYZ const& corner : corners) box.addPoint(corner.data());
  addBox(text, box);
}

// Symbols with a fixed size on the screen: only their place counts.

void GOutliner::addGBitmap(GBitmap const& bitmap) {
  XYZ point;
  bitmap.getCoord(point.data());
  // Goes in as a point, because GOutlinerAccumulator::drawBitmap only warns and adds nothing.
  addPoint(bitmap, point);
}

void GOutliner::addGFlipControl(GFlipControl const& control) {
  XYZ point;
  control.getOrigin(point.data());
  addPoint(control, point);
}

void GOutliner::addGBiFlipControl(GBiFlipControl const& control) {
  XYZ point;
  control.getOrigin(point.data());
  addPoint(control, point);
}
