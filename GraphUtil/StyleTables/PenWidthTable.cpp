/*
 * Keeps pen widths per scale and picks the one to draw with. Scales are turned into whole inverses
 * on the way in, and these order the set and serve as its keys; on the way out they are turned
 * back. Drawing takes the nearest scale, while getModelPen and setModelPen need one that was added
 * before. Pen numbers start at 1 and are checked in PenInfoForScale, where index 0 holds pen 1.
 * Old files with a list of PenInfo are converted by takeOver.
 */
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/NearestScale.h"
#include "GraphUtil/StyleTables/PenInfo.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

namespace {

constexpr char const* source = "GraphUtil/PenWidthTable";

// 0 for all scales above 2. Models may have widths for it; as a scale it comes out infinite, which leads back to 0.
int invert(double scale) { return std::max(0, gfx::truncToInt(1 / scale + 0.5)); }

// Reports a wrong number and returns false, so that callers don't index m_pens with it.
bool isPen(int pen) {
  bool const isOne = pen >= 1 && pen <= PenInfoForScale::numPens;
  if (!isOne) dbgCrash({source, 56});
  return isOne;
}

}

DEFINE_STORED_CLASS(PenInfoForScale) {
  list.version(1);
  list.member("m_invertedScale", &PenInfoForScale::m_invertedScale);
  list.member("m_pens", &PenInfoForScale::m_pens);
  // getPen and setPen check the pen but not the size of m_pens, so it must hold 16 widths whatever
  // a file brought.
  list.upgrade(gfx::anyVersion, [](PenInfoForScale& info) {
    if (info.m_pens.size() == numPens) return;
    dbgCrash({source, 56});
    info.m_pens.resize(numPens);
  });
}

DEFINE_STORED_CLASS(PenWidthTable) {
  list.version(3);
  list.member("m_modelPenInfo", &PenWidthTable::m_modelPenInfo);
  list.member("m_perspectiveModelPenInfo", &PenWidthTable::m_perspectiveModelPenInfo);
  list.member("m_draftPenInfo", &PenWidthTable::m_draftPenInfo);
  list.removed<Arr<PenInfo>>("m_penInfo", &PenWidthTable::takeOver);
  list.upgrade(2, [](PenWidthTable& table) { table.m_perspectiveModelPenInfo = table.m_draftPenInfo; });
}

// Old models had the same scales everywhere. A pen that isn't there gets width 0.
void PenWidthTable::takeOver(Arr<PenInfo> const& pens) {
  if (pens.size() < PenInfoForScale::numPens) dbgCrash({source, 139});
  int const numPens = std::min(pens.size(), PenInfoForScale::numPens);
  for (int invertedScale : {12, 24, 48, 96, 192, 384}) {
    double const scale = 1.0 / invertedScale;
    // Must come before setModelPen, which reports a scale that isn't there and sets nothing.
    addScale(scale);
    for (int pen = 1; pen <= numPens; ++pen) {
      double width = 0;
      // width stays 0 when the pen lacks the scale, and that is what gets set.
      if (pens[pen - 1].getModelWidthExact(scale, &width) != ErrNone) dbgCrash({source, 155});
      setModelPen(pen, scale, width);
    }
  }
  for (int pen = 1; pen <= numPens; ++pen) setDraftPen(pen, pens[pen - 1].getDraftWidth());
}

double PenInfoForScale::getPen(int pen) const { return isPen(pen) ? m_pens[pen - 1] : 0; }

void PenInfoForScale::setPen(int pen, double width) {
  if (isPen(pen)) m_pens[pen - 1] = width;
}

bool PenInfoForScale::isEqual(PenInfoForScale const* other) const {
  // Inverses must match exactly, widths only almost.
  return m_invertedScale == other->m_invertedScale &&
         std::equal(m_pens.begin(), m_pens.end(), other->m_pens.begin(), other->m_pens.end(),
                    [](double a, double b) { return almostEqual(a, b); });
}

bool PenWidthTable::isEqual(PenWidthTable const* other) const {
  return other && m_draftPenInfo.isEqual(&other->m_draftPenInfo) &&
         std::equal(m_modelPenInfo.begin(), m_modelPenInfo.end(), other->m_modelPenInfo.begin(),
                    other->m_modelPenInfo.end(),
                    [](PenInfoForScale const& a, PenInfoForScale const& b) { return a.isEqual(&b); });
}

PenInfoForScale const* PenWidthTable::findClosest(double scale) const {
  // Nearness is measured in inverses: 1:144 is equally far from 96 and 192 and takes 96, the
  // first, though as a ratio 1:192 would be nearer.
  return gfx::findNearestScale(m_modelPenInfo, invert(scale),
                               [](PenInfoForScale const& info) -> double { return info.getInvertedScale(); });
}

double PenWidthTable::getLineWidth(ObjectType type, int pen, double scale, bool perspective) const {
  // Pen 0 returns here, before getPen would report it.
  if (pen == 0) return 0;
  if (type == ObjType_Drafting) return getDraftPen(pen);
  if (type != ObjType_Model) return 0;
  if (perspective) return getPerspectiveModelPen(pen);
  PenInfoForScale const* pens = findClosest(scale);
  return pens ? pens->getPen(pen) : 0;
}

double PenWidthTable::getClosestModelScale(double scale) const {
  PenInfoForScale const* pens = findClosest(scale);
  return pens ? 1.0 / pens->getInvertedScale() : 1;
}

// Scales 1.0 / 96 and 1.0 / 96.3 both give 96, so the second adds nothing and the widths of the
// first stay.
void PenWidthTable::addScale(double scale) { m_modelPenInfo.insert(PenInfoForScale(invert(scale))); }

void PenWidthTable::getPenScales(Arr<double>* scales) const {
  scales->clear();
  // The set ascends by inverse, so the scales come out descending.
  for (PenInfoForScale const& pens : m_modelPenInfo) scales->append(1.0 / pens.getInvertedScale());
}

double PenWidthTable::getModelPen(int pen, double scale) const {
  PenInfoForScale const* pens = getPenInfoForScale(invert(scale));
  if (!pens) dbgCrash({source, 208});
  return pens ? pens->getPen(pen) : 0;
}

void PenWidthTable::setModelPen(int pen, double scale, double width) {
  PenInfoForScale* pens = getPenInfoForScale(invert(scale));
  if (!pens) dbgCrash({source, 215});
  else pens->setPen(pen, width);
}

// Walks, because a key to search with would need an array of its own.
PenInfoForScale const* PenWidthTable::getPenInfoForScale(int invertedScale) const {
  for (PenInfoForScale const& pens : m_modelPenInfo)
    if (pens.getInvertedScale() == invertedScale) return &pens;
  return nullptr;
}

// Widths don't count for the order of the set, so they may change in it.
PenInfoForScale* PenWidthTable::getPenInfoForScale(int invertedScale) {
  // The cast takes back only the const that was added for sharing the search.
  return const_cast<PenInfoForScale*>(static_cast<PenWidthTable const*>(this)->getPenInfoForScale(invertedScale));
}
