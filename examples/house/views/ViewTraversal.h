#pragma once
#include "GNodes/Faces/GFace.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Traversal/GTraversalBase.h"

// Walks through an element and draws all that views show. How faces are drawn depends on the context.
class ViewTraversal : public GVisitorOf<ViewTraversal, GTraversalBase> {
public:
  ViewTraversal() = default;
  ViewTraversal(GTraversalBase const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  void drawGFace(GFace const& face) override {
    if (!GFace::isFaceVisible(&face)) return;
    Drawer drawer(getDrawer(), &face);
    if (drawer.skipGNodeByPick()) return;
    drawer.adjustPen();
    switch (drawer.getAPIType()) {
    case API_ZBuffer: return drawGFaceZBuffer(face);
    case API_Vhlr: return drawGFaceVhlr(face);
    default: drawGFaceGdi(face);
    }
  }
  void drawGFilling(GFilling const&) override {}  // their faces draw them
  // What add-ins draw comes here. An application that has some overrides drawGDirectContext3D.
  void drawGNode(GNode const& node) override {
    if (auto const* const addIn = dynamic_cast<GDirectContext3D const*>(&node)) drawGDirectContext3D(*addIn);
  }
};
