/*
 * Builds, stores and moves the flip symbols, whose place and directions are in the model while
 * their sizes are in pixels. The constructors share one set of fields, and the arrow style decides
 * what the length, offset and directions mean. Display scaling is applied when a size is used, so
 * the stored values don't depend on the current display.
 */
#include "GNodes/Controls/GFlipControl.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include "platform/services/Options.h"
#include <algorithm>

DEFINE_STORED_CLASS(GFlipControl) {
  list.base<GControl>();
  list.version(5);
  list.member("m_origin", &GFlipControl::m_origin);
  list.member("m_base", &GFlipControl::m_base);
  list.member("m_otherBase", &GFlipControl::m_otherBase);
  list.member("m_length", &GFlipControl::m_length);
  list.member("m_offsetFromOrigin", &GFlipControl::m_offsetFromOrigin);
  list.member("m_arrowStyle", &GFlipControl::m_arrowStyle);
  list.member("m_hasColorOverride", &GFlipControl::m_hasColorOverride);
  list.member("m_colorOverride", &GFlipControl::m_colorOverride);
}

// Half the length as offset lets a line arrow, which is drawn around its centre, start at the
// origin: length 20 gives offset 10, and the shaft runs from 0 to 20.
GFlipControl::GFlipControl(double const* origin, double const* base, ElementId styleId, CoreId command, double length,
                           bool dblClk, bool offsetByHalf)
  : GFlipControl(origin, base, styleId, command, Arrow_Line, length, offsetByHalf ? length * 0.5 : 0, dblClk) {}

GFlipControl::GFlipControl(double const* origin, double const* base, ElementId styleId, CoreId command,
                           ArrowStyle style, double length, double offset, bool dblClk)
  : GControl(command, dblClk), m_length(length), m_offsetFromOrigin(offset), m_arrowStyle(style) {
  setGStyleId(styleId);
  std::copy_n(origin, 3, m_origin);
  std::copy_n(base, 3, m_base);
}

// The lengths of the two directions don't matter, as both are reduced to unit vectors. The arms
// get their size from the length and offset.
GFlipControl::GFlipControl(CoreId command, double const* origin, double const* dir1, double const* dir2, double length,
                           double offset)
  : GControl(command, false), m_length(length), m_offsetFromOrigin(offset), m_arrowStyle(Arrow_Corner) {
  std::copy_n(origin, 3, m_origin);
  vecUnit(dir1, m_base);
  vecUnit(dir2, m_otherBase);
}

// Both directions stay zero, since a circle is drawn facing the viewer and needs none.
GFlipControl::GFlipControl(CoreId command, double const* origin, double radius)
  : GControl(command, false), m_length(radius), m_arrowStyle(Arrow_Circle) {
  std::copy_n(origin, 3, m_origin);
}

// The inner radius travels in the offset field, so code that reads the offset has to look at the
// style first.
GFlipControl::GFlipControl(CoreId command, double const* origin, double outerRadius, double innerRadius)
  : GControl(command, false), m_length(outerRadius), m_offsetFromOrigin(innerRadius), m_arrowStyle(Arrow_Ring) {
  std::copy_n(origin, 3, m_origin);
}

void GFlipControl::getOrigin(double* out) const { std::copy_n(m_origin, 3, out); }
void GFlipControl::getBase(double* out) const { std::copy_n(m_base, 3, out); }

void GFlipControl::transform(Trf const& trf) {
  trf.transformPoint(m_origin, m_origin);
  trf.transformVector(m_base, m_base);
  trf.transformVector(m_otherBase, m_otherBase);
}

// With length 20, offset 10 and 150 % display scaling the symbol reaches 45 pixels; at a scale of
// 90 that is 0.5 along m_base. The base is used unnormalized, so its own length multiplies the
// distance. A scale of 0 or less yields the origin itself.
void GFlipControl::getAdjOrigin(double* out, double scale) const {
  double const pixels = (m_length + m_offsetFromOrigin) * getOptions().displayScalePercent / 100;
  vecLinCom(m_origin, scale > 0 ? pixels / scale : 0, m_base, out);
}
