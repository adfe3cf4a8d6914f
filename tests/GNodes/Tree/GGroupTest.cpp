/*
 * Exercises a group's list of children: where each kind of node is placed, who owns a node as it
 * goes in or out, and how bodies give way to placeholders while a tree is copied. Attaching hands
 * a raw pointer to the group; detaching gives it back in an Owner or, in the bulk call, leaves it
 * to the test to wrap again. Children are compared through the string of their tags, and errors
 * through the reports collected by the host, which are taken after the step that causes them.
 */
#include "GNodes/Tree/GFakeBRep.h"
#include "GNodes/Tree/GRepCopyHelper.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/Allocations.h"
#include "tests/support/Dumped.h"
#include <random>

class GGroupTest : public HostTest {
protected:
  // Joins the tags without a separator, so comparing positions needs tags of one digit.
  static std::string tags(GGroup const& group) {
    std::string text;
    for (int i = 0; i < group.numSubNodes(); ++i) text += std::to_string(group.getSubNode(i)->getTag());
    return text;
  }
  static GNode* control(int tag) {
    GNode* node = new Leaf(GNodeType::GControl, tag);
    node->setControlCommand(1, false);
    return node;
  }
};

TEST_F(GGroupTest, PlacesNodesByKind) {
  GGroup group;
  // With index -1 the kind decides. Lines go to the front, so 1 then 2 gives "21"; controls go to
  // the end, giving "2189"; the GSystem and GRichText nodes land between, giving "215689".
  for (GNode* node : {new Leaf(GNodeType::GLine, 1), new Leaf(GNodeType::GLine, 2)}) group.attachSubNode(node, -1);
  for (int tag : {8, 9}) group.attachSubNode(control(tag), -1);
  for (int tag : {5, 6}) group.attachSubNode(new Leaf(tag == 5 ? GNodeType::GSystem : GNodeType::GRichText, tag), -1);
  group.attachSubNode(new Leaf(GNodeType::GLine, 3), -1);
  EXPECT_EQ(tags(group), "3215689");
  // Index 7 equals the number of children, so it is valid and appends. Index 9 with eight children
  // is out of range: it is reported, and the line still goes in at the front, as with -1.
  group.attachSubNode(new Leaf(GNodeType::GLine, 4), 7);
  EXPECT_EQ(tags(group), "32156894");
  EXPECT_EQ(host.takeReports(), "");
  group.attachSubNode(new Leaf(GNodeType::GLine, 0), 9);
  EXPECT_EQ(tags(group), "032156894");
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNode: invalid index in GGroup::attachSubNode\n");

  {
    // Attaching a GElement goes unreported only while this object lives, hence the inner block.
    ObsoleteGElementAttaching allowed;
    group.attachSubNode(new GElement, -1);
  }
  EXPECT_EQ(host.takeReports(), "");
  group.attachSubNode(new GElement, -1);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNode: GElement cannot be a subnode\n");
}

TEST_F(GGroupTest, GivesNodesUp) {
  GGroup group;
  group.setModelGNode(true);
  Arr<GNode*> nodes;
  for (int tag = 1; tag <= 5; ++tag) nodes.append(new Leaf(GNodeType::GLine, tag));
  group.attachSubNodes(nodes);
  EXPECT_TRUE(nodes[4]->isModelGNode());

  // The start value 7 shows that the index is written in both outcomes: 1 for the position found,
  // -1 when the node is no longer a child.
  int index = 7;
  Owner<GNode> second = group.detachSubNode(nodes[1], &index);
  EXPECT_EQ(index, 1);
  EXPECT_FALSE(second->isModelGNode());
  EXPECT_FALSE(group.detachSubNode(second.get(), &index));
  EXPECT_EQ(index, -1);

  // The new node takes the old one's position, turning "1345" into "1245", and receives the
  // group's model flag again.
  Owner<GNode> third = group.replaceSubNode(nodes[2], second.release());
  EXPECT_EQ(third.get(), nodes[2]);
  EXPECT_EQ(tags(group), "1245");
  EXPECT_TRUE(nodes[1]->isModelGNode());
  EXPECT_FALSE(group.replaceSubNode(nodes[0], nullptr));
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNode: Invalid call of replaceSubNode.\n");

  // No owners are returned here: nodes 2 and 4 belong to the test until back takes them, and
  // attachSubNodes then empties back.
  group.detachSubNodesInOrder({nodes[1], nodes[3]});
  EXPECT_EQ(tags(group), "15");
  OwnerArr<GNode> back;
  back.append(Owner<GNode>(nodes[1]));
  back.append(Owner<GNode>(nodes[3]));
  group.attachSubNodes(back);
  EXPECT_EQ(tags(group), "1524");
  EXPECT_EQ(back.size(), 0);

  // The children stand as 1, 5, 2, 4, so once 4 is found, 5 already lies behind and stays in the
  // group.
  group.detachSubNodesInOrder({nodes[3], nodes[4]});  // the other way round: only the first is found
  Owner<GNode> fourth(nodes[3]);
  EXPECT_EQ(tags(group), "152");
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNode: Couldn't find all gnodes.\n");

  GGroup single;
  single.attachSubNode(fourth.release(), -1);
  single.detachSubNodesInOrder({nodes[4]});
  EXPECT_EQ(tags(single), "4");
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNode: Couldn't find all gnodes.\n");
}

TEST_F(GGroupTest, KeepsItsOrderWhateverComesAndGoes) {
  GGroup group;
  std::string expected;
  // The default seed makes each run take the same steps, so a failing step number can be
  // reproduced.
  std::minstd_rand random;
  for (int step = 0; step < 3000; ++step) {
    int const count = group.numSubNodes(), end = step / 300 % 2 ? 3 : 7;  // grows for a while, then shrinks
    bool const atFront = random() % 2;
    if (int(random() % 10) < end) {
      // The position may equal count, which appends.
      int const tag = int(random() % 10), at = atFront ? 0 : int(random() % unsigned(count + 1));
      group.attachSubNode(new Leaf(GNodeType::GLine, tag), at);
      expected.insert(std::size_t(at), std::to_string(tag));
    } else if (count) {
      int const at = atFront ? 0 : int(random() % unsigned(count));
      int found;
      EXPECT_TRUE(group.detachSubNode(group.getSubNode(at), &found));
      EXPECT_EQ(found, at);
      expected.erase(std::size_t(at), 1);
    }
    ASSERT_EQ(tags(group), expected) << step;
  }
  // The last 300 steps shrink the group, perhaps to nothing; one more node makes sure there is
  // something to copy.
  attach(group, new Leaf(GNodeType::GLine, 1));
  Owner<GGroup> const copy = copyObject(&group);
  EXPECT_EQ(tags(*copy), tags(group));
}

TEST_F(GGroupTest, LosesNothingAndGoesWithoutMemory) {
  for (int number = 1; number < 6; ++number) {
    Owner<GGroup> tree(new GGroup);
    for (int tag = 0; tag < 20; ++tag) {
      GGroup* const inner = new GGroup;
      for (int i = 0; i < 3; ++i) inner->attachSubNode(new Leaf(GNodeType::GLine, i), -1);
      tree->attachSubNode(inner, -1);
    }
    gfx::FailingAllocation const failing(number);
    // Deletes 81 nodes (a root, 20 groups, 60 leaves) while failing is alive. Left to the end of
    // the scope, tree would go after failing, being declared before it.
    tree = nullptr;
  }
  GGroup group;
  group.attachSubNode(new Leaf(GNodeType::GLine, 1), -1);
  GNode* const second = new Leaf(GNodeType::GLine, 2);
  // Leaving the lambda, by return or by throw, ends the failing allocation before tags() needs
  // memory for its string.
  auto const attachWithoutMemory = [&] {
    gfx::FailingAllocation const failing(1);
    group.attachSubNode(second, -1);
  };
  try {
    attachWithoutMemory();
  } catch (std::bad_alloc const&) {}
  // Accepts "21" if the node got in and "1" if it did not; the first node must survive either way.
  EXPECT_TRUE(tags(group).ends_with("1"));
}

TEST_F(GGroupTest, FindsTheLastNodeWithATag) {
  GGroup root;
  attach(root, new Leaf(GNodeType::GLine, 1));
  GGroup* inner = static_cast<GGroup*>(attach(root, new GRep));
  GNode* last = attach(*inner, new Leaf(GNodeType::GLine, 1));
  attach(root, new Leaf(GNodeType::GLine, 2));
  // A leaf directly under the root also has tag 1, but the one attached later, in the nested
  // group, is returned.
  EXPECT_EQ(root.findNode(1), last);
  EXPECT_EQ(root.findNode(3), nullptr);

  std::string const text = dumped(root);
  // One line for each node: the root, inner and three leaves. Four spaces of indent belong to a
  // node two levels down.
  EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 5);
  EXPECT_NE(text.find("\n    GNode Tag: 1"), std::string::npos);
}

TEST_F(GGroupTest, CopiesBodiesApart) {
  auto build = [](GGroup& root, TwoFaces*(&bodies)[2]) {
    GGroup* inner = static_cast<GGroup*>(attach(root, new GGroup));
    bodies[0] = static_cast<TwoFaces*>(attach(*inner, new TwoFaces));
    bodies[1] = static_cast<TwoFaces*>(attach(root, new TwoFaces));
  };
  GGroup source, copy;
  TwoFaces* bodies[2];
  build(source, bodies);
  bodies[1]->setModelGNode(true);
  bodies[1]->setTag(4);

  GRepCopyHelper helper;
  // The order of calls matters: detach puts placeholders into the source, the geometries are
  // copied, and the last call puts the original bodies back and the copies into the other tree.
  helper.temporaryDetach(&source);
  ASSERT_EQ(source.getSubNode(1)->getGNodeType(), GNodeType::GFakeBRep);
  EXPECT_EQ(source.getSubNode(1)->getTag(), 4);
  GGroup* inner = static_cast<GGroup*>(attach(copy, new GGroup));
  attach(*inner, new GFakeBRep(0));
  attach(copy, new GFakeBRep(1));
  // This placeholder is given no key and causes the report below; the one with key 1 is replaced
  // all the same.
  attach(copy, new GFakeBRep);
  helper.copyGeometries();
  helper.restoreAndAttachCopies(&source, &copy);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GRep: wrong recovery key in GRepCopyHelper::restoreAndAttachCopies\n");

  EXPECT_EQ(source.getSubNode(1), bodies[1]);
  EXPECT_EQ(static_cast<GGroup*>(source.getSubNode(0))->getSubNode(0), bodies[0]);
  GNode const* copied = copy.getSubNode(1);
  ASSERT_EQ(copied->getGNodeType(), GNodeType::GBRep);
  EXPECT_NE(copied, bodies[1]);
  // The model flag has to reach the copied body and its children too.
  EXPECT_TRUE(copied->isModelGNode() && static_cast<GBRep const*>(copied)->getSubNode(0)->isModelGNode());
}

TEST_F(GGroupTest, ReportsBodiesThatFindNoPlace) {
  GGroup source, copy;
  attach(source, new TwoFaces);
  {
    GRepCopyHelper helper;
    helper.temporaryDetach(&source);
    // The target tree is empty, so the copied body has no placeholder to replace.
    helper.copyGeometries();
    helper.restoreAndAttachCopies(&source, &copy);
    EXPECT_EQ(host.takeReports(),
              "8 GNodes/GRep: could not attach some GBreps using GRepCopyHelper, proceeding without\n");
    helper.temporaryDetach(&source);
    // With a null target the helper still reports that the call is needed; the report is taken
    // once the helper is gone.
    helper.restoreAndAttachCopies(&source, nullptr);
  }
  EXPECT_EQ(host.takeReports(), "8 GNodes/GRep: GRepCopyHelper needs restoreAndAttachCopies method executed\n");
}
