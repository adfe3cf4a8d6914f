#include "GraphUtil/Display/GraphDebug.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Tree/GRep.h"
#include "platform/geometry/Outline.h"
#include <utility>

namespace {

constinit gfx::DebugDrawing s_draw = nullptr;

// Puts the node into graphics of its own for one draw.
int drawAlone(GNode* node) {
  GRep graphics;
  graphics.attachSubNode(node, -1);
  struct GiveBack {
    GRep& graphics;
    GNode* node;
    ~GiveBack() { graphics.detachSubNode(node).release(); }
  } const giveBack{graphics, node};
  return s_draw(&graphics);
}

}

gfx::DebugDrawing gfx::setDebugDrawing(DebugDrawing draw) { return std::exchange(s_draw, draw); }

int dbgDrawGNode(GNode const* node) {
  if (!node) return 5;
  GNodeType const type = node->getGNodeType();
  auto const* const graphics = dynamic_cast<GRep const*>(node);
  bool const isElement = gfx::isOfType(type, GNodeType::GElement);
  if (gfx::isOfType(type, GNodeType::GFilter) || (graphics && !isElement && graphics->isGSymbol())) return 7;
  if (!s_draw) return 1;
  try {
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
  Owner<GCurve> bounded;
  if (!curve->isBound()) {
    bounded = curve->copy();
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

int dbgDrawOutlineInternal(Outline const* box) {
  if (!box || !box->isNonEmpty()) return 0;
  bool isFlat[3];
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
