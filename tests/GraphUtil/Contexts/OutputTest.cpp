/*
 * Checks outputs against the text that reaches a log or the host's reports. A bare output turns a
 * drawing call into one report, a context replays from a storage the nodes that belong to the
 * asked layer, and a clipped output passes primitives through the clipper of the view before its
 * own target sees them. Taking a log or the reports also empties them, so each check sees just
 * what came since the one before.
 */
#include "GraphUtil/Contexts/GClippedOutput.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestView.h"

namespace {

struct OutputTest : HostTest {
  // The ends lie on either side of x = 0, where RightHalf cuts: the line between them loses half,
  // a is dropped and b is kept.
  double const a[3] = {-1, 0, 0}, b[3] = {1, 0, 0};
};

TEST_F(OutputTest, WhatAnOutputCannotDrawIsReportedOnce) {
  GOutput output;
  std::string const report = "8 GraphUtil/GContext: Non implemented in GOutput.\n";
  // Two different operations give the same text, and since taking the reports empties them, the
  // second check proves one report for each call.
  output.drawLine(a, b, GOutput::getDefParams());
  EXPECT_EQ(host.takeReports(), report);
  output.drawOutline(Outline());
  EXPECT_EQ(host.takeReports(), report);
}

TEST_F(OutputTest, LayersOfAReplay) {
  // Each group of layers has a bit of its own, and 8 + 4 + 2 + 1 = 15 is the code for all of them.
  EXPECT_EQ(GRenderOutput::getSiftLayerCode(SL_AllKinds), 15);
  EXPECT_EQ(GRenderOutput::getSiftLayerCode(SL_FaceLines | SL_ModelDefault), 8);
  EXPECT_EQ(GRenderOutput::getSiftLayerCode(SL_PatternLines), 4);
  EXPECT_EQ(GRenderOutput::getSiftLayerCode(SL_CurveLines), 2);
  EXPECT_EQ(GRenderOutput::getSiftLayerCode(SL_Meshes), 1);

  GRenderNodeStorage storage;
  storage.append(GColorRenderNode(1));     // for all layers
  storage.append(GLineWidthRenderNode());  // for lines
  TestContext context;
  struct {
    SiftLayer layer;
    char const* drawn;
  } const cases[] = {
      {SL_Meshes, "drawColorNode\n"}, {SL_CurveLines, "drawColorNode\ndrawLineWidthNode\n"}, {SL_ModelDefault, ""}};
  for (auto const& c : cases) {
    // Both values are set apart from what the checks expect. The replay has to count both nodes
    // even when none is drawn, and has to leave the code at 15, not at the 2 given here.
    context.setNumEnt(0);
    context.setSiftLayerCode(2);
    context.drawStorage(&storage, c.layer);
    EXPECT_EQ(context.log.take(), c.drawn);
    EXPECT_EQ(context.getNumEnt(), 2);
    EXPECT_EQ(context.getSiftLayerCode(), 15);
  }
}

// Keeps what lies at x >= 0; for lines along x
struct RightHalf : ClipInterface {
  Owner<ClipInterface> clone() const override { return Owner<ClipInterface>(new RightHalf); }
  // The boundary belongs to the kept side: x = 0 is untouched.
  NodeClipStatus clipPoint(double const p[3]) const override { return p[0] < 0 ? Clip_Outside : Clip_Untouched; }
  // Adds one piece and answers Clip_Cut even if nothing was cut off. This holds for lines along
  // the x axis whose second end has x >= 0: from x = -1 to 1 the start moves to 0 and the end
  // stays. The range is copied as it is, which is why the log still says "at 0 1" after the cut.
  NodeClipStatus clipLine(double const p0[3], double const p1[3], double const* range, Arr<double[3]>* starts,
                          Arr<double[3]>* ends, Arr<double[2]>* ranges) const override {
    (*starts->extend())[0] = std::max(p0[0], 0.0);
    std::copy_n(p1, 3, *ends->extend());
    std::copy_n(range, 2, *ranges->extend());
    return Clip_Cut;
  }
  // This and the functions below change nothing, as the test draws just lines and points.
  NodeClipStatus clipPolyline(Arr<double[3]> const&, double const*, Arr<Arr<double[3]>>*, Arr<double[2]>*,
                              Arr<double[2]>*) const override {
    return Clip_Untouched;
  }
  NodeClipStatus clipPolygon(Arr<double[3]> const&, Arr<double[3]>*) const override { return Clip_Untouched; }
  NodeClipStatus clipPolymesh(FacetedTopology const&, Owner<FacetedTopology>*) const override { return Clip_Untouched; }
  NodeClipStatus checkNodeBox(Outline const&) const override { return Clip_Untouched; }
  void setClipPlanes(Arr<double[3]> const&) override {}
  Arr<double[3]> const& getClipPlanes() const override { return planes; }
  void pushClipPlanes(Trf const&) override {}
  void transformClipPlanes(Trf const&) override {}
  void popClipPlanes() override {}
  // Stays empty; getClipPlanes() returns a reference and needs something that lives as long as the
  // clipper.
  Arr<double[3]> planes;
};

TEST_F(OutputTest, ClippedOutputsOverOneViewReachTheirOwnTargets) {
  TestView view;
  PlainContext context(&view);
  PrimitiveLog first, second;
  GClippedOutput(&context, &first).drawLine(a, b, GOutput::getDefParams());  // no clipper yet
  EXPECT_EQ(first.take(), "line (-1, 0, 0) (1, 0, 0) at 0 1\n");

  view.setModelClipper(new GViewModelClipper({}, new RightHalf));
  // The clipper in the view is shared and holds one owner output at a time. This one is put in
  // first so that the last check can tell whether the drawings in between gave it back.
  GOutput owner;
  view.getModelClipperForWrite()->setOwnerOutput(&owner);
  // Both exist before either draws, so a target remembered from the latest construction would send
  // the line to the wrong log.
  GClippedOutput one(&context, &first), two(&context, &second);
  one.drawLine(a, b, GOutput::getDefParams());
  two.drawPoint(b);
  two.drawPoint(a);
  EXPECT_EQ(first.take(), "line (0, 0, 0) (1, 0, 0) at 0 1\n");
  EXPECT_EQ(second.take(), "point (1, 0, 0)\n");
  // Throws from the target, while the clipped output is in the middle of a drawing.
  struct Failing : GOutput {
    void drawPoint(double const*) override { throw std::bad_alloc(); }
  } failing;
  // It has to be b: a lies outside, would be clipped away and would not reach the target that
  // throws.
  EXPECT_THROW(GClippedOutput(&context, &failing).drawPoint(b), std::bad_alloc);
  EXPECT_EQ(view.getModelClipperForWrite()->getOwnerOutput(), &owner);
}

}
