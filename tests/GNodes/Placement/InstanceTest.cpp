/*
 * Checks nodes that show graphics kept elsewhere: instances, arrays, links to other models and
 * component references. Their common source is a TestInstInfo, which leads to a symbol and
 * remembers in askedView for which view it was last asked. A Visitor walks a node and writes down
 * the tags in the order it meets them, so a string such as "0 1 " tells both what was reached and
 * when. Other tests send the walkers of the library, for marking, counting and finding components,
 * through the same kind of nodes and check where they stop.
 */
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GComponentFinder.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GNodeMarker.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"

namespace {

// Merely an address that isn't null, good for comparing. Nothing may read through it.
DBView const* const someView = reinterpret_cast<DBView const*>(&someView);

// Tells for which view it works, and which tags it met.
class Visitor : public GVisitorOf<Visitor> {
public:
  explicit Visitor(std::string& tags) : m_tags(tags) {}
  // Shares the string of the parent by reference, so tags met further down join the same list.
  Visitor(Visitor const& parent, GNode const& node) : GVisitorOf(parent, node), m_tags(parent.m_tags) {}
  DBView const* getDBView() const override { return someView; }
  static GVisitorActionMap const _m_actionMap;
private:
  void visitGNode(GNode const& node) {
    // Written before going down, so a node's tag stands before those of its subnodes.
    m_tags += std::to_string(node.getTag()) + " ";
    traverseSubnodesOf(node);
  }
  std::string& m_tags;
};
// One handler for GNode serves the derived classes as well, as the tags of instances and GReps
// both arrive. With constinit the map is ready before any dynamic initialization.
constinit GVisitorActionMap const Visitor::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&Visitor::visitGNode>();
});

class Instance : public HostTest {
protected:
  // A tag of 1 sets the symbol apart from untagged nodes, which have -1.
  Instance() { symbol.setTag(1); }
  static std::string visit(GNode const& node) {
    std::string tags;
    Visitor(tags).traverse(node);
    return tags;
  }
  // Asks the info the instance holds, which must be a TestInstInfo for the cast to hold.
  static DBView const* askedView(GInstance const& instance) {
    return static_cast<TestInstInfo const*>(instance.getInstanceInfo())->askedView;
  }
  static GRep* tagged(int tag) {
    GRep* grep = new GRep;
    grep->setTag(tag);
    return grep;
  }
  GRep symbol;
};

TEST_F(Instance, NoticesAScaleOfItsOwn) {
  Trf sheared;
  sheared.m[0][1] = 0.5;
  struct {
    double scale;
    bool hasScale;
  } const cases[] = {{1, false}, {1 + 1e-10, false}, {1.01, true}, {0.5, true}};
  for (auto const& c : cases) {
    Trf trf;
    // With this turn even an unscaled matrix has cos 0.3 = 0.955 on its diagonal, so the scale
    // can't be read off single entries.
    trf.setToRotation({0, 0, 1}, 0.3);
    trf.scaleLeft(c.scale);
    TestInstInfo const info(&symbol, trf);
    EXPECT_EQ(GInstance(&info).getHasScale(), c.hasScale) << c.scale;
  }
  // A shear alone doesn't count as a scale.
  TestInstInfo const info(&symbol, sheared);
  EXPECT_FALSE(GInstance(&info).getHasScale());
}

TEST_F(Instance, ShowsItsSymbolOrWhatIsEmbedded) {
  TestInstInfo const info(&symbol, Trf(XYZ(1, 0, 0)), 40);
  GInstance instance(&info);
  instance.setTag(0);
  EXPECT_EQ(instance.getSymbolGRep(someView), &symbol);
  // The view was passed but didn't reach the info, because the symbol isn't resolved in the view
  // yet.
  EXPECT_EQ(askedView(instance), nullptr);
  EXPECT_EQ(visit(instance), "0 1 ");
  EXPECT_EQ(askedView(instance), nullptr);
  instance.setResolveSymInView(true);
  instance.getSymbolGRep(someView);
  EXPECT_EQ(askedView(instance), someView);
  instance.getSubNode(0);
  // getSubNode has no view to pass on, so the info is asked with null even now. A visit passes the
  // view of its visitor.
  EXPECT_EQ(askedView(instance), nullptr);
  visit(instance);
  EXPECT_EQ(askedView(instance), someView);

  GRep* const embedded = tagged(2);
  instance.embedViewSpecificSymbolGRep(embedded);
  // What is embedded goes before the symbol, with or without a view.
  EXPECT_EQ(instance.getSymbolGRep(nullptr), embedded);
  EXPECT_EQ(visit(instance), "0 2 ");
  EXPECT_THROW(instance.embedViewSpecificSymbolGRep(embedded), DualOwnership);

  // Makes sure that nothing was reported so far, and empties the reports for the exact comparison
  // below.
  EXPECT_EQ(host.takeReports(), "");
  // There is just one subnode, at index 0. Any other index is reported, separately by the const
  // and the other overload, and still gives that subnode.
  EXPECT_EQ(instance.getSubNode(1), embedded);
  EXPECT_EQ(static_cast<GInstance const&>(instance).getSubNode(-1), embedded);
  EXPECT_EQ(host.takeReports(),
            "Assertion failed: line 193 of GNodes/GInstance\nAssertion failed: line 185 of GNodes/GInstance\n");

  Trf turn;
  turn.setToRotation({0, 0, 1}, std::acos(0));
  instance.concatTrf(turn);
  EXPECT_TRUE(instance.getTrf().isEqual(Trf::concatTrf(turn, Trf(XYZ(1, 0, 0)))));
  EXPECT_EQ(instance.getSymbolId(), ElementId(40));
}

TEST_F(Instance, DumpsItsSymbol) {
  TestInstInfo const info(&symbol);
  GArray array(&info);
  array.setNumInstances(3);
  std::string const text = dumped(array);
  EXPECT_EQ(text.substr(0, 11), "GArray Tag:");
  EXPECT_NE(text.find("\n  GRep Tag: 1"), std::string::npos) << text;
  EXPECT_TRUE(text.ends_with("\n  GArray of 3 instances.\n")) << text;
  // A dump that went through the instances one by one would hardly get to the end of INT_MAX of
  // them.
  array.setNumInstances(INT_MAX);
  EXPECT_NE(dumped(array, 1).find("\n  Trf: [1 0 0] [0 1 0] [0 0 1] at [0 0 0]\n"), std::string::npos);

  TestInstInfo const component(nullptr, Trf(), 42);
  EXPECT_TRUE(dumped(GComponentRef(&component)).ends_with("\n  ComponentId: 42 "));
}

TEST_F(Instance, CountsInTheSummaryOfItsElement) {
  for (double scale : {1.0, 2.0}) {
    Trf trf;
    trf.scaleLeft(scale);
    TestInstInfo const info(&symbol, trf);
    GElement element;
    element.setObjectType(ObjType_Model);
    element.attachSubNode(new GInstance(&info), -1);
    EXPECT_EQ(element.isInstanced(), scale == 1);
    // The element, the instance and the symbol behind it. A scale changes whether the element
    // counts as instanced, but not this number.
    EXPECT_EQ(element.nodeCount(), 3);
  }
}

TEST_F(Instance, IsMarkedInsideOnlyWhereItOwnsTheGraphics) {
  TestInstInfo const info(&symbol);
  for (bool embeds : {false, true})
    for (bool entersEmbedded : {false, true}) {
      GArray array(&info);
      array.setTag(5);
      if (embeds) array.embedViewSpecificSymbolGRep(tagged(2));
      GNodeMarker marker;
      if (entersEmbedded) marker.setMarkGInstWithEmbeddedGReps();
      marker.traverse(array);
      EXPECT_EQ(array.getTag(), -1);
      // Marking sets tags to -1. The symbol keeps its 1 in both runs, as the array only refers to
      // it. The embedded GRep keeps its 2 unless the marker was told to enter it.
      EXPECT_EQ(array.getSymbolGRep(nullptr)->getTag(), !embeds ? 1 : entersEmbedded ? -1 : 2);
    }
}

TEST_F(Instance, ComponentsAreFoundUntilOneFits) {
  auto refer = [](GGroup& group, int id) {
    // This info is gone when the lambda returns, so the reference must keep what it needs of it.
    TestInstInfo const info(nullptr, Trf(), id);
    group.attachSubNode(new GComponentRef(&info), group.numSubNodes());
  };
  refer(symbol, 2);
  GRep linked;
  refer(linked, 99);
  GRep tree;
  TestInstInfo const link(&linked), instance(&symbol);
  refer(tree, 1);
  tree.attachSubNode(new GKvoLink(&link), 1);
  tree.attachSubNode(new GInstance(&instance), 2);
  refer(tree, 3);
  refer(tree, 4);

  std::string found;
  // Returning true ends the search: with 3 it stops before 4, giving "123". No component has the
  // id 0, so the second search sees them all. The 99 behind the link turns up in neither, while
  // the 2 behind the instance is found in its place between 1 and 3.
  for (int last : {3, 0}) {
    GComponentFinder([&](ElementId id) {
      found += std::to_string(id.asInteger());
      return id.asInteger() == last;
    }).traverse(tree);
    found += " ";
  }
  EXPECT_EQ(found, "123 1234 ");
}

TEST_F(Instance, LinkedModelsAreVisitedForNoParticularView) {
  TestInstInfo const info(&symbol);
  GKvoLink link(&info);
  // The link counts no subnodes, yet a visit goes on to the symbol behind it.
  EXPECT_EQ(link.numSubNodes(), 0);
  EXPECT_EQ(visit(link), "-1 1 ");
  // The visitor does have a view, but the link doesn't pass it to its info.
  EXPECT_EQ(static_cast<TestInstInfo*>(link.getInstanceInfo())->askedView, nullptr);
  EXPECT_EQ(link.genVHLRGReps(nullptr), nullptr);  // this info is for symbols only
  EXPECT_NE(host.takeReports().find(" of GraphUtil/InstInfoBase\n"), std::string::npos);
}

}
