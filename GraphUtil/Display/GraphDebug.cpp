/*
 * Shows single nodes, curves, edges, boxes and axes through one drawing function that the
 * application registers. The calls lead to dbgDrawGNode, which sorts the node: refused, copied as
 * lines, handed on as it is, or put into temporary graphics. The points and lines made here on the
 * stack take that last way. s_draw is the state they share, so nothing appears before
 * setDebugDrawing was called. Several helpers fold the other error codes into 1.
 */
#include "GraphUtil/Display/GraphDebug.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline.h"
#include <utility>

namespace {

// Constant initialisation sets it before any constructor of a static object runs, so a drawing
// registered that early isn't overwritten.
constinit gfx::DebugDrawing s_draw = nullptr;

// Puts the node into graphics of its own for one draw.
int drawAlone(GNode* node) {
  GRep graphics;
  graphics.attachSubNode(node, -1);
  // Takes the node out again on return and on an exception alike. Declared after graphics, it is
  // destroyed first; otherwise graphics would delete a node that belongs to the caller.
  struct GiveBack {
    GRep& graphics;
    GNode* node;
    ~GiveBack() { graphics.detachSubNode(node).release(); }
  } const giveBack{graphics, node};
  return s_draw(&graphics);
}

void appendCopy(GEdge const& edge, GRep& graphics) {
  Arr<double[3]> points;
  edge.evaluatePnts(&points);
  if (points.size() < 2) return;
  auto* const line = new GPolyLine;
  line->setCoord(points);
  graphics.attachSubNode(line, graphics.numSubNodes());
}

int appendCopy(GEdgeLoop const& loop, GRep& graphics) {
  GFace const* const face = loop.getFace();
  if (!face) {
    dbgWarn(8, "GraphUtil/GraphDebug", "Invalid input for attachGEdgeLoopCopy: GEdgeLoop has no face.");
    return 5;
  }
  if (loop.isEmpty()) return 0;
  // In a closed loop the end of the last edge is the start of the first, so three edges give three
  // points. An open loop has its start marked too and gets four.
  bool marksStart = loop.isOpen();
  for (ConstGEdgeIter it(&loop); !it.isDone(); it.increment()) {
    GEdge const& edge = *it.data();
    appendCopy(edge, graphics);
    for (bool const atEnd : {false, true}) {
      if (!atEnd && !std::exchange(marksStart, false)) continue;
      double point[3];
      // On a flipped edge the loop runs against the edge's own direction, so its end there is the
      // edge's start: true != true asks for false.
      if (edge.evalXyz(atEnd != edge.isFlippedOnFace(face), point) != ErrNone) {
        dbgWarn(8, "GraphUtil/GraphDebug", "Edge::evalxyz failed in attachGEdgeLoopCopy.");
        return 1;
      }
      graphics.attachSubNode(new GPoint(point), graphics.numSubNodes());
    }
  }
  return 0;
}

// Bodies aren't drawn without their neighbours, so their parts are shown as lines.
int drawBoundary(GNode const& node) {
  GRep graphics;
  if (auto const* const edge = dynamic_cast<GEdge const*>(&node)) {
    appendCopy(*edge, graphics);
  } else if (auto const* const loop = dynamic_cast<GEdgeLoop const*>(&node)) {
    if (int const failed = appendCopy(*loop, graphics)) return failed;
  } else {
    // The cast isn't checked; it relies on dbgDrawGNode letting in nothing but edge types and
    // faces.
    auto const& face = static_cast<GFace const&>(node);
    // Drawing waits until all loops are copied, so a loop that fails leaves nothing half drawn.
    for (GEdgeLoop const* loop = face.getFirstLoop(); loop; loop = loop->getNextLoop())
      if (int const failed = appendCopy(*loop, graphics)) return failed;
  }
  return s_draw(&graphics);
}

}

gfx::DebugDrawing gfx::setDebugDrawing(DebugDrawing draw) { return std::exchange(s_draw, draw); }

int dbgDrawGNode(GNode const* node) {
  if (!node) return 5;
  GNodeType const type = node->getGNodeType();
  auto const* const graphics = dynamic_cast<GRep const*>(node);
  bool const isElement = gfx::isOfType(type, GNodeType::GElement);
  // Tested before s_draw, so these nodes answer 7 even when nobody draws.
  if (gfx::isOfType(type, GNodeType::GFilter) || (graphics && !isElement && graphics->isGSymbol())) return 7;
  if (!s_draw) return 1;
  try {
    if (gfx::isOfType(type, GNodeType::GEdgeBase) || gfx::isOfType(type, GNodeType::GFace)) return drawBoundary(*node);
    return isElement ? s_draw(graphics) : drawAlone(const_cast<GNode*>(node));
  } catch (...) {
    return 1;  // a drawing that is only a help must not end what is being examined
  }
}

int dbgDrawPointInternal(double const* point) {
  GPoint const node(point);
  return dbgDrawGNode(&node) != 0;
}

int dbgDrawCurveInternal(GCurve const* curve, int end) {
  if (!curve) return 5;
  // Lives to the end of the function, since curve points into it once an unbounded curve was
  // copied.
  Owner<GCurve> bounded;
  if (!curve->isBound()) {
    bounded = curve->copy();
    if (!bounded) return 5;  // a spline that couldn't be made
    bounded->boundCurve(0, 1);
    curve = bounded.get();
  }
  if (int const failed = dbgDrawGNode(curve)) return failed;

  double point[3];
  if (dbgDrawPointInternal(curve->getEnd(end, point))) return 1;
  auto const* const arc = dynamic_cast<GArc const*>(curve);
  if (!arc) return 0;
  arc->getCenter(point);
  return dbgDrawPointInternal(point);
}

int dbgDrawEdgeInternal(GEdge const* edge) {
  // Null ends here too, as dbgDrawGNode answers 5 for it, so the edge can be used below.
  if (dbgDrawGNode(edge)) return 1;
  if (!edge->getFace(0) || edge->numEdgePnts() == 0) return 0;
  double point[3];
  edge->getEdgePntXyz(0, point, 0);
  return dbgDrawPointInternal(point);
}

int dbgDrawEdgeSideInternal(GEdge const* edge, int side) {
  if (dbgDrawEdgeInternal(edge)) return 1;
  if (side < 0)
    dbgWarn(8, "GNodes/GEdge", "Invalid GFace index (-1) on GEdge. Most probably GEdge does not have any GFace.");
  // Without a face on that side the result is 0, for the edge itself was drawn.
  GFace const* const face = side < 0 ? nullptr : edge->getFace(side);
  return face && dbgDrawGNode(face);
}

int dbgDrawEdgeWithFacesInternal(GEdge const* edge) {
  if (dbgDrawEdgeInternal(edge)) return 1;
  for (int side : {0, 1})
    if (edge->getFace(side) && dbgDrawGNode(edge->getFace(side))) return 1;
  return 0;
}

int dbgDrawFaceInternal(GFace const* face) { return dbgDrawGNode(face) != 0; }

int dbgDrawCSysInternal(double const* origin, double const* xAxis, double const* yAxis, double const* zAxis,
                        CategoryTableInterface const* categories, GView const* view) {
  // Five pick tolerances of the view: one of 0.2 bounds the axes at 1, the same as without a view.
  double const length = view ? 5 * view->getLocalPickEps(nullptr, nullptr) : 1;
  struct {
    double const* direction;
    ElementId category;
  } const axes[] = {{xAxis, OST_ConnectorElemXAxis}, {yAxis, OST_ConnectorElemYAxis}, {zAxis, OST_ConnectorElemZAxis}};
  for (auto const& axis : axes) {
    GLine line(false, origin, axis.direction, -1);
    line.boundCurve(0, length);
    if (categories) line.setGStyleId(categories->getGStyleIdOfCategory(axis.category, GStyleType_Projection));
    if (int const failed = dbgDrawGNode(&line)) return failed;
  }
  return 0;
}

int dbgDrawOutlineInternal(Outline const* box) {
  if (!box || !box->isNonEmpty()) return 0;
  bool isFlat[3];
  // A flat axis gets no lines of its own and one position instead of two, so lines don't coincide.
  // A full box gives 3 * 2 * 2 = 12 lines, one that is flat along one axis 2 * 2 * 1 = 4.
  for (int axis = 0; axis < 3; ++axis) isFlat[axis] = (*box)[1][axis] - (*box)[0][axis] < 1e-9;
  if (isFlat[0] && isFlat[1] && isFlat[2]) {
    dbgDrawPointInternal((*box)[0].data());
    return 0;
  }
  for (int axis = 0; axis < 3; ++axis) {
    if (isFlat[axis]) continue;
    int const second = (axis + 1) % 3, third = (axis + 2) % 3;
    for (int i = 0; i < (isFlat[second] ? 1 : 2); ++i)
      for (int k = 0; k < (isFlat[third] ? 1 : 2); ++k) {
        // The two corners differ along axis; the other two coordinates are overwritten alike in
        // both, which makes the line parallel to axis.
        XYZ ends[2] = {(*box)[0], (*box)[1]};
        for (XYZ& end : ends) {
          end[second] = (*box)[i][second];
          end[third] = (*box)[k][third];
        }
        GLine const line(ends, -1);
        if (dbgDrawGNode(&line)) return 1;
      }
  }
  return 0;
}
