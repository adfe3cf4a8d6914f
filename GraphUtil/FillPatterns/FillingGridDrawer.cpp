#include "GraphUtil/FillPatterns/FillingGridDrawer.h"
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GLod.h"
#include "GraphUtil/FillPatterns/AbstractGraphicsDrawer.h"
#include "GraphUtil/FillPatterns/TrimmedLineSystem.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/TemporaryValueSetter.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <cfloat>
#include <cmath>
#include <numeric>

namespace {

// Far more than the finest pattern has on the largest sheet. But damaged patterns have such dashes, and huge faces.
constexpr double maxPieceDashes = 1e5;  // a piece of a line with more of them is continuous
constexpr double maxDashes = 3e7;       // of a drawer; what comes after them is continuous
constexpr int maxPoints = 65536;        // of a dash

UV between(double const* a, double const* b, double share) {
  return {a[0] + share * (b[0] - a[0]), a[1] + share * (b[1] - a[1])};
}

}

FillingGridDrawer::FillingGridDrawer(GFace const* face, GLod const* lod, double eps, FillPatternTarget::Enum target,
                                     bool placedDraft, GView const* view, GFilling::DrawStyle drawStyle,
                                     AbstractGraphicsDrawer* output)
  : m_face(face), m_lod(lod), m_eps(eps), m_target(target), m_placedDraft(placedDraft), m_view(view),
    m_perspectiveScale(GFilling::getPerspectiveViewScale(face, view)), m_drawStyle(drawStyle), m_output(output),
    m_isPlanar(face->isPlanar()), m_dashesLeft(maxDashes) {}

bool FillingGridDrawer::draw(FillGrid const& grid, GView const* view, Arr<double[2]> const* clipPoints) {
  TrimmedLineSystem lines(m_face, m_target, m_placedDraft, grid, view, m_perspectiveScale);
  if (!lines.trim(m_eps, clipPoints)) return false;
  drawPieces(lines.getFaceGrid(), lines.getIntervals().data(), lines.getIntervals().size());
  return true;
}
bool FillingGridDrawer::draw(FillGrid const& grid, Trf const* trf) {
  TrimmedLineSystem lines(m_face, m_target, m_placedDraft, grid, trf);
  if (!lines.trim()) return false;
  drawPieces(lines.getFaceGrid(), lines.getIntervals().data(), lines.getIntervals().size());
  return true;
}

void FillingGridDrawer::drawLine(double const* p0, double const* p1, FillGrid const& grid, GView const* view) {
  TrimmedLineSystem const lines(m_face, m_target, m_placedDraft, grid, view, m_perspectiveScale);
  double const points[2][2] = {{p0[0], p0[1]}, {p1[0], p1[1]}};
  drawPieces(lines.getFaceGrid(), points, 2);
}
void FillingGridDrawer::drawLine(double const* p0, double const* p1, FillGrid const& grid, Trf const* trf) {
  TrimmedLineSystem const lines(m_face, m_target, m_placedDraft, grid, trf);
  double const points[2][2] = {{p0[0], p0[1]}, {p1[0], p1[1]}};
  drawPieces(lines.getFaceGrid(), points, 2);
}

void FillingGridDrawer::drawPieces(FillGrid const& grid, double const (*points)[2], int numPoints) {
  if (numPoints == 0) return;
  UV const origin = grid.getOriginAsUV(), hatch = grid.getHatchingDirection(), along = grid.getSegmentDirection();
  m_tessDensity = getTessDensity(m_face, along.data(), m_eps);
  TemporaryValueSetter<Arr<double> const*> dashes(m_dashes, &grid.getSegmentsByRef());
  // Dashes run along the grid's direction, and are counted from where the line's own begin: so they go on behind a
  // hole.
  bool const isReversed = grid.getOffset() < 0;
  for (int i = 0; i + 1 < numPoints; i += 2) {
    double const *start = points[i + isReversed], *end = points[i + !isReversed];
    UV const fromOrigin = UV(start[0], start[1]) - origin;
    double const line =
        std::floor(vecDot2d(fromOrigin.data(), hatch.data()) / vecDot2d(hatch.data(), hatch.data()) + 0.5);
    UV const fromDashes = fromOrigin - line * hatch + line * grid.getShift() * along;
    UV dir(end[0] - start[0], end[1] - start[1]);
    vecUnit2d(dir.data(), dir.data());
    drawSegment(start, end, vecDot2d(dir.data(), fromDashes.data()));
  }
}

void FillingGridDrawer::drawSegment(double const* p0, double const* p1, double phase) {
  double scale = 1;
  if (m_isScreenSized && m_view && !m_view->isPerspective())
    if (double const toPage = 2 * m_view->localToPageScale() / 12; toPage != 0) scale = 1 / toPage;
  int const count = m_dashes ? m_dashes->size() : 0;
  double const period = scale * (count > 0 ? std::accumulate(m_dashes->begin(), m_dashes->end(), 0.0) : 0);
  double const length = std::hypot(p1[0] - p0[0], p1[1] - p0[1]);
  if (!(period >= gfx::zeroTol)) return drawDash(p0, p1);
  if (length < gfx::zeroTol) return;
  double const numDashes = (length / period + 1) * ((count + 1) / 2);
  if (!(numDashes <= std::min(maxPieceDashes, m_dashesLeft))) {
    if (!m_hasUncutLines) dbgWarn(5, "GraphUtil/FillingGridDrawer", "Too many dashes, lines are drawn continuous");
    m_hasUncutLines = true;
    return drawDash(p0, p1);
  }
  m_dashesLeft -= numDashes;

  // Where the dash begins, from p0 on. The first ones may end before it.
  double place = -std::fmod(phase, period);
  if (place > 0) place -= period;
  for (int i = 0; place < length; i = i + 2 < count ? i + 2 : 0) {
    double const end = place + scale * (*m_dashes)[i];
    if (end >= 0)
      drawDash(place > 0 ? between(p0, p1, place / length).data() : p0,
               end < length ? between(p0, p1, end / length).data() : p1);
    place = end + (i + 1 < count ? scale * (*m_dashes)[i + 1] : 0);
  }
}

void FillingGridDrawer::drawDash(double const* p0, double const* p1) {
  if (m_normalOffset < 0) m_normalOffset = findNormalOffset();
  bool const isLifted = m_normalOffset > gfx::zeroTol;
  bool isCulled = m_view && !m_face->isTwoSidedForGraphics() && m_drawStyle == GFilling::Draw_Facing;
  double const front = isCulled && m_view->isSeenFromBehind() != m_output->reflectUnderlay() ? -1 : 1;
  double const length = std::hypot(p1[0] - p0[0], p1[1] - p0[1]);
  int const count = std::clamp(gfx::truncToInt(std::ceil(length * m_tessDensity)), 1, maxPoints - 1) + 1;

  bool wasVisible = false;
  XYZ normal;
  for (int i = 0; i < count; ++i) {
    XYZ point, toViewer;
    bool const needsNormal = (isCulled || isLifted) && (!m_isPlanar || i == 0);
    m_face->evaluate(between(p0, p1, double(i) / (count - 1)).data(), point.data(), nullptr,
                     needsNormal ? normal.data() : nullptr);
    bool isVisible = true;
    if (isCulled) {
      m_view->getViewDirThruPointInLocalCoords(point.data(), toViewer.data());
      isVisible = front * normal.dot(toViewer) > gfx::zeroTol;
      if (m_isPlanar) {
        if (!isVisible) return;
        isCulled = false;
      }
    }
    if (isLifted) point = point + m_normalOffset * normal;
    if (isVisible && wasVisible) m_output->addPolylinePoint(point.data());
    else if (isVisible) m_output->startPolyline(point.data(), count - i);
    else if (wasVisible) m_output->finishPolyline();
    wasVisible = isVisible;
  }
  if (wasVisible) m_output->finishPolyline();
}

// Lines must not sink into the facets of a curved face, nor, by rounding to floats, into those of a flat one.
double FillingGridDrawer::findNormalOffset() const {
  if (!m_isPlanar) {
    bool isConcave = true;
    if (DebugModes::DontOffsetFillPatternsOnConcaveSurfaces.isOn() ||
        (m_face->isConcave(&isConcave) == ErrNone && !isConcave))
      return m_eps;
    return m_eps + 2 * m_face->estimateFacetEps(m_lod);
  }

  if (DebugModes::DontUseFillPatternsFloatAccuracyCorrection.isOn()) return 0;
  Envelope envelope;
  double middle[2] = {0, 0}, size[2];
  XYZ point, derivatives[2], normal;
  if (m_face->getUVEnvelope(&envelope) == ErrNone) envelope.getCenter(middle);
  m_face->evaluate(middle, point.data(), gfx::toArrays(derivatives), normal.data());
  bool const hasSize = envelope.getDimensions(&size[0], &size[1]) == ErrNone;
  double offset = 0;
  for (int i = 0; i < 3; ++i) {
    // in a plane across an axis all points are rounded alike
    if (hasSize && std::abs(derivatives[0][i]) * size[0] + std::abs(derivatives[1][i]) * size[1] < gfx::zeroTol)
      return 0;
    offset += FLT_EPSILON * std::abs(point[i] * normal[i]);
  }
  return offset;
}

namespace {

constexpr double probe = 1e-5;

// by half of the sagitta of the chord between two points
double densityForSag(double sag, double eps) { return 0.5 * gfx::guardedSqrt(sag / eps); }

double densityOnCylinder(GFace const& face, double const* dir, double eps) {
  double const start[2] = {0, 0};
  XYZ derivatives[2];
  face.evaluate(start, nullptr, gfx::toArrays(derivatives), nullptr);
  double const radius = derivatives[0].length() + gfx::zeroTol;
  double const around = dir[0] * derivatives[0].length(), speed = std::hypot(around, dir[1]);
  double const x = around / (speed + gfx::zeroTol), y = dir[1] / (speed + gfx::zeroTol);
  return std::max(densityForSag(x * x / radius * 0.5, eps), std::abs(x * y / (radius * gfx::degree))) * speed;
}

double densityAt(GFace const& face, UV const& place, UV const& dir, double eps) {
  XYZ points[3], normals[3];  // before the place, there, and behind it
  for (int i = 0; i < 3; ++i)
    face.evaluate((place + (i - 1) * probe * dir).data(), points[i].data(), nullptr, normals[i].data());
  double const sag = (0.5 * (points[0] + points[2]) - points[1]).length();
  XYZ across;
  (points[2] - points[0]).cross(normals[1]).unit(&across);
  double const twist = std::abs((normals[2] - normals[0]).dot(across) * 0.5 / probe) / gfx::degree;
  return std::max(densityForSag(sag / (probe * probe), eps), twist);
}

}

double FillingGridDrawer::getTessDensity(GFace const* face, double const* dir, double eps) {
  if (!face || !dir || eps < gfx::zeroTol || face->getSurfaceType() == Surf_Plane) return 0;
  UV unit;
  if (vecUnit2d(dir, unit.data()) != ErrNone) {
    dbgWarn(5, "GraphUtil/FillingGridDrawer", "Invalid input for getTessDensity.");
    return 0;
  }
  double density = 0;
  if (face->getSurfaceType() == Surf_Cylinder) density = densityOnCylinder(*face, unit.data(), eps);
  else {
    Envelope envelope;
    if (face->getUVEnvelope(&envelope) != ErrNone) return 0;
    UV const low(envelope.lower()[0], envelope.lower()[1]),
        size(envelope.upper()[0] - low.u, envelope.upper()[1] - low.v);
    // the middle and the quarter points; round an axis all are alike
    static constexpr UV places[] = {{0.25, 0.25}, {0.25, 0.75}, {0.5, 0.5}, {0.75, 0.25}, {0.75, 0.75}},
                        onProfile[] = {{0.25, 0.25}, {0.25, 0.5}, {0.25, 0.75}};
    auto const add = [&](UV const& share) {
      density =
          std::max(density, 2 * densityAt(*face, {low.u + share.u * size.u, low.v + share.v * size.v}, unit, eps));
    };
    if (face->getSurfaceType() == Surf_Revolution) std::for_each(std::begin(onProfile), std::end(onProfile), add);
    else std::for_each(std::begin(places), std::end(places), add);
  }
  if (density > 10000) dbgWarn(5, "GraphUtil/FillingGridDrawer", "Too many tesselation points for hatching");
  return density;
}
