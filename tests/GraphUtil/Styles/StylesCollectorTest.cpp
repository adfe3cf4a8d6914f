/*
 * Checks which style ids GStylesCollector finds in a tree of nodes, and which categories these
 * belong to. The fixture builds a small tree whose styles are numbered 1 to 7, so an expected list
 * shows directly which nodes were visited. The tests then leave out parts by visibility, by an
 * exclusion manager or by the application, and look at input that makes the collector fail.
 */
#include "GraphUtil/Styles/GStylesCollector.h"
#include "GraphUtil/Styles/GStylesCollectorExclusionMgr.h"
#include "Standard/GraphicsHigherDLLAccess.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/CategoryTable.h"

using Ids = std::vector<int>;

static crs::Set<ElementId> set(Ids const& ids) {
  crs::Set<ElementId> result;
  for (int const id : ids) result.insert(ElementId(id));
  return result;
}
static Ids list(crs::Set<ElementId> const& set) {
  Ids result;
  for (ElementId const id : set) result.push_back(id.asInteger());
  return result;
}

// An element of style 1 with a group of style 2, in which there are two lines (3, 4), a node without a style and a face
// (5) with two loops (6; 7).
class StylesCollector : public HostTest {
protected:
  StylesCollector() {
    element.setGStyleId(ElementId(1));
    add(element, group = new GGroup, 2);
    add(*group, line = new Leaf, 3);
    add(*group, new Leaf, 4);
    // A style id of -1 means none; it must not turn up in any result.
    add(*group, new Leaf, -1);
    add(*group, face = new PlaneFace, 5);
    BodyLoop* const outer = new BodyLoop(face);
    BodyLoop* const hole = new BodyLoop(face);
    // The face knows only its first loop, so the hole, and with it style 7, is reached through
    // this link.
    outer->setNextLoop(hole);
    face->setFirstLoop(outer);
    for (int i = 0; i < 2; ++i) {
      edges[i].setGStyleId(ElementId(6 + i));
      edges[i].setVisibleType(VisType_Never);  // edges count with their face
      (i ? hole : outer)->append(edges[i], 0, {});
    }
  }
  static void add(GGroup& parent, GNode* node, int gStyleId) { attach(parent, node)->setGStyleId(ElementId(gStyleId)); }
  Ids collect(DBView const* view = nullptr, GStylesCollectorExclusionMgr const* exclusions = nullptr) const {
    // The 99 is there from the start: a successful call must replace the contents, or it would
    // show up in every list. A failed call yields an empty list.
    crs::Set<ElementId> ids = set({99});
    return GStylesCollector::collectGStyles(&element, ids, view, exclusions) ? list(ids) : Ids{};
  }
  bool uses(int gStyleId) const { return GStylesCollector::checkGStyles(&element, set({gStyleId}), nullptr, nullptr); }

  // Members are destroyed in reverse order, so the element goes first, while the edges its loops
  // refer to still exist.
  BodyEdge edges[2];
  GElement element;
  GGroup* group;
  Leaf* line;
  PlaneFace* face;
};

TEST_F(StylesCollector, FindsStyles) {
  EXPECT_EQ(collect(), (Ids{1, 2, 3, 4, 5, 6, 7}));
  for (int id = 1; id <= 7; ++id) EXPECT_TRUE(uses(id)) << id;
  EXPECT_FALSE(uses(8));
  // The tree has a node with -1, yet that doesn't count as a use.
  EXPECT_FALSE(uses(-1));

  // A hidden face takes its loops along: 5, 6 and 7 vanish together.
  face->setVisibleType(VisType_Never);
  EXPECT_EQ(collect(), (Ids{1, 2, 3, 4}));
  // An unknown visibility is reported, but the node still counts as visible and 3 stays in the
  // list.
  line->setVisibleType(VisibleType(11));
  EXPECT_EQ(collect(), (Ids{1, 2, 3, 4}));
  EXPECT_EQ(
      host.takeReports(),
      "8 GraphUtil/GStylesCollector: GStylesCollectorVisTypeMask::convertToMask not implemented for VisibleType\n");
  // Hiding the group drops everything below it; only the element's own style is left.
  group->setVisibleType(VisType_Never);
  EXPECT_EQ(collect(), (Ids{1}));
  EXPECT_EQ(GStylesCollectorVisTypeMask::convertToMask(VisType_Never), 128u);
  EXPECT_EQ(GStylesCollectorVisTypeMask::convertToMask(VisType_Cleaned), 1u);
}

TEST_F(StylesCollector, LeavesOutWhatTheApplicationHides) {
  struct Without : GStylesCollectorExclusionMgr {
    explicit Without(GNode const* node) : node(node) {}
    bool isIncluded(GNode const& other) const override { return &other != node; }
    GNode const* node;
  };
  Without const withoutFace(face), withoutGroup(group);
  // Leaving out a node leaves out what it contains: without the face 5, 6 and 7 are missing,
  // without the group all but 1.
  EXPECT_EQ(collect(nullptr, &withoutFace), (Ids{1, 2, 3, 4}));
  EXPECT_EQ(collect(nullptr, &withoutGroup), (Ids{1}));

  // Nothing hands this object to the collector; creating it is enough for it to be asked. Only
  // isNodeVisible() matters here, the other methods give fixed replies.
  struct HigherLibrary : DLLAccess_HaldorFoundation {
    bool isNodeVisible(GNode const& node, DBView const*) override { return &node != hidden; }
    bool polygonsOverlap(Arr<double[2]> const&, Arr<double[2]> const&) override { return false; }
    bool usesStylePenSizing(DBView const*) override { return false; }
    Selection* copySelection(Selection const*) override { return nullptr; }
    void freeSelection(Selection*) override {}
    GNode const* hidden = nullptr;
  } application;
  application.hidden = line;
  int place;
  // Merely an address that isn't null. isNodeVisible() ignores it, and nothing may read through
  // it, since there is only an int behind it.
  DBView const* const view = reinterpret_cast<DBView const*>(&place);
  EXPECT_EQ(collect(view), (Ids{1, 2, 4, 5, 6, 7}));
  // Without a view the application isn't asked, so the hidden line counts again.
  EXPECT_EQ(collect(), (Ids{1, 2, 3, 4, 5, 6, 7}));
}

TEST_F(StylesCollector, GivesUpAtOtherModels) {
  add(element, new Leaf(GNodeType::GKvoLink), 8);
  crs::Set<ElementId> ids = set({99});
  EXPECT_FALSE(GStylesCollector::collectGStyles(&element, ids, nullptr, nullptr));
  // Giving up leaves the caller's set as it was.
  EXPECT_EQ(list(ids), Ids{99});
  // No style can be in an empty set, so this true comes from giving up: when the tree can't be
  // searched fully, the answer is that the style may be used.
  EXPECT_TRUE(GStylesCollector::checkGStyles(&element, {}, nullptr, nullptr));
  std::string const warning = "8 GraphUtil/GStylesCollector: GStylesCollector::addGKvoLink() not implemented\n";
  EXPECT_EQ(host.takeReports(), warning + warning);
}

TEST_F(StylesCollector, TranslatesCategories) {
  CategoryTable table;
  // Styles 1 to 3 belong to category 10, 4 to 7 to 20, and 8 to 30. The tree has no style 8, so
  // category 30 must not be found.
  for (int id = 1; id <= 8; ++id) table.addStyle(id, id < 4 ? 10 : id < 8 ? 20 : 30, 1, GStyle());
  crs::Set<ElementId> ids = set({99});
  EXPECT_FALSE(GStylesCollector::collectCategories(&element, nullptr, ids, nullptr, nullptr));
  EXPECT_FALSE(GStylesCollector::collectCategories(nullptr, &table, ids, nullptr, nullptr));
  EXPECT_EQ(list(ids), Ids{99});
  EXPECT_TRUE(GStylesCollector::collectCategories(&element, &table, ids, nullptr, nullptr));
  EXPECT_EQ(list(ids), (Ids{10, 20}));
  // One category in use is enough: 20 is, 30 isn't.
  EXPECT_TRUE(GStylesCollector::checkCategories(&element, &table, set({20, 30}), nullptr, nullptr));
  EXPECT_FALSE(GStylesCollector::checkCategories(&element, &table, set({30}), nullptr, nullptr));
  // A missing table gives false, even though category 10 is in use.
  EXPECT_FALSE(GStylesCollector::checkCategories(&element, nullptr, set({10}), nullptr, nullptr));
}
