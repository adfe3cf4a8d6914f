#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/Display/GDisplayManager.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "GraphUtil/Stages/GRepSubstitute.h"
#include "GraphUtil/Stages/GStage.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Finite.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Polygon.h"
#include "platform/numerics/Numbers.h"
#include "platform/services/Options.h"
#include <optional>

// Which elements are worth drawing. Only bounding boxes and the view's transforms count, no node of an element is
// looked at.

int g_drawVerySmallObjects = 0;

namespace {

constexpr double tolerance = 1e-9;

// A size in pixels below which something is left out. While the user moves the view the limit is higher; what is left
// out only because of that has to be drawn later.
struct Limit {
  int Options::*usual;
  int Options::*whileMoving;
  // moving: null while the view stands still
  bool isAbove(Options const& options, double size, GDisplayManager* moving) const {
    bool const isBelow = size < options.*(moving ? whileMoving : usual);
    if (isBelow && moving && size >= options.*usual) moving->setManipModeDrawing(true);
    return isBelow;
  }
};
constexpr Limit boxLimit{&Options::gRepBoxPixels, &Options::gRepBoxPixelsManip};
constexpr Limit pointLimit{&Options::gRepPointPixels, &Options::gRepPointPixelsManip};
constexpr Limit rejectLimit{&Options::gRepRejectPixels, &Options::gRepRejectPixelsManip};
constexpr Limit lineLimit{&Options::gRepLinePixels, &Options::gRepLinePixelsManip};
constexpr Limit rejectDepthLimit{&Options::gRepRejectDepthPixels, &Options::gRepRejectDepthPixelsManip};
constexpr Limit dropFacesLimit{&Options::gRepDropFacesPixels, &Options::gRepDropFacesPixelsManip};

// Adds an element's shadow on the ground to its box. False: all of it lies below the ground.
bool addShadow(GContextViewportInfo const& viewport, GView const& view, Outline* local) {
  Outline box;
  view.localToGlobal(gfx::makeFinite(*local), &box);
  double const ground = viewport.getGroundHeight() - 0.00003f, top = box[1].z;
  if (top < ground) return false;
  XYZ const sun = viewport.getSolarInformation().getSunDirection();
  if (XYZ direction(sun.x, sun.y, 0); direction.unit(&direction) == 0) {
    double const sin5Degrees = 0.08715574, slope = std::max(sin5Degrees, std::abs(sun.z));
    XYZ const reach = (top - ground) * gfx::guardedSqrt(1 - slope * slope) / slope * direction;
    for (int axis : {0, 1}) box[reach[axis] >= 0][axis] += reach[axis];
  }
  box[0].z = std::min(box[0].z, ground);
  view.globalToLocal(box, local);
  return true;
}

// Does it touch the region that the viewport is cropped to?
bool overlapsCropRegion(Outline2d box, Arr<UV> const& region) {
  if (box.xMax - box.xMin < tolerance) {
    box.xMin -= tolerance;
    box.xMax += tolerance;
  }
  if (box.yMax - box.yMin < tolerance) {
    box.yMin -= tolerance;
    box.yMax += tolerance;
  }
  UV const* previous = &region.back();
  for (UV const& vertex : region) {
    if (lineSegmentOverlapsBoxIn2D(previous->data(), vertex.data(), box)) return true;
    previous = &vertex;
  }
  double const corner[2] = {box.xMin, box.yMin};
  return pntInsidePolygon(corner, region);
}

// Is the viewport cropped to a region that isn't a rectangle?
bool isCropped(GContextViewportInfo const& viewport) {
  return viewport.getNonRectCropRegion().size() > 2 && !viewport.getAnnotationLayer() &&
         !DebugModes::GfxDontUseNRCRToCropOutline.isOn();
}

// --- Is it in the viewport?

enum class Place { Outside, Across, Inside };  // compared with the viewport

struct Boxes {    // around an element
  Outline local;  // with its shadow, where shadows are drawn
  Outline2d page;
};

// In local coordinates. Null: it is visible wherever it lies.
using Box = double const (*)[3];
Box findBox(GContextViewportInfo const& viewport, GView const* view, GRep const* rep) {
  if (!view || !rep || rep->ignoreBBoxBecauseOfScreenGraphics() || viewport.getDrawingAlgorithm() == DA_AllVisible ||
      DebugModes::GfxDisableBBoxRejection.isOn())
    return nullptr;
  return rep->findBBox();
}

// Tells enough of most elements of a large model. None: something is too close to a border, or to a limit of sizes.
std::optional<Place> estimatePlace(BoxToPage const& toPage, CRect const& clip, double penReach, Boxes* boxes) {
  constexpr double margin = BoxToPage::error;
  double const reach = penReach + margin;
  BoxToPage::Range const x = toPage.find(0, boxes->local);
  if (x.to < clip.left - reach || x.from > clip.right + reach) return Place::Outside;
  BoxToPage::Range const y = toPage.find(1, boxes->local);
  if (y.to < clip.top - reach || y.from > clip.bottom + reach) return Place::Outside;

  boxes->page = {x.from, y.from, x.to, y.to};
  // Limits of sizes are whole pixels.
  double const size = std::max(x.to - x.from, y.to - y.from), fraction = size - gfx::truncToInt(size);
  bool const isNearLimit = size >= 0.5 && !(fraction > 2 * margin && fraction < 1 - 2 * margin);
  if (isNearLimit) return std::nullopt;
  auto const least = [](double a, double b, double c, double d) { return std::min(std::min(a, b), std::min(c, d)); };
  double const inset = least(x.from - clip.left, clip.right - x.to, y.from - clip.top, clip.bottom - y.to);
  if (inset > margin) return Place::Inside;
  double const overlap = least(x.to - clip.left, clip.right - x.from, y.to - clip.top, clip.bottom - y.from);
  if (inset < -margin && overlap > margin - penReach) return Place::Across;
  return std::nullopt;
}

// Few elements need it: it stays out of the way of the others.
[[gnu::noinline]] Place findExactPlace(GContextViewportInfo const& viewport, GView const& view, GRep const& rep,
                                       Boxes* boxes) {
  boxes->local = gfx::makeFinite(boxes->local);
  Outline page;
  if (!view.getPageOutline(&rep, boxes->local, true, &page)) return Place::Outside;
  Outline2d& rect = boxes->page;
  rect = {page[0].x, page[0].y, page[1].x, page[1].y};
  Outline2d const clipRect = gfx::toPageOutline(viewport.getViewClipRect());
  Outline2d common, drawn = rect;
  drawn.addMargin(view.getPenReach());
  bool const isInRect = common.setToIntersection(drawn, clipRect, 0);
  if (!(isCropped(viewport) ? overlapsCropRegion(drawn, viewport.getNonRectCropRegion()) : isInRect))
    return Place::Outside;
  return isInRect && clipRect.containsOtherOutline(rect, 0) ? Place::Inside : Place::Across;
}

Place findPlaceOfBox(GContextViewportInfo const& viewport, GView const& view, GRep const& rep, bool skipModelClip,
                     bool isExact, Boxes* boxes) {
  Outline& local = boxes->local;
  if (viewport.getDrawingAlgorithm() == DA_GroundAndSun && !addShadow(viewport, view, &local)) return Place::Outside;
  if (!skipModelClip && view.isClippedAway(rep, local)) return Place::Outside;
  BoxToPage const* const toPage = isExact || isCropped(viewport) ? nullptr : view.getBoxToPage();
  if (toPage && toPage->takes(local)) {
    auto const place = estimatePlace(*toPage, gfx::toPage(viewport.getViewClipRect()), view.getPenReach(), boxes);
    if (place) return *place;
  }
  return findExactPlace(viewport, view, rep, boxes);
}

// Texts reach out of the box of their element. Where that lies outside they may be seen all the same, but how large the
// element is still follows from its box.
[[gnu::noinline]] bool textsMayReachIn(GContextViewportInfo const& viewport, GView const& view, GRep const& rep,
                                       Boxes* boxes) {
  double const reach = gfx::findReachOfTexts(view, boxes->local);
  if (!(reach > tolerance)) return false;
  Boxes withTexts = *boxes;
  withTexts.local.addMargin(reach);
  if (findExactPlace(viewport, view, rep, &withTexts) == Place::Outside) return false;
  findExactPlace(viewport, view, rep, boxes);
  return true;
}

Place findPlace(GContextViewportInfo const& viewport, GView const& view, GRep const& rep, bool skipModelClip,
                bool isExact, Boxes* boxes) {
  Place const place = findPlaceOfBox(viewport, view, rep, skipModelClip, isExact, boxes);
  bool const mayHaveTexts = rep.showsTexts() && viewport.getDrawingAlgorithm() != DA_GroundAndSun;
  if (place == Place::Outside && mayHaveTexts && textsMayReachIn(viewport, view, rep, boxes)) return Place::Across;
  return place;
}

// --- Is it large enough?

// A point is, at any scale: it may carry a symbol that has its size on the screen. Outputs may be null. The outline is
// also told of what is only too thin.
bool isLargeEnough(GContextViewportInfo const& viewport, GView const& view, GRep const& rep, Boxes const& boxes,
                   GDisplayManager* display, Outline2d* outline, bool* drawBBox, bool* drawPoint, bool* dropFaces,
                   bool* drawLine, unsigned* maxDim) {
  Outline const& box = boxes.local;
  XYZ const extent = box[1] - box[0];
  bool const hasSizeLimits = viewport.getUseSizeRejection() && g_drawVerySmallObjects == 0 &&
                             !rep.getContainsOversizedWideLine() && extent.dot(extent) > tolerance * tolerance;
  Options const& options = getOptions();
  GDisplayManager* const moving = display && display->getManipModeOptimization() ? display : nullptr;
  double const size = std::max(boxes.page.xMax - boxes.page.xMin, boxes.page.yMax - boxes.page.yMin) + tolerance;
  // While the view moves every tenth element stays, so that what consists of many small ones doesn't vanish.
  bool const staysAnyway = DebugModes::GfxDrawSmallObjectsInManipMode.isOn() || rep.getTag() % 10 == 0;
  if (hasSizeLimits && rejectLimit.isAbove(options, size, staysAnyway ? nullptr : moving)) return false;
  if (outline) *outline = boxes.page;
  if (!hasSizeLimits) return true;
  if (drawBBox) *drawBBox = boxLimit.isAbove(options, size, moving);
  if (drawPoint) *drawPoint = pointLimit.isAbove(options, size, moving);
  if (!dropFaces && !drawLine) return true;

  // How thick is it, seen from here? Its second largest dimension counts.
  XYZ toViewer;
  view.getViewDirThruPointInLocalCoords((0.5 * (box[0] + box[1])).data(), toViewer.data());
  auto const getSquare = [](double length, double across1, double across2) {
    return length * length * (across1 * across1 + across2 * across2);
  };
  double const x = getSquare(extent.x, toViewer.y, toViewer.z), y = getSquare(extent.y, toViewer.x, toViewer.z),
               z = getSquare(extent.z, toViewer.x, toViewer.y);
  if (maxDim) *maxDim = z > std::max(x, y) ? 2 : y > x;
  double const secondLargest = std::max(std::min(x, y), std::min(std::max(x, y), z));
  // The view's own tessellation scale is still that of the element before.
  double const toPixels = view.localToPageScale() * view.getOutlineTesselationScale(box);
  double const thickness = toPixels * std::sqrt(secondLargest) + tolerance;
  if (rejectDepthLimit.isAbove(options, thickness, moving)) return false;
  if (dropFaces) *dropFaces = dropFacesLimit.isAbove(options, thickness, moving);
  if (drawLine) *drawLine = lineLimit.isAbove(options, thickness, moving);
  return true;
}

// The viewport's own view belongs to the thread that draws.
GView const* findView(Drawer const& drawer) {
  return drawer.getRunInMultiThreading() ? drawer.getGView() : drawer.getViewportInfo().getGView();
}

GRenderResults leaveFindings(GRepHolder const& record, bool skip, bool inside, ViewDetailLevel::Enum level,
                             bool drawBBox, bool drawPoint, bool dropFaces, bool drawLine, unsigned maxDim) {
  record.setOutside(skip);
  record.setInside(inside);
  record.setViewDetailLevel(level);
  record.setDrawBBox(drawBBox);
  record.setDrawPoint(drawPoint);
  record.setDropFaces(dropFaces);
  record.setDrawLine(drawLine);
  record.setMaxDim(maxDim);
  return skip ? GRR_Stopped : GRR_GoOn;
}
GRenderResults leaveOutside(GRepHolder const& record) {
  return leaveFindings(record, true, false, ViewDetailLevel::Undefined, false, false, false, false, 0);
}

}

// Most elements of a large model get no further than this. In one piece with all that it calls it takes fewer steps.
[[gnu::flatten]] GRenderResults GSkipAgent::drawGRep(Drawer* drawer, GRepHolder const& record) {
  if (getStage()->getLayerAlgo()->skipBBoxTest())
    return leaveFindings(record, false, true, ViewDetailLevel::Undefined, false, false, false, false, 0);
  if (record.getCropBoundary() && GProgressiveDisplay::getHideCropRegion()) return leaveOutside(record);
  if (DebugModes::GfxDrawBBoxes.isOn() && drawer->getDrawMode() & DrawMode_Draw)
    gfx::drawGRepSubstitute(*drawer, record, gfx::SubstituteShape::Box, 0, 0xFF0000);
  if (!record.getConsolidatedGReps().empty()) return leaveOutside(record);

  GContextViewportInfo const& viewport = drawer->getViewportInfo();
  GView const* const view = findView(*drawer);
  // An array draws it at other places, too.
  bool const isInArray = drawer->getDirectTraverse() && drawer->getContext()->getGeomContext()->getSaving();
  Box const box = isInArray ? nullptr : findBox(viewport, view, record.getGRep());
  if (!box) return leaveFindings(record, false, false, ViewDetailLevel::Undefined, false, false, false, false, 0);
  Boxes boxes{{XYZ(box[0]), XYZ(box[1])}, {}};
  Place const place = findPlace(viewport, *view, *record.getGRep(), false, false, &boxes);
  if (place == Place::Outside) return leaveOutside(record);
  bool drawBBox = false, drawPoint = false, dropFaces = false, drawLine = false;
  unsigned maxDim = 0;
  GCanvasAlgo const* const canvas = getStage()->getCanvasAlgo();
  bool const isVisible =
      isLargeEnough(viewport, *view, *record.getGRep(), boxes, canvas ? canvas->getDisplayManager() : nullptr, nullptr,
                    &drawBBox, &drawPoint, &dropFaces, &drawLine, &maxDim);
  return leaveFindings(record, !isVisible, place == Place::Inside, ViewDetailLevel::Undefined, drawBBox, drawPoint,
                       dropFaces, drawLine, maxDim);
}

GRenderResults GSkipAgent::drawGRepEnd(Drawer*, GRepHolder const& record, bool skip, bool inside,
                                       ViewDetailLevel::Enum level, bool drawBBox, bool drawPoint, bool dropFaces,
                                       bool drawLine, unsigned maxDim) {
  return leaveFindings(record, skip, inside, level, drawBBox, drawPoint, dropFaces, drawLine, maxDim);
}

bool GStage::getGRepVisible(GContextViewportInfo const& viewport, GView const* view, GRep const* rep,
                            bool skipModelClip, Outline2d* outline, bool* inside, bool* drawBBox, bool* drawPoint,
                            bool* dropFaces, bool* drawLine, unsigned* maxDim, GDisplayManager* display) {
  Box const box = findBox(viewport, view, rep);
  if (!box) return true;
  Boxes boxes{{XYZ(box[0]), XYZ(box[1])}, {}};
  Place const place = findPlace(viewport, *view, *rep, skipModelClip, outline != nullptr, &boxes);
  *inside = place == Place::Inside;
  return place != Place::Outside && isLargeEnough(viewport, *view, *rep, boxes, display, outline, drawBBox, drawPoint,
                                                  dropFaces, drawLine, maxDim);
}

bool GStage::testGRep(GContextViewportInfo const& viewport, GView const* view, GRepHolder const& record,
                      bool testMembers, Outline2d* outline, bool* inside, bool* drawBBox, bool* drawPoint,
                      bool* dropFaces, bool* drawLine, unsigned* maxDim, GDisplayManager* display) {
  Arr<GRepHolder> const& members = record.getConsolidatedGReps();
  if (members.empty()) {
    return !getGRepVisible(viewport, view, record.getGRep(), false, outline, inside, drawBBox, drawPoint, dropFaces,
                           drawLine, maxDim, display);
  }
  if (!testMembers) return true;
  bool areAllHidden = true, areAllInside = true, dropAllFaces = true;
  if (outline) *outline = Outline2d();
  for (GRepHolder const& member : members) {
    Outline2d rect;
    bool isInside = false, dropsFaces = false;
    areAllHidden &= !getGRepVisible(viewport, view, member.getGRep(), false, &rect, &isInside, nullptr, nullptr,
                                    &dropsFaces, nullptr, nullptr, display);
    areAllInside &= isInside;
    dropAllFaces &= dropsFaces;
    if (!outline || !rect.isNonEmpty()) continue;
    double const lower[2] = {rect.xMin, rect.yMin}, upper[2] = {rect.xMax, rect.yMax};
    outline->addPoint(lower);
    outline->addPoint(upper);
  }
  *inside = areAllInside;
  if (dropFaces) *dropFaces = dropAllFaces;
  return areAllHidden;
}

int GStage::clipGRepsArray(GContextViewportInfo const& viewport, Arr<GRepHolder> const& in, bool testMembers,
                           Arr<GRepHolder>* out, Arr<Outline2d>* outlines) {
  Arr<GRepHolder> visible;  // in may be *out
  if (outlines) outlines->clear();
  for (GRepHolder const& record : in) {
    if (!record.getGRep()) continue;
    Outline2d rect;
    bool inside = false, drawBBox = false, drawPoint = false, dropFaces = false, drawLine = false;
    unsigned maxDim = 0;
    if (testGRep(viewport, viewport.getGView(), record, testMembers, &rect, &inside, &drawBBox, &drawPoint, &dropFaces,
                 &drawLine, &maxDim, nullptr))
      continue;
    visible.append(
        GRepHolder(record, inside, ViewDetailLevel::Undefined, drawBBox, drawPoint, dropFaces, drawLine, maxDim));
    if (outlines) outlines->append(rect);
  }
  *out = std::move(visible);
  return out->size();
}
