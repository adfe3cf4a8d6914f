#pragma once

class CategoryTableInterface;
class GCurve;
class GEdge;
class GFace;
class GNode;
class GRep;
class GView;
class Outline;

// Show something in the application's active view while debugging; a debugger can call them too. 0: all of it was
// drawn.
extern "C" {
// Edges as polylines, faces and loops by their edges, with a point where each ends. 5: no node, or a loop without face;
// 7: a symbol or a filter; 1: nobody draws, or an edge has no ends
int dbgDrawGNode(GNode const* node);
int dbgDrawPointInternal(double const* point);
int dbgDrawCurveInternal(GCurve const* curve, int end);    // with a point at that end, and at the centre of an arc
int dbgDrawEdgeInternal(GEdge const* edge);                // with a point where it begins
int dbgDrawEdgeSideInternal(GEdge const* edge, int side);  // and the face on that side
int dbgDrawEdgeWithFacesInternal(GEdge const* edge);
int dbgDrawFaceInternal(GFace const* face);
int dbgDrawOutlineInternal(Outline const* box);  // its edges
// Three axes in the styles of connectors, large enough for the view. categories and view may be null
int dbgDrawCSysInternal(double const* origin, double const* xAxis, double const* yAxis, double const* zAxis,
                        CategoryTableInterface const* categories, GView const* view);
}

namespace gfx {

using DebugDrawing = int (*)(GRep const* graphics);  // draws into the active view; 0: drawn
// Answers the one before. Null, as at first: nothing is drawn, and dbgDrawGNode answers 1
DebugDrawing setDebugDrawing(DebugDrawing draw);

}
