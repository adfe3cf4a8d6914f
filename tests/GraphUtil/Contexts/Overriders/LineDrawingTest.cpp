/*
 * Records which z-buffer, colour and geometry commands a line drawing algorithm sends to the
 * context for one line. Settings of the drawer, its viewport, its stage and the graphics API
 * decide whether attributes are sent at all and whether the lines are also marked in the stencil.
 * Hidden structural lines take several passes, each with a stencil state of its own, after which
 * the drawer must have its line pattern back. The last test follows who holds the algorithms and
 * who owns the pen number.
 */
#include "GraphUtil/Contexts/Overriders/GOverriderStructHiddenLines.h"
#include "tests/GraphUtil/Contexts/Overriders/OverriderTest.h"
#include "tests/support/TestLayer.h"

class LineDrawingTest : public OverriderTest {
protected:
  // Hands the line straight to the algorithm; the drawer supplies the settings and the context
  // behind it the log.
  std::string draw(GLineDrawingAlgorithm& algorithm) {
    algorithm.drawLines(GRawLineRenderNode(XYZ().data(), XYZ(1, 0, 0).data()), &drawer);
    return context.log.take();
  }
  // The drawer gives its viewport as const. The cast lets a test change the very object that the
  // algorithms consult, without replacing it.
  GContextViewportInfo& viewport() { return const_cast<GContextViewportInfo&>(drawer.getViewportInfo()); }
  // The seven stencil numbers are write mask, reference, function mask, function, and the
  // operations for stencil failure, depth failure and depth pass. With a write mask of 0 the
  // stencil stays as it is.
  static constexpr char plain[] =
      "drawZBufferAttrNode stencil 0 0 0 7 0 0 0, depth 1, flags 11D81018\ndrawColorNode 000000\ndrawGeomNode\n";
  // Differs from the plain state in the stencil numbers and in flag 4000. The mask C0 confines the
  // marks to the upper two bits, so the lower ones, which the passes for hidden lines use, are
  // left alone.
  static constexpr char marked[] =
      "drawZBufferAttrNode stencil C0 C0 C0 7 0 0 2, depth 1, flags 11D85018\ndrawColorNode 000000\ndrawGeomNode\n";
};

TEST_F(LineDrawingTest, SendsAttributesBeforeTheLines) {
  GLineDrawingAlgorithmRegular regular;
  GLineDrawingAlgorithmRegularFilling filling;
  EXPECT_EQ(draw(regular), plain);
  EXPECT_EQ(draw(filling), plain);
  // Without a z-buffer API no z-buffer attributes go out, even though lines are to be preserved.
  context.api = API_Gdi;
  drawer.setPreserveLines(true);
  EXPECT_EQ(draw(regular), "drawColorNode 000000\ndrawGeomNode\n");
  // With this algorithm the colour is left out as well, and the geometry goes alone.
  viewport().setDrawingAlgorithm(DA_GroundAndSun);
  EXPECT_EQ(draw(regular), "drawGeomNode\n");
}

TEST_F(LineDrawingTest, MarksPreservedLinesWhereTheContextDoesNotKeepThemItself) {
  // The stage below takes its layer from here, so the drawer finds a layer that keeps lines by
  // stencil.
  struct Layer : TestLayer {
    GLayerAlgoType getLayerAlgoType() const override { return LayerAlgo_StencilLines; }
  } layer;
  struct Stage : GStage {
    using GStage::GStage;
    GRenderResults drawGReps(Drawer*, Arr<GRepHolder>&) override { return GRR_GoOn; }
  } stage(&layer, SL_ModelDefault);
  GLineDrawingAlgorithmRegular regular;
  GLineDrawingAlgorithmRegularFilling filling;
  // From here the regular algorithm marks its lines, while the filling one goes on without marks.
  drawer.setPreserveLines(true);
  EXPECT_EQ(draw(regular), marked);
  EXPECT_EQ(draw(filling), plain);
  // The marking state must not stay in the drawer, or whatever is drawn next would leave marks
  // too.
  EXPECT_TRUE(drawer.zBufferAttrNode()->equals(GZBufferAttrRenderNode()));
  // A colour fill changes the stencil function from 7 to 6 and leaves the other stencil numbers.
  drawer.setShowColorFill(ColorFill_10);
  EXPECT_NE(draw(regular).find("stencil C0 C0 C0 6 0 0 2"), std::string::npos);
  drawer.setShowColorFill(ColorFill_None);

  // With hardware drawing the marks go away, and either of two things brings them back: shadows in
  // the viewport or a stage whose layer keeps lines by stencil.
  drawer.setUseHW(true);
  EXPECT_EQ(draw(regular), plain);
  viewport().setShadows(true);
  EXPECT_EQ(draw(regular), marked);
  // Shadows go off again so that the stage alone has to account for the marks.
  viewport().setShadows(false);
  drawer.setStage(&stage);
  EXPECT_EQ(draw(regular), marked);
}

TEST_F(LineDrawingTest, DrawsHiddenStructuralLinesInPasses) {
  using BySelf = GLineDrawingAlgorithmStructInvisibleLinesBySelf;
  using ByOther = GLineDrawingAlgorithmStructInvisibleLinesByOther;
  using AllEdges = GLineDrawingAlgorithmStructInvisibleLinesAllEdges;
  GOverriderStructHiddenLines overrider(&drawer);
  // The order is all edges, by self, by other, which is not the order of the cases below.
  overrider.setLineDrawingAlgorithms(new AllEdges(false, &overrider), new BySelf(false, &overrider),
                                     new ByOther(false, &overrider));
  // A pattern with segments makes the change to solid and back visible in the log.
  drawer.linePatternNode()->setLinePattern(ElementId(5), {1, 2, 3});
  // A copy, since the drawer's own node changes while the lines are drawn.
  GLinePatternRenderNode const dashed = *drawer.linePatternNode();

  std::string const lines = "\ndrawColorNode 000000\ndrawGeomNode\n", before = "drawZBufferAttrNode stencil ";
  // The z-buffer states of up to three passes: drawing the lines, marking them in the stencil's
  // low bit, and marking them in the upper two bits to preserve them.
  struct {
    GLineDrawingAlgorithm* algorithm;
    char const *draw, *mark, *preserve;
  } const cases[] = {
      {overrider.getDrawingAlgorithmBySelf(), "0 3 3 5 0 0 0, depth 1, flags 11D85000",
       "1 3 3 5 0 0 1, depth 1, flags 1D84000", "C0 3 C3 5 0 0 1, depth 1, flags 1D84000"},
      {overrider.getDrawingAlgorithmAllEdges(), "1 3 3 5 0 0 1, depth 1, flags 11D85000",
       "1 1 1 7 0 0 1, depth 1, flags 1D84000", "C0 0 C1 5 0 0 5, depth 1, flags 1D84000"},
      {overrider.getDrawingAlgorithmByOther(), "0 1 3 5 0 0 0, depth 1, flags 11D85000",
       "1 1 3 5 0 0 1, depth 1, flags 1D84000", "C0 0 C1 5 0 0 5, depth 1, flags 1D84000"},
  };
  for (auto const& [algorithm, first, mark, preserve] : cases) {
    // The first pass draws with the dashes in force. The marks are made with a solid pattern, so
    // that the gaps between dashes are marked too, and then the dashes come back.
    std::string const passes = before + first + lines + "drawLinePatternNode -1, 0 segments\n" + before + mark + lines +
                               "drawLinePatternNode 5, 3 segments\n";
    drawer.setPreserveLines(false);
    EXPECT_EQ(draw(*algorithm), passes);
    drawer.setPreserveLines(true);
    // The preserving pass comes last, after the pattern is restored, so it runs with the dashes.
    EXPECT_EQ(draw(*algorithm), passes + before + preserve + lines);
    EXPECT_TRUE(drawer.linePatternNode()->compare(dashed));
    EXPECT_EQ(drawer.linePatternNode()->getLinePatternSegments(), dashed.getLinePatternSegments());
  }
}

TEST_F(LineDrawingTest, AlgorithmsAreSharedAndPenNumbersOwned) {
  // Declared outside the block so that the algorithm outlives the overrider and its count can be
  // read afterwards.
  RefPtr<GLineDrawingAlgorithmStructInvisibleLinesBySelf> bySelf;
  {
    GOverriderStructHiddenLines overrider(&drawer);
    bySelf = new GLineDrawingAlgorithmStructInvisibleLinesBySelf(true, &overrider);
    overrider.setLineDrawingAlgorithms(nullptr, bySelf.get(), nullptr);
    // Setting the same algorithm again has to balance out: one reference is held here and one by
    // the overrider, so the count stays 2.
    overrider.setLineDrawingAlgorithms(nullptr, bySelf.get(), nullptr);
    EXPECT_EQ(bySelf->getRefCt().get(), 2);
    // The overrider becomes the owner. Giving it the same pointer twice throws rather than leading
    // to a second deletion, and the pen number already set stays.
    GPenNumberOverrider* const pen = new GPenNumberOverrider(3);
    overrider.setSolidPenNumber(pen);
    EXPECT_THROW(overrider.setSolidPenNumber(pen), DualOwnership);
    EXPECT_EQ(overrider.getSolidPenNumber(), pen);
  }
  EXPECT_EQ(bySelf->getRefCt().get(), 1);
  // The count belongs to the object and isn't copied. A copied 1 would speak for a holder that the
  // copy doesn't have.
  GLineDrawingAlgorithmStructInvisibleLinesBySelf const copy = *bySelf;
  EXPECT_EQ(copy.getRefCt().get(), 0);
}
