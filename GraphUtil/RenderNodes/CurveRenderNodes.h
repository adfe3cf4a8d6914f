/*
 * Commands for drawing curves, lines and points. Those made by NODE_COMMAND refer to a graphics
 * node, and its geometry is read when the command is turned into primitives. Trimmed ones derive
 * from the command for the whole, pass their own kind to its constructor and add the range or
 * points to be drawn instead. End points, raw lines and raw outlines have no node and carry their
 * coordinates themselves.
 */
#pragma once
#include "GraphUtil/RenderNodes/GRenderNode.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Outline.h"
#include <array>

class GArc;
class GBiFlipControl;
class GCurve;
class GFlipControl;
class GLine;
class GPoint;
class GPolyCurve;
class GPolyLine;

// Curves, lines and points. All belong to the layer of curve lines.
#pragma pack(push, 4)

//           class                    base                            kind               about            accessor
// clang-format off
NODE_COMMAND(GCurveRenderNode,         gfx::Command<GGeomRenderNode>, RNT_Curve,         GCurve,          getCurve);
NODE_COMMAND(GPolylineRenderNode,      gfx::Command<GGeomRenderNode>, RNT_Polyline,      GPolyLine,       getPolyLine);
NODE_COMMAND(GPointRenderNode,         gfx::Command<GGeomRenderNode>, RNT_Point,         GPoint,          getPoint);
NODE_COMMAND(GArcRenderNode,           gfx::Command<GGeomRenderNode>, RNT_Arc,           GArc,            getArc);
NODE_COMMAND(GLineRenderNode,          gfx::Command<GGeomRenderNode>, RNT_Line,          GLine,           getLine);
NODE_COMMAND(GPolyCurveRenderNode,     gfx::Command<GGeomRenderNode>, RNT_PolyCurve,     GPolyCurve,      getPolyCurve);
NODE_COMMAND(GFlipControlRenderNode,   gfx::Command<GGeomRenderNode>, RNT_FlipControl,   GFlipControl,    getFlipControl);
NODE_COMMAND(GBiFlipControlRenderNode, gfx::Command<GGeomRenderNode>, RNT_BiFlipControl, GBiFlipControl,  getBiFlipControl);
// clang-format on

// The part of a curve between two parameters.
class GTrimmedCurveRenderNode : public GCurveRenderNode {
public:
  // The parameters are relative to the curve: for an unbound one, 0.25 and 0.5 mean the second
  // quarter of its raw range.
  GTrimmedCurveRenderNode(gfx::NodePtr<GCurve> curve, double start, double end)
    : GCurveRenderNode(RNT_TrimmedCurve, curve), m_params{start, end} {}
  // Reads two values, start and end, and doesn't keep the pointer.
  GTrimmedCurveRenderNode(gfx::NodePtr<GCurve> curve, double const* params)
    : GTrimmedCurveRenderNode(curve, params[0], params[1]) {}
  // Refers to the same curve as the whole command, which isn't needed afterwards.
  GTrimmedCurveRenderNode(GCurveRenderNode const& whole, double start, double end)
    : GTrimmedCurveRenderNode(gfx::NodePtr<GCurve>(whole.getGNode()), start, end) {}
  GTrimmedCurveRenderNode(GCurveRenderNode const& whole, double const* params)
    : GTrimmedCurveRenderNode(whole, params[0], params[1]) {}
  std::array<double, 2> getParams() const { return m_params; }
private:
  std::array<double, 2> m_params;
};

// A polyline with points of its own.
class GTrimmedPolylineRenderNode : public GPolylineRenderNode {
public:
  // The points replace those of the polyline when drawing; the polyline itself is kept as the node
  // that they come from.
  GTrimmedPolylineRenderNode(gfx::NodePtr<GPolyLine> polyline, Arr<double[3]> const& points)
    : GPolylineRenderNode(RNT_TrimmedPolyline, polyline), m_coord(points) {}
  GTrimmedPolylineRenderNode(GPolylineRenderNode const& whole, Arr<double[3]> const& points)
    : GTrimmedPolylineRenderNode(gfx::NodePtr<GPolyLine>(whole.getGNode()), points) {}
  Arr<double[3]> const& getCoord() const { return m_coord; }
private:
  // Independent of the node, so it can have other corners and another number of them.
  Arr<double[3]> m_coord;
};

class GEndPointRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  // Passes a null node: code that works on any geometry command can't count on there being one.
  // Three coordinates are read from the pointer.
  explicit GEndPointRenderNode(double const* point) : Command(RNT_EndPoint, nullptr), m_point(point) {}
  XYZ getPoint() const { return m_point; }
private:
  XYZ m_point;
};

class GRawLineRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  // Each pointer must lead to three coordinates; they are stored, so the caller's arrays may go
  // away.
  GRawLineRenderNode(double const* point1, double const* point2)
    : Command(RNT_RawLine, nullptr), m_point1(point1), m_point2(point2) {}
  XYZ getPoint1() const { return m_point1; }
  XYZ getPoint2() const { return m_point2; }
private:
  XYZ m_point1, m_point2;
};

class GRawOutlineRenderNode : public gfx::Command<GGeomRenderNode> {
public:
  explicit GRawOutlineRenderNode(Outline const& outline) : Command(RNT_RawOutline, nullptr), m_outline(outline) {}
  Outline getOutline() const { return m_outline; }
private:
  // Held by value, as there is no node that could supply it later.
  Outline m_outline;
};

#pragma pack(pop)
