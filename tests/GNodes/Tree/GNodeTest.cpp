/*
 * Checks the data that a single node carries and the context that is told before a node changes.
 * Flags, tag, box and command are set directly, or patched into a stored record and read back, to
 * pin down what survives copying, packing and older record versions. The later tests register
 * watchers with a context, of which one is current at a time; watchers and caller names last only
 * as long as the objects that set them up.
 */
#include "GNodes/Tree/GNodeElementContextBase.h"
#include "gensrc/DebugModes.h"
#include "platform/foundation/AString.h"
#include "platform/geometry/Outline.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/Dumped.h"
#include <random>

using GNodeTest = HostTest;

TEST_F(GNodeTest, CopiesLeaveTheModelFlagToTheTree) {
  GInfo model;
  model.setTag(7);
  model.setModelGNode(true);
  model.setHandle(true);
  // Copy construction drops the model flag but keeps the others, such as the handle flag.
  EXPECT_FALSE(GInfo(model).isModelGNode());
  EXPECT_TRUE(GInfo(model).isHandle());

  GInfo assigned, set;
  // The operator copies the model flag, whereas assign() leaves the target's own flag as it was
  // and takes the rest.
  assigned = model;
  set.assign(model);
  EXPECT_TRUE(assigned.isModelGNode());
  EXPECT_FALSE(set.isModelGNode());
  EXPECT_EQ(set.getTag(), 7);
  // The same rule the other way round: the target stays a model node although the source is not
  // one, and loses its handle flag.
  EXPECT_TRUE(model.assign(GInfo()).isModelGNode());
  EXPECT_FALSE(model.isHandle());
}

TEST_F(GNodeTest, PacksBoxesThatFit) {
  // Packing widens a box to a coarser grid. In the cases that fit, an extent is a power of two and
  // starts at a multiple of its half: -110 to -90 becomes -112 to -80, which is 32 long and starts
  // at -7 times 16.
  struct {
    Outline box;
    bool fits;
    Outline packed;
  } const cases[] = {
      {Outline({0, 0, 0}, {1, 1, 1}), true, Outline({-4, -4, -4}, {4, 4, 4})},
      {Outline({-110, 99, 7}, {-90, 101, 9}), true, Outline({-112, 96, 4}, {-80, 104, 12})},
      {Outline({1000, 0, 0}, {130000, 1, 1}), true, Outline({0, -4, -4}, {131072, 4, 4})},
      {Outline({0, 0, 0}, {131073, 1, 1}), false, {}},
      {Outline({0, 0, 0}, {1, 1, 520}), false, {}},
      {Outline({0, 0, 1e9}, {1, 1, 1e9}), false, {}},
      {Outline(), false, {}},
  };
  for (auto const& c : cases) {
    GInfo info;
    info.setBoundingBoxIfPossible(c.box);
    // A box that is refused must leave this equal to a default Outline.
    Outline packed;
    ASSERT_EQ(info.getBoundingBox(&packed), c.fits);
    EXPECT_TRUE(packed[0] == c.packed[0] && packed[1] == c.packed[1])
        << packed[0].x << " " << packed[0].y << " " << packed[0].z;
  }

  std::minstd_rand random;
  // Sizes run from 0.001 to about 316000, beyond the largest extent above, so refusals occur too.
  // A box that is accepted must enclose the original with no tolerance.
  std::uniform_real_distribution<double> exponent(-3, 5.5), part(-1, 1);
  for (int n = 0; n < 20000; ++n) {
    Outline box;
    for (int i = 0; i < 3; ++i) {
      double const size = std::pow(10, exponent(random));
      double const a = part(random) * size, b = part(random) * size;
      box[0][i] = std::min(a, b);
      box[1][i] = std::max(a, b);
    }
    GInfo info;
    info.setBoundingBoxIfPossible(box);
    Outline packed;
    ASSERT_TRUE(!info.getBoundingBox(&packed) || packed.containsOtherOutline(box, 0));
  }
}

TEST_F(GNodeTest, SharesOnePlaceBetweenCommandAndBox) {
  Leaf node;
  Outline const box({0, 0, 0}, {1, 1, 1});
  node.setBoundingBoxIfPossible(box);
  // Command 0 counts as no command, so the box keeps the shared place.
  node.setControlCommand(0, true);
  EXPECT_TRUE(node.getBoundingBox(nullptr));
  EXPECT_FALSE(node.isControl());
  EXPECT_EQ(node.getControlCommand(), 0);
  // A real command evicts the box, but a box set later does not evict the command.
  node.setControlCommand(12, false);
  EXPECT_FALSE(node.getBoundingBox(nullptr));
  node.setBoundingBoxIfPossible(box);
  EXPECT_EQ(node.getControlCommand(), 12);

  node.setControlCommand(-2, false);
  EXPECT_EQ(host.takeReports(), "");
  // -2 is accepted silently, while -6 raises an assertion and is stored nevertheless.
  node.setControlCommand(-6, false);
  EXPECT_EQ(host.takeReports(), "Assertion failed: line 74 of GNodes/GNode\n");
  EXPECT_EQ(node.getControlCommand(), -6);
}

TEST_F(GNodeTest, ReadsOldRecords) {
  struct {
    int version;
    // The bits that reading a record of this version has to clear. The later the version, the
    // fewer they are, down to none at 12.
    std::uint32_t cleared;
  } const cases[] = {{3, 1u << 24 | 1u << 13 | 1u << 3 | 1u << 26 | 1u << 22 | 7u << 15 | 1u << 14},
                     {6, 1u << 3 | 1u << 26 | 1u << 22 | 7u << 15 | 1u << 14},
                     {11, 1u << 14},
                     {12, 0}};
  for (auto const& c : cases) {
    gfx::StoredData data = gfx::storeObject(Leaf());
    gfx::StoredPart& part = data.part("GInfo");
    part.version = c.version;
    // With every bit set, whatever is missing after the round trip was cleared by the reader.
    part.set("m_flags", ~0u);
    part.set("m_tag", -9999);
    Owner<GNode> node;
    ASSERT_EQ(gfx::readObject(data, &node), ErrNone);
    EXPECT_EQ(gfx::storeObject(*node).part("GInfo").get<std::uint32_t>("m_flags"), ~c.cleared) << c.version;
    EXPECT_EQ(node->getTag(), -9999);
  }

  gfx::StoredData data = gfx::storeObject(Leaf());
  gfx::StoredPart& part = data.part("GInfo");
  // In a version 1 record the tag -9999 turns into -1, though later versions keep it, and style
  // index -11 becomes the id -2000011.
  part.version = 1;
  part.set("m_tag", -9999);
  part.set("m_objectStyleIndex", -11);
  Owner<GNode> node;
  ASSERT_EQ(gfx::readObject(data, &node), ErrNone);
  EXPECT_EQ(node->getTag(), -1);
  EXPECT_EQ(node->getGStyleId(), ElementId(-2000011));
}

TEST_F(GNodeTest, DescribesItself) {
  Leaf node(GNodeType::GLine, 5);
  node.setReference(true);
  EXPECT_EQ(dumped(node), "GNode Tag: 5, model:0 ctrl:0 hndl:0 ref:1, snapRef:1, Vis.type:0, GStyle:-1\n");
  DebugModes::ShortGeometricalDumps.set(true);
  EXPECT_EQ(dumped(node), "GNode Tag: 5\n");
  // Only the start is compared, since the pointer that follows differs between runs.
  EXPECT_EQ(GNode::getInfoString(&node, false).toUtf8().find("GNode-GNode [ptr 0x"), 0u);
  EXPECT_EQ(GNode::getInfoString(nullptr, true).toUtf8().find("GNode-NULL [ptr "), 0u);

  EXPECT_EQ(GNode().getGNodeType(), GNodeType::GNode);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNode: GNode does not declare GNodeType.\n");
}

// Makes registerAction public so that the tests can call it.
class Context : public GNodeElementContextImplBase {
public:
  using GNodeElementContextImplBase::registerAction;
};
struct Watcher : NotifyBeforeChangeFcn {
  void operator()(GNode const&) override { ++calls; }
  int calls = 0;
};

TEST_F(GNodeTest, TellsWhoWatches) {
  Leaf node;
  node.notifyWatcherBeforeChange();  // nobody does
  Context context;
  Watcher first;
  {
    Watcher second;
    context.registerAction(&first);
    // Registering the same watcher again is silent; a different one is reported and takes over.
    context.registerAction(&first);
    EXPECT_EQ(host.takeReports(), "");
    context.registerAction(&second);
    EXPECT_EQ(host.takeReports(), "10 GraphUtil/GNodeElementContextBase: Registering another NotifyBeforeChangeFcn\n");
    node.notifyWatcherBeforeChange();
    EXPECT_EQ(first.calls, 0);
    EXPECT_EQ(second.calls, 1);
  }
  // The second watcher is destroyed by now and must not be called, nor does the first one come
  // back in its place.
  node.notifyWatcherBeforeChange();
  EXPECT_EQ(first.calls, 0);

  DebugModes::GNodeContextReportCallerInfo.set(true);
  {
    // The returned object must be kept in a variable: when it is destroyed, the previous caller
    // name is in force again.
    auto outer = Context::setCallerInfo("outer");
    {
      auto inner = Context::setCallerInfo("inner");
      first.reportCallerInfo();
    }
    first.reportCallerInfo();
  }
  first.reportCallerInfo();
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal),
            "GNodeContextAction with caller [inner]\nGNodeContextAction with caller [outer]\nGNodeContextAction with "
            "caller [Unregistered]\n");
}

TEST_F(GNodeTest, AReplacedContextDoesNotTakeTheNewOneAlong) {
  Owner<Context> old(new Context);
  Context context;
  EXPECT_EQ(host.takeReports(), "Assertion failed: line 27 of GraphUtil/GNodeElementContextBase\n");
  // The second context is current despite the assertion, so destroying the first must not clear
  // the pointer to it.
  old = nullptr;
  EXPECT_EQ(GNodeElementContextImplBase::getContext(), &context);
}
