#include "examples/house/views/ModelPicture.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/Display/GDisplayManager.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Display/GraphicService.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "GraphUtil/Stages/GStencilData.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/model/PlanStyles.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/Canvas.h"
#include "examples/house/views/ClipPlanes.h"
#include "examples/house/views/HiddenCategory.h"
#include "examples/house/views/ModelLayer.h"
#include "platform/gdi/RasterImage.h"
#include "platform/gdi/Window.h"
#include <mutex>

namespace {

constexpr COLORREF sky = 0xFFF0E4, paper = 0xFFFFFF;

// Darkens each pixel that lies in a shadow once.
struct ShadowStencil : GStencilData {
  ShadowStencil() : GStencilData(StencilOp_Replace, StencilOp_Keep, 0x3F, Stencil_NotEqual, 0x20, 0x1F) {}
};

}

struct ModelPicture::Parts : GOverlayDrawer, Canvas, Viewport {
  Parts(Model const& model, Camera const& camera, int width, int height, Style style_, Arr<double[3]> const& section_)
    : style(style_), section(section_), view(camera), size(0, 0, width, height), window(width, height),
      display(GraphicService::getGraphicService()->createDisplayManager(DisplayManager_ZBuffer)),
      overlays(display->createOverlayManager(size, &window)),
      canvas(this, display.get(), overlays.get(), /*view=*/nullptr, width, height, /*clip=*/size, CanvasAlgo_View),
      viewport(&canvas, API_ZBuffer, /*view=*/nullptr, this, /*index=*/0),
      opaque(&viewport, model, SL_ModelDefault | SL_AllKinds), shadows(&viewport, model, SL_ModelDefault | SL_Meshes),
      transparent(&viewport, model, SL_ModelTransparent | SL_Meshes | SL_PatternLines) {
    canvas.getCanvasInfoFW()->setBkColor(getOverlayBackgroundColor());
    overlays->addModelStaticOverlay(API_ZBuffer, nullptr);
  }

  void redraw(CRect const& area) override { overlays->validateRect(this, area, false); }
  COLORREF getOverlayBackgroundColor() override { return style == Shaded ? sky : paper; }

  // What validateRect asks for. The overlay's context is between drawBegin and drawEnd.
  void drawOverlayContent(GOverlay*, GContext* context, CRect const& area, SiftLayer) override {
    RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(&canvas.getCanvasInfo(), area, &view));
    double const low[2] = {-1, -1}, high[2] = {1, 1}, distance = view.getDistance();
    info->setFrustum(low, high, distance / 10, 4 * distance);
    // The view's own planes come first: shadows need them.
    Arr<double[3]> planes = view.findPlanes(*context, distance / 10, 4 * distance);
    for (auto const& entry : section) std::copy_n(entry, 3, *planes.extend());
    view.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
    info->setAntialiasing(true);
    SolarCalculatorImpl sun;
    sun.setSunDirection(XYZ(-0.5, 0.6, -0.66));
    info->setSolarInformation(sun);
    info->setShadows(style == Shaded);
    info->setGroundHeight(-1);
    info->setLightExtrusionRatio(500);

    Drawer drawer(&view, context, info.get(), /*occlusionMgr=*/nullptr, /*gpuOcclusionMgr=*/nullptr,
                  /*mfcView=*/nullptr, /*drawFilters=*/{},
                  style == Shaded ? DisplayStyle::ShadingWithEdges : DisplayStyle::HLR, /*clipPlanes=*/{},
                  getOverlayBackgroundColor(), /*blackTextAndLines=*/false, &styles, &units, /*isVHLR=*/false);
    drawer.setHlr(true);                       // with edges
    drawer.setCullBackFaces(section.empty());  // cut open, bodies show their insides
    drawer.setLighting(style == Shaded);

    context->clearBackground(area, getOverlayBackgroundColor());
    drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
    drawer.clippingNode()->setModelClipping(!section.empty());  // else only what lies wholly outside is left out
    drawer.drawClippingNode();
    drawer.setFindTransparent(true);
    opaque.drawLayer(&drawer, 0, opaque.getSiftLayer());
    drawer.setFindTransparent(false);
    if (style == Shaded) {
      drawShadows(drawer);
      transparent.drawLayer(&drawer, 0, transparent.getSiftLayer());
    }
    drawer.drawViewportNodeEnd(GViewportEndRenderNode());
  }

  void drawShadows(Drawer& drawer) {
    HiddenCategory const terrain(OST_Topography);  // receives them, and casts none
    drawer.setDrawFilters({&terrain});
    drawer.setDrawingAlgorithm(DA_GroundAndSun);
    shadows.drawLayer(&drawer, 0, shadows.getSiftLayer());
    drawer.setDrawingAlgorithm(DA_Default);
    drawer.setDrawFilters({});
    drawer.drawColorNode(0, 0.7f);
    drawer.drawStencilBuffer(ShadowStencil(), false, false, false);
  }

  Style style;
  Arr<double[3]> section;
  Camera view;
  CRect size;
  CWnd window;
  Owner<GDisplayManager> display;
  Owner<GOverlayManager> overlays;
  StyleSettings styles = makePlanStyles();
  AUnits units;
  GCanvasAlgo canvas;
  GViewportAlgo viewport;
  ModelLayer opaque, shadows, transparent;
};

namespace {

// The application's side of the drawing thread
class DrawTask : public GIncrementalDrawTask {
public:
  void drawRequest(Canvas* canvas, CRect const& area, bool) override { canvas->redraw(area); }
  void abortAllDrawings(DBView const*) override { GIncrementalDrawTask::abortAllDrawings(); }
  void abortCurrentDrawing(DBView const*) override { GIncrementalDrawTask::abortCurrentDrawing(); }
  void invalidateDrawnCanvases() override {}
  Canvas* findActiveCanvas() override { return nullptr; }
};

}

ModelPicture::ModelPicture(Model const& model, Camera const& camera, int width, int height, Style style,
                           Arr<double[3]> const& section) {
  static std::once_flag hasTask;
  std::call_once(hasTask, [] { GIncrementalDrawTask::setGIncrementalDrawTask(new DrawTask); });
  m_parts.reset(new Parts(model, camera, width, height, style, section));
}
ModelPicture::~ModelPicture() = default;

bool ModelPicture::draw(ARasterImage* picture) {
  if (!m_parts->display->isHardwareUsable()) return false;
  GIncrementalDrawTask* const task = GIncrementalDrawTask::getGIncrementalDrawTask();
  task->requestDrawingInBackgroundThread(m_parts.get(), m_parts->size, false);
  task->finishCurrentDrawingWithoutInterruptions();
  *picture->getBitmap() = m_parts->window.picture;
  return true;
}
