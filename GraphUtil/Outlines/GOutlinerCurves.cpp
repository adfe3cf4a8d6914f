#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Roots.h"
#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

void GOutliner::addGLine(GLine const& line) {
  if (!line.isBound()) {
    dbgWarn(8, "GraphUtil/GOutliner", "Attempting to compute bounding box of unbounded line.");
    return;
  }
  XYZ ends[2];
  line.getEnds(ends);
  forEachTaker(line, [&](GOutlinerAccumulator& accumulator) {
    accumulator.drawLine(ends[0].data(), ends[1].data(), GOutput::g_params);
  });
}

// How often a coordinate of the arc is largest or smallest, ends left out
static double countExtremes(GArc const& arc, double const range[2]) {
  XYZ x, y;
  arc.getVecs(x.data(), y.data(), nullptr, nullptr);
  double count = 0;
  for (int axis = 0; axis < 3; ++axis) {
    if (std::hypot(x[axis], y[axis]) < gfx::zeroTol) continue;
    double const extreme = std::atan2(y[axis], x[axis]);  // and every half turn from there
    count += std::floor((range[1] - extreme) / gfx::halfTurn) - std::floor((range[0] - extreme) / gfx::halfTurn);
  }
  return count;
}

void GOutliner::addGArc(GArc const& arc) {
  double range[2];
  arc.getGeomParamRange(range);  // the full turn when it isn't bound
  Outline box;
  arc.computeSegmentBBox(range[0], range[1], box[0].data(), box[1].data());
  addBox(arc, box, (arc.isFilled() ? 3 : 2) + countExtremes(arc, range) >= largeSize);  // large: several turns
}

// Along which axis a flat ring can't leave the box of its points: the one across its plane. -1: none.
static int findFlatAxis(GCurve const& curve, Outline const& box) {
  double const eps = TessEpsCntrl().getVertexEps();
  int axis = 0;
  while (axis < 3 && box[1][axis] - box[0][axis] >= eps) ++axis;
  if (axis == 3) return -1;

  int dimension;
  double directions[3][3];
  if (curve.findAffineSpan(&dimension, nullptr, directions)) {
    dbgWarn(8, "GraphUtil/GOutliner",
            "findAffineSpan failed in computeGCurveOutline: the curve's bounding box may be excessively large for "
            "coordinate directions.");
    return -1;
  }
  if (dimension != 2) return -1;
  for (axis = 0; axis < 3; ++axis)
    if (vecsAreParallelExact(vecGetBasis(axis), directions[2])) return axis;
  return -1;
}

// A few points of the curve, and a margin for what may lie outside of their box in between.
static void computeGCurveOutline(GCurve const& curve, Outline* box) {
  double range[2];
  if (curve.getGeomParamRange(range)) {
    dbgWarn(8, "GraphUtil/GOutliner", "computeGCurveOutline: Attempting to compute bounding box of unbounded curve.");
    return;
  }
  CurveType const type = curve.curveType();
  int const numPoints = type == CurveType_Line ? 2 : 10;
  double const step = (range[1] - range[0]) / (numPoints - 1);
  double points[10][3];
  curve.evaluateRow(range[0], step, numPoints, points, nullptr);
  for (int i = 0; i < numPoints; ++i) box->addPoint(points[i]);
  if (type == CurveType_Line) return;

  int const flatAxis = type == CurveType_Arc || type == CurveType_Ellipse ? findFlatAxis(curve, *box) : -1;
  double const margin = curve.getDerivBound(2) * step * step / 8;  // no curve is farther from its chord
  for (int axis = 0; axis < 3; ++axis)
    if (axis != flatAxis) box->addMarginForCoord(axis, margin);
}

void GOutliner::addGCurve(GCurve const& curve) {
  Outline box;
  computeGCurveOutline(curve, &box);
  addBox(curve, box);
}

// A coordinate that has extremes has them in each turn, each time a bit farther on: only the first and the last turn
// count.
void GOutliner::addGCylindricalHelix(GCylindricalHelix const& helix) {
  if (!helix.isBound()) return dbgWarn(8, "GraphUtil/GOutliner", "No bounding box for unbounded helix");
  double ends[2];
  helix.getEndParams(ends);
  XYZ x, y, z, point;
  helix.getVecs(&x, &y, &z, nullptr);
  Outline box;
  auto const add = [&](double t) {
    helix.evaluate(false, t, point.data(), nullptr, nullptr, nullptr);
    box.addPoint(point.data());
  };
  for (double end : ends) add(end);
  double const radius = helix.getRadius(), rise = helix.getPitchOver2PI();
  BoundedArr<double, 6> extremes;
  for (int axis = 0; axis < 3; ++axis)
    linearTrigonometricEqnRoots(radius * y[axis], -radius * x[axis], rise * z[axis], &extremes);
  for (double extreme : extremes) {
    for (double middleOfTurn : {ends[0] + gfx::halfTurn, ends[1] - gfx::halfTurn}) {
      double const t = putInRange(extreme, middleOfTurn, gfx::fullTurn);
      if (t > ends[0] && t < ends[1]) add(t);
    }
  }
  addBox(helix, box);
}

// All of a spline, also when its bounds show only a part, and what lies beyond its knots.
template<class Spline> static Outline measureSpline(Spline const& spline) {
  Outline box;
  double range[2], ends[2];
  bool hasNoBounds;
  spline.getEndParams(range, nullptr, &hasNoBounds, true);
  spline.getRawEndParams(ends);
  if (spline.isBound()) range[0] = std::min(range[0], ends[0]);
  if (spline.isBound()) range[1] = std::max(range[1], ends[1]);
  if (range[1] > range[0]) spline.computeSegmentBBox(range[0], range[1], box[0].data(), box[1].data());
  return box;
}

void GOutliner::addGHermiteSpline(GHermiteSpline const& spline) {
  addBox(spline, measureSpline(spline), spline.getNumParams() >= largeSize);
}

void GOutliner::addGNurbSpline(GNurbSpline const& spline) {
  addBox(spline, measureSpline(spline), spline.getCtrlPoints().size() >= largeSize);
}

void GOutliner::addGPolyLine(GPolyLine const& polyLine) {
  bool const isLarge = polyLine.numPnts() >= largeSize;
  forEachTaker(polyLine, [&](GOutlinerAccumulator& accumulator) {
    auto const draw = [&] {
      accumulator.drawPolyline(polyLine.getCoord(), GOutput::g_params, GOutput::g_params, false);
    };
    if (!isLarge) return draw();
    Outline const earlier = std::exchange(accumulator.m_outline, Outline());
    draw();
    Outline const box = std::exchange(accumulator.m_outline, earlier);
    accumulator.drawOutline(box);
    storeBox(accumulator, polyLine, box);
  });
}

// The pieces are measured once, for the first accumulator that takes the whole. Only its view counts for them, not its
// other rules.
void GOutliner::addGPolyCurve(GPolyCurve const& polyCurve) {
  if (polyCurve.curves().empty()) return;
  std::optional<GOutlinerAccumulator> pieces;
  forEachTaker(polyCurve, [&](GOutlinerAccumulator& accumulator) {
    if (!pieces) {
      GOutliner outliner(*this, polyCurve);
      outliner.m_accumulators[0] = &pieces.emplace(accumulator.getDBView());
      outliner.m_numAccumulators = 1;
      outliner.m_storesBoxes = false;
      for (Owner<GCurve> const& curve : polyCurve.curves())
        if (curve) outliner.traverse(*curve);
    }
    if (accumulator.getDBView() != pieces->getDBView())
      dbgWarn(8, "GraphUtil/GOutliner", "GOutliner does not support multiple DBViews");
    accumulator.drawOutline(pieces->m_outline);
    if (polyCurve.curves().size() >= largeSize) storeBox(accumulator, polyCurve, pieces->m_outline);
  });
}

// The distance from the face is too small to matter.
void GOutliner::addGCurveDisplayOffset(GCurveDisplayOffset const& offset) {
  GCurve const* const curve = offset.getGCurve();
  if (!curve) return;
  OutlineStorage const saved = preTraverse(offset);
  GOutliner outliner(*this, *curve);
  (outliner.*_m_actionMap.getAction(curve->getGNodeType()))(*curve);
  postTraverse(saved);
}

void GOutliner::addGPoint(GPoint const& point) { addPoint(point, XYZ(point.getCoord())); }
