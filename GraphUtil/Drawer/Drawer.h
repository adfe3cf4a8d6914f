#pragma once
#include "GraphUtil/Drawer/DrawerSharedData.h"
#include "GraphUtil/Materials/AssetPool.h"
#include "GraphUtil/RenderNodes/FaceRenderNodes.h"
#include "GraphUtil/RenderNodes/GInstanceRenderNode.h"
#include "GraphUtil/RenderNodes/GroupRenderNodes.h"
#include "GraphUtil/RenderNodes/PayloadRenderNodes.h"

class ARasterImage;
class AString;
class GContextRender;
class GEdge;
class GFilling;
class GOutput;
class GRenderSettings;
class ImageInfoBase;
class RetouchTableRec;

enum ModelObjectType : int { ModelObject_Own = 1, ModelObject_Other = 2 };  // whose elements; bits

// What every drawing routine receives: one node of one draw of one view. A drawer holds what changes from node to node,
// and shares the rest with all other drawers of the draw. The traversal makes one on the stack for each node that it
// enters. While it lives, it is the traversal's current drawer; what was set on it ends with it.
//
// It answers whether and how the node is drawn (layers, filters, picks, pens), and sends the drawing commands to the
// context.
class Drawer {
public:
  CLASS_ALLOCATION;
  // Of a whole draw. Objects are borrowed, but for the viewport's record (shared; null: a new one) and the filters
  // (cloned). Elements are drawn between drawViewportNodeBegin and drawViewportNodeEnd, with the sift layer set to
  // theirs: else nothing of them is seen.
  Drawer(GView* view, GContext* context, GContextViewportInfo* viewportInfo, OcclusionMgrBase* occlusionMgr,
         OcclusionMgrBase* gpuOcclusionMgr, MFCView* mfcView, Arr<DrawFilter const*> const& drawFilters,
         DisplayStyle::Enum displayStyle, Arr<double[3]> const& clipPlanes, COLORREF bkColor, bool blackTextAndLines,
         StyleSettings const* styleSettings, AUnits const* units, bool isVHLR);
  // Of a node below. tags: further tags by which picks may name the node; their number may be 0, and -1 stands for: not
  // to be found by picks at all. Without a node it is just another drawer of the parent's.
  Drawer(Drawer const& parent, GNode const* node, int numTags = 0, int const* tags = nullptr);
  Drawer(Drawer const& parent) : Drawer(parent, nullptr) {}
  // With a state of its own. privateCopy: for another thread, with its own view, traversal and attributes too. Else
  // only for other elements.
  Drawer(Drawer* parent, bool privateCopy);
  ~Drawer();
  Drawer& operator=(Drawer const&) = delete;

  // --- this node
  // The setters answer what it was.
#define NODE_FLAG(Name, start)                       \
  bool get##Name() const { return m_node.m_##Name; } \
  bool set##Name(bool on) {                          \
    bool const before = m_node.m_##Name;             \
    m_node.m_##Name = on;                            \
    return before;                                   \
  }
#include "GraphUtil/Drawer/DrawerFields.def"
  bool getPushedTag() const { return m_pushedTag; }  // the current pick ends with a tag of this node
  bool setPushedTag(bool on) { return std::exchange(m_pushedTag, on); }
  bool isBaseDrawer() const { return m_node.pickDepth == -1; }  // not below any node
  GNode const* getCrNode() const { return m_node.crNode; }
  void setCrNode(GNode const* node) { m_node.crNode = node; }
  SiftLayer getSiftLayer() const { return m_node.siftLayer; }
  void setSiftLayer(SiftLayer layer) { m_node.siftLayer = layer; }
  ObjectType getObjectType() const { return m_node.objectType; }
  void setObjectType(ObjectType type) { m_node.objectType = type; }
  HiliteCode getHiliteCode() const { return m_node.hiliteCode; }
  void setHiliteCode(HiliteCode code);  // filters learn it too
  void setDrawPicks(bool on, HiliteType type) {
    setDrawPicks(on);
    setPicksHiliteType(type);
  }
  bool getRbDraw() const { return m_node.rbDraw; }             // something that follows the mouse
  void setRbDraw(bool on);                                     // and tells the context
  Drawer* getHostDrawer() const { return m_node.hostDrawer; }  // of the element that hosts this one
  void setHostDrawer(Drawer* host) { m_node.hostDrawer = host; }
  COLORREF getOverrideColor() const { return m_overrideColor; }  // forced on this node; gfx::noColor: none
  void setOverrideColor(COLORREF color) { m_overrideColor = color; }
  ElementId getLineworkGStyleIdOverride() const { return m_node.lineworkGStyleIdOverride; }
  void setLineworkGStyleIdOverride(ElementId id) { m_node.lineworkGStyleIdOverride = id; }
  // What nodes without a style of their own inherit, or null
  GStyleInfo const* getDefaultNativeGStyleInfo() const { return m_node.defaultNativeGStyleInfo; }
  void setDefaultNativeGStyleInfo(GStyleInfo const* info) { m_node.defaultNativeGStyleInfo = info; }
  ElementId getDefaultNativeGStyleId() const {
    return m_node.defaultNativeGStyleInfo ? m_node.defaultNativeGStyleInfo->getGStyleId() : ElementId();
  }
  GStyle const* getDefaultNativeGStyle() const {
    return m_node.defaultNativeGStyleInfo ? m_node.defaultNativeGStyleInfo->getGStyle() : nullptr;
  }
  ElementId getGStyleId(GNode const* node) const;  // the node's own style, or the inherited one

  // --- the whole draw
#define DRAW_VALUE(Type, Name, start, copiedBy)                         \
  gfx::FieldValue<Type> get##Name() const { return m_state->m_##Name; } \
  void set##Name(gfx::FieldValue<Type> value) { m_state->m_##Name = value; }
  // The setters of switches answer what it is now.
#define DRAW_SWITCH(Name, start, copiedBy)             \
  bool get##Name() const { return m_state->m_##Name; } \
  bool set##Name(bool on) { return m_state->m_##Name = on; }
#define VIEW_SWITCH(Name, start)                                     \
  bool get##Name() const { return m_state->viewDrawInfo->m_##Name; } \
  void set##Name(bool on) { m_state->viewDrawInfo->m_##Name = on; }
#include "GraphUtil/Drawer/DrawerFields.def"

  GView* getGView() const { return m_state->gView; }
  GView* swapGView(GView* view) { return std::exchange(m_state->gView, view); }  // answers the old one
  DBView* getDBView() const { return m_state->dbView; }                          // null: no particular one
  ElementId getDBViewId() const { return m_state->dbViewId; }
  void setDBView(DBView* view, ElementId id) {
    m_state->dbView = view;
    m_state->dbViewId = id;
  }
  ViewType getViewType() const { return getGView()->getViewType(); }
  double getGlobalToProjScale() const { return getGView()->globalToProjScale(); }
  double getProjToPageScale() const { return getGView()->projToPageScale(); }
  double getLocalToPageScale() const { return getGView()->localToPageScale(); }
  // Each output may be null
  void getViewVectors(double* right, double* up, double* dir) const { getGView()->getViewVectors(right, up, dir); }
  void localToPage(double const* in, double* out) const { getGView()->localToPage(in, out); }

  GContextViewportInfo const& getViewportInfo() const { return *m_state->viewportInfo; }
  void setViewportInfo(GContextViewportInfo const& info) { *m_state->viewportInfo = info; }  // for all who share it
  DrawingAlgorithm getDrawingAlgorithm() const { return getViewportInfo().getDrawingAlgorithm(); }
  void setDrawingAlgorithm(DrawingAlgorithm algorithm) { m_state->viewportInfo->setDrawingAlgorithm(algorithm); }
  bool getOcclusionCullingMode() const { return getDrawingAlgorithm() == DA_OcclusionCulling; }
  double getMinLineWidth() const { return getViewportInfo().getMinLineWidth(); }
  Canvas* getCanvas() const { return m_state->viewDrawInfo->canvas; }
  void setCanvas(Canvas* canvas) { m_state->viewDrawInfo->canvas = canvas; }
  int getCurrentViewportIdx() const { return m_state->viewDrawInfo->currentViewportIdx; }
  void setCurrentViewportIdx(int index) { m_state->viewDrawInfo->currentViewportIdx = index; }
  HiliteType getHiliteType() const { return m_state->viewDrawInfo->hiliteType; }
  void setHiliteType(HiliteType type) { m_state->viewDrawInfo->hiliteType = type; }

  GStage* getStage() const { return m_state->stage; }  // that draws now, or null
  void setStage(GStage* stage);
  GStageInfo* getStageInfo() const { return m_state->stageInfo.get(); }
  void setStageInfo(GStageInfo* info) { m_state->stageInfo = info; }
  GTraversal* getTraversal() const { return m_state->traversal.get(); }
  void setTraversal(GTraversal* traversal);  // and becomes its current drawer. Null: ends that
  void beginDraw();                          // becomes the traversal's current drawer ...
  void endDraw();                            // ... and gives way to the one before
  // Null at first: lines are drawn by GLineDrawingAlgorithmRegular
  GLineDrawingAlgorithm* getGLineDrawingAlgorithm() const { return m_state->gLineDrawingAlgorithm.get(); }
  void setGLineDrawingAlgorithm(GLineDrawingAlgorithm* algorithm);
  GDrawProvider* getDrawProvider() const { return m_state->drawProvider.get(); }  // may be null
  GDrawProvider const& askDrawProvider() const;  // the same, or one that gives the default answers
  void setDrawProvider(GDrawProvider* provider);
  bool isSelfConnected(ElementId element) const;

  // How much what is drawn fades into the background; 0: not at all. The increments answer the level before.
  int getViewDimLevel() const { return m_state->viewDimLevel; }
  int incViewDimLevel(int levels) { return std::exchange(m_state->viewDimLevel, m_state->viewDimLevel + levels); }
  int incViewDimLevel(bool isUndimmed, bool isUndimmedToo) {
    return incViewDimLevel(isUndimmed || isUndimmedToo ? 0 : 2);
  }
  void resetViewDimLevel(int level) { m_state->viewDimLevel = level; }
  int getElementDimLevel() const { return m_state->elementDimLevel; }
  int incElementDimLevel(int levels) {
    return std::exchange(m_state->elementDimLevel, m_state->elementDimLevel + levels + 1);
  }
  void resetElementDimLevel(int level) { m_state->elementDimLevel = level; }

  // Elements for later passes. unconsolidated: they then stand for themselves.
  Arr<GRepHolder>& getTransparentGReps() const { return m_state->viewDrawInfo->transparentGReps; }
  void addToTransparentGReps(GRepHolder const& record, bool unconsolidated) {
    addTo(getTransparentGReps(), record, unconsolidated);
  }
  Arr<GRepHolder>& getPickedGReps() const { return m_state->viewDrawInfo->pickedGReps; }
  void addToPickedGReps(GRepHolder const& record, bool unconsolidated) {
    addTo(getPickedGReps(), record, unconsolidated);
  }
  // The last of a stack of lists
  Arr<GRepHolder>& getAfterInstancedDrawGReps() const { return m_state->viewDrawInfo->afterInstancedDrawGReps.back(); }
  void pushAfterInstancedDrawGReps() { m_state->viewDrawInfo->afterInstancedDrawGReps.extend(); }
  void popAfterInstancedDrawGReps();  // the first list stays, emptied
  Arr<GRepHolder>& getClusterGReps() const { return m_state->clusterDrawInfo->gReps; }
  OwnerArr<GSilhouettesDrawInfo>& getClusterSilhouettesDrawInfo() const {
    return m_state->clusterDrawInfo->silhouettes;
  }

  // --- each element. category: receives that of the element's style; may be null
  void resetForNewGRep(GRep const* rep, ElementId* category);  // call it before the element is drawn
  // Writes the category only when there is a style
  void resetGFilterTestDataForNewGRep(GRep const* rep, ElementId* category);
  GFilterTestData* getGFilterTestData() const;  // brought up to date with view and node. Null: none
  void acquireGFilterTestData(Owner<GFilterTestData> data);
  void setCutPlaneOrigin(double* const origin);  // these two: nothing without filter test data
  void setCutPlaneOriginBase(double* const origin);
  void setIsElementSelected(bool on);
  void setKnowSelection(bool on);
  bool getInside() const;  // the element lies inside the view: nothing of it has to be clipped
  void setInside(bool on);

  // --- picks: what is drawn, and highlighted, of an element
  void setPicks(Arr<Pick*> const& picks);  // borrowed
  void swapPicks(Arr<Pick*>& sorted);      // exchanges them, for a while
  Arr<Pick*> const& getPicks() const { return m_state->picks; }
  Pick const& getCurrentPick() const;  // the path to this node. Only while getKeepPicksInfo
  Pick& getCurrentPick();
  bool getTagArr(Arr<int>* tags) const;              // the tags by which picks go on at this node; false: none
  bool includeSpecialEdge(GEdge const& edge) const;  // a pick names it as a cut edge
  // A pick names the edge of this node, and not only a face of it. end: 0 or 1, when it names that end; -1: any part
  bool isEdgePicked(GEdge const& edge, int end = -1) const;
  bool isTagNextInPickPath(int tag) const;
  bool skipGNodeByPick() const;               // this node isn't drawn, because of picks or its visible type
  bool skipSubNode(GNode const& node) const;  // nor that one below it
  // Picks go on there, as copies that the holder gets: it must outlive the drawer. So does what this view has retouched
  // of the linked model; a table of that model's own view may then take its place. Filters stay outside: until
  // some are set there (setDrawFilters), categories show that are hidden here.
  void descendIntoOtherDocument(OwnerArr<Pick>& holder);

  // --- filters
  DrawFilter const* getExclusionMgr() const { return m_state->exclusionMgr.get(); }
  void setExclusionMgr(DrawFilter const* filter);  // these two keep clones
  void acquireExclusionMgr(Owner<DrawFilter>&& filter);
  DrawFilter const* getViewsExclusionMgr() const { return m_state->viewsExclusionMgr.get(); }
  void setViewsExclusionMgr(DrawFilter const* filter);
  OwnerArr<DrawFilter> const& getDrawFilters() const { return m_state->drawFilters; }
  OwnerArr<DrawFilter>& getDrawFiltersForWrite() { return m_state->drawFilters; }
  void setDrawFilters(Arr<DrawFilter const*> const& filters);  // clones, too

  // --- layers: what the sift layer says
  bool draw_Detail() const { return isAny(SL_Detail); }
  bool draw_FaceLines_PatternLines() const { return isAny(SL_FaceLines | SL_PatternLines); }
  bool draw_Faces() const { return isAny(SL_Meshes) && !draw_Lights(); }
  bool draw_Lights() const { return isAny(SL_Lights); }
  bool draw_Lines() const { return isAny(SL_AllLines) && !draw_Lights(); }
  bool draw_ModelAnnotation() const { return isAny(SL_ModelAnnotation); }
  bool draw_ModelDefault() const { return isPass(SL_ModelDefault); }
  bool draw_ModelTransparent() const { return isPass(SL_ModelTransparent); }
  bool draw_Opaque() const { return isPass(SL_ModelDefault) || isPass(SL_OpaqueVariant) || isPass(SL_Underlay); }
  bool draw_PatternLines() const { return isAny(SL_PatternLines); }
  bool draw_Retouched() const { return isAny(SL_Retouched); }
  bool draw_Transparent() const {
    return isPass(SL_ModelTransparent) || isPass(SL_TransparentVariant) || isPass(SL_Overlay);
  }
  bool draw_Underlay() const { return isAny(SL_Underlay); }
  ElementId getSilhouetteGStyleId() const { return m_state->localSilhouetteMgr.getSilhouetteGStyleId(); }
  LocalSilhouetteManager& getLocalSilhouetteMgr() const { return m_state->localSilhouetteMgr; }
  bool drawingSilhouettes() const { return m_state->localSilhouetteMgr.drawingSilhouettes(); }
  static constexpr SiftLayer getAnnotationSiftLayersToDraw() { return SL_DrawnAnnotation; }
  static constexpr SiftLayer getSiftLayersToDrawInOcclusionPass() { return SL_ModelDefault | SL_AllKinds; }
  static SiftLayer getModelSiftLayersToDraw(ModelObjectType type);

  // --- what is drawn
  bool isExcluded(GNode const& node) const;  // by a filter
  bool isGStyleExcluded(ElementId gStyle) const;
  bool skipGNode(GNode const& node) const;  // never visible, cleaned or excluded
  bool skipGEdge(GNode const& node) const;  // the same for edges, of which all may be wanted
  bool isGNodeCleaned(GNode const& node) const { return isCleaned(node, VisType_Cleaned); }
  bool isGNodeHiliteCleaned(GNode const& node) const { return isCleaned(node, VisType_HiliteCleaned); }
  bool shouldDrawElement(GRep const* rep) const;
  bool shouldCheckVisibility() const;
  bool needClipByModelClipper() const;
  bool needTransparentHiliting(bool isTransparentAnyway) const;
  bool dontDraw(ElementId gStyle) const;  // in this pass, because of retouched linework
  bool dontDrawLines() const { return dontDraw(getGStyleIdAndRetouchTableRec(nullptr, 0)); }  // of this whole node
  bool useGStyleOverrider() const;
  bool getPrehiliting() const { return getDrawPicks() && getPicksHiliteType() == HiliteType_Prehilite; }
  bool getUseNativeColors() const { return getHiliteCode() == HiliteCode_None && !getOcclusionCullingMode(); }
  bool useFlatColors() const;  // surfaces have their material's colour, whatever the light
  bool drawAdvancedMaterial() const { return getCanUseAdvancedMaterial() && getHiliteCode() != HiliteCode_Hilite; }
  bool getForceThinLinesMode(PrintMode mode) const { return mode == PrintMode_Screen && getForceThinLinesMode(); }
  bool getUseThinLines(PrintMode) const { return false; }

  // --- styles and pens (DrawerPens.cpp)
  StyleSettings const* getStyleSettings() const { return m_state->styleSettings; }
  void setStyleSettings(StyleSettings const* settings);
  GStyleInfoCache& getGStyleInfoCache() const { return m_state->gStyleInfoCache; }
  GStyleStackOverrider const& getGStyleOverrider() const { return m_state->gStyleOverrider; }
  GStyleStackOverrider& getGStyleOverriderFW() { return m_state->gStyleOverrider; }
  void pushGStyleOverrider(GStyleOverrider const* overrider) { m_state->gStyleOverrider.push(overrider); }
  void popGStyleOverrider() { m_state->gStyleOverrider.pop(); }

  void adjustPen();  // chooses the pen of this node and tells the context; before its geometry is sent
  // Draws with that pen, and tells the context
  void selectCrPen(CanvasPen const* pen);
  // Tells the context the pen's style only
  void updateStyleForPen(CanvasPen const* pen);
  // Null: none was chosen so far
  CanvasPen const* getCrPen() const { return m_node.crPen; }
  void setCrPen(CanvasPen const* pen) { m_node.crPen = pen; }
  COLORREF getCrPen_PenColor() const {
    return getOcclusionCullingMode() ? getRGBOcclusionCull() : getCrPen() ? getCrPen()->getPenColor() : 0;
  }
  COLORREF getCrPen_RealPenColor() const { return getCrPen() ? getCrPen()->getRealPenColor() : gfx::noColor; }
  float getCrPen_PenWidth() const { return getCrPen() ? getCrPen()->getPenWidth() : 1; }
  bool getCrPen_ScreenSized() const { return getCrPen() && getCrPen()->getScreenSized(); }
  CanvasPenSet& getCanvasPenSet() const { return m_state->canvasPenSet; }
  CanvasPenSet& getOcclusionCanvasPenSet() const { return m_state->occlusionCanvasPenSet; }
  void clearCachedCanvasPens();  // between nodes: current pens lie there

  // The id of the style that replaces info's, or a style itself: one of the two, or neither.
  void getOverrideGStyleIdXorGStyle(GStyleInfo const* info, ElementId* id, GStyle const** style) const;
  // part: a RetouchTableKey::PickPart. record may be null
  ElementId getGStyleIdAndRetouchTableRec(RetouchTableRec const** record, int part) const;
  COLORREF getColor(GStyle const* style, bool* inherited) const;
  COLORREF getFillingPenColor(GFilling const& filling, FgOrBkg side, bool* overridden, bool* hasOwnColor) const;
  GStyle const* getGStyleFromGStyleId(ElementId id) const;  // never null while there is a category table
  // Never null
  GStyleInfo const* findGStyleInfo(ElementId id) const { return m_state->gStyleInfoCache.find(id); }
  ElementId getCategoryIdFromGStyleId(ElementId id) const { return findGStyleInfo(id)->getCategoryId(); }
  COLORREF rbShift(COLORREF color, COLORREF) const;  // lighter while something follows the mouse

  // --- materials (DrawerMaterials.cpp)
  // What surfaces are drawn with: the material of that id, or with -1 that of the style. An unknown one is the model's
  // default material. materialId may be null
  Material const* getMaterial(ElementId renderStyleId, ElementId gStyleId, COLORREF* color,
                              ElementId* materialId) const;
  Err getMaterialName(ElementId id, AString* name) const;
  Err getMaterialAppearanceName(ElementId id, AString* name) const;  // of the appearance that it shares, if any
  MaterialCache& getMaterialCache() const { return m_state->materialCache; }
  ARasterImage* accessImage(ImageInfoBase* info) const;
  // The decal on the face that is being drawn, as a copy that fits the face; null: none. It may bring a material along
  RefPtr<RenderingAssetHolder> getDecalAsset(GFace const& face, Material const* material, ElementId& materialId) const;
  DecalsByPick const* getPickToAssetMap() const;  // of the document that is being drawn; null: none
  RenderingAsset const* getAssetForCurrentPick(DecalsByPick const& decals) const;  // null: none
  bool isDecalHostNeedDirectTraverse(GRep const* rep) const;  // decals may lie on it: a recording wouldn't do

  // Switches of the process
  static bool getThinLines(PrintMode mode);
  static void setThinLines(bool on);
  static bool getThinPrehighlighting();
  static void setThinPrehighlighting(bool on);
  // Texts that the screen shows as well, each under a key. True: the key had one
  static bool setStringToDisplay(AString const& key, AString const& text);
  static bool clearStringToDisplay(AString const& key);
  static int getStringsToDisplay(Arr<AString>& texts);  // how many; by their keys
  static bool getDrawPolyNormals() { return s_drawPolyNormals; }
  static void setDrawPolyNormals(bool on) { s_drawPolyNormals = on; }
  static bool getDrawTessEdges() { return s_drawTessEdges; }
  static void setDrawTessEdges(bool on) { s_drawTessEdges = on; }
  static GPolygonMode getPolygonMode() { return s_polygonMode; }
  static void setPolygonMode(GPolygonMode mode) { s_polygonMode = mode; }

  // --- output (DrawerOutput.cpp)
  // the head of a chain: contexts that change what is drawn put themselves in front
  GContext* getContext() const { return m_state->context; }
  void setContext(GContext* context);
  GContext* getBottomContext() const;  // the one that really draws, or records
  // The same of those that this thread may change: workers share the context of the drawing thread. Null: none.
  GContext* getOwnBottomContext() const;
  GraphicsAPIType getAPIType() const { return getContext()->getAPIType(); }
  GCanvasAlgoType getCanvasAlgoType() const { return getContext()->getCanvasAlgoType(); }
  int getAuxOperations() const { return getContext()->getAuxOperations(); }
  bool needGStyles() const { return getAuxOperations() & AuxOperation_Styles; }
  bool needCategories() const { return getAuxOperations() & AuxOperation_Categories; }
  void flush() { getContext()->flush(); }
  bool present(CRect const& rect) { return getContext()->present(rect); }
  void getDepthRange(double* nearDepth, double* farDepth) const { getContext()->getDepthRange(nearDepth, farDepth); }
  void setDepthRange(double nearDepth, double farDepth) { getContext()->setDepthRange(nearDepth, farDepth); }
  void createProjectMatrix(double const* lo, double const* hi, double nearDist, double farDist, Trf4* result) const {
    getContext()->createProjectMatrix(lo, hi, nearDist, farDist, result);
  }
  void calculateViewPlanes(Trf4 const& model, Trf4 const& projection, Arr<double[3]>& planes) const {
    getContext()->calculateViewPlanes(model, projection, planes);
  }
  bool ignoreNoPolygonsInPhotoRenderer() const { return getContext()->ignoreNoPolygonsInPhotoRenderer(); }

  // The attributes that the next geometry is drawn with. Changed here, the colour and the state of the z-buffer go out
  // before each geometry; whoever changes another one sends it.
#define ATTRIBUTE(Name, name, cacheBit) \
  G##Name##RenderNode* name##Node() const { return m_state->attributes->name##Node(); }
#include "GraphUtil/Contexts/OutputOperations.def"
  GCommAttrRenderNode* commAttrNodeFW() const { return commAttrNode(); }
  void getAttr(GContextInfoZBuffer* out) const { *out = *m_state->attributes; }
  void getContextAttr(GContext* context);                               // takes over the context's attributes
  void drawColorNode(COLORREF color) { colorNode()->setColor(color); }  // goes out before the next geometry
  void drawColorNode(COLORREF color, float transparency) { colorNode()->setColor(color, transparency); }
  void drawLineWidthNode(float width);
  void drawLineWidthNode(float width, bool screenSized, bool thick, bool thin);
  void drawLineWidthNodeLines3D(bool on);
  void drawLineWidthNodeRoundLinesEnd(bool on);
  void drawLinePatternNode(GLinePatternRenderNode const& node);
  void drawLinePatternNode(ElementId pattern, Arr<double> const& segments, unsigned short pixelPattern,
                           bool screenSized);
  void drawMaterialNode(Material const* material, ElementId id, COLORREF color, bool advanced,
                        RenderingAssetHolder* asset);
  void drawCommAttrNode() { drawRenderNode(*commAttrNode()); }
  void drawClippingNode() { drawRenderNode(*clippingNode()); }
  void drawStyleNode() { drawRenderNode(*styleNode()); }
  float getMaterialTransparency(Material const* material, ElementId id, COLORREF color, bool advanced,
                                RenderingAssetHolder* asset) const;
  static bool isBuiltinMaterial(RenderingAsset const* asset, ElementId id);

  // Categories that are handed on with styles. A node's may be taken for the parent's of what stands below it.
  GContextCategoryInfo* getParentCategoryInfo() const { return styleNode()->getParentDrawInfo(); }
  void preserveParentCategoryInfo();
  void restoreParentCategoryInfo(GContextCategoryInfo* info) { styleNode()->setParentDrawInfo(info); }
  void resetCategoryInfo();

  // Geometry, with the attributes that must go before it
  void drawGeomNode(GGeomRenderNode const& node);
  void drawTextNode(GTextRenderNode const& node) { drawWithColor(node); }
  void drawRichTextNode(GRichTextRenderNode const& node) { drawWithColor(node); }
  void drawImageNode(GImageRenderNode const& node) { drawWithColor(node); }
  void drawDirectContext3D(GDirectContext3DRenderNode const& node) { drawWithColor(node); }
  GOutput* solidOutput();

  // Everything else goes out as it is.
  void drawRenderNode(GRenderNode const& node) const { getContext()->drawRenderNode(node); }
  void drawElementNodeBegin(GElementRenderNode const& node) { drawRenderNode(node); }
  void drawElementNodeEnd(GElementEndRenderNode const& node) { drawRenderNode(node); }
  void drawGroupNodeBegin(GRenderNode const& node) { drawRenderNode(node); }
  void drawGroupNodeEnd(GRenderNode const& node) { drawRenderNode(node); }
  void drawImposterNode(GImposterRenderNode const& node) { drawRenderNode(node); }
  void drawMatrixGroupNodeBegin(GRenderNode const& node, bool mirrored);
  void drawMatrixGroupNodeEnd(GRenderNode const& node, bool mirrored);
  void drawViewportNodeBegin(GViewportRenderNode const& node);  // afterwards the context's attributes are taken over
  void drawViewportNodeEnd(GViewportEndRenderNode const& node) { drawRenderNode(node); }
  void drawViewportPassNodeBegin(GViewportPassRenderNode const& node) { drawRenderNode(node); }
  void drawViewportPassNodeEnd(GViewportPassEndRenderNode const& node) { drawRenderNode(node); }
  void drawStorage(GRenderNodeStorage const* storage, SiftLayer layer) { getContext()->drawStorage(storage, layer); }

  // For z-buffer contexts; others ignore these.
  GContextZBuffer* _getContextZBuffer() const;  // null: it is another one
  void updateMatrix3d();
  void updateMatrix2d();
  void updateMatrixAnn();
  void clearDepth(double depth);
  void clearStencil(unsigned int value);
  void clearColor(COLORREF color);
  void getClipPlanes(Arr<double[3]>& planes) const;  // the context's
  void setClipPlanes(Arr<double[3]> const& planes);
  void drawNormals(FacetedTopology const& mesh);
  void drawTessEdges(FacetedTopology const& mesh);
  void drawStencilBuffer(GStencilData const& data, bool option1, bool option2, bool option3);
  void getClipPlanes(Arr<double[3]>* planes) const { *planes = m_state->clipPlanes; }  // the draw's own
  GContextRender* _getContextRender() const;
  GRenderSettings const* getRenderSettings() const;  // null: also when nothing is rendered

private:
  // What the drawers of nodes further down begin with
  struct NodeState {
    GNode const* crNode = nullptr;
    CanvasPen const* crPen = nullptr;
    Drawer* hostDrawer = nullptr;
    GStyleInfo const* defaultNativeGStyleInfo = nullptr;
    ElementId lineworkGStyleIdOverride;
    int firstPick = 0, endPick = 0;  // the picks that go through this node: a stretch of the draw's
    int pickDepth = -1;              // steps of the current pick
    int subTagCount = -1;            // tags in its last step
    SiftLayer siftLayer = SL_All;
    ObjectType objectType = ObjType_Drafting;
    HiliteCode hiliteCode = HiliteCode_None;
    bool rbDraw = false;
#define NODE_FLAG(Name, start) bool m_##Name : 1 = start;
#include "GraphUtil/Drawer/DrawerFields.def"
  };

  bool isAny(SiftLayer layers) const { return (getSiftLayer() & layers) != 0; }
  bool isPass(SiftLayer pass) const { return (getSiftLayer() & ~SL_AllKinds) == pass; }
  bool isCleaned(GNode const& node, VisibleType type) const;
  bool hasPicks() const { return m_node.firstPick != m_node.endPick; }
  void filterPicks(GNode const* node, int numTags, int const* tags);
  void popPickTag();
  void findRetouched(GRep const* rep);
  ElementId getOverriddenMaterialId(ElementId id) const;
  ElementId getMaterialGStyleId(ElementId gStyleId) const;
  bool needsPicksForDecals() const;
  void selectPenWrapper(GStyle const* style, GStyleInfo const* info);
  int findColorCaseIndex(COLORREF* hiliteColor) const;
  COLORREF findPenColor(GStyle const* style, int caseIndex, COLORREF* realColor);
  void drawZBufferAttr() const {
    if (getAPIType() == API_ZBuffer) drawRenderNode(*zBufferAttrNode());
  }
  void drawWithColor(GRenderNode const& node);
  static void addTo(Arr<GRepHolder>& list, GRepHolder const& record, bool unconsolidated);

  RefPtr<DrawerSharedData> m_state;
  NodeState m_node;
  Drawer* m_previous = nullptr;  // the traversal's current drawer before this one
  COLORREF m_overrideColor = gfx::noColor;
  bool m_pushedTag = false;
  static inline bool s_drawPolyNormals = false;
  static inline bool s_drawTessEdges = false;
  static inline GPolygonMode s_polygonMode{};
};
