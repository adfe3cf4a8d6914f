/*
 * Draws one record in three nested steps: drawGRepImpl sets up the drawer and puts it back,
 * drawPreparedGRep picks a substitute, direct drawing or a recording, and drawRecorded finds or
 * makes the recording and replays it. Results travel back through flags: drawing leaves its
 * transparency in the drawer and the record, and drawGRepImpl reads the drawer's to list the
 * record for later passes. The guard classes change drawer, context and geometry context for one
 * scope, so settings are undone in the reverse order of the guards' construction.
 */
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/Display/GDisplayManager.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Stages/GDrawGRepConsolidationDataBase.h"
#include "GraphUtil/Stages/GRepSubstitute.h"
#include "GraphUtil/Stages/GStage.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "gensrc/DebugModes.h"
#include <optional>

// How a stage draws one element: it replays the element's recording, and makes that first where there is none.
//
// Worker threads come here in the draw mode that only traverses: they record and draw nothing. The drawing thread then
// comes in the mode that only draws. Both share the context and its geometry context, which workers therefore leave
// alone.

namespace {

bool draws(Drawer const& drawer) { return drawer.getDrawMode() & DrawMode_Draw; }

// What drawing an element changes in the drawer, and what is put back at its end, also after an exception
class DrawerState {
public:
  explicit DrawerState(Drawer& drawer) : m_drawer(drawer) {}
  DrawerState(DrawerState const&) = delete;
  ~DrawerState() {
    if (m_drawer.getContext() != m_context) m_drawer.setContext(m_context);
    m_drawer.setDirectTraverse(m_directTraverse);
    m_drawer.setCacheAttributeType(m_cacheAttributeType);
    m_drawer.setSiftLayer(siftLayer);
    m_drawer.resetElementDimLevel(m_elementDimLevel);
    m_drawer.resetViewDimLevel(m_viewDimLevel);
    if (m_changedData) m_changedData->setViewDetailLevel(m_detailLevel);
  }
  void setDetailLevel(ViewDetailLevel::Enum level) {
    m_changedData = m_drawer.getGFilterTestData();
    if (!m_changedData) return;
    m_changedData->resetDetailLevel(nullptr);  // to the view's: the category of the element before may have its own
    m_detailLevel = m_changedData->getViewDetailLevel();
    m_changedData->setViewDetailLevel(level);
  }
private:
  // Must stay the first member: the initializers below read the drawer through it, in order of
  // declaration.
  Drawer& m_drawer;
  GContext* const m_context = m_drawer.getContext();
  bool const m_directTraverse = m_drawer.getDirectTraverse();
  GCacheAttributeType const m_cacheAttributeType = m_drawer.getCacheAttributeType();
  int const m_elementDimLevel = m_drawer.getElementDimLevel(), m_viewDimLevel = m_drawer.getViewDimLevel();
  GFilterTestData* m_changedData = nullptr;
  ViewDetailLevel::Enum m_detailLevel = ViewDetailLevel::Undefined;
public:
  SiftLayer const siftLayer = m_drawer.getSiftLayer();
};

// While it lives, the context draws these layers, the element as one that lies inside the view or not, and with or
// without the lines that the element hides itself.
class ElementInContext {
public:
  ElementInContext(Drawer& drawer, GRepHolder const& record, SiftLayer layers)
    : m_output(*drawer.getContext()), m_context(*m_output.getGeomContext()),
      m_formerLayers(m_output.getSiftLayerCode()), m_wasInside(m_context.getInside()) {
    m_output.setSiftLayerCode(GRenderOutput::getSiftLayerCode(layers));
    m_context.setInside(record.getInside());
    m_context.setDontSkipLocallyHidden(
        drawer.getContext()->getShowAllHiddenLines() ||
        drawer.askDrawProvider().showsLocallyHidden(ElementId(record.getGRep()->getTag()), drawer.getDBView()));
  }
  ElementInContext(ElementInContext const&) = delete;
  ~ElementInContext() {
    // Reset to false, not to a former value: between elements the context skips locally hidden
    // lines.
    m_context.setDontSkipLocallyHidden(false);
    m_context.setInside(m_wasInside);
    m_output.setSiftLayerCode(m_formerLayers);
  }
private:
  GRenderOutput& m_output;
  GGeomContext& m_context;
  int const m_formerLayers;
  bool const m_wasInside;
};

// While it lives, silhouettes aren't put off until many can be computed at once.
class SilhouettesAtOnce {
public:
  explicit SilhouettesAtOnce(GGeomContext& context)
    : m_context(context), m_wasParallel(context.getUseParallelCalculationForSilhouetts()) {
    context.setUseParallelCalculationForSilhouetts(false);
  }
  SilhouettesAtOnce(SilhouettesAtOnce const&) = delete;
  ~SilhouettesAtOnce() { m_context.setUseParallelCalculationForSilhouetts(m_wasParallel); }
private:
  GGeomContext& m_context;
  bool const m_wasParallel;
};

// How a picked element is highlighted
struct Hiliting {
  bool hilite = false, prehilite = false;
  bool semiTransparent = false;  // its faces are drawn later, over everything else
  bool isRecorded = false;       // together with the picks. Else the context highlights what it replays

  Hiliting(GStage const& stage, Drawer const& drawer, GRepHolder const& record) {
    // With no picks to draw, or under API_Vhlr, the four flags stay false; otherwise exactly one
    // of hilite and prehilite becomes true.
    if (!drawer.getDrawPicks() || drawer.getAPIType() == API_Vhlr) return;
    GLayerAlgoType const type = stage.getLayerAlgo()->getLayerAlgoType();
    prehilite = type == LayerAlgo_Prehilite;
    hilite = !prehilite;
    semiTransparent = hilite && hilitesTransparently(type) && drawer.getSemiTransparent();
    isRecorded = isRecordedWithPicks(type, drawer, record);
  }

  // Tells whether the highlight belongs in the recording, and so which cache is searched. It is
  // static, and repeats the constructor's first test, because getStorage asks it without a
  // Hiliting at hand.
  static bool isRecordedWithPicks(GLayerAlgoType type, Drawer const& drawer, GRepHolder const& record) {
    if (!drawer.getDrawPicks() || drawer.getAPIType() == API_Vhlr) return false;
    if (replaysWithPicks(type) || drawer.draw_Underlay() || drawer.getAPIType() == API_Gdi) return true;
    if (drawer.getHasDescendedIntoOtherDocument() && !DebugModes::DontCachePickedGRepsInLinks.isOn()) return true;
    if (record.getDrawConsolidated() && record.getConsolidatedCachePicked()) return true;
    if (record.getGRep()->hasHilited()) return true;
    return !DebugModes::DontUseGeometryInstancingInZEG.isOn() && record.getGRep()->isInstanced();
  }
};

// While it lives, the context knows which element it replays, and highlights it.
class ReplayedElement {
public:
  ReplayedElement(GContext& context, GRepHolder const& record, Hiliting const& hiliting) : m_context(context) {
    set(record, hiliting.hilite && !hiliting.isRecorded, hiliting.prehilite && !hiliting.isRecorded);
  }
  ReplayedElement(ReplayedElement const&) = delete;
  // Clears instead of restoring, so two of these must not be nested on one context: the inner
  // one's end would take away the outer element's highlight.
  ~ReplayedElement() { set(GRepHolder(), false, false); }
private:
  void set(GRepHolder const& record, bool hilite, bool prehilite) {
    for (GContext* each = &m_context; each; each = each->getOwnerContext()) {  // whoever in the chain wants to know
      each->setHilited(hilite);
      each->setPrehilited(prehilite);
    }
    GInstanceTrfData* const instances = m_context.getGeomContext()->getInstanceTrfData();
    if (instances) instances->setCurrentGRep(record);
  }
  GContext& m_context;
};

// The layers of the recording that are replayed
SiftLayer findReplayedLayers(Drawer const& drawer, GDisplayManager* display, GRepHolder const& record,
                             bool drawsInstanced, Hiliting const& hiliting, SiftLayer layer) {
  using namespace DebugModes;
  SiftLayer left = SL_None;
  DisplayStyle::Enum const style = drawer.getDisplayStyle();
  if (style != DisplayStyle::Shading && style != DisplayStyle::Realistic && style != DisplayStyle::Raytrace) {
    if (display && display->getManipModeOptimization()) {
      if (!GfxDrawFillPatternsInManipMode.isOn()) left = SL_PatternLines;
      // HLR doesn't count as lit, so there the face lines stay. With lighting, a style such as
      // ShadingWithEdges loses them while the optimization is on, unless the debug mode keeps
      // them.
      bool const isLit = style != DisplayStyle::Wireframe && style != DisplayStyle::HLR && drawer.getLighting();
      if (GfxDontDrawFacesInHiddenLineManipMode.isOn() && style == DisplayStyle::HLR) left = left | SL_Meshes;
      else if (!GfxDrawEdgesInManipMode.isOn() && isLit) left = left | SL_FaceLines;
      if (layer & left) display->setManipModeDrawing(true);
    } else if (!drawsInstanced && record.getDropFaces()) {
      left = SL_Meshes;
    }
  }
  // A prehighlight shows no faces. A semi-transparent highlight is split over two passes: from
  // SL_Meshes | SL_FaceLines, with nothing else left out, the pass that finds transparent elements
  // replays SL_FaceLines, and the other one SL_Meshes.
  if (hiliting.prehilite) left = left | SL_Meshes;
  else if (hiliting.semiTransparent && drawer.getDrawingAlgorithm() != DA_GroundAndSun)
    left = left | (drawer.getFindTransparent() ? SL_Meshes : SL_FaceLines);
  return layer & ~left;
}

void replay(GStage const& stage, Drawer& drawer, GRepHolder const& record, Hiliting const& hiliting, SiftLayer layer,
            GRenderNodeStorage const* before, GRenderNodeStorage const& storage) {
  GContext& context = *drawer.getContext();
  GView& view = *drawer.getGView();
  struct FormerScale {  // comes back after an exception, too: the view goes on
    GView& view;
    double scale;
    ~FormerScale() { view.setTesselationScale(scale); }
  } const formerScale{view, view.getTesselationScale()};
  view.setTesselationScale(record.getGRep());
  ReplayedElement const replayedElement(context, record, hiliting);
  GInstanceTrfData const* const instances = context.getGeomContext()->getInstanceTrfData();
  bool const drawsInstanced = instances && instances->getDrawInstancedGeometry();
  GCanvasAlgo const* const canvas = stage.getCanvasAlgo();
  SiftLayer const replayed = findReplayedLayers(drawer, canvas ? canvas->getDisplayManager() : nullptr, record,
                                                drawsInstanced, hiliting, layer);
  ElementInContext const element(drawer, record, replayed);
  if (before) context.drawStorage(before);
  context.drawStorage(&storage);
  // Flushes while the guards still hold, so what is pending goes out with this element's layers
  // and highlight.
  context.flush();
}

// Records an element without its picks: the context highlights it when it is replayed.
class WithoutPicks {
public:
  WithoutPicks(Drawer& drawer, GRepHolder const& record) : m_drawer(drawer), m_record(record) {
    // m_picks starts empty, so the element is recorded without picks, while this object holds the
    // real ones until the destructor swaps them back.
    drawer.swapPicks(m_picks);
    drawer.setDrawPicks(false);
    record.setDrawPicks(false);
  }
  WithoutPicks(WithoutPicks const&) = delete;
  ~WithoutPicks() {
    m_drawer.swapPicks(m_picks);
    // Can be a plain true: drawRecorded asks for a recording without picks when hiliting.hilite is
    // set, and that needs a drawer that draws picks.
    m_drawer.setDrawPicks(true);
    m_record.setDrawPicks(m_recordDrawsPicks);
  }
private:
  Drawer& m_drawer;
  GRepHolder const& m_record;
  Arr<Pick*> m_picks;
  // Initialized before the constructor's body clears the record's flag, so this is the former
  // value.
  bool const m_recordDrawsPicks = m_record.getDrawPicks();
};

}

void GStage::drawGRepImpl(Drawer* drawer, GRepHolder const& record, GDrawGRepConsolidationDataBase* consolidation) {
  if (!record.getGRep()) return;
  gfx::ElementWalk const walk;
  // Cleared so that after drawing the flag tells about this element alone; the caller's value
  // returns at the end.
  bool const wasTransparent = drawer->getTransparent();
  drawer->setTransparent(false);
  {
    // The scope ends before the lists are filled, so layers and context are the stage's again
    // there, while the transparency found by drawing, which DrawerState doesn't restore, survives.
    DrawerState state(*drawer);
    bool const isTraversing = drawer->getDrawMode() & DrawMode_Traverse;
    // A record prepared earlier brings its own settings, which saves preparing the drawer again.
    // This doesn't hold for direct traversal, nor for a consolidated slave with picks while
    // traversing.
    bool const isPrepared = record.getPrepared() && !record.getDirectTraverse() &&
                            !(isTraversing && record.getConsolidatedSlave() && record.getDrawPicks());
    // A record that stands for a consolidated group supplies its settings itself, even if it isn't
    // marked as prepared.
    if (record.getConsolidatedGReps().empty() && !isPrepared) {
      prepareDrawerForGRep(drawer, record);
    } else {
      drawer->setDirectTraverse(record.getDirectTraverse());
      drawer->setDrawPicks(record.getDrawPicks());
      drawer->setShowSecretNodes(record.getShowSecretNodes());
      drawer->resetViewDimLevel(record.getViewDimLevel());
      drawer->setPreserveLines(record.getPreserveLines());
    }
    if (record.getViewDetailLevel() == ViewDetailLevel::Coarse) state.setDetailLevel(ViewDetailLevel::Coarse);

    drawGRepBegin(drawer, record);
    try {
      drawPreparedGRep(drawer, record, consolidation, state.siftLayer);
    } catch (...) {
      drawGRepEnd(drawer, record);
      throw;
    }
    drawGRepEnd(drawer, record);
  }
  if (draws(*drawer)) {
    if (drawer->getTransparent() && drawer->getFindTransparent() && drawer->getSiftLayer() & SL_Meshes) {
      if (drawer->getHasDescendedIntoOtherDocument()) drawer->setHostTransparent(true);
      else if (!drawer->getDontAddToTransparentGReps())
        drawer->addToTransparentGReps(record, record.getDrawConsolidated());
    }
    if (drawer->getDrawPicks() && drawer->getFindPicked())
      drawer->addToPickedGReps(record, record.getDrawConsolidated());
  }
  drawer->setTransparent(wasTransparent);
}

void GStage::drawPreparedGRep(Drawer* drawer, GRepHolder const& record, GDrawGRepConsolidationDataBase* consolidation,
                              SiftLayer layer) {
  using enum gfx::SubstituteShape;
  bool const isSmall = record.getDrawPoint() || record.getDrawLine() || record.getDrawBBox();
  if (isSmall) {
    // The flags are tried in order: with both getDrawPoint and getDrawBBox set, a point is drawn.
    // Nothing is recorded for such small elements.
    auto const shape = record.getDrawPoint() ? Point : record.getDrawLine() ? Line : Box;
    if (draws(*drawer)) gfx::drawGRepSubstitute(*drawer, record, shape, record.getMaxDim(), gfx::noColor);
  } else if (!drawer->getDirectTraverse()) {
    drawRecorded(drawer, record, consolidation, layer);
  } else if (draws(*drawer)) {
    SilhouettesAtOnce const silhouettes(*drawer->getContext()->getGeomContext());
    ElementInContext const element(*drawer, record, layer);
    m_layerAlgo->drawGRepDirect(drawer, record);
    // The flush must come before both guards end, or pending output would go out with the settings
    // of what follows.
    drawer->flush();
    record.setTransparentPart(drawer->getTransparent());
  }
}

// Looks for a usable recording, makes one if needed, and replays it where the mode draws. With a
// consolidation it skips the search and goes straight to recording.
void GStage::drawRecorded(Drawer* drawer, GRepHolder const& record, GDrawGRepConsolidationDataBase* consolidation,
                          SiftLayer layer) {
  Hiliting const hiliting(*this, *drawer, record);
  if (drawer->getAPIType() == API_Vhlr) {  // depends on everything else: nobody keeps it
    SiftLayer const recorded = drawer->getSiftLayer() & SL_Recordable;
    drawer->setSiftLayer(recorded | SL_AllKinds);
    drawer->setCacheAttributeType(CacheAttr_Vhlr);
    GRenderNodeStorage storage;
    m_layerAlgo->recordGRep(drawer, record, &storage);
    optimize(drawer, recorded, nullptr, &storage);
    if (draws(*drawer)) replay(*this, *drawer, record, hiliting, layer, nullptr, storage);
    return;
  }

  drawer->resetGFilterTestDataForNewGRep(record.getGRep(), nullptr);
  GRenderNodeStorageElement const *before = nullptr, *element = nullptr;
  if (!consolidation) element = getStorage(drawer, record, hiliting.isRecorded, &before);
  // A recording marked as not reusable counts as missing: as before it is dropped, as element it
  // is made again.
  if (before && before->getNotReusable()) before = nullptr;
  if (element && !element->getNotReusable()) {
    // A found recording sets in drawer and record what making it would have set, so that
    // drawGRepImpl decides the same either way.
    drawer->setTransparent(element->getTransparent() || hiliting.semiTransparent);
    record.setTransparentPart(drawer->getTransparent() || drawer->getSiftLayer() & SL_TransparentPasses);
    drawer->setNonInstanceable(element->getNonInstanceable());
    record.setNonInstanceable(element->getNonInstanceable());
  } else {
    // A highlighted element whose highlight isn't recorded is the one case recorded without picks.
    // Prehighlighted ones have hilite false and are recorded the ordinary way.
    element = createStorage(drawer, record, consolidation, /*withPicks=*/!hiliting.hilite || hiliting.isRecorded);
    // Overrides the recording's own result: an opaque element that is highlighted
    // semi-transparently must also reach the list of transparent ones.
    if (hiliting.semiTransparent) {
      drawer->setTransparent(true);
      record.setTransparentPart(true);
    }
  }
  // The element can be null, for example when createStorage found that the group is drawn from
  // another recording.
  if (element && draws(*drawer)) replay(*this, *drawer, record, hiliting, layer, before, *element);
}

// Records, optimizes and hands the storage to the layer algorithm, which returns the kept element.
// The drawer's layers and cache type stay changed until DrawerState puts them back.
GRenderNodeStorageElement const* GStage::createStorage(Drawer* drawer, GRepHolder const& record,
                                                       GDrawGRepConsolidationDataBase* consolidation, bool withPicks) {
  if (!drawer->getRunInMultiThreading()) ++m_numRecorded;
  std::optional<WithoutPicks> withoutPicks;
  // The optional lives to the end of the function, so optimize and the layer algorithm's
  // createStorage also see a drawer without picks.
  if (!withPicks) withoutPicks.emplace(*drawer, record);
  SiftLayer const recorded = drawer->getSiftLayer() & SL_Recordable;
  drawer->setSiftLayer(recorded);
  drawer->setCacheAttributeType(CacheAttr_Default);
  GRenderNodeStorage storage;
  m_layerAlgo->recordGRep(drawer, record, &storage);
  storage.trim();  // it is kept long
  drawer->setNonInstanceable((drawer->getDrawPicks() && DebugModes::DontUseGeometryInstancingForPickedGReps.isOn()) ||
                             record.getNonInstanceable() || !record.getGRep()->isInstanced());
  GRepHolder const formerGRep = drawer->getCrGRep();
  drawer->setCrGRep(record);
  optimize(drawer, recorded, consolidation, &storage);
  drawer->setCrGRep(formerGRep);

  bool const isTransparentPass = recorded & SL_TransparentPasses;
  bool const isUnfinished = consolidation && !consolidation->isComplete();
  // The group's transparency adds up over its members. If the second of three is transparent, the
  // consolidation carries true on, and the third, which completes it, makes the whole transparent
  // though opaque itself.
  bool const isTransparent = drawer->getTransparent() || (consolidation && consolidation->isTransparent());
  if (isUnfinished) {
    consolidation->setTransparent(isTransparent);
    record.setTransparentPart(record.getTransparentPart() || drawer->getTransparent() || isTransparentPass);
  } else {
    drawer->setTransparent(isTransparent);
    record.setTransparentPart(isTransparent || isTransparentPass);
  }
  // Read back from the drawer, so a change made during optimize counts too.
  record.setNonInstanceable(drawer->getNonInstanceable());

  if (!isUnfinished) return m_layerAlgo->createStorage(drawer, record, &storage);
  if (m_layerAlgo->getStorage(drawer, record, SL_None, 0, true)) return nullptr;  // the group is drawn from that one
  GRenderNodeStorageElement* const created = m_layerAlgo->createStorage(drawer, record, &storage);
  // Made while the group is incomplete, so a later drawRecorded that finds it must record anew
  // instead of replaying it.
  if (created) created->setNotReusable(true);
  return created;
}

GRenderNodeStorageElement const* GStage::getStorage(Drawer* drawer, GRepHolder const& record) const {
  return getStorage(drawer, record, Hiliting::isRecordedWithPicks(m_layerAlgo->getLayerAlgoType(), *drawer, record),
                    nullptr);
}

// Second may be null. Otherwise it receives a recording from an earlier pass that must be drawn as
// well, or null. It stays null on the early returns, where the result is already the whole
// element, so nothing is drawn twice.
GRenderNodeStorageElement const* GStage::getStorage(Drawer* drawer, GRepHolder const& record, bool cachePicked,
                                                    GRenderNodeStorageElement const** second) const {
  GRenderNodeStorageElement const* remembered = nullptr;
  if (second) *second = nullptr;
  if (drawer->getDrawPicks() && !cachePicked) {
    GRep const* const rep = record.getGRep();
    if (m_layerAlgo->getLayerAlgoType() == LayerAlgo_Prehilite) {
      // A prehighlight can use a recording of the whole element. Assemblies, reps that don't pick
      // sub-nodes, and a failed search go on to the ordinary lookup at the end.
      if (rep && !rep->isAssembly() && !rep->dontPickSubNodes()) {
        auto const whole = m_layerAlgo->getStorage(drawer, record, SL_ModelDefault | SL_AllKinds, 3, false);
        if (whole) return whole;
      }
    } else if (!(drawer->getSiftLayer() & SL_TransparentPasses)) {
      // Noted for the transparent pass. If this pass has the recordable layers L, the transparent
      // one searches for the recording of L: without transparency that is the answer, otherwise it
      // becomes second, and replay draws it before the transparent pass's own recording.
      record.setNonTransparentSiftLayer(drawer->getSiftLayer() & SL_Recordable);
    } else if (record.getNonTransparentSiftLayer() != SL_None) {  // its opaque part, which was drawn in an earlier pass
      remembered = m_layerAlgo->getStorage(drawer, record, record.getNonTransparentSiftLayer(), 0, false);
      if (remembered && !remembered->getTransparent()) return remembered;
    }
  }
  if (second) *second = remembered;
  return m_layerAlgo->getStorage(drawer, record, SL_None, 0, cachePicked);
}
