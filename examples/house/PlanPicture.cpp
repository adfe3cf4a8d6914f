#include "examples/house/PlanPicture.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/Drawer/DrawFilter.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Traversal/GStageBase.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "examples/house/House.h"
#include "examples/house/PlanStyles.h"
#include "platform/gdi/RasterImage.h"
#include <mutex>
#include <unordered_map>

namespace {

constexpr double pixelsPerInch = 96, pixelsPerFoot = 12 * pixelsPerInch;         // of the sheet
constexpr int margin = 24;                                                       // pixels around the crop region
constexpr SiftLayer planLayer = SL_ModelDefault | SL_AllKinds;

// Looks down on the model. The page counts in pixels; its upper left corner is the origin, and y points upwards.
class PlanView : public GView {
public:
  PlanView(int width, int height, double scale, XYZ const& centre) {
    setProjectionMethodType(Projection_Parallel);
    viewParameters().setGlobalToViewFrameParams(Trf(), 1 / scale);
    XYZ const corner(width / 2 - centre.x * pixelsPerFoot / scale, -height / 2 - centre.y * pixelsPerFoot / scale, 0);
    viewParameters().setProjToPageTrf(Trf({pixelsPerFoot, 0, 0}, {0, pixelsPerFoot, 0}, {0, 0, pixelsPerFoot}, corner));
    viewParameters().setProjToPageScale(pixelsPerFoot);
    setPageToMMScale(25.4 / pixelsPerInch);
    double const low[3] = {0, -double(height), 0}, high[3] = {double(width), 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};

// A plan doesn't show ceilings.
class HiddenCategories : public DrawFilter {
public:
  bool allowGNode(GNode const* node, DBView const*) const override { return node->getGStyleId() != styleOf(OST_Ceilings); }
  Owner<DrawFilter> clone() const override { return Owner<DrawFilter>(new HiddenCategories); }
};

// The model's elements, and what was recorded of them. Several threads record at once.
class PlanLayer : public GLayerAlgo {
public:
  PlanLayer(GViewportAlgo* viewport, Model const& model) : GLayerAlgo(viewport, planLayer), m_model(model) {
    setStageFactory(new Stages);
    setTraversalFactory(new Traversals);
    for (GElement const* element : model.getElements()) m_records.append(GRepHolder(element, planLayer));
  }
  void forget(GRep const* element) { m_recorded.erase(element); }

  GRenderResults drawLayerImpl(Drawer* drawer, int, SiftLayer layer) override {
    drawer->setSiftLayer(layer);
    RefPtr<GTraversal> const traversal = createTraversal(drawer, layer);
    drawer->setTraversal(traversal.get());
    GRenderResults const result = createStage(drawer, layer)->drawGReps(drawer, m_records);
    drawer->setTraversal(nullptr);
    return result;
  }
  void recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override {
    GContext* const picture = drawer->getContext();
    {
      GContextStorage recorder(drawer, storage, drawer->getCacheAttributeType());
      drawer->setContext(&recorder);
      GStyleColorOverrider const color(m_model.getColor(record.getGRep()));
      drawer->pushGStyleOverrider(&color);
      drawer->resetForNewGRep(record.getGRep(), nullptr);
      drawer->getTraversal()->directTraverse(*record.getGRep());
      drawer->popGStyleOverrider();
    }
    drawer->setContext(picture);
  }
  GRenderNodeStorageElement const* getStorage(Drawer*, GRepHolder const& record, SiftLayer, int, bool) override {
    std::lock_guard const lock(m_mutex);
    auto const found = m_recorded.find(record.getGRep());
    return found == m_recorded.end() ? nullptr : found->second.get();
  }
  GRenderNodeStorageElement* createStorage(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override {
    Owner<GRenderNodeStorageElement> element(new GRenderNodeStorageElement(getSiftLayer(), DA_Default, API_Gdi, getLayerAlgoType(), ViewDetailLevel::Fine, false,
                                                                           drawer->getTransparent(), drawer->getNonInstanceable(), false));
    element->swap(*storage);                                   // the stage deletes the storage afterwards
    std::lock_guard const lock(m_mutex);
    return (m_recorded[record.getGRep()] = std::move(element)).get();
  }
  GRenderNodeStorageSymbolMap* getOptimizationData(Drawer*) override { return &m_symbols; }   // symbols are recorded once for all their instances

private:
  struct Stages : GStageFactory {
    Owner<GStage> createStage(GLayerAlgo* layer, Drawer*, SiftLayer sift) override { return Owner<GStage>(new GStageBase(layer, sift)); }
  };
  struct Traversals : GTraversalFactory {
    RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return RefPtr<GTraversal>(new GTraversalExport(true)); }
  };
  Model const& m_model;
  Arr<GRepHolder> m_records;
  GRenderNodeStorageSymbolMap m_symbols;                       // outlives the recordings
  std::unordered_map<GRep const*, Owner<GRenderNodeStorageElement>> m_recorded;
  std::mutex m_mutex;                                          // guards m_recorded
};

}

struct PlanPicture::Parts {
  Parts(Model const& model, int width_, int height_, double scale, XYZ const& centre)
    : width(width_), height(height_), view(width, height, scale, centre),
      canvas(reinterpret_cast<Canvas*>(this), nullptr, nullptr, nullptr, width, height, CRect(0, 0, width, height), CanvasAlgo_None),
      viewport(&canvas, API_Gdi, nullptr, reinterpret_cast<Viewport*>(this), 0), layer(&viewport, model) {
    canvas.getCanvasInfoFW()->setBkColor(0xFFFFFF);
  }
  int width, height;
  bool isParallel = true;
  PlanView view;
  StyleSettings styles = makePlanStyles();
  AUnits units;
  GCanvasAlgo canvas;                                          // the application's own canvas and viewport are only names to the library
  GViewportAlgo viewport;
  PlanLayer layer;
};

PlanPicture::PlanPicture(Model const& model, int width, int height, double scale, XYZ const& centre)
  : m_parts(new Parts(model, width, height, scale, centre)) {}
PlanPicture::PlanPicture(PlanPicture&&) noexcept = default;
PlanPicture::~PlanPicture() = default;
void PlanPicture::elementChanged(GRep const* element) { m_parts->layer.forget(element); }
void PlanPicture::setParallel(bool on) { m_parts->isParallel = on; }

GRenderResults PlanPicture::draw(ARasterImage* picture) {
  auto& [width, height, isParallel, view, styles, units, canvas, viewport, layer] = *m_parts;
  CRect const sheet(0, 0, width, height), cropRegion(margin, margin, width - margin, height - margin);
  GContextStdGdi context(picture);
  context.setViewRect(width, height);
  context.drawBegin();
  context.clearBackground(sheet, 0xFFFFFF);

  RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(&canvas.getCanvasInfo(), sheet, &view));
  info->setViewClipRect(cropRegion);
  HiddenCategories const hidden;
  Drawer drawer(&view, &context, info.get(), nullptr, nullptr, nullptr, {&hidden}, DisplayStyle::Wireframe, {}, 0xFFFFFF, false, &styles, &units, false);
  drawer.setParallel(isParallel);
  drawer.setGLineDrawingAlgorithm(new GLineDrawingAlgorithmRegular);
  drawer.acquireGFilterTestData(Owner<GFilterTestData>(new GFilterTestData(VT_Plan, nullptr, nullptr, false, ViewDetailLevel::Fine, nullptr, &styles)));

  drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
  GRenderResults const result = layer.drawLayer(&drawer, 0, planLayer);
  drawer.drawViewportNodeEnd(GViewportEndRenderNode());
  context.drawEnd();
  return result;
}
