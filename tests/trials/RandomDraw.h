/*
 * Chooses from a seed how a model is looked at, and draws it on demand directly, from recordings
 * or in parallel, each time into an array of bytes that can be compared with another. The
 * constructor makes the random choices; picture.setUp applies them to a drawer and reads the
 * public fields only then, so these may be changed between drawings. With isInDepth the same
 * content goes through a window of its own instead of the plain image.
 */
#pragma once
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/Styles/GStyle.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/TestPlan.h"
#include "tests/support/TestView.h"
#include "tests/trials/RandomModel.h"
#include <algorithm>
#include <optional>

using Pixels = std::vector<std::uint8_t>;  // 800 x 600, the bottom row first

// The origin in the middle of the picture
class TrialView : public TestView {
public:
  TrialView(ViewType type, double pixelsPerFoot, XYZ const& toViewer, XYZ const& up, double eyeDistance)
    : TestView(pixelsPerFoot, toViewer, up, eyeDistance) {
    setViewType(type);
    // The page covers x from 0 to 800 and y from -600 to 0, so moving by (400, -300) brings the
    // origin to its middle.
    viewParameters().setProjToPageTrf(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {400, -300, 0}));
    double const low[3] = {0, -600, 0}, high[3] = {800, 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};

// One way to look at a model, chosen at random: the view, what it clips, highlights and overrides, and switches of the
// drawer.
class RandomDraw {
public:
  RandomDraw(unsigned seed, RandomModel const& model) : m_random(seed) {
    for (int i = 0; i < model.elements.size(); ++i) picture.add({});  // makes room for as many recordings
    setModel(model.elements);
    chooseView();
    if (m_random.oneIn(2)) {
      int const left = m_random.below(400), top = m_random.below(300);
      // At least 50 pixels wide and high. The right side may come to 399 + 50 + 399 = 848, which
      // is beyond the picture.
      clipRect = CRect(left, top, left + 50 + m_random.below(400), top + 50 + m_random.below(300));
    }
    bool const isFaded = m_random.oneIn(5), isOverridden = m_random.oneIn(5);
    hasPicks = m_random.oneIn(4);
    if (hasPicks) addPicks();
    if (m_random.oneIn(4)) addRetouched();
    int const flipped = m_random.below(200);  // most numbers belong to no switch
    auto const style = m_random.anyOf({DisplayStyle::Wireframe, DisplayStyle::HLR, DisplayStyle::ShadingWithEdges});
    // Holds this, so the object has to stay where it was made. The local choices are copied, while
    // clipRect and the flags are read at each drawing.
    picture.setUp = [this, isFaded, isOverridden, flipped, style](Drawer& drawer, GContextViewportInfo& info) {
      if (isInDepth) {
        DepthPicture::setDepths(info, *drawer.getGView());
        drawer.setDisplayStyle(style);
        drawer.setHlr(style != DisplayStyle::Wireframe);
        drawer.setLighting(style == DisplayStyle::ShadingWithEdges);
      }
      info.setViewClipRect(clipRect);
      info.setUseSizeRejection(hasStandIns);  // recordings, and only they, then leave out tiny instances, ...
      // ... and those before the projection plane
      if (isPerspective) info.setDrawingAlgorithm(DA_AllVisible);
      if (isFaded) drawer.incViewDimLevel(1);
      if (isOverridden) drawer.setOverrideGStyle(&m_overrideStyle);
      if (m_retouched) drawer.setRetouchTable(&*m_retouched);
      drawer.getGFilterTestData()->initWithData(drawer.getViewType(), nullptr, nullptr, false, ViewDetailLevel::Fine,
                                                nullptr, drawer.getStyleSettings());
      drawer.getGFilterTestData()->update(*drawer.getGView());
      drawer.clippingNode()->setModelClipping(drawer.getGView()->getModelClipper());
      drawer.drawClippingNode();
      // Counts through the fields listed in DrawerFields.def. The one whose turn equals flipped
      // gets the opposite of its start value: 0 means the first, and a number past the last
      // changes nothing.
      int number = 0;
#define NODE_FLAG(Name, start) \
  if (number++ == flipped) drawer.set##Name(!start);
#define DRAW_SWITCH(Name, start, copiedBy) \
  if (number++ == flipped) drawer.set##Name(!start);
#include "GraphUtil/Drawer/DrawerFields.def"
      drawer.setInExactPickedSubset(false);  // it follows from the picks
      // The flipped switch may have turned highlighting on by itself, so these two flags are
      // settled only after a drawing has been set up.
      hasPicks = hasPicks || drawer.getDrawPicks();
      hasPasses = drawer.getSemiTransparent();
    };
  }

  // The records point to the elements without owning them, so the elements have to live until
  // another model is set.
  void setModel(OwnerArr<GElement> const& elements) {
    picture.records.clear();
    for (Owner<GElement> const& element : elements)
      picture.records.append(GRepHolder(element.get(), SL_ModelDefault | SL_AllKinds));
    picture.layer.forget();
  }
  enum Way { Directly, Recorded, InParallel };
  Pixels takePixels(Way way) {
    picture.layer.drawsDirectly = way == Directly;
    for (GRepHolder const& record : picture.records) record.clearTraversalFlags();
    if (!isInDepth) {
      std::ranges::fill(picture.image.getBitmap()->bits, 0x55);  // nothing of the last picture may stay
      return picture.takePixels(way == InParallel);
    }
    // Made when it is first needed and kept for later drawings.
    if (!m_window) m_window.emplace();
    std::ranges::fill(m_window->window.picture.bits, 0x55);
    // Refers to way, which is gone after this call. It is therefore set anew each time, before
    // update() uses it.
    m_window->drawContent = [&](GContext* context, CRect const& area) {
      context->clearBackground(area, 0xFFFFFF);
      picture.drawInto(context, way == InParallel);
    };
    m_window->update();
    return m_window->window.picture.bits;
  }

  TestPlan picture;
  CRect clipRect{0, 0, 800, 600};
  bool isPerspective = false;
  bool isClipped = false;    // the model, by a box
  bool isInDepth = false;    // drawn by the graphics extension; to be recorded anew after a change
  bool hasPicks = false;     // or highlights as if it had
  bool hasPasses = false;    // recordings of picked elements leave out what another pass draws
  bool hasStandIns = false;  // dots and boxes for small elements

private:
  void chooseView() {
    // Listed twice, 12 is twice as likely as any other scale.
    double const scale = m_random.anyOf({12.0, 12.0, 3.0, 100.0, 0.05, 1152.0});  // pixels a foot
    // Kinds 4 and 5 both start as the same plan; 4 is then broken.
    int const kind = m_random.below(6);
    // In radians, and so a little more than a full turn.
    double const angle = m_random.between(0, 7);
    isClipped = m_random.oneIn(4);
    isPerspective = kind == 3;
    XYZ const across(std::cos(angle), std::sin(angle), 0);
    Owner<TrialView> view;
    switch (kind) {
    case 0: view = new TrialView(VT_Plan, scale, {0, 0, 1}, across, 0); break;
    case 1: view = new TrialView(VT_Elevation, scale, across, {0, 0, 1}, 0); break;
    case 2: view = new TrialView(VT_3d, scale, across + XYZ(0, 0, 1), {0, 0, 1}, 0); break;
    case 3: view = new TrialView(VT_3d, scale, across + XYZ(0, 0, 1), {0, 0, 1}, 50); break;
    default: view = new TrialView(VT_Plan, scale, {0, 0, 1}, {0, 1, 0}, 0); break;
    }
    if (kind == 4) {  // broken: the right half is moved to the left
      ViewLayout layout;
      layout.regions.resize(2);
      // The parts reach from x = -20 to -12 and from -10 to -2. Shifted by -2, the second starts
      // at -12, just where the first ends.
      for (int i : {0, 1}) {
        double const low[2] = {i * 10 - 20.0, -20}, high[2] = {i * 10 - 12.0, 20};
        layout.regions[i].part.addPoint(low);
        layout.regions[i].part.addPoint(high);
        layout.regions[i].shift = UV(-2 * i, 0);
      }
      view->setViewLayout(layout);
      view->setViewRegionIndex(-1);
    }
    if (isClipped) {
      Arr<double[3]> const planes = ClipPlanes::box({-15, -10, -5}, {12, 9, 5});
      view->setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
    }
    if (m_random.oneIn(4)) view->turnOnSheet(angle);
    picture.view = std::move(view);
  }
  void addPicks() {
    // One to twenty picks, as i counts down to 0.
    for (int i = m_random.below(20); i >= 0; --i) {
      Owner<Pick> pick(new Pick(randomElement()));
      // Nodes of the random model have tags from -1 to 10, so these often name one, but a pick may
      // also lead nowhere.
      for (int depth = m_random.below(3); depth > 0; --depth) pick->pushTag(m_random.below(11));
      m_picks.append(std::move(pick));
    }
    HiliteType const type = m_random.oneIn(2) ? HiliteType_Hilite : HiliteType_Prehilite;
    picture.layer.prepare = [this, type](Drawer* drawer, GRepHolder const& record) {
      if (drawer->getHasDescendedIntoOtherDocument()) return;  // the picks have gone on there
      // The drawer gets plain pointers; m_picks keeps the picks alive.
      Arr<Pick*> picks;
      for (Owner<Pick> const& pick : m_picks) picks.append(pick.get());
      drawer->setKeepPicksInfo(true);
      drawer->setPicks(picks);
      drawer->setDrawPicks(true, type);
      record.setDrawPicks(true);
    };
  }
  void addRetouched() {
    // The table is told of these two ids when it is made, and records may then bear them in place
    // of a style.
    ElementId const invisible(40), notSilhouette(41);
    m_retouched.emplace(invisible, notSilhouette);
    for (int i = 0; i < 20; ++i) {
      Pick pick(randomElement());
      if (m_random.oneIn(2)) pick.pushTag(m_random.below(11));
      // Equal picks share a record: it then gets several breaks, and the style set last.
      RetouchTableRec& record = m_retouched->getOrCreateRec(RetouchTableKey(pick));
      record.setGStyleId(-1, m_random.anyOf({ElementId(), styleOf(OST_Grids), invisible, notSilhouette}));
      record.breakSegment(m_random.between(0, 1));
    }
  }
  // Tags of elements start at 1.
  ElementId randomElement() { return ElementId(1 + m_random.below(RandomModel::numElements)); }
  Random m_random;
  GStyle const m_overrideStyle{5, 0x00A0FF, ElementId(), ElementId(), false};
  OwnerArr<Pick> m_picks;
  std::optional<DepthWindow> m_window;
  std::optional<RetouchTable> m_retouched;
};
