/*
 * Makes the state that the drawers of one draw share, either fresh or as a copy of another. The
 * copying constructor runs through the rows of DrawerFields.def and takes over those whose mark is
 * high enough for the kind of copy. A private copy then gets attributes, view settings and a view
 * of its own, so that a worker doesn't write to those of its source.
 */
#include "GraphUtil/Drawer/DrawerSharedData.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Drawer/DrawFilter.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Traversal/GTraversal.h"

namespace {

// The order counts, since rows are compared by >=: a row marked Workers (1) reaches a private copy
// (1 >= 1), but not the copy for a linked document (1 >= 2 fails).
enum Copies { Nobody, Workers, Everybody };  // as in DrawerFields.def

template<class T> void take(T& to, T const& from) { to = from; }
void take(Owner<DrawFilter>& to, Owner<DrawFilter> const& from) { to = from ? from->clone() : nullptr; }
void take(Owner<GFilterTestData>& to, Owner<GFilterTestData> const& from) { to = from ? from->copy() : nullptr; }
void take(OwnerArr<DrawFilter>& to, OwnerArr<DrawFilter> const& from) {
  to.resize(from.size());
  for (int i = 0; i < from.size(); ++i) take(to[i], from[i]);
}
void take(GStyleInfoCache& to, GStyleInfoCache const& from) { to.setCategoryTable(from.getCategoryTable()); }

}

DrawerSharedData::DrawerSharedData()
  : viewDrawInfo(new GViewDrawInfo), clusterDrawInfo(new GClusterDrawInfo), attributes(new GContextInfoZBuffer) {}
DrawerSharedData::~DrawerSharedData() = default;

DrawerSharedData::DrawerSharedData(DrawerSharedData* from, bool privateCopy) : source(from) {
  Copies const copies = privateCopy ? Workers : Everybody;
#define DRAW_VALUE(Type, Name, start, copiedBy) \
  if (copiedBy >= copies) m_##Name = from->m_##Name;
#define DRAW_SWITCH(Name, start, copiedBy) \
  if (copiedBy >= copies) m_##Name = from->m_##Name;
#define DRAW_PART(Type, name, copiedBy) \
  if (copiedBy >= copies) take(name, from->name);
#include "GraphUtil/Drawer/DrawerFields.def"
  if (!clusterDrawInfo) clusterDrawInfo = new GClusterDrawInfo;
  if (!privateCopy) return;

  m_RunInMultiThreading = true;
  drawingThreadsContext = context;
  traversal = nullptr;
  attributes = new GContextInfoZBuffer(*attributes);
  gfx::ViewDrawSettings const& settings = *viewDrawInfo;
  viewDrawInfo = new GViewDrawInfo(settings);
  // ownedGView keeps the copy alive; gView merely points to it.
  if (gView) gView = (ownedGView = new GView(*gView), ownedGView.get());
}
