/*
 * Draws each record under its id as a colour, or in the numbering pass runs begin and end without
 * drawing. In both cases the occlusion manager gets the stage's id manager. For a drawing run,
 * drawGReps sets up the overrider and the layers, and drawGRepBegin then gives drawer and
 * overrider the id of the record at hand.
 */
#include "GraphUtil/Stages/GStageOcclusion.h"
#include "GraphUtil/Contexts/Overriders/GIdColorOverrider.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Traversal/OcclusionMgrBase.h"
#include "platform/foundation/TemporaryValueSetter.h"
#include <optional>

GStageOcclusion::GStageOcclusion(GLayerAlgo* layerAlgo, SiftLayer layer, bool useIdColors)
  : GStageBase(layerAlgo, layer), m_useIdColors(useIdColors) {
  getGRepHolderIdManager()->setRemember(true);
}

GRenderResults GStageOcclusion::drawGReps(Drawer* drawer, Arr<GRepHolder>& records) {
  auto const tellManager = [&] {
    if (OcclusionMgrBase* const manager = drawer->getOcclusionMgr())
      manager->setGRepHolderIdManager(getGRepHolderIdManager());
  };
  SiftLayer const layer = drawer->getSiftLayer();
  if (layer & SL_Numbering) {
    if (drawGRepsBegin(drawer, records, records.size()) == GRR_GoOn) tellManager();
    drawGRepsEnd(drawer, records);
    return GRR_GoOn;
  }

  std::optional<GIdColorOverrider> overrider;
  if (m_useIdColors && !drawer->getHasDescendedIntoOtherDocument()) {
    overrider.emplace(drawer);
    overrider->initializeContext(layer);
  }
  // Declared after overrider, so the member is reset before the object it points to dies. Inside
  // another document no overrider is made and the current one stays.
  TemporaryValueSetter<GIdColorOverrider*> const current(m_overrider, overrider ? &*overrider : m_overrider);
  tellManager();
  // A layer of SL_PatternLines alone thus becomes curve lines, face lines and meshes.
  drawer->setSiftLayer((layer & ~SL_PatternLines) | SL_CurveLines | SL_FaceLines | SL_Meshes);
  GRenderResults const result = GStageBase::drawGReps(drawer, records);
  drawer->setSiftLayer(layer);
  return result;
}

void GStageOcclusion::drawGRepBegin(Drawer* drawer, GRepHolder const& record) {
  // In this case the link's elements set no ids of their own.
  bool const isInShownLink = drawer->getShowAllHiddenLines() && drawer->getHasDescendedIntoOtherDocument();
  if (drawer->getDrawMode() & DrawMode_Draw && !isInShownLink) {
    drawer->setRGBOcclusionCull(COLORREF(record.getId()));
    if (m_overrider && drawer->getContext() == m_overrider) m_overrider->setId(record.getId());
  }
  GStageBase::drawGRepBegin(drawer, record);
}
