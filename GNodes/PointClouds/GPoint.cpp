/*
 * Says how a point is saved and loaded, and takes in and prints its three coordinates.
 */
#include "GNodes/PointClouds/GPoint.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Finite.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GPoint) {
  list.base<GNode>();
  list.version(3);
  list.member("m_coord", &GPoint::m_coord);
  list.member("m_size", &GPoint::m_size);
  list.member("m_pointFlags", &GPoint::m_pointFlags);
  // Doubles the size, so a stored 3 becomes 6. Going through unsigned lets a huge value wrap,
  // where a signed overflow would be undefined.
  list.upgrade(2, [](GPoint& point) { point.m_size = int(unsigned(point.m_size) * 2); });
}

GPoint::GPoint(double const* xyz, COLORREF color) : m_color(color) { setCoord(xyz); }

void GPoint::setCoord(double const* xyz) {
  // This only warns: the coordinates are stored all the same.
  if (!gfx::isFinite(xyz)) dbgWarn(8, "GNodes/GPoint", "A point is nowhere.");
  std::copy_n(xyz, 3, m_coord);
}

void GPoint::dump(ADumpContext& out) const {
  GNode::dump(out);
  out.printf("   coord= (%.12g, %.12g, %.12g)\n", m_coord[0], m_coord[1], m_coord[2]);
}
