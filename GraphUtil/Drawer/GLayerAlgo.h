#pragma once
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/GCustomLayerInfo.h"
#include "GraphUtil/Stages/GStageFactory.h"
#include "GraphUtil/Traversal/GTraversalFactory.h"

class DBView;
class Drawer;
class GRenderNodeStorage;
class GRenderNodeStorageElement;
class GRenderNodeStorageSymbolMap;
class GStageIterator;
class GViewportAlgo;

// One layer of a viewport. The application derives from it: there it draws the layer's elements through a stage, and
// keeps what was recorded of them. Held by RefPtr; it must outlive the draw. Large layers are drawn by several threads:
// those of prepareDrawerForGRep ... getOptimizationData then come in at once, each with a drawer of its own.
//
// To highlight elements, or parts of them, the layer gives the drawer the picks of all before it draws
// (Drawer::setPicks), and says in prepareDrawerForGRep which elements are meant (Drawer::setDrawPicks). The drawer
// borrows the picks: they live until no picture with them is half drawn. Many elements are highlighted as a whole while
// their usual recording is replayed. But flat pictures, instances and linked models need a second recording, made with
// the picks: the stage asks for it with cachePicked, and createStorage knows it by Drawer::getDrawPicks. When the picks
// change, it has to be made anew. To highlight parts in depth, too, all elements of a layer need it: its
// getLayerAlgoType answers LayerAlgo_WithPicks6, 12 or 14.
class GLayerAlgo {
public:
  GLayerAlgo(GViewportAlgo* viewport, SiftLayer layer);  // borrowed
  virtual ~GLayerAlgo();
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  // --- what the application does
  // Draws the layer with a drawer made for it, which ends on return. GRR_Stopped: incomplete. n comes unchanged from
  // drawLayer.
  virtual GRenderResults drawLayerImpl(Drawer* drawer, int n, SiftLayer layer) = 0;
  // Fills the empty storage with the element's drawing commands. Before it the drawer's layer is cut to SL_Recordable
  // and its attribute mask set.
  virtual void recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) = 0;
  // The element recorded earlier, or null: then it is recorded again. Pens, dashes and hidden edges are recorded for
  // the scale, direction and projection of the view, the drawer's switches, the styles, filters and picks: when one of
  // them has changed, answer null. layer SL_None: the record's own. kind 0: ordinary. kind 3 (with SL_ModelDefault |
  // SL_AllKinds): the whole element, for pre-highlighting. cachePicked: the one recorded together with its picks. An
  // element with the "not to be reused" flag is ignored.
  virtual GRenderNodeStorageElement const* getStorage(Drawer* drawer, GRepHolder const& record, SiftLayer layer,
                                                      int kind, bool cachePicked) = 0;
  // Makes an element from the filled storage and keeps it for the draw. Take the commands out with swap(): the storage
  // is deleted next.
  virtual GRenderNodeStorageElement* createStorage(Drawer* drawer, GRepHolder const& record,
                                                   GRenderNodeStorage* storage) = 0;

  // --- what it may add
  virtual GLayerAlgoType getLayerAlgoType() const { return LayerAlgo_Ordinary; }
  virtual int getAuxOperations() const { return 0; }
  // Sets the drawer's switches for the record; the answer goes to whoever asked the stage. When it marks the record as
  // prepared, it must also store DrawPicks, ShowSecretNodes, ViewDimLevel and PreserveLines in it: they are read back
  // instead of a second call.
  virtual bool prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record) { return true; }
  virtual void drawGRepBegin(Drawer* drawer, GRepHolder const& record) {}  // the stage is bound to the drawer by now
  virtual void drawGRepEnd(Drawer* drawer, GRepHolder const& record) {}    // called last
  // Draws the element at once, without recording: the drawer's DirectTraverse is set
  virtual void drawGRepDirect(Drawer* drawer, GRepHolder const& record) {}
  virtual bool skipBBoxTest() const { return false; }                // true: every record counts as visible and inside
  virtual void beginStageRun(Drawer* drawer) {}                      // before a run with at least one record
  virtual Owner<GStageIterator> createStageIterator(GStage* stage);  // never null
  // Null: symbols aren't shared between elements
  virtual GRenderNodeStorageSymbolMap* getOptimizationData(Drawer* drawer) { return nullptr; }
  virtual void* getIncrementBlocker() { return nullptr; }  // anything else: no hand-over to the main thread now
  // True: drawLayer calls drawLayer2 instead of drawLayerImpl, with the drawer's UseZEG set. Not where the viewport
  // shows vector hidden lines
  virtual bool supportZEG(Drawer* drawer) const { return false; }
  virtual GRenderResults drawLayer2(Drawer* drawer, int n, SiftLayer layer) { return GRR_GoOn; }

  // --- what it calls
  GRenderResults drawLayer(Drawer* parent, int n, SiftLayer layer);
  // Made by the factory. Without one: a warning and null. Likewise the next
  Owner<GStage> createStage(Drawer* drawer, SiftLayer layer);
  RefPtr<GTraversal> createTraversal(Drawer* drawer, SiftLayer layer);
  // These two take it over; the one already held: DualOwnership
  void setStageFactory(GStageFactory* factory) { m_stageFactory = factory; }
  void setTraversalFactory(GTraversalFactory* factory) { m_traversalFactory = factory; }
  // Finds the matching records, last first. False: none
  static bool getGRepsByObjectType(Arr<GRepHolder> const& in, ObjectType type, Arr<GRepHolder>* out);
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  GViewportAlgo* getViewportAlgo() const { return m_viewportAlgo; }
  DBView* getDBView() const;                                                        // the viewport's
  GCustomLayerInfo* getCustomLayerInfo() const { return m_customLayerInfo.get(); }  // shared, may be null
  void setCustomLayerInfo(GCustomLayerInfo* info) { m_customLayerInfo = info; }

private:
  mutable ThreadSafeReferenceCount m_refCount;
  RefPtr<GCustomLayerInfo> m_customLayerInfo;
  Owner<GTraversalFactory> m_traversalFactory;
  Owner<GStageFactory> m_stageFactory;
  GViewportAlgo* m_viewportAlgo;
  SiftLayer m_siftLayer;
};
