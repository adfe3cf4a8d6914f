/*
 * Sets the context's matrix before the base class's begin and returns to the 3D one after its end.
 */
#include "GraphUtil/Stages/GStageTemp.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Views/GView.h"

GRenderResults GStageTemp::drawGRepsBegin(Drawer* drawer, Arr<GRepHolder>& records, int count) {
  bool const isHost = !drawer->getHasDescendedIntoOtherDocument();
  if (drawer->getAPIType() == API_ZBuffer && isHost && drawer->_getContextZBuffer()) {
    // Region -1 takes updateMatrixAnn; another region takes the 2D matrix, or the 3D one in
    // perspective.
    if (drawer->getGView()->getViewRegionIndex() == -1) drawer->updateMatrixAnn();
    else if (!drawer->getGView()->isPerspective()) drawer->updateMatrix2d();
    else drawer->updateMatrix3d();
    m_hasSetMatrix = true;
  }
  return GStageBase::drawGRepsBegin(drawer, records, count);
}

void GStageTemp::drawGRepsEnd(Drawer* drawer, Arr<GRepHolder>& records) {
  GStageBase::drawGRepsEnd(drawer, records);
  if (m_hasSetMatrix) drawer->updateMatrix3d();
}
