/*
 * Draws the records up to twice: first as an ordinary stage with the algorithm for hidden lines,
 * then one by one through drawHidden, which decides for each record whether and how it is drawn.
 * The second run has a draw filter appended and may change the layers, and both are taken back at
 * the end. Each run has its own begin and end, and drawGReps returns GRR_GoOn whatever they yield.
 */
#include "GraphUtil/Stages/GStageVhlr.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GLayerAlgo.h"
#include "GraphUtil/Stages/GStyleDrawFilters.h"
#include <optional>

namespace {

// While it lives, hidden lines look as the draw provider wants them for the record.
class HiddenLook {
public:
  HiddenLook(Drawer& drawer, GRepHolder const& record)
    : m_drawer(drawer), m_displayType(drawer.getHiddenViewDisplayType()) {
    GDrawProvider const& provider = drawer.askDrawProvider();
    drawer.setHiddenViewDisplayType(provider.getHiddenViewDisplayType(drawer.getDBView(), record));
    drawer.setHiddenGStyleId(provider.getHiddenGStyleId(drawer.getDBView(), record));
  }
  ~HiddenLook() {
    // Resets to a default id, not to a former style, so a hidden style doesn't carry over to the
    // next record.
    m_drawer.setHiddenGStyleId(ElementId());
    m_drawer.setHiddenViewDisplayType(m_displayType);
  }
  HiddenLook(HiddenLook const&) = delete;
private:
  Drawer& m_drawer;
  StructHiddenViewDisplayType const m_displayType;
};

}

GRenderResults GStageVhlr::drawGReps(Drawer* drawer, Arr<GRepHolder>& records) {
  if (records.empty()) return GRR_GoOn;
  DrawingAlgorithm const algorithm = drawer->getDrawingAlgorithm();
  if (algorithm == DA_Default || algorithm == DA_HiddenLines) {
    drawer->setDrawingAlgorithm(DA_HiddenLines);
    GStageBase::drawGReps(drawer, records);
    drawer->setDrawingAlgorithm(algorithm);
  }

  SiftLayer const layer = drawer->getSiftLayer(), transparent = layer | SL_ModelTransparent;
  // Without lines to draw, the whole second run uses the narrowed layers. Otherwise the drawer
  // keeps its own, and the layers for hidden records lose meshes and pattern lines and gain curve
  // and face lines: SL_Meshes | SL_CurveLines becomes SL_ModelTransparent | SL_CurveLines |
  // SL_FaceLines.
  bool const hasNoLines = layer & SL_WithoutKinds || !(layer & SL_AllLines);
  if (hasNoLines) drawer->setSiftLayer(transparent & ~SL_AllKinds);
  SiftLayer const hiddenLines = hasNoLines
                                    ? drawer->getSiftLayer()
                                    : (transparent & ~(SL_Meshes | SL_PatternLines)) | SL_CurveLines | SL_FaceLines;
  drawer->getDrawFiltersForWrite().append(Owner<DrawFilter>(new DontAllowGStyleDrawFilter(drawer->getDrawProvider())));
  run(drawer, records, [&] {
    for (int i = 0; i < records.size() && !getStageIterator()->stopAtGRep(drawer, i); ++i)
      if (records[i].getGRep()) drawHidden(drawer, records[i], hiddenLines);
    return GRR_GoOn;
  });
  drawer->getDrawFiltersForWrite().removeLast();
  drawer->setSiftLayer(layer);
  return GRR_GoOn;
}

// A record that fits none of the three cases draws nothing in this run.
void GStageVhlr::drawHidden(Drawer* drawer, GRepHolder const& record, SiftLayer lines) {
  GDrawProvider const& provider = drawer->askDrawProvider();
  std::optional<HiddenLook> look;
  if (record.getGRep()->getAllLayers()) {
    DrawingAlgorithm const algorithm = drawer->getDrawingAlgorithm();
    drawer->setDrawingAlgorithm(DA_HiddenLinesAllLayers);
    if (drawer->getShowAllHiddenLines()) look.emplace(*drawer, record);
    drawGRep(drawer, record);
    drawer->setDrawingAlgorithm(algorithm);
  } else if (provider.isAlwaysVisible(drawer->getDBView(), record.getGRep())) {
    drawGRep(drawer, record);
  } else if (provider.isInHiddenLinePass(drawer->getDBView(), record)) {
    bool const rejectsBackEdges = drawer->getRejectBackEdges();
    SiftLayer const layer = drawer->getSiftLayer();
    if (getLayerAlgo()->getLayerAlgoType() == LayerAlgo_HiddenLines) drawer->setRejectBackEdges(false);
    // Inside another document with all hidden lines shown, the drawer's present look is kept.
    if (!drawer->getShowAllHiddenLines() || !drawer->getHasDescendedIntoOtherDocument()) look.emplace(*drawer, record);
    drawer->setSiftLayer(lines);
    drawGRep(drawer, record);
    drawer->setSiftLayer(layer);
    drawer->setRejectBackEdges(rejectsBackEdges);
  }
}
