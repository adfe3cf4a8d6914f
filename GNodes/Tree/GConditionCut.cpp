/*
 * Decides whether a view that shows elements cut has its cut plane in a range of heights.
 * GConditionDir compares the directions; the height is the dot product of m_dir with a point of
 * the cut plane. Direction and range therefore belong together: whatever turns the one has to
 * recompute the other.
 */
#include "GNodes/Tree/GConditionCut.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GConditionCut) {
  list.base<GConditionDir>();
  list.version(2);
  list.member("m_rangeLo", &GConditionCut::m_rangeLo);
  list.member("m_rangeHi", &GConditionCut::m_rangeHi);
  // A downward GC_Parallel becomes an upward GC_AntiParallel, which asks for the same view
  // direction. The range stays as read and is from then on measured along up.
  list.upgrade(1, [](GConditionCut& cut) {
    double const up[3] = {0, 0, 1};
    if (cut.m_comp != GC_Parallel || vecsAreParallel(cut.m_dir, up) != -1) return;
    cut.m_comp = GC_AntiParallel;
    std::copy_n(up, 3, cut.m_dir);
  });
}

GConditionCut::GConditionCut(GCComp comp, double const* dir, bool negate, double rangeLo, double rangeHi)
  : GConditionDir(comp, dir, negate, false), m_rangeLo(rangeLo), m_rangeHi(rangeHi) {
  if (comp != GC_Parallel && comp != GC_AntiParallel && comp != GC_ParOrAnti)
    dbgWarn(8, "GraphUtil/GCondition", "Comparison type not applicable");
}

bool GConditionCut::isSatisfied(GFilterTestData const& data) const {
  // Here the range isn't looked at. An unknown direction, in the next line, fails even a negated
  // condition.
  if (!data.getUseCutRep() || data.getViewDirIsGeneric()) return m_negateDirCondition;
  if (!data.getViewDir()) return false;
  auto isInRange = [this](double height) {
    bool const isAbove = height >= m_rangeLo, isBelow = height < m_rangeHi;
    // Range 2 to 8 admits 2 but not 8; 8 to 2 admits 9 and 1 but not 5. Equal ends admit nothing.
    return m_rangeLo <= m_rangeHi ? isAbove && isBelow : isAbove || isBelow;
  };
  return (comparesWith(data) && isInRange(vecDot(m_dir, data.getCutPlaneOrigin()))) != m_negateDirCondition;
}

void GConditionCut::transform(Trf const& trf) {
  // The end points need the old direction, so they are moved before the base class turns m_dir.
  // Moving up by 3 along (0, 0, 1) makes 0 to 10 into 3 to 13.
  XYZ const lo = trf.transformPoint(m_rangeLo * XYZ(m_dir)), hi = trf.transformPoint(m_rangeHi * XYZ(m_dir));
  GConditionDir::transform(trf);
  m_rangeLo = lo.dot(XYZ(m_dir));
  m_rangeHi = hi.dot(XYZ(m_dir));
}

Owner<GConditionBase> GConditionCut::clone() const {
  return Owner<GConditionBase>(new GConditionCut(m_comp, m_dir, m_negateDirCondition, m_rangeLo, m_rangeHi));
}

bool GConditionCut::getDirAndRange(double* dir, double* range) const {
  if (dir) std::copy_n(m_dir, 3, dir);
  if (range) range[0] = m_rangeLo, range[1] = m_rangeHi;
  return true;
}

void GConditionCut::setRange(double const* range) { m_rangeLo = range[0], m_rangeHi = range[1]; }

void GConditionCut::dump(ADumpContext& out) const {
  GConditionDir::dump(out);
  out.printf("Range=[%g, %g] ", m_rangeLo, m_rangeHi);
}
