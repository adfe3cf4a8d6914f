/*
 * Renders test elements into an image in memory. PlanPicture owns the elements and the list of
 * records, to which PlanLayer keeps a reference; each draw builds a view, a GDI context and a
 * Drawer, and lets the layer draw between the viewport's begin and end. The layer supplies the
 * hooks: it draws an element straight into the context, or runs the same traversal into a recorder
 * and keeps the result for that element, where a later draw can find it.
 */
#pragma once
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/PenWidthTableGetterInterface.h"
#include "GraphUtil/Traversal/GStageBase.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/CategoryTable.h"
#include <functional>
#include <mutex>

// Draws element graphics as a floor plan at 1:96 into 800 x 600 pixels, in the way of an application: 12 pixels a foot, the page's upper left corner at
// the origin, y upwards.

class PlanView : public GView {
public:
  PlanView() {
    setProjectionMethodType(Projection_Parallel);
    viewParameters().setGlobalToViewFrameParams(Trf(), 1.0 / 96);
    // The two scales multiply to the 12 pixels a foot: 1152 / 96 = 12.
    viewParameters().setProjToPageTrf(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {0, 0, 0}));
    viewParameters().setProjToPageScale(1152);
    setPageToMMScale(25.4 / 96);
    // With y upwards and the upper left corner at the origin, the page reaches down to -600.
    double const low[3] = {0, -600, 0}, high[3] = {800, 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};

class PlanPenWidths : public PenWidthTableGetterInterface {
public:
  PenWidthTable const* getPenWidthTable() const override { return &table; }
  PenWidthTable* getPenWidthTableForWrite() override { return &table; }
  PenWidthTable table;
};

// Keeps what was recorded. A test sets what it needs; hooks come from worker threads, too.
class PlanLayer : public GLayerAlgo {
public:
  PlanLayer(GViewportAlgo* viewport, Arr<GRepHolder>& records) : GLayerAlgo(viewport, SL_ModelDefault | SL_AllKinds), m_records(records) {
    setStageFactory(new Stages);
    setTraversalFactory(new Traversals);
  }

  bool drawsDirectly = false;                                  // without recordings
  std::function<void(Drawer*, GRepHolder const&)> prepare;     // of each element
  std::function<void(GRepHolder const&)> beforeRecording;
  std::function<bool(int)> stopsAt;                            // asked with the record's index
  int numBegun = 0, numEnded = 0;                              // runs of the stage
  // Atomic, because elements may be recorded or drawn on several threads at once.
  std::atomic<int> numRecorded{0}, numDrawn{0};                // elements
  // Whether the drawer still had a stage when drawGReps returned
  bool isStageLeftBound = false;

  // Makes the next draw find no recordings. The symbols in m_symbols stay.
  void forget() {
    std::lock_guard const lock(m_mutex);
    m_recorded.clear();
  }

  GRenderResults drawLayerImpl(Drawer* drawer, int, SiftLayer layer) override {
    drawer->setSiftLayer(layer);
    RefPtr<GTraversal> const traversal = createTraversal(drawer, layer);
    drawer->setTraversal(traversal.get());
    Owner<GStage> const stage = createStage(drawer, layer);
    GRenderResults const result = stage->drawGReps(drawer, m_records);
    isStageLeftBound = drawer->getStage();
    // The traversal may end with this method, so the drawer must not go on pointing to it.
    drawer->setTraversal(nullptr);
    return result;
  }
  // The hook runs after drawsDirectly is applied, so it can choose otherwise for a single element.
  bool prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record) override {
    drawer->setDirectTraverse(drawsDirectly);
    if (prepare) prepare(drawer, record);
    return true;
  }
  // Counts only passes whose mode includes drawing; an element may also end in another mode.
  void drawGRepEnd(Drawer* drawer, GRepHolder const&) override { numDrawn += bool(drawer->getDrawMode() & DrawMode_Draw); }
  void drawGRepDirect(Drawer* drawer, GRepHolder const& record) override { draw(drawer, record); }
  void recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override {
    ++numRecorded;
    if (beforeRecording) beforeRecording(record);
    // The drawer's context is swapped for a recorder while the element is drawn, and then put
    // back, as the drawer would otherwise point to a recorder that is gone. The inner block ends
    // the recorder before the real context returns.
    GContext* const real = drawer->getContext();
    {
      GContextStorage recorder(drawer, storage, drawer->getCacheAttributeType());
      drawer->setContext(&recorder);
      draw(drawer, record);
    }
    drawer->setContext(real);
  }
  // Looks only at the element, not at layer or level of detail; null means that nothing is
  // recorded. The pointer outlives the lock and holds until forget or a new recording of the same
  // element.
  GRenderNodeStorageElement const* getStorage(Drawer*, GRepHolder const& record, SiftLayer, int, bool) override {
    std::lock_guard const lock(m_mutex);
    auto const found = m_recorded.find(record.getGRep());
    return found == m_recorded.end() ? nullptr : found->second.get();
  }
  GRenderNodeStorageElement* createStorage(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override {
    Owner<GRenderNodeStorageElement> element(new GRenderNodeStorageElement(getSiftLayer(), DA_Default, API_Gdi, getLayerAlgoType(), ViewDetailLevel::Fine, false,
                                                                           drawer->getTransparent(), drawer->getNonInstanceable(), false));
    // Takes the commands out of storage before the element enters the map, so that no other thread
    // finds it half filled.
    element->swap(*storage);
    std::lock_guard const lock(m_mutex);
    // A recording that the element already had is deleted here.
    return (m_recorded[record.getGRep()] = std::move(element)).get();
  }
  GRenderNodeStorageSymbolMap* getOptimizationData(Drawer*) override { return &m_symbols; }
  Owner<GStageIterator> createStageIterator(GStage* stage) override { return Owner<GStageIterator>(new Iterator(stage, *this)); }

private:
  struct Stages : GStageFactory {
    Owner<GStage> createStage(GLayerAlgo* layer, Drawer*, SiftLayer sift) override { return Owner<GStage>(new GStageBase(layer, sift)); }
  };
  struct Traversals : GTraversalFactory {
    RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return RefPtr<GTraversal>(new GTraversalExport(true)); }
  };
  struct Iterator : GStageIterator {
    Iterator(GStage* stage, PlanLayer& layer) : GStageIterator(stage), m_layer(layer) {}
    void beginRun(Drawer*, int) override { ++m_layer.numBegun; }
    // Without a hook no element stops the run; calling an empty function would throw.
    bool stopAtGRep(Drawer*, int index) override { return m_layer.stopsAt && m_layer.stopsAt(index); }
    void endRun(Drawer*) override { ++m_layer.numEnded; }
    PlanLayer& m_layer;
  };
  // Serves both ways of drawing: the commands go to whichever context the drawer has at the time,
  // the real one or a recorder.
  static void draw(Drawer* drawer, GRepHolder const& record) {
    drawer->resetForNewGRep(record.getGRep(), nullptr);
    drawer->getTraversal()->directTraverse(*record.getGRep());
  }
  Arr<GRepHolder>& m_records;
  std::mutex m_mutex;                                          // guards m_recorded
  // Must stay declared before m_recorded, since members are destroyed in reverse order.
  GRenderNodeStorageSymbolMap m_symbols;                       // outlives the recordings
  std::map<GRep const*, Owner<GRenderNodeStorageElement>> m_recorded;
};

class PlanPicture {
public:
  // Styles 1 (thick and black) and 2 (thin and red)
  PlanPicture() {
    m_penWidths->table.addScale(1.0 / 96);
    m_penWidths->table.setModelPen(1, 1.0 / 96, 0.0009);
    m_penWidths->table.setModelPen(5, 1.0 / 96, 0.0026);
    m_categories->addCategory(10);
    // Style and pen numbers differ: style 1 uses pen 5, style 2 pen 1. Colors have red in the
    // lowest byte, so 0x0000FF is red.
    m_categories->addStyle(1, 10, GStyleType_Projection, GStyle(5, 0x000000, ElementId(), ElementId(), false));
    m_categories->addStyle(2, 10, GStyleType_Projection, GStyle(1, 0x0000FF, ElementId(), ElementId(), false));
    canvas.getCanvasInfoFW()->setBkColor(0xFFFFFF);
  }

  // An element with these nodes, which it takes over
  GElement* add(std::initializer_list<GNode*> nodes) {
    Owner<GElement> element(new GElement);
    // Tags count from 1, in the order of adding.
    element->setTag(m_elements.size() + 1);
    element->setObjectType(ObjType_Model);
    for (GNode* node : nodes) element->attachSubNode(node, -1);
    element->setBBox(static_cast<DBView const*>(nullptr));
    m_elements.append(std::move(element));
    // The layer refers to this same list, so the element takes part from the next draw on. The
    // picture keeps ownership of what is returned.
    records.append(GRepHolder(m_elements.back().get(), SL_ModelDefault | SL_AllKinds));
    return m_elements.back().get();
  }
  // The line belongs to the caller until add takes it over.
  static GNode* line(XYZ const& from, XYZ const& to, int style = 1) {
    XYZ const ends[2] = {from, to};
    GLine* const line = new GLine(ends, -1);
    line->setGStyleId(ElementId(style));
    return line;
  }

  // Clears the image first, so that repeated draws don't pile up. The recordings stay in the
  // layer, and a second draw can use those of the first unless forget is called.
  GRenderResults draw(bool parallel = false) {
    PlanView view;
    CRect const area(0, 0, 800, 600);
    GContextStdGdi context(&image);
    context.setViewRect(800, 600);
    context.drawBegin();
    context.clearBackground(area, 0xFFFFFF);
    RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(&canvas.getCanvasInfo(), area, &view));
    Drawer drawer(&view, &context, info.get(), nullptr, nullptr, nullptr, {}, DisplayStyle::Wireframe, {}, 0xFFFFFF, false, &m_styles, &m_units, false);
    drawer.setParallel(parallel);
    drawer.setGLineDrawingAlgorithm(new GLineDrawingAlgorithmRegular);
    drawer.acquireGFilterTestData(Owner<GFilterTestData>(new GFilterTestData(VT_Plan, nullptr, nullptr, false, ViewDetailLevel::Fine, nullptr, &m_styles)));
    drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
    GRenderResults const result = layer.drawLayer(&drawer, 0, layer.getSiftLayer());
    drawer.drawViewportNodeEnd(GViewportEndRenderNode());
    context.drawEnd();
    return result;
  }
  // Draws first, then copies the bits, so a later draw doesn't change pixels already taken.
  std::vector<std::uint8_t> takePixels(bool parallel = false) { return draw(parallel), image.getBitmap()->bits; }

  ARasterImage image{800, 600};
  Arr<GRepHolder> records;
  // canvas, viewport and layer are built in this order, each from the one before, and records has
  // to precede layer; keep the declarations so.
  GCanvasAlgo canvas{reinterpret_cast<Canvas*>(8), nullptr, nullptr, nullptr, 800, 600, CRect(0, 0, 800, 600), CanvasAlgo_None};
  GViewportAlgo viewport{&canvas, API_Gdi, nullptr, reinterpret_cast<Viewport*>(8), 0};
  PlanLayer layer{&viewport, records};

private:
  OwnerArr<GElement> m_elements;
  // The tables stand before m_styles because its initializer uses both pointers.
  CategoryTable* const m_categories = new CategoryTable;
  PlanPenWidths* const m_penWidths = new PlanPenWidths;
  StyleSettings m_styles{m_categories, nullptr, m_penWidths, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr};
  AUnits m_units;
};
