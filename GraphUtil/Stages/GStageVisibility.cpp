#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/Display/GDisplayManager.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "GraphUtil/Stages/GRepSubstitute.h"
#include "GraphUtil/Stages/GStage.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Finite.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Polygon.h"
#include "platform/numerics/Numbers.h"
#include "platform/services/Options.h"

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
bool addShadow(GContextViewportInfo const& viewport, GView const& view, double corners[2][3]) {
  Outline box = gfx::makeFinite({XYZ(corners[0]), XYZ(corners[1])});
  view.localToGlobal(box, &box);
  double const ground = viewport.getGroundHeight() - 0.00003f, top = box[1].z;
  if (top < ground) return false;
  XYZ const sun = viewport.getSolarInformation().getSunDirection();
  if (XYZ direction(sun.x, sun.y, 0); direction.unit(&direction) == 0) {
    double const sin5Degrees = 0.08715574, slope = std::max(sin5Degrees, std::abs(sun.z));
    XYZ const reach = (top - ground) * gfx::guardedSqrt(1 - slope * slope) / slope * direction;
    for (int axis : {0, 1}) box[reach[axis] >= 0][axis] += reach[axis];
  }
  box[0].z = std::min(box[0].z, ground);
  view.globalToLocal(box, &box);
  for (int i : {0, 1}) std::copy_n(box[i].data(), 3, corners[i]);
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

// Wherever its box lies
bool isAlwaysVisible(GContextViewportInfo const& viewport, GView const* view, GRep const* rep) {
  return !view || !rep || rep->ignoreBBoxBecauseOfScreenGraphics() || viewport.getDrawingAlgorithm() == DA_AllVisible ||
         DebugModes::GfxDisableBBoxRejection.isOn();
}

// Is the viewport cropped to a region that isn't a rectangle?
bool isCropped(GContextViewportInfo const& viewport) {
  return viewport.getNonRectCropRegion().size() > 2 && !viewport.getAnnotationLayer() &&
         !DebugModes::GfxDontUseNRCRToCropOutline.isOn();
}

// --- Estimates. They tell enough of most elements of a large model: false means that the exact rectangle has to tell.

using Box = double const (*)[3];
constexpr double margin = BoxToPage::error;

bool isClearlyOutside(BoxToPage const& toPage, Box box, CRect const& viewport, double penReach) {
  CRect const clipRect = gfx::toPage(viewport);
  double const reach = penReach + margin;
  BoxToPage::Range const x = toPage.find(0, box);
  if (x.to < clipRect.left - reach || x.from > clipRect.right + reach) return true;
  BoxToPage::Range const y = toPage.find(1, box);
  return y.to < clipRect.top - reach || y.from > clipRect.bottom + reach;
}

// Its size too must not be near a limit. These are whole numbers.
bool isClearlyInside(BoxToPage const& toPage, Box box, CRect const& viewport, Outline2d* rect) {
  CRect const clipRect = gfx::toPage(viewport);
  BoxToPage::Range const x = toPage.find(0, box), y = toPage.find(1, box);
  if (!(x.from > clipRect.left + margin && x.to < clipRect.right - margin && y.from > clipRect.top + margin &&
        y.to < clipRect.bottom - margin))
    return false;
  *rect = {x.from, y.from, x.to, y.to};
  double const size = std::max(x.to - x.from, y.to - y.from), fraction = size - int(size);
  return size < 0.5 || (fraction > 2 * margin && fraction < 1 - 2 * margin);
}

// The viewport's own view belongs to the thread that draws.
GView const* findView(Drawer const& drawer) {
  return drawer.getRunInMultiThreading() ? drawer.getGView() : drawer.getViewportInfo().getGView();
}

// What the skip agent would find in the end. For most elements nothing else happens.
bool isOutOfView(Drawer const& drawer, GRep const* rep) {
  GContextViewportInfo const& viewport = drawer.getViewportInfo();
  GView const* const view = findView(drawer);
  if (isAlwaysVisible(viewport, view, rep) || view->getModelClipper() || isCropped(viewport) ||
      viewport.getDrawingAlgorithm() == DA_GroundAndSun || DebugModes::GfxDrawBBoxes.isOn())
    return false;
  BoxToPage const* const toPage = view->getBoxToPage();
  Box const box = rep->findBBox();
  return toPage && box && toPage->takes(box) &&
         isClearlyOutside(*toPage, box, viewport.getViewClipRect(), view->getPenReach());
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

GRenderResults GSkipAgent::drawGRep(Drawer* drawer, GRepHolder const& record) {
  if (getStage()->getLayerAlgo()->skipBBoxTest())
    return leaveFindings(record, false, true, ViewDetailLevel::Undefined, false, false, false, false, 0);
  if (isOutOfView(*drawer, record.getGRep())) return leaveOutside(record);
  return testGRep(drawer, record);
}

GRenderResults GSkipAgent::testGRep(Drawer* drawer, GRepHolder const& record) {
  if (record.getCropBoundary() && GProgressiveDisplay::getHideCropRegion()) return leaveOutside(record);
  if (DebugModes::GfxDrawBBoxes.isOn() && drawer->getDrawMode() & DrawMode_Draw)
    gfx::drawGRepSubstitute(*drawer, record, gfx::SubstituteShape::Box, 0, 0xFF0000);
  if (!record.getConsolidatedGReps().empty()) return leaveOutside(record);

  bool inside = false, drawBBox = false, drawPoint = false, dropFaces = false, drawLine = false;
  unsigned maxDim = 0;
  GCanvasAlgo const* const canvas = getStage()->getCanvasAlgo();
  bool const isVisible = GStage::getGRepVisible(drawer->getViewportInfo(), findView(*drawer), record.getGRep(), false,
                                                nullptr, &inside, &drawBBox, &drawPoint, &dropFaces, &drawLine, &maxDim,
                                                canvas ? canvas->getDisplayManager() : nullptr);
  return leaveFindings(record, !isVisible, inside, ViewDetailLevel::Undefined, drawBBox, drawPoint, dropFaces, drawLine,
                       maxDim);
}

GRenderResults GSkipAgent::drawGRepEnd(Drawer*, GRepHolder const& record, bool skip, bool inside,
                                       ViewDetailLevel::Enum level, bool drawBBox, bool drawPoint, bool dropFaces,
                                       bool drawLine, unsigned maxDim) {
  return leaveFindings(record, skip, inside, level, drawBBox, drawPoint, dropFaces, drawLine, maxDim);
}

bool GStage::getGRepVisible(GContextViewportInfo const& viewport, GView const* view, GRep const* rep,
                            bool skipModelClip, Outline2d* outline, bool* inside, bool* drawBBox, bool* drawPoint,
                            bool* dropFaces, bool* drawLine, unsigned* maxDim, GDisplayManager* display) {
  double corners[2][3];
  if (isAlwaysVisible(viewport, view, rep) || !rep->getBBox(corners)) return true;
  if (viewport.getDrawingAlgorithm() == DA_GroundAndSun && !addShadow(viewport, *view, corners)) return false;
  if (!skipModelClip && view->isClippedAway(*rep, corners)) return false;

  // Is it in the viewport?
  CRect const& clip = viewport.getViewClipRect();
  double const penReach = view->getPenReach();
  BoxToPage const* const toPage = isCropped(viewport) ? nullptr : view->getBoxToPage();
  bool const mayEstimate = toPage && toPage->takes(corners);
  Outline box{XYZ(corners[0]), XYZ(corners[1])};
  Outline2d rect;
  if (mayEstimate && !outline && isClearlyInside(*toPage, corners, clip, &rect)) {
    *inside = true;
  } else if (mayEstimate && isClearlyOutside(*toPage, corners, clip, penReach)) {
    *inside = false;
    return false;
  } else {
    box = gfx::makeFinite(box);
    Outline2d const clipRect = gfx::toPageOutline(clip);
    Outline pageBox;
    if (!view->getPageOutline(rep, box, true, &pageBox)) return false;
    rect = {pageBox[0].x, pageBox[0].y, pageBox[1].x, pageBox[1].y};
    Outline2d common, drawn = rect;
    drawn.addMargin(penReach);
    bool isVisible = common.setToIntersection(drawn, clipRect, 0);
    *inside = isVisible && clipRect.containsOtherOutline(rect, 0);
    if (isCropped(viewport)) isVisible = overlapsCropRegion(drawn, viewport.getNonRectCropRegion());
    if (!isVisible) return false;
  }

  // Is it large enough? A point is, at any scale: it may carry a symbol that has its size on the screen.
  Options const& options = getOptions();
  bool const hasSizeLimits = viewport.getUseSizeRejection() && g_drawVerySmallObjects == 0 &&
                             !rep->getContainsOversizedWideLine() && (box[1] - box[0]).length() > tolerance;
  GDisplayManager* const moving = display && display->getManipModeOptimization() ? display : nullptr;
  double const size = std::max(rect.width(), rect.height()) + tolerance;
  if (hasSizeLimits) {
    // While the view moves every tenth element stays, so that what consists of many small ones doesn't vanish.
    bool const staysAnyway = DebugModes::GfxDrawSmallObjectsInManipMode.isOn() || rep->getTag() % 10 == 0;
    if (rejectLimit.isAbove(options, size, staysAnyway ? nullptr : moving)) return false;
  }
  if (outline) *outline = rect;
  if (!hasSizeLimits) return true;
  if (drawBBox) *drawBBox = boxLimit.isAbove(options, size, moving);
  if (drawPoint) *drawPoint = pointLimit.isAbove(options, size, moving);
  if (!dropFaces && !drawLine) return true;

  // How thick is it, seen from here? Its second largest dimension counts.
  XYZ toViewer;
  view->getViewDirThruPointInLocalCoords((0.5 * (box[0] + box[1])).data(), toViewer.data());
  auto const getLength = [&](int axis, double across1, double across2) {
    return (box[1][axis] - box[0][axis]) * std::sqrt(across1 * across1 + across2 * across2);
  };
  double const lengths[] = {getLength(0, toViewer.y, toViewer.z), getLength(1, toViewer.x, toViewer.z),
                            getLength(2, toViewer.x, toViewer.y)};
  unsigned const longest = unsigned(std::max_element(lengths, lengths + 3) - lengths);
  // The view's own tessellation scale is still that of the element before.
  double const toPixels = view->localToPageScale() * view->getOutlineTesselationScale(box);
  double const thickness = toPixels * std::max(lengths[(longest + 1) % 3], lengths[(longest + 2) % 3]) + tolerance;
  if (maxDim) *maxDim = longest;
  if (rejectDepthLimit.isAbove(options, thickness, moving)) return false;
  if (dropFaces) *dropFaces = dropFacesLimit.isAbove(options, thickness, moving);
  if (drawLine) *drawLine = lineLimit.isAbove(options, thickness, moving);
  return true;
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
