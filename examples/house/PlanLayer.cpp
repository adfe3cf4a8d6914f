#include "examples/house/PlanLayer.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Traversal/GStageBase.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "examples/house/House.h"
#include "platform/foundation/Outline.h"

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

Outline2d PlanLayer::findPlace(GView const& view, GRep const* element) {
  constexpr double widestPen = 20;                             // pixels
  Outline page;
  if (!view.getPageOutline(element, &page)) return {-1e30, -1e30, 1e30, 1e30};   // it may be anywhere
  Outline2d place{page[0].x, page[0].y, page[1].x, page[1].y};
  place.addMargin(widestPen / 2);
  return place;
}
Outline2d PlanLayer::getRecordedPlace(GRep const* element) const {
  auto const found = m_recorded.find(element);
  return found == m_recorded.end() ? Outline2d() : found->second.place;
}

GRenderResults PlanLayer::drawLayerImpl(Drawer* drawer, int, SiftLayer layer) {
  Arr<GRepHolder> inArea;
  for (int i = 0; m_area && i < m_records.size(); ++i) {
    Outline2d const place = getRecordedPlace(m_records[i].getGRep());
    if (!place.isNonEmpty() || Outline2d().setToIntersection(place, *m_area)) inArea.append(m_records[i]);
  }
  drawer->setSiftLayer(layer);
  RefPtr<GTraversal> const traversal = createTraversal(drawer, layer);
  drawer->setTraversal(traversal.get());
  GRenderResults const result = createStage(drawer, layer)->drawGReps(drawer, m_area ? inArea : m_records);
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
  return found == m_recorded.end() ? nullptr : found->second.commands.get();
}

GRenderNodeStorageElement* PlanLayer::createStorage(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) {
  Owner<GRenderNodeStorageElement> element(new GRenderNodeStorageElement(getSiftLayer(), DA_Default, API_Gdi, getLayerAlgoType(), ViewDetailLevel::Fine, false,
                                                                         drawer->getTransparent(), drawer->getNonInstanceable(), false));
  element->swap(*storage);                                     // the stage deletes the storage afterwards
  Outline2d const place = findPlace(*drawer->getGView(), record.getGRep());
  std::lock_guard const lock(m_mutex);
  Recorded& recorded = m_recorded[record.getGRep()];
  recorded = {std::move(element), place};
  return recorded.commands.get();
}
