#include "examples/house/PlanLayer.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Traversal/GStageBase.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "examples/house/House.h"

namespace {

struct Stages : GStageFactory {
  Owner<GStage> createStage(GLayerAlgo* layer, Drawer*, SiftLayer sift) override { return Owner<GStage>(new GStageBase(layer, sift)); }
};
struct Traversals : GTraversalFactory {
  RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return RefPtr<GTraversal>(new GTraversalExport(true)); }
};

}

PlanLayer::PlanLayer(GViewportAlgo* viewport, Model const& model) : GLayerAlgo(viewport, SL_ModelDefault | SL_AllKinds), m_model(model) {
  setStageFactory(new Stages);
  setTraversalFactory(new Traversals);
  for (GElement const* element : model.getElements()) m_records.append(GRepHolder(element, getSiftLayer()));
}

GRenderResults PlanLayer::drawLayerImpl(Drawer* drawer, int, SiftLayer layer) {
  drawer->setSiftLayer(layer);
  RefPtr<GTraversal> const traversal = createTraversal(drawer, layer);
  drawer->setTraversal(traversal.get());
  GRenderResults const result = createStage(drawer, layer)->drawGReps(drawer, m_records);
  drawer->setTraversal(nullptr);
  return result;
}

void PlanLayer::drawElement(Drawer* drawer, GRep const* element) const {
  GStyleColorOverrider const color(m_model.getColor(element));
  drawer->pushGStyleOverrider(&color);
  drawer->resetForNewGRep(element, nullptr);
  drawer->getTraversal()->directTraverse(*element);
  drawer->popGStyleOverrider();
}

void PlanLayer::recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) {
  GContext* const picture = drawer->getContext();
  {
    GContextStorage recorder(drawer, storage, drawer->getCacheAttributeType());
    drawer->setContext(&recorder);
    drawElement(drawer, record.getGRep());
  }
  drawer->setContext(picture);
}

GRenderNodeStorageElement const* PlanLayer::getStorage(Drawer*, GRepHolder const& record, SiftLayer, int, bool) {
  std::lock_guard const lock(m_mutex);
  auto const found = m_recorded.find(record.getGRep());
  return found == m_recorded.end() ? nullptr : found->second.get();
}

GRenderNodeStorageElement* PlanLayer::createStorage(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) {
  Owner<GRenderNodeStorageElement> element(new GRenderNodeStorageElement(getSiftLayer(), DA_Default, API_Gdi, getLayerAlgoType(), ViewDetailLevel::Fine, false,
                                                                         drawer->getTransparent(), drawer->getNonInstanceable(), false));
  element->swap(*storage);                                     // the stage deletes the storage afterwards
  std::lock_guard const lock(m_mutex);
  return (m_recorded[record.getGRep()] = std::move(element)).get();
}
