/*
 * Grows one box from the points, lines, meshes and boxes that an outliner hands over, and decides
 * which nodes may add to it. The draw methods that measure something do nothing while the
 * accumulator is suspended. isExcluded joins suspension, the visibility mask, the exclusion
 * manager and visibility in the view. For shared graphics, needsNestedGRepTraversal tells whether
 * the box they keep will do, and proceessNestedGRepWithoutTraversal then takes it over without a
 * walk.
 */
#include "GraphUtil/Outlines/GOutlinerAccumulator.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Outlines/GOutlinerExclusionMgr.h"
#include "Standard/GraphicsHigherDLLAccess.h"
#include "platform/objects/MemberList.h"
#include <utility>

DEFINE_RUNTIME_CLASS(GOutlinerExclusionMgr, AObject);

std::uint32_t GOutlinerVisTypeMask::convertToMask(VisibleType type) {
  if (type >= VisType_PickedOrRetouched && type <= VisType_PrehilitedExactly) return 1u << type;
  if (type == VisType_Ordinary || type == VisType_Cleaned || type == VisType_HiliteCleaned) return 1;
  dbgWarn(8, "GraphUtil/GOutliner", "GOutlinerVisTypeMask::convertToMask not implemented for VisibleType");
  // This is bit 9, which allVisible contains: an unknown type is still taken under the default
  // mask, but drops out under a narrower one that lacks the bit.
  return 512;
}

bool GOutlinerAccumulator::isExcluded(GNode const& node) const {
  if (m_isSuspended || !(m_visTypes & GOutlinerVisTypeMask::convertToMask(node.getVisibleType()))) return true;
  return (m_exclusions && !m_exclusions->acceptsNode(node)) || !gfx::isNodeVisible(node, m_view);
}

bool GOutlinerAccumulator::setSuspended(bool on) { return std::exchange(m_isSuspended, on); }

void GOutlinerAccumulator::drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool) {
  if (m_isSuspended) return;
  for (auto const& point : points) m_outline.addPoint(point);
}

void GOutlinerAccumulator::drawLine(double const* p0, double const* p1, double const*) {
  if (m_isSuspended) return;
  m_outline.addPoint(p0);
  m_outline.addPoint(p1);
}

void GOutlinerAccumulator::drawPoint(double const* p) {
  if (!m_isSuspended) m_outline.addPoint(p);
}

void GOutlinerAccumulator::drawOutline(Outline const& box) {
  if (!m_isSuspended) m_outline.addOutline(box);
}

void GOutlinerAccumulator::drawPolymesh(GFacetedTopology const* mesh) {
  if (m_isSuspended) return;
  int const numPoints = mesh->numPoints();
  for (int i = 0; i < mesh->numFacets(); ++i) {  // a mesh may have points that no facet uses
    int corners[3];
    double points[3][3];
    mesh->getFacetDataDouble(i, corners, points, nullptr, nullptr);
    // The cast turns a negative index into a huge one, so one comparison refuses both ends: with 8
    // points, -1 becomes 4294967295 and fails just as 8 does.
    for (int k = 0; k < 3; ++k)
      if (unsigned(corners[k]) < unsigned(numPoints)) m_outline.addPoint(points[k]);  // a damaged one lacks some
  }
}

void GOutlinerAccumulator::drawBitmap(GContextBitmapDrawInfo const&) {
  dbgWarn(8, "GraphUtil/GOutliner", "Non implemented in GOutlinerAccumulator.");
}

bool GOutlinerAccumulator::needsNestedGRepTraversal(GRep const*, GRepTraversalType) {
  return m_filterTestData || m_exclusions || m_visTypes != GOutlinerVisTypeMask::allVisible;
}

bool GOutlinerAccumulator::proceessNestedGRepWithoutTraversal(GRep const* graphics, GRepTraversalType type,
                                                              bool queryOnly) {
  if (needsNestedGRepTraversal(graphics, type)) return false;
  if (queryOnly) return true;
  double box[2][3];
  graphics->getBBox(box);
  // Assigned, not added: what the outline held before is lost, so the caller must have put it
  // aside.
  m_outline = Outline(XYZ(box[0]), XYZ(box[1]));
  if (graphics->ignoreBBoxBecauseOfScreenGraphics()) setIgnoreBBoxBecauseOfScreenGraphics(true);
  return true;
}
