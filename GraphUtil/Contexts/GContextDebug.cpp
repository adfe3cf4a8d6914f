/*
 * Writes a text trace of the drawing calls while passing them on to the wrapped context. Element
 * and geometry calls are written here and then go on through ForwardingContext. Primitives arrive
 * through the outputs that output() and solidOutput() hand out: these write through this context
 * first and then call the matching output of the wrapped context. While model clipping is on, a
 * further output stands in front of them.
 */
#include "GraphUtil/Contexts/GContextDebug.h"
#include "GNodes/Tree/GNode.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "platform/foundation/AString.h"
#include "platform/services/Files.h"
#include <climits>
#include <unistd.h>

namespace {

// The buffer has one character more than the longest host name, for the closing zero. If the name
// can't be read it counts as empty, and the file's name then starts with just "dump.".
std::string newFile() {
  char computer[HOST_NAME_MAX + 1];
  if (gethostname(computer, sizeof computer) != 0) computer[0] = 0;
  return AutoName::newFile(AutoName::journalDirectory(), AString::format("dump.%s", computer), "txt").toUtf8();
}

}

GContextDebug::GContextDebug(GContext* context) : ForwardingContext(context) {
  // Must come before open: with failbit in the mask, a file that can't be opened throws instead of
  // leaving a stream that drops everything.
  m_file.exceptions(std::ios::failbit);
  m_file.open(newFile());
  m_file.exceptions(std::ios::goodbit);  // a disk that is full later on is no reason to stop drawing
  m_dump.printf("Inititalize Debug context\n");
}
GContextDebug::~GContextDebug() { m_dump.printf("Destroy Debug context\n"); }

// -1 stands for a node without draw info, so that its begin and end still show up in the trace.
static int elementIdOf(GElementRenderNode const& node) {
  return node.getDrawInfo() ? node.getDrawInfo()->getElementId().asInteger() : -1;
}
// The line is written before the call goes on, so it precedes whatever the wrapped context does
// with the element.
GRenderResults GContextDebug::drawElementNodeBegin(GElementRenderNode const& node) {
  m_dump.printf("Begin Element Node: %d\n", elementIdOf(node));
  return ForwardingContext::drawElementNodeBegin(node);
}
GRenderResults GContextDebug::drawElementNodeEnd(GElementRenderNode const& node) {
  m_dump.printf("End Element Node: %d\n", elementIdOf(node));
  return ForwardingContext::drawElementNodeEnd(node);
}
// The render node's own dump comes first, then that of its graphic node, if there is one.
GRenderResults GContextDebug::drawGeomNode(GGeomRenderNode const& node) {
  m_dump.printf("Draw Geom Node\nGeom dump\n");
  node.dump(m_dump);
  dump(node.getGNode());
  return ForwardingContext::drawGeomNode(node);
}

// Clipping is looked at on each call, so the result can differ from one call to the next and
// should not be kept across a change of the clipping node. The plain output is made even while
// clipping is on, because the clipped one is built on top of it.
GOutput* GContextDebug::output() {
  if (!m_output) m_output = new GDebugOutput(this);
  if (!getClippingNode().getModelClipping()) return m_output.get();
  if (!m_clippedOutput) m_clippedOutput = new GDebugClippedOutput(this, m_output.get());
  return m_clippedOutput.get();
}
GOutput* GContextDebug::solidOutput() {
  if (!m_solidOutput) m_solidOutput = new GDebugSolidOutput(this);
  if (!getClippingNode().getModelClipping()) return m_solidOutput.get();
  if (!m_clippedSolidOutput) m_clippedSolidOutput = new GDebugClippedOutput(this, m_solidOutput.get());
  return m_clippedSolidOutput.get();
}

// Without params the default range of GOutput is written, so the trace shows a parameter range for
// every line.
void GContextDebug::drawLine(double const* p0, double const* p1, double const* params) {
  double const* const range = params ? params : GOutput::getDefParams();
  m_dump.printf("Draw Line: (%f, %f, %f) (%f, %f, %f); parameter (%f, %f)\n", p0[0], p0[1], p0[2], p1[0], p1[1], p1[2],
                range[0], range[1]);
  dump(getCrNode());
}
void GContextDebug::drawPoint(double const* p) {
  m_dump.printf("Draw Point: (%f, %f, %f) \n", p[0], p[1], p[2]);
  dump(getCrNode());
}
void GContextDebug::drawTriangle(double const* p0, double const* p1, double const* p2) {
  m_dump.printf("Draw Triangle: (%f, %f, %f) (%f, %f, %f) (%f, %f, %f)\n", p0[0], p0[1], p0[2], p1[0], p1[1], p1[2],
                p2[0], p2[1], p2[2]);
  dump(getCrNode());
}
// The count is written even for a polyline that is too short: one point gives the line "num points
// 1" and then neither coordinates nor a node dump. The parameters and their range are left out of
// the trace.
void GContextDebug::drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool filled) {
  m_dump.printf("Draw Polyline: num points %d, filed %d\n", points.size(), filled);
  if (points.size() < 2) return;
  for (auto const& p : points) m_dump.printf("(%f, %f, %f)\n", p[0], p[1], p[2]);
  dump(getCrNode());
}
void GContextDebug::dump(GNode const* node) {
  if (!node) return;
  m_dump.printf("GNode dump\n");
  node->dump(m_dump);
}

// Outputs

GOutput* GDebugOutput::getTarget() const { return getDebugContext()->getOwnerContext()->output(); }
// The wrapped context is asked again for each primitive and its answer is not stored, so a switch
// to another output there takes effect at once. This override is all that differs from
// GDebugOutput; the writing is inherited.
GOutput* GDebugSolidOutput::getTarget() const { return getDebugContext()->getOwnerContext()->solidOutput(); }

// Meshes, regions, outlines and bitmaps go straight to the target, since the context's functions
// for them write nothing.
void GDebugOutput::drawPolymesh(GFacetedTopology const* mesh) { getTarget()->drawPolymesh(mesh); }
void GDebugOutput::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  getTarget()->drawRegion(loopSizes, points);
}
void GDebugOutput::drawOutline(Outline const& box) { getTarget()->drawOutline(box); }
void GDebugOutput::drawBitmap(GContextBitmapDrawInfo const& info) { getTarget()->drawBitmap(info); }
// Triangles, polylines, lines and points are written first and then handed on with the same
// arguments.
void GDebugOutput::drawTriangle(double const* p0, double const* p1, double const* p2) {
  m_context->drawTriangle(p0, p1, p2);
  getTarget()->drawTriangle(p0, p1, p2);
}
void GDebugOutput::drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) {
  m_context->drawPolyline(points, params, range, filled);
  getTarget()->drawPolyline(points, params, range, filled);
}
void GDebugOutput::drawLine(double const* p0, double const* p1, double const* params) {
  m_context->drawLine(p0, p1, params);
  getTarget()->drawLine(p0, p1, params);
}
void GDebugOutput::drawPoint(double const* p) {
  m_context->drawPoint(p);
  getTarget()->drawPoint(p);
}

// None of these functions writes to the trace itself. That is left to the plain or solid debug
// output that this one was constructed with, so a primitive isn't written twice.
void GDebugClippedOutput::drawPolymesh(GFacetedTopology const* mesh) { getTarget()->drawPolymesh(mesh); }
void GDebugClippedOutput::drawTriangle(double const* p0, double const* p1, double const* p2) {
  getTarget()->drawTriangle(p0, p1, p2);
}
void GDebugClippedOutput::drawPolyline(Arr<double[3]> const& points, double const* params, double const* range,
                                       bool filled) {
  getTarget()->drawPolyline(points, params, range, filled);
}
void GDebugClippedOutput::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  getTarget()->drawRegion(loopSizes, points);
}
void GDebugClippedOutput::drawLine(double const* p0, double const* p1, double const* params) {
  getTarget()->drawLine(p0, p1, params);
}
void GDebugClippedOutput::drawPoint(double const* p) { getTarget()->drawPoint(p); }
void GDebugClippedOutput::drawOutline(Outline const& box) { getTarget()->drawOutline(box); }
void GDebugClippedOutput::drawBitmap(GContextBitmapDrawInfo const& info) { getTarget()->drawBitmap(info); }
void GDebugClippedOutput::drawPointCloud(GContextPointCloudDrawInfo const& info) { getTarget()->drawPointCloud(info); }
