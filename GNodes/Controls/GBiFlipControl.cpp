/*
 * Keeps the place, direction and pixel length of a two-way flip arrow, stores them with the node
 * and moves them along with the model.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GBiFlipControl) {
  list.base<GControl>();
  list.version(1);
  list.member("m_origin", &GBiFlipControl::m_origin);
  list.member("m_base", &GBiFlipControl::m_base);
  list.member("m_length", &GBiFlipControl::m_length);
}

GBiFlipControl::GBiFlipControl(double const* origin, double const* base, ElementId styleId, CoreId command,
                               double pixelLength, bool dblClk)
  : GControl(command, dblClk), m_length(pixelLength) {
  setGStyleId(styleId);
  std::copy_n(origin, 3, m_origin);
  std::copy_n(base, 3, m_base);
}

void GBiFlipControl::getOrigin(double* out) const { std::copy_n(m_origin, 3, out); }
void GBiFlipControl::getBase(double* out) const { std::copy_n(m_base, 3, out); }

// The base is a direction, so it is transformed as a vector and takes no translation. The length
// stays as it is because it counts pixels, not model units.
void GBiFlipControl::transform(Trf const& trf) {
  trf.transformPoint(m_origin, m_origin);
  trf.transformVector(m_base, m_base);
}
