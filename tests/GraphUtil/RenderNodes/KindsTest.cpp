/*
 * Checks what the render commands have in common, kind by kind: the header word, comparison,
 * copying, the flags and values set by constructors, and the text of a dump. AllRenderNodes
 * supplies a command of each kind in the order of their numbers and counts the references held, so
 * copies in a recording can be checked for leaks as well as for equality. The remaining tests
 * build pairs or single commands by hand where one detail decides the result.
 */
#include "GNodes/Curves/GLine.h"
#include "gensrc/DebugModes.h"
#include "tests/support/AllRenderNodes.h"
#include "tests/support/HostTest.h"
#include <set>
#include <sstream>

using KindsTest = HostTest;

static std::string dump(GRenderNode const& node) {
  std::ostringstream text;
  ADumpContext out(text);
  node._dump_(out);
  return text.str();
}
// Reads the first four bytes of a command as one word. This needs the header to stand at the very
// beginning, with the kind in its lowest byte: 0x108807 is kind 7, and 0x10110412 ends in 0x12,
// which is 18.
static std::uint32_t header(GRenderNode const& node) { return reinterpret_cast<std::uint32_t const&>(node); }

TEST_F(KindsTest, HeadersAreThoseOfStoredRecordings) {
  AllRenderNodes all;
  // Raised before each comparison, so the first command has to be kind 1 and no number may be left
  // out. Entry 0 of the table is the unknown kind, which explains the - 1 after the loop.
  std::uint32_t kind = 0;
  std::uint32_t const known[][2] = {{7, 0x108807}, {8, 0x140408},  {18, 0x10110412}, {33, 0x7C221},
                                    {39, 0x7C127}, {59, 0x10883B}, {76, 0x7814C},    {80, 0x278150}};
  all.forEach([&](GRenderNode const& node) {
    EXPECT_EQ(node.getType(), ++kind);
    for (auto const& [type, word] : known) {
      if (type == kind) { EXPECT_EQ(header(node), word) << kind; }
    }
    // Partners have to name each other: following the entry twice leads back to the same kind. 0
    // means that a kind has no partner.
    if (gfx::RenderNodeKind const& entry = gfx::renderNodeKinds[kind]; entry.partner) {
      EXPECT_EQ(gfx::renderNodeKinds[entry.partner].partner, kind) << entry.name;
    }
  });
  EXPECT_EQ(kind, gfx::numRenderNodeTypes - 1u);
  EXPECT_EQ(GRenderNode::getName(RNT_Unknown), "RNT_Unknown");
  EXPECT_EQ(GRenderNode::getName(RNT_KvoLink), "RNT_KvoLink");
  EXPECT_EQ(GRenderNode::getName(RNT_DirectContext3D), "RNT_DirectContext3D");
}

TEST_F(KindsTest, CopiesAndClonesAreEqualAndHoldTheirOwn) {
  // Commands of these kinds count as different even from themselves, so a comparison may not take
  // the same address for equality.
  std::set<int> const neverEqual = {4, 9, 17, 22, 23, 27, 31, 42, 43, 44, 60};
  AllRenderNodes all;
  int const references = all.numReferences();
  GRenderNodeStorage recording;
  all.forEach([&](GRenderNode const& node) {
    bool const comparable = !neverEqual.count(node.getType());
    std::string const text = dump(node);
    EXPECT_EQ(node._compare_(node), comparable) << text;

    // The clone shows how many references one command holds, which may be none. The recorded copy
    // has to add as many again. Once the clone is gone, just those of the recording are left, and
    // they stay until the recording is destroyed.
    int const before = all.numReferences();
    GRenderNode* const clone = node._clone_();
    EXPECT_EQ(node._compare_(*clone), comparable) << text;
    int const shared = all.numReferences() - before;
    GRenderNode const* const copy = recording.append(node);
    EXPECT_EQ(node._compare_(*copy), comparable) << text;
    EXPECT_EQ(all.numReferences() - before, 2 * shared) << text;
    // Two steps are needed: the first lets go of what the clone holds, the second frees its
    // memory.
    clone->_destroy_();
    delete clone;
    EXPECT_EQ(all.numReferences() - before, shared) << text;
  });
  EXPECT_EQ(all.numReferences(), references + 15);

  // The originals are gone, and the recording has moved while it grew.
  ConstGRenderNodeIterator recorded(recording);
  all.forEach([&](GRenderNode const& node) {
    GRenderNode const* const copy = recorded.next();
    // Inside the lambda a failed assertion leaves just this call; the loop goes on with the next
    // command.
    ASSERT_TRUE(copy);
    if (node.getType() != RNT_Instance) { EXPECT_EQ(dump(*copy), dump(node)); }  // it prints the number of instances
  });
  EXPECT_EQ(recorded.next(), nullptr);

  // Copying, assigning and swapping each have to keep the references right. After the swap the
  // third recording is the empty one, so destroying the other two must bring the count back to
  // where it began.
  GRenderNodeStorage second(recording), third;
  third = second;
  EXPECT_EQ(third.size(), recording.size());
  recording.destroy();
  recording.swap(third);
  EXPECT_EQ(recording.size(), second.size());
  EXPECT_FALSE(recording.compare(second));  // because of the kinds that are never equal
  second.destroy();
  recording.destroy();
  EXPECT_EQ(all.numReferences(), references);
}

TEST_F(KindsTest, KnowTheirNodesAndTakeOverOthersOfTheirClass) {
  GGroup node;
  // A group poses as a curve here. That works because the commands keep and compare the pointer
  // without using the node behind it.
  gfx::NodePtr<GCurve> const curve(static_cast<GNode const*>(&node));
  GLine const line;
  EXPECT_EQ(&GLineRenderNode(&line).getLine(), &line);
  EXPECT_EQ(&GCurveRenderNode(&line).getCurve(), &line);

  // The target starts with other values than the source, so the comparison fails if assign leaves
  // one of them out.
  GTrimmedCurveRenderNode part(nullptr, 0, 1);
  part.assign(GTrimmedCurveRenderNode(curve, 2, 3));
  EXPECT_TRUE(part._compare_(GTrimmedCurveRenderNode(curve, 2, 3)));
  GCurveRenderNode whole(nullptr);
  whole.assign(GCurveRenderNode(curve));
  EXPECT_TRUE(whole._compare_(GCurveRenderNode(curve)));
}

// Pairs of commands that differ in one thing
TEST_F(KindsTest, ComparesWhatMakesADifferentPicture) {
  GGroup node;
  gfx::NodePtr<GCurve> const curve(static_cast<GNode const*>(&node));
  gfx::NodePtr<GFilling> const filling(static_cast<GNode const*>(&node));
  gfx::NodePtr<GFace> const face(static_cast<GNode const*>(&node));
  double const nan = std::nan("");
  Trf trf;
  auto const same = [](GRenderNode const& a, GRenderNode const& b) { return a._compare_(b); };

  EXPECT_TRUE(same(GTrimmedCurveRenderNode(curve, 0, 1), GTrimmedCurveRenderNode(curve, 0, 1)));
  // Curve parameters tell 0.0 from -0.0, unlike the line width and the scale of a matrix group
  // below. Those are compared as numbers: both zeros are equal, and a value that is not a number
  // differs even from itself.
  EXPECT_FALSE(same(GTrimmedCurveRenderNode(curve, 0, 1), GTrimmedCurveRenderNode(curve, -0.0, 1)));
  EXPECT_TRUE(same(GLineWidthRenderNode(0.0f), GLineWidthRenderNode(-0.0f)));
  EXPECT_FALSE(same(GLineWidthRenderNode(float(nan)), GLineWidthRenderNode(float(nan))));
  EXPECT_TRUE(same(GMatrixGroupRenderNode(&trf, 0, false), GMatrixGroupRenderNode(&trf, -0.0, false)));
  EXPECT_FALSE(same(GMatrixGroupRenderNode(&trf, nan, false), GMatrixGroupRenderNode(&trf, nan, false)));
  EXPECT_FALSE(same(GFaceFillingRenderNode(filling, true, true), GFaceFillingRenderNode(filling, true, false)));
  EXPECT_FALSE(same(GCurveRenderNode(curve), GTrimmedCurveRenderNode(curve, 0, 1)));
  GCurveRenderNode flagged(curve);
  // A flag in the header is enough to make two commands different, even when they hold the same
  // node.
  flagged.setScreenSized(true);
  EXPECT_FALSE(same(flagged, GCurveRenderNode(curve)));

  EXPECT_FALSE(same(GColorRenderNode(1, 0), GColorRenderNode(1, 7)));
  EXPECT_FALSE(same(GLinePatternRenderNode(ElementId(1), {1.0}), GLinePatternRenderNode(ElementId(1), {2.0})));
  EXPECT_FALSE(same(GLinePatternRenderNode(ElementId(1), {1.0}, 1), GLinePatternRenderNode(ElementId(1), {1.0}, 2)));
  // The id of the material doesn't count, but the number behind it does: 5 and 5 are equal under
  // different ids, 5 and 6 differ under the same one.
  EXPECT_TRUE(same(GMaterialRenderNode(nullptr, ElementId(1), 5, nullptr),
                   GMaterialRenderNode(nullptr, ElementId(2), 5, nullptr)));
  EXPECT_FALSE(same(GMaterialRenderNode(nullptr, ElementId(1), 5, nullptr),
                    GMaterialRenderNode(nullptr, ElementId(1), 6, nullptr)));

  GStyleRenderNode a, b;
  // Category information is compared by its content, so two separate objects can be equal. Names
  // differ by upper and lower case, and the information about the parent is ignored.
  a.setDrawInfo(new GContextCategoryInfo(ElementId(1), ElementId(2), "Walls", "Outer"));
  EXPECT_FALSE(same(a, b));
  b.setDrawInfo(new GContextCategoryInfo(ElementId(1), ElementId(2), "Walls", "Outer"));
  b.setParentDrawInfo(new GContextCategoryInfo);
  EXPECT_TRUE(same(a, b));
  b.setDrawInfo(new GContextCategoryInfo(ElementId(1), ElementId(2), "Walls", "outer"));
  EXPECT_FALSE(same(a, b));

  // The returned pointer is really the address of a group, which is harmless as long as it is
  // compared and not followed. Equality depends on the filling and not on the holder, but a
  // filling behind makes a difference.
  struct Holder : GFillingHolder {  // two holders of one filling
    GFilling const* getFilling() const override { return reinterpret_cast<GFilling const*>(this->shared); }
    void const* shared = nullptr;
  };
  RefPtr<Holder> const one(new Holder), two(new Holder);
  one->shared = two->shared = &node;
  EXPECT_TRUE(same(GFillingGroupRenderNode(face, one.get(), nullptr, 1, 2, 3, false, false),
                   GFillingGroupRenderNode(face, two.get(), nullptr, 1, 2, 3, false, false)));
  EXPECT_FALSE(same(GFillingGroupRenderNode(face, one.get(), nullptr, 1, 2, 3, false, false),
                    GFillingGroupRenderNode(face, one.get(), two.get(), 1, 2, 3, false, false)));

  RefPtr<GCustomAttr> const plain(new GCustomAttr);  // the base class finds everything different
  EXPECT_FALSE(same(GCustomAttrRenderNode(plain.get()), GCustomAttrRenderNode(plain.get())));
  // Two missing attributes are equal, although an attribute of the base class isn't equal to
  // itself.
  EXPECT_TRUE(same(GCustomAttrRenderNode(nullptr), GCustomAttrRenderNode(nullptr)));
  EXPECT_FALSE(same(GCustomAttrRenderNode(plain.get()), GCustomAttrRenderNode(nullptr)));
  EXPECT_FALSE(same(GCustomGeomRenderNode(nullptr, true, false, false),
                    GCustomGeomRenderNode(new GCustomGeom, true, false, false)));
}

TEST_F(KindsTest, ConstructorsSetTheFlagsOfTheirKind) {
  GGroup node;
  gfx::NodePtr<GFace> const face(static_cast<GNode const*>(&node));
  gfx::NodePtr<GEdge> const edge(static_cast<GNode const*>(&node));
  gfx::NodePtr<GFilling> const filling(static_cast<GNode const*>(&node));
  // The stencil type sets the two stencil flags: 1 sets both, 2 just the background. A colour fill
  // takes precedence, so the last row has neither flag although its stencil type is 1.
  struct {
    int fill, stencil;
    bool isColorFill, background, foreground;
  } const faces[] = {
      {0, 0, false, false, false}, {0, 1, false, true, true}, {0, 2, false, true, false}, {10, 1, true, false, false}};
  for (auto const& [fill, stencil, isColorFill, background, foreground] : faces) {
    GFaceRenderNode const faceNode(face, ElementColorFillType(fill), ElementColorFillStencilType(stencil));
    EXPECT_EQ(faceNode.getIsColorFill(), isColorFill);
    EXPECT_EQ(faceNode.getStencilBackground(), background);
    EXPECT_EQ(faceNode.getStencilForeground(), foreground);
  }

  // A trimmed edge is made from a whole one. It takes over that the edge is linear but drops both
  // silhouette flags; a trimmed filling keeps both of its flags.
  GTrimmedFaceEdgeRenderNode const part(GFaceEdgeRenderNode(edge, true, true, true), 0, 1);
  EXPECT_TRUE(part.getLinear() && !part.getSilhPart() && !part.getNotSilhPart());
  GTrimmedFaceFillingRenderNode const hatch(GFaceFillingRenderNode(filling, true, true), {}, {}, {});
  EXPECT_TRUE(hatch.getDoubleSided() && hatch.getIsBackground());
  EXPECT_EQ(GTextVisiRenderNode(gfx::NodePtr<GText>(&node), XYZ().data(), SL_None).getSiftLayerCode(), 14);

  // The codes add up: curve lines count 2, face and pattern lines together 12, and all three 14.
  // Without any of them the code is 1 and not 0.
  struct {
    bool curve, face, pattern;
    int code;
  } const layers[] = {
      {false, false, false, 1}, {false, true, true, 12}, {true, false, false, 2}, {true, true, true, 14}};
  for (auto const& [curve, faceLine, pattern, code] : layers)
    EXPECT_EQ(GCustomGeomRenderNode(nullptr, curve, faceLine, pattern).getSiftLayerCode(), code);

  GLineWidthRenderNode width(2);
  EXPECT_TRUE(width.getRoundLinesEnd());
  width.setRoundLinesEnd(false);
  EXPECT_EQ(header(width) >> 24, 1u);
  // A command made from another one takes over the shape of its line ends, unless the third
  // argument says otherwise.
  EXPECT_FALSE(GLineWidthRenderNode(width, 3).getRoundLinesEnd());
  EXPECT_TRUE(GLineWidthRenderNode(width, 3, true).getRoundLinesEnd());
}

TEST_F(KindsTest, AttributesHoldTheirValuesAndDefaults) {
  // A fraction is scaled to 255 and cut off: 0.5 gives 127, or 0x7F in the top byte, and 0.999
  // gives 254. A whole number is taken as it is and keeps its lowest byte, so 259 becomes 3. A
  // colour loses what lies above its 24 bits.
  EXPECT_EQ(GColorRenderNode(0x0080FF, 0.5f).getColorRGBA(), 0x7F0080FFu);
  EXPECT_EQ(GColorRenderNode(0, 0.999f).getTransparency(), 254);
  EXPECT_EQ(GColorRenderNode(0, 256 + 3).getTransparency(), 3);
  EXPECT_EQ(GColorRenderNode(0x1000000).getColorRGBA(), 0u);

  GZBufferAttrRenderNode buffer;
  // The attributes are packed into one word. Switching off the colour and alpha masks clears
  // exactly two bits, 0x10001000, and leaves the rest alone.
  EXPECT_EQ(buffer.getFlags(), 0x11D81018u);
  buffer.setEnableColorAndAlphaMask(false);
  EXPECT_EQ(buffer.getFlags(), 0x01D80018u);
  buffer.setEnableBlend(true, GBlendOperation(2), GBlend(3), GBlend(4));
  buffer.setPolygonMode(GPolygonMode(1), GFaceSide(2));
  // The reference value has one byte, so 0x101 is kept as 1. The values set before it must
  // survive, since they share storage with their neighbours.
  buffer.setStencilFunction(GStencilFunction(5), 0x101, 0xFF);
  GBlendOperation operation;
  GBlend source, destination;
  GFaceSide side;
  unsigned reference, mask;
  EXPECT_TRUE(buffer.getEnableBlend(&operation, &source, &destination));
  EXPECT_TRUE(operation == 2 && source == 3 && destination == 4);
  EXPECT_TRUE(buffer.getPolygonMode(&side) == 1 && side == 2);
  EXPECT_TRUE(buffer.getStencilFunction(&reference, &mask) == 5 && reference == 1 && mask == 0xFF);
  buffer.reset();
  EXPECT_TRUE(buffer.equals(GZBufferAttrRenderNode()));

  GCommAttrRenderNode common;
  // The dim level has one byte as well: 300 - 256 = 44. Setting the background mode afterwards
  // must not disturb the raster operation.
  common.setElementDimLevel(300);
  common.setRasterOperation(GRasterOperation_Xor);
  common.setBackgroundMode(GBackgroundMode(3));
  EXPECT_TRUE(common.getElementDimLevel() == 44 && common.getDimBrightnessPercent() == 50 &&
              common.getRasterOperation() == GRasterOperation_Xor);
  EXPECT_EQ(GCommAttrRenderNode(common, COLORREF(5)).getTextColor(), 5u);
  common.reset();
  EXPECT_TRUE(common.equals(GCommAttrRenderNode()));

  // Segments without a valid pattern id are dropped. With an id they are kept, and they have to
  // survive an assignment of the command to itself.
  GLinePatternRenderNode pattern(ElementId(), {1.0, 2.0});
  EXPECT_TRUE(pattern.getLinePatternSegments().empty());
  pattern.setLinePattern(ElementId(3), {1.0, 2.0});
  pattern.assign(pattern);
  EXPECT_EQ(pattern.getLinePatternSegments().size(), 2);
  pattern.reset();
  EXPECT_TRUE(pattern.equals(GLinePatternRenderNode()) && pattern.getLinePatternSegments().empty());

  GLineWidthRenderNode width(2, true, true, true);
  // This flag outlives a reset, unlike the width and the thick flag.
  width.setGlobalThin(true);
  width.reset();
  EXPECT_TRUE(width.getGlobalThin() && !width.getThick() && width.getLineWidth() == 0);
}

TEST_F(KindsTest, ImpostersCopyWhatTheyOwn) {
  GGroup node;
  gfx::NodePtr<GImposter> const about(static_cast<GNode const*>(&node));
  // The command takes over the asset and the transformation made here. A copy gets objects of its
  // own with equal content, so that both can be destroyed independently.
  GImposterRenderNode const source(about, new RenderingAsset("Tree", RenderingAssetType::Appearance),
                                   new Trf(XYZ(1, 2, 3)), ElementId(11));
  GImposterData* const data = new GImposterData;
  source.setImposterData(data);
  // Data can have one owner. Handing over the same object again throws, even when the owner is
  // this very command.
  EXPECT_THROW(source.setImposterData(data), DualOwnership);

  GImposterRenderNode copy(source);
  // The imposter data stays with the source and is not copied.
  EXPECT_TRUE(copy.getHostId() == ElementId(11) && !copy.getImposterData());
  EXPECT_TRUE(&copy.getTrf() != &source.getTrf() && copy.getTrf().isEqual(source.getTrf()));
  EXPECT_TRUE(copy.getAsset() != source.getAsset() && *copy.getAsset() == *source.getAsset());
  // Assigning takes over the host id, even an invalid one, but a source without asset and
  // transformation leaves those of the target in place.
  copy.assign(GImposterRenderNode(about, nullptr, nullptr, ElementId()));
  EXPECT_TRUE(copy.getAsset() && !copy.getTrf().isIdentity() && !copy.getHostId().isValid());
}

TEST_F(KindsTest, DumpsWhatTheyHold) {
  std::string const flags =
      "| attr: 1| curveLine: 1| faceLine: 1| patternLine: 1| mesh: 1| group: 0| geom: 0| "
      "screenSized_silhPart_doubleSided: 0|"
      " m_doNotDrawFaceInterior_notSilhPart: 0| roundLinesEnd_checkOrientation: 0| lines3D_isColorFill: 0| "
      "drawTransparent_linear: 0\n"
      " thick_forwEdgeDivision_nativeColor: 0| skipLocallyHidden_mirror_falseColors: 0| "
      "thin_modelClipping_backEdgeDivision: 0|"
      " advancedMaterial_stencilBackground: 0| globalThin_stencilForeground: 0|\n";
  // The number in brackets is the size in bytes: four for the header and four for the colour,
  // whose top byte is the transparency.
  EXPECT_EQ(dump(GColorRenderNode(0xFF0000)), "RNT_Color: [8]" + flags + " color: 00FF0000\n");

  std::string text;
  AllRenderNodes all;
  auto const collect = [&](GRenderNode const& node) {
    std::string const line = dump(node);
    // Replaces the long list of flags by the name of the kind, so the expected texts below hold
    // just what is special to each. The label has 30 characters; the digit and the bar behind it
    // make 32. A dump without the label is taken whole.
    std::size_t const rest = line.find("globalThin_stencilForeground: ");
    text += rest == std::string::npos ? line
                                      : std::string(gfx::renderNodeKinds[node.getType()].name) + line.substr(rest + 32);
  };
  all.forEach(collect);
  // Many of these pieces run across several kinds, so they check the order of the dumps too. Each
  // has to occur somewhere in the collected text and may begin or end in the middle of a dump.
  for (char const* expected :
       {"RNT_Curve\nRNT_TrimmedCurve\n params: 0.250000 0.750000\n",
        "RNT_TrimmedPolyline\n coors: [1.000000 2.000000 3.000000] [4.000000 5.000000 6.000000] \n",
        "RNT_TrimmedPolymesh\n numPoints: 2 \n xyzs: [1.000000 2.000000 3.000000] [4.000000 5.000000 6.000000] "
        "\nRNT_PolymeshSilhouettes",
        "RNT_TrimmedPolymeshBoundary\n point1: [1.000000 2.000000 3.000000]| point2: [4.000000 5.000000 6.000000]\n",
        "RNT_FaceFilling\n IsBackground: 1|RNT_TrimmedFaceFilling\n IsBackground: 1| numPoints: 2 \n xyzs: [1.000000 "
        "2.000000 3.000000] [4.000000 5.000000 6.000000] \n"
        " uvs: [0.250000 0.750000] [0.250000 0.750000] \nRNT_FaceFillingLine\n tag: 5\nRNT_Point\n",
        "RNT_Tag\n siftLayer: C\nRNT_Instance\n [symbolId: 1234| number of instances: 2]\n []\nRNT_Element\n",
        "RNT_LineWidth\n lineWidth: 2.500000\nRNT_LinePattern\n linePatternId: 9| pixelLinePattern: 61680| "
        "linePatternSegments: 0.100000 0.200000 \n"
        "RNT_CommAttr\n rasterOperation: 0| backgroundMode: 0| textColor: 0| backGroundColor: 0\n"
        "RNT_ZBufferAttr\n stencilMask: 0| stencilFunctionRef: 0| stencilFunctionMask: 0| depthFunction: 1| "
        "stencilFunction: 7| stencilOperationFail: 0|"
        " stencilOperationZFail: 0| stencilOperationZPass: 0|  enableLighting: 0|  polygonOffsetFill: 0|  "
        "enableDepthTest: 1|  enableDepthMask: 1|"
        "  enableCullFace: 0|  enableBlend: 0|  enableLightTwoSided: 0|  polygonMode: 0|  faceSide: 0|  "
        "enableColorMask: 1|  enableAlphaMask: 1|"
        "  enableAntialiasing: 0|  enableStencilTest: 0|  frontFaceOrientation: 0\n"
        "RNT_Material\n materialId: 10| materialColor: FF|materialAsset: Brick\nRNT_Matrix\n",
        "RNT_Style\n hiddenViewDisplayType: -1| gStyleId: 7| categoryId: 8| gStyleType: 2| alwaysVisible: 0| "
        "fillPattern: 0| solidFill: 0| overPenColor: 0|"
        " overPenNumber: 0| overLinePatternId: 0| overMaterialId: 0| overFillPenColor: 0\n",
        "RNT_Visi\n siftLayer: C| testPoint: [1.000000 2.000000 3.000000]\n",
        "RNT_EndPoint\n point: [1.000000 2.000000 3.000000]\nRNT_RawLine\n point1: [1.0",
        "RNT_FillingGroup\n bgColor: 3| lnColor: 1\n bglnColor: 2\n",
        "RNT_MatrixGroup\n xVec: [1.000000 0.000000 0.000000]| yVec: [0.000000 1.000000 0.000000]| zVec: [0.000000 "
        "0.000000 1.000000]|"
        "   or: [0.000000 0.000000 0.000000]|scale: 2.000000\n",
        "RNT_CustomAttr\n custom\n"})
    EXPECT_NE(text.find(expected), std::string::npos) << expected << "\n" << text;

  // The mode is shared by the whole program and has to be switched off again below. The checks
  // between don't end the test when they fail, so that line is reached. In this mode the flags and
  // most values are left out, while the size and the pattern ids remain.
  DebugModes::GfxDontDumpRenderNodeVerboseData.set(true);
  EXPECT_EQ(dump(GGroupEndRenderNode()), "RNT_GroupEnd: [4]\n");
  EXPECT_EQ(dump(GRawLineRenderNode(XYZ().data(), XYZ().data())), "RNT_RawLine: [64]\n");
  EXPECT_EQ(dump(GLinePatternRenderNode(ElementId(9), {0.1})),
            "RNT_LinePattern: [20]\n linePatternId: 9| pixelLinePattern: 0|\n");
  DebugModes::GfxDontDumpRenderNodeVerboseData.set(false);
}
