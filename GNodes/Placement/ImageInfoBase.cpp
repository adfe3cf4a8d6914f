/*
 * Places an image rectangle and converts the data of older ones. Size and unit axes describe the
 * rectangle about its own origin, and m_Trf takes it to the model. Former origins, flips and turns
 * are folded into that transform, so getCorners needs no special cases.
 */
#include "GNodes/Placement/ImageInfoBase.h"
#include "platform/geometry/Angles.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <utility>

namespace {

// The image's transform is the left factor, so trf acts on a point before it. Each later call
// therefore acts earlier: a point is turned, then flipped, then moved by the origin.
void applyFirst(Trf const& trf, ImageInfoBase& image) { *image.getTrfForWrite() = Trf::concatTrf(image.getTrf(), trf); }

void mirror(ImageInfoBase& image, int axis) {
  Trf trf;
  trf.m[axis][axis] = -1;
  applyFirst(trf, image);
}

}

// Up to version 4 an image also had an origin, flips and quarter turns. They go into its transform, in the order of
// their rows.
DEFINE_STORED_CLASS(ImageInfoBase) {
  list.base<AObject>();
  list.version(5);
  list.member("m_baseVec", &ImageInfoBase::m_baseVec);
  list.member("m_upVec", &ImageInfoBase::m_upVec);
  list.member("m_dWidth", &ImageInfoBase::m_dWidth);
  list.member("m_dHeight", &ImageInfoBase::m_dHeight);
  list.member("m_Trf", &ImageInfoBase::m_Trf);
  list.member("m_symbolId", &ImageInfoBase::m_symbolId);

  list.removed<XYZ>("m_origin", [](ImageInfoBase& image, XYZ const& origin) { applyFirst(Trf(origin), image); });
  list.removed<bool>("m_bFlipVert", [](ImageInfoBase& image, bool flip) {
    if (flip) mirror(image, 1);
  });
  list.removed<bool>("m_bFlipHoriz", [](ImageInfoBase& image, bool flip) {
    if (flip) mirror(image, 0);
  });
  list.removed<int>("m_nRotations", [](ImageInfoBase& image, int quarterTurns) {
    // An odd turn exchanges the sides. An image 4 wide and 3 high with one turn becomes 3 by 4,
    // and the rotation below makes it cover 4 by 3 again.
    if (quarterTurns > 0 && quarterTurns % 2 != 0) std::swap(image.m_dWidth, image.m_dHeight);
    Trf turn;
    turn.setToRotation({0, 0, 1}, quarterTurns * -gfx::quarterTurn);
    if (quarterTurns != 0) applyFirst(turn, image);
  });
}

void ImageInfoBase::getOrient(double* base, double* up) const {
  std::copy_n(m_baseVec.data(), 3, base);
  std::copy_n(m_upVec.data(), 3, up);
}

void ImageInfoBase::setOrient(double const* base, double const* up) {
  XYZ(base).unit(&m_baseVec);
  XYZ(up).unit(&m_upVec);
}

void ImageInfoBase::getCorners(XYZ (&corners)[4]) const {
  // Half sides from the centre. Width 4 and height 2 on the default axes give (-2, 1), (2, 1), (2,
  // -1) and (-2, -1) before the transform.
  XYZ const right = m_dWidth / 2 * m_baseVec, up = m_dHeight / 2 * m_upVec;
  corners[0] = m_Trf.transformPoint(up - right);
  corners[1] = m_Trf.transformPoint(up + right);
  corners[2] = m_Trf.transformPoint(right - up);
  corners[3] = m_Trf.transformPoint(-right - up);
}
