/*
 * Draws the visible faces of bodies in the way that suits the drawer's API, and leaves out
 * fillings.
 */
#pragma once
#include "GNodes/Faces/GFace.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Traversal/GTraversalBase.h"

// What an application writes to draw bodies
class BodyTraversal : public GVisitorOf<BodyTraversal, GTraversalBase> {
public:
  BodyTraversal() = default;
  BodyTraversal(GTraversalBase const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  void drawGFace(GFace const& face) override {
    if (!GFace::isFaceVisible(&face)) return;
    Drawer drawer(getDrawer(), &face);
    if (drawer.skipGNodeByPick()) return;
    // Comes after the pick check, so a skipped face leaves the pen alone, and before either way of
    // drawing.
    drawer.adjustPen();
    if (drawer.getAPIType() == API_ZBuffer) drawGFaceZBuffer(face);
    else drawGFaceGdi(face);
  }
  void drawGFilling(GFilling const&) override {}
};
