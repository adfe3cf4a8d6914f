/*
 * Records commands in a storage and checks both what is written and what a replay makes of it. The
 * recorder starts from the drawer's attributes, holds them back until the first geometry, and from
 * then on writes an attribute when it changes. Around parts that a replay may skip it repeats all
 * that is in force, so that skipping loses nothing. Two tests compare replays with direct drawing
 * or expected text, through a context that logs each primitive along with its attributes. The rest
 * cover resets and the questions and calls that a recorder answers or refuses.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Tree/GGroup.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "tests/GraphUtil/Contexts/Recording/RecordedKinds.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"

namespace {

// Without this, combined flags would be plain integers, which don't convert back to the
// enumeration.
GCacheAttributeType operator|(GCacheAttributeType a, GCacheAttributeType b) {
  return GCacheAttributeType(int(a) | int(b));
}

class ContextStorageTest : public HostTest {
protected:
  // What becomes of commands, as names
  template<class... Nodes> std::string record(GCacheAttributeType attributes, Nodes const&... nodes) {
    // Declared before the recorder, so it outlives it. The names are read while the recorder still
    // exists: a recording is complete without any closing step.
    GRenderNodeStorage storage;
    GContextStorage recorder(&drawer, &storage, attributes);
    (recorder.drawRenderNode(nodes), ...);
    return recordedKinds(storage);
  }
  // Later members refer to earlier ones: the context and drawer to the view, the instance to its
  // info and the node to the instance.
  TestView view;
  PlainContext context{&view};
  TestDrawer drawer{&view, &context};
  GRawLineRenderNode const line{XYZ(0, 0, 0).data(), XYZ(1, 0, 0).data()};
  GColorRenderNode const black{0}, red{0xFF}, blue{0xFF0000};
  GLineWidthRenderNode const wide{2.f};
  TestInstInfo info;
  GInstance instance{&info};
  GInstanceRenderNode const instanceBegin{&instance, nullptr, false};
  GGroup group;
};

TEST_F(ContextStorageTest, WritesAttributesWhereTheyChange) {
  // In the first case blue replaces red before any geometry, so a single colour is written; the
  // second blue changes nothing, and red then does.
  GCacheAttributeType const two = CacheAttr_Color | CacheAttr_LineWidth;
  // All in force come before the first geometry; then only what changes
  EXPECT_EQ(record(two, red, wide, blue, line, line, blue, red, line), "Color LineWidth RawLine RawLine Color RawLine");
  // Attributes that weren't asked for are dropped, even when they change.
  EXPECT_EQ(record(GCacheAttributeType(0), red, line, wide, line), "RawLine RawLine");
  // A group isn't geometry, so the attributes sent before it are not written at all.
  EXPECT_EQ(record(two, red, wide, GGroupRenderNode(&group), GGroupEndRenderNode()), "Group GroupEnd");
  EXPECT_EQ(record(CacheAttr_Default, line),
            "ZBufferAttr Color LineWidth LinePattern Material CommAttr Clipping RawLine");
  // Transforms say nothing by themselves, and are written every time
  EXPECT_EQ(record(CacheAttr_Color, GMatrixRenderNode(), line, GMatrixRenderNode(), GMatrixRenderNode()),
            "Color RawLine Matrix Matrix");
  // Flags make another line, but no other colour
  GColorRenderNode sameBlack;
  sameBlack.setDoubleSided(true);
  GLineWidthRenderNode thick(wide);
  // Once geometry has been written, a change goes out at once; the second LineWidth appears
  // although no line follows it.
  thick.setThick(true);
  EXPECT_EQ(record(two, wide, line, sameBlack, thick), "Color LineWidth RawLine LineWidth");
  // What may be left out by a replay is followed by everything in force
  GVisiRenderNode const visi(&group, XYZ().data(), SL_Detail);
  // Each begin and end is followed by colour and width. Red is then written as a change of its
  // own, and the end repeats it for replays that skipped the inside.
  EXPECT_EQ(record(two, instanceBegin, red, line, GInstanceEndRenderNode(), visi, GVisiEndRenderNode()),
            "Instance Color LineWidth Color RawLine InstanceEnd Color LineWidth Visi Color LineWidth VisiEnd Color "
            "LineWidth");
  GTextVisiRenderNode const textVisi(gfx::NodePtr<GText>(&group), XYZ().data(), SL_Detail);
  // Here the repetition waits for the next geometry, so red is already part of it and one Color is
  // enough. The last line needs nothing more.
  EXPECT_EQ(record(two, textVisi, red, line, GTextVisiEndRenderNode(), red, line, line),
            "TextVisi Color LineWidth RawLine TextVisiEnd Color LineWidth RawLine RawLine");
}

TEST_F(ContextStorageTest, BeginsWithTheDrawersAttributes) {
  // Set before the recorder is made, as that is when it takes them over.
  drawer.colorNode()->setColor(0xFF);
  drawer.linePatternNode()->setLinePattern(ElementId(5), {0.5, 0.25});
  GRenderNodeStorage storage;
  GContextStorage recorder(&drawer, &storage, CacheAttr_Color | CacheAttr_LinePattern);
  EXPECT_EQ(recorder.getColorNode().getColor(), 0xFFu);
  // Equal to the colour taken from the drawer, so it adds no second Color.
  recorder.drawRenderNode(red);
  recorder.drawRenderNode(line);
  // Stops the test if the order is wrong, because the casts below rely on it.
  ASSERT_EQ(recordedKinds(storage), "Color LinePattern RawLine");
  GRenderNodeIterator nodes(storage);
  EXPECT_EQ(static_cast<GColorRenderNode*>(nodes.next())->getColor(), 0xFFu);
  EXPECT_EQ(static_cast<GLinePatternRenderNode*>(nodes.next())->getLinePatternSegments(), Arr<double>({0.5, 0.25}));
  // Unlike an overrider, a recorder doesn't become the drawer's context.
  EXPECT_EQ(drawer.getContext(), &context);
}

// The recording still says what was in force before, so it has to be said anew.
TEST_F(ContextStorageTest, AfterAResetGeometryIsDrawnInTheDefaults) {
  GRenderNodeStorage storage;
  GContextStorage recorder(&drawer, &storage, CacheAttr_Color);
  recorder.drawRenderNode(red);
  recorder.drawRenderNode(line);
  // Writes nothing itself; it makes the recorder forget what the storage has already said.
  recorder.reset();
  EXPECT_EQ(recordedKinds(storage), "Color RawLine");
  // Black is the default after the reset, but a replay would still be in red here. It has to be
  // written, or the next lines would come out red.
  recorder.drawRenderNode(black);
  recorder.drawRenderNode(line);
  recorder.drawRenderNode(line);
  EXPECT_EQ(recordedKinds(storage), "Color RawLine Color RawLine RawLine");
  // Skips the first two commands, where the colour takes 2 and the line its own size, to read the
  // colour written after the reset.
  ConstGRenderNodeIterator nodes(storage, 2 + line.getSize());
  EXPECT_EQ(static_cast<GColorRenderNode const*>(nodes.next())->getColor(), 0u);
  recorder.reset();
  recorder.drawRenderNode(red);
  EXPECT_EQ(recordedKinds(storage), "Color RawLine Color RawLine RawLine Color");
}

TEST_F(ContextStorageTest, AsksTheOtherContextAndRefusesToDraw) {
  GRenderNodeStorage storage;
  GContextStorage recorder(&drawer, &storage, CacheAttr_Default);
  // These go to the context, and the recorder has to answer with them.
  context.setViewRect(640, 480);
  context.setDpi(300);
  EXPECT_TRUE(recorder.getViewRect().right == 640 && recorder.getDpi() == 300 && recorder.getAPIType() == API_Gdi);
  // The geometry context is the recorder's own, so recording doesn't disturb the transforms of the
  // other context.
  EXPECT_TRUE(recorder.getGView() == &view && !recorder.isViewportInfoValid() &&
              recorder.getGeomContext() != context.getGeomContext());
  EXPECT_EQ(host.takeReports(), "");

  // Called directly it is refused with a report; drawRenderNode() is the way to record an
  // attribute.
  recorder.drawColorNode(red);
  recorder.drawViewportNodeEnd(GViewportRenderNode(nullptr));
  recorder.setDpi(96);
  // Evaluated from left to right, which gives the reports their order below. present() answers
  // true though it is refused, while the others answer false or null.
  EXPECT_TRUE(!recorder.output() && !recorder.solidOutput() && !recorder.storeState() && !recorder.getDC() &&
              recorder.present({}));
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GContextStorage: Not implemented (drawColorNode).\n"
            "8 GraphUtil/GContextStorage: This method (drawViewportNodeEnd) should not be called for GCOntextStorage.\n"
            "8 GraphUtil/GContextStorage: This method (setDpi) should not be called for GContextStorage.\n"
            "8 GraphUtil/GContextStorage: This method (output) should not be called for GCOntextStorage.\n"
            "8 GraphUtil/GContextStorage: This method (solidOutput) should not be called for GContextStorage.\n"
            "8 GraphUtil/GContextStorage: This method (storeState) should not be called for GContextStorage.\n"
            "8 GraphUtil/GContextStorage: This method (getDC) should not be called for GContextStorage.\n"
            "8 GraphUtil/GContextStorage: This method (present) should not be called for GContextStorage.\n");
  // Neither the context nor the storage may have been touched by the refused calls.
  EXPECT_EQ(context.getDpi(), 300);
  EXPECT_EQ(storage.size(), 0);
}

// Writes down each primitive with the attributes that it is drawn with, and where the view's local coordinates are.
class AttributeLog : public PlainContext {
public:
  using PlainContext::PlainContext;
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override {
    // In this order: the x shift of the local coordinates, colour, line width, number of pattern
    // segments, text colour and model clipping. The x shift is enough to tell instances apart that
    // lie 10 apart along x.
    log.write("%g %06X %g %d %06X %d: ", getGView()->getLocalToGlobalTrf().t[0], getColorNode().getColor(),
              getLineWidthNode().getLineWidth(), getLinePatternNode().getLinePatternSegments().size(),
              getCommAttrNode().getTextColor(), getClippingNode().getModelClipping());
    // Adds the primitive and ends the line begun above.
    return PlainContext::drawGeomNode(node);
  }
};

TEST_F(ContextStorageTest, ReplaysWhatWasDrawn) {
  GLine bound(std::array{XYZ(0, 0, 0), XYZ(3, 1, 0)}.data(), -1);
  double const range[2] = {0.5, 2};
  GArc arc(XYZ(1, 2, 0), 2, std::array{XYZ(1, 0, 0), XYZ(0, 1, 0)}.data(), range, -1);
  GPolyLine polyline;
  polyline.setCoord(Arr<XYZ>{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}});
  GPolyCurve chain;
  // The chain gets copies of its own, as the originals are also drawn by themselves.
  chain.curves().append(Owner<GCurve>(new GLine(bound)));
  chain.curves().append(Owner<GCurve>(new GArc(arc)));
  GPoint point(XYZ(4, 4, 0).data());
  GArray array(&info);
  // Three instances 10 apart, so the attributes inside have to be right again each time the
  // contents repeat.
  array.setNumInstances(3);
  *array.getStepTrfForWrite() = Trf(XYZ(10, 0, 0));
  // Three axes of length 2, the scale that is passed along with it below, and a shift.
  Trf const turned(XYZ(0, 2, 0), XYZ(-2, 0, 0), XYZ(0, 0, 2), XYZ(5, 5, 0));
  double const corner[3] = {7, 7, 0};
  Arr<double[3]> corners;
  corners.append(corner);
  corners.append(corner);

  // Takes the common base class, so the same commands can go straight to a context or into a
  // recorder.
  auto const draw = [&](GRenderOutput& output) {
    auto const send = [&](auto const&... nodes) { (output.drawRenderNode(nodes), ...); };
    GCommAttrRenderNode textColor;
    textColor.setTextColor(0x123456);
    GClippingRenderNode clipping;
    clipping.setModelClipping(true);
    // Red is sent twice without a change between, which a recording may shorten but a replay must
    // not show.
    send(GGroupRenderNode(&group), red, wide, GLineRenderNode(&bound), red, GCurveRenderNode(&bound));
    send(GLinePatternRenderNode(ElementId(3), {1, 2}), GArcRenderNode(&arc), GPolyCurveRenderNode(&chain));
    send(blue, GTrimmedCurveRenderNode(&arc, 0.75, 1), textColor, GPolylineRenderNode(&polyline),
         GTrimmedPolylineRenderNode(&polyline, corners));
    send(GMatrixGroupRenderNode(&turned, 2, false), GPointRenderNode(&point), clipping,
         GEndPointRenderNode(XYZ(1, 1, 1).data()), GMatrixGroupEndRenderNode(false));
    // The black set inside still holds for the line after the end.
    send(GVisiRenderNode(&group, XYZ().data(), SL_Detail), black, line, GVisiEndRenderNode(), line);
    // Begins with red and ends with blue, so a second instance would start in the wrong colour if
    // red weren't set again. The line after the end must be blue.
    send(GMatrixGroupRenderNode(&turned, 2, false), GArrayRenderNode(&array), red, line, blue, line,
         GArrayEndRenderNode(), line, GMatrixGroupEndRenderNode(false));
    send(GRawOutlineRenderNode(Outline(XYZ(0, 0, 0), XYZ(1, 1, 1))), GGroupEndRenderNode());
  };

  AttributeLog direct(&view);
  draw(direct);
  std::string const expected = direct.log.take();

  // The recorder is gone before the replay, so the storage must hold all that is needed.
  GRenderNodeStorage storage;
  {
    GContextStorage recorder(&drawer, &storage, CacheAttr_Default);
    draw(recorder);
  }
  // A replay must not use up or alter the recording, so the second has to equal the first.
  for (int i = 0; i < 2; ++i) {  // again and again
    AttributeLog replayed(&view);
    replayed.drawStorage(&storage);
    EXPECT_EQ(replayed.log.take(), expected);
    // Each group or matrix opened in the replay has been closed again.
    EXPECT_TRUE(replayed.getGeomContext()->getGroups().size() == 0 && replayed.getGeomContext()->getNumEnds() == 0);
  }
  // Guards against two logs that are equal because both are empty or cut short.
  EXPECT_EQ(std::count(expected.begin(), expected.end(), '\n'), 19);
}

TEST_F(ContextStorageTest, WhatAReplayLeavesOutTakesNoAttributesWithIt) {
  struct HidingLog : AttributeLog {
    using AttributeLog::AttributeLog;
    // Tells the replay to leave out everything up to the matching end.
    GRenderResults drawVisiNode(GVisiRenderNode const&) override { return GRR_Stopped; }
  };
  GArray nothing(&info);
  // With no instances the contents are left out in the same way, without the context asking for
  // it.
  nothing.setNumInstances(0);
  // The colour is set inside the part left out. The red sent after the end is no change for the
  // recorder, so the replayed line is red just because the end repeats what is in force.
  auto const replayWithout = [&](auto const& begin, auto const& end) {
    GRenderNodeStorage storage;
    GContextStorage recorder(&drawer, &storage, CacheAttr_Default);
    (recorder.drawRenderNode(begin), recorder.drawRenderNode(red), recorder.drawRenderNode(line),
     recorder.drawRenderNode(end));
    recorder.drawRenderNode(red);
    recorder.drawRenderNode(line);
    HidingLog log(&view);
    log.drawStorage(&storage);
    return log.log.take();
  };
  // One line, the second: the first was skipped. Had red been lost with it, the colour would read
  // 000000.
  std::string const redLine = "0 0000FF 0 0 000000 0: line (0, 0, 0) (1, 0, 0) at 0 1\n";
  EXPECT_EQ(replayWithout(GVisiRenderNode(&group, XYZ().data(), SL_Detail), GVisiEndRenderNode()), redLine);
  EXPECT_EQ(replayWithout(GArrayRenderNode(&nothing), GArrayEndRenderNode()), redLine);
}

}
