/*
 * Builds a model from a seed: a few symbols, then elements full of nodes of many kinds, with odd
 * values mixed in, such as missing parts, empty texts, repeated points and tiny or huge sizes. An
 * element is filled with nodes, and a node that holds others is filled the same way with less
 * depth, until only kinds without such children are left. Instances, arrays and links name a
 * symbol by its number, which is looked up in a list that all models share a pointer to. The order
 * of the random numbers decides everything, so drawing one more or fewer changes what follows.
 */
#include "tests/trials/RandomModel.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Text/GSystem.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/Stages/GStageBase.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/model/PlanStyles.h"
#include "platform/gdi/RasterImage.h"
#include "platform/objects/MemberList.h"
#include "platform/pointclouds/PointClouds.h"
#include "tests/support/TestMeshes.h"
#include "tests/support/TestTexts.h"
#include <numbers>

// Adds nothing to what its base stores; the number is kept there as the symbol's id.
DEFINE_STORED_CLASS(NumberedSymbol) { list.base<InstInfoBase>(); }

// Null for a number outside the list; such a symbol draws nothing and has no box. The list is that
// of the model made last, since the constructor of RandomModel sets the pointer.
GRep* NumberedSymbol::getSymbolGRep(DBView const*) const {
  int const number = getSymbolId().asInteger();
  return number >= 0 && number < symbols->size() ? const_cast<GElement*>((*symbols)[number].get()) : nullptr;
}
// By the stage, or one of its own, as applications do it, where that gives the same picture as the recording of a whole
// link. Stages number each element in it, find out whether it is retouched, and in perspectives make its curves as fine
// as that element needs them.
void NumberedSymbol::drawSource(Drawer& drawer) const {
  GRep const* const graphics = getSymbolGRep(nullptr);
  if (!graphics) return;
  gfx::LocalTrf const local(drawer, gfx::Placement(drawer, getTrf(), true));
  OwnerArr<Pick> picks;
  Drawer linked(drawer, nullptr);
  linked.descendIntoOtherDocument(picks);
  bool const isSpecial =
      linked.getOcclusionCullingMode() || linked.getCurrentGRepIsRetouched() || linked.getGView()->isPerspective();
  if (!linked.getDirectTraverse() || isSpecial) return linked.getTraversal()->directTraverse(*graphics);
  GStage* const stage = linked.getStage();
  GStageBase own(stage->getLayerAlgo(), stage->getSiftLayer());
  // Symbols have the tags 100 to 103, so 101 and 103 are drawn by a stage of their own, 100 and
  // 102 by the one that is there.
  bool const usesOwn = graphics->getTag() % 2;
  if (usesOwn) linked.setStage(nullptr);
  Arr<GRepHolder> records{GRepHolder(graphics, linked.getSiftLayer())};
  (usesOwn ? &own : stage)->drawGReps(&linked, records);
}
bool NumberedSymbol::computeSourceBBox(Outline* box, ObjectType, ViewModelSortType) const {
  double corners[2][3];
  GRep const* const graphics = getSymbolGRep(nullptr);
  if (!graphics || !graphics->getBBox(corners)) return false;
  *box = Outline(XYZ(corners[0]), XYZ(corners[1]));
  return true;
}

DEFINE_STORED_CLASS(TrialImage) { list.base<TestImageInfo>(); }
DEFINE_STORED_CLASS(TrialCloud) { list.base<TestPointCloudInfo>(); }

// Made at the first call and never deleted, so it can be used until the program ends. The small
// rectangles lie off the middle, so a turned or mirrored picture looks different.
ARasterImage* TrialImage::getRasterImage() const {
  static ARasterImage& pixels = *[] {
    auto* const flag = new ARasterImage(9, 7);
    flag->clean({0, 0, 9, 7}, false, 0x40A000);
    flag->clean({2, 1, 5, 4}, false, 0x0030FF);
    flag->clean({6, 5, 8, 7}, true, 0);
    return flag;
  }();
  return &pixels;
}
// Has a generator of its own with a fixed seed: the points are the same for every model and use up
// none of the model's random numbers.
IPointCloudAccess* TrialCloud::getAccess() const {
  static gfx::PointCloudInMemory& points = *[] {
    Random random(1);
    Arr<GColoredPoint> all;
    auto const coordinate = [&] { return float(random.between(0, 4)); };
    // In braces, the four numbers are drawn from left to right with any compiler.
    for (int i = 0; i < 300; ++i)
      all.append({coordinate(), coordinate(), coordinate(), std::uint32_t(random.below(0xFFFFFF))});
    return new gfx::PointCloudInMemory(all);
  }();
  return &points;
}

RandomModel::RandomModel(unsigned seed) : m_random(seed) {
  // Has to come first, because symbols are looked up here as soon as instances are measured.
  NumberedSymbol::symbols = &symbols;
  // A symbol enters the list only when it is finished, so none can contain itself, and drawing
  // comes to an end.
  for (int i = 0; i < 4; ++i) symbols.append(element(100 + i));  // with instances of those before
  for (int i = 0; i < numElements; ++i) elements.append(element(1 + i));
}

Owner<GElement> RandomModel::element(int tag) {
  Owner<GElement> element(new GElement);
  element->setTag(tag);
  element->setObjectType(m_random.oneIn(3) ? ObjType_Drafting : ObjType_Model);
  fill(element.get(), 3);
  // Comes after filling, for the box has to hold the nodes.
  element->setBBox(static_cast<DBView const*>(nullptr));
  return element;
}

// One to six nodes, as i counts down to 0, so what is filled here is never empty.
void RandomModel::fill(GGroup* group, int depth) {
  for (int i = m_random.below(6); i >= 0; --i) group->attachSubNode(node(depth), -1);
}

GNode* RandomModel::node(int depth) {
  GNode* const node = kindOfNode(depth);
  // From -1 to 10, so nodes side by side can share a tag.
  node->setTag(m_random.below(12) - 1);
  // A style that was set while the node was made stays. Of the other nodes, about one in five goes
  // without.
  if (!node->getGStyleId().isValid() && !m_random.oneIn(5))
    node->setGStyleId(styleOf(m_random.anyOf({OST_Walls, OST_Doors, OST_Furniture, OST_Site, OST_Grids})));
  if (m_random.oneIn(8)) node->setVisibleType(VisibleType(m_random.below(11)));
  if (m_random.oneIn(8)) node->setPickable(false);
  if (m_random.oneIn(15)) node->setDetail(true);
  if (m_random.oneIn(15)) node->setReference(true);
  if (m_random.oneIn(15)) node->setScreenSpecific(true);
  return node;
}

GPolyMesh* RandomModel::mesh() {
  GPolyMesh* const mesh = new GPolyMesh;
  std::vector<XYZ> points;
  Facets facets;
  // A torus goes right into the mesh and leaves points empty, so no loose facets are added to it.
  // Otherwise there are up to 19 points, or none.
  if (m_random.oneIn(3)) addTorus(*mesh, size(), 3 + m_random.below(9), 3 + m_random.below(9));
  else
    for (int i = m_random.below(20); i > 0; --i) points.push_back(point());
  int const numPoints = int(points.size());
  // Without points there is no index to draw. An index may come twice in a facet, which then has
  // no area.
  for (int i = numPoints ? m_random.below(12) : 0; i > 0; --i)
    facets.push_back({m_random.below(numPoints), m_random.below(numPoints), m_random.below(numPoints)});
  std::vector<char> visFlags;
  for (std::size_t i = 0; i < facets.size(); ++i) visFlags.push_back(char(m_random.below(8)));
  addTo(*mesh, points, facets, visFlags);
  mesh->setUseConnectedBoundaries(m_random.oneIn(2));
  mesh->setDoUseEdgeVisibilityData(m_random.oneIn(3));
  mesh->setDoNotDisplayBoundaryAndSilhouets(m_random.oneIn(5));
  if (m_random.oneIn(3)) mesh->setInteriorGStyleID(styleOf(OST_Furniture));
  return mesh;
}

// Of any size, but no taller or flatter than what is built
GNode* RandomModel::body() {
  Trf turned;
  turned.setToRotation(direction(), m_random.between(0, 7));
  // The body is turned about its own origin first and then moved.
  Trf const place = Trf::concatTrf(Trf(0.5 * point()), turned);
  double const width = m_random.between(0.1, 12), depth = m_random.between(0.1, 12), height = m_random.between(0.1, 12);
  Owner<Body> body = m_random.oneIn(3) ? cylinder(place, width / 2, height, m_random.oneIn(2) ? 0 : 0.3)
                                       : extrude({{{0, 0}, {width, 0}, {width, depth}, {0, depth}}}, place, height);
  for (GFaceIter it(body.get(), false, false); !it.isDone(); it.increment()) {
    it.data()->setRenderStyleId(ElementId(m_random.below(8)));
    auto const target = m_random.oneIn(2) ? FillPatternTarget::Model : FillPatternTarget::Drafting;
    // Made even for a face that isn't hatched. It draws a random number, so moving it under the
    // condition below would change the models of all seeds that have a body.
    FillPattern const hatch("Hatch", target, FillPatternHostOrientation::ToHost, 0.6, m_random.between(0.01, 2));
    if (m_random.oneIn(3))
      it.data()->getForegroundFillingForWrite()->initFaceHatching({}, &hatch, ElementId(7), 0x4060A0);
  }
  return body.release();
}

// Of letters, for a text along this direction
static XYZ findUp(XYZ const& along) { return std::abs(along.z) < 1 ? XYZ(0, 0, 1).cross(along) : XYZ(0, 1, 0); }

GNode* RandomModel::kindOfNode(int depth) {
  // The kinds that call node() or fill() again lie above 25 and are left out at depth 0, which
  // ends the recursion. Numbers 0 to 10 all mean a curve, so curves make up 11 of 39 nodes, or 11
  // of 26 at the bottom.
  int const kind = m_random.below(depth > 0 ? 39 : 26);
  switch (kind) {
  case 11: return new GPoint(point().data());
  case 12: return mesh();
  case 13: {
    GPolyLine* const line = new GPolyLine;
    Arr<XYZ> points;
    for (int i = m_random.below(40); i >= 0; --i)
      points.append(m_random.oneIn(8) && !points.empty() ? points.back() : point());
    // One point makes no line; the node then stays without coordinates.
    if (points.size() > 1) line->setCoord(points);
    line->setFilled(m_random.oneIn(4));
    return line;
  }
  case 14: {
    GPolyCurve* const chain = new GPolyCurve;
    for (int i = m_random.below(4); i > 0; --i) chain->curves().append(Owner<GCurve>(curve()));
    chain->setFilled(m_random.oneIn(3));
    return chain;
  }
  case 15: return m_random.oneIn(4) ? new GCurveDisplayOffset : new GCurveDisplayOffset(curve(), nullptr, nullptr);
  case 16: {
    XYZ const at = point(), dir = direction(), other = direction();
    switch (m_random.below(5)) {
    case 0:
      return new GFlipControl(at.data(), dir.data(), styleOf(OST_Furniture), 7, ArrowStyle(m_random.below(15)), 20, 5,
                              false);
    case 1: return new GFlipControl(7, at.data(), dir.data(), other.data(), 20, 5);
    case 2: return new GFlipControl(7, at.data(), 12);
    case 3: return new GFlipControl(7, at.data(), 12, 8);
    default: return new GBiFlipControl(at.data(), dir.data(), styleOf(OST_Furniture), 7, 20, false);
    }
  }
  case 17: {
    GBitmap* const bitmap = new GBitmap(BitmapType::Enum(1 + m_random.below(20)), unsigned(m_random.below(16)));
    bitmap->setCoord(point().data());
    return bitmap;
  }
  case 18:
    if (!m_random.oneIn(4)) return text();
    return m_random.oneIn(2) ? static_cast<GNode*>(new GARPlant) : new GARRpc;
  case 19: {
    GImposter* const tree = new GImposter;
    RenderingAsset const asset("Tree", RenderingAssetType::Appearance);
    if (!m_random.oneIn(3)) tree->setAsset(&asset);
    return tree;
  }
  case 20: {
    XYZ const corner = point();
    return new GDirectContext3D("Application", "Source", Outline(corner, corner + XYZ(1, 1, 1)), nullptr);
  }
  case 21: {
    TrialImage image;
    image.setWidth(3);
    image.setHeight(2);
    *image.getTrfForWrite() = trf();
    // Null stands for a missing image. Clouds, components, instances and links below are at times
    // made without their info, too.
    return new GImage(m_random.oneIn(4) ? nullptr : &image);
  }
  case 22: {
    TrialCloud const info;
    GPointCloud* const cloud =
        new GPointCloud(m_random.oneIn(4) ? nullptr : &info, m_random.oneIn(9) ? Outline() : Outline({}, {4, 4, 4}));
    // Through (2, 2, 2), the middle of a cloud whose points lie between 0 and 4 on each axis, so a
    // filter splits it roughly in half.
    Arr<SimplePlane> const half{{{2, 2, 2}, direction()}};
    if (m_random.oneIn(3)) cloud->setClipFilter(MultiPlaneFilter::createMultiPlaneFilter(half).release());
    if (m_random.oneIn(3)) cloud->setHiliteFilter(MultiPlaneFilter::createMultiPlaneFilter(half).release());
    return cloud;
  }
  case 23: {
    NumberedSymbol const component(symbolNumber(), Trf());
    return new GComponentRef(m_random.oneIn(9) ? nullptr : &component);
  }
  case 24: return body();
  case 25: {
    // Static, so that it outlives the nodes that are given its address.
    static TextSettings const settings;
    auto const parameter = GSystemParameterType(m_random.below(2));
    // A constant time, as the present one would give another picture at each run.
    AString const now =
        parameter == SystemParameter_DateAndTime ? GSystem::getConstantDateTimeStamp() : GSystem::getCurrentFilePath();
    XYZ const along = direction(), up = findUp(along);
    return new GSystem(parameter, now, &settings, ElementId(1), m_random.anyOf({1.0, 0.01}), 0, along.data(), up.data(),
                       0, false, false, false, 0);
  }
  case 26:
  case 27:
  case 28: {
    NumberedSymbol const info = symbol();
    return new GInstance(m_random.oneIn(9) ? nullptr : &info);
  }
  case 29: {
    NumberedSymbol const info = symbol();
    GArray* const array = new GArray(&info);
    *array->getStepTrfForWrite() = m_random.oneIn(4) ? trf() : Trf(XYZ(1, 0.5, 0));
    array->setNumInstances(m_random.below(9));
    return array;
  }
  case 30: {
    NumberedSymbol const info = symbol();
    return new GKvoLink(m_random.oneIn(9) ? nullptr : &info);
  }
  case 31: {
    GScreenPlacer* const placer = new GScreenPlacer;
    // The depth is at least 1 here, so node() gets 0 or more.
    if (!m_random.oneIn(6)) placer->acquireGNode(node(depth - 1));
    placer->setPositionControl(PositionControl(m_random.below(3)));
    placer->setOrientationControl(OrientationControl(m_random.below(2)));
    placer->setScaleControl(ScaleControl(m_random.below(3)));
    XYZ const at = m_random.between(0, 0.1) * point();
    std::copy_n(at.data(), 3, placer->getPositionForWrite());
    return placer;
  }
  case 32: {
    GLinkFilter* const link = new GLinkFilter;
    if (!m_random.oneIn(4)) link->attachSubNode(node(depth - 1));
    return link;
  }
  default: break;
  }
  // The first switch leaves both the curves and the groups to its default, so the curves have to
  // return before a group is made.
  if (kind < 11) return curve();

  GGroup* group = nullptr;
  switch (kind) {
  case 33: {
    GFilter* const filter = new GFilter;
    XYZ const dir = direction();
    if (m_random.oneIn(2)) filter->addCondition(GCT_ViewType, m_random.oneIn(2) ? GC_Equal : GC_NotEqual, VT_Plan);
    if (m_random.oneIn(2)) filter->addDirCondition(GCT_Direction, GC_ParOrAnti, dir.data(), m_random.oneIn(2));
    if (m_random.oneIn(3))
      filter->addCondition(new GConditionCut(GC_ParOrAnti, dir.data(), m_random.oneIn(2), -10, 10));
    group = filter;
    break;
  }
  case 34: {
    GGTag* const tag = new GGTag;
    tag->setModelTestPoint(point().data());
    group = tag;
    break;
  }
  case 35: group = new GLink(ElementId(1), ElementId(2), ElementId(3)); break;
  // Holds no nodes, so it returns before the filling below.
  case 36: return new GViewportBox(SheetViewport(), point().data(), m_random.oneIn(2), 1, Outline());
  case 37: {
    auto* const label = new GViewportLabel(SheetViewport(), point().data(), 1, XYZ().data(), 0.02);
    label->setExtensionLineGStyleId({});  // it isn't stored, nor is the origin; nor does the line count for boxes
    group = label;
    break;
  }
  default: group = new GGroup; break;
  }
  fill(group, depth - 1);
  return group;
}

GNode* RandomModel::text() {
  // Besides plain words there are Hebrew letters, which run from right to left, a letter that
  // takes two units of UTF-16, and no letters at all.
  AString const letters = m_random.anyOf({AString("Hall"), AString("Living room of the house"),
                                          AString(u"\u05E9\u05DC"), AString(u"a \U0001D400"), AString("")});
  XYZ const at = point();
  // Rich text is enlarged by this with a transform, while plain text gets the inverse as its
  // scale: 96 becomes 1 / 96.
  double const toModel = m_random.anyOf({1.0, 96.0, 500.0});
  if (m_random.oneIn(3)) {
    Owner<GRichText> note = makeRichText(letters, m_random.oneIn(2) ? 0 : 1000);
    note->transform(Trf({toModel, 0, 0}, {0, toModel, 0}, {0, 0, toModel}, at));
    return note.release();
  }
  // The letters stand at right angles to the text's direction: along (1, 0, 0), up is (0, 1, 0).
  XYZ const along = direction(), up = findUp(along);
  GText* const text =
      new GText(letters, testTextSize, 1 / toModel, 0, along.data(), up.data(), m_random.oneIn(2) ? 0 : 1. / 24, false,
                m_random.oneIn(2), m_random.oneIn(2), m_random.below(2), 1);
  // One value from each of four groups, which gives 54 combinations.
  text->setTextAlignAndJustifyDirectlyForImport(
      TextAlign(m_random.anyOf({0x00, 0x08, 0x38}) | m_random.anyOf({0x00, 0x02, 0x06}) |
                m_random.anyOf({0x00, 0x40, 0x80}) | m_random.anyOf({0x000, 0x100})));
  text->setCoord(at.data());
  text->setTextFixedScreenSize(TextFixedScreenSize(m_random.oneIn(4) ? m_random.below(3) : 0));
  return text;
}

GCurve* RandomModel::curve() {
  // Either second axis is at right angles to the first and has length 1, as 0.36 + 0.64 = 1. The
  // tilted one takes arcs out of the level plane.
  XYZ const at = point(), axes[2] = {{1, 0, 0}, m_random.oneIn(4) ? XYZ(0, 0.6, 0.8) : XYZ(0, 1, 0)};
  // The range may be up to 7 long, more than the 6.28 of a full turn, so an arc can run over its
  // own start.
  double const start = m_random.between(-7, 7), range[2] = {start, start + m_random.between(0, 7)};
  switch (m_random.below(11)) {
  case 0: {
    XYZ const dir = direction();
    return new GLine(false, at.data(), dir.data(), -1);  // endless
  }
  case 1: return new GArc(at.data(), axes[1].data(), axes[0].data(), size(), -1);
  case 2:
  case 3: return new GArc(at, size(), axes, range, -1);
  case 4: return new GEllipse(at.data(), size(), size(), axes[0].data(), axes[1].data(), range[0], range[1]);
  case 5:
  case 6: return spline();
  case 7: {
    // size() may answer 0, and the helix is to have a radius above that. It winds up to 30 radians
    // from its start, forward or back.
    double const radius = std::max(size(), 1e-8), rise = m_random.between(0.1, 2), turns = m_random.between(0.1, 5);
    return GCylindricalHelix::create(at, axes[0], axes[1], radius, m_random.oneIn(2) ? rise : -rise, start,
                                     start + m_random.anyOf({-6.0, 6.0}) * turns)
        .release();
  }
  default: {
    // About one line in nine has both ends in the same point.
    XYZ const ends[2] = {at, m_random.oneIn(9) ? at : m_random.oneIn(3) ? at + size() * direction() : point()};
    return new GLine(ends, -1);
  }
  }
}

GCurve* RandomModel::spline() {
  Arr<double[3]> points;
  for (int i = m_random.below(30) + 2; i > 0; --i) std::copy_n(point().data(), 3, *points.extend());
  int const n = points.size();
  GCurve* curve;
  if (m_random.oneIn(2)) {
    // Closed only from three points on; the first point then takes the place of the last.
    bool const closed = n > 2 && m_random.oneIn(4);
    if (closed) std::copy_n(points[0], 3, points.back());
    curve = new GHermiteSpline(points, nullptr, nullptr, closed, nullptr, -1);
  } else {
    // A spline needs at least one point more than its degree, so two points allow only degree 1.
    int const degree = std::min(n - 1, m_random.below(9) + 1);
    Arr<double> weights, knots;
    for (int i = 0; i < n; ++i) weights.append(m_random.anyOf({1.0, 1.0, 0.3, 20.0}));
    double knot = 0;
    // There are degree + 1 equal knots at either end. With 4 points and degree 2 the 7 knots are
    // 0, 0, 0, a, b, b, b, where a may still be 0. The knot at n always grows, or the whole range
    // could be empty.
    for (int i = 0; i < n + degree + 1; ++i) {
      if (i > degree && i <= n) knot += i == n || !m_random.oneIn(5) ? m_random.between(0.1, 2) : 0;
      knots.append(knot);
    }
    curve = new GNurbSpline(points, weights, knots, degree, false, m_random.oneIn(2), -1);
  }
  double ends[2];
  curve->getRawEndParams(ends);
  double const reach = ends[1] - ends[0];
  // The start moves to at most 0.4 of the reach and the end to at least 0.6, so they never change
  // places. Either may also lie up to a tenth outside the curve.
  if (curve->isBound() && m_random.oneIn(3))
    curve->boundCurve(ends[0] + m_random.between(-0.1, 0.4) * reach, ends[1] + m_random.between(-0.4, 0.1) * reach);
  return curve;
}

// About two in three points lie at height 0, so that much of the model shares a plane. One in
// sixty is scaled by size(), at times right into the origin or out to 3e9.
XYZ RandomModel::point() {
  double const scale = m_random.oneIn(60) ? size() : 1;
  return scale *
         XYZ(m_random.between(-30, 30), m_random.between(-20, 20), m_random.oneIn(3) ? m_random.between(-10, 10) : 0);
}

// Of length 1, and either level or, in one case of four, straight up. Half of the angles are
// multiples of 45 degrees; a sine or cosine may then be a tiny number where 0 is meant.
XYZ RandomModel::direction() {
  double const angle = m_random.oneIn(2) ? m_random.below(8) * std::numbers::pi / 4 : m_random.between(0, 7);
  return m_random.oneIn(4) ? XYZ(0, 0, 1) : XYZ(std::cos(angle), std::sin(angle), 0);
}

// One size in ten is extreme, from 0 to a hundred million, so callers that can't use 0 have to
// raise it themselves.
double RandomModel::size() {
  return m_random.oneIn(10) ? m_random.anyOf({0.0, 1e-12, 1e-5, 1e-3, 1e3, 1e5, 1e8}) : m_random.between(0.1, 12);
}

// Scales first, then turns, then moves. In one case of three only the x axis gets the negative
// scale, which makes a mirror image; the amount is the same along all three axes.
Trf RandomModel::trf() {
  double const scale = m_random.oneIn(4) ? m_random.anyOf({0.01, 0.5, 2.0, 30.0}) : 1,
               side = m_random.oneIn(3) ? -scale : scale;
  Trf turned;
  turned.setToRotation(m_random.oneIn(4) ? XYZ(0.6, 0, 0.8) : XYZ(0, 0, 1), m_random.between(0, 7));
  return Trf::concatTrf(Trf(0.5 * point()),
                        Trf::concatTrf(turned, Trf({side, 0, 0}, {0, scale, 0}, {0, 0, scale}, {})));
}
