#pragma once

class GCurve;
class GEdge;
class GFace;
class GNode;
class GRep;
struct Outline;

// Shows graphics in the application's active view while debugging. All answer 0 when everything was drawn.
extern "C" {
int dbgDrawGNode(GNode const* node);                           // 5: no node, 7: a symbol or a filter, 1: nobody draws
int dbgDrawPointInternal(double const* point);
int dbgDrawCurveInternal(GCurve const* curve, int end);        // with a point at that end
int dbgDrawEdgeInternal(GEdge const* edge);                    // with a point at its start
int dbgDrawEdgeSideInternal(GEdge const* edge, int face);      // with one of its faces, 0 or 1
int dbgDrawEdgeWithFacesInternal(GEdge const* edge);
int dbgDrawFaceInternal(GFace const* face);
int dbgDrawOutlineInternal(Outline const* box);
}

namespace gfx {

using DebugDrawing = int (*)(GRep const* graphics);            // draws into the active view; 0: drawn
DebugDrawing setDebugDrawing(DebugDrawing draw);               // answers the one before. Null, as at first: nothing is drawn, and dbgDrawGNode answers 1

}
