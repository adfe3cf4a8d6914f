/*
 * Turns the nodes of a viewport into triangles and states that a GlFrame draws through OpenGL. The
 * frame lives from drawViewportNodeBegin to drawViewportNodeEnd, which stores the result in the
 * image. Without a frame, most methods here do nothing. readView works out the matrix from local
 * to clip coordinates, and has to run again whenever the view's matrices change. Each draw takes
 * its state from makeState or makeStateForClearing, and clip planes are handed to the frame once
 * as a set that states refer to by number.
 */
#include "extensions/opengl/GlContext.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Stages/GStencilData.h"
#include "GraphUtil/StyleTables/ColorUtil.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "GraphUtil/Views/LODManager.h"
#include "extensions/opengl/GlOutput.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/RasterImage.h"
#include "platform/gdi/Spans.h"
#include "platform/geometry/SimplePlane.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Matrix.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

GlContext::GlContext(ARasterImage* image) {
  setImage(image);
  setContextType(ContextType_Image);
}

// Begin and end

void GlContext::drawBegin() {
  // Calls may be nested. Only the outermost pair resets, and an end without a beginning is
  // ignored.
  if (++m_drawDepth == 1) reset();
}
void GlContext::drawEnd() {
  if (m_drawDepth == 0 || --m_drawDepth > 0) return;
  m_frame = nullptr;  // there is one when an exception has skipped the end of its viewport
  reset();
}

// The pixels that flat contexts would draw on, too
static gfx::Runs findCropRegion(GContextViewportInfo const& viewport, CRect const& picture) {
  // The region's v runs upwards and is negative within the picture, while rows count downwards
  // from 0: v = -10 becomes row 9, and u = 20.7 becomes column 20.
  std::vector<CPoint> corners;
  for (UV const& corner : viewport.getNonRectCropRegion())
    corners.push_back({gfx::truncToInt(corner.u), gfx::truncToInt(-corner.v - 1)});
  int const numCorners = int(corners.size());
  gfx::Runs pixels;
  gfx::addArea(pixels, corners.data(), &numCorners, 1, WINDING, picture);
  return pixels;
}

GRenderResults GlContext::drawViewportNodeBegin(GViewportRenderNode const& node) {
  GContextZBuffer::drawViewportNodeBegin(node);
  GContextViewportInfo const& viewport = getViewportInfo();
  if (GContextCanvasInfo const* canvas = viewport.getCanvasInfo())
    commAttrNode()->setBackgroundColor(canvas->getBkColor());
  // The viewport goes on without a frame, and what is drawn in it is skipped.
  if (!getImage() || !getImage()->getValid()) return GRR_GoOn;
  m_frame = new GlFrame(getImage()->getBitmap(), viewport.getAntialiasing());
  if (viewport.getNonRectCropRegionVertexCount() > 2 && !viewport.getAnnotationLayer() &&
      !DebugModes::GfxDontDrawNRCRinZEG.isOn())
    m_frame->crop(findCropRegion(viewport, {0, 0, m_frame->getWidth(), m_frame->getHeight()}));
  for (auto& sides : m_shadowSides) sides.clear();  // an exception may have left some
  m_dusk = {};
  m_clipPlanes.clear();
  // The number of a set belongs to the frame that it was added to, so it can't outlive the
  // previous one.
  m_clipPlaneSet = unknownSet;
  // Comes after the frame has been made, since readView divides by its size.
  readView();
  return GRR_GoOn;
}

GRenderResults GlContext::drawViewportNodeEnd(GViewportRenderNode const& node) {
  GContextZBuffer::drawViewportNodeEnd(node);
  // Has to happen while the frame is there: getDrawnRect asks it for its size.
  if (m_frame) m_frame->store(getDrawnRect());
  m_frame = nullptr;
  reset();
  return GRR_GoOn;
}

bool GlContext::present(CRect const&) {
  // The rectangle that was asked for doesn't matter. All that the viewport draws on is brought up
  // to date, and the frame stays open for more.
  if (m_frame) m_frame->storeUnfinished(getDrawnRect());
  return true;
}

GRenderResults GlContext::drawMatrixNode(GMatrixRenderNode const&) { return readView(), GRR_GoOn; }

std::uint32_t GlContext::highlight(std::uint32_t color, bool isSurface) const {
  if (!getHilited() && !getPrehilited()) return color;
  // The colour for preselection wins when both flags are set. The top byte of the colour isn't
  // mixed, but put back as it was.
  COLORREF const highlight = getPrehilited() ? crsGetPreHiliteColor() : crsGetHiliteColor();
  return ColorUtil::interpolateColors(color & 0xFFFFFF, highlight, isSurface ? 0.7 : 1) | (color & 0xFF000000);
}

bool GlContext::isDrawing() const { return m_frame && getViewportInfo().getDrawingAlgorithm() != DA_GroundAndSun; }
bool GlContext::drawsNumbers() const { return getViewportInfo().getDrawingAlgorithm() == DA_OcclusionCulling; }

CRect GlContext::getDrawnRect() const {
  CRect const whole(0, 0, m_frame->getWidth(), m_frame->getHeight());
  CRect rect = getViewportInfo().getViewClipRect();
  // An empty clip rectangle means no limit. One that lies outside the picture becomes empty only
  // in the intersection below, and then nothing is drawn on.
  if (rect.IsRectEmpty()) return whole;
  rect.IntersectRect(rect, whole);
  return rect;
}
// Lines are tested against what lies beside them, too: surfaces, and texts in front. Wide ones look farther.
CRect GlContext::getTestedRect() const {
  constexpr int reach = 10;
  auto const [left, top, right, bottom] = getDrawnRect();
  // In a picture of 100 by 80, the drawn pixels (4, 20, 50, 40) give (0, 10, 60, 50).
  return {std::max(left - reach, 0), std::max(top - reach, 0), std::min(right + reach, m_frame->getWidth()),
          std::min(bottom + reach, m_frame->getHeight())};
}

GlState GlContext::makeState(GlState::Kind kind, bool isTransparent) {
  GlState state;
  state.kind = kind;
  // Wider than what is stored in the end: store and storeUnfinished get getDrawnRect.
  state.clip = getTestedRect();
  state.attributes = getZBufferAttrNode();
  // Light is found here, and lines win without an offset: who differs in these is drawn in one go all the same.
  state.attributes.setEnableLighting(false);
  state.attributes.setPolygonOffsetFill(PolygonOffset_None);
  state.blends = isTransparent;
  std::copy_n(m_depthRange, 2, state.depthRange);
  if (getClippingNode().getModelClipping()) state.clipPlanes = findClipPlanes();
  return state;
}

// Leaves only depth to be written. The stencil test is off, so that an area hides what is behind
// it whatever the stencil holds.
GlState GlContext::makeHidingState() {
  GlState state = makeState(GlState::Surface, false);
  state.attributes.setEnableColorAndAlphaMask(false);
  state.attributes.setEnableStencilTest(false);
  return state;
}

// The view

// x and y are the page's, and depth is the distance from the eye, between near and far of the viewport.
void GlContext::readView() {
  GView const* const view = getGView();
  // The matrix stays as it was when there is nothing to compute it from.
  if (!view || !m_frame) return;
  double lo[2], hi[2], nearDist, farDist;
  getViewportInfo().getFrustum(lo, hi, &nearDist, &farDist);
  // Keeps the division by length finite when the range is empty or reversed.
  if (farDist <= nearDist) farDist = nearDist + 1;
  double const length = farDist - nearDist;

  Trf4 const& toPage = view->getLocalToPageTrf();
  Trf const& toFrame = view->getLocalToViewFrameTrf();
  bool const isPerspective = view->isPerspective(), isFromBehind = view->isSeenFromBehind();
  // The row that gives a point's w. The length of its gradient, divided by that of the depth,
  // tells how much w grows with each unit of distance.
  double const* const w = toPage.m[3];
  // in perspective views w grows with the distance from the eye
  double const wOfDistance = isPerspective ? vecLength(w) / vecLength(toFrame.m[2]) : 0;
  for (int i = 0; i < 4; ++i) {
    // Page x from 0 to the width becomes -1 to 1, multiplied by w because the division by w comes
    // later. In a width of 800, x = 200 gives 2 * 200 / 800 - 1 = -0.5.
    m_localToClip.m[0][i] = 2 * toPage.m[0][i] / m_frame->getWidth() - w[i];
    // Page y is 0 at the top and minus the height at the bottom, hence the plus: in a height of
    // 600, y = -150 gives 0.5.
    m_localToClip.m[1][i] = 2 * toPage.m[1][i] / m_frame->getHeight() + w[i];
    // Constants belong in the last column only, the one that is multiplied by the 1 of a point (x,
    // y, z, 1).
    double const one = i == 3;
    // The view frame's z points towards the eye, so the distance is its negative.
    double const distance = -(i < 3 ? toFrame.m[2][i] : toFrame.t[2]);
    // Near becomes -1 and far 1. With near 1 and far 3, a perspective view gives (4 - 6 / d) / 2
    // after the division by w: -1 at d = 1, 0.5 at 2 and 1 at 3. A parallel view is linear, (2 * d
    // - 4) / 2, and has 0 at 2. Seen from behind, the sign of the depth is turned round.
    m_localToClip.m[2][i] =
        isPerspective ? ((farDist + nearDist) * w[i] - 2 * farDist * nearDist * wOfDistance * one) / length
                      : (2 * distance - (farDist + nearDist) * one) / (isFromBehind ? -length : length) * w[3];
    m_localToClip.m[3][i] = w[i];
  }
}

XYZ GlContext::findSun() const {
  // The sun's direction leads away from it, so it is reversed. The transformation may scale, which
  // is why the length is made 1 afterwards.
  XYZ toSun =
      getGView()->getGlobalToLocalTrf().transformVector(-1 * getViewportInfo().getSolarInformation().getSunDirection());
  toSun.unit(&toSun);
  return toSun;
}

void GlContext::getDepthRange(double* nearDepth, double* farDepth) {
  *nearDepth = m_depthRange[0];
  *farDepth = m_depthRange[1];
}
void GlContext::setDepthRange(double nearDepth, double farDepth) {
  m_depthRange[0] = nearDepth;
  m_depthRange[1] = farDepth;
}

void GlContext::transformClipPlanes(Arr<double[3]>& planes, Trf const& trf) {
  // Two neighbouring entries, a point and its normal, are taken as one SimplePlane. A last entry
  // without a partner is left alone.
  for (int i = 0; i + 1 < planes.size(); i += 2) reinterpret_cast<SimplePlane&>(planes[i]).transform(trf);
}

void GlContext::getClipPlanes(Arr<double[3]>& planes) {
  GView const* const view = getGView();
  GViewModelClipper const* const clipper = view ? view->getModelClipper() : nullptr;
  if (m_clipPlanes.empty() && clipper) {
    planes = clipper->getClipPlanes();  // they follow the view
    return;
  }
  // Converted at each call, because the local coordinates may have changed since the planes were
  // set.
  planes = m_clipPlanes;
  if (view) transformClipPlanes(planes, view->getGlobalToLocalTrf());
}
void GlContext::setClipPlanes(Arr<double[3]> const& planes) {
  m_clipPlanes = planes;
  // Kept in model coordinates, so that the planes stay in place when later nodes change the local
  // ones.
  if (GView const* const view = getGView()) transformClipPlanes(m_clipPlanes, view->getLocalToGlobalTrf());
  m_clipPlaneSet = unknownSet;
}

// What is above a plane there is above it in clip coordinates, too: plane . local = result . (localToClip local). Local
// coordinates count from the middle of the picture here: in national ones the planes would keep too few digits.
int GlContext::findClipPlanes() {
  // A set holds until setClipPlanes is called or another viewport begins. That there are none, -1,
  // is remembered too.
  if (m_clipPlaneSet != unknownSet) return m_clipPlaneSet;
  Arr<double[3]> planes;
  getClipPlanes(planes);
  auto const& toClip = m_localToClip.m;
  Matrix directions(3, 3), transposed(4, 4);
  for (int row = 0; row < 3; ++row) std::copy_n(toClip[row], 3, directions[row]);
  Arr<double> middle;
  // Solves for the local point that has 0 for clip x, y and z. If that fails, the local origin
  // serves as the middle.
  if (lsqCompleteQR(directions, {-toClip[0][3], -toClip[1][3], -toClip[2][3]}, &middle, nullptr) != ErrNone)
    middle = {0, 0, 0};
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 3; ++column) transposed[column][row] = toClip[row][column];
    // Moves the origin of the local coordinates to the middle: the constant of each row becomes
    // the row's value at that point.
    transposed[3][row] = vecDot(toClip[row], middle.data()) + toClip[row][3];
  }
  std::vector<GlFrame::Plane> inClip;
  for (int i = 0; i + 1 < planes.size(); i += 2) {
    XYZ const normal(planes[i + 1]);
    // The last number is the height of the middle above the plane. With the normal (0, 0, 1), a
    // plane at z = 5 and the middle at z = 8 it is 3.
    Arr<double> const plane{normal.x, normal.y, normal.z, normal.dot(XYZ(middle.data()) - XYZ(planes[i]))};
    Arr<double> result;
    // A plane for which there is no solution is left out.
    if (lsqCompleteQR(transposed, plane, &result, nullptr) == ErrNone)
      inClip.push_back({result[0], result[1], result[2], result[3]});
  }
  // Devices have few. Planes that only bound the picture cut nothing off, or next to nothing: others come first.
  auto const findKept = [](GlFrame::Plane const& plane) {  // 1: the whole picture
    // Compares the constant with the most that x, y and z between -1 and 1 can take away from it.
    // The plane (1, 0, 0, 0.5) gives 0.5 and keeps x from -0.5 on, while (1, 0, 0, 1.2) gives 1.2
    // and cuts nothing.
    return plane[3] / (std::abs(plane[0]) + std::abs(plane[1]) + std::abs(plane[2]));
  };
  // The negated comparison also removes planes whose ratio is NaN, as 0 / 0 is. They would upset
  // the sorting.
  std::erase_if(inClip, [&](GlFrame::Plane const& plane) { return !(findKept(plane) < 1 - 1e-6); });
  // In rising order, so planes that cut off the most come first.
  std::ranges::sort(inClip, {}, findKept);
  m_clipPlaneSet = inClip.empty() ? -1 : m_frame->addClipPlanes(std::move(inClip));
  return m_clipPlaneSet;
}

// The whole picture

GlState GlContext::makeStateForClearing(CRect const& rect) {
  GlState state;
  state.clip = rect;
  state.attributes.setEnableDepthTest(false);
  state.attributes.setEnableDepthMask(false);
  return state;
}

void GlContext::drawEverywhere(GlState const& state, double depth, std::uint32_t color) {
  // One triangle covers the whole picture: its slanted side, where x + y = 2, just passes through
  // the corner (1, 1). Depth 0 to 1 becomes z from -1 to 1, so 0.5 gives 0.
  GlFrame::Room const room = m_frame->add(state, 3, 1);
  float const z = float(2 * depth - 1);
  room.vertices[0] = {-1, -1, z, 1, color};
  room.vertices[1] = {3, -1, z, 1, color};
  room.vertices[2] = {-1, 3, z, 1, color};
  // Corners count from the start of the shared vertices, so the place of this room has to be
  // added.
  for (int i = 0; i < 3; ++i) room.corners[i] = room.first + i;
}

void GlContext::clearBackground(CRect const& rect, COLORREF color) {
  if (rect.IsRectEmpty()) return;
  // Inside a viewport the colour is drawn in turn with everything else. Outside of one the image
  // is filled directly.
  if (m_frame) drawEverywhere(makeStateForClearing(rect), 0, gfx::swapRedAndBlue(color));
  else if (getImage()) getImage()->clean(rect, false, color);
}
void GlContext::clearColor(COLORREF color) {
  if (m_frame) drawEverywhere(makeStateForClearing({}), 0, gfx::swapRedAndBlue(color));
}
void GlContext::clearDepth(double depth) {
  if (!m_frame) return;
  GlState state = makeStateForClearing({});
  state.attributes.setEnableDepthMask(true);
  state.attributes.setEnableColorAndAlphaMask(false);
  drawEverywhere(state, depth, 0);
}
void GlContext::clearStencil(unsigned int value) {
  if (!m_frame) return;
  GlState state = makeStateForClearing({});
  state.attributes.setEnableColorAndAlphaMask(false);
  // The test passes everywhere and replaces all eight bits, so each pixel gets the value, while
  // colours stay masked off.
  gfx::StencilSetting{0xFF, value, 0xFF, Stencil_Always, StencilOp_Replace}.applyTo(&state.attributes);
  drawEverywhere(state, 0, 0);
}

void GlContext::drawStencilBuffer(GStencilData const& data, bool, bool, bool) {
  if (!m_frame) return;
  markShadows();
  std::uint32_t const color = gfx::swapRedAndBlue(getColorNode().getColorRGBA());
  drawDusk(color);
  GlState state = makeState(GlState::Darkness, getColorNode().getTransparency() != 0);
  state.clipPlanes = -1;  // they lie in the model, the pixels everywhere
  // Comes before the depth settings below, so that these hold whatever the stencil data sets.
  data.setData(state.attributes);
  state.attributes.setEnableDepthTest(true);
  state.attributes.setEnableDepthMask(false);
  state.attributes.setDepthFunction(Depth_Greater);  // greater than what was drawn
  // Drawn at the far end, depth 1. A pixel with something at 0.4 passes, as 1 is greater, and an
  // empty one that was cleared to 1 doesn't.
  drawEverywhere(state, 1, color);
}

// Geometry

GOutput* GlContext::output() {
  // Made at first use and owned by the context. Callers only borrow it.
  if (!m_output) m_output = new GlOutput(this, true);
  return m_output.get();
}
GOutput* GlContext::solidOutput() {
  if (!m_solidOutput) m_solidOutput = new GlOutput(this, false);
  return m_solidOutput.get();
}

GRenderResults GlContext::drawGeomNode(GGeomRenderNode const& node) {
  GView const* const view = getGView();
  if (!view || !m_frame) return GRR_GoOn;
  bool const isTrimmed = node.getType() == RNT_TrimmedFace || node.getType() == RNT_TrimmedPolymesh;
  // Wide pens show each corner of a curve. The edges of bodies have to lie on their facets, and stay as they are.
  int const level = LODManager::findLod(*view, getDpi()) + (node.isCurveLine() ? 2 : 0);
  GLod lod;
  // Anything but a mesh is drawn as lines. The two levels that curves get on top may exceed the
  // finest one, so the sum is limited to it.
  lod.setDrawType(!node.isMesh() ? LodDraw_Lines
                  : isTrimmed    ? LodDraw_Region
                                 : LodDraw_Mesh)
      .setLod(unsigned(std::min(level, LODManager::getMaxLod())))
      .setUseLod(!DebugModes::DontUseLODInDrawing.isOn());
  // Has to be set before the node is asked for its data, which it then delivers to this context.
  getGeomContext()->setLod(lod);
  node._getDrawData_(this);
  return GRR_GoOn;
}

GRenderResults GlContext::drawVisiNode(GVisiRenderNode const& node) {
  if (!getGView() || !m_frame) return GRR_GoOn;
  // Draws what has been collected so far, so that the point is tested against all of it.
  m_frame->draw();
  GlOutput(this, false).drawTestPoint(node.getModelTestPoint().data());
  // Without a view or a frame the answer above is to go on, just as for a point that can be seen.
  return m_frame->drawVisible() ? GRR_GoOn : GRenderResults(1);
}
