/*
 * Stands in where a layer is needed but its work isn't: drawing reports that it may go on,
 * recording does nothing, and there is no storage, neither when an existing one is asked for nor
 * when one is to be created. By default it has no viewport.
 */
#pragma once
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Stages/GStage.h"
#include "GraphUtil/Traversal/GTraversal.h"

// The least that a layer must have: it draws and keeps nothing.
class TestLayer : public GLayerAlgo {
public:
  explicit TestLayer(GViewportAlgo* viewport = nullptr, SiftLayer layer = SL_ModelDefault | SL_AllKinds)
    : GLayerAlgo(viewport, layer) {}
  GRenderResults drawLayerImpl(Drawer*, int, SiftLayer) override { return GRR_GoOn; }
  void recordGRep(Drawer*, GRepHolder const&, GRenderNodeStorage*) override {}
  GRenderNodeStorageElement const* getStorage(Drawer*, GRepHolder const&, SiftLayer, int, bool) override {
    return nullptr;
  }
  GRenderNodeStorageElement* createStorage(Drawer*, GRepHolder const&, GRenderNodeStorage*) override { return nullptr; }
};
