/*
 * Draws a model as a floor plan and remembers which area of the page is out of date, so that a
 * later picture renews just that area. invalidate and setPicks add the places of elements to it,
 * redraw turns it into pixels and empties it once the drawing is complete. pick works on a second
 * bitmap that holds, for each pixel, the number of the element seen there; it has an outdated area
 * of its own, because the two are brought up to date at different times.
 */
#include "PlanPicture.h"
#include "Canvas.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "HiddenCategory.h"
#include "ModelLayer.h"
#include "PlanView.h"
#include "ViewedModel.h"
#include "platform/foundation/TemporaryValueSetter.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Outline.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <set>

static constexpr COLORREF white = 0xFFFFFF;
// Larger than any page, yet far from the limits of a double when margins are added. toPixels cuts
// it down to the page.
static Outline const everywhere({-1e30, -1e30, -1e30}, {1e30, 1e30, 1e30});

// Tells which elements it draws.
class PlanLayer : public ModelLayer {
public:
  using ModelLayer::ModelLayer;
  std::function<void(int element)> onDrawn;
  void drawGRepEnd(Drawer* drawer, GRepHolder const& record) override {
    // Elements of a linked document have numbers of their own, which would be mistaken for those
    // of this model.
    bool const isOwn = drawer->getDrawMode() & DrawMode_Draw && !drawer->getHasDescendedIntoOtherDocument();
    if (onDrawn && isOwn) onDrawn(int(record.getGRep()->getTag()));
  }
};

struct PlanPicture::Parts : Canvas, Viewport {
  Parts(ViewedModel const& model, int width_, int height_, double scale, XYZ const& center, double dpi)
    : width(width_), height(height_), margin(int(dpi / 4)), view(width, height, scale, center, dpi),
      styles(model.getStyles()),
      canvas(this, /*display=*/nullptr, /*overlays=*/nullptr, /*view=*/nullptr, width, height,
             /*clip=*/CRect(0, 0, width, height), CanvasAlgo_None),
      viewport(&canvas, API_Gdi, /*view=*/nullptr, this, /*index=*/0), layer(&viewport, model) {
    canvas.getCanvasInfoFW()->setBkColor(white);
  }
  void redraw(CRect const&) override {}  // plans are drawn at once

  // Declared before view and canvas, which are built from them. The margin is a quarter of an
  // inch: 24 pixels at 96 dpi, 75 at 300.
  int width, height, margin;  // around the crop region
  bool isParallel = true;
  PlanView view;
  StyleSettings const& styles;
  AUnits units;
  GCanvasAlgo canvas;
  GViewportAlgo viewport;
  PlanLayer layer;
  Outline changed = everywhere;  // the area of the page where something has changed since it was drawn
  std::set<int> picked;
  CBitmap numbers;                      // of the elements that are seen, as colours. Empty until somebody asks
  Outline changedNumbers = everywhere;  // the same, since they were found

  // What an element may cover on the page
  Outline findPlace(int element) const {
    auto const& places = layer.getPlaces();
    // An unknown number covers nothing, so adding its place leaves an area as it is.
    if (element < 1 || element > places.size()) return Outline();
    // A copy: the margin added for texts must not grow the box that the layer keeps.
    auto [box, isVague, showsTexts] = places[element - 1];
    if (isVague) return everywhere;
    if (showsTexts) box.addMargin(gfx::findReachOfTexts(view, box));
    Outline place;
    view.localToPage(box, &place);
    // The box knows only the geometry; lines are drawn with pens that reach beyond it.
    place.addMargin(view.getPenReach());
    return place;
  }
  void invalidatePlaceOf(int element) {
    // Both areas grow together but are emptied apart, one by redraw and one by drawNumbers.
    for (Outline* const area : {&changed, &changedNumbers}) area->addOutline(findPlace(element));
  }
  void redrawPicked() {
    for (int const element : picked) changed.addOutline(findPlace(element));
  }
  CRect toPixels(Outline const& place) const {
    Outline onPage;
    // Cutting to the page comes first, as 1e30 wouldn't fit into an int.
    if (!onPage.setToIntersection(place, {{0, -double(height), -1e30}, {double(width), 0, 1e30}})) return CRect();
    // The page's y points up from its upper edge, rows count down, so the sign turns and top and
    // bottom change places. It rounds outwards: (10.2, -30.5) to (20.1, -12.7) becomes left 10,
    // top 12, right 21, bottom 31.
    return {int(onPage[0].x), int(-onPage[1].y), int(std::ceil(onPage[1].x)), int(std::ceil(-onPage[0].y))};
  }

  GRenderResults draw(CRect const& area, ARasterImage* picture, COLORREF paper = white) {
    if (!picture->getValid()) return GRR_Stopped;
    picture->clean(area, /*transparent=*/false, paper);
    CRect visible;  // around the crop region is nothing
    // An area that is empty or lies in the margin counts as complete once it is cleaned, so the
    // caller may mark it as done.
    if (!visible.IntersectRect(area, {margin, margin, width - margin, height - margin})) return GRR_GoOn;
    GContextStdGdi context(picture);
    context.drawBegin();
    RefPtr<GContextViewportInfo> const info(
        new GContextViewportInfo(&canvas.getCanvasInfo(), CRect(0, 0, width, height), &view));
    // Elements are drawn whole even if they merely touch the area; the clip keeps them from
    // painting over the neighbourhood that wasn't cleaned.
    info->setViewClipRect(visible);
    HiddenCategory const ceilings(OST_Ceilings);
    Drawer drawer(&view, &context, info.get(), /*occlusionMgr=*/nullptr, /*gpuOcclusionMgr=*/nullptr,
                  /*mfcView=*/nullptr, /*drawFilters=*/{&ceilings}, DisplayStyle::Wireframe, /*clipPlanes=*/{},
                  /*bkColor=*/white, /*blackTextAndLines=*/false, &styles, &units, /*isVHLR=*/false);
    drawer.setParallel(isParallel);

    drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
    GRenderResults const result = layer.drawLayer(&drawer, 0, layer.getSiftLayer());
    drawer.drawViewportNodeEnd(GViewportEndRenderNode());
    context.drawEnd();
    return result;
  }

  // Draws each element on paper of a colour that nothing has: where it leaves something, it is seen.
  void drawNumbers() {
    CRect const area = toPixels(changedNumbers);
    // Nothing has changed on the page since the last question, so the bitmap is still right and
    // asking costs next to nothing.
    if (area.IsRectEmpty()) return;
    constexpr std::uint32_t paper = 0xFEFFFE;
    ARasterImage picture(width, height);
    // Made once and kept. Later calls clear and refill the changed area alone, and the numbers
    // around it stay.
    if (numbers.bits.empty()) numbers.CreateDIBSection(width, height, 32);
    if (numbers.bits.empty()) return;  // memory is short
    numbers.forEachPixel(area, [](std::uint32_t& pixel) { pixel = 0; });
    std::vector<std::uint32_t> const emptyRow(std::size_t(width), paper);
    // Called at the end of each element, before the next one is drawn. The setter puts the former
    // listener back on leaving, as the lambda refers to locals of this method and other pictures
    // must not run it.
    TemporaryValueSetter<std::function<void(int)>> const listener(layer.onDrawn, [&](int element) {
      CRect place;
      // Searching just the rectangle the element may cover, within the area, spares a look at the
      // entire picture for each element.
      if (!place.IntersectRect(toPixels(findPlace(element)), area)) return;
      std::uint32_t const number = gfx::swapRedAndBlue(std::uint32_t(element));
      for (int y = place.top; y < place.bottom; ++y) {
        auto* const drawn = reinterpret_cast<std::uint32_t*>(picture.getBitmap()->row(y));
        if (std::equal(drawn + place.left, drawn + place.right, emptyRow.data())) continue;  // as most are
        auto* const found = reinterpret_cast<std::uint32_t*>(numbers.row(y));
        // Each pixel found is turned back into paper, so that the next element's traces can be
        // told apart. A later element overwrites the number of an earlier one, as it covers it in
        // the plan.
        for (int x = place.left; x < place.right; ++x)
          if (std::exchange(drawn[x], paper) != paper) found[x] = number;
      }
    });
    // If the drawing was stopped, the area stays outdated and the next question draws it again.
    if (draw(area, &picture, paper) == GRR_GoOn) changedNumbers = Outline();
  }
};

PlanPicture::PlanPicture(ViewedModel const& model, int width, int height, double scale, XYZ const& center, double dpi)
  : m_parts(new Parts(model, width, height, scale, center, dpi)) {}
// Moving hands over the pointer alone. The parts stay where they are, so the addresses that
// canvas, viewport and layer hold of one another remain valid.
PlanPicture::PlanPicture(PlanPicture&&) noexcept = default;
PlanPicture::~PlanPicture() = default;
void PlanPicture::setParallel(bool on) { m_parts->isParallel = on; }

GRenderResults PlanPicture::draw(ARasterImage* picture) {
  // Should the drawing stop early, the entire page stays marked, and a later redraw makes up for
  // it.
  m_parts->changed = everywhere;
  return redraw(picture);
}
GRenderResults PlanPicture::redraw(ARasterImage* picture) {
  GRenderResults const result = m_parts->draw(m_parts->toPixels(m_parts->changed), picture);
  if (result == GRR_GoOn) m_parts->changed = Outline();  // not before: an exception may have left the area white
  return result;
}

// The order matters: update overwrites the measured place, so the former one has to be added
// before. For a new element the first call adds nothing yet.
void PlanPicture::invalidate(int element) {
  m_parts->invalidatePlaceOf(element);  // where it was
  m_parts->layer.update(element);
  m_parts->invalidatePlaceOf(element);  // where it is
}

void PlanPicture::setPicks(Arr<Pick*> const& picks) {
  // Called once with the former picks, whose highlight has to vanish, and again below with the new
  // ones, whose highlight has to appear.
  m_parts->redrawPicked();
  m_parts->picked.clear();
  // Several picked parts of one element give a single entry, since its entire place is drawn anew.
  for (Pick const* pick : picks) m_parts->picked.insert(pick->getElemId().asInteger());
  m_parts->redrawPicked();
  m_parts->layer.setPicks(picks);
}

Arr<int> PlanPicture::pick(CRect const& area) {
  // Must come before the search, which reads the kept bitmap and doesn't know what is outdated.
  m_parts->drawNumbers();
  return ModelLayer::findNumbers(m_parts->numbers, area);
}
