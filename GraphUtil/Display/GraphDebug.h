#pragma once

class GNode;
class GRep;

// Shows a node in the application's active view while debugging; a debugger can call it too. 0: it was drawn.
extern "C" int dbgDrawGNode(GNode const* node);                // 5: no node, 7: a symbol or a filter, 1: nobody draws

namespace gfx {

using DebugDrawing = int (*)(GRep const* graphics);            // draws into the active view; 0: drawn
DebugDrawing setDebugDrawing(DebugDrawing draw);               // answers the one before. Null, as at first: nothing is drawn, and dbgDrawGNode answers 1

}
