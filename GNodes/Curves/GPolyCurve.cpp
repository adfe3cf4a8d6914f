/*
 * Lists what is stored of a chain of curves, and copies the chain piece by piece, in order, with
 * empty places kept empty.
 */
#include "GNodes/Curves/GPolyCurve.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GPolyCurve) {
  list.base<GNode>();
  list.version(1);
  list.member("m_filled", &GPolyCurve::m_filled);
  list.member("m_oGCurves", &GPolyCurve::m_oGCurves);
}

GPolyCurve::GPolyCurve(GPolyCurve const& other) : GNode(other), m_filled(other.m_filled) {
  m_oGCurves.reserve(other.m_oGCurves.size());
  for (Owner<GCurve> const& curve : other.m_oGCurves) m_oGCurves.append(curve ? curve->copy() : nullptr);
}
