/*
 * Gives the stage tests a layer that logs its calls and a fixture that joins it to a real
 * GStageBase. For each element the stage asks the layer to prepare the drawer, then for a known
 * recording; if there is none, recordGRep fills a storage, createStorage keeps it, and the nodes
 * go on to the context. Tests steer this through the layer's public fields and hooks, and read
 * both logs with take().
 */
#pragma once
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Stages/GStageBase.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestLayer.h"
#include "tests/support/TestView.h"

// A layer that writes down what its stage asks of it. Each element is recorded as one line, from the origin to (its id,
// 0, 0).
class LoggedLayer : public TestLayer {
public:
  using TestLayer::TestLayer;
  std::string log;
  bool isAborted = false;
  // what else these operations do
  std::function<void(Drawer*, GRepHolder const&)> prepare, record;
  GRenderNodeStorageElement const* known = nullptr;  // the recording of every element. None: each is recorded

  // The tag serves as the element's id; addElement gives it out.
  void write(char const* what, GRepHolder const& record) {
    log += gfxText("%s %d\n", what, record.getGRep()->getTag());
  }
  // Returns the log and empties it, so each check sees only what was added since the last one.
  std::string take() { return std::exchange(log, {}); }

  bool skipBBoxTest() const override { return skipsBBoxTest; }
  bool skipsBBoxTest = true;
  void beginStageRun(Drawer*) override { log += "begin run\n"; }
  // The entry is written before the hook runs and so stays even if the hook throws. Returning true
  // lets the element be drawn.
  bool prepareDrawerForGRep(Drawer* drawer, GRepHolder const& holder) override {
    write("prepare", holder);
    if (prepare) prepare(drawer, holder);
    return true;
  }
  void drawGRepBegin(Drawer*, GRepHolder const& holder) override { write("begin", holder); }
  void drawGRepEnd(Drawer*, GRepHolder const& holder) override { write("end", holder); }
  void drawGRepDirect(Drawer*, GRepHolder const& holder) override { write("draw", holder); }
  void recordGRep(Drawer* drawer, GRepHolder const& holder, GRenderNodeStorage* storage) override {
    write("record", holder);
    // Called before the line is appended: a hook that throws leaves the storage without it.
    if (record) record(drawer, holder);
    storage->append(GRawLineRenderNode(XYZ().data(), XYZ(holder.getGRep()->getTag(), 0, 0).data()));
  }
  // Gives the same answer for every element and layer. Null makes the stage record.
  GRenderNodeStorageElement const* getStorage(Drawer*, GRepHolder const&, SiftLayer, int, bool) override {
    return known;
  }
  // Swapping moves the recorded nodes out of the stage's storage without a copy. The layer owns
  // the new element, so the returned pointer is good for as long as the layer lives.
  GRenderNodeStorageElement* createStorage(Drawer*, GRepHolder const&, GRenderNodeStorage* storage) override {
    m_created.append(Owner<GRenderNodeStorageElement>(new GRenderNodeStorageElement));
    m_created.back()->swap(*storage);
    return m_created.back().get();
  }
  Owner<GStageIterator> createStageIterator(GStage* stage) override {
    return Owner<GStageIterator>(new Iterator(stage, *this));
  }

private:
  struct Iterator : GStageIterator {
    Iterator(GStage* stage, LoggedLayer& layer) : GStageIterator(stage), m_layer(layer) {}
    // Looks at the layer's flag each time, so a test can stop a run at any moment, even from a
    // hook.
    bool isAborted() override { return m_layer.isAborted; }
    void endRun(Drawer*) override { m_layer.log += "end run\n"; }
    LoggedLayer& m_layer;
  };
  static std::string gfxText(char const* format, char const* what, int id) {
    return AString::format(format, what, id).toUtf8();
  }
  OwnerArr<GRenderNodeStorageElement> m_created;
};

class StageTest : public HostTest {
protected:
  GRepHolder addElement(ObjectType type = ObjType_Drafting) {
    m_elements.append(Owner<GElement>(new GElement));
    double const box[2][3] = {{0, 0, 0}, {10, 10, 10}};
    // The element is already in the list, so ids start at 1. The holder gets a plain pointer; the
    // fixture owns the element.
    m_elements.back()->setTag(m_elements.size());
    m_elements.back()->setObjectType(type);
    m_elements.back()->setBBox(box);
    return GRepHolder(m_elements.back().get());
  }
  GElement& lastElement() { return *m_elements.back(); }

  // Members are built in this order, and each takes the addresses of earlier ones.
  TestView view;
  PlainContext context{&view};
  TestDrawer drawer{&view, &context};
  GCanvasAlgo canvas{reinterpret_cast<Canvas*>(8), nullptr,          nullptr, nullptr, 800, 600,
                     CRect(0, 0, 800, 600),        CanvasAlgo_Screen};
  GViewportAlgo viewport{&canvas, API_Gdi, nullptr, reinterpret_cast<Viewport*>(8), 0};
  LoggedLayer layer{&viewport};
  GStageBase stage{&layer, SL_ModelDefault};
private:
  OwnerArr<GElement> m_elements;
};
