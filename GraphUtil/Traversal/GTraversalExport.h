#pragma once
#include "GraphUtil/Traversal/GTraversalBase.h"

// Draws for exporters: without what only makes sense on a screen, such as controls, bitmaps and the marks of viewports.
// Meshes and faces come with their colours and materials; those turned away from the view only when the drawer's
// CullBackFaces is off.
//
// fullDraw: also edges, and what is placed on the screen; but not in what traverse is called for, and below it.
class GTraversalExport : public GVisitorOf<GTraversalExport, GTraversalBase> {
public:
  explicit GTraversalExport(bool fullDraw = false) : m_fullDraw(fullDraw) {}

#define EXPORT_Same(Class)
#define EXPORT_Own(Class) void draw##Class(Class const& node) override;
#define EXPORT_Nothing(Class) \
  void draw##Class(Class const& node) override {}
#define EXPORT_Full(Class)                             \
  void draw##Class(Class const& node) override {       \
    if (m_fullDraw) GTraversalBase::draw##Class(node); \
  }
#define DRAWING_OPERATION(way, Class, counts, layers, exported) EXPORT_##exported(Class)
#include "GraphUtil/Traversal/DrawingOperations.def"
#undef EXPORT_Same
#undef EXPORT_Own
#undef EXPORT_Nothing
#undef EXPORT_Full

protected:
  GTraversalExport(GTraversalBase const& parent, GNode const& node) : GVisitorOf(parent, node) {}
private:
  friend class GVisitorOf<GTraversalExport, GTraversalBase>;
  bool m_fullDraw = false;
};
