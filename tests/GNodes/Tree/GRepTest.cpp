/*
 * Covers the root of a graphics tree: its boxes, the summary it gathers from its children, its
 * stored form, the holder that wraps it for traversal, and the view data kept for nodes. The view
 * data tests go through one manager with static totals. A node asks for its data, changes it and
 * then reports the old size, so that the manager can book the difference and free other data when
 * the budget is reached. Because these totals are shared, the fixture checks after each test that
 * they are back at zero.
 */
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Tree/GRepHolder.h"
#include "GNodes/Tree/GRepViewSpecificData.h"
#include "GNodes/Tree/GSymbol.h"
#include "gensrc/DebugModes.h"
#include "platform/objects/ObjectStore.h"
#include "platform/threads/Threads.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/NodeInfos.h"
#include <thread>

using GRepTest = HostTest;

TEST_F(GRepTest, KeepsTwoBoxes) {
  GElement element;
  double const unit[2][3] = {{0, 0, 0}, {1, 1, 1}};
  double box[2][3];
  EXPECT_FALSE(element.getBBox(box));
  element.setTightBBox(unit);
  EXPECT_TRUE(element.getTightBBox(box));
  // Setting the ordinary box makes the tight one invalid.
  element.setBBox(unit);
  EXPECT_FALSE(element.getTightBBox(box));
  EXPECT_TRUE(element.getBBox(box));
  EXPECT_EQ(box[1][2], 1);
  // The minimum height lies above the maximum, so z is empty. The answer is false, yet the valid x
  // and y ranges are still written out.
  double const flat[2][3] = {{0, 0, 1e30}, {3, 1, -1e30}};
  element.setTightBBox(flat);
  EXPECT_FALSE(element.getTightBBox(box));
  EXPECT_EQ(box[1][0], 3) << "it lacks only its height";

  element.setObjectType(ObjType_Any);
  EXPECT_EQ(host.takeReports(), "Assertion failed: line 243 of GNodes/GRep\n");
}

TEST_F(GRepTest, SummarisesItsTree) {
  GElement empty;
  // The count includes the element itself.
  EXPECT_EQ(empty.nodeCount(), 1);
  EXPECT_FALSE(empty.hasTrf() || empty.isInstanced() || empty.hasNonInstancedPart() || empty.hasNonSymbolicPart() ||
               empty.hasMixedObjectType());
  GRep plain;
  EXPECT_TRUE(plain.hasNonInstancedPart() && plain.hasNonSymbolicPart());

  for (ObjectType type : {ObjType_Drafting, ObjType_Model}) {
    GElement element;
    element.setObjectType(type);
    attach(element, new Leaf(GNodeType::GText))->setVisibleType(VisType_PickedOrRetouched);
    // Text beside a drafting type is not a mix; beside a model type it is.
    EXPECT_EQ(element.hasMixedObjectType(), type == ObjType_Model);
    EXPECT_TRUE(element.hasHilited());
  }

  GElement element;
  element.setObjectType(ObjType_Model);
  attach(element, new GInstance(nullptr));
  EXPECT_TRUE(element.isInstanced() && element.hasTrf() && !element.hasNonInstancedPart());
  attach(element, new Leaf);
  // The summary is gathered once, by the first question above, so the leaf attached since then is
  // not counted.
  EXPECT_EQ(element.nodeCount(), 2);  // as it was at the first question
  Owner<GRep> other = element.copy();
  // The copy does not take over the count cached in the original.
  EXPECT_EQ(other->nodeCount(), 1);

  struct {
    GNodeType beside;
    bool direct, wholeOnly, isInstanced;
  } const cases[] = {{GNodeType::GKvoLink, false, true, true},
                     {GNodeType::GKvoLink, true, false, false},
                     {GNodeType::GLine, false, false, true},
                     {GNodeType::GLine, false, true, false},
                     {GNodeType::GDirectContext3D, false, false, false}};
  // Each case needs a new element, since the first question fixes the summary, and the debug mode
  // has to be set before it. A GKvoLink spoils instancing only under direct traversal, a GLine
  // only with the debug mode on, and a GDirectContext3D even with both off.
  for (auto const& c : cases) {
    GElement mixed;
    mixed.setObjectType(ObjType_Model);
    mixed.setDirectTraverse(c.direct);
    attach(mixed, new GInstance(nullptr));
    attach(mixed, new Leaf(c.beside));
    DebugModes::DontUseGeometryInstancingWithNonInstancedPart.set(c.wholeOnly);
    EXPECT_EQ(mixed.isInstanced(), c.isInstanced) << int(c.beside) << c.direct << c.wholeOnly;
  }

  GElement outer;
  outer.setObjectType(ObjType_Model);
  ObsoleteGElementAttaching allowed;
  GElement* inner = static_cast<GElement*>(attach(outer, new GElement));
  for (int i = 0; i < 5; ++i) attach(*inner, new Leaf(GNodeType::GKvoLink));
  // Counts outer and inner, but not the five links that inner holds.
  EXPECT_EQ(outer.nodeCount(), 2);
  EXPECT_TRUE(outer.hasTrf());
}

TEST_F(GRepTest, SummaryStopsWhenThereIsNothingMoreToLearn) {
  Trf twice;
  twice.scaleLeft(2);
  TestInstInfo const scaled(nullptr, twice);
  // With 90 lines the count is 4 + 90 + 4 = 98: both groups and their leaves are included. With
  // 100 it is 4 + 100 + 2 = 106, because the walk no longer goes into the groups.
  for (int numLines : {90, 100}) {
    GElement element;
    // The instance, the direct context and the picked text come first, so what they add to the
    // summary is known before the long run of lines.
    attach(element, new GInstance(&scaled));
    attach(element, new Leaf(GNodeType::GDirectContext3D));
    attach(element, new Leaf(GNodeType::GText))->setVisibleType(VisType_PickedOrRetouched);
    for (int i = 0; i < numLines; ++i) attach(element, new Leaf);
    for (int i = 0; i < 2; ++i) attach(*static_cast<GGroup*>(attach(element, new GGroup)), new Leaf);
    // the groups, but no longer what they hold
    EXPECT_EQ(element.nodeCount(), 4 + numLines + (numLines == 90 ? 4 : 2));
  }
}

TEST_F(GRepTest, IsStoredWithItsTree) {
  GElement element;
  element.setObjectType(ObjType_Model);
  element.setIsAssembly(true);
  attach(element, new GGroup)->setTag(3);
  gfx::StoredData data = gfx::storeObject(element);
  Owner<GRep> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  // Storing the object again must give an identical record, which covers the fields without naming
  // them.
  EXPECT_EQ(gfx::storeObject(*read), data);
  EXPECT_EQ(read->getSubNode(0)->getTag(), 3);

  data.part("GElement").set("m_dontPickSubNodes", true);
  data.part("GRep").set("m_blockPrehilite", true);
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_TRUE(read->dontPickSubNodes() && read->getBlockPrehilite() && read->isAssembly());

  // Another class part at the end of the record makes the object come back as that class. Its copy
  // is a plain GElement again but still answers as a symbol.
  data.objects[0].push_back({"GSymbol", 1, {}});
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_STREQ(read->debugGetClassName(), "GSymbol");
  EXPECT_TRUE(read->isGSymbol());
  EXPECT_STREQ(read->copy()->debugGetClassName(), "GElement");
  EXPECT_TRUE(read->copy()->isGSymbol());
}

TEST_F(GRepTest, HolderKeepsItsBitsApart) {
  GRepHolder inner(nullptr, SL_Detail), holder;
  inner.getConsolidatedGReps().append(GRepHolder(nullptr, SL_Underlay));
  holder.getConsolidatedGReps().append(inner);
  // These values are too wide for their bit fields and lose the upper bits without touching their
  // neighbours: 5 becomes 1 and 7 becomes 3 in two bits, and 300 becomes 300 - 256 = 44 in eight.
  holder.setViewDetailLevel(ViewDetailLevel::Enum(5));
  holder.setMaxDim(7);
  holder.setViewDimLevel(300);
  holder.setOutside(true);
  EXPECT_EQ(holder.getViewDetailLevel(), 1);
  EXPECT_EQ(holder.getMaxDim(), 3u);
  EXPECT_EQ(holder.getViewDimLevel(), 44);

  // Takes the outside flag and the dimension level from holder and the other settings from the
  // arguments. The true after holder also copies the nested holders, here two levels deep; false
  // leaves them out.
  GRepHolder const copy(holder, true, ViewDetailLevel::Medium, false, true, false, true, 4);
  EXPECT_TRUE(copy.getOutside() && copy.getInside() && copy.getDrawPoint() && copy.getDrawLine());
  EXPECT_FALSE(copy.getDrawBBox() || copy.getDropFaces() || copy.getMaxDim());
  EXPECT_EQ(copy.getViewDetailLevel(), ViewDetailLevel::Medium);
  EXPECT_EQ(copy.getViewDimLevel(), 44);
  EXPECT_EQ(copy.getConsolidatedGReps()[0].getConsolidatedGReps()[0].getSiftLayer(), SL_Underlay);
  EXPECT_EQ(GRepHolder(holder, false).getConsolidatedGReps().size(), 0);
  // Resets the dimension level but keeps the outside flag.
  holder.clearTraversalFlags();
  EXPECT_EQ(holder.getViewDimLevel(), 0);
  EXPECT_TRUE(holder.getOutside());
  holder.getConsolidatedGReps()[0].setPrepared(true);
  // The source lives inside the array that this assignment replaces, so its contents must be taken
  // over before the old array goes.
  holder = holder.getConsolidatedGReps()[0];
  EXPECT_TRUE(holder.getSiftLayer() == SL_Detail && holder.getPrepared() && holder.getConsolidatedGReps().size() == 1);
}

// View data

namespace {

// View data whose reported size is a plain field, so a test can make it grow or lie about it.
class Data : public GNodeViewSpecificData {
public:
  using GNodeViewSpecificData::GNodeViewSpecificData;
  int getMemorySize() const override { return size; }
  int size = 10;
};

// A leaf that owns view data and counts how often it was made. The members are mutable because the
// manager's calls work on const nodes.
class Node : public Leaf {
public:
  // Has to happen here: in the base destructor the overrides below would no longer be called and
  // data would already be gone.
  ~Node() override { freeViewSpecificData(data.get()); }
  GNodeViewSpecificData* getViewSpecificData() const override { return data.get(); }
  // Follows the protocol for a change: allocate or fetch the data and note its size, change it,
  // then pass the old size on so that the difference is booked.
  void grow(int size) const {
    int before;
    allocViewSpecificData(&before);
    data->size = size;
    updateViewSpecificData(before);
  }
  mutable Owner<Data> data;
  mutable int numMade = 0;
private:
  void internalAllocViewSpecificData() const override {
    data = new Data(this);
    ++numMade;
  }
  void internalFreeViewSpecificData() const override { data = nullptr; }
};

using Manager = GNodeViewSpecificDataManager;

// Sets a budget of 1000, small enough to trace by hand. Nodes local to a test are destroyed before
// TearDown, which therefore expects empty books.
class ViewDataTest : public HostTest {
protected:
  ViewDataTest() { Manager::s_totalMemoryLimit = 1000; }
  void TearDown() override {
    Manager::s_totalMemoryLimit = 512 << 20;
    EXPECT_EQ(Manager::s_totalNumber, 0);
    EXPECT_EQ(Manager::s_totalMemorySize, 0);
    HostTest::TearDown();
  }
};

}

TEST_F(ViewDataTest, FreesTheOldestFirst) {
  Node a, b, c;
  a.grow(300);
  b.grow(300);
  c.grow(300);
  EXPECT_EQ(Manager::s_totalMemorySize, 900);
  c.grow(390);  // 990 would do
  EXPECT_TRUE(a.data && b.data && c.data);
  // The total reaches 300 + 300 + 400 = 1000, which already triggers freeing. The goal is 200 + 10
  // = 210, and the 300 of a, the least recently used, covers it.
  c.grow(400);  // a fifth of the budget and the growth: a
  EXPECT_TRUE(!a.data && b.data && c.data);
  EXPECT_EQ(Manager::s_totalMemorySize, 700);
  a.grow(10);
  // The growth exceeds the whole budget, so everything else goes, but the data being updated is
  // kept even though it is over the limit.
  c.grow(3000);  // all but its own
  EXPECT_TRUE(!a.data && !b.data && c.data);
  Manager::clear();
  EXPECT_FALSE(c.data);
}

TEST_F(ViewDataTest, SparesWhatIsBeingChanged) {
  Node face, edge;
  face.grow(100);
  int size;
  // Until updateViewSpecificData is called, the data counts as being changed, and neither a
  // shortage nor clear() may free it.
  GNodeViewSpecificData* const data = face.allocViewSpecificData(&size);
  edge.grow(5000);  // while the face is faceted
  EXPECT_EQ(face.data.get(), data);
  Manager::clear();
  EXPECT_EQ(face.data.get(), data);
  face.updateViewSpecificData(size);
  {
    // Inside this scope clear() only marks the data for later, and freePostponed() does nothing
    // yet.
    MultiThreadedScope scope;  // other threads may hold it
    Manager::clear();
    Manager::freePostponed();
    EXPECT_TRUE(face.data);
  }
  Manager::freePostponed();
  EXPECT_FALSE(face.data);
  face.grow(100);
  // The list was used up by the previous call, so new data of the same node must not be caught by
  // it.
  Manager::freePostponed();  // only once
  EXPECT_TRUE(face.data);
}

TEST_F(ViewDataTest, ThreadsShareTheDataOfANode) {
  // Room for 2000 times 10, so nothing is evicted and made a second time, which would spoil the
  // count of one.
  Manager::s_totalMemoryLimit = 1 << 20;
  Node nodes[2000];
  {
    // The threads join when the vector is destroyed at the end of this block, before the counts
    // are read.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
      threads.emplace_back([&] {
        int size;
        for (Node const& node : nodes) {
          node.allocViewSpecificData(&size);
          node.updateViewSpecificData(size);
        }
      });
  }
  for (Node const& node : nodes) EXPECT_EQ(node.numMade, 1);
  Manager::clear();
  EXPECT_FALSE(nodes[0].data || nodes[1999].data);
}

TEST_F(ViewDataTest, ReportsWrongSizes) {
  Node a;
  a.grow(10);
  // Freeing takes off 4 of the 10 booked and leaves 6, although no data remains.
  a.data->size = 4;  // without a word to the manager
  a.freeViewSpecificData();
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GNodeViewSpecificData: Noon-zero size of view specific data.\n");
  a.grow(10);
  // Now 40 would be taken off where only 10 are booked, which gives both reports. The totals must
  // still end at zero for TearDown.
  a.data->size = 40;
  Manager::clear();
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GNodeViewSpecificData: Invalid view specific data allocation.\n"
            "5 GraphUtil/GNodeViewSpecificData: None-zero size of view specific data.\n");
}

TEST_F(ViewDataTest, GivesMemoryBackToTheHost) {
  // The manager is opened before the host raises memory pressure and closed at the end of the
  // test.
  Manager::open();
  Node a, b;
  a.grow(10);
  b.grow(10);  // used last
  // In these calls the answer is false where data was freed and true where none was. Level 3
  // spares the data used last; level 4 frees that too.
  EXPECT_TRUE(Hook::raiseMemoryPressure(1));
  EXPECT_TRUE(a.data);
  EXPECT_FALSE(Hook::raiseMemoryPressure(3));
  EXPECT_TRUE(!a.data && b.data);
  EXPECT_FALSE(Hook::raiseMemoryPressure(4));
  EXPECT_FALSE(b.data);
  EXPECT_TRUE(Hook::raiseMemoryPressure(4));
  Manager::close();
}

TEST_F(ViewDataTest, NodesWithoutDataAnswerNull) {
  Leaf leaf;
  int size = 5;
  // A leaf without view data sets the size to 0 rather than leaving 5, and the calls that follow
  // have no effect.
  EXPECT_EQ(leaf.allocViewSpecificData(&size), nullptr);
  EXPECT_EQ(size, 0);
  leaf.updateViewSpecificData(0);
  leaf.freeViewSpecificData();
}

TEST_F(ViewDataTest, CountsNodesOutsideInstances) {
  GElement element;
  GGroup* group = static_cast<GGroup*>(attach(element, new GGroup));
  attach(*group, new GInstance(nullptr));
  attach(*group, new Leaf);
  element.internalAllocViewSpecificData();  // made directly, so not on the books
  // Counts the element, the group, the instance and the leaf.
  EXPECT_EQ(static_cast<GRepViewSpecificData*>(element.getViewSpecificData())->getNodeCount(), 4);
  EXPECT_EQ(Manager::s_totalNumber, 0);
  element.freeViewSpecificData();
  int size;
  element.allocViewSpecificData(&size);
  EXPECT_EQ(Manager::s_totalNumber, 1);
  // The data being replaced was on the books and its entry must go with it; the new data is not
  // entered.
  element.internalAllocViewSpecificData();  // replaced
  EXPECT_EQ(Manager::s_totalNumber, 0);
  element.freeViewSpecificData();
  // Left in place on purpose: the element's destructor has to take it off the books before
  // TearDown looks.
  element.allocViewSpecificData(&size);  // dies with the element
}

TEST_F(ViewDataTest, ReportsSizes) {
  Node a, b;
  a.grow(4);
  b.grow(12);
  Manager::dump();
  std::string const text = host.takeLog(gfx::LogEntry::Debug);
  // 4 + 12 = 16 of 1000 is 1.6 percent, shown rounded as 2.
  EXPECT_NE(text.find("Total Memory Limit: 1000  Total Memory Size: 16 (2%)  Total Number: 2\n"), std::string::npos)
      << text;
  EXPECT_NE(text.find("Other Memory Size: 16 (100%)  Other Number: 2 (100%)\n"), std::string::npos) << text;
}
