#pragma once
#include "GraphUtil/Contexts/GContextZBuffer.h"

class Drawer;

// Records instead of drawing: what the drawer sends to drawRenderNode goes into a storage, which can be replayed into
// any output later. An attribute is written where it changes. Those in force are written together before the first
// geometry, and again where a replay may leave something out: at both ends of instances and of what may be invisible,
// and before the next geometry after texts, arrays and what is placed on the screen.
class GContextStorage : public GContext {
public:
  // Begins with the drawer's attributes, and leaves the drawer's context as it is. All three are borrowed. attributes:
  // the kinds to record.
  GContextStorage(Drawer* drawer, GRenderNodeStorage* storage, GCacheAttributeType attributes);
  GRenderNodeStorage* getStorage() const { return m_storage; }

  GRenderResults drawRenderNode(GRenderNode const& node) override;
  void reset() override;  // the attributes back to their start
  void flush() override {}
#define ATTRIBUTE(Name, name, cacheBit) \
  G##Name##RenderNode const& get##Name##Node() const override { return m_info.get##Name##Node(); }
#include "GraphUtil/Contexts/OutputOperations.def"

  // What isn't about recording goes to the context that was the drawer's before.
#define PASSED_ON(drawNode, Node) \
  GRenderResults drawNode(Node const& node) override { return getOwnerContext()->drawNode(node); }
  PASSED_ON(drawMatrixNode, GMatrixRenderNode)
  PASSED_ON(drawElementNodeBegin, GElementRenderNode)
  PASSED_ON(drawElementNodeEnd, GElementRenderNode)
  PASSED_ON(drawGroupNodeBegin, GGroupRenderNode)
  PASSED_ON(drawGroupNodeEnd, GGroupRenderNode)
#undef PASSED_ON
  int getAuxOperations() const override { return m_auxOperations; }
  GContextViewportPassInfo const* getViewportPassInfo() const override {
    return getOwnerContext()->getViewportPassInfo();
  }
  GraphicsAPIType getAPIType() override { return m_apiType; }
  GContextViewportInfo const& getViewportInfo() const override { return getOwnerContext()->getViewportInfo(); }
  CRect const& getViewRect() const override { return getOwnerContext()->getViewRect(); }
  int getDpi() const override { return getOwnerContext()->getDpi(); }
  GContextType getContextType() override { return getOwnerContext()->getContextType(); }
  GCanvasAlgoType getCanvasAlgoType() override { return getOwnerContext()->getCanvasAlgoType(); }

  // The rest means nothing here: it is reported, and does nothing. Commands come by drawRenderNode only.
#define REFUSED(drawNode, Node) \
  GRenderResults drawNode(Node const&) override { return refuse("Not implemented (" #drawNode ")."); }
  REFUSED(drawColorNode, GColorRenderNode)
  REFUSED(drawLineWidthNode, GLineWidthRenderNode)
  REFUSED(drawLinePatternNode, GLinePatternRenderNode)
  REFUSED(drawCommAttrNode, GCommAttrRenderNode)
  REFUSED(drawMaterialNode, GMaterialRenderNode)
  REFUSED(drawClippingNode, GClippingRenderNode)
  REFUSED(drawZBufferAttrNode, GZBufferAttrRenderNode)
  REFUSED(drawStyleNode, GStyleRenderNode)
  REFUSED(drawVisiNode, GVisiRenderNode)
  REFUSED(drawGeomNode, GGeomRenderNode)
  REFUSED(drawTextNode, GTextRenderNode)
  REFUSED(drawRichTextNode, GRichTextRenderNode)
  REFUSED(drawImageNode, GImageRenderNode)
  REFUSED(drawImposterNode, GImposterRenderNode)
  REFUSED(drawDirectContext3DNode, GDirectContext3DRenderNode)
#undef REFUSED
#define REFUSED(operation) refuse("This method (" operation ") should not be called for GCOntextStorage.")
  GRenderResults drawCanvasNodeBegin(GCanvasRenderNode const&) override { return REFUSED("drawCanvasNodeBegin"); }
  GRenderResults drawCanvasNodeEnd(GCanvasRenderNode const&) override { return REFUSED("drawCanvasNodeEnd"); }
  GRenderResults drawViewportPassNodeBegin(GViewportPassRenderNode const&) override {
    return REFUSED("drawViewportPassNodeBegin");
  }
  GRenderResults drawViewportPassNodeEnd(GViewportPassRenderNode const&) override {
    return REFUSED("drawViewportPassNodeEnd");
  }
  GRenderResults drawViewportNodeBegin(GViewportRenderNode const&) override { return REFUSED("drawViewportNodeBegin"); }
  GRenderResults drawViewportNodeEnd(GViewportRenderNode const&) override { return REFUSED("drawViewportNodeEnd"); }
  GOutput* output() override {
    return REFUSED("output")
    , nullptr;
  }
#undef REFUSED
#define REFUSED(operation) refuse("This method (" operation ") should not be called for GContextStorage.")
  GOutput* solidOutput() override {
    return REFUSED("solidOutput")
    , nullptr;
  }
  void clearBackground(CRect const&, COLORREF) override { REFUSED("clearBackground"); }
  void drawBackground(ARasterImage*, CRect const&, CRect const&, VectorizationType) override {
    REFUSED("drawBackground");
  }
  void createProjectMatrix(double const*, double const*, double, double, Trf4*) const override {
    REFUSED("createProjectMatrix");
  }
  void getFrustumFromProjectMatrix(Trf4 const*, double*, double*, double*, double*) const override {
    REFUSED("getFrustumFromProjectMatrix");
  }
  void calculateViewPlanes(Trf4 const&, Trf4 const&, Arr<double[3]>&) const override { REFUSED("calculateViewPlanes"); }
  void setViewRect(int, int) override { REFUSED("setViewRect"); }
  void setDpi(int) override { REFUSED("setDpi"); }
  void setContextType(GContextType) override { REFUSED("setContextType"); }
  void setCanvasAlgoType(GCanvasAlgoType) override { REFUSED("setCanvasAlgoType"); }
  Owner<GContextState> storeState() override {
    return REFUSED("storeState")
    , nullptr;
  }
  void drawBegin() override { REFUSED("drawBegin"); }
  void drawEnd() override { REFUSED("drawEnd"); }
  bool present(CRect const&) override {
    return REFUSED("present")
    , true;
  }
  CDC* getDC() override {
    return REFUSED("getDC")
    , nullptr;
  }
#undef REFUSED

protected:
  GContextStorage() = default;  // records nothing, and has no context to pass anything on to
  GContextInfoZBuffer* crInfo() { return &m_info; }
  GContextInfoZBuffer const& crInfo() const { return m_info; }
  void addInitialAttr();  // writes all attributes in force

  // Is this kind of attribute recorded?
#define ATTRIBUTE(Name, name, cacheBit) \
  bool add##Name() const { return m_attributes & cacheBit; }
#include "GraphUtil/Contexts/OutputOperations.def"

private:
  static GRenderResults refuse(char const* message);
  bool keepAttribute(GRenderNode const& node);
  void writeState();

  GContextInfoZBuffer m_info;
  GRenderNodeStorage* m_storage = nullptr;
  GCacheAttributeType m_attributes{};
  // Asked for each node. The other context would be slow to answer, as another thread draws with it.
  int m_auxOperations = 0;
  GraphicsAPIType m_apiType{};
  bool m_isRecording = false;  // the attributes were written once: from now on their changes are
  bool m_isStale = true;       // the recording doesn't say what is in force
};
