/*
 * Breaks curve and point commands down into the simple calls of an output: lines, polylines,
 * points and outlines. A curve is sampled with a tolerance from the level of detail and the view,
 * moved off its face if the geometry context has normals for that, and then drawn. The sampled
 * points live in the arrays of gfx::primitiveArrays, which other primitives use as well, so they
 * are good only until the next one fills them. Points change the output's line width and perhaps
 * its colour, and put both back.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "GraphUtil/Views/LODManager.h"
#include "platform/geometry/Vec.h"
#include <numbers>

// Curves become polylines, as fine as the view needs them.

namespace {

// The greatest deviation allowed. Callers pass its inverse as a scale, so 0.01 becomes 100; it
// must not be 0.
double findTolerance(GRenderOutput* output) {
  return LODManager::findCurveTessEps(output->getGeomContext()->getLod(), output->getGView());
}

// The default params stand for a whole curve; a trimmed curve passes its own, so that the output
// knows which part it gets.
void drawPolyline(GRenderOutput* output, Arr<double[3]> const& points, bool filled,
                  double const* params = GOutput::g_params) {
  gfx::addWork(points.size());
  output->output()->drawPolyline(points, params, GOutput::g_params, filled);
}

// Off the face that the curve lies on, inside a bracket that says so. range: raw parameters, null for the whole curve
void offsetPoints(GRenderOutput* output, GCurve const& curve, Arr<double[3]>* points, double const* range = nullptr) {
  LinearInterpolationOfNormals const* const normals = output->getGeomContext()->getCurveNormalDataPtr();
  // Without normals the curve isn't on a face that needs it, and the points stay as they are.
  if (!normals) return;
  double ends[2];
  if (!range) curve.getGeomParamRange(ends);
  offsetPointsAlongNormals(normals, output->getGView(), range ? range : ends, points);
}

// A point's size doesn't follow the view, and pens may be wider. color: gfx::noColor for the current one
void drawPoint(GRenderOutput* output, double const* point, int size, bool roundLinesEnd, COLORREF color) {
  // Copies, because the calls below replace the output's current commands; these are put back at
  // the end.
  GLineWidthRenderNode const lineWidth = output->getLineWidthNode();
  GColorRenderNode const currentColor = output->getColorNode();
  // A point of size 6 with a page line width of 2 gets 6 * 1.5 = 9, or 13 with a thick pen. With a
  // width of 8 the pen wins: 12, or 16.
  float const width =
      std::max(float(size), output->getGeomContext()->getPageLineWidth()) * 1.5f + (lineWidth.getThick() ? 4 : 0);
  // Screen-sized, but not marked as thick: that is already in the width and would count twice.
  GLineWidthRenderNode pointWidth(width, true, false, false);
  pointWidth.setRoundLinesEnd(roundLinesEnd);
  output->drawLineWidthNode(pointWidth);
  if (color != gfx::noColor) output->drawColorNode(GColorRenderNode(color));
  output->output()->drawPoint(point);
  if (color != gfx::noColor) output->drawColorNode(currentColor);
  output->drawLineWidthNode(lineWidth);
}

}

void gfx::getPrimitives(GCurveRenderNode const& node, GRenderOutput* output) {
  Arr<double[3]>& points = primitiveArrays().points;
  GCurve const& curve = node.getCurve();
  curve.evaluateTessPnts(1 / findTolerance(output), &points, nullptr);
  offsetPoints(output, curve, &points);
  drawPolyline(output, points, false);
}

void gfx::getPrimitives(GTrimmedCurveRenderNode const& node, GRenderOutput* output) {
  Arr<double[3]>& points = primitiveArrays().points;
  GCurve const& curve = node.getCurve();
  std::array<double, 2> const params = node.getParams();
  double const scale = 1 / findTolerance(output);
  // The parameters of the node are relative. A bound curve takes them as they are for its points,
  // but the offset needs raw ones.
  if (curve.isBound()) {
    double const range[2] = {curve.rawParam(params[0]), curve.rawParam(params[1])};
    curve.evaluateTessPnts(scale, &points, params.data());
    offsetPoints(output, curve, &points, range);
  } else {
    double whole[2];
    // If the range can't be found, 0 to 1 takes its place, so that something is still drawn after
    // the warning.
    if (curve.getGeomParamRange(whole) != ErrNone) {
      dbgWarn(8, "GraphUtil/GRenderNode", "Invalid unbounded GCurve.");
      whole[0] = 0;
      whole[1] = 1;
    }
    // The node's curve belongs to the model and must not be changed, so a copy gets the bounds.
    // With a range of 0 to 2 pi, parameters 0.25 and 0.5 bound it at pi/2 and pi.
    Owner<GCurve> const part = curve.copy();
    part->boundCurve(std::lerp(whole[0], whole[1], params[0]), std::lerp(whole[0], whole[1], params[1]));
    part->evaluateTessPnts(scale, &points, nullptr);
    offsetPoints(output, *part, &points);
  }
  drawPolyline(output, points, false, params.data());
}

void gfx::getPrimitives(GArcRenderNode const& node, GRenderOutput* output) {
  GArc const& arc = node.getArc();
  double const tolerance = findTolerance(output), size = arc.getRadius() / tolerance;
  // Radius and arc length are measured in tolerances. At a tolerance of 0.01, radius 0.5 gives 50;
  // an angle of 0.01 makes the arc 0.5 long, so it becomes one line, whereas 0.1 makes it 5 and it
  // is sampled.
  if (size < 1 || size * arc.getOpeningAngle() < 1) {  // too small to be round
    XYZ ends[2];
    // A full circle has no ends, so two opposite points, at 0 and pi, give a line as long as its
    // diameter.
    if (arc.isBound()) arc.getEnds(ends);
    else
      for (int i = 0; i < 2; ++i) arc.evaluate(false, i * std::numbers::pi, ends[i].data(), nullptr, nullptr, nullptr);
    output->output()->drawLine(ends[0].data(), ends[1].data(), GOutput::g_params);
    return;
  }
  Arr<double[3]>& points = primitiveArrays().points;
  arc.evaluateTessPnts(1 / tolerance, &points, nullptr);
  offsetPoints(output, arc, &points);
  if (arc.isFilled()) {
    // A second array, since toFilledArea changes the points and the outline drawn after the area
    // needs them unchanged.
    Arr<double[3]>& area = primitiveArrays().piece;
    area = points;
    double center[3];
    arc.getCenter(center);
    GContextUtil::toFilledArea(arc.getOpeningAngle(), center, &area);
    drawPolyline(output, area, true);
  }
  drawPolyline(output, points, false);
}

void gfx::getPrimitives(GLineRenderNode const& node, GRenderOutput* output) {
  GLine const& line = node.getLine();
  Arr<double[3]>& points = primitiveArrays().points;
  points.clear();
  // Makes room for exactly the two points that getEnds writes.
  points.extend(2);
  line.getEnds(points.data());
  offsetPoints(output, line, &points);
  output->output()->drawLine(points[0], points[1], GOutput::g_params);
}

void gfx::getPrimitives(GPolyCurveRenderNode const& node, GRenderOutput* output) {
  PrimitiveArrays& arrays = primitiveArrays();
  arrays.points.clear();
  double const scale = 1 / findTolerance(output);
  // Each curve is sampled into piece and then joined to points. If one ends at B and the next
  // starts there, the old B is removed and the new one added, so the joint occurs once.
  for (Owner<GCurve> const& curve : node.getPolyCurve().curves()) {
    if (!curve) continue;
    curve->evaluateTessPnts(scale, &arrays.piece, nullptr);
    for (double const(&point)[3] : arrays.piece) {  // of points that are the same, the last one counts
      while (!arrays.points.empty() && vecAlmostEqual(arrays.points.back(), point)) arrays.points.removeLast();
      arrays.points.append(point);
    }
  }
  // All curves may be null or give no points; then nothing is drawn.
  if (!arrays.points.empty()) drawPolyline(output, arrays.points, node.getPolyCurve().getFilled());
}

void gfx::getPrimitives(GPolylineRenderNode const& node, GRenderOutput* output) {
  // The corners are already there, so neither tolerance nor offset comes into it.
  drawPolyline(output, node.getPolyLine().getCoord(), node.getPolyLine().getFilled());
}
void gfx::getPrimitives(GTrimmedPolylineRenderNode const& node, GRenderOutput* output) {
  // Never filled, even if the whole polyline is: a part of it needn't enclose an area.
  drawPolyline(output, node.getCoord(), false);
}

void gfx::getPrimitives(GPointRenderNode const& node, GRenderOutput* output) {
  GPoint const& point = node.getPoint();
  // With a false colour the point keeps the output's current colour and its own is ignored.
  drawPoint(output, point.getCoord(), point.getPointSize(), point.getDrawCircle(),
            node.getFalseColor() ? gfx::noColor : point.getColor());
}
void gfx::getPrimitives(GEndPointRenderNode const& node, GRenderOutput* output) {
  // Fixed size and round, in the current colour.
  drawPoint(output, node.getPoint().data(), 6, true, gfx::noColor);
}

void gfx::getPrimitives(GRawLineRenderNode const& node, GRenderOutput* output) {
  output->output()->drawLine(node.getPoint1().data(), node.getPoint2().data(), GOutput::g_params);
}
void gfx::getPrimitives(GRawOutlineRenderNode const& node, GRenderOutput* output) {
  output->output()->drawOutline(node.getOutline());
}
