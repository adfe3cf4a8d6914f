#pragma once
#include "GraphUtil/Stages/GAgent.h"
#include "GraphUtil/Stages/GRepHolderIdManager.h"
#include "GraphUtil/Stages/GRepsTraverse.h"
#include "GraphUtil/Stages/GStageIterator.h"
#include "platform/foundation/Owner.h"
#include "platform/foundation/RefPtr.h"

class GCanvasAlgo;
class GContextViewportInfo;
class GDisplayManager;
class GDrawGRepConsolidationDataBase;
class GLayerAlgo;
class GOverriderFading;
class GRenderNodeStorage;
class GRenderNodeStorageElement;
class GView;
struct Outline2d;

// 0: elements below a pixel are left out, and those below three are drawn as a box or a point (limits in Options). Else
// everything is drawn in full, however small.
extern int g_drawVerySmallObjects;

// Draws the elements of one layer. For each record it asks its skip agent whether the element can be seen; then its
// draw agent has the element replayed from its recording. What isn't recorded yet is recorded first: the layer
// algorithm does that, and keeps the recordings.
//
// A stage may run several times, and runs may nest where a linked document is drawn. GStageBase is the ordinary one.
class GStage {
public:
  CLASS_ALLOCATION;
  GStage(GLayerAlgo* layerAlgo, SiftLayer layer);  // borrowed
  GStage(GStage const&) = delete;
  virtual ~GStage();

  // --- a run. GRR_Stopped: the layer is incomplete
  virtual GRenderResults drawGReps(Drawer* drawer, Arr<GRepHolder>& records) = 0;
  // Any answer but 0: there is nothing to draw
  virtual GRenderResults drawGRepsBegin(Drawer* drawer, Arr<GRepHolder>& records, int count);
  // Call it after every begin. Large layers are drawn here
  virtual void drawGRepsEnd(Drawer* drawer, Arr<GRepHolder>& records);
  GRenderResults getEndResult() const { return m_endResult; }  // of the last end

  // --- a record of it. Workers come here too
  virtual bool prepareDrawerForGRep(Drawer* drawer, GRepHolder const& record);  // asks the layer algorithm
  virtual void drawGRep(Drawer* drawer, GRepHolder const& record);
  virtual void drawGRepBegin(Drawer* drawer, GRepHolder const& record);
  virtual void drawGRepEnd(Drawer* drawer, GRepHolder const& record);
  virtual void pushGRepOverriders(Drawer* drawer, GRepHolder const& record);  // colours fade where the view is dimmed
  virtual void popGRepOverriders(Drawer* drawer, GRepHolder const& record);
  virtual void postProcessTargets(Drawer* drawer) {}

  // The usable recording of an element, or null. cachePicked: the one that was made together with its picks. second:
  // receives one that is to be replayed before it, or null.
  GRenderNodeStorageElement const* getStorage(Drawer* drawer, GRepHolder const& record) const;
  GRenderNodeStorageElement const* getStorage(Drawer* drawer, GRepHolder const& record, bool cachePicked,
                                              GRenderNodeStorageElement const** second) const;

  // Shows what is drawn so far, when it is time. GRR_Stopped: the user has interrupted the draw.
  GRenderResults displayIncrementIfReady(Drawer* drawer);

  // --- visibility, from nothing but an element's bounding box. Outputs may be null, except inside. They say:
  //   outline: where on the page it is; inside: nothing of it has to be clipped;
  //   drawBBox, drawPoint, drawLine: so small that a box, a point or a line along axis maxDim will do; dropFaces: its
  //   lines will do
  static bool getGRepVisible(GContextViewportInfo const& viewport, GView const* view, GRep const* rep,
                             bool skipModelClip, Outline2d* outline, bool* inside, bool* drawBBox, bool* drawPoint,
                             bool* dropFaces, bool* drawLine, unsigned* maxDim, GDisplayManager* display);
  // The same for a record; true: NOT visible. testMembers: elements that are drawn together are tested one by one, else
  // they count as not visible.
  static bool testGRep(GContextViewportInfo const& viewport, GView const* view, GRepHolder const& record,
                       bool testMembers, Outline2d* outline, bool* inside, bool* drawBBox, bool* drawPoint,
                       bool* dropFaces, bool* drawLine, unsigned* maxDim, GDisplayManager* display);
  // Copies the visible records, with the findings in their flags, and answers how many. outlines may be null.
  static int clipGRepsArray(GContextViewportInfo const& viewport, Arr<GRepHolder> const& in, bool testMembers,
                            Arr<GRepHolder>* out, Arr<Outline2d>* outlines);

  // --- agents. The stage takes a new one over; the one before comes back with restore
  GAgent* getDrawAgent() const { return m_drawAgents.back().get(); }
  GAgent* getSkipAgent() const { return m_skipAgents.back().get(); }
  void setDrawAgent(Owner<GAgent> agent);
  void setSkipAgent(Owner<GAgent> agent);
  void restoreOldDrawAgent();
  void restoreOldSkipAgent();

  GLayerAlgo* getLayerAlgo() const { return m_layerAlgo; }
  GCanvasAlgo* getCanvasAlgo() const;                   // that the layer is drawn on, or null
  int getNumRecorded() const { return m_numRecorded; }  // elements that the drawing thread has recorded so far
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  // The iterator of the present run, else null
  GStageIterator* getStageIterator() const {
    return m_stageIterators.empty() ? nullptr : m_stageIterators.back().get();
  }
  GRepsTraverse* getGRepsTraverse() { return &m_grepsTraverse; }
  GRepHolderIdManager* getGRepHolderIdManager() { return &m_grepHolderIdManager; }
  void setDoNotUpdateIds(bool on) { m_doNotUpdateIds = on; }     // records keep the numbers that they have
  bool getDrawIncremental() const { return m_drawIncremental; }  // the picture is shown while it is drawn
  void setDrawIncremental(bool on) { m_drawIncremental = on; }
  bool getUseGpuOcclusionCulling() const { return m_useGpuOcclusionCulling; }  // for layer algorithms
  void setUseGpuOcclusionCulling(bool on) { m_useGpuOcclusionCulling = on; }

protected:
  // consolidation may be null
  void drawGRepImpl(Drawer* drawer, GRepHolder const& record, GDrawGRepConsolidationDataBase* consolidation);
  // Makes a fresh recording smaller.
  virtual void optimize(Drawer* drawer, SiftLayer layer, GDrawGRepConsolidationDataBase* consolidation,
                        GRenderNodeStorage* storage);
  bool needFadingOverrider(Drawer* drawer) const;
  bool needsStencilingOverrider(Drawer* drawer) const;

private:
  void drawPreparedGRep(Drawer* drawer, GRepHolder const& record, GDrawGRepConsolidationDataBase* consolidation,
                        SiftLayer layer);
  void drawRecorded(Drawer* drawer, GRepHolder const& record, GDrawGRepConsolidationDataBase* consolidation,
                    SiftLayer layer);
  // Records an element and lets the layer algorithm keep that. Null: there is nothing to replay for this record.
  GRenderNodeStorageElement const* createStorage(Drawer* drawer, GRepHolder const& record,
                                                 GDrawGRepConsolidationDataBase* consolidation, bool withPicks);
  void bind(Drawer* drawer);
  void unbind(Drawer* drawer);
  // A run binds the stage for all its records. All threads would wait for each other if they counted every one.
  bool isRunning() const { return m_numRuns.get() > 0; }

  GLayerAlgo* m_layerAlgo;
  SiftLayer m_siftLayer;
  GRepsTraverse m_grepsTraverse;
  GRepHolderIdManager m_grepHolderIdManager;
  OwnerArr<GStageIterator> m_stageIterators;    // of the runs that are under way, the innermost last
  ThreadSafeReferenceCount m_numRuns;           // that are under way
  OwnerArr<GAgent> m_drawAgents, m_skipAgents;  // the last ones act. Never empty
  Owner<GOverriderFading> m_fadingOverrider;    // of the element that is drawn, or of the link around it
  ThreadSafeReferenceCount m_bindCount;         // begins without their ends: meanwhile the drawer knows this stage
  int m_numRecorded = 0;
  GRenderResults m_endResult = GRR_GoOn;
  bool m_doNotUpdateIds = false;
  bool m_drawIncremental = false;
  bool m_useGpuOcclusionCulling = false;
};
