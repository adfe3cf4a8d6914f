#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/FillPatterns/FillGrid.h"
#include "GraphUtil/FillPatterns/TrimmedLineSystem.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include <algorithm>

void FillGrid::convertToModelGrid_(GFace const* face, FillPatternTarget::Enum target, bool placedDraft,
                                   Trf const& trf) {
  *this = TrimmedLineSystem(face, target, placedDraft, *this, &trf).getFaceGrid();
}
void FillGrid::convertToModelGrid_(GFace const* face, FillPatternTarget::Enum target, bool placedDraft,
                                   GView const* view) {
  *this = TrimmedLineSystem(face, target, placedDraft, *this, view, 0).getFaceGrid();
}

void FillGrid::exportTrimSegments_(GFace const* face, FillPatternTarget::Enum target, bool placedDraft, Trf const& trf,
                                   Arr<double[2]>* out) const {
  XYZ derivatives[2];
  face->evaluateAtReferencePoint(nullptr, gfx::toArrays(derivatives), nullptr);
  double const shortest = TessEpsCntrl().getShortCurveTol();
  TrimmedLineSystem lines(face, target, placedDraft, *this, &trf);
  lines.trim();
  Arr<double[2]> const& points = lines.getIntervals();
  for (int i = 0; i + 1 < points.size(); i += 2) {
    double const du = points[i + 1][0] - points[i][0], dv = points[i + 1][1] - points[i][1];
    if (!((du * derivatives[0] + dv * derivatives[1]).length() >= shortest)) continue;
    out->append(points[i]);
    out->append(points[i + 1]);
  }
}

void FillGrid::getIntervalsByNum_(GFace const* face, int lineNumber, Arr<double[2]>* out, bool trimmedOnly) const {
  UV const hatch = getHatchingDirection(), start = getOriginAsUV() + lineNumber * hatch;
  trimLineSystem(start.data(), hatch.data(), face, out, true, nullptr, gfx::zeroTol);
  Envelope envelope;
  if (trimmedOnly || !out->empty() || face->getUVEnvelope(&envelope) != ErrNone) return;

  UV along{-hatch.v, hatch.u};
  vecUnit2d(along.data(), along.data());
  double first = gfx::noValue, last = -gfx::noValue;
  for (int i = 0; i < 4; ++i) {
    double corner[2];
    envelope.getCorner(i, corner);
    double const place = vecDot2d(along.data(), corner) - vecDot2d(along.data(), start.data());
    first = std::min(first, place);
    last = std::max(last, place);
  }
  for (double place : {first, last}) std::copy_n((start + place * along).data(), 2, *out->extend());
}
