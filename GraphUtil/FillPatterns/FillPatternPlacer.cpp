#include "GraphUtil/FillPatterns/FillPatternPlacer.h"
#include "GNodes/Faces/GFace.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(FillPatternPlacer) {
  list.version(2);
  list.member("m_scale", &FillPatternPlacer::m_scale);
  list.member("m_origin", &FillPatternPlacer::m_origin);
  list.member("m_dir", &FillPatternPlacer::m_dir);
  list.member("m_isMirrored", &FillPatternPlacer::m_isMirrored);
  list.member("m_placedDraft", &FillPatternPlacer::m_placedDraft);
}

FillPatternPlacer::FillPatternPlacer(double const* origin, double const* dir, double scale, bool isMirrored,
                                     bool placedDraft)
  : m_scale(scale), m_isMirrored(isMirrored), m_placedDraft(placedDraft) {
  if (origin) std::copy_n(origin, 2, m_origin);
  if (dir) std::copy_n(dir, 2, m_dir);
  if (std::hypot(m_dir[0], m_dir[1]) < gfx::zeroTol) {
    dbgWarn(8, "GNodes/GFilling", "Hatching direction vector has zero length");
    m_dir[0] = 1;
  }
}

FillPatternPlacer::FillPatternPlacer(FillPatternPlacer const& other, GFace const* from, GFace const* to)
  : FillPatternPlacer(other) {
  if (!from || !to) return;
  double point[3], derivatives[2][3], direction[3];
  from->evaluate(other.m_origin, point, derivatives, nullptr);
  vecScale(other.m_dir[0], derivatives[0], direction);
  vecLinCom(direction, other.m_dir[1], derivatives[1], direction);
  to->projectPoint(point, m_origin);
  to->evaluate(m_origin, nullptr, derivatives, nullptr);
  for (int i = 0; i < 2; ++i) m_dir[i] = vecDot(derivatives[i], direction);
}

bool useImprovedPatternPlacement(GFace const* face) {
  if (DebugModes::DontUseImprovedFillPatternPlacement.isOn()) return false;
  return !face || (face->getSurfaceType() != Surf_Plane && face->getSurfaceType() != Surf_Cylinder);
}

bool preserveAnglesInPatternPlacement(GFace const* face) {
  return useImprovedPatternPlacement(face) && !DebugModes::DontPreserveAnglesInFillPatternPlacement.isOn();
}
