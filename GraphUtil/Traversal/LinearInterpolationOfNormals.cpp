/*
 * Keeps the normals of a face at the sample points of a curve and answers for any parameter
 * between them. The samples are given or taken from a tessellation of the curve; evaluate then
 * blends the two neighbours. offsetPointsAlongNormals uses this to lift the points of a curve
 * towards the viewer. Calls that return an Err give zero for success, so a bare call in a
 * condition asks whether it failed.
 */
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/GFace.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>

DEFINE_STORED_CLASS(LinearInterpolationOfNormals) {
  list.version(2);
  list.member("m_params", &LinearInterpolationOfNormals::m_params);
  list.member("m_normals", &LinearInterpolationOfNormals::m_normals);
}

// Input that doesn't fit leaves both arrays empty, which isUsable later recognizes.
LinearInterpolationOfNormals::LinearInterpolationOfNormals(Arr<double> const& params, Arr<XYZ> const& normals) {
  if (params.size() < 2 || normals.size() != params.size()) return;
  m_params = params;
  m_normals = normals;
}

LinearInterpolationOfNormals::LinearInterpolationOfNormals(GCurve const* curve, GFace const* face,
                                                           TessEpsCntrl const& eps, Trf const* trf) {
  if (!curve || !face) {
    dbgWarn(5, "GraphUtil/LinearInterpolationOfNormals", "Invalid curve or face");
    return;
  }
  Owner<GCurve> moved;
  if (trf) {
    // The face can only be asked in its own frame, so a copy of the curve is moved there and the
    // caller's curve stays as it is. The owner must live as long as curve points into it.
    Trf toFace;
    moved = curve->copy();
    if (!moved || trf->invert(&toFace) || moved->transform(toFace, nullptr)) return;
    curve = moved.get();
  }
  Arr<double[3]> pnts;
  if (tessellateCurve(curve, TessellationTols(eps), &m_params, &pnts, nullptr, false)) return;
  m_normals.resize(pnts.size());
  for (int i = 0; i < pnts.size(); ++i) {
    double uv[2];
    XYZ normal;
    // The face is evaluated only where the projection succeeded, as uv has no value otherwise. A
    // point that fails keeps its zero normal, so the normals still match the parameters one to
    // one.
    if (!face->projectPoint(pnts[i], uv) && !face->evaluate(uv, nullptr, nullptr, normal.data()))
      normal.unit(&m_normals[i]);
  }
  // The normals were found in the face's frame; this brings them back to that of the curve.
  if (trf) transform(*trf);
}

LinearInterpolationOfNormals& LinearInterpolationOfNormals::assign(LinearInterpolationOfNormals const& other) {
  if (!other.isUsable()) return *this;
  m_params = other.m_params;
  m_normals = other.m_normals;
  return *this;
}

// With parameters 0, 2 and 6, a normalized 0.5 becomes t = 3. Then high is 2, the span 4 and the
// share 0.25, so the answer is 0.75 of the second normal plus 0.25 of the third, made unit length.
Err LinearInterpolationOfNormals::evaluate(bool normalized, double t, XYZ& normal) const {
  normal = XYZ();
  if (!isUsable()) return ErrFailed;
  double const first = m_params[0], last = m_params.back();
  if (normalized) t = first + t * (last - first);
  // The upper bound is never below the lower one, as std::clamp requires.
  t = std::clamp(t, first, std::max(first, last));
  // At the first parameter lower_bound gives 0, which has no left neighbour; it is raised to 1,
  // and the share becomes 0.
  int const high =
      std::clamp(int(std::lower_bound(m_params.begin(), m_params.end(), t) - m_params.begin()), 1, m_params.size() - 1);
  double const span = m_params[high] - m_params[high - 1];
  // Two samples at the same parameter would divide by zero; the later one is taken instead.
  double const share = span > gfx::zeroTol ? (t - m_params[high - 1]) / span : 1;
  return ((1 - share) * m_normals[high - 1] + share * m_normals[high]).unit(&normal);
}

void LinearInterpolationOfNormals::transform(Trf const& trf) {
  if (!isUsable()) return;
  // A transformation with a scale changes the length, so each normal is made unit again.
  for (XYZ& normal : m_normals) trf.transformVector(normal).unit(&normal);
}

void LinearInterpolationOfNormals::dump(ADumpContext& out) const {
  if (out.getVerbosity() <= 0) return;
  out.printf("LinearInterpolationOfNormals:\n");
  out.printf("    Number of params = %d.\n", m_params.size());
  for (int i = 0; i < std::min(m_params.size(), m_normals.size()); ++i) {
    out.printf("  parameter = %.2f\n", m_params[i]);
    out.printf("  normal    = (%.2f,%.2f,%.2f)\n", m_normals[i].x, m_normals[i].y, m_normals[i].z);
  }
}

void offsetPointsAlongNormals(LinearInterpolationOfNormals const* normals, GView const* view, double const* params,
                              Arr<double[3]>* points) {
  if (!normals || !view || !params || !points || points->size() < 2) return;
  // The length in the curve's frame that makes one unit on the page: at a scale of 0.01 it is 100.
  double const pageUnit = 1 / view->localToPageScale();
  for (int i = 0; i < points->size(); ++i) {
    double* point = (*points)[i];
    XYZ normal, toViewer;
    // Five points between the parameters 0 and 8 are taken to lie at 0, 2, 4, 6 and 8. The test
    // for two points above keeps the divisor from being zero.
    if (normals->evaluate(false, std::lerp(params[0], params[1], i / (points->size() - 1.0)), normal)) return;
    view->getViewDirThruPointInLocalCoords(point, toViewer.data());
    // A normal that points away from the viewer is used backwards, so the curve comes forward on
    // either side of the face.
    vecLinCom(point, normal.dot(toViewer) > 0 ? pageUnit : -pageUnit, normal.data(), point);
  }
}
