/*
 * Places the eye of a perspective view and computes how wide it sees. Fitting alternates between
 * two moves, back along z until all corners are in the field of view, and sideways until they are
 * centred, because each move upsets the other. fitBoundedSpaceToOutlineInViewSpace runs it in view
 * space and carries the result into the model by getViewToModelSpaceTrf. The remaining functions
 * measure the field of view or follow rays from the eye. Inputs are tested as !(x >= limit), which
 * turns away NaN as well.
 */
#include "GraphUtil/Views/VNU.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>
#include <span>

namespace {

constexpr double tolerance = 1e-9;

// The eye before some corners
class Fitting {
public:
  // Keeps only a view of the corners, so they must outlive this object. The tolerance leaves the
  // eye a little farther away than the projection plane.
  Fitting(OutlineCorners const& corners, double projDist, double minDist, double tanX, double tanY)
    : m_corners(corners.corners, corners.corners + corners.numCorners), m_projDist(projDist),
      m_minDist(std::max(projDist + tolerance, minDist)), m_tans{tanX, tanY} {}

  XYZ findEye(XYZ eye) const {
    pushBack(&eye);
    double moved = 1;
    // Each round ends with pushBack, so that the eye returned sees all corners even if the five
    // rounds run out before it has settled.
    for (int i = 0; i < 5 && moved > 0.001; ++i) {
      moved = recenter(&eye);
      pushBack(&eye);
    }
    return eye;
  }

private:
  // along z, until it just sees all corners
  void pushBack(XYZ* eye) const {
    double farthest = -gfx::noValue, beside = 0, nearest = -gfx::noValue;
    for (XYZ const& corner : m_corners) {
      for (int axis = 0; axis < 2; ++axis) {
        // How far before the corner the eye must stand on this axis: 10 to the side with a tangent
        // of 0.5 needs 20, so a corner at z = -5 asks for an eye at z = 15.
        double const needed = std::abs(corner[axis] - (*eye)[axis]) / m_tans[axis];
        if (corner.z + needed > farthest) {
          farthest = corner.z + needed;
          beside = needed;
        }
      }
      nearest = std::max(nearest, corner.z);
    }
    // The old z doesn't count, so the eye may also move forward. The second term keeps the
    // distance from the nearest corner, which need not be the one that decided the first.
    eye->z = std::max(farthest + std::max(0.0, m_minDist - beside), nearest + m_minDist);
  }

  // so that what it sees reaches as far to both sides. Answers how far it moved
  double recenter(XYZ* eye) const {
    double moved = 0;
    for (int axis = 0; axis < 2; ++axis) {
      struct {
        double place, scale;
      } low{gfx::noValue, 0}, high{-gfx::noValue, 0};
      for (XYZ const& corner : m_corners) {
        // Where the corner appears on the projection plane. The depth can't be 0, because pushBack
        // ran before and left at least m_minDist.
        double const scale = m_projDist / std::abs(corner.z - eye->z), place = (corner[axis] - (*eye)[axis]) * scale;
        if (place < low.place) low = {place, scale};
        if (place > high.place) high = {place, scale};
      }
      // A step moves each place by the step times its scale, and afterwards the two shall be
      // opposite. Places -1 and 3, both with scale 0.5, give a step of 2 and become -2 and 2.
      double const step = (high.place + low.place) / (high.scale + low.scale);
      (*eye)[axis] += step;
      moved += std::abs(step);
    }
    return moved;
  }

  std::span<XYZ const> m_corners;
  double m_projDist, m_minDist, m_tans[2];
};

}

Err VNU::fitBoundedSpaceToOutlineInViewSpace(BoundedSpace const& space, OutlineCorners const& corners, double projDist,
                                             double minDist, double tanX, double tanY, bool extendFar,
                                             BoundedSpace& fitted, double* eyeDistance, double* nearDistance,
                                             double* farDistance) {
  if (!(projDist >= tolerance) || corners.numCorners <= 0 || !(tanX >= tolerance) || !(tanY >= tolerance))
    return ErrInvalidInput;
  Outline const box = corners.computeOutline();
  XYZ const eye = Fitting(corners, projDist, minDist, tanX, tanY).findEye(0.5 * (box[0] + box[1]));

  Trf viewToModel;
  getViewToModelSpaceTrf(space, viewToModel);
  fitted = space;
  for (int axis = 0; axis < 2; ++axis) {
    // The width stays and is only centred: bounds of 12 and -4 become 8 and -8.
    double const half = (space.getBoundOffset(axis, 0) - space.getBoundOffset(axis, 1)) / 2;
    fitted.setBoundOffset(axis, 0, half);
    fitted.setBoundOffset(axis, 1, -half);
  }
  // The bound counts from the origin, which is about to move back by eye.z.
  if (extendFar && eye.z > 0) fitted.setBoundOffset(2, 0, fitted.getBoundOffset(2, 0) + eye.z);
  fitted.setOrig(viewToModel.transformPoint(eye));
  if (eyeDistance) *eyeDistance = eye.z;
  if (nearDistance) *nearDistance = eye.z - box[1].z;
  if (farDistance) *farDistance = eye.z - box[0].z;
  return ErrNone;
}

Err VNU::getCroppedFovTans(BoundedSpace const& space, double distance, double& tanX, double& tanY) {
  if (!(distance >= tolerance)) return ErrInvalidInput;
  double const width = space.getBoundOffset(0, 0) - space.getBoundOffset(0, 1);
  double const height = space.getBoundOffset(1, 0) - space.getBoundOffset(1, 1);
  if (!(width >= tolerance) || !(height >= tolerance)) return ErrFailed;
  tanX = width / 2 / distance;
  tanY = height / 2 / distance;
  return ErrNone;
}

Err VNU::getUncroppedFovTans(GView const* view, double& tanX, double& tanY) {
  if (!view || !(view->getProjDist() >= tolerance)) return ErrInvalidInput;
  double page[2][3];
  view->getPageRect(page);
  XYZ const half(page[1][0] / 2, -page[0][1] / 2, 0), center(view->getProjToPageTrf().getTranslation());
  Trf4 toViewSpace = generatePerspectiveMatrixInverse(view->getProjDist());
  toViewSpace.scaleRight(1 / view->globalToProjScale());
  // Undoes the path to the page: first to the projection, then with its scale and perspective
  // removed. In the difference of two opposite points the centre cancels out.
  auto const find = [&](XYZ const& onPage) {
    return toViewSpace.transformPoint(view->getPageToProjTrf().transformPoint(center + onPage));
  };
  XYZ const size = find(half) - find(-half);
  if (!(size.x >= tolerance) || !(size.y >= tolerance)) return ErrFailed;
  tanX = size.x / 2 / view->getProjDist();
  tanY = size.y / 2 / view->getProjDist();
  return ErrNone;
}

void VNU::getViewToModelSpaceTrf(BoundedSpace const& space, Trf& trf) {
  // The space looks along its third direction and view space along -z, hence the sign.
  trf = Trf(space.getBasis(0), space.getBasis(1), -space.getBasis(2), space.getOrig());
}

Err VNU::projOutlineToFlatViewOutline(Outline const& in, double projDist, double scale, double planeZ, Outline& out) {
  XYZ const &low = in[0], &high = in[1];
  if (!(std::abs(low.z - high.z) <= tolerance) || !(planeZ <= -projDist) || !(low.z <= tolerance) ||
      !(low.z >= tolerance - scale * projDist))
    return ErrInvalidInput;
  Trf4 toViewSpace = generatePerspectiveMatrixInverse(projDist);
  toViewSpace.scaleRight(1 / scale);
  XYZ const corners[2] = {toViewSpace.transformPoint(low), toViewSpace.transformPoint(high)};
  // Stretches the rays from the eye at 0: a corner (1, 2, -5) goes to (4, 8, -20) on the plane z =
  // -20. The corners share their z, so one factor serves both.
  double const factor = planeZ / corners[0].z;
  out.makeEmpty();
  for (XYZ const& corner : corners) out.addPoint(XYZ(corner.x * factor, corner.y * factor, planeZ).data());
  return ErrNone;
}
