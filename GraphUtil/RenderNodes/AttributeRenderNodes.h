/*
 * Carries the drawing state that applies to the geometry after it: colour, line width and pattern,
 * text attributes, z-buffer settings, material, clipping and style. A command is a plain value
 * whose setters change its own fields, so a change takes effect when the command is handed to an
 * output. Small values are packed into 32-bit words by gfx::getBits and gfx::setBits, which makes
 * bit positions and enum numbers part of the layout. Shared objects are held by RefPtr; the
 * material is a bare pointer that this code doesn't keep alive.
 */
#pragma once
#include "GraphUtil/Contexts/GContextCategoryInfo.h"
#include "GraphUtil/RenderNodes/GCustomAttr.h"
#include "GraphUtil/RenderNodes/GRenderNode.h"
#include "GraphUtil/Styles/GStyleInfo.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/services/RenderingAsset.h"
#include <concepts>

class GContextViewportInfo;
class GView;
class Material;

// What texts do with their background. Takes 2 bits in a command
enum GBackgroundMode : int { BackgroundMode_Opaque, BackgroundMode_Transparent };
// The fixed underlying type lets a variable hold numbers beyond the one named here; -1 is what a
// new style command starts with.
enum StructHiddenViewDisplayType : int { StructHiddenView_None = -1 };

// What a z-buffer context does
enum GDepthFunction : int { Depth_Less, Depth_LessOrEqual, Depth_Equal, Depth_Greater, Depth_Always };
// The order counts: the value is stored as a byte, and a new z-buffer command starts with a bare
// 7, which has to stay Stencil_Always.
enum GStencilFunction : int {
  Stencil_Never,
  Stencil_Less,
  Stencil_LessOrEqual,
  Stencil_Greater,
  Stencil_GreaterOrEqual,
  Stencil_Equal,
  Stencil_NotEqual,
  Stencil_Always
};
// The counts wrap
enum GStencilOperation : int {
  // Has to stay 0, since the z-buffer defaults write their three operations as plain zeros.
  StencilOp_Keep,
  StencilOp_Zero,
  StencilOp_Replace,
  StencilOp_Increment,
  StencilOp_Decrement,
  StencilOp_Invert
};
// Kept in two bits of the z-buffer flags, so there is room for one more value after these three.
enum GPolygonOffsetFill : int { PolygonOffset_None, PolygonOffset_Back, PolygonOffset_FarBack };
enum GPolygonMode : int { PolygonMode_Fill };
// Takes two bits next to the polygon mode; 0, the front, is what cleared flags mean.
enum GFaceSide : int { FaceSide_Front, FaceSide_Back, FaceSide_Both };
// Which way round the corners of a triangle go, seen from its front. 0: counter-clockwise. Mirrored nodes turn it over.
enum GFrontFaceOrientation : int {};
// No value has a name here; zero is what blendByOpacity passes. The z-buffer flags give it two
// bits, 0 to 3.
enum GBlendOperation : int {};
// Four bits hold each factor, so values up to 15 fit. 6 and 7 are also written into the default
// flags as raw bits and must change together with them.
enum GBlend : int { Blend_SourceOpacity = 6, Blend_OneMinusSourceOpacity = 7 };

// What the following geometry is drawn with. An output keeps the latest command of each kind. Each class has:
//   reset    the defaults of a new command; flags that don't belong to them stay
//   equals   is there any difference to the output? compare also looks at the flags
#pragma pack(push, 4)

class GColorRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GColorRenderNode() : Command(RNT_Color) {}  // opaque black
  explicit GColorRenderNode(COLORREF color) : GColorRenderNode() { setColor(color); }
  // 0 opaque ... 255
  GColorRenderNode(COLORREF color, std::integral auto transparency) : GColorRenderNode() {
    setColor(color, transparency);
  }
  // 0 opaque ... 1
  GColorRenderNode(COLORREF color, std::floating_point auto transparency) : GColorRenderNode() {
    setColor(color, transparency);
  }
  int getR() const { return int(gfx::getBits(m_color, 0, 8)); }
  int getG() const { return int(gfx::getBits(m_color, 8, 8)); }
  int getB() const { return int(gfx::getBits(m_color, 16, 8)); }
  int getTransparency() const { return int(gfx::getBits(m_color, 24, 8)); }
  // Maps 0...255 to 0...1, so a stored 51 gives 0.2 and 255 gives exactly 1.
  float getFloatTransparency() const { return float(getTransparency()) / 255; }
  COLORREF getColor() const { return m_color & 0xFFFFFF; }
  // Clears the high byte as well: a colour set without a transparency is opaque, whatever was
  // there before.
  void setColor(COLORREF color) { m_color = color & 0xFFFFFF; }
  void setColor(COLORREF color, std::integral auto transparency) {
    // The mask keeps stray high bits of the colour out of the transparency. Of the transparency
    // just the low 8 bits survive the shift, so 256 would end up as 0; callers keep to 0...255.
    m_color = (color & 0xFFFFFF) | std::uint32_t(transparency) << 24;
  }
  void setColor(COLORREF color, std::floating_point auto transparency) {
    // The product is cut off, not rounded: 0.5 gives 127, which reads back as about 0.498. The int
    // picks the integral overload, which does the packing.
    setColor(color, int(float(transparency) * 255));
  }
  std::uint32_t getColorRGBA() const { return m_color; }  // transparency in the high byte
  void setColorRGBA(std::uint32_t color) { m_color = color; }
  void reset() {
    setComplex();
    m_color = 0;
  }
  // One comparison covers colour and transparency, because both are in the same word. The base
  // flags don't count here.
  bool equals(GColorRenderNode const& other) const { return m_color == other.m_color; }
private:
  // Red is in bits 0 to 7, green in 8 to 15, blue in 16 to 23 and transparency in 24 to 31. So
  // 0x800000FF is pure red with transparency 128.
  std::uint32_t m_color = 0;
};

class GLineWidthRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GLineWidthRenderNode() : Command(RNT_LineWidth) {}
  explicit GLineWidthRenderNode(float width) : GLineWidthRenderNode() { m_width = width; }
  // Sets the three flags after the width; the layers are left as the base constructor made them.
  GLineWidthRenderNode(float width, bool screenSized, bool thick, bool thin) : GLineWidthRenderNode(width) {
    setScreenSized(screenSized);
    setThick(thick);
    setThin(thin);
  }
  GLineWidthRenderNode(GLineWidthRenderNode const& other) = default;
  // Flags such as screen-sized, thick and thin come from the other command. The layers are set
  // afresh, so the new width is for curve, face and pattern lines even if the other command
  // wasn't.
  GLineWidthRenderNode(GLineWidthRenderNode const& other, float width) : GLineWidthRenderNode(other) {
    setLineLayers();
    m_width = width;
  }
  GLineWidthRenderNode(GLineWidthRenderNode const& other, float width, bool roundLinesEnd)
    : GLineWidthRenderNode(other, width) {
    setRoundLinesEnd(roundLinesEnd);
  }
  GLineWidthRenderNode& operator=(GLineWidthRenderNode const& other) = default;

  float getLineWidth() const { return m_width; }  // screen-sized: in pixels, else feet of the sheet
  void setLineWidth(float width) { m_width = width; }
  // The width on the page. useGlobalThin: thin lines may be asked for by the global switch as well.
  float findPageLineWidth(GView const& view, GContextViewportInfo const& viewport, bool useGlobalThin) const;
  float findPageLineWidth(GView const& view, bool useGlobalThin) const;
  void reset() {
    setScreenSized(false);
    setThick(false);
    setThin(false);
    setLineLayers();
    m_width = 0;
  }
  // The width is compared exactly, without a tolerance. The base flags take part because
  // screen-sized, thick and thin change what the same number means.
  bool equals(GLineWidthRenderNode const& other) const {
    return m_width == other.m_width && getBaseFlags() == other.getBaseFlags();
  }
private:
  // A width matters to all three kinds of lines, so they are set together, by reset as well as by
  // the constructor that takes over another command.
  void setLineLayers() {
    setCurveLine();
    setFaceLine();
    setPatternLine();
  }
  float m_width = 0;
};

class GLinePatternRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GLinePatternRenderNode() : Command(RNT_LinePattern) {}  // solid
  // The segments are dropped if the id is invalid, since setLinePattern decides; the pixel pattern
  // is stored in either case.
  GLinePatternRenderNode(ElementId linePattern, Arr<double> const& segments, unsigned short pixelPattern = 0,
                         bool screenSized = false)
    : GLinePatternRenderNode() {
    setLinePattern(linePattern, segments);
    m_pixelLinePattern = pixelPattern;
    setScreenSized(screenSized);
  }
  ElementId getLinePatternId() const { return m_linePatternId; }  // -1: solid
  // Lengths; empty for a solid line
  Arr<double> const& getLinePatternSegments() const { return m_linePatternSegments; }
  // Keeps id and segments in step: an invalid id leaves no segments behind, even if the caller
  // passes some. Setting one without the other would break the rule that solid lines have an empty
  // array.
  void setLinePattern(ElementId linePattern, Arr<double> const& segments) {
    m_linePatternId = linePattern;
    if (linePattern.isValid()) m_linePatternSegments = segments;
    else m_linePatternSegments.clear();  // keeps its room: the drawer has one such command for all nodes
  }
  unsigned short getPixelLinePattern() const { return m_pixelLinePattern; }
  void setPixelLinePattern(unsigned short pattern) { m_pixelLinePattern = pattern; }
  void reset() {
    setCurveLine();
    setFaceLine();
    setPatternLine();
    // The empty list isn't copied, as the default id is the solid line; this goes through the
    // clearing branch.
    setLinePattern(ElementId(), {});
    setScreenSized(false);
    m_pixelLinePattern = 0;
  }
  bool equals(GLinePatternRenderNode const& other) const {  // one pattern has other segments at each scale
    // The cheap comparisons come first, so that the segments are walked through only if all else
    // is the same.
    return m_linePatternId == other.m_linePatternId && getBaseFlags() == other.getBaseFlags() &&
           m_pixelLinePattern == other.m_pixelLinePattern && m_linePatternSegments == other.m_linePatternSegments;
  }
private:
  ElementId m_linePatternId;
  Arr<double> m_linePatternSegments;
  std::uint16_t m_pixelLinePattern = 0;
  [[maybe_unused]] std::uint16_t m_spare = 0;
};

// Colours of texts and backgrounds, dimming, raster operation.
class GCommAttrRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GCommAttrRenderNode() : Command(RNT_CommAttr) {}
  GCommAttrRenderNode(GCommAttrRenderNode const& other) = default;
  // Background, dimming, raster operation and flags are taken over; the text colour alone is
  // replaced.
  GCommAttrRenderNode(GCommAttrRenderNode const& other, COLORREF textColor) : GCommAttrRenderNode(other) {
    m_textColor = textColor;
  }
  GCommAttrRenderNode(GCommAttrRenderNode const& other, GRasterOperation operation) : GCommAttrRenderNode(other) {
    // Sets the layer again, as reset does, whatever the copied command had.
    setComplex();
    setRasterOperation(operation);
  }
  GCommAttrRenderNode& operator=(GCommAttrRenderNode const& other) = default;

  COLORREF getTextColor() const { return m_textColor; }
  void setTextColor(COLORREF color) { m_textColor = color; }
  COLORREF getBackgroundColor() const { return m_backgroundColor; }
  void setBackgroundColor(COLORREF color) { m_backgroundColor = color; }
  int getElementDimLevel() const { return int(gfx::getBits(m_rest, 0, 8)); }
  // The level shares its word with the other small values and has 8 bits, so it must be within
  // 0...255.
  void setElementDimLevel(int level) { gfx::setBits(m_rest, 0, 8, std::uint32_t(level)); }
  int getDimBrightnessPercent() const { return int(gfx::getBits(m_rest, 8, 8)); }
  void setDimBrightnessPercent(int percent) { gfx::setBits(m_rest, 8, 8, std::uint32_t(percent)); }
  GRasterOperation getRasterOperation() const { return GRasterOperation(gfx::getBits(m_rest, 16, 4)); }
  void setRasterOperation(GRasterOperation operation) { gfx::setBits(m_rest, 16, 4, std::uint32_t(operation)); }
  GBackgroundMode getBackgroundMode() const { return GBackgroundMode(gfx::getBits(m_rest, 20, 2)); }
  void setBackgroundMode(GBackgroundMode mode) { gfx::setBits(m_rest, 20, 2, std::uint32_t(mode)); }
  // Puts back the same values that the member initializers give; a new default has to be changed
  // in both places.
  void reset() {
    setComplex();
    m_textColor = m_backgroundColor = 0;
    // Sets the brightness to 50 percent and the rest to 0: no dim level, raster operation 0 and,
    // as BackgroundMode_Opaque is 0, an opaque background.
    m_rest = 50 << 8;
  }
  // Comparing the packed word covers dim level, brightness, raster operation and background mode
  // at once. The flags of the base are left out.
  bool equals(GCommAttrRenderNode const& other) const {
    return m_textColor == other.m_textColor && m_backgroundColor == other.m_backgroundColor && m_rest == other.m_rest;
  }
private:
  COLORREF m_textColor = 0;
  COLORREF m_backgroundColor = 0;
  // Bits 0 to 7 hold the dim level, 8 to 15 the brightness, 16 to 19 the raster operation and 20
  // to 21 the background mode. The default is 0x3200, and 0x32 is 50.
  std::uint32_t m_rest = 50 << 8;
};

class GZBufferAttrRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GZBufferAttrRenderNode() : Command(RNT_ZBufferAttr) {}
  // All of the following but the functions and operations, as one word
  std::uint32_t getFlags() const { return m_state.flags; }
  // Replaces the whole word, blend factors and polygon mode included. To change one setting, use
  // its own setter or start from getFlags.
  void setFlags(std::uint32_t flags) { m_state.flags = flags; }

// Bits 6, 8 to 11 and 16 to 25 are absent from the list below because blending and polygon mode
// have accessors of their own further down. With those, bits 0 to 28 are all taken, so a new flag
// has to start at 29.
#define SWITCH(bit, Name) BIT_FLAG(m_state.flags, bit, Name)
// For values wider than a switch; first and width must not overlap any other entry, since nothing
// checks it.
#define CODE(first, width, Name, Type)                                               \
  Type get##Name() const { return Type(gfx::getBits(m_state.flags, first, width)); } \
  void set##Name(Type value) { gfx::setBits(m_state.flags, first, width, std::uint32_t(value)); }
  SWITCH(0, EnableLighting)
  CODE(1, 2, PolygonOffsetFill, GPolygonOffsetFill)
  SWITCH(3, EnableDepthTest)
  SWITCH(4, EnableDepthMask)
  SWITCH(5, EnableCullFace)
  SWITCH(7, EnableLightTwoSided)
  SWITCH(12, EnableColorMask)
  SWITCH(13, EnableAntialiasing)
  SWITCH(14, EnableStencilTest)
  CODE(15, 1, FrontFaceOrientation, GFrontFaceOrientation)
  SWITCH(26, DrawSelfForShadowVolume)
  SWITCH(27, EnableMSAA)
  SWITCH(28, EnableAlphaMask)
#undef SWITCH
#undef CODE
  void setEnableColorAndAlphaMask(bool on) {
    // Colour and alpha masks are separate bits, 12 and 28, so both have to be switched to stop or
    // allow all writing of colour.
    setEnableColorMask(on);
    setEnableAlphaMask(on);
  }

  // Polygon mode, and the sides of faces that it is for
  GPolygonMode getPolygonMode() const { return GPolygonMode(gfx::getBits(m_state.flags, 8, 2)); }
  GFaceSide getFaceSide() const { return GFaceSide(gfx::getBits(m_state.flags, 10, 2)); }
  GPolygonMode getPolygonMode(GFaceSide* side) const {
    *side = getFaceSide();
    // The side is returned through the pointer, which must not be null.
    return getPolygonMode();
  }
  // Both fields are written at once, as a mode is stored for one choice of sides and not for front
  // and back separately.
  void setPolygonMode(GPolygonMode mode, GFaceSide side) {
    gfx::setBits(m_state.flags, 8, 2, std::uint32_t(mode));
    gfx::setBits(m_state.flags, 10, 2, std::uint32_t(side));
  }

  bool getEnableBlend() const { return gfx::getBits(m_state.flags, 6, 1); }
  // The operation and factors are filled in even if blending is off; look at the result before
  // using them. None of the pointers may be null.
  bool getEnableBlend(GBlendOperation* operation, GBlend* source, GBlend* destination) const {
    *operation = GBlendOperation(gfx::getBits(m_state.flags, 16, 2));
    *source = GBlend(gfx::getBits(m_state.flags, 18, 4));
    *destination = GBlend(gfx::getBits(m_state.flags, 22, 4));
    return getEnableBlend();
  }
  void blendByOpacity(bool on) {  // of what is drawn
    // Writes the factors when switching off, too. Starting from the default flags 0x11D81018,
    // switching on gives 0x11D81058 and switching off leads back to the same word, so equals finds
    // no difference.
    setEnableBlend(on, GBlendOperation(), Blend_SourceOpacity, Blend_OneMinusSourceOpacity);
  }
  // All four fields are overwritten, so nothing of an earlier blend setting is left behind.
  void setEnableBlend(bool on, GBlendOperation operation, GBlend source, GBlend destination) {
    gfx::setBits(m_state.flags, 6, 1, on);
    gfx::setBits(m_state.flags, 16, 2, std::uint32_t(operation));
    gfx::setBits(m_state.flags, 18, 4, std::uint32_t(source));
    gfx::setBits(m_state.flags, 22, 4, std::uint32_t(destination));
  }

  // These keep 8 bits of each value.
  GDepthFunction getDepthFunction() const { return GDepthFunction(m_state.depthFunction); }
  void setDepthFunction(GDepthFunction function) { m_state.depthFunction = std::uint8_t(function); }
  unsigned getStencilMask() const { return m_state.stencilMask; }
  void setStencilMask(unsigned mask) { m_state.stencilMask = std::uint8_t(mask); }
  GStencilFunction getStencilFunction() const { return GStencilFunction(m_state.stencilFunction); }
  // Reference and mask are the two values that the stencil test works with besides the function;
  // both pointers must be valid.
  GStencilFunction getStencilFunction(unsigned* reference, unsigned* mask) const {
    *reference = m_state.stencilFunctionRef;
    *mask = m_state.stencilFunctionMask;
    return getStencilFunction();
  }
  void setStencilFunction(GStencilFunction function, unsigned reference, unsigned mask) {
    m_state.stencilFunction = std::uint8_t(function);
    m_state.stencilFunctionRef = std::uint8_t(reference);
    m_state.stencilFunctionMask = std::uint8_t(mask);
  }
  GStencilOperation getStencilOperation() const { return GStencilOperation(m_state.stencilOperationFail); }
  // The result is the operation for a failed stencil test; the pointers receive those for a failed
  // and a passed depth test.
  GStencilOperation getStencilOperation(GStencilOperation* depthFail, GStencilOperation* depthPass) const {
    *depthFail = GStencilOperation(m_state.stencilOperationZFail);
    *depthPass = GStencilOperation(m_state.stencilOperationZPass);
    return getStencilOperation();
  }
  void setStencilOperation(GStencilOperation fail, GStencilOperation depthFail, GStencilOperation depthPass) {
    m_state.stencilOperationFail = std::uint8_t(fail);
    m_state.stencilOperationZFail = std::uint8_t(depthFail);
    m_state.stencilOperationZPass = std::uint8_t(depthPass);
  }
  void reset() {
    setComplex();
    // A fresh State has all defaults in one place, so a field added there is reset without a
    // change here.
    m_state = State();
  }
  // Compares functions, masks, operations and switches, but not the base flags.
  bool equals(GZBufferAttrRenderNode const& other) const { return m_state == other.m_state; }
private:
  // Eight single bytes before the 32-bit word leave no gap between the fields.
  struct State {
    std::uint8_t stencilMask = 0;
    std::uint8_t stencilFunctionRef = 0;
    std::uint8_t stencilFunctionMask = 0;
    // 1 is Depth_LessOrEqual, so that something at the same depth as what is already drawn still
    // shows.
    std::uint8_t depthFunction = 1;
    // 7 is Stencil_Always: reference and function mask have no say until another function is set.
    std::uint8_t stencilFunction = 7;
    // 0 is StencilOp_Keep, here and in the next two, so drawing leaves the stencil buffer as it
    // is.
    std::uint8_t stencilOperationFail = 0;
    std::uint8_t stencilOperationZFail = 0;
    std::uint8_t stencilOperationZPass = 0;
    // Bits 3, 4, 12 and 28 are the switches. Bits 18 to 21 read 6 and bits 22 to 25 read 7, but
    // bit 6 is clear: the factors are ready while blending is off.
    std::uint32_t flags = 0x11D81018;  // depth test, depth, colour and alpha masks on; blend factors 6 and 7
    bool operator==(State const&) const = default;
  } m_state;
};

// Shares the holder of the rendering asset.
class GMaterialRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GMaterialRenderNode() : Command(RNT_Material) {}
  GMaterialRenderNode(Material const* material, ElementId id, COLORREF color, RenderingAssetHolder* asset)
    : GMaterialRenderNode() {
    setMaterial(material, id, color, asset);
  }
  GMaterialRenderNode(GMaterialRenderNode const& other) = default;
  // For drawing with the same material and asset in another colour, as faces do whose filling is
  // too dense.
  GMaterialRenderNode(GMaterialRenderNode const& other, COLORREF color) : GMaterialRenderNode(other) {
    m_materialColor = color;
  }
  GMaterialRenderNode& operator=(GMaterialRenderNode const& other) = default;

  Material const* getMaterial() const { return m_material; }
  ElementId getMaterialId() const { return m_materialId; }
  COLORREF getMaterialColor() const { return m_materialColor; }
  // Null if there is no holder; otherwise whatever the holder has at the moment, so the answer may
  // change without a new command.
  RenderingAsset const* getAsset() const { return m_asset ? m_asset->getAsset() : nullptr; }
  // Sets all four together, so that no id, colour or asset of an earlier material stays with a new
  // one.
  void setMaterial(Material const* material, ElementId id, COLORREF color, RenderingAssetHolder* asset) {
    m_material = material;
    m_materialId = id;
    m_materialColor = color;
    m_asset = asset;
  }
  void reset() {
    setMesh();
    setMaterial(nullptr, ElementId(), 0, nullptr);
  }
  // Looks at the asset and not at its holder, so two holders of one asset count as equal. The id
  // isn't compared, the material's address is.
  bool equals(GMaterialRenderNode const& other) const {
    return m_material == other.m_material && m_materialColor == other.m_materialColor &&
           getFalseColor() == other.getFalseColor() && getAsset() == other.getAsset();
  }
private:
  // Not counted as a reference: the material has to outlive the command.
  Material const* m_material = nullptr;
  ElementId m_materialId;
  COLORREF m_materialColor = 0;
  RefPtr<RenderingAssetHolder> m_asset;
};

// Tells the output that the view's local transform has changed.
class GMatrixRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  // Carries no matrix of its own; the output has to get the transform from the view.
  GMatrixRenderNode() : Command(RNT_Matrix) {}
  void reset() { setComplex(); }
};

// The flag ModelClipping: clip what follows against the model's clip planes.
class GClippingRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GClippingRenderNode() : Command(RNT_Clipping) {}
  void reset() {
    setModelClipping(false);
    setComplex();
  }
  // The flags are all that this command has, so they are the whole comparison.
  bool equals(GClippingRenderNode const& other) const { return getBaseFlags() == other.getBaseFlags(); }
};

// Style and category of what is drawn, for outputs that want more than pens. Shares both category records.
class GStyleRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GStyleRenderNode() : Command(RNT_Style) {}
  // Copies the record, so the pointer must not be null but needn't stay valid afterwards.
  explicit GStyleRenderNode(GStyleInfo const* info) : GStyleRenderNode() { m_native = *info; }

  StructHiddenViewDisplayType getHiddenViewDisplayType() const { return m_hiddenViewDisplayType; }
  void setHiddenViewDisplayType(StructHiddenViewDisplayType type) { m_hiddenViewDisplayType = type; }
  GStyleInfo getNativeGStyleInfo() const { return m_native; }  // before any override
  void setNativeGStyleInfo(GStyleInfo const& info) { m_native = info; }
  GContextCategoryInfo* getDrawInfo() const { return m_drawInfo.get(); }  // null: none
  // The record is shared, not copied: a later change to it is seen through this command as well.
  void setDrawInfo(GContextCategoryInfo* info) { m_drawInfo = info; }
  GContextCategoryInfo* getParentDrawInfo() const { return m_parentDrawInfo.get(); }
  void setParentDrawInfo(GContextCategoryInfo* info) { m_parentDrawInfo = info; }

// Bit 7 has no accessor in this list; the others are compared and reset as one word.
#define FLAG(bit, Name) BIT_FLAG(m_flags, bit, Name)
  FLAG(0, AlwaysVisible)
  FLAG(1, FillPattern)
  FLAG(2, SolidFill)
  FLAG(3, OverPenColor)  // replaced by an override; likewise the next
  FLAG(4, OverPenNumber)
  FLAG(5, OverLinePatternId)
  FLAG(6, OverMaterialId)
  FLAG(8, OverFillPenColor)
#undef FLAG
  void reset() {  // the display type of hidden views stays
    setComplex();
    // Both category records are let go here, which may free them if nobody else holds them.
    m_native = GStyleInfo();
    m_drawInfo = m_parentDrawInfo = nullptr;
    m_flags = 0;
  }
  bool equals(GStyleRenderNode const& other) const {
    // Category records are compared by content if both are there; if one is null, the commands are
    // equal only when the other is null, too. Of the native style just the id counts, and the
    // parent's record isn't looked at.
    GContextCategoryInfo const* a = getDrawInfo();
    GContextCategoryInfo const* b = other.getDrawInfo();
    return getNativeGStyleInfo().getGStyleId() == other.getNativeGStyleInfo().getGStyleId() &&
           m_hiddenViewDisplayType == other.m_hiddenViewDisplayType && m_flags == other.m_flags &&
           (a && b ? a->equals(*b) : a == b);
  }
private:
  StructHiddenViewDisplayType m_hiddenViewDisplayType = StructHiddenView_None;
  GStyleInfo m_native;
  RefPtr<GContextCategoryInfo> m_drawInfo;
  RefPtr<GContextCategoryInfo> m_parentDrawInfo;
  std::uint32_t m_flags = 0;
};

// Shares an attribute of the application.
class GCustomAttrRenderNode : public gfx::Command<GAttrRenderNode> {
public:
  GCustomAttrRenderNode() : Command(RNT_CustomAttr) {}
  explicit GCustomAttrRenderNode(GCustomAttr* attribute) : Command(RNT_CustomAttr), m_customAttr(attribute) {}
  // Must not be called on a command made by the default constructor; ask hasCustomAttr first.
  GCustomAttr const& getCustomAttr() const { return *m_customAttr; }
  bool hasCustomAttr() const { return bool(m_customAttr); }
private:
  [[maybe_unused]] std::uint32_t m_spare = 0;
  RefPtr<GCustomAttr> m_customAttr;
};

#pragma pack(pop)
