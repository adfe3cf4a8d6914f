/*
 * Helpers without state of their own that contexts share: which arcs a device can draw itself, in
 * what order elements are drawn, what symbols are called and how colours are dimmed.
 */
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Tree/GRep.h"
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/SetResetTempGraphics.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Bits.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Vec.h"
#include <algorithm>

constinit std::atomic<bool> SetResetTempGraphics::m_sTestTempGraphics{false};
SetResetTempGraphics* GContextUtil::newSetResetTempGraphics() { return new SetResetTempGraphics; }

// The weights add up to 1, so a grey is dark below 130. Pure red gives 0.241 * 255 * 255, about
// 15671, less than 16900 and thus dark; pure green gives about 44932 and is light.
bool GContextUtil::isColorDark(COLORREF color) {
  double const red = color & 0xFF, green = color >> 8 & 0xFF, blue = color >> 16 & 0xFF;
  // the square of the perceived brightness
  return 0.241 * red * red + 0.691 * green * green + 0.068 * blue * blue < 130 * 130;
}

// Dividing by the largest component keeps the quotient well behaved; the normal must not be zero.
// For (0, 0, 2) and d = -6 the point is (0, 0, 3).
void GContextUtil::getPointOnPlane(double const* normal, double d, double* point) {
  int const axis = vecMaxCompIdx(normal);
  double const distance = -d / normal[axis];
  std::fill_n(point, 3, 0.0);
  point[axis] = distance;
}

// Arcs

int GContextUtil::findArcDir(GArc const& arc, GView const* view) {
  XYZ normal, right, up, toViewer;
  arc.getPlaneNormal(normal.data());
  view->getViewVectors(right.data(), up.data(), toViewer.data());
  if (!vecsAreParallel(normal.data(), toViewer.data())) return 0;
  return normal.dot(right.cross(up)) > 0 ? 1 : -1;  // the page may be mirrored, too
}

bool GContextUtil::canUseGdiArc(GArc const& arc, GView const* view, ElementId linePattern, int* dir) {
  double const radius = view->getLocalToPixelScale() * arc.getRadius();  // in pixels
  // Less than a pixel in radius or in length isn't worth a call: a radius of 20 with an angle of
  // 0.04 is 0.8 pixels long. *dir is left alone whenever the answer is false.
  if (!(radius >= 1) || radius * arc.getOpeningAngle() < 1) return false;
  bool const isDashed = !arc.isFilled() && linePattern.isValid(), isOfUsualSize = 2 <= radius && radius <= 1000;
  // Dashed outlines and unusual radii count as having no direction. A filled arc with a radius of
  // 1.5 is then still accepted, with *dir 0, while an outline of that radius is refused.
  int const found = isDashed || !isOfUsualSize ? 0 : findArcDir(arc, view);
  if (found == 0 && !arc.isFilled()) return false;
  *dir = found;
  return true;
}

void GContextUtil::toFilledArea(double sweep, double const* center, Arr<double[3]>* points) {
  double const turns = sweep / gfx::fullTurn;
  // More than one turn is cut back to one: 49 points over 1.5 turns have 48 steps, 32 to a turn,
  // so 33 points stay. The tolerance keeps 31.999... from being truncated to 31.
  if (turns > 1 - gfx::zeroTol) points->resize(int((points->size() - 1) / turns + gfx::zeroTol) + 1);
  else std::copy_n(center, 3, *points->extend());
}

// Elements and symbols

static double getPageArea(GView const& view, GRepHolder const& holder) {
  CRect rect;
  // Widened before the multiplication, so that large rectangles don't overflow an int.
  return holder.getGRep() && view.getPageClippedRect(holder.getGRep(), rect) ? double(rect.Width()) * rect.Height() : 0;
}

void GContextUtil::sortGRepsByProjectedOutlines(GView const* view, Arr<GRepHolder>& greps, ElementId first) {
  if (!view || greps.empty()) return;
  struct Place {
    double size;
    int index;
  };
  Arr<Place> places;
  places.reserve(greps.size());
  for (int i = 0; i < greps.size(); ++i) {
    GRep const* const grep = greps[i].getGRep();
    double size = 0;
    // Larger than any area on a page, which puts this style in front.
    if (grep && first.isValid() && grep->getGStyleId() == first) size = 1e30;
    else if (greps[i].getConsolidatedGReps().empty()) size = getPageArea(*view, greps[i]);
    else
      for (GRepHolder const& part : greps[i].getConsolidatedGReps()) size += getPageArea(*view, part);
    places.append({size, i});
    bool const wantsStatistics =
        DebugModes::Gfx_UsesStatisticsDuringDrawing.isOn() && grep && !grep->isTransparent() && !grep->isDetail();
    if (wantsStatistics && !grep->getViewSpecificData()) grep->internalAllocViewSpecificData();
  }
  // Stable, so equal areas keep their order: 50, 900, 50 become the indices 1, 0, 2. Sorting the
  // small records lets each holder be moved just once, below.
  std::stable_sort(places.begin(), places.end(), [](Place const& a, Place const& b) { return a.size > b.size; });
  Arr<GRepHolder> sorted;
  sorted.reserve(greps.size());
  for (Place const& place : places) sorted.append(std::move(greps[place.index]));
  greps.swap(sorted);
}

GRep const* GContextUtil::getSymbolGRep(DBView const* view, GInstance const& instance) {
  if (!instance.getInstanceInfo()) dbgCrash("GraphUtil/GContextUtil");
  return instance.getSymbolGRep(view);
}

// The id in hexadecimal: 255 becomes "LFF".
void GContextUtil::makeGKvoLinkName(InstInfoBase const* info, AString* name) {
  if (info) *name = AString::format("L%0X", unsigned(info->getSymbolId().asInteger()));
  else dbgWarn(8, "GraphUtil/GContextUtil", "Invalid link.");
}
// The name is the symbol's address, so it identifies the symbol only while that object lives.
void GContextUtil::makeSymbolName(GRep const* symbol, AString* name) {
  if (symbol) *name = AString::format("S%p", static_cast<void const*>(symbol));
  else dbgWarn(8, "GraphUtil/GContextUtil", "Invalid symbol.");
}

COLORREF GContextUtil::makeDimColor(int dimLevel, int brightnessPercent, COLORREF color, COLORREF background) {
  if (dimLevel <= 0) return color;
  COLORREF result = 0;
  for (int bit : {0, 8, 16}) {
    int const own = int(gfx::getBits(color, bit, 8)), back = int(gfx::getBits(background, bit, 8));
    // A weighted mean, in 64 bits so that a huge level can't overflow. Own 100 on a background of
    // 200 gives 150 at level 1 and 175 at level 3.
    int channel = int((std::int64_t(back) * dimLevel + own) / (std::int64_t(dimLevel) + 1));
    // The weights add up to 50, so a channel stays within its 8 bits. Starting from 150 in that
    // example, 25 percent gives 175 and 75 percent 125. Values outside 0 to 100 change nothing.
    if (brightnessPercent >= 0 && brightnessPercent < 50)
      channel = (channel * brightnessPercent + back * (50 - brightnessPercent)) / 50;
    else if (brightnessPercent > 50 && brightnessPercent <= 100)
      channel = (channel * (100 - brightnessPercent) + own * (brightnessPercent - 50)) / 50;
    result |= COLORREF(channel) << bit;
  }
  return result;
}
