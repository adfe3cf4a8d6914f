/*
 * Turns the stored densities of a filling (line length, strokes and lines per unit) into weights,
 * segment counts and blended colours. In a perspective view a few sample points of the face give
 * one scale for the whole face, on which weights and counts are built. Callers that already have
 * this scale pass it on; 0 means that it is not known and gets computed on the spot. The colour
 * methods mix pen and background by a weight, so that a plain area can stand in for the lines.
 */
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <climits>
#include <cmath>

// How much of a face the lines of its pattern cover in a view, and what is drawn when it is too much.

namespace {

constexpr double perspectiveScaleLimit = 0.5;
constexpr int maxSegments = 60000, maxClippedSegments = 1000;
constexpr double maxWeight = 0.5, maxDatumWeight = 0.08;

// NaN, as of lines without a distance, counts as all
double boundWeight(double weight) { return weight < 0.04 ? 0.04 : weight <= 0.99 ? weight : 1; }

bool isPerspective(GView const* view) { return view && view->isPerspective(); }

// a point at which the face's normal stands for all of it, if it is flat
void evaluateSomewhere(GFace const& face, XYZ* point, XYZ* normal) {
  // Used where the face has no reference point; on a flat face the normal is the same there.
  double const start[2] = {0, 0};
  if (face.evaluateAtReferencePoint(point->data(), nullptr, normal->data()) != ErrNone)
    face.evaluate(start, point->data(), nullptr, normal->data());
}

using SamplePoints = gfx::InlineArr<double[3], 32>;

// The corners; on a curved face also the middle, and those of the sides. False: there are none
bool getFaceSamplePoints(GFace const* face, Arr<double[3]>& points) {
  Envelope envelope;
  if (!face || face->getUVEnvelope(&envelope) != ErrNone) return false;
  // Fetched completely before the first point is added, so the array is still empty when this
  // fails.
  double corners[4][2];
  for (int i = 0; i < 4; ++i)
    if (envelope.getCorner(i, corners[i]) != ErrNone) return false;
  auto const addMiddle = [&](double const* a, double const* b) {
    double const uv[2] = {(a[0] + b[0]) / 2, (a[1] + b[1]) / 2};
    face->evaluate(uv, *points.extend(), nullptr, nullptr);
  };
  bool const isPlanar = face->isPlanar();
  for (int i = 0; i < 4; ++i) {
    // The side that ends at corner i: for i = 0 it runs from corner 3 to corner 0. A curved face
    // thus gives nine points, a flat one four.
    if (!isPlanar) addMiddle(corners[(i + 3) % 4], corners[i]);
    face->evaluate(corners[i], *points.extend(), nullptr, nullptr);
  }
  if (!isPlanar) addMiddle(corners[0], corners[2]);
  return true;
}

// How much smaller things look in the middle of these points than in the projection plane. What lies before the plane
// doesn't count.
double computePerspectiveScaleFromPoints(GView const* view, Arr<double[3]> const& points) {
  if (!isPerspective(view) || points.empty()) return 1;
  XYZ planeOrigin, forward, eye;
  view->getProjectionPlaneOrigin(planeOrigin.data());
  view->getProjectionPlaneForward(forward.data());
  view->getLocalEyePos(eye.data());
  // Brought into local coordinates, like the eye and the points, so that the depths below can be
  // compared.
  forward = view->getGlobalToLocalTrf().transformVector(forward);
  double const plane = forward.dot(view->getGlobalToLocalTrf().transformPoint(planeOrigin));

  double nearest = gfx::noValue, farthest = -gfx::noValue;
  for (auto const& point : points) {
    double const depth = vecDot(forward.data(), point);
    nearest = std::min(nearest, depth);
    farthest = std::max(farthest, depth);
  }
  // With the whole face before the plane nothing looks smaller.
  if (farthest < plane + gfx::zeroTol) return 1;
  // With the eye at depth 0, the plane at 10 and points from 5 to 30, the near end is moved to 10,
  // the middle is 20 and the scale 10 / 20 = 0.5.
  double const toPlane = plane - forward.dot(eye),
               toMiddle = (std::max(plane, nearest) + farthest) / 2 - forward.dot(eye);
  return toPlane < gfx::zeroTol || toMiddle < gfx::zeroTol ? 1 : toPlane / toMiddle;
}

// The box is built in global coordinates from the sample points. One plane with the box wholly
// behind it is enough; false doesn't prove that the face can be seen, as a box may miss the
// frustum without lying behind a single plane.
bool isFaceBoxOutsideModelClipPlanes(GView const* view, Arr<double[3]> const& points) {
  if (!view || !view->getModelClipper() || points.empty()) return false;
  Outline box;
  for (auto const& point : points) box.addPoint(view->getLocalToGlobalTrf().transformPoint(XYZ(point)).data());
  Arr<double[3]> const& planes = view->getModelClipper()->getFrustumPlanes();
  for (int i = 0; i + 1 < planes.size(); i += 2)
    if (bboxPositionWithRespectToPlane(box, planes[i], planes[i + 1]) < 0) return true;
  return false;
}

}

double GFilling::getPerspectiveViewScale(GFace const* face, GView const* view) {
  SamplePoints points;
  return isPerspective(view) && getFaceSamplePoints(face, points) ? computePerspectiveScaleFromPoints(view, points) : 1;
}

// pageScale counts only without a view and must not be 0 then. With a view the scale comes from
// the view, in perspective reduced by perspectiveScale.
double GFilling::computeWeight(GView const* view, double penWidth, double pageScale, double perspectiveScale) const {
  // Gives the lower bound 0.04, not 0.
  if (!m_data) return boundWeight(0);
  double toPage = pageScale, toSheet = 1;
  if (view) {
    double const scale = !isPerspective(view)               ? 1
                         : perspectiveScale >= gfx::zeroTol ? perspectiveScale
                                                            : getPerspectiveViewScale(m_pGFace, view);
    toPage = scale * view->localToPageScale();
    toSheet = scale * view->localToProjScale();
  }
  // The pen is rounded to whole units, at least 1 (0.3 gives 1, 2.6 gives 3), and then measured in
  // the units of the face.
  double width = std::floor(std::max(1.0, penWidth) + 0.5) / toPage;
  // The perspective scale is in both factors and cancels out: the lines of a sheet pattern don't
  // come closer with distance.
  if (isOnSheet()) width *= toSheet;
  // Long lines cover their length times the width, short strokes at least a small patch each. With
  // 4 of length and 5 strokes per area and a width of 0.1 this is max(0.4, 2 * 5 * 0.01) = 0.4.
  double weight = std::max(m_data->m_lengthPerArea * width, 2 * m_data->m_strokesPerArea * width * width);

  // Seen from the side, the lines of a flat face come closer.
  if (m_pGFace && m_pGFace->isPlanar() && !m_pGFace->getDatumSurface()) {
    XYZ point, normal, toViewer(0, 0, 1);
    evaluateSomewhere(*m_pGFace, &point, &normal);
    if (view) view->getViewDirThruPointInLocalCoords(point.data(), toViewer.data());
    // Seen straight on the factor is 1, at 60 degrees 0.5 / 0.5 + 0.5 = 1.5. Seen edge-on it
    // becomes huge, and boundWeight makes 1 of it.
    weight *= 0.5 / (std::abs(normal.dot(toViewer)) + gfx::zeroTol) + 0.5;
  }
  return boundWeight(weight);
}

bool GFilling::isTooDense(GView const* view, double penWidth, double pageScale) const {
  if (!hasLines()) return false;
  SamplePoints points;
  double const scale = isPerspective(view) && getFaceSamplePoints(m_pGFace, points)
                           ? computePerspectiveScaleFromPoints(view, points)
                           : 1;
  if (isOnSheet() && isPerspective(view)) {
    if (scale > perspectiveScaleLimit) return true;
    int const segments = computeApproximateSegmentsNumber(view, scale);
    // 5000 segments are too many only for a face outside the clip planes, 70000 for each face. The
    // box is built only when the count leaves the question open.
    return segments > maxSegments || (segments > maxClippedSegments && isFaceBoxOutsideModelClipPlanes(view, points));
  }
  bool const isDatum = m_pGFace && m_pGFace->getDatumSurface();
  // Passing the scale on saves computeWeight from sampling the face again. Both limits lie above
  // 0.04, so the lower bound of a weight doesn't make a filling too dense.
  return computeWeight(view, penWidth, pageScale, scale) > (isDatum ? maxDatumWeight : maxWeight);
}

// An estimate from the face's envelope, not from its true border: a face with holes or slanted
// sides gets too high a number.
int GFilling::computeApproximateSegmentsNumber(GView const* view, double perspectiveScale) const {
  if (!m_pGFace || !m_data) return 0;
  double scale = 1;
  if (view && isOnSheet()) {
    // The densities of a sheet pattern refer to the sheet, so the size of the face has to be
    // brought there too.
    scale = view->localToProjScale();
    if (isPerspective(view))
      scale *= perspectiveScale > gfx::zeroTol ? perspectiveScale : getPerspectiveViewScale(m_pGFace, view);
  }
  Envelope envelope;
  double width, height;
  if (m_pGFace->getUVEnvelope(&envelope) != ErrNone || envelope.getDimensions(&width, &height) != ErrNone) {
    dbgWarn(5, "GNodes/GFilling", "Bad face envelope in GFilling::computeApproxSegmentsNumber().");
    return 0;
  }
  // On a curved face u and v need not be lengths. The derivatives at one point convert them, which
  // is exact only where they are the same all over the face.
  XYZ derivatives[2];
  if (!m_pGFace->isPlanar() &&
      m_pGFace->evaluateAtReferencePoint(nullptr, gfx::toArrays(derivatives), nullptr) == ErrNone) {
    width *= derivatives[0].length();
    height *= derivatives[1].length();
  }
  // Strokes fill the area; the lines that cross the diagonal are added, so that long unbroken
  // lines count too. A face of 10 by 20 at scale 1 with 3 strokes per area and 2 lines per length
  // gives 600 + 44.7, rounded up to 645.
  double const segments = width * height * scale * scale * m_data->m_strokesPerArea +
                          gfx::guardedSqrt(width * width + height * height) * scale * m_data->m_linesPerLength;
  if (segments < 0) {
    dbgWarn(8, "GNodes/GFilling", "Bad data in GFilling::computeApproxSegmentsNumber().");
    return 0;
  }
  return gfx::truncToInt(std::ceil(segments));
}

double GFilling::getSolidColorWeight(GView const* view, double penWidth) const {
  if (isSolid()) return 1;
  if (!m_data) return 0;
  // For a sheet pattern the two factors of 96 cancel out, which leaves penWidth / projToPageScale.
  // The view must not be null once there is data.
  double width = penWidth / (view->projToPageScale() / 96);
  if (isOnSheet()) width /= 96;
  return boundWeight(std::max(m_data->m_lengthPerArea * width, 2 * m_data->m_strokesPerArea * width * width));
}

double GFilling::getLineColorWeight(GView const* view, double penWidth) const {
  if (!m_data || (m_pGFace && m_pGFace->getDatumSurface())) return 1;
  // The zeros let computeWeight take its scales from the view. It returns at least 0.04, so the
  // division is defined. A solid weight of 0.2 over a line weight of 0.4 gives lines of weight
  // 0.5.
  return boundWeight(getSolidColorWeight(view, penWidth) / computeWeight(view, penWidth, 0, 0));
}

// Weight 0 gives the background, 1 the pen. It must lie between them, or a channel may leave its 8
// bits. Bad colours are reported and replaced by 0.
COLORREF GFilling::getBlendedColor(double weight, COLORREF penColor, COLORREF backgroundColor) const {
  if (!gfx::isColor(penColor)) {
    dbgWarn(8, "GNodes/GFilling", "Invalid penColor data detected");
    penColor = 0;
  }
  if (!gfx::isColor(backgroundColor)) {
    dbgWarn(8, "GNodes/GFilling", "Invalid backgroundColor data detected");
    backgroundColor = 0;
  }
  COLORREF blended = 0;
  for (int shift = 0; shift < 24; shift += 8) {
    // Fractions are cut off: background 255 and pen 0 at weight 0.25 give 191.25, stored as 191.
    double const channel =
        gfx::getBits(backgroundColor, shift, 8) * (1 - weight) + gfx::getBits(penColor, shift, 8) * weight;
    gfx::setBits(blended, shift, 8, std::uint32_t(gfx::truncToInt(channel)));
  }
  return blended;
}

COLORREF GFilling::getSolidFaceColor(GView const* view, double penWidth, COLORREF penColor,
                                     COLORREF backgroundColor) const {
  return getBlendedColor(getSolidColorWeight(view, penWidth), penColor, backgroundColor);
}

double GFilling::getTessEps(GView const* view) const {
  double toPage = view->localToPageScale();
  if (isPerspective(view) && m_pGFace) {
    SamplePoints point;
    m_pGFace->evaluateAtReferencePoint(*point.extend(), nullptr, nullptr);
    toPage *= computePerspectiveScaleFromPoints(view, point);
  }
  // Half a page unit, measured on the face: at 4 page units per local unit 0.125. What is far away
  // gets a smaller scale and so a coarser tolerance, but none gets finer than the vertex
  // tolerance.
  return std::max(TessEpsCntrl().getVertexEps(), 0.5 / toPage);
}
