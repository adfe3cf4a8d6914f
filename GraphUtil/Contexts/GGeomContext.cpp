/*
 * Keeps the state that drawing commands share within a context: open recordings and instances, and
 * the parameters that divide edges. Recorded commands go into the innermost storage, which begins
 * with the output's attributes and passes to the caller on closing. Edges that are drawn look up
 * their divisions here and go back to the command piece by piece. Questions about the view, page
 * and canvas are passed on to the context at each call.
 */
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GNodes/Faces/GEdge.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Stages/GStage.h"

void GGeomContext::appendSaveStorage(GRenderNode const& node) {
  if (m_savedStorages.empty()) return dbgCrash("GraphUtil/GGeomContext", "No recording is open.");
  SavedStorage& saved = m_savedStorages.back();
  saved.storage->append(node);
  // Arrays can nest, so they are counted: begin, begin, end leaves 1, and isSavingArray() still
  // answers true.
  if (node.getType() == RNT_Array) ++saved.numOpenArrays;
  if (node.getType() == RNT_ArrayEnd) --saved.numOpenArrays;
}

void GGeomContext::openSaveStorage(GRenderOutput* output) {
  Owner<GRenderNodeStorage> storage = std::move(m_spareStorage);
  if (!storage) storage = new GRenderNodeStorage;
// The included list expands this for its attributes, so that a replay starts from those that held
// when the recording was opened.
#define ATTRIBUTE(Name, name, cacheBit) storage->append(output->get##Name##Node());
#include "GraphUtil/Contexts/OutputOperations.def"
  int const code = output->getSiftLayerCode();
  m_savedStorages.append({std::move(storage), code});
  // An inner recording saves the code that is already widened, so the output has its own layers
  // back only once the outermost recording is closed.
  output->setSiftLayerCode(code | GRenderOutput::allLayers);
}

Owner<GRenderNodeStorage> GGeomContext::closeSaveStorage(GRenderOutput* output) {
  if (m_savedStorages.empty()) {
    dbgCrash("GraphUtil/GGeomContext", "No recording is open.");
    return nullptr;
  }
  output->setSiftLayerCode(m_savedStorages.back().siftLayerCode);
  Owner<GRenderNodeStorage> storage = std::move(m_savedStorages.back().storage);
  m_savedStorages.removeLast();
  return storage;
}
void GGeomContext::reuseSaveStorage(Owner<GRenderNodeStorage> storage) {
  // Emptied before it is kept, because openSaveStorage() appends to the spare at once and would
  // otherwise add to old commands.
  if (storage) storage->destroy();
  m_spareStorage = std::move(storage);
}

bool GGeomContext::popMirrorAndInstanceNum() {
  if (m_instances.empty()) return false;
  bool const mirror = m_instances.back().mirror;
  m_instances.removeLast();
  return mirror;
}

// Recordings opened since are closed from the innermost out, which puts the output's layer code
// back step by step; what they recorded is dropped.
void GGeomContext::returnTo(Place const& place, GRenderOutput* output) {
  m_state = place.state;
  m_groups.shorten(place.numGroupWords);
  while (m_savedStorages.size() > place.numRecordings) closeSaveStorage(output);
  while (m_instances.size() > place.numInstances) m_instances.removeLast();
}

void GGeomContext::sortEdgeDivision() {
  if (getAlreadySorted()) return;
  // The ends of the edge join its divisions: 0.7 and 0.3 become 0, 0.3, 0.7, 1. The flag keeps
  // them from being added at each lookup. Add divisions before the first lookup, as later ones
  // would stay out of order.
  for (auto& [edge, params] : m_edgeDivisions) {
    params.append(0);
    params.append(1);
    std::sort(params.begin(), params.end());
  }
  setAlreadySorted(true);
}

// Null means that the edge isn't divided. Edges are matched by address, so the node has to refer
// to the same edge object that the division was added for.
Arr<double> const* GGeomContext::findEdgeDivision(GFaceEdgeRenderNode const& node) {
  if (!getForwEdgeDivision() || node.getLinear()) return nullptr;
  sortEdgeDivision();
  auto const place = m_edgeDivisions.find(&node.getEdge());
  return place == m_edgeDivisions.end() ? nullptr : &place->second;
}
void GGeomContext::drawEdgeDivision(GFaceEdgeRenderNode const& node, GRenderOutput* output) {
  Arr<double> const* const params = findEdgeDivision(node);
  if (!params) return node.drawEdgeImpl(output);
  // Two neighbours in the list serve as the range of a piece: 0, 0.3, 0.7, 1 gives 0 to 0.3, 0.3
  // to 0.7 and 0.7 to 1.
  for (int i = 0; i + 1 < params->size(); ++i) node.drawEdgeImpl(&(*params)[i], output);
}
void GGeomContext::drawEdgeDivision(GFaceEdgeRenderNode const& node, double const* range, GRenderOutput* output) {
  double piece[2] = {range[0], range[1]};
  if (Arr<double> const* params = findEdgeDivision(node)) {
    // Only divisions strictly inside the range cut it, so none at its ends makes an empty piece.
    // With divisions at 0.3 and 0.7, the range 0.2 to 0.5 gives 0.2 to 0.3 here and leaves 0.3 to
    // 0.5.
    for (double const* param = std::upper_bound(params->begin(), params->end(), range[0]);
         param != params->end() && *param < range[1]; ++param) {
      piece[1] = *param;
      node.drawEdgeImpl(piece, output);
      piece[0] = *param;
    }
    piece[1] = range[1];
  }
  // Draws what is left after the last cut, or the whole range when nothing divides it.
  node.drawEdgeImpl(piece, output);
}

GView* GGeomContext::getGView() const { return m_context->getGView(); }
double GGeomContext::getMinLineWidth() const { return m_context->getViewportInfo().getMinLineWidth(); }
void GGeomContext::getPageClipRect(Outline2d* rect) const { m_context->getViewportInfo().getPageClipRect(rect); }
void GGeomContext::getPageViewBoundRect(Outline2d* rect) const {
  m_context->getViewportInfo().getPageViewBoundRect(rect);
}
void GGeomContext::getPageViewRect(Outline2d* rect) const { m_context->getViewportInfo().getPageViewRect(rect); }
float GGeomContext::getPageLineWidth() const {
  GView const* const view = getGView();
  GLineWidthRenderNode const& node = m_context->getLineWidthNode();
  // Without a view there is nothing to work out the page width with, so the command's own width is
  // used.
  return view ? node.findPageLineWidth(*view, m_context->getViewportInfo(), m_context->getThinLines())
              : node.getLineWidth();
}
float GGeomContext::getRealPageLineWidth() const {
  GView const* const view = getGView();
  GLineWidthRenderNode const& node = m_context->getLineWidthNode();
  return view ? node.findPageLineWidth(*view, m_context->getThinLines()) : node.getLineWidth();
}
COLORREF GGeomContext::getBkColor() const {
  GContextCanvasInfo const* canvas = m_context->getViewportInfo().getCanvasInfo();
  return canvas ? canvas->getBkColor() : 0;
}
bool GGeomContext::getPrehilited() const {
  GContextCanvasInfo const* canvas = m_context->getViewportInfo().getCanvasInfo();
  return canvas && canvas->getPrehilited();
}
bool GGeomContext::getGRepVisible(GRep const* rep, bool inDetail, Outline2d* outline, bool* inside) const {
  GContextViewportInfo const& viewport = m_context->getViewportInfo();
  return GStage::getGRepVisible(viewport, viewport.getGView(), rep, inDetail, outline, inside, nullptr, nullptr,
                                nullptr, nullptr, nullptr, nullptr);
}
