/*
 * These tests run GRenderNodeStorage::optimize on recorded command lists and compare the kinds
 * that remain. One pass drops brackets with nothing drawable inside; the other moves the contents
 * of instance brackets into symbols, which storages find and share through a common symbol map.
 * The fixtures append commands by name or as nested instances, optimize, and then follow
 * getSymbolStorage from an instance to its contents. Symbols live as long as some storage refers
 * to them, so several tests end by checking that the map is empty.
 */
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/RenderNodes/GInstanceTrfData.h"
#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/Contexts/Recording/RecordedKinds.h"
#include "tests/support/AllRenderNodes.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include <sstream>
#include <thread>

namespace {

class OptimizationTest : public HostTest {
protected:
  // Records one command of each named kind.
  void record(std::string const& names, GRenderNodeStorage* storage) {
    std::istringstream words(names);
    for (std::string name; words >> name;) {
      all.forEach([&](GRenderNode const& node) {
        // Adding 4 skips the "RNT_" in front of the kind's name, so "Line" matches RNT_Line.
        if (gfx::renderNodeKinds[node.getType()].name + 4 == name) storage->append(node);
      });
    }
  }
  AllRenderNodes all;
  GRenderNodeStorageSymbolMap symbols;
};

TEST_F(OptimizationTest, BracketsAroundNothingGo) {
  struct {
    char const* before;
    char const* after;
  } const cases[] = {
      {"Group Group GroupEnd GroupEnd", ""},
      {"Element ElementEnd Line", "Line"},
      {"Group Tag TagEnd Line GroupEnd", "Group Line GroupEnd"},
      {"Group Line Tag TagEnd GroupEnd Element Visi VisiEnd ElementEnd", "Group Line GroupEnd"},
      {"Group Color GroupEnd", "Group Color GroupEnd"},
      {"GroupEnd Line Group Tag", "GroupEnd Line"},  // ends without begins, begins without ends
      {"Viewport ViewportEnd", "Viewport ViewportEnd"},
      {"Group ViewportBox ViewportBoxEnd GroupEnd", "Group ViewportBox ViewportBoxEnd GroupEnd"},  // the frame is drawn
      {"Instance InstanceEnd", "Instance InstanceEnd"},                                            // it has its symbol
  };
  // Taken before anything is recorded, to compare with the count after the storages are gone:
  // commands that the optimization drops must give back their references too.
  int const references = all.numReferences();
  for (auto const& [before, after] : cases) {
    GRenderNodeStorage storage;
    record(before, &storage);
    int const* const words = storage.getData();
    storage.optimize(CacheOptimization_EmptyGroups, nullptr, SL_Detail, nullptr, nullptr);
    EXPECT_EQ(recordedKinds(storage), after) << before;
    // The buffer is to stay the same one exactly when nothing was removed, so a pointer to its
    // words remains good in that case and is stale after a real change.
    EXPECT_EQ(storage.getData() == words, std::string(before) == after) << before;
  }
  EXPECT_EQ(all.numReferences(), references);

  // With this mode on, even a plainly empty pair stays, although the flag for the pass is given.
  DebugModes::DontUseRemoveEmptyGroups.set(true);
  GRenderNodeStorage storage;
  record("Group GroupEnd", &storage);
  storage.optimize(CacheOptimization_EmptyGroups, nullptr, SL_Detail, nullptr, nullptr);
  EXPECT_EQ(recordedKinds(storage), "Group GroupEnd");
}

// A chair with a cushion in it: instances in an instance
class SharedInstancesTest : public OptimizationTest {
protected:
  static Trf moved(double x) { return Trf(XYZ(x, 0, 0)); }
  // Counts only instance commands, in recorded order and without regard to nesting: before
  // sharing, index 1 of a single chair's recording is its cushion. The reference points into the
  // storage, so it must not be used after the storage changes or goes.
  static GInstanceRenderNode const& instanceAt(GRenderNodeStorage const& storage, int index) {
    ConstGRenderNodeIterator nodes(storage);
    while (GRenderNode const* node = nodes.next()) {
      // The index goes down only when the kind matches, since the second operand is not evaluated
      // for other commands.
      if (node->getType() == RNT_Instance && index-- == 0) return static_cast<GInstanceRenderNode const&>(*node);
    }
    throw std::out_of_range("no such instance");
  }
  // Appends seven commands if inside names one kind: the chair's begin, a colour, the cushion's
  // begin, its silhouettes and end, then inside and the chair's end. Two chairs that differ only
  // in inside have different contents but the same cushion.
  void recordChair(GRenderNodeStorage* storage, char const* inside = "Line") {
    storage->append(GInstanceRenderNode(&chair, nullptr, false));
    record("Color", storage);
    storage->append(GInstanceRenderNode(&cushion, nullptr, false));
    record("FaceSilhouettes", storage);
    record("InstanceEnd", storage);
    record(inside, storage);
    record("InstanceEnd", storage);
  }
  // Each call uses the same symbol map, so storages optimized one after another can find each
  // other's symbols.
  void share(GRenderNodeStorage& storage, GInstanceTrfData* collector = nullptr) {
    storage.optimize(CacheOptimization_Instances, &drawer, SL_Detail, &symbols, collector);
  }
  TestView view;
  PlainContext context{&view};
  TestDrawer drawer{&view, &context};
  // The chair moves its contents by 10 and the cushion by 1 along x, so the sum tells which
  // instances surround a place.
  TestInstInfo chairInfo{nullptr, moved(10), 1}, cushionInfo{nullptr, moved(1), 2};
  GInstance chair{&chairInfo}, cushion{&cushionInfo};
};

TEST_F(SharedInstancesTest, AlikeRecordingsAreKeptOnce) {
  Owner<GRenderNodeStorage> first(new GRenderNodeStorage), second(new GRenderNodeStorage);
  record("Line", first.get());
  recordChair(first.get());
  recordChair(first.get());
  record("Line", first.get());
  recordChair(second.get());
  recordChair(second.get(), "Point");
  share(*first);
  share(*second);
  EXPECT_EQ(recordedKinds(*first), "Line Instance InstanceEnd Instance InstanceEnd Line");
  EXPECT_EQ(recordedKinds(*second), "Instance InstanceEnd Instance InstanceEnd");
  // Sharing works at both levels: the chair's symbol holds a cushion instance whose own contents
  // lie in a further symbol. That is why the cushion's silhouettes are missing from the chair's
  // list.
  GRenderNodeStorageSymbol* const symbol = instanceAt(*first, 0).getSymbolStorage();
  EXPECT_EQ(recordedKinds(*symbol), "Color Instance InstanceEnd Line");
  EXPECT_EQ(recordedKinds(*instanceAt(*symbol, 0).getSymbolStorage()), "FaceSilhouettes");
  EXPECT_TRUE(instanceAt(*first, 1).getSymbolStorage() == symbol &&
              instanceAt(*second, 0).getSymbolStorage() == symbol);
  EXPECT_EQ(recordedKinds(*instanceAt(*second, 1).getSymbolStorage()), "Color Instance InstanceEnd Point");
  // The chair with a point needs a symbol of its own, but the cushion inside it is the one already
  // kept for the other chairs.
  EXPECT_EQ(instanceAt(*instanceAt(*second, 1).getSymbolStorage(), 0).getSymbolStorage(),
            instanceAt(*symbol, 0).getSymbolStorage());
  EXPECT_TRUE(instanceAt(*first, 0).getHasNested() && instanceAt(*symbol, 0).getIsNested());

  share(*first);  // shared once is shared
  EXPECT_EQ(instanceAt(*first, 0).getSymbolStorage(), symbol);
  // Three symbols are in use here, the chair with a line, the chair with a point and the cushion,
  // yet the size is 2. It follows the two instances, not the number of different recordings.
  EXPECT_EQ(symbols.size(), 2);
  // The copy refers to the same symbols, so they outlive both originals; the map empties when the
  // copy lets go as well.
  GRenderNodeStorage const copy(*second);
  second = nullptr;
  first = nullptr;
  EXPECT_EQ(symbols.size(), 2);
  EXPECT_EQ(instanceAt(copy, 0).getSymbolStorage(), symbol);
  const_cast<GRenderNodeStorage&>(copy).destroy();
  EXPECT_TRUE(symbols.empty());
}

TEST_F(SharedInstancesTest, WhatCannotBeSharedStays) {
  GRenderNodeStorage storage;
  storage.append(GInstanceRenderNode(&chair, nullptr, false));  // without its end
  recordChair(&storage);
  record("Line", &storage);
  share(storage);
  // The begin without an end stays as it was, while the complete chair after it still loses its
  // contents to a symbol.
  EXPECT_EQ(recordedKinds(storage), "Instance Instance InstanceEnd Line");
  storage.destroy();
  record("InstanceEnd Line InstanceEnd", &storage);
  share(storage);
  EXPECT_EQ(recordedKinds(storage), "InstanceEnd Line InstanceEnd");
  recordChair(&storage);
  int const size = storage.size();
  // Without a symbol map there is nowhere to share, and with the debug mode below sharing is off;
  // the size stays the same in both cases.
  storage.optimize(CacheOptimization_Instances, &drawer, SL_Detail, nullptr, nullptr);
  DebugModes::DontUseShareInstances.set(true);
  share(storage);
  EXPECT_EQ(storage.size(), size);
}

TEST_F(SharedInstancesTest, TheCollectorIsToldWhereInstancesStand) {
  struct Collector : GInstanceTrfData {
    using GInstanceTrfData::addInstanceTrf;
    using GInstanceTrfData::GInstanceTrfData;
    struct Found {
      GRenderNodeStorageSymbol const* symbol;
      GInstanceRenderNode const* node;
      double x;
      bool emulateRotations;
    };
    void addInstanceTrf(GRenderNodeStorageSymbol const* symbol, GInstanceRenderNode const* node, Trf const& trf,
                        GRepHolder const&, bool emulateRotations) override {
      found.push_back({symbol, node, trf.t[0], emulateRotations});
    }
    std::vector<Found> found;
  };
  Collector collector(SL_Detail, DA_Default, API_ZBuffer, LayerAlgo_Ordinary);
  DebugModes::EmulateSilhouettesInstancingRotations.set(true);
  GRenderNodeStorage storage;
  storage.append(GInstanceRenderNode(&chair, nullptr, false));
  // Twenty chairs, each with a cushion, stand inside one outer chair. Places add up: the outer
  // chair is at 10, an inner one at 10 + 10 = 20 and its cushion at 21.
  for (int i = 0; i < 20; ++i) recordChair(&storage);
  record("InstanceEnd", &storage);
  share(storage, &collector);

  // Two reports for each of the 20 inner chairs and one for the outer make 41. An instance is
  // reported after those inside it, so cushion i is at 2 * i, its chair at 2 * i + 1, and the
  // outer chair comes last.
  ASSERT_EQ(collector.found.size(), 41u);
  GInstanceRenderNode const& outer = instanceAt(storage, 0);
  auto const& last = collector.found.back();
  EXPECT_TRUE(last.node == &outer && last.symbol == outer.getSymbolStorage() && last.x == 10 && last.emulateRotations);
  EXPECT_EQ(outer.getApiType(), API_ZBuffer);
  ASSERT_TRUE(outer.getInstanceStorage());
  // Alike chairs share their contents, but each has its own command in the outer instance's
  // storage. The collector keeps bare pointers to these commands, so they may not move once
  // reported.
  for (int i = 0; i < 20; ++i) {
    auto const& cushionFound = collector.found[2 * i];
    auto const& chairFound = collector.found[2 * i + 1];
    // still where the collector knows it
    GInstanceRenderNode const& listed = instanceAt(*outer.getInstanceStorage(), i);
    EXPECT_TRUE(chairFound.node == &listed && chairFound.x == 20 && cushionFound.x == 21);
    EXPECT_EQ(&instanceAt(*listed.getInstanceStorage(), 0), cushionFound.node);
  }
  // The transforms applied to work out the places have been taken back from the view.
  EXPECT_TRUE(view.getLocalToGlobalTrf().isIdentity());
}

// Each worker records the same graphics into storages of its own, and finds what the others have recorded.
TEST_F(SharedInstancesTest, WorkersShareWhileOthersLetGo) {
  GRenderNodeStorage graphics;
  recordChair(&graphics, "RawLine");
  recordChair(&graphics, "RawOutline");
  // Workers have their own view, context, drawer and storage, and have in common the symbol map,
  // the instances and the graphics, which they only read. A round's storage dies at its end, so a
  // symbol may lose its last user in one thread while another is looking it up.
  auto const work = [&] {
    TestView ownView;
    PlainContext ownContext(&ownView);
    TestDrawer ownDrawer(&ownView, &ownContext);
    for (int round = 0; round < 500; ++round) {
      GRenderNodeStorage storage;
      GContextStorage recorder(&ownDrawer, &storage, CacheAttr_Color);
      ConstGRenderNodeIterator nodes(graphics);
      while (GRenderNode const* node = nodes.next()) recorder.drawRenderNode(*node);
      storage.optimize(CacheOptimization_Instances, &ownDrawer, SL_Detail, &symbols, nullptr);
      // A chair in the graphics holds one Color; the additional ones come from the recorder, which
      // also records attributes.
      EXPECT_EQ(recordedKinds(*instanceAt(storage, 0).getSymbolStorage()),
                "Color Color Instance InstanceEnd Color RawLine");
      EXPECT_EQ(recordedKinds(*instanceAt(storage, 1).getSymbolStorage()),
                "Color Instance InstanceEnd Color RawOutline");
    }
  };
  std::vector<std::thread> workers;
  for (int i = 0; i < 4; ++i) workers.emplace_back(work);
  for (std::thread& worker : workers) worker.join();
  EXPECT_TRUE(symbols.empty());
}

TEST_F(SharedInstancesTest, StatisticsCountWhatIsShared) {
  GRenderNodeStorage storage;
  record("Line Line", &storage);
  recordChair(&storage);
  recordChair(&storage);
  share(storage);
  // The statistics are kept outside the storage, so they are reset before this storage is added
  // and dumped.
  GRenderNodeStorage::initStats(SL_Detail);
  GRenderNodeStorage::addStats(&storage);
  std::ostringstream text;
  ADumpContext out(text);
  GRenderNodeStorage::dumpStats(out);
  // Shared contents count once for each use. At the top are 2 lines, 2 instances and 2 ends, and
  // inside the chairs 2 each of five kinds, so 6 + 10 = 16 nodes, as many as were recorded before
  // sharing.
  EXPECT_EQ(
      text.str(),
      "@@@@@@@@@@@@@@ 0000000C @@@@@@@@@@@@@@\n number of storages: 1\n number of nodes: 16\n memory: 0.500 K\n "
      "total:\n"
      "  RNT_Line:   2\n  RNT_Instance:   2\n  RNT_InstanceEnd:   2\ninstances :\n"
      "  RNT_FaceSilhouettes:   2\n  RNT_Line:   2\n  RNT_Instance:   2\n  RNT_Color:   2\n  RNT_InstanceEnd:   2\n\n");
}

}
