#pragma once
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Bits.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/RefPtr.h"
#include "platform/gdi/Rect.h"
#include <atomic>

class ARasterImage;
class AString;
class CDC;
class GContextAuxInfoProvider;
class GContextViewportInfo;
class GNode;
struct Trf4;

enum GContextType : std::int32_t {
  ContextType_None = 0,
  ContextType_Window = 121,
  ContextType_Image = 122,
  ContextType_DeviceContext = 123
};
// How transparent bitmaps are drawn: see DisplayUtil::vectorizeTransparentBitmap. Polygons are refused
enum VectorizationType : std::int32_t { Vectorize_OneImage = 0, Vectorize_Strips = 401, Vectorize_Polygons = 403 };

// What storeState keeps
class GContextState {
public:
  CLASS_ALLOCATION;
  virtual ~GContextState() = default;
};

// How a device context turns coordinates into pixels
struct GContextDCState {
  CPoint viewportOrigin;
  XFORM worldTransform;
};

// A drawing context: an output that knows where it draws. Contexts form chains: one that changes or watches what is
// drawn wraps another, its owner context, and passes on to it.
class GContext : public GRenderOutput {
public:
  GContext();
  explicit GContext(GContext* owner);  // wraps owner, which must live longer
  ~GContext() override;

  // From the begin of a viewport on. Ask isViewportInfoValid first: without one the answer is an empty record.
  // The setter changes the record that the context has, for all who share it.
  virtual void setViewportInfo(GContextViewportInfo const& info);
  virtual GContextViewportInfo const& getViewportInfo() const;
  virtual bool isViewportInfoValid() const { return bool(m_viewportInfo); }
  GView* getGView() const override;  // of the viewport
  GGeomContext* getGeomContext() override;
  GContextViewportPassInfo const* getViewportPassInfo() const override { return m_viewportPassInfo.get(); }

  // Most contexts don't care for these commands. Viewports and passes become the current ones.
  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override;
  GRenderResults drawStyleNode(GStyleRenderNode const& node) override;
  GRenderResults drawCanvasNodeBegin(GCanvasRenderNode const& node) override;
  GRenderResults drawCanvasNodeEnd(GCanvasRenderNode const& node) override;
  GRenderResults drawViewportPassNodeBegin(GViewportPassRenderNode const& node) override;
  GRenderResults drawViewportPassNodeEnd(GViewportPassRenderNode const& node) override;
  GRenderResults drawViewportNodeBegin(GViewportRenderNode const& node) override;
  // Ends the outputs; the viewport stays the current one
  GRenderResults drawViewportNodeEnd(GViewportRenderNode const& node) override;
  GRenderResults drawElementNodeBegin(GElementRenderNode const& node) override;
  GRenderResults drawElementNodeEnd(GElementRenderNode const& node) override;
  GRenderResults drawGroupNodeBegin(GGroupRenderNode const& node) override;
  GRenderResults drawGroupNodeEnd(GGroupRenderNode const& node) override;
  GRenderResults drawCustomGeomNode(GCustomGeomRenderNode const& node) override;
  GRenderResults drawCustomAttrNode(GCustomAttrRenderNode const& node) override;
  GZBufferAttrRenderNode const& getZBufferAttrNode() const override;  // a new one

  // The picture
  virtual GraphicsAPIType getAPIType() = 0;
  virtual void clearBackground(CRect const& rect, COLORREF color) = 0;
  virtual void drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                              VectorizationType type) = 0;
  virtual void drawBegin() = 0;  // everything is drawn between the two, or the picture is lost
  virtual void drawEnd() = 0;
  virtual void flush() = 0;
  virtual void reset() = 0;                                 // attributes back to their start
  virtual bool present(CRect const& rect) { return true; }  // shows what was drawn
  virtual CDC* getDC() = 0;                                 // null: draws without one
  virtual Owner<GContextState> storeState();                // null: there is none to store

  virtual CRect const& getViewRect() const { return m_viewRect; }  // in pixels
  virtual void setViewRect(int width, int height) { m_viewRect = {0, 0, width, height}; }
  virtual int getDpi() const { return m_dpi; }
  virtual void setDpi(int dpi) { m_dpi = dpi; }
  virtual GContextType getContextType() { return m_contextType; }
  virtual void setContextType(GContextType type) { m_contextType = type; }
  virtual GCanvasAlgoType getCanvasAlgoType() { return m_canvasAlgoType; }
  virtual void setCanvasAlgoType(GCanvasAlgoType type) { m_canvasAlgoType = type; }

  // Parallel projection of the box between two corners, of which x and y count. Sides of no length count as 1e-9.
  virtual void createProjectMatrix(double const* lo, double const* hi, double nearDist, double farDist,
                                   Trf4* result) const;
  // Back from that matrix. Outputs may be null; of the corners x and y are written.
  virtual void getFrustumFromProjectMatrix(Trf4 const* matrix, double* lo, double* hi, double* nearDist,
                                           double* farDist) const;
  // The six planes round what is visible under model and then projection: 12 entries, a point and a unit normal each.
  virtual void calculateViewPlanes(Trf4 const& model, Trf4 const& projection, Arr<double[3]>& planes) const;

  // For contexts that have more to do
  virtual void drawSheetBegin() {}
  virtual void drawSheetEnd() {}
  virtual void setHasNRCR(bool on) {}  // the viewport is cropped to a region that is no rectangle
  virtual void drawNonRectangularCropRegion(SiftLayer layer) {}
  virtual void drawFrameBorder(COLORREF color, int width, AString const& text) {}
  virtual float getMaterialTransparency(GMaterialRenderNode const& node);  // 0 without a material
  virtual void getDepthRange(double* nearDepth, double* farDepth) {
    *nearDepth = 0;
    *farDepth = 1;
  }
  virtual void setDepthRange(double nearDepth, double farDepth) {}
  // True: also draws polygons that are marked to be left out in photo renderings
  virtual bool ignoreNoPolygonsInPhotoRenderer() const { return false; }
  virtual bool inFrame() const { return false; }
  virtual void beginFrame() {}
  virtual void endFrame() {}
  virtual bool inScene() const { return false; }
  virtual void beginScene() {}
  virtual void endScene() {}

  // The chain
  GContext* getOwnerContext() const { return m_ownerContext; }  // the context that this one wraps, or null
  void setOwnerContext(GContext* context) { m_ownerContext = context; }
  GContext* getTopContext() const { return m_topContext; }  // of the innermost context: the outermost one
  void setTopContext(GContext* context) { m_topContext = context; }

  // Switches that are set by whoever draws, and read by the drawing commands
#define FLAG(bit, Name) BIT_FLAG(m_flags, bit, Name)
  FLAG(0, ThinLines)   // lines are at most a pixel wide, where their command allows it
  FLAG(1, Prehilited)  // this and the next: highlight what is replayed, whose recording knows of no picks
  FLAG(2, Hilited)
  FLAG(3, ManipMode)  // this and the next: for the application
  FLAG(4, ManipModeDrawing)
  FLAG(5, ShowAllHiddenLines)             // also lines that their own element hides
  FLAG(6, HasDescendedIntoOtherDocument)  // this and the next: for the application
  FLAG(7, PreserveCoincidentLines)
#undef FLAG

  // The graphic nodes that are being drawn, innermost last
  void pushCrNode(GNode const* node) { m_crNodes.append(node); }
  void popCrNode();
  GNode const* getCrNode() const { return m_crNodes.empty() ? nullptr : m_crNodes.back(); }

  static int getDefaultDpi();  // of the screen
  // Receives the links of printed sheets. One a process, borrowed; null: nobody. The provider gets dc.
  static void setAuxInfoProvider(GContextAuxInfoProvider* provider, CDC* dc);
  static GContextAuxInfoProvider* getAuxInfoProvider();

  // Counted for statistics, by all contexts together
  // Some counts may be lost when threads meet
#define COUNTER(index, Name)                                                           \
  static int get##Name() { return s_counters[index].load(std::memory_order_relaxed); } \
  static void clear##Name() { s_counters[index].store(0, std::memory_order_relaxed); } \
  static void add##Name(int count) { s_counters[index].store(get##Name() + count, std::memory_order_relaxed); }
  COUNTER(0, NumDrawnLines)
  COUNTER(1, NumDrawnTriangles)
  COUNTER(2, NumDrawnExplodedTriangles)
  COUNTER(3, NumExtrudedTriangles)
  COUNTER(4, NumCustomGeometries)
  COUNTER(5, NumCustomEffects)
  COUNTER(6, OcclusionMode)
#undef COUNTER

protected:
  void init();  // back to the start, but for viewport, outputs and the node stack

  // Keep how the device context maps, and put it back. One state: a second pushDC replaces the first. Without a device
  // context: nothing.
  void pushDC();
  void popDC();
  static void pushDC(CDC* dc, GContextDCState* state);
  static void popDC(CDC* dc, GContextDCState const& state);

  // Made on demand by output() and solidOutput(). A clipped output stands before the one that it clips for, and ends
  // before it.
  Owner<GOutput> m_output;
  Owner<GOutput> m_clippedOutput;
  Owner<GOutput> m_solidOutput;
  Owner<GOutput> m_clippedSolidOutput;
  void clearOutputs();

private:
  RefPtr<GContextViewportPassInfo> m_viewportPassInfo;
  RefPtr<GContextViewportInfo> m_viewportInfo;
  RefPtr<GGeomContext> m_geomContext;  // wrappers make it on demand: most of them never need one
  GContext* m_ownerContext = nullptr;
  GContext* m_topContext = this;
  CRect m_viewRect;
  GContextDCState m_dcState;
  GContextType m_contextType = ContextType_None;
  GCanvasAlgoType m_canvasAlgoType = CanvasAlgo_None;
  int m_dpi;
  std::uint32_t m_flags = 0;
  Arr<GNode const*> m_crNodes;
  static inline std::atomic<int> s_counters[7];
};
