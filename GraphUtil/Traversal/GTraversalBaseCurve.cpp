/*
 * Draws single curves, points, polylines and point clouds. A draw method first asks enter() about
 * the node type, then opens a NodeDrawer for the node, which answers whether picking rules it out,
 * and sends a render node with the pen adjusted. Ellipses and splines take the general way through
 * drawGCurve; arcs and lines have commands of their own and join it only when the current GRep is
 * retouched. Marks for highlighted ends or vertices follow the shape itself.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GraphUtil/RenderNodes/CurveRenderNodes.h"
#include "GraphUtil/RenderNodes/PayloadRenderNodes.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/geometry/Vec.h"

using gfx::NodeDrawer;

static constexpr char sourceFile[] = "GraphUtil/GTraversalBaseCurve";

// --- Curves

void GTraversalBase::drawGCurve(GCurve const& curve) {
  if (!enter(GNodeType::GCurve)) return;
  // A closed curve without bounds is fine, since one period of it is finite. An open one without
  // bounds has no finite shape to send.
  if (!curve.isBound() && !curve.isParamCyclic(nullptr)) return dbgWarn(8, sourceFile, "Unbound unexpected.");
  NodeDrawer drawer(*this, &curve);
  if (!drawer.skipGNodeByPick()) {
    RetouchTableRec const* record = nullptr;
    ElementId gStyle = drawer.getGStyleIdAndRetouchTableRec(&record, RetouchTableKey::Whole);
    // Ranges of a retouch record can't be applied to a curve without ends. The style is read from
    // the record before the record is dropped, so the curve is still drawn, in one style.
    if (record && record->numBreaks() > 0 && !curve.isBound()) {
      dbgWarn(8, sourceFile, "retouching unbounded curves is not supported");
      gStyle = record->getGStyleId(-1);
      record = nullptr;
    }
    // The callback may run for several pieces, each with its own style, so the style is adjusted
    // inside it. A null range stands for the whole curve.
    gfx::drawRetouched(drawer, gStyle, record, [&](ElementId style, double const* range) {
      adjustGStyle(style);
      if (range) drawLines(GTrimmedCurveRenderNode(&curve, range));
      else drawLines(GCurveRenderNode(&curve));
    });
  }
  // This stands outside the pick test, so ends can be marked even where the curve itself was
  // skipped. A cyclic curve without bounds gets this far too, but has no ends.
  if (hasMarks(curve) && curve.isBound()) drawEndPoints(curve);
}
void GTraversalBase::drawGEllipse(GEllipse const& ellipse) { drawGCurve(ellipse); }
void GTraversalBase::drawGHermiteSpline(GHermiteSpline const& spline) { drawGCurve(spline); }
void GTraversalBase::drawGNurbSpline(GNurbSpline const& spline) { drawGCurve(spline); }

void GTraversalBase::drawGArc(GArc const& arc) {
  // Only drawGCurve can split a curve into retouched ranges. It enters the node as a GCurve, so
  // the GArc question below isn't asked on this way.
  if (getDrawer().getCurrentGRepIsRetouched()) return drawGCurve(arc);
  if (!enter(GNodeType::GArc) || (arc.isFilled() && getDrawer().getHiddenViewDisplayType() != StructHiddenView_None))
    return;
  double ends[2];
  arc.getRawEndParams(ends);
  // A bound arc from 1 to 3 passes, one from 3 to 1 is refused. Equal ends pass.
  if (arc.isBound() && ends[0] > ends[1]) return dbgWarn(8, sourceFile, "Params out of order");
  NodeDrawer drawer(*this, &arc);
  if (!drawer.skipGNodeByPick()) {
    drawer.adjustPen();
    drawLines(GArcRenderNode(&arc));
  }
  if (hasMarks(arc) && arc.isBound()) drawEndPoints(arc);
}

void GTraversalBase::drawGLine(GLine const& line) {
  if (getDrawer().getCurrentGRepIsRetouched()) return drawGCurve(line);
  if (!enter(GNodeType::GLine)) return;
  bool const isDot = isPickedDot(line);
  NodeDrawer drawer(*this, &line);
  if (!drawer.skipGNodeByPick()) {
    drawer.adjustPen();
    if (!line.isBound()) return dbgWarn(8, sourceFile, "Unbound unexpected.");
    GraphicsAPIType const api = drawer.getAPIType();
    // GDI gets a point at the origin in addition to the line, which has no visible length when
    // seen end-on.
    if (api == API_Gdi && isDot) drawEndPoint(line.getOrigin(), -1);
    if (api == API_Gdi || api == API_ZBuffer || api == API_Vhlr || api == API_Export) drawLines(GLineRenderNode(&line));
  }
  if (hasMarks(line)) drawEndPoints(line);
}

// Seen end-on, a picked line that follows the mouse would vanish. To be asked before the line has a drawer of its own.
bool GTraversalBase::isPickedDot(GLine const& line) const {
  Drawer const& drawer = getDrawer();
  // Comparing with one view direction makes sense only in parallel projection; in perspective the
  // direction differs from place to place.
  if (!drawer.getKeepPicksInfo() || !drawer.getRbDraw() || getGView()->getProjectionMethodType() != Projection_Parallel)
    return false;
  double direction[3];
  drawer.getViewVectors(nullptr, nullptr, direction);
  return drawer.isTagNextInPickPath(line.getTag()) && vecsAreParallel(line.getDirVec(), direction);
}

// --- Points, chains

void GTraversalBase::drawGPoint(GPoint const& point) {
  if (!enter(GNodeType::GPoint)) return;
  NodeDrawer drawer(*this, &point);
  // Points count as lines here: where lines are switched off, points go too.
  if (drawer.skipGNodeByPick() || drawer.dontDrawLines()) return;
  drawer.adjustPen();
  // The point's own colour is sent after the pen has been adjusted, and only where native colours
  // are in use.
  if (point.getColor() != GPoint::noColor && drawer.getUseNativeColors()) drawer.drawColorNode(point.getColor());
  GPointRenderNode command(&point);
  command.setFalseColor(true);  // the one that was just sent: on its way it may fade, or become a number
  drawLines(command);
}

void GTraversalBase::drawGPolyCurve(GPolyCurve const& polycurve) {
  if (!enter(GNodeType::GPolyCurve) ||
      (polycurve.getFilled() && getDrawer().getHiddenViewDisplayType() != StructHiddenView_None))
    return;
  // The pick test and the pen are left to drawLineNode; only the type and the filling are decided
  // here.
  drawLineNode(polycurve, GPolyCurveRenderNode(&polycurve));
}

void GTraversalBase::drawGPolyLine(GPolyLine const& polyline) {
  if (!enter(GNodeType::GPolyLine) ||
      (polyline.getFilled() && getDrawer().getHiddenViewDisplayType() != StructHiddenView_None))
    return;
  NodeDrawer drawer(*this, &polyline);
  // Unlike in drawGCurve, a polyline skipped here gets no marks either.
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  if (polyline.getColor() != GPolyLine::noColor && drawer.getUseNativeColors())
    drawer.drawColorNode(polyline.getColor());
  bool const isWanted = drawer.getInPickedSubset() || drawer.getDrawNonPicks();
  // A polyline that serves as a local silhouette is drawn even where lines are switched off,
  // though it still has to be wanted by the pick state.
  if (isWanted && (drawer.getNodeIsLocalSilhouette() || !drawer.dontDrawLines()))
    drawLines(GPolylineRenderNode(&polyline));
  if (hasMarks(polyline)) drawMarks(polyline);
}

// Even tags name its points, odd ones the lines between them.
void GTraversalBase::drawMarks(GPolyLine const& polyline) {
  Arr<int> tags;
  getDrawer().getTagArr(&tags);
  int const last = polyline.numPnts() - 1;
  for (int tag : tags) {
    bool const isSegment = tag % 2 != 0;
    // Tag 4 gives from = to = 2, the point 2. Tag 5 gives from = 2 and to = 3, the segment between
    // those points.
    int const from = isSegment ? (tag - 1) / 2 : tag / 2, to = isSegment ? (tag + 1) / 2 : from;
    // With fewer than two points last is below 1, and the divisions below would have no valid
    // divisor. Tag -1 is odd and gives from = -1, so it is refused as well. One bad tag ends the
    // loop, while marks already drawn stay.
    if (last < 1 || from < 0 || to > last)
      return dbgWarn(8, sourceFile, "Attempt to hilite non-existing %s of GPolyLine", isSegment ? "segment" : "vertex");
    double ends[2][3];
    // The curve parameter of point i is i / last: with four points, point 2 lies at 2/3 and point
    // 3 at 1.
    polyline.evaluate(double(from) / last, ends[0]);
    polyline.evaluate(double(to) / last, ends[1]);
    if (isSegment) drawRawLine(ends, tag);
    else drawEndPoint(ends[0], tag);
  }
}

// --- Point clouds

void GTraversalBase::drawGPointCloud(GPointCloud const& cloud) {
  if (!enter(GNodeType::GPointCloud)) return;
  NodeDrawer drawer(*this, &cloud);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  drawer.drawLineWidthNode(1, true, false, true);
  if (DebugModes::GfxDrawPointCloudOutlineNotPoints.isOn()) return drawOutline(cloud);

  bool const isPrehilited = drawer.getHiliteCode() == HiliteCode_Prehilite;
  // An override of the pen colour beats the colours of the cloud.
  bool const hasNativeColors =
      drawer.getUseNativeColors() && !(drawer.getCrPen() && drawer.getCrPen()->getOverPenColor());
  // Without native colours the highlight is an ordinary colour node. With them it is left to the
  // render node, which is told by isPrehilited.
  if (!hasNativeColors && isPrehilited) drawer.drawColorNode(prehiliteColor);
  GPointCloudRenderNode::Styles scans, regions;
  drawer.getGStyleOverrider().getPointCloudOverrides(scans, regions);
  // Progressive drawing needs overlays, and is kept off while a journal is played back or a
  // regression runs.
  bool const isProgressive = drawer.getUseOverlays() && !JournalData::isInRegressionOrPlayback();
  drawLines(GPointCloudRenderNode(&cloud, hasNativeColors, isPrehilited, scans, regions, isProgressive));
}

void GTraversalBase::drawOutline(GPointCloud const& cloud) {
  Outline box;
  if (!cloud.getOutline(&box)) return;
  // The corners go round the rectangle: 0 is (min, min), 1 (max, min), 2 (max, max), 3 (min, max),
  // if box[0] is the low corner. So i and i + 1 are always neighbours.
  auto const corner = [&](int i, int side) { return XYZ(box[i == 1 || i == 2][0], box[i >= 2][1], box[side][2]); };
  // The render node gets bare pointers into a and b. Both are temporaries of the caller, which
  // live until the call is over.
  auto const drawEdge = [&](XYZ const& a, XYZ const& b) { drawLines(GRawLineRenderNode(a.data(), b.data())); };
  // Four sides at the bottom and four at the top; % 4 leads from corner 3 back to 0. The loop
  // after this adds the four uprights.
  for (int i = 0; i < 4; ++i)
    for (int side : {0, 1}) drawEdge(corner(i, side), corner((i + 1) % 4, side));
  for (int i = 0; i < 4; ++i) drawEdge(corner(i, 0), corner(i, 1));
}
