/*
 * These tests drive a GDI drawing context with render nodes and compare what reaches the device,
 * as text from a DeviceCallRecord or as state read back from the CDC. GdiContext draws through a
 * Sheet whose viewport is already open, so its tests can compare the calls of a single node
 * exactly. GdiViewport owns its device and opens and closes viewports itself through begin() and
 * end(), which must come in pairs unless a test ends the draw by hand. Complaints of the context
 * go to the host, where takeReports() fetches them.
 */
#include "GraphUtil/Contexts/GClippedOutput.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/Gdi/GOutputGdi.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/DeviceCallRecord.h"
#include "platform/gdi/Window.h"
#include "tests/GraphUtil/Contexts/Gdi/Sheet.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"
#include <optional>

namespace {

// Each call ends with a newline, so an expected string fixes the order of calls as well as their
// text, and a search for "\nName(1)\n" can't match a part of a longer call.
std::string takeCalls(gfx::DeviceCallRecord& record) {
  std::string calls;
  for (std::string const& call : record.take()) calls += call + "\n";
  return calls;
}

class GdiContext : public HostTest {
protected:
  // The record lives only for this one node. What was sent to the device earlier isn't in the
  // result, so an empty string means that this node itself caused no call.
  std::string draw(GRenderNode const& node) {
    gfx::DeviceCallRecord record;
    sheet.context.drawRenderNode(node);
    return takeCalls(record);
  }
  // The line lies at y = -4 but is expected at -3 in the device calls: y comes out one unit
  // higher, while x stays as it is.
  std::string drawLine() { return draw(GRawLineRenderNode(XYZ(3, -4, 0).data(), XYZ(9, -4, 0).data())); }
  Sheet sheet;
};

// Text color, background and raster operation go out when the node itself is drawn, whereas a pen
// waits for the first line that needs it. Only a value that differs from the current one causes a
// call, so the order of the steps matters here: each expectation builds on the state left by the
// one before.
TEST_F(GdiContext, TellsTheDeviceAtOnceWhatIsNewAboutTexts) {
  GCommAttrRenderNode node;
  node.setBackgroundColor(0xFFFFFF);  // the canvas's, since the viewport began
  EXPECT_EQ(draw(node), "");
  node.setTextColor(5);
  EXPECT_EQ(draw(node), "SetTextColor(5)\n");
  node.setRasterOperation(GRasterOperation_Mask);
  node.setBackgroundMode(BackgroundMode_Transparent);
  EXPECT_EQ(draw(node), "SetROP2(9)\nSetBkMode(1)\n");
  node.setRasterOperation(GRasterOperation_Xor);
  node.setBackgroundMode(GBackgroundMode(2));  // means nothing
  EXPECT_EQ(draw(node), "SetROP2(10)\n");
  node.setRasterOperation(GRasterOperation(7));
  EXPECT_EQ(draw(node) + draw(node), "");  // reported once: from then on it is the current one
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextStdGdi: Unsupported raster operation.\n");
  // The current node takes over even the values the device was never told, the unsupported
  // operation and the meaningless mode. That is why drawing the same node again finds no
  // difference and stays quiet.
  EXPECT_TRUE(sheet.context.getCommAttrNode().equals(node));
}

// A pen is selected when a line is drawn and its look differs from the last one. The color node
// with 200 as second argument changes nothing in the pen, so the line after it brings no
// SelectPen; 0x80FF does, and shows up as 33023.
TEST_F(GdiContext, MakesOnePenForLinesThatLookTheSame) {
  std::string const line = "MoveTo(3, -3)\nLineTo(9, -3)\n";
  EXPECT_EQ(drawLine(), "SelectPen(0, 0)\n" + line);
  EXPECT_EQ(drawLine(), line);
  EXPECT_EQ(draw(GColorRenderNode(0, 200)), "");
  EXPECT_EQ(drawLine(), line);
  EXPECT_EQ(draw(GColorRenderNode(0x80FF)), "");
  EXPECT_EQ(drawLine(), "SelectPen(0, 33023)\n" + line);

  // A pen is written as width, color, then dash and gap lengths in turn. The width is cut to a
  // whole number, 2.9 to 2, but a patterned pen is 1 wide whatever was asked. The pattern is read
  // from its highest bit, and a dash followed by a gap gives one unit to that gap: 0xF0F0 has runs
  // of 4, 4, 4, 4 and becomes 3, 5, 3, 5. 0x0FFF starts with a gap, hence the dash of 0, and its
  // last dash keeps all 12 because no gap follows.
  struct Case {
    float width;
    std::uint16_t pattern;
    std::string pen;
  } const cases[] = {
      {2.9f, 0, "2, 255"},
      {2.9f, 0xF0F0, "1, 255, 3, 5, 3, 5"},
      {0, 0xFFFF, "1, 255, 16, 0"},
      {0, 0x0FFF, "1, 255, 0, 4, 12, 0"},
      {0, 0xCCCC, "1, 255, 1, 3, 1, 3, 1, 3, 1, 3"},
      {0, 0xAAAA, "1, 255, 0, 2, 0, 2, 0, 2, 0, 2, 0, 2, 0, 2, 0, 2, 0, 2"},
      {0, 0x1000, "1, 255, 0, 3, 0, 13"},
  };
  // This gives the 255 in each expected pen.
  draw(GColorRenderNode(0x0000FF));
  for (Case const& c : cases) {
    draw(GLineWidthRenderNode(c.width, true, false, false));
    draw(GLinePatternRenderNode(ElementId(), {}, c.pattern));
    EXPECT_EQ(drawLine(), "SelectPen(" + c.pen + ")\n" + line) << c.pattern;
  }
  // The last case left 0x1000 behind, so a pen has to be selected here. Read bit by bit, 0x5555
  // would begin with a gap and end with a dash, yet the pen must be the one of 0xAAAA.
  draw(GLinePatternRenderNode(ElementId(), {}, 0x5555));  // the same dots as 0xAAAA
  EXPECT_EQ(drawLine(), "SelectPen(" + cases[5].pen + ")\n" + line);
}

// The width is converted only on its way to the pen. With 4 / scale in the model, the node read
// back still holds that quotient, while the pen gets quotient * scale = 4.
TEST_F(GdiContext, KeepsTheModelsLineWidthBesideThatOnThePage) {
  SheetView view(3);
  sheet.viewport->setGView(&view);
  double const inModel = 4 / view.projToPageScale();
  draw(GLineWidthRenderNode(float(inModel)));
  EXPECT_EQ(sheet.context.getLineWidthNode().getLineWidth(), float(inModel));
  EXPECT_EQ(drawLine().substr(0, 15), "SelectPen(4, 0)");
}

// Each attribute first gets a value other than its default, since comparing with a default node
// would otherwise prove nothing about reset().
TEST_F(GdiContext, StartsEachDrawWithNewAttributes) {
  GLineWidthRenderNode thin(7, false, true, true);
  thin.setGlobalThin(true);
  thin.setRoundLinesEnd(false);
  draw(thin);
  draw(GLinePatternRenderNode(ElementId(7), {1, 2}, 0xF0F0, true));
  GStyleRenderNode style;
  style.setHiddenViewDisplayType(StructHiddenViewDisplayType(2));
  draw(style);
  EXPECT_EQ(sheet.context.getLinePatternNode().getLinePatternSegments(), (Arr<double>{1, 2}));
  sheet.context.reset();
  EXPECT_TRUE(sheet.context.getLineWidthNode().compare(GLineWidthRenderNode()));
  EXPECT_TRUE(sheet.context.getLinePatternNode().compare(GLinePatternRenderNode()));
  // The segments are asked for on their own, so this check doesn't depend on whether compare()
  // looks at them.
  EXPECT_TRUE(sheet.context.getLinePatternNode().getLinePatternSegments().empty());
  EXPECT_TRUE(sheet.context.getStyleNode().compare(GStyleRenderNode()));
  EXPECT_EQ(drawLine(), "SelectPen(0, 0)\nMoveTo(3, -3)\nLineTo(9, -3)\n");
}

// The context remembers its pen and skips selecting it again, as the second line shows. That
// memory is worthless once someone else has selected an object into the same device, so the next
// line must begin with SelectPen.
TEST_F(GdiContext, DrawsWithItsOwnPenAlsoAfterTheApplicationSelectedOne) {
  std::string const first = drawLine(), same = drawLine();
  EXPECT_EQ(same.find("SelectPen"), std::string::npos);
  CPen pen(5, 0x123456);
  sheet.context.getDC()->SelectObject(&pen);
  EXPECT_EQ(drawLine().find("SelectPen"), 0u);
}

// Transform, origin, clip region and pen are all set to unusual values beforehand, so that
// anything the context fails to put back is noticed. The device is declared after the bitmap and
// the pens and therefore goes away before them.
TEST_F(GdiContext, PutsTheApplicationsDeviceBackAsItWas) {
  CBitmap bitmap;
  bitmap.CreateDIBSection(20, 20, 32);
  XFORM const doubled{2, 0, 0, 2, 0, 0};
  CPen pen(5, 0x123456), other;
  CDC dc;
  dc.SelectObject(&bitmap);
  dc.SelectObject(&pen);
  dc.SetWorldTransform(doubled);
  dc.SetViewportOrg({7, 8});
  dc.SelectClipRgn(CRgn(CRect{1, 2, 10, 12}));
  // In the second round the context is destroyed with two drawBegin() and a viewport still open,
  // so its destructor alone has to restore the device.
  for (bool const isFinished : {true, false}) {  // or left by an exception
    {
      GContextStdGdi context(&dc);
      EXPECT_EQ(context.getContextType(), ContextType_DeviceContext);
      context.drawEnd();  // one too many does nothing
      context.drawBegin();
      context.drawBegin();
      context.drawRenderNode(GViewportRenderNode(sheet.viewport.get()));
      context.drawRenderNode(GRawLineRenderNode(XYZ(1, -1, 0).data(), XYZ(5, -5, 0).data()));
      // While the viewport is open the context works with its own transform, which turns y
      // upwards, and not with the doubling one.
      EXPECT_EQ(dc.GetWorldTransform(), (XFORM{1, 0, 0, -1, 0, 0}));
      if (isFinished) {
        gfx::DeviceCallRecord record;
        context.drawEnd();  // the inner one
        // Draws nest: ending the inner one sends nothing, and the device is restored only when the
        // outer one ends.
        EXPECT_EQ(takeCalls(record), "");
        context.drawRenderNode(GViewportEndRenderNode());
        context.drawEnd();
      }
    }
    EXPECT_EQ(dc.GetWorldTransform(), doubled);
    EXPECT_EQ(dc.GetViewportOrg(), (CPoint{7, 8}));
    EXPECT_EQ(dc.GetClipRgn().GetRgnBox(), (CRect{1, 2, 10, 12}));
    // SelectObject returns the object selected before, which is how the test learns that the
    // application's pen is back. The next line selects it again for the second round.
    EXPECT_EQ(dc.SelectObject(&other), &pen);
    dc.SelectObject(&pen);
  }
}

TEST_F(GdiContext, DrawsIntoWindowsAndImages) {
  CWnd window(20, 20);
  ARasterImage image(20, 20);
  GContextStdGdi intoWindow(&window), intoImage(&image);
  EXPECT_EQ(intoWindow.getContextType(), ContextType_Window);
  EXPECT_EQ(intoImage.getContextType(), ContextType_Image);
  for (GContextStdGdi* context : {&intoWindow, &intoImage}) {
    context->drawBegin();
    context->clearBackground({0, 0, 20, 20}, 0xFFFFFF);
    context->clearBackground({10, 5, 15, 8}, 0);
    context->drawEnd();
    context->clearBackground({0, 0, 20, 20}, 0xFF);  // an image is only there between the two
  }
  // The last call cleared the window with 0xFF, which is red as a COLORREF and 0xFF0000 in the
  // stored pixel. The same call, after drawEnd(), must not reach the image.
  EXPECT_EQ(window.picture.pixel(0, 0), 0xFF0000u);
  CBitmap const& drawn = *image.getBitmap();
  int ink = 0;
  for (int y = 0; y < 20; ++y)
    for (int x = 0; x < 20; ++x) ink += drawn.pixel(x, y) == 0;
  // Right and bottom edges are exclusive: {10, 5, 15, 8} covers 5 * 3 = 15 pixels, from (10, 5) to
  // (14, 7).
  EXPECT_EQ(ink, 15);
  EXPECT_EQ(drawn.pixel(10, 5), 0u);
  EXPECT_EQ(drawn.pixel(14, 7), 0u);
}

// One context has a viewport but no device, the other a device but no viewport. Both get the same
// nodes and direct output calls, and must come through them quietly.
TEST_F(GdiContext, SurvivesMissingDevicesAndViews) {
  GContextStdGdi nowhere(static_cast<CDC*>(nullptr));
  EXPECT_NE(host.takeReports().find("GraphUtil/GContextStdGdi"), std::string::npos);
  ARasterImage image(20, 20);
  GContextStdGdi withoutView(&image);
  for (GContextStdGdi* context : {&nowhere, &withoutView}) {
    context->drawBegin();
    bool const hasView = context == &nowhere;
    if (hasView) context->drawRenderNode(GViewportRenderNode(sheet.viewport.get()));
    GArc const circle(XYZ(10, -10, 0).data(), XYZ(0, 0, 1).data(), XYZ(1, 0, 0).data(), 5, -1);
    context->drawRenderNode(GCommAttrRenderNode(GCommAttrRenderNode(), 5));
    context->drawRenderNode(GLineWidthRenderNode(5));
    context->drawRenderNode(GArcRenderNode(&circle));
    context->drawRenderNode(GRawLineRenderNode(XYZ(0, 0, 0).data(), XYZ(9, -9, 0).data()));
    context->output()->drawLine(XYZ(0, 0, 0).data(), XYZ(9, -9, 0).data(), nullptr);
    context->clearBackground({0, 0, 1, 1}, 0);
    if (hasView) context->drawRenderNode(GViewportEndRenderNode());
    context->drawEnd();
  }
  EXPECT_FALSE(withoutView.storeState());
  // The comparison is exact, so it also shows that nothing in the loop above was reported. The
  // report about the null device was already taken after construction.
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextStdGdi: storeState in not implemented for this context yet.\n");
}

// Clipping swaps what output() and solidOutput() return. A pointer kept from before doesn't follow
// the switch, so callers have to ask again after a clipping node; once clipping is off, the very
// same plain objects come back.
TEST_F(GdiContext, HandsOutAClippedOutputWhileTheModelIsClipped) {
  GOutput* const plain = sheet.context.output();
  GOutput* const solid = sheet.context.solidOutput();
  EXPECT_TRUE(dynamic_cast<GOutputGdi*>(plain));
  EXPECT_TRUE(dynamic_cast<GSolidOutputGdi*>(solid));
  GClippingRenderNode clipping;
  clipping.setModelClipping(true);
  draw(clipping);
  EXPECT_TRUE(dynamic_cast<GClippedOutput*>(sheet.context.output()));
  EXPECT_TRUE(dynamic_cast<GClippedOutput*>(sheet.context.solidOutput()));
  draw(GClippingRenderNode());
  EXPECT_EQ(sheet.context.output(), plain);
  EXPECT_EQ(sheet.context.solidOutput(), solid);
}

TEST_F(GdiContext, AsksGeometryForTheViewsLevelOfDetail) {
  drawLine();
  GLod const lod = sheet.context.getGeomContext()->getLod();
  // The bits in 0xF00000 are left out of the comparison. The debug mode below may clear 0x4000000
  // only, which turns 0x15000001 into 0x11000001.
  EXPECT_EQ(lod.getWord() & ~0xF00000u, 0x15000001u);
  DebugModes::DontUseLODInGDI.set(true);
  drawLine();
  EXPECT_EQ(sheet.context.getGeomContext()->getLod().getWord(), lod.getWord() & ~0x4000000u);
}

// Viewports

class GdiViewport : public HostTest {
protected:
  GdiViewport() : dc(), context(&dc) {
    bitmap.CreateDIBSection(200, 200, 32);
    dc.SelectObject(&bitmap);
  }
  // Opens a draw and a viewport, leaves both open and returns the box of the clip region in force
  // at that moment. The box is empty both without a region and with an empty one, so tests that
  // care also look at GetClipRgn() itself.
  CRect begin(CRect const& clip, ViewDisplayMgr const* display = nullptr, Arr<UV> const& cropRegion = {}) {
    viewport = new GContextViewportInfo(&canvas, clip, &view);
    viewport->setViewDisplayMgr(display);
    viewport->setNonRectCropRegion(cropRegion);
    context.drawBegin();
    context.drawRenderNode(GViewportRenderNode(viewport.get()));
    return dc.GetClipRgn().GetRgnBox();
  }
  void end() {
    context.drawRenderNode(GViewportEndRenderNode());
    context.drawEnd();
  }
  CRect getClip(CRect const& clip, ViewDisplayMgr const* display, Arr<UV> const& cropRegion) {
    CRect const result = begin(clip, display, cropRegion);
    end();
    return result;
  }
  // The order of these members matters. The context is built last and destroyed first, while the
  // device and the viewport it was given still exist; the bitmap outlives the device it is
  // selected into.
  CBitmap bitmap;
  CPreviewDC dc;
  SheetView view;
  GContextCanvasInfo canvas{nullptr, 200, 200, {0, 0, 200, 200}};
  RefPtr<GContextViewportInfo> viewport;
  GContextStdGdi context;
};

// Two degenerate rectangles are kept apart: a point sets no region at all, while one without width
// sets an empty region that hides everything.
TEST_F(GdiViewport, ClipsTheDeviceToItsRectangle) {
  EXPECT_EQ(begin({10, 20, 110, 70}), (CRect{10, 20, 110, 70}));
  end();
  EXPECT_FALSE(dc.GetClipRgn());
  EXPECT_EQ(begin({30, 30, 30, 30}), CRect());  // a point clips nothing
  EXPECT_FALSE(dc.GetClipRgn());
  end();
  begin({30, 30, 30, 50});  // a rectangle without width lets nothing through
  EXPECT_TRUE(dc.GetClipRgn() && dc.GetClipRgn().isEmpty());
  end();
  // A region the application had already set is intersected with the viewport's: left is max(10,
  // 50) = 50, bottom is min(70, 30) = 30. Afterwards the application's region is back.
  dc.SelectClipRgn(CRgn(CRect{50, 0, 200, 30}));
  EXPECT_EQ(begin({10, 20, 110, 70}), (CRect{50, 20, 110, 30}));
  end();
  EXPECT_EQ(dc.GetClipRgn().GetRgnBox(), (CRect{50, 0, 200, 30}));
}

// drawEnd() runs while allocation fails, with the viewport still open, and the old clip region
// must return all the same. The optional ends the failure before the checks, which can then
// allocate again.
TEST_F(GdiViewport, EndsWithoutMemory) {
  dc.SelectClipRgn(CRgn(CRect{50, 0, 200, 30}));
  begin({10, 20, 110, 70});
  std::optional<gfx::FailingAllocation> failing(std::in_place, 1, true);
  context.drawEnd();
  failing.reset();
  EXPECT_EQ(dc.GetClipRgn().GetRgnBox(), (CRect{50, 0, 200, 30}));
}

TEST_F(GdiViewport, BringsTheCanvassColorAndHoles) {
  canvas.setBkColor(0x445566);
  gfx::DeviceCallRecord record;
  begin({10, 20, 110, 70});
  EXPECT_EQ(context.getCommAttrNode().getBackgroundColor(), 0x445566u);
  std::string const calls = takeCalls(record);
  // A new viewport sends these four attributes whatever the device had. 4478310 is 0x445566, the
  // canvas's color.
  EXPECT_NE(calls.find("SetROP2(13)\nSetBkColor(4478310)\nSetTextColor(0)\nSetBkMode(2)\n"), std::string::npos)
      << calls;
  EXPECT_TRUE(calls.ends_with("\nSetPolyFillMode(1)\n")) << calls;  // whatever the application had
  end();
}

// Ending a viewport drops its attributes, here the red color. A node drawn between two viewports
// counts for the following one and must survive its start.
TEST_F(GdiViewport, LeavesNoAttributesToTheNext) {
  begin({10, 20, 110, 70});
  context.drawRenderNode(GColorRenderNode(0x0000FF));
  context.drawRenderNode(GViewportEndRenderNode());
  GClippingRenderNode clipping;
  clipping.setModelClipping(true);
  context.drawRenderNode(clipping);  // this is meant for it
  context.drawRenderNode(GViewportRenderNode(viewport.get()));
  EXPECT_EQ(context.getColorNode().getColorRGBA(), 0u);
  EXPECT_TRUE(context.getClippingNode().getModelClipping());
  end();
}

// Either direction of the region gives the same polygon: the counter-clockwise triangle is sent in
// reverse. Fractions are cut and y moves up by one, so (10.7, -20.2) becomes (10, -19). Fill mode
// 2 serves the path only, and 1 is set again afterwards.
TEST_F(GdiViewport, ClipsWireframesToTheCropRegion) {
  Arr<UV> const triangle{{10.7, -20.2}, {10.7, -120}, {110, -120}};  // counter-clockwise
  Arr<UV> const clockwise{triangle[2], triangle[1], triangle[0]};
  ViewDisplayMgr wireframe, shaded;
  shaded.setDisplayStyle(DisplayStyle::Shading);
  CRect const all{0, 0, 200, 200}, cropped{10, 20, 109, 119};
  for (auto const& region : {triangle, clockwise}) {
    gfx::DeviceCallRecord record;
    EXPECT_EQ(begin(all, &wireframe, region), cropped);
    EXPECT_NE(takeCalls(record).find("BeginPath()\nSetPolyFillMode(2)\nPolyPolygon(110, -119, 10, -119, 10, "
                                     "-19)\nEndPath()\nSelectClipPath()\nSetPolyFillMode(1)\n"),
              std::string::npos);
    end();
    EXPECT_FALSE(dc.GetClipRgn());
  }
  // The region is ignored in a shaded view, without a display manager, and with fewer than three
  // points.
  EXPECT_EQ(getClip(all, &shaded, triangle), all);
  EXPECT_EQ(getClip(all, nullptr, triangle), all);
  EXPECT_EQ(getClip(all, &wireframe, {triangle[0], triangle[1]}), all);
  dc.SetViewportOrg({30, 40});  // both move with the device's origin
  // The origin is added to the box found before: 10 + 30 = 40 and 20 + 40 = 60. The viewport is
  // 160 by 150 so that it still fits on the bitmap of 200 when moved.
  EXPECT_EQ(getClip({0, 0, 160, 150}, &wireframe, triangle), (CRect{40, 60, 139, 159}));
  DebugModes::GfxDontDrawNRCRinStdGdi.set(true);
  EXPECT_EQ(getClip({0, 0, 160, 150}, &wireframe, triangle), (CRect{30, 40, 190, 190}));
}

TEST_F(GdiViewport, AsksForAPreviewsDevice) {
  canvas.setPrintMode(PrintMode_Preview);
  // In preview mode the clip box lies one unit lower than the rectangle asked for, 21 to 71
  // instead of 20 to 70.
  EXPECT_EQ(begin({10, 20, 110, 70}), (CRect{10, 21, 110, 71}));
  end();
  Sheet sheet;
  sheet.canvas.setPrintMode(PrintMode_Preview);
  sheet.context.drawRenderNode(GViewportRenderNode(sheet.viewport.get()));
  EXPECT_NE(host.takeReports().find("GraphUtil/GContextStdGdi"), std::string::npos);
}

}
