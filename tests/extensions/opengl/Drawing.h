/*
 * Small helpers that draw plain shapes, meshes and shadows into a graphics context, or set up the
 * light for them. State goes in as render nodes and the geometry follows through the context or
 * its output. Colour and line width stay in force after a call, so order counts: a fill after
 * setPen also changes the colour of later lines.
 */
#pragma once
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Stages/GStencilData.h"
#include "platform/geometry/XYZ.h"
#include <algorithm>
#include <functional>

// What the tests of this room draw

inline constexpr COLORREF redColor = 0x0000FF, greenColor = 0x00FF00, blueColor = 0xFF0000;  // 0x00BBGGRR

inline Arr<double[3]> toPoints(std::initializer_list<XYZ> places) {
  Arr<double[3]> points;
  // Arrays can't be assigned, so the coordinates are copied into the slot that extend has just
  // added.
  for (XYZ const& p : places) std::copy_n(p.data(), 3, *points.extend());
  return points;
}
// Two corners take the height of low and two that of high, so the rectangle slopes unless both are
// equal.
inline Arr<double[3]> rectangle(XYZ const& low, XYZ const& high) {  // level
  return toPoints({low, {high.x, low.y, low.z}, high, {low.x, high.y, high.z}});
}
inline void fill(GContext& context, COLORREF color, XYZ const& low, XYZ const& high, int transparency = 0) {
  context.drawRenderNode(GColorRenderNode(color, transparency));
  context.output()->drawRegion({4}, rectangle(low, high));
}
// The corners must follow each other round the outline, as they form a single loop.
inline void fill(GContext& context, COLORREF color, std::initializer_list<XYZ> corners) {
  context.drawRenderNode(GColorRenderNode(color));
  context.output()->drawRegion({int(corners.size())}, toPoints(corners));
}
inline void line(GContext& context, XYZ const& from, XYZ const& to) {
  context.drawRenderNode(GRawLineRenderNode(from.data(), to.data()));
}
inline void setPen(GContext& context, COLORREF color, float width, int transparency = 0) {
  context.drawRenderNode(GColorRenderNode(color, transparency));
  context.drawRenderNode(GLineWidthRenderNode(width, true, false, false));
}

// A square of two triangles, with the z axis as normal
inline Owner<FacetedTopology> makeSquare(int options = 0, double height = 0) {
  Owner<FacetedTopology> mesh(FacetedTopology::createFacetedTopology(options));
  double const up[3] = {0, 0, 1};
  for (auto const& p : {XYZ(-10, -10, height), {10, -10, height}, {10, 10, height}, {-10, 10, height}})
    mesh->addPoint({p.x, p.y, p.z}, up, false, nullptr, 1);
  // Both triangles run counter-clockwise seen from above, in keeping with the normal, and share
  // the diagonal from corner 0 to 2.
  int const facets[2][3] = {{0, 1, 2}, {0, 2, 3}};
  for (auto const& facet : facets) mesh->addFacet(facet, nullptr, nullptr);
  return mesh;
}

inline void drawMesh(GContext& context, FacetedTopology const& mesh) {
  GFacetedTopologyRaw const drawable(&mesh, false, nullptr, nullptr);
  context.output()->drawPolymesh(&drawable);
}

// sunlight: its direction
inline void setSun(GContextViewportInfo& viewport, XYZ sunlight) {
  sunlight.unit(&sunlight);
  SolarCalculatorImpl sun;
  sun.setSunDirection(sunlight);
  viewport.setSolarInformation(sun);
  viewport.setLightExtrusionRatio(100);
}
struct ShadowStencil : GStencilData {  // where the mark of one isn't, nothing is drawn
  ShadowStencil() : GStencilData(StencilOp_Replace, StencilOp_Keep, 0x3F, Stencil_NotEqual, 0x20, 0x1F) {}
};
// Darkens what lies in the shadows of what drawBodies draws
inline void drawShadows(GContextZBuffer& context, std::function<void()> const& drawBodies) {
  // A copy, because the context's settings are replaced while the bodies are drawn and must be
  // back before the darkening.
  GContextViewportInfo const viewport = context.getViewportInfo();
  GContextViewportInfo shadows = viewport;
  shadows.setDrawingAlgorithm(DA_GroundAndSun);
  context.setViewportInfo(shadows);
  drawBodies();
  context.setViewportInfo(viewport);
  // Black, about half transparent, for the area that the stencil lets through. This function
  // doesn't clear the stencil; drawGround does so after the call.
  context.drawRenderNode(GColorRenderNode(0, 128));
  context.drawStencilBuffer(ShadowStencil(), false, false, false);
}
