#include "GraphUtil/Display/GraphDebug.h"
#include "GNodes/Tree/GRep.h"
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
    return 1;                                                  // a drawing that is only a help must not end what is being examined
  }
}
