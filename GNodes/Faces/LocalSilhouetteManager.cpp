/*
 * Decides whether an edge between two faces is a silhouette as a whole, in parts or not at all.
 * The records in m_edgeRecs, found by the tag of the edge, hold the places where silhouettes of
 * faces cross it, and a style for each segment between them. Unless the manager is slow, the
 * crossings gathered in m_edges and m_params have to go through processOutputArrays before edges
 * are asked about. A slow manager computes the silhouettes of both faces anew for each edge that
 * passes the first tests.
 */
#include "GNodes/Faces/LocalSilhouetteManager.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/TemporaryValueSetter.h"
#include "platform/geometry/Vec.h"
#include <algorithm>

static constexpr char s_source[] = "GraphUtil/GEdgeUtil";

bool LocalSilhouetteManager::noLocalSilhouettesOnCategory(ElementId category) {
  // The categories that do have local silhouettes. The answer is true for whatever is not in this
  // list.
  static constexpr ElementId categories[] = {OST_Walls,
                                             OST_Roofs,
                                             OST_Fascia,
                                             OST_Gutter,
                                             OST_RoofSoffit,
                                             OST_Floors,
                                             OST_Ceilings,
                                             OST_Casework,
                                             OST_Furniture,
                                             OST_Mass,
                                             OST_Site,
                                             OST_GenericModel,
                                             OST_SpecialityEquipment,
                                             OST_EdgeSlab,
                                             OST_Columns,
                                             OST_StructuralColumns,
                                             OST_StructuralFoundation,
                                             OST_StructuralFraming};
  return std::find(std::begin(categories), std::end(categories), category) == std::end(categories);
}

bool LocalSilhouetteManager::noLocalSilhouettesOnGRep(StyleSettings const* settings, GRep const* grep) {
  CategoryTableInterface const* const table = settings ? settings->getCategoryTable() : nullptr;
  // Without settings, table or GRep the category can't be found, and that counts as no local
  // silhouettes.
  return !table || !grep ||
         noLocalSilhouettesOnCategory(table->getCategoryIdOfGStyle(grep->getGStyleId(), nullptr, nullptr));
}

// Where silhouettes cross edges

bool LocalSilhouetteManager::isUsable() const {
  // A slow manager fills and clears its records within isLocalSilhouetteEdge, so calls from
  // outside to do either are refused with a warning.
  if (m_slow) dbgWarn(10, s_source, "Attempt to use silhouette interface on a slow LocalSilhouetteManager.");
  return !m_slow;
}

void LocalSilhouetteManager::clearEdges() {
  if (drawingSilhouettes() && !m_recsCleared && isUsable()) clearRecords();
}

void LocalSilhouetteManager::clearRecords() {
  // Records are emptied but stay in the map, so getEdgeRec may answer a record without breaks
  // instead of null.
  for (auto& [tag, rec] : m_edgeRecs) rec.clear();
  m_recsCleared = true;
}

void LocalSilhouetteManager::processOutputArrays() {
  if (drawingSilhouettes() && isUsable()) breakRecords();
}

void LocalSilhouetteManager::breakRecords() {
  // The two arrays belong together index by index. If their lengths differ, the surplus is
  // dropped.
  for (int i = 0, n = std::min(m_edges.size(), m_params.size()); i < n; ++i) {
    GEdge const* const edge = m_edges[i];
    // isLocalSilhouetteEdge turns down the same edges before it looks for a record, so theirs
    // would be of no use.
    if (!edge || edge->getTag() < 0 || edge->getVisibleType() != VisType_Ordinary) continue;
    m_edgeRecs[edge->getTag()].breakSegment(m_params[i]);
    m_recsCleared = false;
  }
  // Emptied so that the next call doesn't enter the same crossings again.
  m_edges.clear();
  m_params.clear();
}

RetouchTableRec const* LocalSilhouetteManager::getEdgeRec(int tag) const {
  // Looks up with find, because operator[] would add an empty record for an unknown tag.
  auto const found = m_edgeRecs.find(tag);
  return found == m_edgeRecs.end() ? nullptr : &found->second;
}

// The decision

namespace {

// Null gives false, so an edge that lacks one of its faces is no silhouette.
bool canHaveSilhouettes(GFace const* face) {
  return face && face->isActive() && !face->isTwoSidedForGraphics() && !face->isTransparent() &&
         face->getVisibleType() == VisType_Ordinary && face->getTag() >= 0;
}

// Whether the viewer sees one face of the edge from the front and the other from behind
bool isSilhouetteAt(GEdge const& edge, EdgePnt const& point, SilhouetteViewInfo const& view) {
  double xyz[3] = {}, normals[2][3] = {}, toViewer[3];
  edge.getFace(0)->evaluate(point.uv[0], xyz, nullptr, normals[0]);
  edge.getFace(1)->evaluate(point.uv[1], nullptr, nullptr, normals[1]);
  view.getViewDirThroughPoint(xyz, toViewer);
  // Products of 0.3 and -0.2 differ in side and make a silhouette, 0.3 and 0.1 don't. A face seen
  // exactly edge-on has 0 and counts as seen from behind.
  return (vecDot(normals[0], toViewer) > gfx::zeroTol) != (vecDot(normals[1], toViewer) > gfx::zeroTol);
}

}

LocalSilhouetteManager::Status LocalSilhouetteManager::isLocalSilhouetteEdge(GEdge const& edge,
                                                                             SilhouetteViewInfo const& view,
                                                                             RetouchTableRec const** outRec,
                                                                             RetouchTable const* table,
                                                                             RetouchTableRec const* retouchRec) {
  // Set first, so that every early return leaves null there.
  if (outRec) *outRec = nullptr;
  if (!drawingSilhouettes() || edge.getTag() < 0 || edge.getVisibleType() != VisType_Ordinary) return NotSilhouette;
  if (table && !table->recDrawnInRegularPass(retouchRec)) return NotSilhouette;
  if (!canHaveSilhouettes(edge.getFace(0)) || !canHaveSilhouettes(edge.getFace(1))) return NotSilhouette;
  if (m_slow) {
    // Crossings and styles from the edge asked about before must go, since they may come from
    // another view.
    clearRecords();
    // An edge with just two points gets no crossings and is judged as a whole. For others only the
    // crossings matter, and the curves are thrown away.
    if (edge.numEdgePnts() != 2)
      for (int side : {0, 1}) {
        OwnerArr<GPolyLine> curves;
        edge.getFace(side)->computeSilhouettes(view, &curves, &m_edges, &m_params, nullptr, nullptr);
      }
    breakRecords();
  }

  auto const found = m_edgeRecs.find(edge.getTag());
  RetouchTableRec* rec = found == m_edgeRecs.end() ? nullptr : &found->second;
  Status const status = classify(edge, view, rec);
  if (status == Failed) return NotSilhouette;
  if (table && retouchRec) {
    // The retouched parts need a record to go into, even if no silhouette crosses the edge.
    if (!rec) rec = &m_edgeRecs[edge.getTag()];
    m_recsCleared = false;
    // classify doesn't write down the result for an edge without breaks. Segment -1 is the whole
    // edge here, and without this style the parts beside the retouched ones would be lost as
    // silhouettes.
    if (rec->numBreaks() == 0 && status == WholeSilhouette) rec->setGStyleId(-1, m_silhouetteGStyleId);
    applyRetouch(*table, *retouchRec, rec);
  }
  if (outRec) *outRec = rec;
  // Asked after the retouching, which may have added breaks to an edge that had none.
  if (rec && rec->numBreaks() > 0) return PartlySilhouette;
  // All breaks went in the clean-up, so one segment is left and its style speaks for the whole
  // edge. rec can't be null, as classify answers AsRecorded only for a record with breaks.
  if (status == AsRecorded) return rec->getGStyleId(-1).isValid() ? WholeSilhouette : NotSilhouette;
  return status;
}

// A record with segments gets their styles.
LocalSilhouetteManager::Status LocalSilhouetteManager::classify(GEdge const& edge, SilhouetteViewInfo const& view,
                                                                RetouchTableRec* rec) const {
  // With no crossing the edge doesn't change between silhouette and not, so its first point
  // decides for all of it.
  if (!rec || rec->numBreaks() == 0)
    return isSilhouetteAt(edge, edge.getEdgePnt(0), view) ? WholeSilhouette : NotSilhouette;
  // Breaks in a record that counts as cleared contradict each other. The caller turns Failed into
  // NotSilhouette.
  if (m_recsCleared) {
    dbgWarn(8, s_source, "LocalSilhouetteManager is confused.");
    return Failed;
  }
  // Segment -1 lies before the first break, so two breaks give the three segments -1, 0 and 1.
  for (int i = -1; i < rec->numBreaks(); ++i) {
    ElementId style;
    double start, end;
    rec->getSegment(i, &style, &start, &end);
    // Segments that are no silhouette keep an invalid style, so a later question judges those
    // again until it meets the first one with a style.
    if (style.isValid()) break;  // it has been asked before
    EdgePnt middle;
    if (edge.evalUV((start + end) / 2, &middle) != ErrNone) {
      dbgWarn(8, s_source, "Failed to evaluate edge");
      return Failed;
    }
    // Judged in the middle, for instance at 0.4 between 0.2 and 0.6, because at the ends a face is
    // just turning away from the viewer.
    if (isSilhouetteAt(edge, middle, view)) rec->setGStyleId(i, m_silhouetteGStyleId);
  }
  rec->cleanUp();
  return AsRecorded;
}

void LocalSilhouetteManager::applyRetouch(RetouchTable const& table, RetouchTableRec const& retouchRec,
                                          RetouchTableRec* rec) const {
  for (int i = -1; i < retouchRec.numBreaks(); ++i) {
    ElementId style;
    double ends[2];
    retouchRec.getSegment(i, &style, &ends[0], &ends[1]);
    // An invalid style takes the silhouette away from this stretch, any other valid style makes it
    // invisible, and stretches that weren't retouched stay as classify left them.
    if (table.isNotSilhouette(style)) rec->newSegment(ElementId(), ends, nullptr, nullptr);
    else if (style.isValid()) rec->newSegment(table.getInvisibleGStyleId(), ends, nullptr, nullptr);
  }
  rec->cleanUp();
}
