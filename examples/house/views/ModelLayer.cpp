#include "ModelLayer.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Stages/GStageOcclusion.h"
#include "ViewTraversal.h"
#include "ViewedModel.h"

namespace {

struct Stages : GStageFactory {
  Owner<GStage> createStage(GLayerAlgo* layer, Drawer* drawer, SiftLayer sift) override {
    if (drawer->getOcclusionCullingMode()) return Owner<GStage>(new GStageOcclusion(layer, sift, /*useIdColors=*/true));
    return Owner<GStage>(new GStageBase(layer, sift));
  }
};
struct Traversals : GTraversalFactory {
  RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return RefPtr<GTraversal>(new ViewTraversal); }
};

}

ModelLayer::ModelLayer(GViewportAlgo* viewport, ViewedModel const& model, SiftLayer layer)
  : GLayerAlgo(viewport, layer), m_model(model) {
  setStageFactory(new Stages);
  setTraversalFactory(new Traversals);
  m_records.reserve(model.numElements());
  for (int i = 1; i <= model.numElements(); ++i) m_records.append(GRepHolder(model.getElement(i), getSiftLayer()));
}

void ModelLayer::forget(GRep const* element) {
  std::size_t const number = std::size_t(element->getTag());
  if (number < m_recorded.size()) m_recorded[number] = Recorded();
}

void ModelLayer::setPicks(Arr<Pick*> const& picks) {
  m_picks = picks;
  m_pickedElements.clear();
  for (Pick const* pick : picks) m_pickedElements.insert(pick->getElemId());
  for (Recorded& recorded : m_recorded) recorded[1] = nullptr;  // with the former picks
}
bool ModelLayer::prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record) {
  bool const isPicked = !m_picks.empty() && m_pickedElements.contains(ElementId(record.getGRep()->getTag()));
  drawer->setDrawPicks(isPicked, HiliteType_Hilite);
  return true;
}

GRenderResults ModelLayer::drawLayerImpl(Drawer* drawer, int, SiftLayer layer) {
  std::array<double, 17> view;
  drawer->getGView()->getLocalToPageTrf().getMatrix(view.data());
  view.back() = drawer->getGlobalToProjScale();
  if (view != m_recordedFor) m_recorded.clear();  // pens and dashes were those of the other view
  m_recordedFor = view;
  m_recorded.resize(std::size_t(m_model.numElements()) + 1);

  drawer->setSiftLayer(layer);
  RefPtr<GTraversal> const traversal = createTraversal(drawer, layer);
  drawer->setTraversal(traversal.get());
  drawer->setPicks(m_picks);
  Arr<GRepHolder>& records = layer & SL_ModelTransparent ? drawer->getTransparentGReps() : m_records;
  GRenderResults const result = createStage(drawer, layer)->drawGReps(drawer, records);
  drawer->setTraversal(nullptr);
  return result;
}

void ModelLayer::drawElement(Drawer* drawer, GRep const* element) const {
  GStyleColorOverrider const color(m_model.getColor(element));
  drawer->pushGStyleOverrider(&color);
  drawer->resetForNewGRep(element, nullptr);
  drawer->getTraversal()->directTraverse(*element);
  drawer->popGStyleOverrider();
}

void ModelLayer::recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) {
  GContext* const picture = drawer->getContext();
  int attributes = drawer->getCacheAttributeType();
  // Flat pictures take no notice of these: without them a recorded line needs two thirds of the room.
  if (drawer->getAPIType() == API_Gdi) attributes &= ~(CacheAttr_ZBuffer | CacheAttr_Material);
  {
    GContextStorage recorder(drawer, storage, GCacheAttributeType(attributes));
    drawer->setContext(&recorder);
    drawElement(drawer, record.getGRep());
  }
  drawer->setContext(picture);
}

GRenderNodeStorageElement const* ModelLayer::getStorage(Drawer*, GRepHolder const& record, SiftLayer, int,
                                                        bool cachePicked) {
  return m_recorded[std::size_t(record.getGRep()->getTag())][cachePicked].get();
}

GRenderNodeStorageElement* ModelLayer::createStorage(Drawer* drawer, GRepHolder const& record,
                                                     GRenderNodeStorage* storage) {
  Owner<GRenderNodeStorageElement> element(new GRenderNodeStorageElement(
      getSiftLayer(), drawer->getDrawingAlgorithm(), drawer->getAPIType(), getLayerAlgoType(), ViewDetailLevel::Fine,
      /*flag=*/false, drawer->getTransparent(), drawer->getNonInstanceable(), /*notReusable=*/false));
  element->swap(*storage);  // the stage deletes the storage afterwards
  Owner<GRenderNodeStorageElement>& commands =
      m_recorded[std::size_t(record.getGRep()->getTag())][drawer->getDrawPicks()];
  commands = std::move(element);
  return commands.get();
}
