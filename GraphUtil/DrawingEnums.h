#pragma once
#include <cstdint>

// Any other answer than 0 also ends the run that receives it
enum GRenderResults : std::int32_t { GRR_GoOn = 0, GRR_Stopped = -11 };

enum GraphicsAPIType : std::int32_t {  // kind of the context drawn into; 3 bits in stored records
  API_None = 0,
  API_Gdi = 2,      // the GDI and the test context
  API_ZBuffer = 3,  // a GContextZBuffer: the z-buffer attribute node goes before every geometry node
  API_Render = 4,   // photo rendering: faces without colour nodes, decals looked up
  API_Vhlr = 5,     // vector hidden lines: recorded anew on every draw, with style nodes
  API_Export = 6,   // surfaces with material and colour; transparent faces are drawn at once and put off as well
};

// What a viewport is drawn for; 8 bits in stored records. The application numbers them: where the library knows a
// number by one effect only, that effect and the number name it.
enum DrawingAlgorithm : std::int32_t {
  DA_Default = 1,
  DA_OcclusionCulling = 2,  // everything in the colours of its id
  DA_TransparentHilite3 = 3,
  DA_Undimmed4 = 4,
  DA_Undimmed5 = 5,
  DA_Coordination6 = 6,  // these three highlight only coordination models transparently
  DA_Coordination10 = 10,
  DA_HiddenLines = 12,           // ordinary run of the hidden-line stage
  DA_HiddenLinesAllLayers = 13,  // its elements that belong to all layers
  DA_StyledPrehilite = 24,       // pre-highlighted pens keep the style's colour
  DA_Coordination26 = 26,
  DA_GroundAndSun = 29,  // no materials, no colours; boxes are stretched along the sun
  DA_AllVisible = 30,    // no visibility test
  DA_Undimmed31 = 31,
  DA_DepthOnly = 32,  // surfaces go only into the depth buffer
};
constexpr bool fadesDimmed(DrawingAlgorithm algorithm) {
  switch (algorithm) {
  case DA_OcclusionCulling:
  case DA_Undimmed4:
  case DA_Undimmed5:
  case DA_GroundAndSun:
  case DA_AllVisible:
  case DA_Undimmed31: return false;
  default: return true;
  }
}

enum GLayerAlgoType : std::int32_t {  // kind of a layer; 5 bits in stored records. Numbered and named likewise
  LayerAlgo_Ordinary = 0,
  LayerAlgo_WithPicks6 = 6,    // under these three picked elements are replayed with their picks
  LayerAlgo_StencilLines = 9,  // lines are kept by stencil on hardware too
  LayerAlgo_WithPicks12 = 12,
  LayerAlgo_HiddenLines = 13,  // back edges stay
  LayerAlgo_WithPicks14 = 14,
  LayerAlgo_Prehilite = 19,  // picked elements are pre-highlighted instead of highlighted
};
constexpr bool replaysWithPicks(GLayerAlgoType type) {
  return type == LayerAlgo_WithPicks6 || type == LayerAlgo_WithPicks12 || type == LayerAlgo_WithPicks14;
}
constexpr bool hilitesTransparently(GLayerAlgoType type) {
  return type != LayerAlgo_StencilLines && type != LayerAlgo_HiddenLines;
}

enum GCanvasAlgoType : std::int32_t {  // kind of a canvas
  CanvasAlgo_None = 0,
  CanvasAlgo_Print = 11,        // no fading; images at full quality
  CanvasAlgo_View = 12,         // in perspective views silhouettes are computed in parallel; so they are for the screen
  CanvasAlgo_Screen = 15,       // images load progressively, special bitmaps get a mask
  CanvasAlgo_VectorPrint = 17,  // no fading; transparent patterned faces aren't put off
};
constexpr bool fadesDimmed(GCanvasAlgoType type) { return type != CanvasAlgo_Print && type != CanvasAlgo_VectorPrint; }

enum SiftLayer : std::int32_t {  // a set of layers: the kinds of geometry and the pass
  SL_All = -1,
  SL_None = 0,

  // Kinds of geometry
  SL_CurveLines = 0x10000,
  SL_Meshes = 0x20000,
  SL_FaceLines = 0x100000,
  SL_PatternLines = 0x400000,
  SL_AllLines = SL_CurveLines | SL_FaceLines | SL_PatternLines,
  SL_AllKinds = SL_AllLines | SL_Meshes,

  // Passes
  SL_OtherElements = 0x1,  // beside the model's own
  SL_ModelDefault = 0x2,
  SL_Detail1 = 0x4,
  SL_Detail2 = 0x8,
  SL_Detail = SL_Detail1 | SL_Detail2,
  SL_Retouched = 0x10,
  SL_Underlay = 0x20,
  SL_OpaqueVariant = 0x100,
  SL_Numbering = 0x200,  // carries no kind of geometry: the occlusion stage only numbers its elements
  SL_WithoutKinds = 0x400 | SL_Numbering,
  SL_ModelTransparent = 0x4000,
  SL_TransparentVariant = 0x8000,
  SL_Lights = 0x1000000,
  SL_Overlay = 0x2000000,  // transparent, too
  SL_OpaquePasses = SL_ModelDefault | SL_Underlay | SL_OpaqueVariant,
  SL_TransparentPasses = SL_ModelTransparent | SL_TransparentVariant | SL_Overlay,

  // Passes of annotation: of the default pass, the variant and the underlay
  SL_DefaultAnnotation = 0x40,
  SL_VariantAnnotation = 0x800,
  SL_UnderlayAnnotation = 0x1000,
  SL_ModelAnnotation = SL_DefaultAnnotation | SL_VariantAnnotation | SL_UnderlayAnnotation,
  SL_ViewportAnnotation = 0x80 | SL_ModelAnnotation,  // what GContextViewportInfo::getAnnotationLayer tests
  SL_DrawnAnnotation = 0x2080 | SL_AllKinds,          // what the application draws as annotation, ...
  SL_DrawnModel = 0x273DF7E,                          // ... and as the model's own elements

  SL_ModelClipped = 0x200C722,  // passes that the model clipper cuts
  SL_Recordable = 0x253DFFE,    // what a recorded element may depend on
};
constexpr SiftLayer operator|(SiftLayer a, SiftLayer b) { return SiftLayer(std::int32_t(a) | std::int32_t(b)); }
constexpr SiftLayer operator&(SiftLayer a, SiftLayer b) { return SiftLayer(std::int32_t(a) & std::int32_t(b)); }
constexpr SiftLayer operator~(SiftLayer a) { return SiftLayer(~std::int32_t(a)); }

enum VisibleType : std::int32_t {  // 4 bits in a node's flags
  VisType_Ordinary = 0,
  VisType_PickedOrRetouched = 1,  // GFace::setInvisible(true)
  VisType_Secret = 2,             // only while secret nodes are shown
  VisType_ControlPlain = 3,       // a control: drawn as plain graphics while secret nodes are NOT shown
  VisType_ControlSecret = 4,      // the same while they are
  VisType_PickedExactly = 5,
  VisType_Tag = 6,    // GGTag; drawn like ordinary nodes
  VisType_Never = 7,  // GFace::setNoGraphics(true)
  VisType_PrehilitedExactly = 8,
  VisType_Cleaned = 9,         // hidden unless the tweak table lists the node
  VisType_HiliteCleaned = 10,  // the same while it isn't picked
};

// Selects the pens. Element graphics are one of the last two
enum ObjectType : std::int32_t { ObjType_Any = 1, ObjType_Drafting = 2, ObjType_Model = 3 };
enum ViewType : std::int32_t {  // dumps print these names, but 3 and 9 as numbers
  VT_Undefined = 0,
  VT_Plan = 1,
  VT_RPlan = 2,
  VT_Elevation = 3,
  VT_3d = 4,
  VT_Schedule = 5,
  VT_Drafting = 6,
  VT_Project = 7,
  VT_Report = 8,
  VT_AnonDrafting = 10,
  VT_Legend = 11,
  VT_SystemNavigator = 12
};
// Category tables may also answer 3, which stands for projection
enum GStyleType : std::int32_t { GStyleType_Projection = 1, GStyleType_Cut = 2 };
enum ProjectionMethodType : std::int32_t { Projection_None = 0, Projection_Parallel = 1, Projection_Perspective = 2 };
// What keeps its size when the scale changes: the one on the sheet, the one in the model, or something in between
enum ScaleControl : std::int32_t { ScaleControl_Sheet = 0, ScaleControl_Model = 1, ScaleControl_Adaptive = 2 };
enum HiliteCode : std::int32_t {
  HiliteCode_Unknown = -1,
  HiliteCode_None = 0,
  HiliteCode_Hilite = 1,
  HiliteCode_Prehilite = 2
};
enum HiliteType : std::int32_t { HiliteType_Hilite = 1, HiliteType_Prehilite = 2 };
enum PrintMode : std::int32_t { PrintMode_Screen = 1, PrintMode_Print = 2, PrintMode_Preview = 3 };
// Takes 4 bits in stored records
enum GRasterOperation : std::int32_t { GRasterOperation_Copy = 0, GRasterOperation_Mask = 1, GRasterOperation_Xor = 2 };
// Bits. Worker tasks traverse, the drawing thread then draws
enum GDrawMode : std::int32_t { DrawMode_Traverse = 1, DrawMode_Draw = 2, DrawMode_Full = 3 };
enum GCacheAttributeType : std::int32_t {  // attribute kinds that a recording keeps; bits
  CacheAttr_ZBuffer = 1,
  CacheAttr_Color = 2,
  CacheAttr_LineWidth = 4,
  CacheAttr_LinePattern = 8,
  CacheAttr_Material = 16,
  CacheAttr_CommAttr = 32,
  CacheAttr_Clipping = 64,
  CacheAttr_Style = 128,
  CacheAttr_Default = 127,
  CacheAttr_Vhlr = 254
};
enum GAuxOperation : std::int32_t {  // what an output wants besides geometry; bits
  AuxOperation_Styles = 0x8,         // style commands
  AuxOperation_Categories = 0x80,    // categories in them
  AuxOperation_RedLowest = 0x100,    // the order of colours in point clouds
  AuxOperation_BlueLowest = 0x200,
  AuxOperation_UnmovedLines = 0x400,  // silhouettes of meshes where they are: it keeps them before their mesh itself
  AuxOperation_OfGdi = 0x10,          // only the application knows these two
  AuxOperation_OfTest = 0x61,
};
