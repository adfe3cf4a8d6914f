#pragma once
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include <mutex>
#include <unordered_map>

class Model;

// The elements of a model, and what was recorded of them. Several threads record at once.
class PlanLayer : public GLayerAlgo {
public:
  PlanLayer(GViewportAlgo* viewport, Model const& model);
  void forget(GRep const* element) { m_recorded.erase(element); }                // it is recorded anew

  GRenderResults drawLayerImpl(Drawer* drawer, int n, SiftLayer layer) override;
  void recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override;
  GRenderNodeStorageElement const* getStorage(Drawer* drawer, GRepHolder const& record, SiftLayer layer, int kind, bool cachePicked) override;
  GRenderNodeStorageElement* createStorage(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override;
  GRenderNodeStorageSymbolMap* getOptimizationData(Drawer*) override { return &m_symbols; }   // symbols are recorded once for all their instances

protected:
  void drawElement(Drawer* drawer, GRep const* element) const;
  Arr<GRepHolder> m_records;

private:
  Model const& m_model;
  GRenderNodeStorageSymbolMap m_symbols;                       // outlives the recordings
  std::unordered_map<GRep const*, Owner<GRenderNodeStorageElement>> m_recorded;
  std::mutex m_mutex;                                          // guards m_recorded
};
