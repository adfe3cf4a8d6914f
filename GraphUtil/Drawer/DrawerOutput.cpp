// What goes out to the drawing context, and in which order.
#include "GraphUtil/Contexts/GContextRender.h"
#include "GraphUtil/Drawer/Drawer.h"

// --- The chain of contexts

void Drawer::setContext(GContext* context) {
  m_state->context = context;
  // Passes the setting to the new context and to those that own it, up to but not including the
  // threads' context. With a null context the loop does nothing.
  for (; context && context != m_state->drawingThreadsContext; context = context->getOwnerContext())
    context->setShowAllHiddenLines(getShowAllHiddenLines());
}
// The last context before the threads' one, or the last of the chain if that one isn't met. Null
// if no context is set or if the current one is the threads' context itself.
GContext* Drawer::getOwnBottomContext() const {
  GContext *context = getContext(), *bottom = nullptr;
  for (; context && context != m_state->drawingThreadsContext; context = context->getOwnerContext()) bottom = context;
  return bottom;
}
GContext* Drawer::getBottomContext() const {
  // Unlike getOwnBottomContext(), this goes past the threads' context to the very end of the
  // chain. A context must be set.
  GContext* context = getContext();
  while (context->getOwnerContext()) context = context->getOwnerContext();
  return context;
}

void Drawer::getContextAttr(GContext* context) {
  GContextInfoZBuffer& attributes = *m_state->attributes;
  attributes.setColorNode(context->getColorNode());
  attributes.setLineWidthNode(context->getLineWidthNode());
  attributes.setLinePatternNode(context->getLinePatternNode());
  attributes.setMaterialNode(context->getMaterialNode());
  attributes.setStyleNode(context->getStyleNode());
  attributes.setCommAttrNode(context->getCommAttrNode());
  attributes.setClippingNode(context->getClippingNode());
  // With a context of another API the z-buffer attributes stay those of before.
  if (context->getAPIType() == API_ZBuffer) attributes.setZBufferAttrNode(context->getZBufferAttrNode());
}

// --- Attributes

void Drawer::setRbDraw(bool on) {
  // Switching off resets the background mode and raster operation just as switching on does, and
  // the node goes out at once.
  m_node.rbDraw = on;
  commAttrNode()->setBackgroundMode(BackgroundMode_Transparent);
  commAttrNode()->setRasterOperation(GRasterOperation_Copy);
  drawCommAttrNode();
}

// Changes only the width; the flags go out as they were last set in the node.
void Drawer::drawLineWidthNode(float width) {
  lineWidthNode()->setLineWidth(width);
  drawRenderNode(*lineWidthNode());
}
void Drawer::drawLineWidthNode(float width, bool screenSized, bool thick, bool thin) {
  GLineWidthRenderNode& node = *lineWidthNode();
  // The flags are set before the shorter overload sends the node, so flags and width go out
  // together.
  node.setScreenSized(screenSized);
  node.setThick(thick);
  node.setThin(thin);
  node.setGlobalThin(true);
  drawLineWidthNode(width);
}
void Drawer::drawLineWidthNodeLines3D(bool on) {
  lineWidthNode()->setLines3D(on);
  drawRenderNode(*lineWidthNode());
}
void Drawer::drawLineWidthNodeRoundLinesEnd(bool on) {
  lineWidthNode()->setRoundLinesEnd(on);
  drawRenderNode(*lineWidthNode());
}

void Drawer::drawLinePatternNode(GLinePatternRenderNode const& node) {
  linePatternNode()->assign(node);
  drawRenderNode(*linePatternNode());
}
void Drawer::drawLinePatternNode(ElementId pattern, Arr<double> const& segments, unsigned short pixelPattern,
                                 bool screenSized) {
  // Everything is set before the single send, so that the context doesn't get a new pattern with
  // the old sizing.
  linePatternNode()->setLinePattern(pattern, segments);
  linePatternNode()->setPixelLinePattern(pixelPattern);
  linePatternNode()->setScreenSized(screenSized);
  drawRenderNode(*linePatternNode());
}

void Drawer::drawMaterialNode(Material const* material, ElementId id, COLORREF color, bool advanced,
                              RenderingAssetHolder* asset) {
  // The ground and sun pass gets no material, and not even the z-buffer attributes are sent.
  if (getDrawingAlgorithm() == DA_GroundAndSun) return;
  drawZBufferAttr();
  GMaterialRenderNode& node = *materialNode();
  node.setMaterial(material, id, color, asset);
  node.setAdvancedMaterial(advanced);
  node.setFalseColor(getFalseColorMaterial());
  drawRenderNode(node);
}
float Drawer::getMaterialTransparency(Material const* material, ElementId id, COLORREF color, bool advanced,
                                      RenderingAssetHolder* asset) const {
  // Set up like the node in drawMaterialNode(), so the answer fits what would be drawn. It is a
  // temporary one: the drawer's own material node stays as it is and nothing is sent.
  GMaterialRenderNode node(material, id, color, asset);
  node.setAdvancedMaterial(advanced);
  node.setFalseColor(getFalseColorMaterial());
  return getBottomContext()->getMaterialTransparency(node);
}
bool Drawer::isBuiltinMaterial(RenderingAsset const* asset, ElementId id) {
  // An id of -3 without an asset, or with an empty one, is built in. An id of 12 is not, nor is -3
  // with a filled asset.
  return (!asset || asset->size() == 0) && id < ElementId(0);
}

// Must run before the next style sets its own draw info, since the present info is what becomes
// the parent's.
void Drawer::preserveParentCategoryInfo() { styleNode()->setParentDrawInfo(styleNode()->getDrawInfo()); }
void Drawer::resetCategoryInfo() {
  styleNode()->setDrawInfo(nullptr);
  styleNode()->setParentDrawInfo(nullptr);
}

// --- Geometry

void Drawer::drawGeomNode(GGeomRenderNode const& node) {
  // Attributes and colour must reach the context before the geometry they apply to. In
  // DA_GroundAndSun the colour is left out.
  drawZBufferAttr();
  if (getDrawingAlgorithm() != DA_GroundAndSun) drawRenderNode(*colorNode());
  drawRenderNode(node);
}
void Drawer::drawWithColor(GRenderNode const& node) {
  drawZBufferAttr();
  // Here the colour goes out whatever the algorithm.
  drawRenderNode(*colorNode());
  drawRenderNode(node);
}
GOutput* Drawer::solidOutput() {
  // The caller writes to the output itself, so attributes and colour have to be sent before it is
  // handed over.
  drawZBufferAttr();
  drawRenderNode(*colorNode());
  return getContext()->solidOutput();
}

// --- Brackets

void Drawer::drawMatrixGroupNodeBegin(GRenderNode const& node, bool mirrored) {
  drawRenderNode(node);
  // Mirroring reverses the winding of faces, so front and back change places. The negation swaps 0
  // and 1; the changed node isn't sent here.
  if (mirrored && getAPIType() == API_ZBuffer)
    zBufferAttrNode()->setFrontFaceOrientation(GFrontFaceOrientation(!zBufferAttrNode()->getFrontFaceOrientation()));
}
void Drawer::drawMatrixGroupNodeEnd(GRenderNode const& node, bool mirrored) {
  // Turning the orientation a second time restores it: 0 becomes 1 at the begin and 0 again at the
  // end. So the end needs the same value of mirrored as its begin.
  drawMatrixGroupNodeBegin(node, mirrored);
}

void Drawer::drawViewportNodeBegin(GViewportRenderNode const& node) {
  drawRenderNode(node);
  // Must follow the viewport node, so that the attributes are those the context holds afterwards.
  getContextAttr(getContext());
}

// --- Contexts of certain kinds

GContextZBuffer* Drawer::_getContextZBuffer() const { return dynamic_cast<GContextZBuffer*>(getContext()); }
GContextRender* Drawer::_getContextRender() const { return dynamic_cast<GContextRender*>(getContext()); }
GRenderSettings const* Drawer::getRenderSettings() const {
  return _getContextRender() ? _getContextRender()->getRenderSettings() : nullptr;
}

void Drawer::updateMatrix3d() {
  // The cast gives null without a context or with one of another kind, and the call then does
  // nothing. The same goes for the z-buffer calls below.
  if (GContextZBuffer* context = _getContextZBuffer()) context->updateMatrix3d();
}
void Drawer::updateMatrix2d() {
  if (GContextZBuffer* context = _getContextZBuffer()) context->updateMatrix2d();
}
void Drawer::updateMatrixAnn() {
  if (GContextZBuffer* context = _getContextZBuffer()) context->updateMatrixAnn();
}
void Drawer::getClipPlanes(Arr<double[3]>& planes) const {
  // With another kind of context, planes is left as it was and not emptied.
  if (GContextZBuffer* context = _getContextZBuffer()) context->getClipPlanes(planes);
}
void Drawer::setClipPlanes(Arr<double[3]> const& planes) {
  if (GContextZBuffer* context = _getContextZBuffer()) context->setClipPlanes(planes);
}

void Drawer::clearDepth(double depth) {
  if (GContextZBuffer* context = _getContextZBuffer()) {
    // Sent first, so that the clear runs under the attributes set last and not under those the
    // context had before. The other clears and the mesh calls below keep this order.
    drawRenderNode(*zBufferAttrNode());
    context->clearDepth(depth);
  }
}
void Drawer::clearStencil(unsigned int value) {
  if (GContextZBuffer* context = _getContextZBuffer()) {
    drawRenderNode(*zBufferAttrNode());
    context->clearStencil(value);
  }
}
void Drawer::clearColor(COLORREF color) {
  if (GContextZBuffer* context = _getContextZBuffer()) {
    drawRenderNode(*zBufferAttrNode());
    context->clearColor(color);
  }
}
void Drawer::drawNormals(FacetedTopology const& mesh) {
  if (GContextZBuffer* context = _getContextZBuffer()) {
    drawRenderNode(*zBufferAttrNode());
    context->drawNormals(&mesh);
  }
}
void Drawer::drawTessEdges(FacetedTopology const& mesh) {
  if (GContextZBuffer* context = _getContextZBuffer()) {
    drawRenderNode(*zBufferAttrNode());
    context->drawTessEdges(&mesh);
  }
}
void Drawer::drawStencilBuffer(GStencilData const& data, bool option1, bool option2, bool option3) {
  GContextZBuffer* const context = _getContextZBuffer();
  if (!context) return;
  drawRenderNode(*zBufferAttrNode());
  // Unlike the calls above, this one draws in the current colour, so the colour goes out as well.
  drawRenderNode(*colorNode());
  context->drawStencilBuffer(data, option1, option2, option3);
}
