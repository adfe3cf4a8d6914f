#pragma once
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"
#include "GraphUtil/Contexts/ReturnAfterException.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "GraphUtil/Traversal/GTraversal.h"
#include "GraphUtil/Views/GView.h"

// What the operations of traversals have in common. Most of it is opened for a node, and closes when the node is done.
// For source files of traversals.
namespace gfx {

// The drawer of a node. Also becomes the current one of a traversal that the draw itself doesn't know.
class NodeDrawer : public Drawer {
public:
  // tags: as the drawer has them
  NodeDrawer(GTraversal& traversal, GNode const* node, int numTags = 0, int const* tags = nullptr)
    : Drawer(traversal.getDrawer(), node, numTags, tags), m_traversal(traversal),
      m_previous(traversal.setDrawer(this)) {}
  ~NodeDrawer() { m_traversal.setDrawer(m_previous); }
private:
  GTraversal& m_traversal;
  Drawer* m_previous;
};

// A colour that overrides all others until the end of the block
class OverridingColor {
public:
  OverridingColor(Drawer& drawer, COLORREF color) : m_drawer(drawer), m_overrider(color) {
    drawer.pushGStyleOverrider(&m_overrider);
  }
  ~OverridingColor() { m_drawer.popGStyleOverrider(); }
  OverridingColor(OverridingColor const&) = delete;
private:
  Drawer& m_drawer;
  GStyleColorOverrider const m_overrider;
};

// A pair of commands around others. The first is gone as soon as it is sent, with whatever the context has hung on it.
// The second may throw: that of an array draws all of it. After an exception it isn't sent.
template<class End> class [[nodiscard]] Bracket {
public:
  Bracket(Drawer& drawer, GRenderNode const& begin, bool isWanted = true)
    : m_drawer(drawer), m_isWanted(isWanted), m_back(drawer) {
    if (isWanted) drawer.drawRenderNode(begin);
  }
  ~Bracket() noexcept(false) {
    if (m_isWanted && !m_back.isUnderWay()) m_drawer.drawRenderNode(End());
  }
  Bracket(Bracket const&) = delete;
private:
  Drawer& m_drawer;
  bool const m_isWanted;
  ReturnAfterException const m_back;
};

// Where something stands. Made before the commands that move there.
struct Placement {
  Placement(Drawer& drawer, Trf const& trf, bool mayScale = false)
    : trf(trf), isValid(GView::validateTrf(trf, mayScale, &scale, &isMirrored)),
      movesView(drawer.getDirectTraverse() && !drawer.getContext()->getGeomContext()->getSaving()) {}
  Trf const& trf;
  double scale = 1;
  bool isMirrored = false;
  bool isValid;    // it only turns, moves, mirrors, and perhaps scales. If not, it is drawn all the same
  bool movesView;  // the commands are drawn at once and move the view, too. Those inside an array wait for its end
};

// The same for the context ...
class [[nodiscard]] MatrixGroup {
public:
  MatrixGroup(Drawer& drawer, Placement const& placement)
    : m_drawer(drawer), m_isMirrored(placement.isMirrored), m_back(drawer) {
    drawer.drawMatrixGroupNodeBegin(GMatrixGroupRenderNode(&placement.trf, placement.scale, m_isMirrored),
                                    m_isMirrored);
  }
  ~MatrixGroup() noexcept(false) {
    if (!m_back.isUnderWay()) m_drawer.drawMatrixGroupNodeEnd(GMatrixGroupEndRenderNode(m_isMirrored), m_isMirrored);
  }
  MatrixGroup(MatrixGroup const&) = delete;
private:
  Drawer& m_drawer;
  bool m_isMirrored;
  ReturnAfterException const m_back;
};

// ... and for the view.
class [[nodiscard]] LocalTrf {
public:
  LocalTrf(Drawer& drawer, Placement const& placement, ScaleControl control = ScaleControl_Model)
    : m_isMirrored(placement.isMirrored) {
    if (placement.movesView) return;
    m_view = drawer.getGView();
    m_view->pushLocalTrf(placement.trf, placement.scale, m_isMirrored, control);
  }
  ~LocalTrf() {
    if (m_view) m_view->popLocalTrf(m_isMirrored);
  }
  LocalTrf(LocalTrf const&) = delete;
private:
  GView* m_view = nullptr;
  bool m_isMirrored;
};

// The faces of an edge, by which picks may name it too: tags for its drawer. An edge without a tag goes by the greater
// one: Pick::pushGNode
struct FaceTags {
  explicit FaceTags(GEdge const& edge) {
    for (int const side : {0, 1})
      if (GFace const* const face = edge.getFace(side); face && face->getTag() >= 0) tags[count++] = face->getTag();
    if (count == 2 && tags[0] < tags[1]) std::swap(tags[0], tags[1]);
  }
  int tags[2];
  int count = 0;
};

// Lines that may be retouched: calls draw(gStyle, range) for each stretch. range: two parameters, or null for the whole
// line.
template<class Draw>
void forEachStretch(Drawer const& drawer, ElementId gStyle, RetouchTableRec const* record, Draw const& draw) {
  int const numBreaks = record ? record->numBreaks() : 0;
  if (numBreaks == 0) return draw(gStyle, nullptr);
  bool const needsStyle = drawer.getIsVHLR() && !drawer.getUsePaperSpaceVhlr();
  for (int i = -1; i < numBreaks; ++i) {
    double range[2];
    record->getSegment(i, &gStyle, &range[0], &range[1]);
    if (gStyle.isValid() || !needsStyle) draw(gStyle, range);
  }
}

// Only those that the present pass shows
template<class Draw>
void drawRetouched(Drawer const& drawer, ElementId gStyle, RetouchTableRec const* record, Draw const& draw) {
  forEachStretch(drawer, gStyle, record, [&](ElementId style, double const* range) {
    if (!drawer.dontDraw(style)) draw(style, range);
  });
}

}
