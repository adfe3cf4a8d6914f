/*
 * Overrides virtual calls of a drawing context so that the owner context answers them: drawing
 * operations and attributes by macros over a shared list, the rest by hand. The owner is fetched
 * at each call and used without a null test, so it has to be set first, by the wrapping
 * constructor or by setOwnerContext. Switches and the node stack aren't virtual, so a wrapper has
 * its own. getDC isn't passed on, and a class that is to be created has to supply it.
 */
#pragma once
#include "GraphUtil/Contexts/GContext.h"

namespace gfx {

// Passes on to its owner context whatever concerns the drawing. Contexts that wrap another one derive from it and
// override what they change or watch. Commands aren't passed on as they come: drawRenderNode leads to the operation of
// the command's kind here, and that one passes on. Its own are: the count of commands, the record of setViewportInfo
// and isViewportInfoValid, frames and scenes, sheets, crop regions.
class ForwardingContext : public GContext {
public:
  using GContext::GContext;
// An operation in the list becomes one override here, and its result comes back unchanged, so the
// caller sees the owner's answer.
#define DRAW_OPERATION(drawNode, Node) \
  GRenderResults drawNode(Node const& node) override { return getOwnerContext()->drawNode(node); }
// Nothing is cached here: an attribute is read from the owner at each call, so a change made there
// shows at once.
#define ATTRIBUTE(Name, name, cacheBit) \
  G##Name##RenderNode const& get##Name##Node() const override { return getOwnerContext()->get##Name##Node(); }
#include "GraphUtil/Contexts/OutputOperations.def"

  // These are the owner's own outputs. A wrapper that wants to change the geometry drawn into them
  // has to override both, or that geometry goes past it.
  GOutput* output() override { return getOwnerContext()->output(); }
  GOutput* solidOutput() override { return getOwnerContext()->solidOutput(); }
  int getAuxOperations() const override { return getOwnerContext()->getAuxOperations(); }
  GView* getGView() const override { return getOwnerContext()->getGView(); }
  GGeomContext* getGeomContext() override { return getOwnerContext()->getGeomContext(); }
  GContextViewportPassInfo const* getViewportPassInfo() const override {
    return getOwnerContext()->getViewportPassInfo();
  }
  GContextViewportInfo const& getViewportInfo() const override { return getOwnerContext()->getViewportInfo(); }

  GraphicsAPIType getAPIType() override { return getOwnerContext()->getAPIType(); }
  void clearBackground(CRect const& rect, COLORREF color) override { getOwnerContext()->clearBackground(rect, color); }
  void drawBackground(ARasterImage* image, CRect const& source, CRect const& destination,
                      VectorizationType type) override {
    getOwnerContext()->drawBackground(image, source, destination, type);
  }
  void drawBegin() override { getOwnerContext()->drawBegin(); }
  void drawEnd() override { getOwnerContext()->drawEnd(); }
  void flush() override { getOwnerContext()->flush(); }
  void reset() override { getOwnerContext()->reset(); }
  bool present(CRect const& rect) override { return getOwnerContext()->present(rect); }
  Owner<GContextState> storeState() override { return getOwnerContext()->storeState(); }

  // Override a getter and its setter together. With only setViewRect changed, say, getViewRect
  // would still report the owner's rectangle.
  CRect const& getViewRect() const override { return getOwnerContext()->getViewRect(); }
  void setViewRect(int width, int height) override { getOwnerContext()->setViewRect(width, height); }
  int getDpi() const override { return getOwnerContext()->getDpi(); }
  void setDpi(int dpi) override { getOwnerContext()->setDpi(dpi); }
  GContextType getContextType() override { return getOwnerContext()->getContextType(); }
  void setContextType(GContextType type) override { getOwnerContext()->setContextType(type); }
  GCanvasAlgoType getCanvasAlgoType() override { return getOwnerContext()->getCanvasAlgoType(); }
  void setCanvasAlgoType(GCanvasAlgoType type) override { getOwnerContext()->setCanvasAlgoType(type); }

  void createProjectMatrix(double const* lo, double const* hi, double nearDist, double farDist,
                           Trf4* result) const override {
    getOwnerContext()->createProjectMatrix(lo, hi, nearDist, farDist, result);
  }
  void getFrustumFromProjectMatrix(Trf4 const* matrix, double* lo, double* hi, double* nearDist,
                                   double* farDist) const override {
    getOwnerContext()->getFrustumFromProjectMatrix(matrix, lo, hi, nearDist, farDist);
  }
  void calculateViewPlanes(Trf4 const& model, Trf4 const& projection, Arr<double[3]>& planes) const override {
    getOwnerContext()->calculateViewPlanes(model, projection, planes);
  }
  // Without this pair the base class would answer 0 to 1 and drop what is set.
  void getDepthRange(double* nearDepth, double* farDepth) override {
    getOwnerContext()->getDepthRange(nearDepth, farDepth);
  }
  void setDepthRange(double nearDepth, double farDepth) override {
    getOwnerContext()->setDepthRange(nearDepth, farDepth);
  }
};

}
