/*
 * Exercises walks over node trees and the objects that mark or style nodes on the way. A small
 * visitor writes what it meets into a string, so that dispatch by type, exclusion and depth can be
 * compared as text. The other tests build small trees or a body whose two faces share one edge,
 * run a marker, an attribute setter or a flag setter over them and then read the nodes. Complaints
 * collect in the fixture's host until takeReports hands them over, so a test takes the reports of
 * one step before it judges the next.
 */
#include "GNodes/Tree/GNodeAttributeSetter.h"
#include "GNodes/Tree/GNodeMarker.h"
#include "GNodes/Tree/ModelGNodeSetter.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "tests/GNodes/Tree/Nodes.h"
#include <string>

using GVisitorTest = HostTest;

namespace {

// Writes the tags of the nodes it meets, with the depth.
class Writer : public GVisitorOf<Writer> {
public:
  explicit Writer(std::string& text) : m_text(text) {}
  // A nested visitor takes over the reference to the string, so the text of all depths lands in
  // one place, in the order of the visits.
  Writer(Writer const& parent, GNode const& node) : GVisitorOf(parent, node), m_text(parent.m_text) {}
  static GVisitorActionMap const _m_actionMap;
private:
  bool isExcluded(GNode const& node) const override { return node.getTag() == 13; }
  void visitGRep(GRep const& rep) { write("rep", rep); }
  virtual void visitGGroup(GGroup const& group) { write("group", group); }
  void write(char const* kind, GNode const& node) {
    // The entry is written before the sub-nodes are walked, which puts a parent ahead of its
    // children.
    m_text += kind + std::to_string(node.getTag()) + "@" + std::to_string(getDepth()) + (isOriginal() ? "! " : " ");
    traverseSubnodesOf(node);
  }
  std::string& m_text;
};
// constinit demands static initialization, so the table is ready before any dynamic initializer
// runs.
constinit GVisitorActionMap const Writer::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&Writer::visitGRep>();
  map.add<&Writer::visitGGroup>();
});

}

TEST_F(GVisitorTest, ActsByTheNearestClassInTheTable) {
  GRep root;
  root.setTag(1);
  GGroup* group = static_cast<GGroup*>(attach(root, new GGroup));
  group->setTag(2);
  // The table has no entry that fits a GLine, so this leaf adds nothing to the text.
  attach(*group, new Leaf);
  attach(*group, new GRep)->setTag(3);
  attach(root, new GGroup)->setTag(13);
  attach(root, new GGroup)->setTag(4);

  std::string text;
  Writer(text).traverse(root);
  EXPECT_EQ(text, "rep1@0 group2@1 rep3@2 group4@1 ");
  text.clear();
  // directTraverse counts the root as depth -1 and marks it as original; its sub-nodes start at 0,
  // one less than with traverse.
  Writer(text).directTraverse(root);
  EXPECT_EQ(text, "rep1@-1! group2@0 rep3@1 group4@0 ");
}

TEST_F(GVisitorTest, KnowsTheParentsOfTypes) {
  EXPECT_EQ(getParentGNodeType(GNodeType::GElement), GNodeType::GRep);
  EXPECT_TRUE(gfx::isOfType(GNodeType::GElement, GNodeType::GGroup));
  EXPECT_FALSE(gfx::isOfType(GNodeType::GPolyLine, GNodeType::GCurve));
  EXPECT_EQ(host.takeReports(), "");
  // A value outside the known types still gets an answer, GNode, but at the price of a report.
  EXPECT_EQ(getParentGNodeType(GNodeType(47)), GNodeType::GNode);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNodeType: Unexpected type of GNode.\n");
}

TEST_F(GVisitorTest, MarkerTakesTagsAndFlags) {
  struct {
    GNodeMarker marker;
    bool tag, faceTag, edgeTag, reference, geometryTag;
  } const cases[] = {
      // what is left
      {GNodeMarker(), false, false, false, false, false},
      {GNodeMarker().setKeepTags(), true, true, true, false, true},
      {GNodeMarker().setKeepFaceTags(), false, true, false, false, false},
      {GNodeMarker().setKeepRefs(), false, false, false, true, false},
  };
  // setKeepTags also spares the tags of faces and edges and the geometry tag, whereas
  // setKeepFaceTags spares the face's tag alone.
  for (auto const& c : cases) {
    GGroup root;
    Leaf* leaf = static_cast<Leaf*>(attach(root, new Leaf(GNodeType::GLine, 7)));
    TwoFaces* body = static_cast<TwoFaces*>(attach(root, new TwoFaces));
    for (GNode* node :
         {static_cast<GNode*>(leaf), static_cast<GNode*>(&body->face(0)), static_cast<GNode*>(&body->edge)}) {
      node->setTag(7);
      node->setReference(true);
      node->setHandle(true);
    }
    c.marker.traverse(root);
    EXPECT_EQ(leaf->hasValidTag(), c.tag);
    EXPECT_EQ(body->face(0).hasValidTag(), c.faceTag);
    EXPECT_EQ(body->edge.hasValidTag(), c.edgeTag);
    EXPECT_EQ(leaf->isReference() && body->edge.isReference(), c.reference);
    EXPECT_EQ(body->hasGeometryTag, c.geometryTag);
    // Handles are cleared under each of the four settings.
    EXPECT_FALSE(leaf->isHandle() || body->edge.isHandle());
  }
}

TEST_F(GVisitorTest, AttributeSettersTouchStylesOnly) {
  ElementId const none, old(1), style(2), render(3);
  GNodeAttributeCopier const copier;
  GNodeAttributeSimpleSetter const setter(style, render);
  GNodeAttributeUnsetSetter const unsetter;
  struct {
    // A reference can hold the temporary setter in the third row because brace initialization of
    // an aggregate extends its life to that of the array.
    GNodeAttributeSetter const& attributes;
    bool needsSource;
    ElementId style, render;
    char const* name;
  } const cases[] = {{copier, true, style, render, "GNodeAttributeCopier"},
                     {setter, false, style, render, "GNodeAttributeSimpleSetter"},
                     {GNodeAttributeSimpleSetter(), false, none, none, "GNodeAttributeSimpleSetter"},
                     {unsetter, false, none, none, "GNodeAttributeUnsetSetter"}};
  for (auto const& c : cases) {
    PlaneFace face, source;
    BodyEdge edge, sourceEdge;
    for (GNode* node : {static_cast<GNode*>(&face), static_cast<GNode*>(&edge)}) {
      node->setTag(7);
      // Starting from a style of their own shows that the unsetting cases really reset it to none
      // instead of leaving it alone.
      node->setGStyleId(old);
    }
    for (GNode* node : {static_cast<GNode*>(&source), static_cast<GNode*>(&sourceEdge)}) node->setGStyleId(style);
    source.setRenderStyleId(render);
    EXPECT_EQ(c.attributes.setFaceAttributes(&face, c.needsSource ? &source : nullptr), ErrNone);
    EXPECT_EQ(c.attributes.setEdgeAttributes(&edge, c.needsSource ? &sourceEdge : nullptr), ErrNone);
    EXPECT_TRUE(face.getGStyleId() == c.style && face.getRenderStyleId() == c.render && edge.getGStyleId() == c.style)
        << c.name;
    EXPECT_TRUE(face.getTag() == 7 && edge.getTag() == 7);

    // The copier fails for want of a source, the others for want of a face.
    EXPECT_EQ(c.attributes.setFaceAttributes(c.needsSource ? &face : nullptr, nullptr), ErrInvalidInput);
    EXPECT_EQ(c.attributes.setEdgeAttributes(nullptr, &sourceEdge), ErrInvalidInput);
    std::string const warning = "5 GraphUtil/GNodeAttributeSetter: Invalid input for " + std::string(c.name);
    EXPECT_EQ(host.takeReports(), warning + "::setFaceAttributes.\n" + warning + "::setEdgeAttributes.\n");
    // A refused call leaves the style of the earlier successful one in place.
    EXPECT_EQ(face.getGStyleId(), c.style);
  }
}

TEST_F(GVisitorTest, ModelFlagReachesEdgesAndIsChecked) {
  GGroup group;
  TwoFaces* body = static_cast<TwoFaces*>(attach(group, new TwoFaces));
  group.setModelGNode(true);
  ModelGNodeSetter().traverse(group);
  EXPECT_TRUE(body->isModelGNode() && body->face(1).isModelGNode() && body->edge.isModelGNode());

  ModelGNodeSetter().traverseToCheck(group, true);
  EXPECT_EQ(host.takeReports(), "");
  // Only the edge is spoilt, so the report proves that the check gets down to edges.
  body->edge.setModelGNode(false);
  ModelGNodeSetter().traverseToCheck(group, true);
  std::string const reports = host.takeReports();
  // The text goes on with a pointer that differs from run to run, so only its beginning is
  // compared.
  EXPECT_EQ(reports.find("8 GraphUtil/ModelGNodeSetter: modelGNode flag is not properly set: GNode-BodyEdge [ptr "), 0u)
      << reports;
  // Checking reports the wrong flag but does not repair it.
  EXPECT_FALSE(body->edge.isModelGNode());
  ModelGNodeSetter().traverseToCheck(*body, false);
  EXPECT_NE(host.takeReports(), "");
}
