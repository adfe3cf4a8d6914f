#include "extensions/opengl/GlOutput.h"
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Views/GView.h"
#include "extensions/opengl/GlContext.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Reused.h"
#include "platform/geometry/Finite.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Polygon.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

GlOutput::Corner GlOutput::toClip(double const* p) const {
  auto const& m = m_context->m_localToClip.m;
  auto const row = [&](int r) { return m[r][0] * p[0] + m[r][1] * p[1] + m[r][2] * p[2] + m[r][3]; };
  return {row(0), row(1), row(2), row(3)};
}

static std::uint32_t toPixel(COLORREF colorWithTransparency) { return gfx::swapRedAndBlue(colorWithTransparency); }

// The colour of surfaces. Under lighting it is the material's, brighter where they turn to the sun.
struct GlOutput::Light {
  Light(GlContext const& context, bool isSurface)
    : m_context(context), m_isSurface(isSurface), m_isOn(context.getZBufferAttrNode().getEnableLighting()) {
    std::uint32_t const color =
        m_isOn ? context.getMaterialNode().getMaterialColor() : context.getColorNode().getColorRGBA();
    m_color = context.highlight(color, isSurface);
    if (!m_isOn) return;
    GView const& view = *context.getGView();
    m_isPerspective = view.isPerspective();
    view.getViewDirOrLocalEyePos(m_eye.data());
    m_toSun = context.findSun();
  }
  bool isOn() const { return m_isOn; }
  bool isTransparent() const { return m_color >> 24 != 0; }
  void setColor(COLORREF color) {  // keeps the transparency
    m_color = m_context.highlight(color | (m_color & 0xFF000000), m_isSurface);
  }

  bool isSeenFromBehind(XYZ const& normal, double const* point) const {
    return normal.dot(m_isPerspective ? m_eye - XYZ(point) : m_eye) < 0;
  }
  // normal: of the side that is seen, of any length
  std::uint32_t shade(XYZ normal) const {
    if (!m_isOn) return toPixel(m_color);
    normal.unit(&normal);
    double const brightness = 0.6 + 0.4 * std::max(0.0, normal.dot(m_toSun));
    auto const channel = [&](int shift) {
      return std::uint32_t((m_color >> shift & 0xFF) * brightness + 0.5) << shift;
    };
    return toPixel((m_color & 0xFF000000) | channel(0) | channel(8) | channel(16));
  }

private:
  GlContext const& m_context;
  bool m_isSurface, m_isOn;
  bool m_isPerspective = false;
  std::uint32_t m_color;  // 0xTTBBGGRR
  XYZ m_eye;              // where it is, or the direction to it
  XYZ m_toSun;
};

// Surfaces

GlVertex GlOutput::makeVertex(Corner const& p, std::uint32_t color) {
  return {float(p.x), float(p.y), float(p.z), float(p.w), color, {float(p.moved[0]), float(p.moved[1])}, p.lineDepth};
}

bool GlOutput::readMesh(FacetedTopology const& mesh) {
  mesh.getPoints(m_points);
  mesh.getFacets(m_facets);
  auto const exists = [&](int point) { return unsigned(point) < unsigned(m_points.size()); };
  for (auto& facet : m_facets)
    if (!std::all_of(facet, facet + 3, exists)) std::fill_n(facet, 3, 0);  // damaged: nothing is seen of it
  return !m_points.empty() && !m_facets.empty();
}

XYZ GlOutput::findFacetNormal(int const (&facet)[3]) const {
  XYZ const start(m_points[facet[0]]);
  return (XYZ(m_points[facet[1]]) - start).cross(XYZ(m_points[facet[2]]) - start);
}

namespace {

struct MeshCorner {
  int point, facet, k;  // k: which of the facet's
  bool isFromBehind;    // so it is seen
};

}

void GlOutput::drawPolymesh(GFacetedTopology const* drawable) {
  if (!m_context->m_frame) return;
  if (!m_context->isDrawing()) return drawShadow(drawable);
  FacetedTopology const& mesh = drawable->getFacetedTopology();
  if (!readMesh(mesh)) return;
  GContext::addNumDrawnTriangles(m_facets.size());

  NormalsFlag const normals = mesh.getNormalsFlag();
  if (normals == NF_OneForAll) {
    m_normals.resize(1);
    mesh.getCommonNormal(m_normals[0]);
  } else {
    mesh.getNormals(m_normals);
  }
  auto const findCornerNormal = [&](int point, int facet) {
    int const i = normals == NF_OneForAll ? 0 : normals == NF_OnePerPoint ? point : facet;
    return i < m_normals.size() ? XYZ(m_normals[i][0], m_normals[i][1], m_normals[i][2]) : XYZ();
  };

  Light light(*m_context, true);
  ColorsFlag const colors = mesh.getColorsFlag();
  // Corners can't tell which side of their facet is seen: on the outline of round things their normals point away.
  auto const isSeenFromBehind = [&](int facet) {
    auto const& [a, b, c] = m_facets[facet];
    XYZ const normal = findFacetNormal(m_facets[facet]),
              front = findCornerNormal(a, facet) + findCornerNormal(b, facet) + findCornerNormal(c, facet);
    return light.isSeenFromBehind(normal.dot(front) < 0 ? -normal : normal, m_points[a]);
  };

  // Neighbours share the corners of each side, unless these look different in each.
  bool const areShared = normals != NF_OnePerFacet && colors != CF_OneImmPerFacet && colors != CF_ThreeImmPerFacet;
  gfx::Reused<std::vector<MeshCorner>> corners;
  gfx::Reused<std::vector<int>> shared;  // two of each point; -1: not yet
  if (areShared) shared->assign(2 * m_points.size(), -1);
  for (int facet = 0; facet < m_facets.size(); ++facet) {
    bool const isFromBehind = light.isOn() && isSeenFromBehind(facet);
    for (int k = 0; k < 3; ++k) {
      int const point = m_facets[facet][k];
      int own = -1, &corner = areShared ? (*shared)[2 * point + isFromBehind] : own;
      if (corner < 0) {
        corner = int(corners->size());
        corners->push_back({point, facet, k, isFromBehind});
      }
      m_facets[facet][k] = corner;
    }
  }

  GlFrame::Room const room = m_context->m_frame->add(m_context->makeState(GlState::Surface, light.isTransparent()),
                                                     int(corners->size()), m_facets.size());
  std::transform(corners->begin(), corners->end(), room.vertices, [&](MeshCorner const& corner) {
    auto const& [point, facet, k, isFromBehind] = corner;
    if (colors == CF_OneImmPerPoint) light.setColor(mesh.getColor(point, nullptr));
    if (colors == CF_OneImmPerFacet) light.setColor(mesh.getColor(facet, nullptr));
    if (colors == CF_ThreeImmPerFacet) light.setColor(mesh.getColor(facet, k));
    XYZ const normal = findCornerNormal(point, facet);
    return makeVertex(toClip(m_points[point]), light.shade(isFromBehind ? -normal : normal));
  });
  std::uint32_t* next = room.corners;
  for (auto const& facet : m_facets)
    for (int const corner : facet) *next++ = room.first + corner;
}

void GlOutput::drawFlat(Arr<double[3]> const& points, Arr<int[3]> const& triangles, XYZ const& normal, bool isSurface) {
  if (triangles.empty()) return;
  GContext::addNumDrawnTriangles(triangles.size());
  Light const light(*m_context, isSurface);
  std::uint32_t const color = light.shade(light.isSeenFromBehind(normal, points[0]) ? -normal : normal);
  auto const draw = [&](GlState const& state) {
    GlFrame::Room const room = m_context->m_frame->add(state, points.size(), triangles.size());
    for (int i = 0; i < points.size(); ++i) room.vertices[i] = makeVertex(toClip(points[i]), color);
    std::uint32_t* corner = room.corners;
    for (auto const& triangle : triangles)
      for (int const i : triangle) *corner++ = room.first + i;
  };
  GlState state = m_context->makeState(isSurface ? GlState::Surface : GlState::Area, light.isTransparent());
  if (isSurface) return draw(state);
  if (!light.isTransparent()) draw(m_context->makeHidingState());
  state.attributes.setEnableDepthMask(false);
  draw(state);
}

void GlOutput::drawTriangle(double const* p0, double const* p1, double const* p2) {
  if (!m_context->isDrawing()) return;
  m_points.resize(3);
  std::copy_n(p0, 3, m_points[0]);
  std::copy_n(p1, 3, m_points[1]);
  std::copy_n(p2, 3, m_points[2]);
  m_facets.resize(1);
  std::iota(m_facets[0], m_facets[0] + 3, 0);
  drawFlat(m_points, m_facets, (XYZ(p1) - XYZ(p0)).cross(XYZ(p2) - XYZ(p0)), true);
}

// Of the first loop. It may run both ways round, as an 8 does.
static XYZ findNormal(Arr<double[3]> const& points, int count) {
  XYZ normal;
  for (int i = 2; i < count; ++i) {
    XYZ const start(points[0]), part = (XYZ(points[i - 1]) - start).cross(XYZ(points[i]) - start);
    normal = normal + (normal.dot(part) < 0 ? -part : part);
  }
  return normal;
}

// Above 0: on the side that is kept
static double findInside(GlFrame::Plane const& plane, auto const& corner) {
  return plane[0] * corner.x + plane[1] * corner.y + plane[2] * corner.z + plane[3] * corner.w;
}

void GlOutput::crop(Arr<int>* loopSizes, Arr<double[3]>* points) const {
  constexpr double reach = 1.5;  // of half a picture
  for (GlFrame::Plane const& side :
       {GlFrame::Plane{1, 0, 0, reach}, {-1, 0, 0, reach}, {0, 1, 0, reach}, {0, -1, 0, reach}}) {
    Arr<int> sizes;
    Arr<double[3]> kept;
    int first = 0;
    for (int const size : *loopSizes) {
      int const numBefore = kept.size();
      for (int i = 0, last = size - 1; i < size; last = i++) {
        double const* const from = (*points)[first + last];
        double const* const to = (*points)[first + i];
        double const before = findInside(side, toClip(from)), inside = findInside(side, toClip(to));
        if ((before < 0) != (inside < 0)) {
          double* const border = *kept.extend();
          for (int k = 0; k < 3; ++k) border[k] = std::lerp(from[k], to[k], before / (before - inside));
        }
        if (inside >= 0) std::copy_n(to, 3, *kept.extend());
      }
      if (kept.size() > numBefore) sizes.append(kept.size() - numBefore);
      first += size;
    }
    *loopSizes = std::move(sizes);
    *points = std::move(kept);
  }
}

void GlOutput::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  fillLoops(loopSizes, points, true);
}
void GlOutput::fillLoops(Arr<int> const& loopSizes, Arr<double[3]> const& points, bool isSurface) {
  if (!m_context->isDrawing() || loopSizes.empty()) return;
  if (!std::all_of(points.begin(), points.end(), gfx::isFinite))
    return dbgWarn(8, "extensions/GlOutput", "A polygon has corners that are nowhere. It isn't drawn.");
  // Where sides cross each other everywhere, finding triangles takes minutes. Few of them do so in the picture.
  constexpr int many = 2000;
  if (points.size() > many) {
    Arr<int> sizes = loopSizes;
    Arr<double[3]> corners = points;
    crop(&sizes, &corners);
    if (corners.size() < points.size()) return fillLoops(sizes, corners, isSurface);
  }
  XYZ const normal = findNormal(points, loopSizes[0]);
  int const axis = vecMaxCompIdx(normal.data());  // the region is triangulated as it is seen along it
  m_flatPoints.resize(points.size());
  for (int i = 0; i < points.size(); ++i) {
    m_flatPoints[i][0] = points[i][(axis + 1) % 3];
    m_flatPoints[i][1] = points[i][(axis + 2) % 3];
  }
  Arr<gfx::Crossing> crossings;
  Arr<int[3]> const triangles = gfx::triangulate(loopSizes, m_flatPoints, &crossings);
  m_points = points;
  for (gfx::Crossing const& crossing : crossings) {
    XYZ place;
    for (int i = 0; i < 4; ++i) place = place + crossing.shares[i] * XYZ(m_points[crossing.points[i]]);
    std::copy_n(place.data(), 3, *m_points.extend());
  }
  drawFlat(m_points, triangles, normal, isSurface);
}

// Lines

void GlOutput::drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool filled) {
  if (!m_context->isDrawing() || points.size() < 2) return;
  if (filled) {
    fillLoops({points.size()}, points, false);  // as other lines it lies in front of faces
    for (int i = 0; i < points.size(); ++i) drawSolidLine(points[i], points[(i + 1) % points.size()]);
    return;
  }
  GLinePatternRenderNode const& pattern = m_context->getLinePatternNode();
  if (m_usesLinePatterns && pattern.getLinePatternId().isValid())
    return GContextUtil::drawDashedPolyLine(m_context->getGView(), points, pattern.getLinePatternSegments(),
                                            pattern.getScreenSized(), m_context->solidOutput());
  for (int i = 0; i + 1 < points.size(); ++i) drawLine(points[i], points[i + 1], nullptr);
}

void GlOutput::drawLine(double const* p0, double const* p1, double const*) {
  if (!m_context->isDrawing()) return;
  GLinePatternRenderNode const& pattern = m_context->getLinePatternNode();
  if (m_usesLinePatterns && pattern.getLinePatternId().isValid())
    GContextUtil::drawDashedPolyLine(m_context->getGView(), p0, p1, pattern.getLinePatternSegments(),
                                     pattern.getScreenSized(), m_context->solidOutput());
  else if (m_usesLinePatterns && pattern.getPixelLinePattern() != 0)
    GContextUtil::drawLineWithPixelPattern(m_context->getGView(), p0, p1, pattern.getPixelLinePattern(),
                                           m_context->solidOutput());
  else drawSolidLine(p0, p1);
}

// Whole pixels, as on other devices, unless edges are smooth: equal lines would look unequal.
double GlOutput::findLineWidth() const {
  GContextViewportInfo const& viewport = m_context->getViewportInfo();
  float const width =
      m_context->getLineWidthNode().findPageLineWidth(*m_context->getGView(), viewport, m_context->getThinLines());
  return std::max(1.0f, viewport.getAntialiasing() ? width : std::trunc(width));
}

// In pixels from the lower left corner, and the depth between 0 and 1
XYZ GlOutput::toPicture(Corner const& p) const {
  GlFrame const& frame = *m_context->m_frame;
  return {(p.x / p.w + 1) / 2 * frame.getWidth(), (p.y / p.w + 1) / 2 * frame.getHeight(), (p.z / p.w + 1) / 2};
}

// Moved by so many pixels to the right and up. What lies exactly between two pixels goes to the right or upper one, as
// on other devices.
GlOutput::Corner GlOutput::move(Corner const& p, double right, double up) const {
  constexpr double nudge = 1.0 / 64;
  return {p.x / p.w + 2 * (right + nudge) / m_context->m_frame->getWidth(),
          p.y / p.w + 2 * (up + nudge) / m_context->m_frame->getHeight(),
          p.z / p.w,
          1,
          {right + nudge, up + nudge},
          {float(toPicture(p).z)}};
}

// corners: two of one side, then two of the opposite one, in the same direction
void GlOutput::drawRectangle(GlState const& state, Corner const (&corners)[4]) {
  fillRectangle(m_context->m_frame->add(state, 4, 2), 0, corners, toPixel(m_context->getLineColor()));
}
void GlOutput::fillRectangle(GlFrame::Room const& room, int number, Corner const (&corners)[4], std::uint32_t color) {
  for (int i = 0; i < 4; ++i) room.vertices[4 * number + i] = makeVertex(corners[i], color);
  constexpr int triangles[] = {0, 1, 2, 2, 1, 3};
  for (int i = 0; i < 6; ++i) room.corners[6 * number + i] = room.first + 4 * number + triangles[i];
}

// Keeps what lies beyond the near plane, as behind the eye nothing has a place on the screen, and within the clip
// planes, the picture and a margin of so many pixels. OpenGL would cut the line, too, but not as exactly: its depth
// would no longer be that of the surface on which it lies. And of a line on a clip plane it would take one side. False:
// nothing is left.
bool GlOutput::cut(Corner (&ends)[2], int clipPlanes, double margin) const {
  auto const cutBy = [&](GlFrame::Plane const& plane) {
    constexpr double noise = 1e-6;
    double inside[2];
    for (int i = 0; i < 2; ++i) inside[i] = findInside(plane, ends[i]);
    if (inside[0] < -noise && inside[1] < -noise) return false;
    for (int i = 0; i < 2; ++i) {
      if (inside[i] >= -noise) continue;
      double const t = inside[i] / (inside[i] - inside[1 - i]);
      Corner const &from = ends[i], &to = ends[1 - i];
      ends[i] = {std::lerp(from.x, to.x, t), std::lerp(from.y, to.y, t), std::lerp(from.z, to.z, t),
                 std::lerp(from.w, to.w, t)};
    }
    return true;
  };
  GlFrame const& frame = *m_context->m_frame;
  double const right = 1 + 2 * margin / frame.getWidth(), top = 1 + 2 * margin / frame.getHeight();
  GlFrame::Plane const sides[] = {{0, 0, 1, 1}, {1, 0, 0, right}, {-1, 0, 0, right}, {0, 1, 0, top}, {0, -1, 0, top}};
  return std::ranges::all_of(sides, cutBy) && std::ranges::all_of(frame.getClipPlanes(clipPlanes), cutBy) &&
         ends[0].w > 0 && ends[1].w > 0;
}

void GlOutput::drawSolidLine(double const* p0, double const* p1) {
  GContext::addNumDrawnLines(1);
  if (vecAlmostEqual(p0, p1)) return drawPoint(p0);  // a dot of a hatch
  double const width = findLineWidth();
  GlState state = m_context->makeState(GlState::Line, m_context->getColorNode().getTransparency() != 0);
  Corner ends[2] = {toClip(p0), toClip(p1)};
  if (!cut(ends, std::exchange(state.clipPlanes, -1), width)) return;

  XYZ const from = toPicture(ends[0]), to = toPicture(ends[1]);
  double along[2] = {to.x - from.x, to.y - from.y};
  double const length = std::hypot(along[0], along[1]);
  if (!(length > 1e-6)) return;
  for (double& coordinate : along) coordinate /= length;
  // A line of one pixel has one in each row or column, whatever its slope.
  double left[2] = {-along[1] * width / 2, along[0] * width / 2};
  if (width == 1) {
    bool const isSteep = std::abs(along[1]) > std::abs(along[0]);
    left[isSteep] = 0;
    left[!isSteep] = std::copysign(0.5, left[!isSteep]);
  }
  // Lines meet at their corners: the pixels at both ends belong to them. Of dashes one less, so that their gaps stay.
  bool const isRound = m_context->getLineWidthNode().getRoundLinesEnd(), isDash = !m_usesLinePatterns;
  double end = isRound ? (width - isDash) / 2 : 0;
  if (width == 1) end /= std::max(std::abs(along[0]), std::abs(along[1]));

  // A line of an even width has no middle pixel. As on other devices, it reaches one farther to the left and up.
  double const shift = !m_context->getViewportInfo().getAntialiasing() && std::fmod(width, 2) == 0 ? 0.5 : 0;
  double const growth = (to.z - from.z) / length;
  GlVertex::LineDepth const depth{float(std::min(from.z, to.z)),
                                  {float(growth * along[0]), float(growth * along[1]),
                                   float(from.z - growth * (along[0] * from.x + along[1] * from.y))}};
  Corner corners[4];
  for (int i = 0; i < 4; ++i) {
    double const forward = i / 2 ? end : -end, side = i % 2 ? 1 : -1;
    corners[i] =
        move(ends[i / 2], along[0] * forward + left[0] * side - shift, along[1] * forward + left[1] * side + shift);
    corners[i].lineDepth = depth;
  }
  drawRectangle(state, corners);
}

void GlOutput::drawOutline(Outline const& box) {
  if (!m_context->isDrawing() || !box.isNonEmpty()) return;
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
  double const half = width / 2;
  if (p.w > 0)
    drawRectangle(state, {move(p, -half, -half), move(p, half, -half), move(p, -half, half), move(p, half, half)});
}

void GlOutput::drawPoint(double const* p) {
  if (!m_context->isDrawing()) return;
  drawSquare(m_context->makeState(GlState::Line, m_context->getColorNode().getTransparency() != 0), p, findLineWidth());
}

void GlOutput::drawPointCloud(GContextPointCloudDrawInfo const& info) {
  if (!m_context->isDrawing() || info.points.empty()) return;
  GlFrame::Room const room = m_context->m_frame->add(m_context->makeState(GlState::Line, false), 4 * info.points.size(),
                                                     2 * info.points.size());
  // Points of one part of the picture follow each other: drivers draw them faster.
  constexpr int numColumns = 32;
  auto const findPart = [&](GColoredPoint const& point) {
    Corner const p = toClip(XYZ(point.x, point.y, point.z).data());
    auto const find = [&](double place) {  // also of what isn't a number
      return int(std::fmin(std::fmax(place / p.w + 1, 0), 1.999) / 2 * numColumns);
    };
    return p.w > 0 ? find(p.y) * numColumns + find(p.x) : 0;
  };
  std::vector<int> parts(info.points.size()), next(numColumns * numColumns + 1);
  std::ranges::transform(info.points, parts.begin(), findPart);
  for (int const part : parts) ++next[part + 1];
  std::partial_sum(next.begin(), next.end(), next.begin());

  double const half = findLineWidth() / 2;
  bool const isRedLowest = gfx::isRedLowest(info.colorEncoding);
  for (int i = 0; i < info.points.size(); ++i) {
    GColoredPoint const& point = info.points[i];
    Corner const p = toClip(XYZ(point.x, point.y, point.z).data());
    COLORREF const color = (isRedLowest ? point.color : gfx::swapRedAndBlue(point.color)) & 0xFFFFFF;
    fillRectangle(room, next[parts[i]]++,
                  {move(p, -half, -half), move(p, half, -half), move(p, -half, half), move(p, half, half)},
                  toPixel(m_context->highlight(color, false)));
  }
}

void GlOutput::drawBitmap(GContextBitmapDrawInfo const& info) { m_context->drawBitmap(info); }

void GlOutput::drawTestPoint(double const* p) {
  GlState state = m_context->makeState(GlState::Line, false);
  state.attributes.setEnableDepthTest(true);
  state.attributes.setEnableDepthMask(false);
  state.attributes.setEnableColorAndAlphaMask(false);
  state.attributes.setEnableStencilTest(false);
  drawSquare(state, p, 1);
}
