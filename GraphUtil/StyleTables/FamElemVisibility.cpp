/*
 * Moves visibility between the older curve and extrusion words and FamElemVisibility. Making a
 * FamElemVisibility from an older word only parks its flags in the Old bits. convertFromOldGeom or
 * convertFromOldCurve, chosen by isOldGeom, later derives today's flags from them and drops the
 * Old bits, so a second call only warns.
 */
#include "GraphUtil/StyleTables/FamElemVisibility.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

namespace {

constexpr std::uint32_t detailLevels = 0xE000, todaysFlags = 0xFFFF;

template<class From, class To> void copyDetailLevel(From const& from, To* to) {
  to->setCoarse(from.isCoarse());
  to->setMedium(from.isMedium());
  to->setFine(from.isFine());
}

}

DEFINE_STORED_CLASS(CurveVisibility) {
  list.version(2);
  list.member("m_flags", &CurveVisibility::m_flags);
  list.upgrade(1, [](CurveVisibility& old) { old.m_flags |= 0x70; });  // knew no detail levels
}

DEFINE_STORED_CLASS(ExtrusionElemVisibility) {
  list.version(2);
  list.member("m_flags", &ExtrusionElemVisibility::m_flags);
  list.upgrade(1, [](ExtrusionElemVisibility& old) { old.m_flags |= 0x70; });
}

DEFINE_STORED_CLASS(FamElemVisibility) {
  list.version(1);
  list.member("m_flags", &FamElemVisibility::m_flags);
}

CurveVisibility::CurveVisibility(FamElemVisibility const& old) : m_flags(0) {
  // The warning doesn't stop the copy: a word without curve flags yields its detail levels alone.
  if (!old.isOld() || old.isOldGeom()) dbgWarn(8, "GraphUtil/CurveVisibility", "bad visibility");
  set3d(old.isOldCurve3d());
  setParallel(old.isOldCurveParallel());
  setAntiParallel(old.isOldCurveAntiParallel());
  setInfront(old.isOldCurveInFront());
  copyDetailLevel(old, this);
}

ExtrusionElemVisibility::ExtrusionElemVisibility(FamElemVisibility const& old) : m_flags(0) {
  if (!old.isOld() || !old.isOldGeom()) dbgWarn(8, "GraphUtil/GeomVisibility", "Not old");
  setPlan(old.isOldGeomPlan());
  setRCP(old.isOldGeomRCP());
  setElev(old.isOldGeomElev());
  set3d(old.isOldGeom3d());
  copyDetailLevel(old, this);
}

FamElemVisibility::FamElemVisibility(CurveVisibility const& old) : m_flags(0) {
  setOld(true);
  setOldCurve3d(old.is3d());
  setOldCurveParallel(old.isParallel());
  setOldCurveAntiParallel(old.isAntiParallel());
  setOldCurveInFront(old.isInfront());
  copyDetailLevel(old, this);
}

FamElemVisibility::FamElemVisibility(ExtrusionElemVisibility const& old) : m_flags(0) {
  setOld(true);
  setOldGeom(true);
  setOldGeomPlan(old.isPlan());
  setOldGeomRCP(old.isRCP());
  setOldGeomElev(old.isElev());
  setOldGeom3d(old.is3d());
  copyDetailLevel(old, this);
}

void FamElemVisibility::assignDetailLevel(FamElemVisibility const& other) {
  // Only the three level bits change; directions and Old bits stay.
  m_flags = (m_flags & ~detailLevels) | (other.m_flags & detailLevels);
}

void FamElemVisibility::convertFromOldGeom() {
  if (!isOld() || !isOldGeom()) {
    dbgWarn(8, "GraphUtil/GeomVisibility", "Not OldGeom");
    return;
  }
  setModel(true);
  setPlanRCPCut(isOldGeomPlan() || isOldGeomRCP());
  setTopBottom(isPlanRCPCut());
  setLeftRight(isOldGeomElev());
  setFrontBack(isOldGeomElev());
  // Must come last, since the steps above read the Old bits that this clears. A plan-only word
  // with all levels, 0x7E000, ends as 0xE00E: model, plans and cuts, top and bottom.
  m_flags &= todaysFlags;
}

void FamElemVisibility::convertFromOldCurve(double const* dir) {
  if (!isOld() || isOldGeom()) {
    dbgWarn(8, "GraphUtil/GeomVisibility", "Not OldCurve");
    return;
  }
  if (isOldCurve3d()) {
    double const y[3] = {0, 1, 0}, z[3] = {0, 0, 1};
    bool const alongY = vecsAreParallel(dir, y), alongZ = vecsAreParallel(dir, z);
    bool const onlyIn3d = !isOldCurveParallel() && !isOldCurveAntiParallel();
    // With the parallel flag set, a normal along z gives views from above but none from the side,
    // and a normal along y the reverse; a slanted one gives both. With neither direction flag
    // nothing shows from above, and a normal along y loses the side views as well.
    bool const fromAbove = !alongY && !onlyIn3d, fromTheSide = !alongZ && !(onlyIn3d && alongY);
    setModel(true);
    setPlanRCPCut(fromAbove);
    setTopBottom(fromAbove);
    setFrontBack(fromTheSide);
    setLeftRight(fromTheSide);
  } else {
    setModel(false);
    setOnlyWhenCut(false);
  }
  m_flags &= todaysFlags;
}
