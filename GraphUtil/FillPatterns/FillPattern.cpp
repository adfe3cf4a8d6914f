#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/FillPatterns/FillPatternTableInterface.h"
#include "GraphUtil/FillPatterns/LineInPattern.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/objects/MemberList.h"
#include "platform/services/Resources.h"
#include <algorithm>
#include <cmath>

DEFINE_STORED_CLASS(LineInPattern) {
  list.version(1);
  list.member("m_angle", &LineInPattern::m_angle);
  list.member("m_spacing", &LineInPattern::m_spacing);
  list.member("m_startx", &LineInPattern::m_startx);
  list.member("m_starty", &LineInPattern::m_starty);
  list.member("m_offset", &LineInPattern::m_offset);
  list.member("m_segs", &LineInPattern::m_segs);
}

namespace {

using Grids = OwnerArr<FillGrid>;

constexpr double shortestDash(FillPatternTarget::Enum target) {  // that is worth drawing
  return target == FillPatternTarget::Drafting ? 1.0 / 6000 : 1.0 / 24;
}

// Patterns were once made of up to two continuous grids, whose angles and spacings lay in arrays of their own.
void changeOldGrid(Grids& grids, int index, double const* angle, double const* spacing) {
  if (grids.size() < 2) grids.resize(2);
  FillGrid const* const old = grids[index].get();
  grids[index] = new FillGrid(angle ? *angle
                              : old ? old->getAngle()
                                    : 0,
                              spacing ? *spacing
                              : old   ? old->getOffset()
                                      : 1);
}

void keepOldGrids(Grids& grids, int count) {
  if (count < 0 || count > 2) dbgWarn(8, "GraphUtil/FillPatterns", "Unexpected m_numHatchDirs");
  grids.resize(std::clamp(count, 0, 2) + 2);
}

void takeLines(Grids& grids, Arr<LineInPattern> const& lines) {
  grids.resize(lines.size());
  for (int i = 0; i < lines.size(); ++i) {
    LineInPattern const& line = lines[i];
    double const origin[2] = {line.m_startx, line.m_starty}, deltas[2] = {line.m_offset, line.m_spacing};
    Arr<double> lengths;
    for (LineSeg const& segment : line.m_segs) lengths.append(segment.getData());
    grids[i] = new FillGrid(line.m_angle, origin, deltas, lengths);
  }
}

}

DEFINE_STORED_CLASS(FillPattern) {
  list.version(4);
  list.member("m_windowSize", &FillPattern::m_windowSize);
  list.member("m_fpOrientation", &FillPattern::m_fpOrientation);
  list.member("m_fpTarget", &FillPattern::m_fpTarget);
  list.member("m_name", &FillPattern::m_name);
  list.member("m_gridsArr", &FillPattern::m_gridsArr);
  list.member("m_scale", &FillPattern::m_scale);

  list.removed<double[2]>("m_angles", [](FillPattern& pattern, double(&angles)[2]) {
    for (int i = 0; i < 2; ++i) changeOldGrid(pattern.m_gridsArr, i, &angles[i], nullptr);
  });
  list.removed<double[2]>("m_spacings", [](FillPattern& pattern, double(&spacings)[2]) {
    for (int i = 0; i < 2; ++i) changeOldGrid(pattern.m_gridsArr, i, nullptr, &spacings[i]);
  });
  list.removed<std::int32_t>("m_numHatchDirs",
                             [](FillPattern& pattern, std::int32_t count, ClassUpgradeContext const& context) {
                               if (context.getStoredVersion() < 2) keepOldGrids(pattern.m_gridsArr, count);
                             });
  list.removed<Arr<LineInPattern>>(
      "m_lines", [](FillPattern& pattern, Arr<LineInPattern> const& lines) { takeLines(pattern.m_gridsArr, lines); });
  list.removed<Arr<FillGrid>>("m_grids", [](FillPattern& pattern, Arr<FillGrid> const& grids) {
    pattern.m_gridsArr.resize(grids.size());
    for (int i = 0; i < grids.size(); ++i) pattern.m_gridsArr[i] = new FillGrid(grids[i]);
  });

  // Then the last two grids were something else.
  list.upgrade(1, [](FillPattern& pattern) {
    Grids& grids = pattern.m_gridsArr;
    if (grids.size() >= 2 && grids.size() <= 4) grids.removeLast(2);
    else dbgWarn(8, "GraphUtil/FillPatterns", "Unexpected m_gridsArr size");
    pattern.m_fpTarget = FillPatternTarget::Drafting;
    // places that the file had nothing for
    for (Owner<FillGrid>& grid : grids)
      if (!grid) grid = new FillGrid(0, 1);
  });
}

FillPattern& FillPattern::operator=(FillPattern const& other) {
  if (&other == this) return *this;
  m_gridsArr = other.getFillGrids();
  m_name = other.m_name;
  m_scale = other.m_scale;
  m_windowSize = other.m_windowSize;
  m_fpOrientation = other.m_fpOrientation;
  m_fpTarget = other.m_fpTarget;
  return *this;
}

void FillPattern::addGrids_(double angle, double offset, bool crossed, double secondOffset) {
  m_windowSize = offset;
  m_gridsArr.append(Owner(new FillGrid(angle, offset)));
  if (crossed)
    m_gridsArr.append(Owner(new FillGrid(angle + gfx::quarterTurn, secondOffset == -1 ? offset : secondOffset)));
}

FillGrid const& FillPattern::getFillGridByRef(int index) const {
  if (isFillGridIndexValid(index)) return *m_gridsArr[index];
  dbgWarn(8, "GraphUtil/FillPatterns",
          isSolidFill() ? "FillPattern::getGrid() called for solid fill."
                        : "Invalid grid index in FillPattern::getGrid().");
  static FillGrid const plain(0, 1);
  return plain;
}

void FillPattern::setFillGrid(int index, FillGrid const& grid) {
  if (isFillGridIndexValid(index)) m_gridsArr[index] = grid.copy();
}

void FillPattern::setFillGrids(Arr<FillGrid*> const& grids) {
  OwnerArr<FillGrid> copies;  // the pointers may be those of the present grids
  copies.reserve(grids.size());
  for (FillGrid const* grid : grids) copies.append(grid->copy());
  m_gridsArr.swap(copies);
}

AString FillPattern::getName() const {
  if (!isSolidFill()) return m_name;
  AString name;
  name.loadStr({"IDS_HATCH_SOLID", 10492});
  return name;
}

void FillPattern::setName(AString name) {
  if (isSolidFill()) dbgWarn(8, "GraphUtil/FillPatterns", "Attempt to set the name of a solid fill");
  m_name = std::move(name);
}

bool FillPattern::isSimpleFill_(bool* isCrossed) const {
  int const count = getNumGrids();
  if (count < 1 || count > 2) return false;
  for (Owner<FillGrid> const& grid : m_gridsArr)
    if (!grid->getSegmentsByRef().empty()) return false;
  if (count == 2) {
    double const turn = std::abs(m_gridsArr[1]->getAngle() - m_gridsArr[0]->getAngle());
    if (!almostEqual(std::fmod(turn, gfx::halfTurn), gfx::quarterTurn)) return false;
  }
  if (isCrossed) *isCrossed = count == 2;
  return true;
}

bool FillPattern::isEqual(FillPattern const& other) const {
  return getName() == other.getName() && m_fpTarget == other.m_fpTarget && m_fpOrientation == other.m_fpOrientation &&
         std::equal(m_gridsArr.begin(), m_gridsArr.end(), other.m_gridsArr.begin(), other.m_gridsArr.end(),
                    [](Owner<FillGrid> const& a, Owner<FillGrid> const& b) { return a->isEqual(*b); });
}

namespace {
double sumOf(Grids const& grids, double (FillGrid::*calculate)() const) {
  double sum = 0;
  for (Owner<FillGrid> const& grid : grids) sum += (grid.get()->*calculate)();
  return sum;
}
}
double FillPattern::getLinesPerLength() const { return sumOf(m_gridsArr, &FillGrid::calculateLinesPerLength); }
double FillPattern::getLengthPerArea() const { return sumOf(m_gridsArr, &FillGrid::calculateLengthPerArea); }
double FillPattern::getStrokesPerArea() const { return sumOf(m_gridsArr, &FillGrid::calculateStrokesPerArea); }

bool FillPattern::expandDots() {
  bool isChanged = false;
  for (Owner<FillGrid> const& grid : m_gridsArr) isChanged |= grid->expandDots(shortestDash(m_fpTarget) * 0.66);
  return isChanged;
}

double FillPattern::getMaxPatternPeriod(OwnerArr<FillGrid> const& grids) {
  double longest = 0;
  for (Owner<FillGrid> const& grid : grids) {
    double along = 0;
    for (double length : grid->getSegmentsByRef()) along += length;
    longest = std::max(longest, gfx::guardedSqrt(along * along + grid->getOffset() * grid->getOffset()));
  }
  return longest;
}

bool FillPattern::isTooBigStructure_(FillPatternTarget::Enum target, OwnerArr<FillGrid> const& grids) {
  return getMaxPatternPeriod(grids) > (target == FillPatternTarget::Drafting ? 10 : 100);
}

bool FillPattern::isTooDenseStructure_(FillPatternTarget::Enum target, OwnerArr<FillGrid> const& grids) {
  double const shortest = shortestDash(target);
  double density = 0;
  for (Owner<FillGrid> const& grid : grids) {
    if (grid->isTooDense(shortest)) return true;
    density += 1 / (std::abs(grid->getOffset()) + std::abs(grid->getShift()) + gfx::zeroTol);
    if (density > 100 / (shortest + gfx::zeroTol)) return true;
  }
  return false;
}

FillPatternByNameCache::FillPatternByNameCache(FillPatternTableInterface const* table) {
  if (!table) return;
  Arr<ElementId> ids;
  table->getAllFillPatternIds(&ids);
  for (ElementId id : ids)
    if (FillPattern const* pattern = table->getFillPattern(id)) m_ids.add(pattern->getName(), id);
}
