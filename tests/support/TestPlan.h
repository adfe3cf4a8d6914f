/*
 * Draws elements into a picture in memory and lets a test watch and steer the way there. Elements
 * go into the model and, as records, into the layer; each run then makes a new drawer, applies the
 * test's settings and sends the layer through it. The layer counts recordings, drawn elements and
 * runs of the stage, and calls the test's hooks on the way. Context, canvas, viewport and layer
 * live on from one run to the next.
 */
#pragma once
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Stages/GStageIterator.h"
#include "examples/house/model/Model.h"
#include "examples/house/model/PlanStyles.h"
#include "examples/house/views/ModelLayer.h"
#include "examples/house/views/PlanView.h"
#include "platform/gdi/RasterImage.h"
#include <atomic>
#include <functional>

// The floor plans of the example, of any elements, and with a look behind the scenes. All are drawn through one view
// and one context, as those of a window or a printer. They are drawn at 1:96 into 800 x 600 pixels: 12 pixels a foot,
// from (0, 0) down to (66.7, -50).

struct TestPlanView : PlanView {
  // The middle of the page: 800 / 12 / 2 = 33.3 to the right and 600 / 12 / 2 = 25 down, which
  // puts (0, 0) into the upper left corner.
  TestPlanView() : PlanView(800, 600, 96, XYZ(100 / 3.0, -25, 0)) {}
};

// A test sets what it needs; hooks come from worker threads, too.
class TestModelLayer : public ModelLayer {
public:
  using ModelLayer::ModelLayer;
  // Opens the list of the base class to tests; it is the same list, not a copy.
  Arr<GRepHolder>& records = m_records;

  bool drawsDirectly = false;                               // without recordings
  std::function<void(Drawer*, GRepHolder const&)> prepare;  // of each element
  std::function<void(GRepHolder const&)> beforeRecording;
  std::function<bool(int)> stopsAt;              // asked with the record's index
  int numBegun = 0, numEnded = 0;                // runs of the stage
  // Atomic, since worker threads may count at the same time. Nothing here sets them back to 0, so
  // a test compares them before and after.
  std::atomic<int> numRecorded{0}, numDrawn{0};  // elements
  bool isStageLeftBound = false;

  void forget() {
    // The loop walks over a copy, and the copy is put back at the end, so the list stays as the
    // test made it, whatever update does to it.
    Arr<GRepHolder> const shown = records;  // tests put them together themselves
    for (GRepHolder const& record : shown)
      if (record.getGRep()) update(int(record.getGRep()->getTag()));
    records = shown;
  }

  GRenderResults drawLayerImpl(Drawer* drawer, int n, SiftLayer layer) override {
    GRenderResults const result = ModelLayer::drawLayerImpl(drawer, n, layer);
    // Looked at right after the base class is done, and overwritten by each run.
    isStageLeftBound = drawer->getStage();
    return result;
  }
  // The hook comes last and can change what the base class and drawsDirectly have set. The answer
  // is true whatever the base class says, so no element is left out here.
  bool prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record) override {
    ModelLayer::prepareDrawerForGRep(drawer, record);
    drawer->setDirectTraverse(drawsDirectly);
    if (prepare) prepare(drawer, record);
    return true;
  }
  void drawGRepEnd(Drawer* drawer, GRepHolder const&) override {
    // Adds 0 when the drawer's mode lacks DrawMode_Draw, so an end reached without drawing doesn't
    // count.
    numDrawn += bool(drawer->getDrawMode() & DrawMode_Draw);
  }
  void drawGRepDirect(Drawer* drawer, GRepHolder const& record) override { drawElement(drawer, record.getGRep()); }
  void recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override {
    // Counted before the hook runs, so an element whose hook throws is included.
    ++numRecorded;
    if (beforeRecording) beforeRecording(record);
    ModelLayer::recordGRep(drawer, record, storage);
  }
  Owner<GStageIterator> createStageIterator(GStage* stage) override {
    // The iterator refers to this layer and must not outlive it.
    return Owner<GStageIterator>(new Iterator(stage, *this));
  }

private:
  struct Iterator : GStageIterator {
    Iterator(GStage* stage, TestModelLayer& layer) : GStageIterator(stage), m_layer(layer) {}
    void beginRun(Drawer*, int) override { ++m_layer.numBegun; }
    // Without a hook no record stops the run.
    bool stopAtGRep(Drawer*, int index) override { return m_layer.stopsAt && m_layer.stopsAt(index); }
    void endRun(Drawer*) override { ++m_layer.numEnded; }
    TestModelLayer& m_layer;
  };
};

class TestPlan {
public:
  Model model;

  TestPlan() { m_context.setViewRect(800, 600); }

  // An element with these nodes, which it takes over
  GElement* add(std::initializer_list<GNode*> nodes) {
    GElement* const element = model.addElement();
    for (GNode* node : nodes) element->attachSubNode(node, -1);
    // Comes after the nodes, as the box has to enclose them. The cast says which overload is
    // meant.
    element->setBBox(static_cast<DBView const*>(nullptr));
    records.append(GRepHolder(element, layer.getSiftLayer()));
    return element;
  }
  static GNode* line(XYZ const& from, XYZ const& to, ElementId category = OST_Walls) {
    XYZ const ends[2] = {from, to};
    GLine* const line = new GLine(ends, -1);
    line->setGStyleId(styleOf(category));
    return line;
  }

  GRenderResults draw(bool parallel = false) {
    struct Drawing {
      GContext& context;
      explicit Drawing(GContext& context) : context(context) { context.drawBegin(); }
      ~Drawing() { context.drawEnd(); }  // also after an exception
    } const drawing(m_context);
    m_context.clearBackground(CRect(0, 0, 800, 600), paper);
    return drawInto(&m_context, parallel);
  }
  // A context of 800 x 600 pixels, which has begun to draw. What is there stays.
  GRenderResults drawInto(GContext* context, bool parallel = false) {
    CRect const area(0, 0, 800, 600);
    // Set for each run, here and in the drawer below, so a test may change the paper between two
    // draws.
    m_canvas.getCanvasInfoFW()->setBkColor(paper);
    RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(&m_canvas.getCanvasInfo(), area, view.get()));
    Drawer drawer(view.get(), context, info.get(), nullptr, nullptr, nullptr, {}, DisplayStyle::Wireframe, {}, paper,
                  false, &model.getStyles(), &m_units, false);
    drawer.setParallel(parallel);
    drawer.setGLineDrawingAlgorithm(new GLineDrawingAlgorithmRegular);
    drawer.acquireGFilterTestData(Owner<GFilterTestData>(
        new GFilterTestData(VT_Plan, nullptr, nullptr, false, ViewDetailLevel::Fine, nullptr, &model.getStyles())));
    // The last of the settings, so the hook can replace those above, and still before the viewport
    // begins.
    if (setUp) setUp(drawer, *info);
    drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
    // The result is held back until the viewport has been ended, which must happen also when the
    // layer stops early.
    GRenderResults const result = layer.drawLayer(&drawer, 0, layer.getSiftLayer());
    drawer.drawViewportNodeEnd(GViewportEndRenderNode());
    return result;
  }
  // The comma draws first. The bits are then copied, so the pixels of two draws can be compared.
  std::vector<std::uint8_t> takePixels(bool parallel = false) { return draw(parallel), image.getBitmap()->bits; }

  Owner<GView> view{new TestPlanView};
  COLORREF paper = 0xFFFFFF;
  std::function<void(Drawer&, GContextViewportInfo&)> setUp;  // before the first element
  ARasterImage image{800, 600};
private:
  // Members are built in the order of their declaration, and later ones need earlier ones: the
  // context takes the image, the viewport takes the canvas, and the layer takes the viewport and
  // the model. Moving them would hand over objects that don't exist yet.
  GContextStdGdi m_context{&image};
  // The 8 is only an address to tell the canvas by. Nothing may be read through it; the same goes
  // for the viewport below.
  GCanvasAlgo m_canvas{reinterpret_cast<Canvas*>(8), nullptr,        nullptr, nullptr, 800, 600,
                       CRect(0, 0, 800, 600),        CanvasAlgo_None};
  GViewportAlgo m_viewport{&m_canvas, API_Gdi, nullptr, reinterpret_cast<Viewport*>(8), 0};
  AUnits const m_units;
public:
  TestModelLayer layer{&m_viewport, model};
  Arr<GRepHolder>& records = layer.records;
};
