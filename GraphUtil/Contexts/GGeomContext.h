#pragma once
#include "GNodes/Faces/GLod.h"
#include "GraphUtil/Contexts/GSilhouettesDrawInfo.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include "GraphUtil/RenderNodes/GInstanceTrfData.h"
#include "platform/foundation/ColorRef.h"
#include <map>

class Drawer;
class GContext;
class GEdge;
class GRep;
class GStageIterator;
class GView;
class LinearInterpolationOfNormals;
struct Outline2d;

// What drawing commands know about the draw that they belong to: each context has one. It decides what becomes of a
// command:
//   - skipped, while the skip depth isn't 0. Begins deepen it and ends raise it, so that a bracket is left out as a
//   whole;
//   - recorded, while a recording is open: into the one that was opened last;
//   - else drawn. Brackets that are drawn then lie on the stack of groups until they end.
// Held by RefPtr; used by the thread that draws into the context.
class GGeomContext {
public:
  CLASS_ALLOCATION;
  explicit GGeomContext(GContext* context) : m_context(context) {}
  GGeomContext(GGeomContext const&) = delete;
  virtual ~GGeomContext() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  // Skipping
  int getNumEnds() const { return m_state.numEnds; }  // how many ends are still to be passed over
  void pushNumEnds() { ++m_state.numEnds; }
  void popNumEnds() { --m_state.numEnds; }

  // Recording. It begins with the output's current attributes and takes in all four layers.
  bool getSaving() const { return !m_savedStorages.empty(); }
  // The begin of an array was recorded, and its end not yet
  bool isSavingArray() const { return getSaving() && m_savedStorages.back().numOpenArrays > 0; }
  void appendSaveStorage(GRenderNode const& node);
  void openSaveStorage(GRenderOutput* output);
  Owner<GRenderNodeStorage> closeSaveStorage(GRenderOutput* output);  // null, with a report, when none is open
  // Keeps it for the next recording: then a replay needn't allocate one
  void reuseSaveStorage(Owner<GRenderNodeStorage> storage);

  // Brackets that are open
  GRenderNodeStorage& getGroups() { return m_groups; }
  GRenderNodeStorage const& getGroups() const { return m_groups; }

  // Instances that are open
  void pushMirrorAndInstanceNum(bool mirror, int instanceNum) { m_instances.append({mirror, instanceNum}); }
  bool popMirrorAndInstanceNum();  // answers whether it was a mirroring one
  int getLastInstanceNum() const { return m_instances.empty() ? -1 : m_instances.back().number; }
  int getInstanceNesting() const { return m_instances.size(); }
  // data may be null
  void pushInstanceTrfData(GInstanceTrfData* data) { m_instanceTrfData.append(RefPtr<GInstanceTrfData>(data)); }
  void popInstanceTrfData() {
    if (!m_instanceTrfData.empty()) m_instanceTrfData.removeLast();
  }
  GInstanceTrfData* getInstanceTrfData() const {
    return m_instanceTrfData.empty() ? nullptr : m_instanceTrfData.back().get();
  }

  // Face edges are drawn in pieces between the points where something divides them, as parameters from 0 to 1.
  void addEdgeDivision(GEdge const& edge, double param) { m_edgeDivisions[&edge].append(param); }
  void sortEdgeDivision();
  // These two lead back to the command's drawEdgeImpl. Linear edges and those that nothing divides stay whole.
  void drawEdgeDivision(GFaceEdgeRenderNode const& node, GRenderOutput* output);
  void drawEdgeDivision(GFaceEdgeRenderNode const& node, double const* range, GRenderOutput* output);  // only this part
  void clearMap() { m_edgeDivisions.clear(); }

  // Silhouettes that are drawn later, many at a time. The lists belong to who pushes them.
  void pushSilhouettesDrawInfo(OwnerArr<GSilhouettesDrawInfo>* infos) { m_silhouettesDrawInfos.append(infos); }
  void popSilhouettesDrawInfo() {
    if (!m_silhouettesDrawInfos.empty()) m_silhouettesDrawInfos.removeLast();
  }
  OwnerArr<GSilhouettesDrawInfo>* getSilhouettesDrawInfo() const {
    return m_silhouettesDrawInfos.empty() ? nullptr : m_silhouettesDrawInfos.back();
  }
  void clearSilhouettesDrawInfo() {
    if (OwnerArr<GSilhouettesDrawInfo>* infos = getSilhouettesDrawInfo()) infos->clear();
  }
  // Uses all processors. The iterator may be null
  void calculateSilhouettes(Drawer* drawer, GStageIterator* iterator);
  bool getUseParallelCalculationForSilhouetts() const { return m_parallelSilhouettes; }
  void setUseParallelCalculationForSilhouetts(bool on) { m_parallelSilhouettes = on; }

  GLod& getLod() { return m_lod; }
  GLod const& getLod() const { return m_lod; }
  void setLod(GLod const& lod) { m_lod = lod; }
  // Borrowed, may be null
  LinearInterpolationOfNormals const* getCurveNormalDataPtr() const { return m_state.curveNormalData; }
  void setCurveNormalDataPtr(LinearInterpolationOfNormals const* data) { m_state.curveNormalData = data; }
  int getStoredNumEnt() const { return m_state.storedNumEnt; }
  void setStoredNumEnt(int count) { m_state.storedNumEnt = count; }
  COLORREF getBgColorDueToBgFilling() const { return m_state.bgColorDueToBgFilling; }  // gfx::noColor: none
  void setBgColorDueToBgFilling(COLORREF color) { m_state.bgColorDueToBgFilling = color; }

#define FLAG(bit, Name) BIT_FLAG(m_state.flags, bit, Name)
  FLAG(0, ForwEdgeDivision)  // edges are drawn in pieces: silhouettes end there, ...
  FLAG(1, BackEdgeDivision)  // ... also those that the element hides itself
  FLAG(2, AlreadySorted)     // the divisions of edges are
  FLAG(3, OverScaled)        // this and the next: fillings that are too dense to draw
  FLAG(4, OverScaledBackground)
  FLAG(5, TooSmall)  // this and the next: faces
  FLAG(6, BackOriented)
  FLAG(7, DoNotDrawFaceInterior)   // faces show nothing but their pattern lines, ...
  FLAG(8, DrawTransparent)         // ... unless this is set, too
  FLAG(9, Inside)                  // the element lies inside the view: nothing has to be clipped
  FLAG(10, DontSkipLocallyHidden)  // lines that the element hides itself are drawn, too
#undef FLAG

  // Asked of the context and its viewport
  GContext* getContext() const { return m_context; }
  GView* getGView() const;
  double getMinLineWidth() const;
  void getPageClipRect(Outline2d* rect) const;
  void getPageViewBoundRect(Outline2d* rect) const;
  void getPageViewRect(Outline2d* rect) const;
  float getPageLineWidth() const;      // of the lines that are drawn now
  float getRealPageLineWidth() const;  // without the viewport's minimum
  COLORREF getBkColor() const;         // of the canvas
  bool getPrehilited() const;
  bool getGRepVisible(GRep const* rep, bool inDetail, Outline2d* outline, bool* inside) const;

  // Where it stands between two commands. An exception that skips the ends of brackets leaves it to who catches it to
  // return there.
  struct State {  // what brackets set for their contents
    LinearInterpolationOfNormals const* curveNormalData = nullptr;
    int storedNumEnt = 0;
    int numEnds = 0;
    COLORREF bgColorDueToBgFilling = gfx::noColor;
    std::uint32_t flags = 0;
  };
  struct Place {
    State state;
    int numGroupWords = 0, numRecordings = 0, numInstances = 0;
  };
  Place getPlace() const { return {m_state, m_groups.size(), m_savedStorages.size(), m_instances.size()}; }
  void returnTo(Place const& place, GRenderOutput* output);

private:
  Arr<double> const* findEdgeDivision(GFaceEdgeRenderNode const& node);
  struct Instance {
    bool mirror;
    int number;
  };
  struct SavedStorage {
    Owner<GRenderNodeStorage> storage;
    int siftLayerCode;  // the output's, before
    int numOpenArrays = 0;
  };

  mutable ThreadSafeReferenceCount m_refCount;
  GContext* m_context;
  GRenderNodeStorage m_groups;
  Arr<SavedStorage> m_savedStorages;
  Owner<GRenderNodeStorage> m_spareStorage;
  Arr<Instance> m_instances;
  Arr<RefPtr<GInstanceTrfData>> m_instanceTrfData;
  std::map<GEdge const*, Arr<double>> m_edgeDivisions;
  Arr<OwnerArr<GSilhouettesDrawInfo>*> m_silhouettesDrawInfos;
  GLod m_lod;
  bool m_parallelSilhouettes = false;
  State m_state;
};
