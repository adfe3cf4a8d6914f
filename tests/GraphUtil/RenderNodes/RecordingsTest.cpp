/*
 * Recordings are rows of words in which each command starts with a header that holds its kind and
 * size. The first tests walk them, use them as a stack of open brackets and damage their headers.
 * The others follow ownership: chained elements own their links, while instance nodes share a
 * counted symbol that is also listed in a map. The map doesn't count as a holder, so the last node
 * to let go must take the symbol out of it, even when memory runs out or several threads do this
 * at once.
 */
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/RenderNodes/GInstanceTrfData.h"
#include "tests/support/AllRenderNodes.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"
#include <barrier>
#include <thread>

using RecordingsTest = HostTest;

TEST_F(RecordingsTest, AreWalkedCommandByCommand) {
  // Declared before the recording, whose curve command points to it.
  GGroup node;
  GRenderNodeStorage recording;
  EXPECT_EQ(ConstGRenderNodeIterator(recording).next(), nullptr);
  recording.append(GColorRenderNode());
  recording.append(GCurveRenderNode(gfx::NodePtr<GCurve>(&node)));
  recording.append(GGroupEndRenderNode());
  GRenderNodeIterator nodes(recording, 0);
  // The index after each command: the colour takes 2 words, the curve 4 and the end of the group
  // 1.
  int const ends[] = {2, 6, 7};
  for (int end : ends) {
    EXPECT_TRUE(nodes.next());
    EXPECT_EQ(nodes.getCmdIdx(), end);
  }
  EXPECT_EQ(nodes.next(), nullptr);
  // Word 6 is where the last command starts. An index in the middle of a command would be read as
  // a header.
  nodes.setCmdIdx(6);
  EXPECT_EQ(nodes.next()->getType(), RNT_GroupEnd);

  GRenderNodeStorage other(recording);
  EXPECT_TRUE(other.compare(recording));
  // Bit 30 lies outside the kind and the size, so the command is still whole and just its flags
  // differ.
  other.getData()[0] ^= 1 << 30;  // another flag
  EXPECT_FALSE(other.compare(recording));
  other.destroy();
  EXPECT_FALSE(other.compare(recording));
}

TEST_F(RecordingsTest, KeepOpenBracketsAsAStack) {
  AllRenderNodes all;
  int const references = all.numReferences();
  GRenderNodeStorage open;
  int numBegins = 0;
  all.forEach([&](GRenderNode const& node) {
    if (gfx::renderNodeKinds[node.getType()].role != gfx::RenderNodeRole::Begin) return;
    open.append(node);
    // The bracket last opened is the one that findOpen looks at.
    EXPECT_TRUE(open.findOpen<GRenderNode>(node.getType()));
    ++numBegins;
  });
  EXPECT_EQ(numBegins, 19);
  // A group is among the open brackets but lies deeper down. This must be reported and not
  // answered with the lower one.
  EXPECT_EQ(open.findOpen<GRenderNode>(RNT_Group), nullptr);
  EXPECT_NE(host.takeReports(), "");
  // Brackets have to be closed from the innermost outwards, so the kinds are gone through from the
  // highest to the lowest.
  for (int type = 89; type > 0; --type) {
    if (gfx::renderNodeKinds[type].role == gfx::RenderNodeRole::Begin) open.closeOpen(GRenderNodeType(type));
  }
  EXPECT_EQ(open.size(), 0);
  // Commands hold references to their nodes. Once all of them are closed, the number must be back
  // to what it was before.
  EXPECT_EQ(all.numReferences(), references);

  // The sample node is no tag. The cast to its base is what lets it stand in for one, as just the
  // pointer is used here.
  gfx::NodePtr<GGTag> const tag(static_cast<GNode const*>(&all.node));
  open.pushGTagRenderNode(GTagRenderNode(tag, SL_Detail));
  open.pushGTagRenderNode(GTagRenderNode(tag, SL_Lights));
  open.popGTagRenderNode();
  // The layers tell the two tags apart: after one pop the first, with SL_Detail, is on top again.
  EXPECT_EQ(open.getGTagRenderNode().getSiftLayer(), SL_Detail);
}

TEST_F(RecordingsTest, DamageIsReportedAndHarmless) {
  GRenderNodeStorage recording;
  recording.append(GColorRenderNode());
  recording.append(GElementEndRenderNode());
  // The colour takes words 0 and 1, so word 2 is the header of the end command.
  int const good = recording.getData()[2];
  // no kind, size 0, too long, unknown kind, another kind's size
  int const bad[] = {0, 0x100, good & ~0x3F00, good | 0x3F00, 0xFF | 0x100, 76 | 0x200};
  for (int header : bad) {
    recording.getData()[2] = header;
    ConstGRenderNodeIterator nodes(recording);
    EXPECT_TRUE(nodes.next());
    EXPECT_EQ(nodes.next(), nullptr);
    // The iterator stays in front of the damaged command and doesn't guess where the next one
    // might begin.
    EXPECT_EQ(nodes.getCmdIdx(), 2);
    EXPECT_NE(host.takeReports(), "") << header;
  }
  // a whole command, but the recording ends before it
  recording.getData()[2] = GGroupRenderNode(nullptr).getType() | 4 << 8;
  // The header asks for 4 words from index 2 on, but the recording has 3 words in all.
  EXPECT_EQ(ConstGRenderNodeIterator(recording, 2).next(), nullptr);
  EXPECT_EQ(ConstGRenderNodeIterator(recording, -1).next(), nullptr);
  EXPECT_NE(host.takeReports(), "");

  GRenderNodeStorage open;  // ends without their begins
  open.popGGroupRenderNode();
  // With nothing open the getter still has to return a node, and it is one without a GNode.
  EXPECT_EQ(open.getGVisiRenderNode().getGNode(), nullptr);
  open.pushGTagRenderNode(GTagRenderNode(gfx::NodePtr<GGTag>(nullptr), SL_Detail));
  open.popGVisiRenderNode();
  // The tag is still there with its 5 words, because the pop of another kind must not take it
  // away.
  EXPECT_EQ(open.size(), 5);
  // The appended command is read out of another recording. The returned pointer leads to the
  // stored command in each case.
  EXPECT_EQ(open.append(*recording.append(GColorRenderNode()))->getType(), RNT_Color);
  EXPECT_NE(host.takeReports(), "");

  // A damaged recording equals nothing, not even itself, so it can't be mistaken for a known one.
  EXPECT_FALSE(recording.compare(recording));
  recording.destroy();
  EXPECT_EQ(recording.size(), 0);
  EXPECT_NE(host.takeReports(), "");
}

TEST_F(RecordingsTest, ChainsEndWithTheirLast) {
  // The values are larger than their fields on purpose. The high bits are cut off and must not
  // spill into the neighbours: 0x1FF becomes 0xFF, and both 9 and 33 become 1.
  GRenderNodeStorageElement element(SiftLayer(5), DrawingAlgorithm(0x1FF), GraphicsAPIType(9), GLayerAlgoType(33),
                                    ViewDetailLevel::Fine, false, true, false, true);
  EXPECT_EQ(element.getDrawingAlgorithm(), 0xFF);
  EXPECT_TRUE(element.getApiType() == 1 && element.getLayerAlgoType() == 1 &&
              element.getViewDetailLevel() == ViewDetailLevel::Fine);
  EXPECT_TRUE(element.getTransparent() && !element.getNonInstanceable() && element.getNotReusable());

  // Static because the destructor of a local struct can't use an ordinary local variable of the
  // function.
  static std::string ended;
  struct Part : GRenderNodeStorageElement {
    explicit Part(char partName) : name(partName) {}
    ~Part() override { ended += name; }
    char name;
  };
  {
    Part first('1');
    first.setLink(new Part('2'));
    first.getLink()->setLink(new Part('3'));
    // The element is already owned as this link, and a second owner would delete it twice. The
    // refused call must leave the chain as it was.
    EXPECT_THROW(first.setLink(first.getLink()), DualOwnership);
  }
  // The first part's own destructor runs before that of its base, which then ends the chain from
  // the far end: 3, then 2.
  EXPECT_EQ(ended, "132");
  Owner<GRenderNodeStorageElement> chain(new GRenderNodeStorageElement);
  // Long enough to run out of stack if each element ended the next one from within its own
  // destructor.
  for (int i = 0; i < 300000; ++i) {
    Owner<GRenderNodeStorageElement> head(new GRenderNodeStorageElement);
    // The old chain becomes the link of a new head, so building takes one step for each element
    // and doesn't walk the chain.
    head->getLinkOwner() = std::move(chain);
    chain = std::move(head);
  }
}

class InstancesTest : public HostTest {
protected:
  // Counts the calls and remembers the addresses it was told, without holding the nodes.
  struct TrfData : GInstanceTrfData {
    void addInstanceTrf(GRenderNodeStorageSymbol const* symbol, GInstanceRenderNode const* copy,
                        GInstanceRenderNode const* source) override {
      ++added;
      lastCopy = copy;
      lastSource = source;
    }
    void removeInstanceTrf(GRenderNodeStorageSymbol const*, GInstanceRenderNode const*) override { ++removed; }
    int added = 0, removed = 0;
    GInstanceRenderNode const* lastCopy = nullptr;
    GInstanceRenderNode const* lastSource = nullptr;
  };
  void share(GInstanceRenderNode& node, GRenderNodeStorageSymbol* symbol) {
    // These values and the instance's id, 1234, make up the same key as below, so the tests can
    // look into symbols[key] directly.
    node.setSymbolStorage(symbol, SL_Detail, DA_Default, API_Gdi, LayerAlgo_Ordinary, &symbols);
  }
  GRenderNodeStorageSymbolMap::key_type const key{ElementId(1234), SL_Detail, DA_Default, API_Gdi, LayerAlgo_Ordinary};
  // The nodes in the tests are given a pointer to this map. As a member of the fixture it outlives
  // their locals.
  GRenderNodeStorageSymbolMap symbols;
  AllRenderNodes::Instance instance;
};

TEST_F(InstancesTest, TellTheTransformDataOfTheirCopies) {
  // Ahead of the nodes, because they still call it when they end.
  TrfData data;
  RefPtr<GRenderNodeStorageSymbol> const list(new GRenderNodeStorageSymbol);
  {
    GInstanceRenderNode source(&instance, nullptr, true);
    EXPECT_EQ(source.getSymbolId(), ElementId(1234));
    source.setInstanceStorage(list.get());
    source.setElemId(7);
    source.setIsNested(true);
    EXPECT_EQ(GInstanceRenderNode(source).getInstanceStorage(), nullptr);  // no transform data, no list
    source.setInstanceTrfData(&data);
    GInstanceRenderNode const copy(source);
    EXPECT_TRUE(data.added == 1 && data.lastCopy == &copy && data.lastSource == &source);
    // The element id 7 is not taken over, while the nesting and the detail flag are.
    EXPECT_TRUE(copy.getElemId() == 0 && copy.getIsNested() && copy.inDetailGRep());
    // The three holders are the variable list, the source and the copy.
    EXPECT_EQ(list->getRefCt().get(), 3);
    EXPECT_TRUE(copy._compare_(source));

    GRenderNodeStorage open;
    open.pushGInstanceRenderNode(source);  // without what belongs to the draw
    EXPECT_FALSE(open.getGInstanceRenderNode().getInstanceTrfData() || open.getGInstanceRenderNode().getIsNested());
    open.popGInstanceRenderNode();
    // The node on the stack had no transform data, so neither pushing nor popping it was told to
    // data.
    EXPECT_TRUE(data.added == 1 && data.removed == 0);
  }
  // Copy and source each sign off when the block ends, though just the copy was ever added.
  EXPECT_EQ(data.removed, 2);
}

TEST_F(InstancesTest, GiveBackTheirSymbolWhenACopyFails) {
  struct FullTrfData : TrfData {
    void addInstanceTrf(GRenderNodeStorageSymbol const*, GInstanceRenderNode const*,
                        GInstanceRenderNode const*) override {
      // Fails at the point where the new copy is announced, that is, in the middle of its
      // construction.
      throw std::bad_alloc();
    }
  } data;
  RefPtr<GRenderNodeStorageSymbol> const symbol(new GRenderNodeStorageSymbol);
  GInstanceRenderNode source(&instance, nullptr, true);
  share(source, symbol.get());
  source.setInstanceTrfData(&data);
  int const numHolders = symbol->getRefCt().get();
  EXPECT_THROW(GInstanceRenderNode copy(source), std::bad_alloc);
  // The destructor doesn't run for an object whose constructor throws, so the constructor itself
  // has to give back the symbol it took.
  EXPECT_EQ(symbol->getRefCt().get(), numHolders);
  EXPECT_EQ(data.removed, 0);
}

TEST_F(InstancesTest, TransformDataIsSharedWithItsLink) {
  RefPtr<GInstanceTrfData> const first(new GInstanceTrfData),
      second(new GInstanceTrfData(SL_Detail, DA_HiddenLines, API_ZBuffer, LayerAlgo_Prehilite));
  EXPECT_TRUE(first->getSiftLayer() == -1 && first->getFlags() == 0 && first->empty());
  // Three fields are packed into one number, starting at bits 0, 8 and 13. The value 19 needs five
  // bits and just fits below the third field.
  EXPECT_EQ(second->getFlags(), 12u | 19 << 8 | 3 << 13);
  second->setLink(first.get());
  GInstanceTrfData copy(*second);
  // The copy shares the link, which gives first three holders: its variable, second and the copy.
  // The copy's own count starts at 0 and is not copied.
  EXPECT_TRUE(first->getRefCt().get() == 3 && copy.getRefCt().get() == 0 && copy.getFlags() == second->getFlags());
  *second = *first;
  // Since first has no link, the assignment makes second let go of it. The count of second belongs
  // to its holders and stays 1.
  EXPECT_TRUE(first->getRefCt().get() == 2 && second->getRefCt().get() == 1);
}

TEST_F(InstancesTest, TheLastHolderTakesTheSymbolOutOfTheMap) {
  GInstanceRenderNode one(&instance, nullptr, false), two(one);
  GRenderNodeStorageSymbol* const symbol = new GRenderNodeStorageSymbol;
  GRenderNodeStorageSymbol* const other = new GRenderNodeStorageSymbol;
  symbols[key].insert(symbol);
  symbols[key].insert(other);
  share(one, symbol);
  // Sharing the same symbol again must not add a holder, nor let the count drop to 0 on the way.
  share(one, symbol);
  two = one;
  // One and two hold it. Being listed in the map doesn't count.
  EXPECT_EQ(symbol->getRefCt().get(), 2);
  share(two, other);
  EXPECT_EQ(symbols[key].size(), 2);
  // After two went over to the other symbol, one was the last holder, so this takes the symbol out
  // of the map and leaves 1 of the 2.
  share(one, nullptr);
  EXPECT_EQ(symbols[key].size(), 1);
  two = one;
  // With its last symbol gone, the key has to go too.
  EXPECT_TRUE(symbols.empty());
}

TEST_F(InstancesTest, SymbolsAreFoundByWhatTheyHold) {
  GRenderNodeStorage recording, same, other;
  recording.append(GTagEndRenderNode());
  same.append(GTagEndRenderNode());
  other.append(GGroupEndRenderNode());
  auto const [id, layer, algorithm, api, layerAlgo] = key;
  GRenderNodeStorageSymbolMap::Symbols* known = nullptr;
  // Nothing is found, but known now points to the set for this key, which was made for it and is
  // still empty.
  EXPECT_EQ(symbols.findSymbol(id, layer, algorithm, api, layerAlgo, recording, &known), nullptr);
  ASSERT_TRUE(known && known->empty());
  RefPtr<GRenderNodeStorageSymbol> const symbol =
      symbols.findSymbolAndInsertStorage(id, layer, algorithm, api, layerAlgo, recording);
  EXPECT_TRUE(known->contains(symbol.get()));
  // The lookup goes by the contents: same is a different storage with equal commands, while other
  // has the same key but another command.
  EXPECT_EQ(symbols.findSymbol(id, layer, algorithm, api, layerAlgo, same, nullptr), symbol.get());
  EXPECT_EQ(symbols.findSymbol(id, layer, algorithm, api, layerAlgo, other, nullptr), nullptr);
  symbols.removeSymbol(id, layer, algorithm, api, layerAlgo, symbol.get());
  EXPECT_TRUE(symbols.empty());
}

// A symbol that no memory is left for ends while the others are being looked up, and with it the symbols in it.
TEST_F(InstancesTest, SymbolsWithinSymbolsAreGivenBackWhenMemoryRunsOut) {
  auto const [id, layer, algorithm, api, layerAlgo] = key;
  int number = 0;
  // Lets the first allocation fail, then the second, and so on, until the call gets through
  // without reaching the failing one.
  for (bool fails = true; fails;) {
    GRenderNodeStorage recording;
    {
      GInstanceRenderNode inner(&instance, nullptr, false);
      // The inner node ends with this block, which leaves the recorded copy as the only holder of
      // the new symbol. If the recording is given up, the symbol ends with it.
      share(inner, new GRenderNodeStorageSymbol);
      recording.append(inner);
    }
    gfx::FailingAllocation const failing(++number);
    try {
      symbols.findSymbolAndInsertStorage(id, layer, algorithm, api, layerAlgo, recording);
      fails = false;
    } catch (std::bad_alloc const&) {}
  }
  // At least three different allocations must have failed, or the test would have shown nothing.
  EXPECT_GT(number, 3);
}

// Workers draw instances of one symbol. Each looks it up, records it when it isn't there, and lets it go. In odd rounds
// all let go at once.
TEST_F(InstancesTest, SymbolsMayBeFoundAndReleasedByAllThreads) {
  constexpr int numThreads = 4;
  // Needs no lock: one thread alone writes it, and it is read after all have been joined.
  int numLeft = 0;
  std::barrier together(numThreads, []() noexcept {});
  auto const work = [&](bool isFirst) {
    for (int round = 0; round < 5000; ++round) {
      {
        GInstanceRenderNode node(&instance, nullptr, false);
        {
          // The lock covers finding, inserting and sharing. Without it another thread could let go
          // of the last hold between the lookup and the share, and the found symbol would be gone.
          // It ends before the node does, so the release takes place outside it.
          auto const guard = GRenderNodeStorageSymbolMap::lock();
          auto& found = symbols[key];
          if (found.empty()) found.insert(new GRenderNodeStorageSymbol);
          share(node, *found.begin());
        }
        // All four hold the symbol here, so they leave the block and let go together.
        if (round % 2) together.arrive_and_wait();
      }
      // Waits until every node has ended, so that the map can be expected to be empty.
      if (round % 2) together.arrive_and_wait();
      if (round % 2 && isFirst) numLeft += symbols.size();
      // Keeps the others from starting the next round while the first thread reads the size.
      if (round % 2) together.arrive_and_wait();
    }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < numThreads; ++i) threads.emplace_back(work, i == 0);
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(numLeft, 0);
  EXPECT_TRUE(symbols.empty());
}
