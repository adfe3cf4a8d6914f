#include "PlanPicture.h"
#include "Canvas.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "HiddenCategory.h"
#include "ModelLayer.h"
#include "PlanView.h"
#include "ViewedModel.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include <cmath>

static constexpr Outline2d everywhere{-1e30, -1e30, 1e30, 1e30};

struct PlanPicture::Parts : Canvas, Viewport {
  Parts(ViewedModel const& model, int width_, int height_, double scale, XYZ const& center, double dpi)
    : width(width_), height(height_), margin(int(dpi / 4)), view(width, height, scale, center, dpi),
      styles(model.getStyles()),
      canvas(this, /*display=*/nullptr, /*overlays=*/nullptr, /*view=*/nullptr, width, height,
             /*clip=*/CRect(0, 0, width, height), CanvasAlgo_None),
      viewport(&canvas, API_Gdi, /*view=*/nullptr, this, /*index=*/0), layer(&viewport, model) {
    canvas.getCanvasInfoFW()->setBkColor(0xFFFFFF);
  }
  void redraw(CRect const&) override {}  // plans are drawn at once
  int width, height, margin;             // around the crop region
  bool isParallel = true;
  Outline2d changed = everywhere;  // the area of the page where something has changed since it was drawn
  PlanView view;
  StyleSettings const& styles;
  AUnits units;
  GCanvasAlgo canvas;
  GViewportAlgo viewport;
  ModelLayer layer;
};

PlanPicture::PlanPicture(ViewedModel const& model, int width, int height, double scale, XYZ const& center, double dpi)
  : m_parts(new Parts(model, width, height, scale, center, dpi)) {}
PlanPicture::PlanPicture(PlanPicture&&) noexcept = default;
PlanPicture::~PlanPicture() = default;
void PlanPicture::setPicks(Arr<Pick*> const& picks) { m_parts->layer.setPicks(picks); }
void PlanPicture::setParallel(bool on) { m_parts->isParallel = on; }

void PlanPicture::invalidate(GRep const* element) {
  m_parts->layer.forget(element);
  GView const& view = m_parts->view;
  Outline2d& changed = m_parts->changed;
  Outline place;
  if (element->ignoreBBoxBecauseOfScreenGraphics() || !view.getPageOutline(element, &place)) {
    changed = everywhere;  // nobody knows where it is
    return;
  }
  double const reach = view.getPenReach();
  for (XYZ const& corner : {place[0] - XYZ(reach, reach, 0), place[1] + XYZ(reach, reach, 0)})
    changed.addPoint(corner.data());
}

GRenderResults PlanPicture::draw(ARasterImage* picture) {
  m_parts->changed = everywhere;
  return redraw(picture);
}

GRenderResults PlanPicture::redraw(ARasterImage* picture) {
  auto& [width, height, margin, isParallel, changed, view, styles, units, canvas, viewport, layer] = *m_parts;
  CRect const sheet(0, 0, width, height), cropRegion(margin, margin, width - margin, height - margin);
  Outline2d onPage;
  if (!onPage.setToIntersection(changed, {0, -double(height), double(width), 0})) return GRR_GoOn;
  CRect const area(int(onPage.xMin), int(-onPage.yMax), int(std::ceil(onPage.xMax)), int(std::ceil(-onPage.yMin)));
  CRect visible;
  if (!visible.IntersectRect(area, cropRegion)) return GRR_GoOn;  // around the crop region there is nothing
  GContextStdGdi context(picture);
  context.drawBegin();
  context.clearBackground(area, 0xFFFFFF);

  RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(&canvas.getCanvasInfo(), sheet, &view));
  info->setViewClipRect(visible);
  HiddenCategory const ceilings(OST_Ceilings);
  Drawer drawer(&view, &context, info.get(), /*occlusionMgr=*/nullptr, /*gpuOcclusionMgr=*/nullptr, /*mfcView=*/nullptr,
                /*drawFilters=*/{&ceilings}, DisplayStyle::Wireframe, /*clipPlanes=*/{}, /*bkColor=*/0xFFFFFF,
                /*blackTextAndLines=*/false, &styles, &units, /*isVHLR=*/false);
  drawer.setParallel(isParallel);

  drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
  GRenderResults const result = layer.drawLayer(&drawer, 0, layer.getSiftLayer());
  drawer.drawViewportNodeEnd(GViewportEndRenderNode());
  context.drawEnd();
  if (result == GRR_GoOn) changed = Outline2d();  // not before: an exception may have left the area white
  return result;
}
