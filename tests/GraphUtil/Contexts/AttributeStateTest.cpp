/*
 * Checks how a set of drawing attributes is copied, assigned and reset. A state with all its nodes
 * changed is compared node by node with a copy or with a fresh state, and the reference counts of
 * the records it points to show who still holds them. Copies share those records, but each has its
 * own array of dashes.
 */
#include "GraphUtil/Contexts/GContextInfoGdi.h"
#include "tests/support/HostTest.h"

namespace {

struct AttributeStateTest : HostTest {};

GContextInfoZBuffer changedState(RenderingAssetHolder* asset, GContextCategoryInfo* category) {
  GContextInfoZBuffer state;
  state.setColorNode(GColorRenderNode(0x112233));
  state.lineWidthNode()->setLineWidth(4);
  state.lineWidthNode()->setGlobalThin(true);
  state.linePatternNode()->setLinePattern(ElementId(5), {1, 2});
  state.commAttrNode()->setTextColor(7);
  state.setMaterialNode(GMaterialRenderNode(nullptr, ElementId(3), 9, asset));
  state.clippingNode()->setModelClipping(true);
  state.styleNode()->setDrawInfo(category);
  state.styleNode()->setHiddenViewDisplayType(StructHiddenViewDisplayType(2));
  state.zBufferAttrNode()->setEnableLighting(true);
  return state;
}

// Pairs the nodes by position, so it needs forEach to visit both states in the same order. The
// pointers into b hold as long as b does; a temporary passed for it lives until the whole
// expression ends.
std::string differences(GContextInfoZBuffer const& a, GContextInfoZBuffer const& b) {
  std::string names;
  Arr<GRenderNode const*> others;
  b.forEach([&](GRenderNode const& node) { others.append(&node); });
  int i = 0;
  a.forEach([&](GRenderNode const& node) {
    if (!node._compare_(*others[i++])) names += GRenderNode::getName(node.getType()).toUtf8() + " ";
  });
  return names;
}

TEST_F(AttributeStateTest, CopiesShareRecordsButNotDashes) {
  RefPtr<RenderingAssetHolder> asset(new RenderingAssetHolder(Owner<RenderingAsset>(new RenderingAsset)));
  RefPtr<GContextCategoryInfo> category(new GContextCategoryInfo);
  RefPtr<GContextInfoZBuffer> state(new GContextInfoZBuffer(changedState(asset.get(), category.get())));
  GContextInfoZBuffer copy(*state);
  // The copy starts with a count of its own instead of taking over the 1 that the RefPtr gave to
  // the state.
  EXPECT_EQ(copy.getRefCt().get(), 0);
  EXPECT_EQ(differences(copy, *state), "");
  // The pointer in the test, the state and the copy make three.
  EXPECT_EQ(asset->getRefCt().get(), 3);
  EXPECT_EQ(category->getRefCt().get(), 3);
  EXPECT_NE(copy.getLinePatternNode().getLinePatternSegments().data(),
            state->getLinePatternNode().getLinePatternSegments().data());

  auto const& itself = copy;
  copy = itself;
  // An assignment to itself must neither drop the record nor count it twice.
  EXPECT_EQ(asset->getRefCt().get(), 3);
  copy = GContextInfoZBuffer();
  EXPECT_EQ(copy.getLinePatternNode().getLinePatternSegments().size(), 0);
  EXPECT_EQ(category->getRefCt().get(), 2);
}

TEST_F(AttributeStateTest, ResetLeavesNothing) {
  RefPtr<RenderingAssetHolder> asset(new RenderingAssetHolder(nullptr));
  RefPtr<GContextCategoryInfo> category(new GContextCategoryInfo);
  RefPtr<GContextInfoZBuffer> state(new GContextInfoZBuffer(changedState(asset.get(), category.get())));
  EXPECT_EQ(
      differences(*state, GContextInfoZBuffer()),
      "RNT_ZBufferAttr RNT_Color RNT_LineWidth RNT_LinePattern RNT_Material RNT_CommAttr RNT_Clipping RNT_Style ");
  // Called through the base, the reset has to reach the Z-buffer node as well, which the
  // comparison below includes.
  static_cast<GContextInfoGdi&>(*state).reset();
  EXPECT_EQ(differences(*state, GContextInfoZBuffer()), "");
  EXPECT_FALSE(state->getLineWidthNode().getGlobalThin());
  // The reset is for the attributes only: the state's own count stays, while its holds on the
  // asset and the category are given up.
  EXPECT_EQ(state->getRefCt().get(), 1);
  EXPECT_EQ(asset->getRefCt().get(), 1);
  EXPECT_EQ(category->getRefCt().get(), 1);
}

}
