/*
 * Builds small node trees and checks that a stored pick leads back to the nodes it was made from.
 * A path of nodes goes into a Hit, a Pick is made of that, and the search from an element has to
 * yield the path again, together with the placement of the instance it went through. The fixture
 * connects its tree in the constructor, and the tests then change tags and flags on those nodes,
 * so the order of statements within a test matters. Further tests cover which targets a path
 * counts as, which element ids a pick refers to and how several filters are combined.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GraphUtil/Picking/GPick.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Picking/PickFilter.h"
#include "GraphUtil/Picking/PickUtil.h"
#include "GraphUtil/Traversal/PickFinder.h"
#include "platform/geometry/Trf.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/NodeInfos.h"

// What picking finds in graphics, and how a stored pick leads back to it.

namespace {

// What the application's picking does
class Hit : public GPick {
public:
  // The path runs from the element down to the node that was hit. Null nodes are pushed like
  // others, which CountsAsTargets relies on. A sub tag of -1 stands for no part of the last node.
  explicit Hit(std::initializer_list<GNode const*> path, int subTag = -1) {
    for (GNode const* node : path) pushGNode(node);
    setSubPartTag(subTag);
    setPickParams(0.25, 0.75);
    getGlobalPointForWrite() = XYZ(1, 2, 3);
  }
  using GPick::setContainsGGTag;
};

// Hands the node back, so that it can be tagged within a member initializer.
template<class T> T* tagged(T* node, int tag) {
  node->setTag(tag);
  return node;
}

// Element 5: an untagged group with a line (tag 7), and an instance (tag 8) of symbol 40, which has a line (tag 3)
class FoundPickTest : public HostTest {
protected:
  // The symbol's line is attached to the symbol and not below the element. The way from the
  // element to it leads through the instance, which refers to the symbol by its info.
  FoundPickTest() {
    attach(element, group);
    attach(*group, line);
    attach(symbol, symbolLine);
    attach(element, instance);
  }
  static GLine* makeLine() {
    XYZ const ends[2] = {{0, 0, 0}, {1, 0, 0}};
    return new GLine(ends, -1);
  }
  // The order of these members matters: the initializer of info tags both elements and takes the
  // address of symbol, and instance in turn takes the address of info.
  GElement element, symbol;
  GGroup* group = new GGroup;
  GLine* line = tagged(makeLine(), 7);
  GLine* symbolLine = tagged(makeLine(), 3);
  // The comma expression sets both tags before the address of the symbol is passed on. The 10
  // along x is the translation that the search is later expected to return.
  TestInstInfo info{(element.setTag(5), symbol.setTag(40), &symbol),
                    Trf(XYZ(1, 0, 0), XYZ(0, 1, 0), XYZ(0, 0, 1), XYZ(10, 0, 0)), 40};
  GInstance* instance = tagged(new GInstance(&info), 8);
};

}

TEST_F(FoundPickTest, LeadsThereAndBack) {
  // Four nodes become two elements in the pick: element 5 with tag 8, which is an instance, and
  // element 40 with tag 3, a linear part with sub tag 2.
  Hit hit({&element, instance, &symbol, symbolLine}, 2);
  hit.setOwnerDBView(ElementId(9));
  Pick const pick(hit);
  EXPECT_EQ(pick.getOwnerDBView(), ElementId(9));
  EXPECT_EQ(pick.numElements(), 2);
  EXPECT_EQ(pick.getElemPickType(0), ElemPick_Instance);
  EXPECT_EQ(pick.getElemId(1), ElementId(40));
  EXPECT_EQ(pick.getElemPickType(1), ElemPick_Linear);
  EXPECT_EQ(pick.getSubTag(1, 0), 2);
  EXPECT_EQ(pick.getParam(0), 0.25);
  double point[3] = {};
  pick.getGlobalPoint(point);
  EXPECT_TRUE(pick.hasGlobalPoint() && XYZ(point) == XYZ(1, 2, 3));
  EXPECT_TRUE(isSymbolPick(pick));

  // The group is already there to show that the found nodes are appended: it stays in front of the
  // five others.
  Hit again({group});
  EXPECT_TRUE(constructGPickFromPickInGRep(pick, element, again));
  EXPECT_EQ(again.getPickPath(), (Arr<GNode const*>{group, &element, instance, &symbol, symbolLine}));

  // Path, flag and transform are reused by the searches below. After the symbol's line they say
  // true and 10 along x, and the plain line in the group must set them back to false and zero.
  Arr<GNode const*> path;
  bool isInInstance = false;
  Trf trf;
  EXPECT_TRUE(findPickInGRep(element, pick, path, &isInInstance, &trf));
  EXPECT_TRUE(isInInstance);
  EXPECT_EQ(trf.getTranslation(), XYZ(10, 0, 0));
  EXPECT_TRUE(findPickInGRep(element, Pick(Hit({&element, group, line})), path, &isInInstance, &trf));
  EXPECT_EQ(path, (Arr<GNode const*>{&element, group, line}));
  EXPECT_FALSE(isInInstance);
  EXPECT_EQ(trf.getTranslation(), XYZ());
  EXPECT_TRUE(findPickInGRep(element, Pick(ElementId(5)), path));
  EXPECT_EQ(path, (Arr<GNode const*>{&element}));

  EXPECT_FALSE(findPickInGRep(element, Pick(), path));
  EXPECT_EQ(path.size(), 1);
  EXPECT_FALSE(findPickInGRep(element, Pick(ElementId(6)), path));
  // The pick begins with element 5, so a search that starts at symbol 40 fails, although the line
  // it names belongs to that symbol.
  EXPECT_FALSE(findPickInGRep(symbol, pick, path));
  Pick missing(ElementId(5));
  missing.pushTag(9);
  // Element 5 has no tag 9. The failed search must add nothing, so the group remains the one node
  // in the path.
  Hit untouched({group});
  EXPECT_FALSE(constructGPickFromPickInGRep(missing, element, untouched));
  EXPECT_EQ(untouched.getPickPath().size(), 1);
}

TEST_F(FoundPickTest, EdgesWithoutTagGoByTheirFace) {
  TwoFaces* const body = new TwoFaces;
  attach(element, body);
  body->face(0).setTag(20);
  body->face(1).setTag(21);
  Hit const hit({&element, body, &body->face(0), &body->edge});
  Pick pick(ElementId(5));
  // The edge has no tag of its own, so the pick takes one from the faces beside it, here 21 out of
  // 20 and 21, and notes the index that tells it from other edges.
  EXPECT_TRUE(pick.pushGNode(body->edge, -1, nullptr));
  EXPECT_EQ(pick.getLastTag(), 21);  // the greater one
  EXPECT_EQ(pick.getCutEdgeIndex(), 0);
  EXPECT_TRUE(pick.isCutEdgeInPick(body->edge));
  EXPECT_FALSE(pick.isCutEdgeInPick(BodyEdge()));
  // With both face tags gone there is nothing left to name the edge by, and it is refused.
  body->face(0).setTag(-1);
  body->face(1).setTag(-1);
  EXPECT_FALSE(pick.pushGNode(body->edge, -1, nullptr));

  // An edge with a tag is found in its face
  body->face(0).setTag(20);
  body->edge.setTag(22);
  Arr<GNode const*> path;
  Pick named(ElementId(5));
  named.pushTag(22);
  EXPECT_FALSE(findPickInGRep(element, named, path));
  // The last argument makes the search look at tagged edges too. The path then goes from the body
  // straight to the edge, without the face.
  EXPECT_TRUE(findPickInGRep(element, named, path, nullptr, nullptr, true));
  EXPECT_EQ(path, (Arr<GNode const*>{&element, body, &body->edge}));
}

TEST_F(FoundPickTest, CountsAsTargets) {
  using enum GTargetType;
  PlaneFace face, region;
  face.setTag(1);
  region.setTag(2);
  face.setReference(false);
  region.setReference(false);
  BodyEdge edge;
  GLine* const plain = makeLine();
  // This line is not attached to a tree, so the owner has to delete it.
  Owner<GLine> const keep(plain);
  // These two flags come with each tagged node that can be picked. The untagged edge below counts
  // as CUT_EDGE without them, and the untagged line as nothing.
  GTarget const any = ANYPOINT | ANY_LEAF;
  EXPECT_EQ(Hit({&element}).computeTarget(), any | ELEMENT);
  EXPECT_EQ(Hit({&element, &symbol}).computeTarget(), any | EMBEDDED_ELEMENT);
  EXPECT_EQ(Hit({&element, &face}).computeTarget(), any | FACE);
  // Given a region as well, the same face counts as FACE_REGION instead of FACE.
  EXPECT_EQ(Hit({&element, &face}).computeTarget(&region), any | FACE_REGION);
  EXPECT_EQ(Hit({&element, line}).computeTarget(), any | CURVE);
  EXPECT_EQ(Hit({&element, &edge}).computeTarget(), GTarget(CUT_EDGE));
  EXPECT_EQ(Hit({&element, plain}).computeTarget(), GTarget());
  EXPECT_EQ(GPick().computeTarget(), GTarget());
  line->setHandle(true);
  EXPECT_EQ(Hit({&element, line}).computeTarget(), any | CURVE | HANDLE);
  // Not being pickable outweighs both the curve and the handle.
  line->setPickable(false);
  EXPECT_EQ(Hit({&element, line}).computeTarget(), GTarget());
  EXPECT_EQ(Hit({nullptr}).computeTarget(), GTarget());
  EXPECT_TRUE(Pick(Hit({nullptr})).empty());
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GPickBase: NULL in GPick\n");

  // A target that was set decides alone
  Hit hit({&element, plain});
  // Without a target of its own the hit is judged by its path, and the line counts as a curve here
  // even though computeTarget gives nothing for it.
  EXPECT_TRUE(hit.isInTargetSet(CURVE));
  EXPECT_FALSE(hit.isInTargetSet(FACE));
  // Now each flag of the target must be in the set asked for: CURVE alone lacks ANYPOINT, while a
  // set with FACE in addition is fine.
  hit.setTarget(CURVE | ANYPOINT);
  EXPECT_FALSE(hit.isInTargetSet(CURVE));
  EXPECT_TRUE(hit.isInTargetSet(CURVE | ANYPOINT | FACE));
  // With sub tag 0 the same line is accepted as a handle.
  EXPECT_TRUE(Hit({&element, plain}, 0).isInTargetSet(HANDLE));
  EXPECT_FALSE(GPick().isInTargetSet(GTarget(~0u)));

  hit.setOwnerDBView(ElementId(9));
  // The flag limits the copy to path and owner view. Target and parameters stay behind, so the
  // parameter is 0 and not 0.25, and isEqual does not mind.
  GPick const pathOnly(hit, true);
  EXPECT_TRUE(pathOnly.isEqual(hit) && pathOnly.getOwnerDBView() == ElementId(9));
  EXPECT_TRUE(pathOnly.getTarget().empty() && pathOnly.getPickParam(0) == 0);
  {
    // The returned object has to be kept in a variable: the flag falls back to false when it is
    // destroyed at the end of the block.
    auto const scope = hit.setContainsGGTag(true);
    EXPECT_TRUE(hit.containsGGTag());
  }
  EXPECT_FALSE(hit.containsGGTag());
}

TEST_F(FoundPickTest, KnowsWhichElementsItNeeds) {
  Pick pick(ElementId(10));
  pick.setInstance();
  // After an instance the next tag is an element, so 20 is listed. After the link 40 is an id of
  // the other document, so it is not, while the 30 of the link itself and the view 50 are.
  pick.pushTag(20);
  pick.setKvoLink(ElementId(30));
  pick.pushTag(40);
  pick.setOwnerDBView(ElementId(50));
  crs::Set<ElementId> ids;
  getAllElementIdsFromPick(pick, &ids);
  std::string text;
  for (ElementId const id : ids) text += std::to_string(id.asInteger()) + " ";
  EXPECT_EQ(text, "10 20 30 50 ");
  // An id of -1 is expected to be found too: the predicate is also asked about it, though the set
  // above does not list it.
  for (int const id : {10, 30, 40, 50, -1})
    EXPECT_EQ(pickContainsElementIds(pick, [id](ElementId other) { return other == ElementId(id); }), id != 40);

  Pick face(ElementId(5));
  face.pushTag(1);
  // A surface without a sub tag is a plain face. Sub tag 0 already makes it a fill pattern, so 0
  // must not be taken for none.
  face.setSurface(-1, nullptr);
  EXPECT_FALSE(isFillPatternPick(face) || isSymbolPick(face));
  face.setSurface(0, nullptr);
  EXPECT_TRUE(isFillPatternPick(face));

  PlaneFace part;
  part.setSubelement(true);
  EXPECT_EQ(getElemPickTypeFromGNode(&part), ElemPick_Subelement);
  for (auto const& [type, expected] : {std::pair(GNodeType::GPolyLine, ElemPick_Linear),
                                       {GNodeType::GArray, ElemPick_Instance},
                                       {GNodeType::GKvoLink, ElemPick_KvoLink},
                                       {GNodeType::GCylindricalHelix, ElemPick_None}}) {
    Leaf const leaf(type);
    EXPECT_EQ(getElemPickTypeFromGNode(&leaf), expected);
  }
}

TEST_F(FoundPickTest, FiltersAreAskedUntilOneRefuses) {
  struct Filter : PickFilter {
    bool allows = true;
    crs::Set<ElementId> ignored;
    // Mutable because the questions are const. Both kinds are counted together.
    mutable int numQuestions = 0;
    bool allowPick(ADocument*, Pick const&, double const*, GView const*) const override {
      ++numQuestions;
      return allows;
    }
    bool allowElement(Element const*) const override {
      ++numQuestions;
      return allows;
    }
    // Null stands for no ignored elements. Filter b returns it, and the combination has to merge
    // the other two sets regardless.
    crs::Set<ElementId> const* ignoreOcclusionByElems() const override { return ignored.empty() ? nullptr : &ignored; }
  } a, b, c;
  for (int const id : {1, 2}) a.ignored.insert(ElementId(id));
  for (int const id : {2, 3}) c.ignored.insert(ElementId(id));
  LogicalAndPickFilter const all({&a, &b, &c}), none({});
  EXPECT_TRUE(all.allowPick(nullptr, Pick(), nullptr, nullptr) && all.allowElement(nullptr));
  b.allows = false;
  EXPECT_FALSE(all.allowPick(nullptr, Pick(), nullptr, nullptr) || all.allowElement(nullptr));
  // Both questions come from the first round. In the second b refuses before c is reached, so the
  // count stays at 2.
  EXPECT_EQ(c.numQuestions, 2);
  // The sets {1, 2} and {2, 3} are united to {1, 2, 3}.
  EXPECT_EQ(all.ignoreOcclusionByElems()->size(), 3);
  // Without filters everything passes, and the set is empty rather than null.
  EXPECT_TRUE(none.allowElement(nullptr) && none.ignoreOcclusionByElems()->empty());
  EXPECT_STREQ(all.debugGetClassName(), "LogicalAndPickFilter");
  EXPECT_STREQ(a.debugGetClassName(), "PickFilter");
}
