#include "PlanPicture.h"
#include "Canvas.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Picking/Pick.h"
#include "HiddenCategory.h"
#include "ModelLayer.h"
#include "PlanView.h"
#include "ViewedModel.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include <cmath>
#include <set>

static constexpr Outline2d everywhere{-1e30, -1e30, 1e30, 1e30};

struct PlanPicture::Parts : Canvas, Viewport {
  Parts(ViewedModel const& model, int width_, int height_, double scale, XYZ const& center, double dpi)
    : width(width_), height(height_), margin(int(dpi / 4)), view(width, height, scale, center, dpi),
      styles(model.getStyles()),
      canvas(this, /*display=*/nullptr, /*overlays=*/nullptr, /*view=*/nullptr, width, height,
             /*clip=*/CRect(0, 0, width, height), CanvasAlgo_None),
      viewport(&canvas, API_Gdi, /*view=*/nullptr, this, /*index=*/0), layer(&viewport, model), picked{model, {}} {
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
  std::unique_ptr<ModelLayer> numbers;  // to pick in: from the first question on

  struct {
    ViewedModel const& model;
    std::set<int> numbers;
  } picked;

  CRect getCropRegion() const { return {margin, margin, width - margin, height - margin}; }  // around it is nothing
  void redrawPlaceOf(GRep const& element) {
    Outline place;
    if (element.ignoreBBoxBecauseOfScreenGraphics() || !view.getPageOutline(&element, &place)) {
      changed = everywhere;  // nobody knows where it is
      return;
    }
    double const reach = view.getPenReach();
    for (XYZ const& corner : {place[0] - XYZ(reach, reach, 0), place[1] + XYZ(reach, reach, 0)})
      changed.addPoint(corner.data());
  }
  GRenderResults drawLayer(GContext* context, CRect const& visible, ModelLayer& shown) {
    RefPtr<GContextViewportInfo> const info(
        new GContextViewportInfo(&canvas.getCanvasInfo(), CRect(0, 0, width, height), &view));
    info->setViewClipRect(visible);
    if (&shown == numbers.get()) info->setDrawingAlgorithm(DA_OcclusionCulling);
    HiddenCategory const ceilings(OST_Ceilings);
    Drawer drawer(&view, context, info.get(), /*occlusionMgr=*/nullptr, /*gpuOcclusionMgr=*/nullptr,
                  /*mfcView=*/nullptr, /*drawFilters=*/{&ceilings}, DisplayStyle::Wireframe, /*clipPlanes=*/{},
                  /*bkColor=*/0xFFFFFF, /*blackTextAndLines=*/false, &styles, &units, /*isVHLR=*/false);
    drawer.setParallel(isParallel);

    drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
    GRenderResults const result = shown.drawLayer(&drawer, 0, shown.getSiftLayer());
    drawer.drawViewportNodeEnd(GViewportEndRenderNode());
    return result;
  }
};

PlanPicture::PlanPicture(ViewedModel const& model, int width, int height, double scale, XYZ const& center, double dpi)
  : m_parts(new Parts(model, width, height, scale, center, dpi)) {}
PlanPicture::PlanPicture(PlanPicture&&) noexcept = default;
PlanPicture::~PlanPicture() = default;
void PlanPicture::setParallel(bool on) { m_parts->isParallel = on; }

void PlanPicture::setPicks(Arr<Pick*> const& picks) {
  auto& [model, numbers] = m_parts->picked;
  std::set<int> next;
  for (Pick const* pick : picks) next.insert(pick->getElemId().asInteger());
  for (std::set<int> const& elements : {numbers, next})
    for (int const number : elements)
      if (number >= 1 && number <= model.numElements() && model.getElement(number))
        m_parts->redrawPlaceOf(*model.getElement(number));
  numbers = next;
  m_parts->layer.setPicks(picks);
}

void PlanPicture::invalidate(GRep const* element) {
  m_parts->layer.forget(element);
  if (m_parts->numbers) m_parts->numbers->forget(element);
  m_parts->redrawPlaceOf(*element);
}

GRenderResults PlanPicture::draw(ARasterImage* picture) {
  m_parts->changed = everywhere;
  return redraw(picture);
}

GRenderResults PlanPicture::redraw(ARasterImage* picture) {
  Outline2d& changed = m_parts->changed;
  Outline2d onPage;
  if (!onPage.setToIntersection(changed, {0, -double(m_parts->height), double(m_parts->width), 0})) return GRR_GoOn;
  CRect const area(int(onPage.xMin), int(-onPage.yMax), int(std::ceil(onPage.xMax)), int(std::ceil(-onPage.yMin)));
  CRect visible;
  if (!visible.IntersectRect(area, m_parts->getCropRegion())) return GRR_GoOn;
  GContextStdGdi context(picture);
  context.drawBegin();
  context.clearBackground(area, 0xFFFFFF);
  GRenderResults const result = m_parts->drawLayer(&context, visible, m_parts->layer);
  context.drawEnd();
  if (result == GRR_GoOn) changed = Outline2d();  // not before: an exception may have left the area white
  return result;
}

Arr<int> PlanPicture::pick(CRect const& area) {
  CRect seen;
  if (!seen.IntersectRect(area, m_parts->getCropRegion())) return {};
  if (!m_parts->numbers) m_parts->numbers = std::make_unique<ModelLayer>(&m_parts->viewport, m_parts->picked.model);
  ARasterImage picture(m_parts->width, m_parts->height);
  GContextStdGdi context(&picture);
  context.drawBegin();
  context.clearBackground(seen, 0);
  m_parts->drawLayer(&context, seen, *m_parts->numbers);
  context.drawEnd();
  return m_parts->numbers->findNumbers(*picture.getBitmap(), seen);
}
