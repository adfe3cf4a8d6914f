/*
 * Checks what a drawing context remembers and what it works out: viewport and pass records,
 * outputs, projection matrices, clip planes, the state of a DC, recordings and the stacks for
 * instances. Render nodes or setters change the context, and getters show the effect. The geometry
 * context belongs to the drawing context and gets its background colour and clip rectangle from
 * the viewport info set there. Recordings nest, so each opening needs its own closing.
 */
#include "GraphUtil/Contexts/GContextAuxInfoProvider.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GContextRender.h"
#include "GraphUtil/Contexts/GContextViewportPassInfo.h"
#include "GraphUtil/Materials/Material.h"
#include "platform/gdi/DeviceContext.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestView.h"

namespace {

struct ContextTest : HostTest {
  PlainContext context;
};

TEST_F(ContextTest, NewContextsKnowNothing) {
  EXPECT_FALSE(context.isViewportInfoValid());
  EXPECT_EQ(context.getGView(), nullptr);
  EXPECT_EQ(context.getViewportPassInfo(), nullptr);
  EXPECT_EQ(context.getTopContext(), &context);
  EXPECT_EQ(context.getOwnerContext(), nullptr);
  EXPECT_EQ(context.getCrNode(), nullptr);
  EXPECT_TRUE(context.getViewRect().IsRectEmpty());
  context.setViewRect(800, 600);
  EXPECT_EQ(context.getViewRect(), (CRect{0, 0, 800, 600}));
  context.setHilited(true);
  EXPECT_TRUE(context.getHilited() && !context.getPrehilited() && !context.getManipMode());
  // Both start at 5 to show that they are written. This context doesn't keep the range it was
  // given and answers with 0 to 1.
  double nearDepth = 5, farDepth = 5;
  context.setDepthRange(2, 3);
  context.getDepthRange(&nearDepth, &farDepth);
  EXPECT_EQ(nearDepth, 0);
  EXPECT_EQ(farDepth, 1);
  EXPECT_FALSE(context.storeState());
}

TEST_F(ContextTest, ViewportsAndPassesStayUntilTheNext) {
  RefPtr<GContextViewportInfo> viewport(new GContextViewportInfo);
  RefPtr<GContextViewportPassInfo> pass(new GContextViewportPassInfo);
  TestView view;
  viewport->setGView(&view);
  context.drawRenderNode(GViewportRenderNode(viewport.get()));
  context.drawRenderNode(GViewportPassRenderNode(pass.get()));
  EXPECT_EQ(context.getGView(), &view);
  EXPECT_EQ(context.getViewportPassInfo(), pass.get());
  // The end nodes don't clear anything: the viewport can still be asked for after it has ended.
  context.drawRenderNode(GViewportPassEndRenderNode());
  context.drawRenderNode(GViewportEndRenderNode());
  EXPECT_EQ(&context.getViewportInfo(), viewport.get());

  GContextViewportInfo other;
  other.setGroundHeight(2);
  // The context still holds the record of the test and writes the new values into it, so everyone
  // who shares that record sees them. A context without a record, like the fresh one below, has to
  // get one first.
  context.setViewportInfo(other);  // into the shared record
  EXPECT_EQ(viewport->getGroundHeight(), 2);
  PlainContext fresh;
  fresh.setViewportInfo(other);
  EXPECT_EQ(fresh.getViewportInfo().getGroundHeight(), 2);
}

TEST_F(ContextTest, OutputsEndWithTheViewport) {
  // Writes its letter when it is destroyed, so the log shows the order. Capitals stand for the
  // clipped outputs.
  struct Output : GOutput {
    Output(std::string* log, char name) : log(log), name(name) {}
    ~Output() override { *log += name; }
    std::string* log;
    char name;
  };
  struct Context : PlainContext {
    explicit Context(std::string* log) {
      m_output = new Output(log, 'a');
      m_clippedOutput = new Output(log, 'A');
      m_solidOutput = new Output(log, 'b');
      m_clippedSolidOutput = new Output(log, 'B');
    }
  };
  std::string ended;
  {
    Context context(&ended);
    context.drawViewportNodeEnd(GViewportRenderNode(nullptr));
    EXPECT_EQ(ended, "BbAa");  // a clipped output before the one that it clips for
  }
  // The destructor of the context must not delete again what the end of the viewport has deleted.
  EXPECT_EQ(ended, "BbAa");
  { Context context(&ended); }
  // Without an end of the viewport, the destructor deletes the outputs, in the same order.
  EXPECT_EQ(ended, "BbAaBbAa");
}

TEST_F(ContextTest, ParallelProjectionAndBack) {
  double const lo[2] = {-1, -2}, hi[2] = {3, 4};
  Trf4 matrix;
  context.createProjectMatrix(lo, hi, 5, 15, &matrix);
  double l[2], h[2], n, f;
  context.getFrustumFromProjectMatrix(&matrix, l, h, &n, &f);
  EXPECT_DOUBLE_EQ(l[0], -1);
  EXPECT_DOUBLE_EQ(l[1], -2);
  EXPECT_DOUBLE_EQ(h[0], 3);
  EXPECT_DOUBLE_EQ(h[1], 4);
  EXPECT_DOUBLE_EQ(n, 5);
  EXPECT_DOUBLE_EQ(f, 15);
  // Results that aren't wanted may be null.
  context.getFrustumFromProjectMatrix(&matrix, nullptr, nullptr, nullptr, nullptr);
  // Width, height and depth are all zero here. The scale in x is 2 / width, and 2e9 means that
  // 1e-9 stands in for the empty width, so nothing is divided by zero.
  context.createProjectMatrix(lo, lo, 5, 5, &matrix);
  EXPECT_DOUBLE_EQ(matrix.m[0][0], 2e9);
}

TEST_F(ContextTest, PlanesRoundWhatIsVisible) {
  double const lo[2] = {0, 0}, hi[2] = {4, 2};
  Trf4 projection;
  context.createProjectMatrix(lo, hi, 1, 11, &projection);
  Arr<double[3]> planes;
  // The planes come back in model coordinates: x from 10 to 14, y from 0 to 2 and z from -1 to
  // -11, since the view looks along -z.
  context.calculateViewPlanes(Trf(XYZ(-10, 0, 0)), projection, planes);  // the model lies 10 to the right
  ASSERT_EQ(planes.size(), 12);
  XYZ const inside(12, 1, -6),
      outside[] = {{9, 1, -6}, {15, 1, -6}, {12, -1, -6}, {12, 3, -6}, {12, 1, 0}, {12, 1, -12}};
  // The array holds pairs, a point on the plane and then its normal, which points inwards. A
  // negative product therefore means outside, and each point in the list above is beyond just one
  // plane.
  auto const numPlanesBehind = [&planes](XYZ const& p) {
    int count = 0;
    for (int i = 0; i < 12; i += 2) count += (p - XYZ(planes[i])).dot(XYZ(planes[i + 1])) < 0;
    return count;
  };
  EXPECT_EQ(numPlanesBehind(inside), 0);
  for (XYZ const& p : outside) EXPECT_EQ(numPlanesBehind(p), 1);

  // The first row is all zeros, so x has no influence and no left or right plane can be derived.
  // The third pair then falls back to the origin and the x axis.
  double const flat[16] = {0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
  projection.setMatrix(flat);
  context.calculateViewPlanes(Trf(), projection, planes);
  EXPECT_EQ(XYZ(planes[4]), XYZ());
  EXPECT_EQ(XYZ(planes[5]), XYZ(1, 0, 0));
}

TEST_F(ContextTest, KeepsOneStateOfTheDeviceContext) {
  struct Context : PlainContext {
    CDC dc;
    CDC* getDC() override { return &dc; }
    using GContext::popDC;
    using GContext::pushDC;
  } context;
  XFORM const flip{1, 0, 0, -1, 0, 0};
  context.pushDC();
  context.dc.SetWorldTransform(flip);
  context.dc.SetViewportOrg({5, 6});
  // The second push comes before any pop, and the pop has to bring back what was set at that
  // moment, the flip and the origin (5, 6).
  context.pushDC();
  context.dc.SetWorldTransform({});
  context.dc.SetViewportOrg({});
  context.popDC();
  EXPECT_EQ(context.dc.GetWorldTransform(), flip);
  EXPECT_EQ(context.dc.GetViewportOrg(), (CPoint{5, 6}));
}

TEST_F(ContextTest, MaterialsAndProvider) {
  Material glass;
  glass.setTransparency(0.5f);
  EXPECT_EQ(context.getMaterialTransparency(GMaterialRenderNode(&glass, ElementId(1), 0, nullptr)), 0.5f);
  EXPECT_EQ(context.getMaterialTransparency(GMaterialRenderNode()), 0);

  GContextAuxInfoProvider provider;
  CDC dc;
  GContext::setAuxInfoProvider(&provider, &dc);
  EXPECT_EQ(GContext::getAuxInfoProvider()->getDC(), &dc);
  // The provider is kept for the whole class, not for one context, so it must be taken out before
  // the local object goes.
  GContext::setAuxInfoProvider(nullptr, nullptr);
  EXPECT_EQ(GContext::getAuxInfoProvider(), nullptr);
}

TEST_F(ContextTest, RecordingsBeginWithTheAttributes) {
  GGeomContext& state = *context.getGeomContext();
  context.drawColorNode(GColorRenderNode(0xFF));
  context.setSiftLayerCode(2);
  // An opened recording sets the code to 15 and keeps the old one for its closing. The codes go 2,
  // 15, 4, 15 and then back to 4 and 2.
  state.openSaveStorage(&context);
  EXPECT_EQ(context.getSiftLayerCode(), 15);
  context.setSiftLayerCode(4);
  state.openSaveStorage(&context);
  state.closeSaveStorage(&context);
  EXPECT_EQ(context.getSiftLayerCode(), 4);
  EXPECT_TRUE(state.getSaving());
  Owner<GRenderNodeStorage> const storage = state.closeSaveStorage(&context);
  EXPECT_EQ(context.getSiftLayerCode(), 2);
  EXPECT_FALSE(state.getSaving());

  std::string kinds;
  // Nothing was drawn while recording, so only the attributes written at the opening are found.
  // Those of the inner recording don't get into the outer one.
  ConstGRenderNodeIterator nodes(*storage);
  while (GRenderNode const* node = nodes.next()) kinds += GRenderNode::getName(node->getType()).toUtf8() + " ";
  EXPECT_EQ(
      kinds,
      "RNT_ZBufferAttr RNT_Color RNT_LineWidth RNT_LinePattern RNT_Material RNT_CommAttr RNT_Clipping RNT_Style ");

  EXPECT_FALSE(state.closeSaveStorage(&context));
  EXPECT_NE(host.takeReports().find("No recording is open."), std::string::npos);
}

TEST_F(ContextTest, GeometryContextStacks) {
  GGeomContext& state = *context.getGeomContext();
  EXPECT_EQ(state.getLastInstanceNum(), -1);
  state.pushMirrorAndInstanceNum(true, 7);
  EXPECT_EQ(state.getLastInstanceNum(), 7);
  EXPECT_EQ(state.getInstanceNesting(), 1);
  // The pop returns the mirror flag that was pushed.
  EXPECT_TRUE(state.popMirrorAndInstanceNum());
  EXPECT_EQ(state.getInstanceNesting(), 0);
  EXPECT_EQ(state.getInstanceTrfData(), nullptr);
  EXPECT_EQ(state.getSilhouettesDrawInfo(), nullptr);
  EXPECT_EQ(state.getLod().getWord(), 0x11000001u);

  GContextCanvasInfo canvas(nullptr, 800, 600, {0, 0, 800, 600});
  canvas.setBkColor(0xABCDEF);
  // There is no canvas yet to take a colour from.
  EXPECT_EQ(state.getBkColor(), 0u);
  context.setViewportInfo(GContextViewportInfo(&canvas, {10, 20, 110, 220}, nullptr));
  EXPECT_EQ(state.getBkColor(), 0xABCDEFu);
  Outline2d rect;
  state.getPageClipRect(&rect);
  // The page has y pointing up, so the bottom of the viewport at 220 becomes the lowest y, -220.
  EXPECT_EQ(rect.yMin, -220);
}

}
