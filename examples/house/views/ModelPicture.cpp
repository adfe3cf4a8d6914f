/*
 * Draws a model in depth into the bitmap of a window, as lines or shaded, and tells which elements
 * are seen at its pixels. draw and pick go through Parts::redraw to the drawing task, which calls
 * back redraw(area); from there the overlay manager asks drawOverlayContent for the picture. That
 * method fits the depth to the model, sets planes and sun, and runs either the layer of numbers or
 * the layers to be shown. The picture of numbers is kept until invalidate empties it. isPicking
 * and isComplete carry state across these calls, so one request has to end before the next begins.
 */
#include "ModelPicture.h"
#include "Camera.h"
#include "Canvas.h"
#include "ClipPlanes.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/Display/GDisplayManager.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Display/GraphicService.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "GraphUtil/Stages/GStencilData.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "HiddenCategory.h"
#include "ModelLayer.h"
#include "ViewedModel.h"
#include "platform/gdi/RasterImage.h"
#include "platform/gdi/Window.h"
#include "platform/threads/Threads.h"

namespace {

// A COLORREF has blue in its high byte: the sky is red 0xE4, green 0xF0, blue 0xFF.
constexpr COLORREF sky = 0xFFF0E4, paper = 0xFFFFFF;
constexpr XYZ sunlight(-0.48, 0.6, -0.64);  // of length 1

// Darkens each pixel that lies in a shadow once.
struct ShadowStencil : GStencilData {
  ShadowStencil() : GStencilData(StencilOp_Replace, StencilOp_Keep, 0x3F, Stencil_NotEqual, 0x20, 0x1F) {}
};

}

// Plays several roles at once: canvas and viewport for the drawing algorithms, and the drawer that
// the overlays call for their content.
struct ModelPicture::Parts : GOverlayDrawer, Canvas, Viewport {
  Parts(ViewedModel const& model, Camera const& camera, int width, int height, Style style_,
        Arr<double[3]> const& section_)
    : style(style_), section(section_), view(camera), size(0, 0, width, height), window(width, height),
      display(GraphicService::getGraphicService()->createDisplayManager(DisplayManager_ZBuffer)),
      overlays(display ? display->createOverlayManager(size, &window) : nullptr), styles(model.getStyles()),
      canvas(this, display.get(), overlays.get(), /*view=*/nullptr, width, height, /*clip=*/size, CanvasAlgo_View),
      viewport(&canvas, API_ZBuffer, /*view=*/nullptr, this, /*index=*/0),
      opaque(&viewport, model, SL_ModelDefault | SL_AllKinds), shadows(&viewport, model, SL_ModelDefault | SL_Meshes),
      transparent(&viewport, model, SL_ModelTransparent | SL_Meshes | SL_PatternLines),
      numbers(&viewport, model, SL_ModelDefault | SL_AllKinds) {
    canvas.getCanvasInfoFW()->setBkColor(getOverlayBackgroundColor());
    // Without a driver display and overlays stay null. The object can still be built, and redraw()
    // then returns false before it touches them.
    if (overlays) overlays->addModelStaticOverlay(API_ZBuffer, nullptr);
  }

  void redraw(CRect const& area) override {
    overlays->invalidate();
    overlays->validateRect(this, area, false);
    // Set last, so that an exception on the way leaves it false and the waiting redraw() can tell.
    isComplete = true;
  }
  bool redraw() {  // false: as draw
    GIncrementalDrawTask* const task = GIncrementalDrawTask::getGIncrementalDrawTask();
    // A caller on the drawing thread, or one that this thread is waiting for, would wait for
    // itself.
    bool const isBusy = MainThreadInfo::isInDrawingThread() || task->getExecuteInMainThreadFunction();
    if (!display || !display->isHardwareUsable() || isBusy || window.picture.bits.empty()) return false;
    isComplete = false;
    task->requestDrawingInBackgroundThread(this, size, false);
    // Ends as well when the task has no draw data left, so that a request which broke off is
    // reported as false and not waited for.
    while (!isComplete && task->getDrawData()) {
      task->switchToDrawingThreadAndBack();  // other windows may come first
      task->finishCurrentDrawingWithoutInterruptions();
    }
    return isComplete;
  }
  COLORREF getOverlayBackgroundColor() override { return style == Shaded ? sky : paper; }

  // What validateRect asks for. The overlay's context is between drawBegin and drawEnd.
  void drawOverlayContent(GOverlay*, GContext* context, CRect const& area, SiftLayer) override {
    RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(&canvas.getCanvasInfo(), area, &view));
    // Depth is the finer, the farther away it begins. In parallel views it is as fine as it is short: one stray point
    // far away would make everything see-through.
    constexpr double mostDepth = 1e5;  // behind the target
    // The first is in the model's coordinates, for ground and shadows; the second is as seen from
    // the camera, for the depth.
    Outline all, seen;
    // The places of one layer serve for all: the layers show the same model, and invalidate
    // updates them together.
    for (ModelLayer::Place const& place : opaque.getPlaces()) {
      all.addOutline(place.box);
      seen.addOutline(view.findSeen(place.box));
    }
    // With boxes seen from z = -200 to z = -50, farthest becomes 202 and nearest 49.5, a hundredth
    // of room on either side. If something reaches behind the eye, nearest would be negative, and
    // the lower bound takes over: at most 202 / 300, about 0.67. The upper bound of 0.98 *
    // farthest keeps the two apart.
    double const farthest = std::clamp(-1.01 * seen[0].z, 1.0, view.getDistance() + mostDepth);
    double const nearest =
        std::clamp(-0.99 * seen[1].z, std::min(farthest / 300, view.getLeastDepth()), 0.98 * farthest);
    double const low[2] = {-1, -1}, high[2] = {1, 1};
    info->setFrustum(low, high, nearest, farthest);
    // The view's own planes come first: shadows need them.
    Arr<double[3]> planes = view.findPlanes(*context, nearest, farthest);
    for (auto const& entry : section) std::copy_n(entry, 3, *planes.extend());
    view.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
    // A smoothed edge would mix two numbers into a third that belongs to another element: halfway
    // between 2 and 4 lies 3.
    info->setAntialiasing(!isPicking);
    if (isPicking) info->setDrawingAlgorithm(DA_OcclusionCulling);
    SolarCalculatorImpl sun;
    sun.setSunDirection(sunlight);
    info->setSolarInformation(sun);
    info->setShadows(style == Shaded);
    info->setGroundHeight(all[0].z);
    // Light falls 0.64 for each unit of its way. For a model from height 0 to 30 it has to fall
    // 31, which gives 31 / 0.64, about 48.4.
    info->setLightExtrusionRatio((1 + all[1].z - all[0].z) / -sunlight.z);  // to a foot below the ground

    Drawer drawer(&view, context, info.get(), /*occlusionMgr=*/nullptr, /*gpuOcclusionMgr=*/nullptr,
                  /*mfcView=*/nullptr, /*drawFilters=*/{},
                  style == Shaded ? DisplayStyle::ShadingWithEdges : DisplayStyle::HLR, /*clipPlanes=*/{},
                  getOverlayBackgroundColor(), /*blackTextAndLines=*/false, &styles, &units, /*isVHLR=*/false);
    drawer.setHlr(true);                       // with edges
    drawer.setCullBackFaces(section.empty());  // cut open, bodies show their insides
    drawer.setLighting(style == Shaded);

    // In a picture of numbers 0 stands for the background; findNumbers leaves it out.
    context->clearBackground(area, isPicking ? 0 : getOverlayBackgroundColor());
    drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
    drawer.clippingNode()->setModelClipping(!section.empty());  // else only what lies wholly outside is left out
    drawer.drawClippingNode();
    // This layer is separate so that its recordings don't mix with those of the pictures that are
    // shown. It gets no picks either.
    if (isPicking) {
      numbers.drawLayer(&drawer, 0, numbers.getSiftLayer());
    } else {
      drawModel(drawer);
    }
    drawer.drawViewportNodeEnd(GViewportEndRenderNode());
  }

  void drawModel(Drawer& drawer) {
    // While the opaque layer is drawn, the drawer gathers the transparent elements. The
    // transparent layer takes its records from that list, so it can't be drawn first.
    drawer.setFindTransparent(true);
    opaque.drawLayer(&drawer, 0, opaque.getSiftLayer());
    drawer.setFindTransparent(false);
    if (style == Shaded) {
      // Shadows darken what is already in the picture; the transparent elements are blended over
      // the result.
      drawShadows(drawer);
      transparent.drawLayer(&drawer, 0, transparent.getSiftLayer());
    }
  }

  void drawShadows(Drawer& drawer) {
    HiddenCategory const terrain(OST_Topography);  // receives them, and casts none
    // The filter is passed by address and has to outlive the pass; the list is emptied again
    // below, before this method returns.
    drawer.setDrawFilters({&terrain});
    drawer.setDrawingAlgorithm(DA_GroundAndSun);
    shadows.drawLayer(&drawer, 0, shadows.getSiftLayer());
    // The same drawer goes on with the transparent layer, which needs the usual algorithm and no
    // filter.
    drawer.setDrawingAlgorithm(DA_Default);
    drawer.setDrawFilters({});
    drawer.drawColorNode(0, 0.7f);
    // The layer's pass has marked the stencil; the darkening itself happens here, in one go for
    // the entire picture.
    drawer.drawStencilBuffer(ShadowStencil(), false, false, false);
  }

  // The order of the members counts, for they are built in it: overlays need display, size and
  // window, canvas needs overlays, viewport needs canvas, and the layers need viewport.
  Style style;
  Arr<double[3]> section;
  Camera view;
  CRect size;
  CWnd window;
  Owner<GDisplayManager> display;
  Owner<GOverlayManager> overlays;
  StyleSettings const& styles;
  AUnits units;
  GCanvasAlgo canvas;
  GViewportAlgo viewport;
  ModelLayer opaque, shadows, transparent, numbers;
  bool isPicking = false, isComplete = false;
  CBitmap seenNumbers;  // each element in the colour of its number. Empty: something has changed since
  // Two layers are given its address in highlight, so it must stay in one place while they may
  // draw.
  Pick highlighted;
};

namespace {

// The application's side of the drawing thread. One that has a task of its own sets that before its first picture.
class DrawTask : public GIncrementalDrawTask {
public:
  // For a ModelPicture the canvas is its Parts, so this ends in Parts::redraw(area).
  void drawRequest(Canvas* canvas, CRect const& area, bool) override { canvas->redraw(area); }
  void abortAllDrawings(DBView const*) override { GIncrementalDrawTask::abortAllDrawings(); }
  void abortCurrentDrawing(DBView const*) override { GIncrementalDrawTask::abortCurrentDrawing(); }
  void invalidateDrawnCanvases() override {}
  Canvas* findActiveCanvas() override { return nullptr; }
};

}

ModelPicture::ModelPicture(ViewedModel const& model, Camera const& camera, int width, int height, Style style,
                           Arr<double[3]> const& section) {
  // The task is shared by all pictures, hence it is made just once, and one that is already set is
  // kept.
  if (!GIncrementalDrawTask::hasGIncrementalDrawTask()) GIncrementalDrawTask::setGIncrementalDrawTask(new DrawTask);
  m_parts.reset(new Parts(model, camera, width, height, style, section));
}
ModelPicture::~ModelPicture() = default;

bool ModelPicture::draw(ARasterImage* picture) {
  // On failure the caller's picture is left as it was.
  if (!m_parts->redraw()) return false;
  *picture->getBitmap() = m_parts->window.picture;
  return true;
}

void ModelPicture::invalidate(int element) {
  // Each layer has recordings of its own, so one that was left out would go on showing the former
  // element.
  for (ModelLayer* const layer : {&m_parts->opaque, &m_parts->shadows, &m_parts->transparent, &m_parts->numbers})
    layer->update(element);
  m_parts->seenNumbers = CBitmap();
}

int ModelPicture::pick(int x, int y) {
  // Right and bottom are exclusive: pixel (10, 20) becomes {10, 20, 11, 21}, a single pixel with
  // one number at most.
  Arr<int> const found = pick({x, y, x + 1, y + 1});
  return found.empty() ? 0 : found[0];
}

Arr<int> ModelPicture::pick(CRect const& area) {
  CBitmap& seen = m_parts->seenNumbers;
  if (seen.bits.empty()) {
    m_parts->isPicking = true;
    // If the drawing fails, the bitmap stays empty: this question finds nothing, and the next one
    // tries again.
    if (m_parts->redraw()) seen = m_parts->window.picture;
    // Must be reset whether or not the drawing worked, else the next draw would show numbers as
    // colours.
    m_parts->isPicking = false;
  }
  return ModelLayer::findNumbers(seen, area);
}

void ModelPicture::highlight(int element) {
  // Changed in place, since the layers borrow this one object. The picture of numbers stays valid:
  // highlighting doesn't change which element is seen where.
  m_parts->highlighted = element ? Pick(ElementId(element)) : Pick();
  for (ModelLayer* const layer : {&m_parts->opaque, &m_parts->transparent})
    layer->setPicks(element ? Arr<Pick*>{&m_parts->highlighted} : Arr<Pick*>());
}
