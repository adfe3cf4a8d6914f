#pragma once
#include "GraphUtil/Picking/RetouchTable.h"
#include "platform/foundation/Arr.h"
#include <unordered_map>

class GEdge;
class GRep;
class SilhouetteViewInfo;
class StyleSettings;

// Decides for one draw which edges are silhouettes: one of the two faces is seen from the front, the other from behind.
// They are drawn in the view's silhouette style. An edge can be one along a part of its length only; its record then
// has a segment with the style for each such part.
class LocalSilhouetteManager {
public:
  enum Status : int { NotSilhouette = 1, WholeSilhouette = 2, PartlySilhouette = 3 };

  // slow: finds out for itself where silhouettes cross an edge. Otherwise the computation of silhouettes hands that
  // over
  explicit LocalSilhouetteManager(bool slow = false) : m_slow(slow) {}
  void assign(LocalSilhouetteManager const& other) { *this = other; }

  ElementId getSilhouetteGStyleId() const { return m_silhouetteGStyleId; }  // -1: silhouettes aren't drawn
  void setSilhouetteGStyleId(ElementId id) { m_silhouetteGStyleId = id; }
  bool drawingSilhouettes() const { return m_silhouetteGStyleId.isValid(); }

  // For the computation of silhouettes: clearEdges, fill the two arrays, processOutputArrays. Each entry is an edge
  // that is crossed, and where. Null: nobody wants them.
  void clearEdges();
  Arr<GEdge*>* getEdgesOutputArray() { return takesOutput() ? &m_edges : nullptr; }
  Arr<double>* getParamsOutputArray() { return takesOutput() ? &m_params : nullptr; }
  void processOutputArrays();

  RetouchTableRec const* getEdgeRec(int tag) const;  // null: there is none
  // outRec (may be null) receives the edge's record, or null. What the user has drawn over in the view (both may be
  // null) goes first.
  Status isLocalSilhouetteEdge(GEdge const& edge, SilhouetteViewInfo const& view, RetouchTableRec const** outRec,
                               RetouchTable const* table, RetouchTableRec const* retouchRec);

  // Only some kinds of elements have them.
  static bool noLocalSilhouettesOnCategory(ElementId category);
  static bool noLocalSilhouettesOnGRep(StyleSettings const* settings, GRep const* grep);

private:
  static constexpr Status AsRecorded{}, Failed{-1};  // the edge's record tells; nothing is known
  bool takesOutput() const { return drawingSilhouettes() && !m_slow; }
  bool isUsable() const;
  void clearRecords();
  void breakRecords();
  Status classify(GEdge const& edge, SilhouetteViewInfo const& view, RetouchTableRec* rec) const;
  void applyRetouch(RetouchTable const& table, RetouchTableRec const& retouchRec, RetouchTableRec* rec) const;

  ElementId m_silhouetteGStyleId;
  Arr<GEdge*> m_edges;
  Arr<double> m_params;                                 // one an edge
  std::unordered_map<int, RetouchTableRec> m_edgeRecs;  // by the edge's tag
  bool m_slow;
  bool m_recsCleared = true;
};
