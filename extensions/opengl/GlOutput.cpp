#include "extensions/opengl/GlOutput.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Views/GView.h"
#include "extensions/opengl/GlContext.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Polygon.h"
#include "platform/geometry/Vec.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <cmath>

GlOutput::Corner GlOutput::toClip(double const* p) const {
  auto const& m = m_context->m_localToClip.m;
  auto const row = [&](int r) { return m[r][0] * p[0] + m[r][1] * p[1] + m[r][2] * p[2] + m[r][3]; };
  return {row(0), row(1), row(2), row(3)};
}

static std::uint32_t toPixel(COLORREF colorWithTransparency) { return gfx::swapRedAndBlue(colorWithTransparency); }

// The colour of surfaces. Under lighting it is the material's, brighter where they turn to the sun.
struct GlOutput::Light {
  explicit Light(GlContext const& context) : m_isOn(context.getZBufferAttrNode().getEnableLighting()) {
    if (!m_isOn) {
      m_color = context.getColorNode().getColorRGBA();
      return;
    }
    GView const& view = *context.getGView();
    m_color = context.getMaterialNode().getMaterialColor();
    if (context.getHilited()) m_color = getOptions().hiliteColor | (m_color & 0xFF000000);
    if (context.getPrehilited()) m_color = getOptions().preHiliteColor | (m_color & 0xFF000000);
    m_isPerspective = view.getProjectionMethodType() == Projection_Perspective;
    view.getViewDirOrLocalEyePos(m_eye.data());
    XYZ const sunlight = context.getViewportInfo().getSolarInformation().getSunDirection();
    view.getGlobalToLocalTrf().transformVector(-1 * sunlight).unit(&m_toSun);
  }
  bool isTransparent() const { return m_color >> 24 != 0; }
  void setColor(COLORREF color) { m_color = color | (m_color & 0xFF000000); }  // keeps the transparency

  // normal: either of the two that the surface has there
  std::uint32_t shade(XYZ const& normal, double const* point) const {
    if (!m_isOn) return toPixel(m_color);
    XYZ const toEye = m_isPerspective ? m_eye - XYZ(point) : m_eye;
    double const toSun = normal.dot(m_toSun);
    double const brightness = 0.6 + 0.4 * std::max(0.0, normal.dot(toEye) < 0 ? -toSun : toSun);
    auto const channel = [&](int shift) {
      return std::uint32_t((m_color >> shift & 0xFF) * brightness + 0.5) << shift;
    };
    return toPixel((m_color & 0xFF000000) | channel(0) | channel(8) | channel(16));
  }

private:
  bool m_isOn;
  bool m_isPerspective = false;
  std::uint32_t m_color;  // 0xTTBBGGRR
  XYZ m_eye;              // where it is, or the direction to it
  XYZ m_toSun;
};

// Surfaces

static GlVertex makeVertex(double x, double y, double z, double w, std::uint32_t color) {
  return {float(x), float(y), float(z), float(w), color};
}

void GlOutput::drawPolymesh(GFacetedTopology const* drawable) {
  if (!m_context->m_frame) return;
  FacetedTopology const& mesh = drawable->getFacetedTopology();
  mesh.getPoints(m_points);
  mesh.getFacets(m_facets);
  if (m_points.empty() || m_facets.empty()) return;
  GContext::addNumDrawnTriangles(m_facets.size());

  Light light(*m_context);
  GlState const state = m_context->makeState(true, light.isTransparent());
  auto const isCorner = [&](int i) { return 0 <= i && i < m_points.size(); };
  auto const vertex = [&](int i, XYZ const& normal) {
    Corner const corner = toClip(m_points[i]);
    return makeVertex(corner.x, corner.y, corner.z, corner.w, light.shade(normal, m_points[i]));
  };
  ColorsFlag const colors = mesh.getColorsFlag();
  bool const hasFacetColors = colors == CF_OneImmPerFacet || colors == CF_ThreeImmPerFacet;
  bool const hasPointColors = colors == CF_OneImmPerPoint;

  // Facets that share their corners
  if (mesh.getNormalsFlag() != NF_OnePerFacet && !hasFacetColors) {
    XYZ normal;
    bool const hasNormals = mesh.getNormalsFlag() == NF_OnePerPoint;
    if (hasNormals) mesh.getNormals(m_normals);
    else {
      double common[3] = {0, 0, 0};
      normal = XYZ(mesh.getCommonNormal(common));
    }
    GlFrame::Room const room = m_context->m_frame->add(state, m_points.size(), m_facets.size());
    for (int i = 0; i < m_points.size(); ++i) {
      if (hasNormals && i < m_normals.size()) normal = {m_normals[i][0], m_normals[i][1], m_normals[i][2]};
      if (hasPointColors) light.setColor(mesh.getColor(i, nullptr));
      room.vertices[i] = vertex(i, normal);
    }
    std::uint32_t* corner = room.corners;
    for (auto const& facet : m_facets)
      for (int const i : facet) *corner++ = room.first + (isCorner(i) ? i : 0);
    return;
  }

  // Facets with corners of their own
  if (mesh.getNormalsFlag() != NF_OneForAll) mesh.getNormals(m_normals);
  double common[3] = {0, 0, 0};
  XYZ const commonNormal(mesh.getCommonNormal(common));
  GlFrame::Room const room = m_context->m_frame->add(state, 3 * m_facets.size(), m_facets.size());
  for (int facet = 0; facet < m_facets.size(); ++facet)
    for (int k = 0; k < 3; ++k) {
      int const i = isCorner(m_facets[facet][k]) ? m_facets[facet][k] : 0;
      int const n = mesh.getNormalsFlag() == NF_OnePerPoint ? i : facet;
      XYZ const normal = mesh.getNormalsFlag() == NF_OneForAll || n >= m_normals.size()
                             ? commonNormal
                             : XYZ(m_normals[n][0], m_normals[n][1], m_normals[n][2]);
      if (colors == CF_ThreeImmPerFacet) light.setColor(mesh.getColor(facet, k));
      else if (hasFacetColors) light.setColor(mesh.getColor(facet, nullptr));
      else if (hasPointColors) light.setColor(mesh.getColor(i, nullptr));
      room.vertices[3 * facet + k] = vertex(i, normal);
      room.corners[3 * facet + k] = room.first + 3 * facet + k;
    }
}

void GlOutput::drawTriangle(double const* p0, double const* p1, double const* p2) {
  if (!m_context->m_frame) return;
  GContext::addNumDrawnTriangles(1);
  double sides[2][3];
  vecSub(p1, p0, sides[0]);
  vecSub(p2, p0, sides[1]);
  XYZ normal;
  vecCrossUnit(sides[0], sides[1], normal.data());
  Light const light(*m_context);
  GlFrame::Room const room = m_context->m_frame->add(m_context->makeState(true, light.isTransparent()), 3, 1);
  double const* const points[] = {p0, p1, p2};
  for (int i = 0; i < 3; ++i) {
    Corner const corner = toClip(points[i]);
    room.vertices[i] = makeVertex(corner.x, corner.y, corner.z, corner.w, light.shade(normal, points[i]));
    room.corners[i] = room.first + i;
  }
}

// Twice the area of the first loop, as a vector perpendicular to it
static XYZ findNormal(Arr<double[3]> const& points, int count) {
  XYZ normal;
  for (int i = 0; i < count; ++i) normal = normal + XYZ(points[i]).cross(XYZ(points[(i + 1) % count]));
  return normal;
}

void GlOutput::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  if (!m_context->m_frame || loopSizes.empty()) return;
  XYZ normal = findNormal(points, loopSizes[0]);
  int const axis = vecMaxCompIdx(normal.data());  // the region is triangulated as it is seen along it
  m_flatPoints.resize(points.size());
  for (int i = 0; i < points.size(); ++i) {
    m_flatPoints[i][0] = points[i][(axis + 1) % 3];
    m_flatPoints[i][1] = points[i][(axis + 2) % 3];
  }
  Arr<int[3]> const triangles = gfx::triangulate(loopSizes, m_flatPoints);
  if (triangles.empty()) return;
  GContext::addNumDrawnTriangles(triangles.size());

  normal.unit(&normal);
  Light const light(*m_context);
  GlFrame::Room const room =
      m_context->m_frame->add(m_context->makeState(true, light.isTransparent()), points.size(), triangles.size());
  for (int i = 0; i < points.size(); ++i) {
    Corner const corner = toClip(points[i]);
    room.vertices[i] = makeVertex(corner.x, corner.y, corner.z, corner.w, light.shade(normal, points[i]));
  }
  std::uint32_t* corner = room.corners;
  for (auto const& triangle : triangles)
    for (int const i : triangle) *corner++ = room.first + i;
}

// Lines

void GlOutput::drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool filled) {
  if (!m_context->m_frame || points.size() < 2) return;
  if (filled) return drawRegion({points.size()}, points);
  GLinePatternRenderNode const& pattern = m_context->getLinePatternNode();
  if (m_usesLinePatterns && pattern.getLinePatternId().isValid())
    return GContextUtil::drawDashedPolyLine(m_context->getGView(), points, pattern.getLinePatternSegments(),
                                            pattern.getScreenSized(), m_context->solidOutput());
  for (int i = 0; i + 1 < points.size(); ++i) drawLine(points[i], points[i + 1], nullptr);
}

void GlOutput::drawLine(double const* p0, double const* p1, double const*) {
  if (!m_context->m_frame) return;
  GLinePatternRenderNode const& pattern = m_context->getLinePatternNode();
  if (m_usesLinePatterns && pattern.getLinePatternId().isValid())
    GContextUtil::drawDashedPolyLine(m_context->getGView(), p0, p1, pattern.getLinePatternSegments(),
                                     pattern.getScreenSized(), m_context->solidOutput());
  else if (m_usesLinePatterns && pattern.getPixelLinePattern() != 0)
    GContextUtil::drawLineWithPixelPattern(m_context->getGView(), p0, p1, pattern.getPixelLinePattern(),
                                           m_context->solidOutput());
  else drawSolidLine(p0, p1);
}

double GlOutput::findLineWidth() const {
  GLineWidthRenderNode const& node = m_context->getLineWidthNode();
  return std::max(
      1.0f, node.findPageLineWidth(*m_context->getGView(), m_context->getViewportInfo(), m_context->getThinLines()));
}

// What lies exactly between two pixels goes to the right or lower one, as on other devices.
static constexpr double nudge = 1.0 / 64;

void GlOutput::drawSolidLine(double const* p0, double const* p1) {
  GContext::addNumDrawnLines(1);
  Corner ends[2] = {toClip(p0), toClip(p1)};
  // Cut off what lies before the near plane: behind the eye nothing has a place on the screen.
  double const depths[2] = {ends[0].z + ends[0].w, ends[1].z + ends[1].w};
  if (depths[0] < 0 && depths[1] < 0) return;
  for (int i = 0; i < 2; ++i) {
    if (depths[i] >= 0) continue;
    double const t = depths[i] / (depths[i] - depths[1 - i]);
    Corner const &from = ends[i], &to = ends[1 - i];
    ends[i] = {std::lerp(from.x, to.x, t), std::lerp(from.y, to.y, t), std::lerp(from.z, to.z, t),
               std::lerp(from.w, to.w, t)};
  }
  if (ends[0].w <= 0 || ends[1].w <= 0) return;

  double const toPixels[2] = {m_context->m_frame->getWidth() / 2.0, m_context->m_frame->getHeight() / 2.0};
  double along[2] = {(ends[1].x / ends[1].w - ends[0].x / ends[0].w) * toPixels[0],
                     (ends[1].y / ends[1].w - ends[0].y / ends[0].w) * toPixels[1]};
  double const length = std::hypot(along[0], along[1]);
  if (!(length > 1e-6)) return;
  for (double& coordinate : along) coordinate /= length;
  double const width = findLineWidth();
  double const end = m_context->getLineWidthNode().getRoundLinesEnd() ? (width - 1) / 2 : 0;  // corners have no gaps

  std::uint32_t const color = m_context->getColorNode().getColorRGBA();
  GlFrame::Room const room = m_context->m_frame->add(m_context->makeState(false, color >> 24 != 0), 4, 2);
  for (int i = 0; i < 4; ++i) {
    Corner const& p = ends[i / 2];
    double const forward = i / 2 ? end : -end, left = i % 2 ? width / 2 : -width / 2;
    double const x = along[0] * forward - along[1] * left + nudge, y = along[1] * forward + along[0] * left - nudge;
    room.vertices[i] = makeVertex(p.x + x / toPixels[0] * p.w, p.y + y / toPixels[1] * p.w, p.z, p.w, toPixel(color));
  }
  int const corners[] = {0, 1, 2, 2, 1, 3};
  for (int i = 0; i < 6; ++i) room.corners[i] = room.first + corners[i];
}

void GlOutput::drawOutline(Outline const& box) {
  if (!m_context->m_frame || !box.isNonEmpty()) return;
  for (int axis = 0; axis < 3; ++axis)
    for (int i = 0; i < 4; ++i) {
      XYZ ends[2];
      for (int end = 0; end < 2; ++end) {
        ends[end][axis] = box[end][axis];
        ends[end][(axis + 1) % 3] = box[i % 2][(axis + 1) % 3];
        ends[end][(axis + 2) % 3] = box[i / 2][(axis + 2) % 3];
      }
      drawSolidLine(ends[0].data(), ends[1].data());
    }
}

// Points

void GlOutput::drawSquare(GlState const& state, double const* center, double width) {
  Corner const p = toClip(center);
  if (p.w <= 0) return;
  std::uint32_t const color = toPixel(m_context->getColorNode().getColorRGBA());
  double const x = width / m_context->m_frame->getWidth() * p.w, y = width / m_context->m_frame->getHeight() * p.w;
  double const nudgeX = 2 * nudge / m_context->m_frame->getWidth() * p.w;
  double const nudgeY = 2 * nudge / m_context->m_frame->getHeight() * p.w;
  GlFrame::Room const room = m_context->m_frame->add(state, 4, 2);
  room.vertices[0] = makeVertex(p.x - x + nudgeX, p.y - y - nudgeY, p.z, p.w, color);
  room.vertices[1] = makeVertex(p.x + x + nudgeX, p.y - y - nudgeY, p.z, p.w, color);
  room.vertices[2] = makeVertex(p.x - x + nudgeX, p.y + y - nudgeY, p.z, p.w, color);
  room.vertices[3] = makeVertex(p.x + x + nudgeX, p.y + y - nudgeY, p.z, p.w, color);
  int const corners[] = {0, 1, 2, 2, 1, 3};
  for (int i = 0; i < 6; ++i) room.corners[i] = room.first + corners[i];
}

void GlOutput::drawPoint(double const* p) {
  if (!m_context->m_frame) return;
  drawSquare(m_context->makeState(false, m_context->getColorNode().getTransparency() != 0), p, findLineWidth());
}

void GlOutput::drawBitmap(GContextBitmapDrawInfo const& info) { m_context->drawBitmap(info); }

void GlOutput::drawTestPoint(double const* p) {
  GlState state = m_context->makeState(false, false);
  state.attributes.setEnableDepthTest(true);
  state.attributes.setEnableDepthMask(false);
  state.attributes.setEnableColorAndAlphaMask(false);
  state.attributes.setEnableStencilTest(false);
  drawSquare(state, p, 1);
}
