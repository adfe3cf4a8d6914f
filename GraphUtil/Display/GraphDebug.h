#pragma once

class GCurve;
class GNode;
class GRep;
class Outline;

// Show something in the application's active view while debugging; a debugger can call them too. 0: all of it was
// drawn.
extern "C" {
int dbgDrawGNode(GNode const* node);  // 5: no node, 7: a symbol or a filter, 1: nobody draws
int dbgDrawPointInternal(double const* point);
int dbgDrawCurveInternal(GCurve const* curve, int end);  // with a point at that end, and at the centre of an arc
int dbgDrawOutlineInternal(Outline const* box);          // its edges
}

namespace gfx {

using DebugDrawing = int (*)(GRep const* graphics);  // draws into the active view; 0: drawn
// answers the one before. Null, as at first: nothing is drawn, and dbgDrawGNode answers 1
DebugDrawing setDebugDrawing(DebugDrawing draw);

}
