/*
 * Lays a fill pattern on a face and finds its place again later. placeFaceHatching turns a point
 * and a direction of the model into the face's (u, v); initFaceHatching then stores that placer
 * and builds grids and densities from the pattern. getFaceHatchingPlacement goes the other way and
 * makes the same choice with useImprovedPatternPlacement, so the two have to change together. The
 * stored-class definitions also move fields of older layouts into the present ones.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Faces/GFace.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>

namespace {

struct FillingGrid {  // what a filling's grids were wrapped in once
  DECLARE_VALUE_CLASS(FillingGrid);
  FillGrid m_patternGrid;
};

DEFINE_STORED_CLASS(FillingGrid) {
  list.version(1);
  list.member("m_patternGrid", &FillingGrid::m_patternGrid);
}

}

DEFINE_STORED_CLASS(FillPatternData) {
  list.version(1);
  list.member("m_windowSize", &FillPatternData::m_windowSize);
  list.member("m_lengthPerArea", &FillPatternData::m_lengthPerArea);
  list.member("m_strokesPerArea", &FillPatternData::m_strokesPerArea);
  list.member("m_linesPerLength", &FillPatternData::m_linesPerLength);
  list.member("m_fillGrids", &FillPatternData::m_fillGrids);
}

DEFINE_STORED_CLASS(GFilling) {
  list.base<GNode>();
  list.version(6);
  list.reference("m_pGFace", &GFilling::m_pGFace, gfx::Mark::Inside);
  list.member("m_placer", &GFilling::m_placer);
  list.member("m_data", &GFilling::m_data);
  list.member("m_fillColor", &GFilling::m_fillColor);
  list.member("m_patternId", &GFilling::m_patternId);
  // Holds the target in bits 0 and 1, the kind in bits 2 to 4 and none in bit 5, so Kind_Pattern,
  // 2, is stored as 8. Stored fillings depend on these places.
  list.member("m_flags", &GFilling::m_flags);

  // The pattern's data once lay in the filling itself.
  list.removed<OwnerArr<FillGrid>>("m_grids", [](GFilling& filling, OwnerArr<FillGrid>& grids) {
    // data() would create pattern data, so an empty array must not reach it: m_data stays null in
    // a filling without a pattern.
    if (!grids.empty()) filling.data().m_fillGrids = std::move(grids);
  });
  list.removed<FillPatternTarget::Enum>(
      "m_target", [](GFilling& filling, FillPatternTarget::Enum target) { filling.setTarget(target); });
  list.removed<bool>("m_none", [](GFilling& filling, bool isNone) { filling.setNone(isNone); });
  // Makes the reader for one number of the pattern. A zero is passed over, because data() would
  // create pattern data just to hold it.
  auto const number = [](double FillPatternData::*place) {
    return [place](GFilling& filling, double value) {
      if (value != 0) filling.data().*place = value;
    };
  };
  list.removed<double>("m_windowSize", number(&FillPatternData::m_windowSize));
  list.removed<double>("m_lengthPerArea", number(&FillPatternData::m_lengthPerArea));
  list.removed<double>("m_strokesPerArea", number(&FillPatternData::m_strokesPerArea));
  list.removed<double>("m_linesPerLength", number(&FillPatternData::m_linesPerLength));
  list.removed<OwnerArr<FillingGrid>>("m_fillGrids", [](GFilling& filling, OwnerArr<FillingGrid> const& grids) {
    if (grids.empty()) return;
    OwnerArr<FillGrid>& current = filling.data().m_fillGrids;
    current.clear();
    for (Owner<FillingGrid> const& grid : grids) current.append(grid->m_patternGrid.copy());
  });

  // Densities of placed patterns weren't always those on the face.
  list.upgrade(1, [](GFilling& filling) {
    if (filling.m_data && filling.getTarget() == FillPatternTarget::Model)
      filling.m_data->m_strokesPerArea /= filling.m_placer.getScale();
  });
  list.upgrade(2, [](GFilling& filling) {
    if (filling.m_data && filling.getTarget() == FillPatternTarget::Drafting)
      filling.m_data->m_strokesPerArea *= filling.m_placer.getScale();
  });
  // Adds up the lines of all grids and, for a pattern placed on the face, divides by the scale:
  // grids with 2 and 3 lines at scale 2 give 2.5, but 5 when not placed. A scale that isn't above
  // zeroTol is left out.
  list.upgrade(4, [](GFilling& filling) {
    if (!filling.m_data) return;
    double sum = 0, scale = filling.m_placer.getScale();
    for (Owner<FillGrid> const& grid : filling.m_data->m_fillGrids) sum += grid->calculateLinesPerLength();
    bool const isPlaced = filling.getTarget() == FillPatternTarget::Model || filling.m_placer.placedDraft();
    filling.m_data->m_linesPerLength = isPlaced && scale > gfx::zeroTol ? sum / scale : sum;
  });
  list.upgrade(5, [](GFilling& filling) {
    // Counted before m_data goes, since the kind is derived from the grids.
    bool const hasGrids = filling.getNumHatchDirs() > 0;
    filling.setKind(hasGrids ? Kind_Pattern : Kind_Solid);
    if (!hasGrids) filling.m_data = nullptr;
  });
}

void GFillingLine::set(int gridIndex, double const* start, double const* end) {
  grid = gridIndex;
  std::copy_n(start, 2, p0);
  std::copy_n(end, 2, p1);
}

void FillPatternData::assignPattern(FillPatternData const& other) {
  m_windowSize = other.m_windowSize;
  m_lengthPerArea = other.m_lengthPerArea;
  m_strokesPerArea = other.m_strokesPerArea;
  m_linesPerLength = other.m_linesPerLength;
  m_fillGrids = gfx::copyGrids(other.m_fillGrids);
}

FillPatternData& GFilling::data() {
  if (!m_data) m_data = new FillPatternData;
  return *m_data;
}

void GFilling::assign(GFilling const& other) {
  if (&other == this) return;
  assignGInfo(other);
  m_placer = other.m_placer;
  m_patternId = other.m_patternId;
  m_fillColor = other.m_fillColor;
  m_flags = other.m_flags;
  if (other.m_data) data().assignPattern(*other.m_data);
  else m_data = nullptr;
}

bool GFilling::isSelectable() const {
  return isPickable() && m_data && getTarget() == FillPatternTarget::Model && m_pGFace &&
         m_pGFace->numFaceRegions() == 0;
}

void GFilling::placeFaceHatching(double const* origin, double const* dir, double scale, bool isMirrored,
                                 FillPattern const* pattern, ElementId patternId, COLORREF fillColor, bool asDraft) {
  if (!m_pGFace || !origin || !dir || vecIsNull(dir)) return initFaceHatching({}, pattern, patternId, fillColor);

  Envelope envelope;
  bool const hasEnvelope = m_pGFace->getUVEnvelope(&envelope) == ErrNone;
  double uv[2] = {0, 0}, derivatives[2][3], normal[3];
  if (useImprovedPatternPlacement(m_pGFace)) {
    // A step from the middle of the face, as if it were flat
    if (!hasEnvelope) return;
    // The way from the middle to the origin is split along the two derivatives. Where u advances 2
    // feet per unit, an origin 4 feet along u gives a step of 2, and a middle at (5, 5) becomes
    // (7, 5).
    double point[3], step[2];
    envelope.getCenter(uv);
    m_pGFace->evaluate(uv, point, derivatives, normal);
    vecSub(origin, point, point);
    findVecComponents2(point, derivatives[0], derivatives[1], &step[0], &step[1]);
    for (int i = 0; i < 2; ++i) uv[i] += step[i];
  } else {
    SurfaceType const type = m_pGFace->getSurfaceType();
    Envelope larger = envelope;
    // The order of the tests matters: larger has a meaning only with hasEnvelope, and must be
    // inflated before pntInside uses it. On planes and cylinders a projected point counts wherever
    // it lies.
    bool const isOnFace = m_pGFace->projectPoint(origin, uv) == ErrNone &&
                          (type == Surf_Plane || type == Surf_Cylinder || !hasEnvelope ||
                           larger.inflate(1.1) != ErrNone || larger.pntInside(uv, gfx::zeroTol));
    if (!isOnFace) {
      dbgWarn(5, "GNodes/GFilling", "Bad placement point");
      if (!hasEnvelope) return;
      envelope.getCenter(uv);
    }
    m_pGFace->evaluate(uv, nullptr, derivatives, normal);
  }

  double uvDir[2];
  findVecComponents2(dir, derivatives[0], derivatives[1], &uvDir[0], &uvDir[1]);
  // A negated >= instead of <, so that a NaN length lands here too. The pattern then runs along u.
  if (!(std::hypot(uvDir[0], uvDir[1]) >= gfx::zeroTol)) {
    dbgWarn(5, "GNodes/GFilling", "Hatching direction vector is normal to the surface");
    uvDir[0] = 1;
    uvDir[1] = 0;
  }
  // Negative when the two derivatives and the normal form a left-handed system. Two mirrorings
  // cancel: a mirrored pattern on such a face is stored as not mirrored, and
  // getFaceHatchingPlacement gets the caller's value back by the same comparison.
  bool const isFaceMirrored = vecVolume(derivatives[0], derivatives[1], normal) < 0;
  bool const placedDraft = pattern && asDraft && pattern->getTarget() == FillPatternTarget::Drafting &&
                           pattern->getHostOrientation() != FillPatternHostOrientation::ToView;
  initFaceHatching({uv, uvDir, scale, isMirrored != isFaceMirrored, placedDraft}, pattern, patternId, fillColor);
}

// Placer, target and kind are set first, because isPattern, getTarget and placedDraft answer from
// them further down. Without a pattern, id and colour are reset whatever the caller passed.
void GFilling::initFaceHatching(FillPatternPlacer const& placer, FillPattern const* pattern, ElementId patternId,
                                COLORREF fillColor) {
  m_placer = placer;
  m_patternId = pattern ? patternId : ElementId();
  m_fillColor = pattern ? fillColor : gfx::noColor;
  setTarget(pattern ? pattern->getTarget() : FillPatternTarget::None);
  setKind(!pattern ? Kind_Placement : pattern->isSolidFill() ? Kind_Solid : Kind_Pattern);
  if (!isPattern()) {
    m_data = nullptr;
    return;
  }

  FillPatternData& placed = data();
  placed.m_windowSize = pattern->getWindowSize();
  placed.m_lengthPerArea = pattern->getLengthPerArea();
  placed.m_strokesPerArea = pattern->getStrokesPerArea();
  placed.m_linesPerLength = pattern->getLinesPerLength();
  bool const isModel = getTarget() == FillPatternTarget::Model;
  // A drafting pattern that isn't placed keeps its own lengths, so it has to leave before the
  // division by the scale.
  if (!isModel && !m_placer.placedDraft()) {
    placed.m_fillGrids = pattern->getFillGrids();
    return;
  }

  placed.m_fillGrids.clear();
  for (Owner<FillGrid> const& grid : pattern->getFillGridsByRef())
    placed.m_fillGrids.append(Owner(new FillGrid(m_pGFace, m_placer, *grid)));
  // Counts per length shrink with the scale, counts per area with its square: at scale 2, 6 lines
  // per length become 3 and 8 strokes per area become 2. Length per area loses one factor only, as
  // the lines themselves grow.
  double const scale = m_placer.getScale();
  placed.m_windowSize /= scale;
  placed.m_lengthPerArea /= scale;
  placed.m_strokesPerArea /= scale * scale;
  placed.m_linesPerLength /= scale;
  if (!isModel) return;
  setHandle(true);
  setSnappingRef(true);
  SurfaceType const type = m_pGFace ? m_pGFace->getSurfaceType() : Surf_Undefined;
  setReference(DebugModes::DontUseImprovedFillPatternPlacement.isOn() || type == Surf_Plane || type == Surf_Cylinder);
}

Err GFilling::getFaceHatchingPlacement(double* origin, double* dir, double* scale, bool* isMirrored,
                                       double* uvOrigin) const {
  if (uvOrigin) std::fill_n(uvOrigin, 2, 0.0);
  if (scale) *scale = m_placer.getScale();
  // The scale needs no face, so a caller who wants nothing else succeeds without one.
  if (!origin && !dir && !isMirrored && !uvOrigin) return ErrNone;
  if (!m_pGFace) return ErrFailed;

  double uv[2] = {m_placer.getOrigin()[0], m_placer.getOrigin()[1]}, step[2] = {0, 0};
  if (useImprovedPatternPlacement(m_pGFace)) {
    Envelope envelope;
    if (m_pGFace->getUVEnvelope(&envelope) != ErrNone) return ErrFailed;
    envelope.getCenter(uv);
    // Undoes the step of placeFaceHatching: a placer origin of (7, 5) and a middle at (5, 5) give
    // (2, 0), which is 4 feet again where u advances 2 feet per unit. uvOrigin receives the middle
    // in this case.
    for (int i = 0; i < 2; ++i) step[i] = m_placer.getOrigin()[i] - uv[i];
  }
  double point[3], derivatives[2][3], normal[3];
  m_pGFace->evaluate(uv, point, derivatives, normal);
  auto const add = [&](double const* start, double const* steps, double* out) {
    vecLinCom(start, steps[0], derivatives[0], out);
    vecLinCom(out, steps[1], derivatives[1], out);
  };
  if (uvOrigin) std::copy_n(uv, 2, uvOrigin);
  if (origin) add(point, step, origin);
  if (dir) add(XYZ().data(), m_placer.getDir(), dir);
  if (isMirrored) *isMirrored = m_placer.isMirrored() != (vecVolume(derivatives[0], derivatives[1], normal) < 0);
  return ErrNone;
}

FillGrid const& GFilling::getGrid(int index) const {
  // The number of grids is 0 without m_data, so the range test covers the null pointer too.
  if (index >= 0 && index < getNumHatchDirs()) return *m_data->m_fillGrids[index];
  dbgWarn(8, "GNodes/GFilling",
          !m_data                 ? "GFilling::getGrid) called for empty GFilling."
          : getNumHatchDirs() < 1 ? "GFilling::getGrid) called for solid fill."
                                  : "Invalid grid index in GFilling::getGrid().");
  // Static, because the caller gets a reference that has to outlive the call.
  static FillGrid const plain(0, 1);
  return plain;
}

// The first line creates the list, and from then on getFillingLines is no longer null. Without
// pattern data the line is dropped.
void GFilling::addFillingLine(int grid, double const* p0, double const* p1) {
  if (!m_data) return;
  if (!m_data->m_oLines) m_data->m_oLines = new Arr<GFillingLine>;
  m_data->m_oLines->append({grid, p0, p1});
}
