/*
 * Walks the render nodes of a view and gathers the ids of elements and viewports whose coordinates
 * are out of bounds. The begin calls push an id on m_ids, each failed point is charged to the
 * innermost id, and the matching end calls pop it, so begin and end have to come in pairs. Points
 * arrive either straight from the nodes or through GOutputTestData, and both ways end in
 * testPoint. The two sets of ids outlive the single draw, and drawEnd decides when they are
 * reported and emptied.
 */
#include "GraphUtil/Contexts/GContextTestData.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/ImageInfoBase.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"

static constexpr char sourceFile[] = "GraphUtil/GContextTestData";
// The bound holds for each coordinate by itself, not for the distance from the origin. The
// diagonal comes to 211204.
static constexpr double farthestCoordinate = 105602, longestDiagonal = 2 * farthestCoordinate;  // in feet

// --- Tests

bool GContextTestData::testPoint(double const* p) {
  // The bounds themselves already fail, and so does a coordinate that isn't a number, since both
  // comparisons are then false.
  if (std::all_of(p, p + 3, [](double x) { return -farthestCoordinate < x && x < farthestCoordinate; })) return true;
  // A set, so an element with thousands of far points is listed once. With nothing on the stack,
  // peekId warns and the invalid id is recorded.
  m_farElements.insert(peekId());
  return false;
}
bool GContextTestData::testPoints(Arr<double[3]> const& points) {
  bool areGood = true;
  // &= doesn't stop at the first failure as && would, so every point is tested.
  for (auto const& point : points) areGood &= testPoint(point);
  return areGood;
}
bool GContextTestData::testLine(GLine const* line) {
  if (!line) return true;
  double ends[2][3];
  line->getEnds(ends);
  // When the first end fails the second is skipped; the element has been remembered by then.
  return testPoint(ends[0]) && testPoint(ends[1]);
}
bool GContextTestData::testPolyline(GPolyLine const* polyline) { return !polyline || testPoints(polyline->getCoord()); }
bool GContextTestData::testMesh(GPolyMesh const* mesh) {
  if (!mesh) return true;
  FacetedTopology const& topology = mesh->getFacetedTopology();
  bool areGood = true;
  for (int i = 0; i < topology.numPoints(); ++i) {
    double point[3];
    topology.getPoint(i, point);
    areGood &= testPoint(point);
  }
  return areGood;
}
// Only the place of the transformed origin is tested; a large scale or a rotation alone doesn't
// fail.
bool GContextTestData::testTrf(Trf4 const& trf) { return testPoint(trf.transformPoint(XYZ()).data()); }
bool GContextTestData::testTrf(Trf const& trf) { return testPoint(trf.getTranslation().data()); }

ElementId GContextTestData::peekId() const {
  if (!m_ids.empty()) return m_ids.back();
  dbgWarn(8, sourceFile, "Element ids stack messed up");
  return ElementId();
}
// The id is read before the removal. On an empty stack the warning comes from peekId, and the
// stack stays as it is.
ElementId GContextTestData::popId() {
  ElementId const id = peekId();
  if (!m_ids.empty()) m_ids.removeLast();
  return id;
}

// --- Commands

GRenderResults GContextTestData::drawMatrixNode(GMatrixRenderNode const&) {
  if (GView const* const view = getGView()) testTrf(view->getLocalToGlobalTrf());
  return GRR_GoOn;
}

GRenderResults GContextTestData::drawViewportNodeBegin(GViewportRenderNode const& node) {
  GContextGdi::drawViewportNodeBegin(node);
  GContextViewportInfo const& viewport = getViewportInfo();
  // Pushed before the matrices are tested, so that one that fails is recorded under the viewport's
  // id.
  pushId(viewport.getViewportId());
  for (Trf const* trf : {&viewport.getModelMatrix(), &viewport.getModelMatrix2d(), &viewport.getModelMatrixAnn()})
    testTrf(*trf);
  for (Trf4 const* trf : {&viewport.getProjMatrix(), &viewport.getProjMatrix2d(), &viewport.getProjMatrixAnn()})
    testTrf(*trf);
  return GRR_GoOn;
}
GRenderResults GContextTestData::drawViewportNodeEnd(GViewportRenderNode const& node) {
  GContextGdi::drawViewportNodeEnd(node);
  popId();
  return GRR_GoOn;
}

GRenderResults GContextTestData::drawElementNodeBegin(GElementRenderNode const& node) {
  GContextElementInfo const& element = *node.getDrawInfo();
  // Pushed ahead of the early returns below, because drawElementNodeEnd pops in every case.
  pushId(element.getElementId());
  GRep const* const graphics = element.getGRep();
  if (!graphics) return GRR_GoOn;
  double box[2][3];
  if (!graphics->getBBox(box)) {
    dbgWarn(5, sourceFile, "Invalid bounding box for element %d. Could be ok.. or not.", peekId().asInteger());
    return GRR_GoOn;
  }
  testPoint(box[0]);
  testPoint(box[1]);
  // An element can be too large with both corners in bounds: from (-100000, -100000, 0) to
  // (100000, 100000, 0) the diagonal is about 282843, more than 211204.
  if ((XYZ(box[1]) - XYZ(box[0])).length() > longestDiagonal) m_largeElements.insert(peekId());
  return GRR_GoOn;
}
GRenderResults GContextTestData::drawElementNodeEnd(GElementRenderNode const& node) {
  // The id is popped even when it is the wrong one, so a single missing end call shifts the ids of
  // the elements around it, too.
  if (popId() != node.getDrawInfo()->getElementId()) dbgWarn(8, sourceFile, "Element ids stack messed up");
  return GRR_GoOn;
}

GRenderResults GContextTestData::drawGeomNode(GGeomRenderNode const& node) {
  // A node whose type doesn't match its geometry makes the cast null, which passes. Other types
  // are covered here only by the box tested in drawElementNodeBegin.
  switch (node.getType()) {
  case RNT_Line: testLine(dynamic_cast<GLine const*>(node.getGNode())); break;
  case RNT_Polyline: testPolyline(dynamic_cast<GPolyLine const*>(node.getGNode())); break;
  case RNT_Polymesh: testMesh(dynamic_cast<GPolyMesh const*>(node.getGNode())); break;
  default: break;
  }
  return GRR_GoOn;
}
GRenderResults GContextTestData::drawImageNode(GImageRenderNode const& node) {
  GImage const& image = node.getImage();
  if (image.hasImageInfo()) testTrf(image.getImageInfo().getTrf());
  return GRR_GoOn;
}

void GOutputTestData::drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool) {
  m_context.testPoints(points);
}
void GOutputTestData::drawRegion(Arr<int> const&, Arr<double[3]> const& points) { m_context.testPoints(points); }
void GOutputTestData::drawLine(double const* p0, double const* p1, double const*) {
  m_context.testPoint(p0);
  m_context.testPoint(p1);
}
void GOutputTestData::drawPoint(double const* p) { m_context.testPoint(p); }

// --- Findings

void GContextTestData::clearAll() {
  // This empties the stack as well: called between a begin and its end, it leaves the end call
  // nothing to pop.
  m_ids.clear();
  m_farElements.clear();
  m_largeElements.clear();
  m_numDraws = 0;
}

void GContextTestData::drawEnd() {
  // drawBegin does the counting. What the first draw found stays in the sets and is reported
  // together with the second's.
  if (m_numDraws != 2) return;
  reportProblems();
  m_farElements.clear();
  m_largeElements.clear();
}

// Each id is followed by the separator, the last one too: 7 and 12 give "7; 12; ".
static std::string listIds(crs::Set<ElementId> const& ids) {
  std::string text;
  for (ElementId const id : ids) text += std::to_string(id.asInteger()) + "; ";
  return text;
}

void GContextTestData::reportProblems() {
  if (!m_farElements.empty()) {
    dbgWarn(8, sourceFile, "Elements too far from origin detected. The project needs to be moved close to origin.");
    dbgWarn(5, sourceFile, "Elements at large distance from origin: %s", listIds(m_farElements).c_str());
  }
  if (!m_largeElements.empty())
    dbgWarn(8, sourceFile,
            "Elements that are too large to be modelled properly have been detected. These elements need to be "
            "deleted. Element ids are: %s",
            listIds(m_largeElements).c_str());
}
